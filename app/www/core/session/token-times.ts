import { keepOnDevice } from '../storage/device-storage';
import { SERVER_CLOCK, clockIsSet, serverNow } from './server-clock';

/** Leaves time for a few tries. */
const AHEAD_S = 120;

/** A token that has just arrived shows what time it is on the server. */
export function setClockBy(token: string): void {
  const issued = timesOf(token)?.iat;
  if (issued) keepOnDevice(SERVER_CLOCK, String(Math.round(issued - Date.now() / 1000)));
  clockIsSet(token);
}

/** A token without an expiry is always current. */
export function isCurrent(token: string): boolean {
  const times = timesOf(token);
  return !!times && (times.exp === undefined || times.exp > serverNow() / 1000);
}

/** It is time for a new one. What this page cannot read is the server's business. */
export function isRunningOut(token: string): boolean {
  const { iat, exp } = timesOf(token) ?? {};
  if (exp === undefined) return false;
  const ahead = iat === undefined ? AHEAD_S : Math.min(AHEAD_S, (exp - iat) / 5);
  return exp - ahead < serverNow() / 1000;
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
