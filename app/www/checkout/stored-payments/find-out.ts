import { MAY_REACH_DEVICE_MS } from '../../core/requests/may-arrive';
import { pauseFor } from '../../core/requests/pause-for';
import { StoredPayment, StoredPaymentRequests, DeviceWord } from './stored-payment';

const PAUSE_MS = 3_000;

interface Options {
  /** How long the device may say nothing of use; at least one question is asked. */
  windowMs: number;
  /** How much longer it may take while a guest is at it. */
  patienceMs?: number;
  /** Stops the sale as soon as the device calls it ongoing: a command to stop names no sale, and may hit another till's. */
  shallStop?: boolean;
  /** The sale may still be on its way to the device until then; 0 when that has answered. */
  mayArriveUntil?: number;
  signal?: AbortSignal;
  onWord?: (word: DeviceWord) => void;
}

/** Asks a device until it has said for certain what became of a sale, or the time is up. */
export async function findOut(
  device: StoredPaymentRequests,
  sale: StoredPayment,
  { windowMs, patienceMs = 0, shallStop = false, mayArriveUntil = arrivalOf(sale), signal, onWord }: Options,
): Promise<DeviceWord> {
  const end = Date.now() + windowMs;
  let notFound = 0;
  let hasStopped = false;
  while (!signal?.aborted) {
    const word = await device.ask(sale);
    if (word.is === 'taken' || word.is === 'not taken') return word;
    const isOngoing = word.is === 'not known' && word.isOngoing === true;
    const mayArrive = Date.now() < mayArriveUntil;
    notFound = word.is === 'not found' && !mayArrive ? notFound + 1 : 0;
    if (notFound === 2) return { is: 'not taken' };
    if (word.is === 'not known' && word.question) return word;
    if (isOngoing && shallStop && !hasStopped) {
      hasStopped = (await device.abort?.(sale)) ?? false;
      if (hasStopped) continue;
    }
    onWord?.(word);
    // Of two silences the second says more.
    const limit = word.is === 'not found' ? Math.max(end, mayArriveUntil + 3 * PAUSE_MS) : end;
    if (Date.now() + PAUSE_MS >= limit + (isOngoing ? patienceMs : 0))
      return hasStopped ? { is: 'not taken' } : { is: 'not known', isOngoing };
    await pauseFor(PAUSE_MS, signal);
  }
  return { is: 'not known' };
}

/** Until when a device that does not know a sale may only not have heard of it yet. */
export const arrivalOf = ({ createdAt }: Pick<StoredPayment, 'createdAt'>): number =>
  createdAt + MAY_REACH_DEVICE_MS;
