import { readTime } from '../records/server-time';
import { readFromDevice } from '../storage/device-storage';

/** How many seconds the server's clock is ahead of this device's, which a flat battery may have put years back. */
export const SERVER_CLOCK = 'server_clock';
/** The token that tells the server's time may be that old when it arrives. */
const TOKEN_TRAVELS_MS = 60_000;
const DAY_MS = 86_400_000;
const JUMP_MS = 60_000;

/**
 * The newest token that this window knows, and how far this device's clock was then from the one that only counts on: that
 * changes when the clock jumps, or the computer sleeps. NaN for the token of an earlier page, before which it may have jumped.
 */
let latest: { token: string | null; apart: number } | undefined;

/** A token has just told the server's time. */
export function clockIsSet(token: string): void {
  latest = { token, apart: Date.now() - performance.now() };
}

/** Whether a token has told the server's time since this device's clock jumped, or the page began. */
export const isTimeKnown = (): boolean => Math.abs(jumpedMs()) < JUMP_MS;

/** In milliseconds. */
export const serverNow = (): number => Date.now() + aheadMs();

/**
 * What time it is at least, for whatever ends at a moment that others have set. This device's clock may run ahead or be late;
 * where it was put right before the page began, the server's is known wrongly here until the next token comes.
 */
export function atLeastNow(): number {
  const [here, there] = [Date.now(), serverNow()];
  const isLate = here < there && isTimeKnown();
  return isLate || here - there > TOKEN_TRAVELS_MS ? there : here;
}

/** When something happened, by this device's clock, so that it can tell how long ago that is. NaN for no time. */
export const momentOf = (serverTime: unknown): number => readTime(serverTime) - aheadMs();

/**
 * The day that is so many days away. The business may be in another day than the server or this device: whoever asks for
 * today's records asks for the days beside it too.
 */
export const serverDay = (away: number): string =>
  new Date(serverNow() + away * DAY_MS).toISOString().slice(0, 10);

function aheadMs(): number {
  const ahead = Number(readFromDevice(SERVER_CLOCK) ?? 0) * 1000;
  const jumped = jumpedMs();
  // A clock that has gained time may be that of a computer that has slept. One that has lost some was put back.
  return jumped <= -JUMP_MS ? ahead - jumped : ahead;
}

function jumpedMs(): number {
  const token = readFromDevice('access_token');
  // Not before somebody asks: when this file is loaded, the device may still lack what a power cut has taken.
  latest ??= { token, apart: NaN };
  // Without a session nobody tells the time.
  if (!token) return 0;
  // Another window has got a new one.
  if (token !== latest.token) clockIsSet(token);
  return Math.round(Date.now() - performance.now() - latest.apart);
}
