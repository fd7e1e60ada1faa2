import { followWrite } from './follow-write';
import { MAY_ARRIVE_MS } from './may-arrive';
import { NoAnswer } from './server-failures';

/** After the last second in which it may arrive, somebody has to look once more. */
const PATIENCE_MS = MAY_ARRIVE_MS + 10_000;

/** Nobody has said within about a minute whether a write has happened: whoever does it again may do it twice. */
export class StillUnknown extends NoAnswer {}

/**
 * The outcome of a write that may not happen twice, for a person who waits at its window. `find` gives what it has made as
 * soon as the server shows it. After any other failure than `StillUnknown` nothing was written.
 */
export async function waitForWrite<T>(write: Promise<T>, find: () => Promise<T | null>): Promise<T> {
  let found: T | null = null;
  let failure: unknown;
  write.catch((error: unknown) => (failure = error));
  const patience = new AbortController();
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS);
  const look = async () => (found = await find()) !== null;
  const end = await followWrite(write, look, patience).fate.finally(() => clearTimeout(timer));
  if (end.is === 'dropped') throw new StillUnknown();
  if (end.is !== 'done') throw failure;
  return end.answer ?? found!;
}
