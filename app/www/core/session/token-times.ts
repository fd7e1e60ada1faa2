import { textOf } from '../records/server-record';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

/** How many seconds the server's clock is ahead of this device's, which a flat battery may have put years back. */
export const SERVER_CLOCK = 'server_clock';
/** Leaves time for a few tries. */
const AHEAD_S = 120;
/** A token may be that old when it arrives. */
const TOKEN_TRAVELS_MS = 60_000;

/** A token that has just arrived shows what time it is on the server. */
export function setClockBy(token: string): void {
  const issued = timesOf(token)?.iat;
  if (issued) keepOnDevice(SERVER_CLOCK, String(Math.round(issued - Date.now() / 1000)));
}

/** A token without an expiry is always current. */
export function isCurrent(token: string): boolean {
  const times = timesOf(token);
  return !!times && (times.exp === undefined || times.exp > serverNow());
}

/** It is time for a new one. What this page cannot read is the server's business. */
export function isRunningOut(token: string): boolean {
  const { iat, exp } = timesOf(token) ?? {};
  if (exp === undefined) return false;
  const ahead = iat === undefined ? AHEAD_S : Math.min(AHEAD_S, (exp - iat) / 5);
  return exp - ahead < serverNow();
}

/** In seconds. */
export const serverNow = (): number => Date.now() / 1000 + secondsAhead();

/**
 * When something happened, in milliseconds of this device's clock, so that it can tell how long ago that is. NaN for no time.
 * Some parts of the server count in millionths of a second, which not every browser reads.
 */
export const momentOf = (serverTime: unknown): number =>
  Date.parse(textOf(serverTime).replace(/(\.\d{3})\d+/, '$1')) - secondsAhead() * 1000;

const secondsAhead = (): number => Number(readFromDevice(SERVER_CLOCK) ?? 0);

/**
 * What time it is at least, in milliseconds, for whatever ends at a moment that others have set. This device's clock may run
 * ahead; once it is put right, the server's is known wrongly here until the next token comes.
 */
export function atLeastNow(): number {
  const [here, there] = [Date.now(), serverNow() * 1000];
  return here - there > TOKEN_TRAVELS_MS ? there : here;
}

/** The server checks the signature; here only the times count. */
function timesOf(token: string): { iat?: number; exp?: number } | null {
  try {
    const payload = token.split('.')[1].replaceAll('-', '+').replaceAll('_', '/');
    return JSON.parse(atob(payload)) as { iat?: number; exp?: number };
  } catch {
    return null;
  }
}
