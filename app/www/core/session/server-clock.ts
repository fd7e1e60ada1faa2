import { readTime } from '../records/server-time';
import { readFromDevice } from '../storage/device-storage';

/** How many seconds the server's clock is ahead of this device's, which a flat battery may have put years back. */
export const SERVER_CLOCK = 'server_clock';
/** The token that tells the server's time may be that old when it arrives. */
const TOKEN_TRAVELS_MS = 60_000;
const DAY_MS = 86_400_000;

/** In milliseconds. */
export const serverNow = (): number => Date.now() + aheadMs();

/**
 * What time it is at least, for whatever ends at a moment that others have set. This device's clock may run ahead; once it is
 * put right, the server's is known wrongly here until the next token comes.
 */
export function atLeastNow(): number {
  const [here, there] = [Date.now(), serverNow()];
  return here - there > TOKEN_TRAVELS_MS ? there : here;
}

/** When something happened, by this device's clock, so that it can tell how long ago that is. NaN for no time. */
export const momentOf = (serverTime: unknown): number => readTime(serverTime) - aheadMs();

/**
 * The day that is so many days away. The business may be in another day than the server or this device: whoever asks for
 * today's records asks for the days beside it too.
 */
export const serverDay = (away: number): string =>
  new Date(serverNow() + away * DAY_MS).toISOString().slice(0, 10);

const aheadMs = (): number => Number(readFromDevice(SERVER_CLOCK) ?? 0) * 1000;
