import { StoredPayment, DeviceWord } from '../stored-payments/stored-payment';
import { DeviceToast } from '../stored-payments/device-toast';
import { findOut } from '../stored-payments/find-out';
import { PavoLocalCheck } from './pavo-local-check';
import { WaitEnd } from './pavo-local-wait';

const AFTER_CANCEL_MS = 8_000;
const AFTER_STOP_MS = 6_000;
const AFTER_ERROR_MS = 10_000;
/** For a guest who is still at it. */
const GMP_RECOVERY_EXTENSION_MS = 60_000;

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

/** The same end with what became of the sale: the terminal's own word, or what it says when it is asked again. */
export async function recover(
  check: PavoLocalCheck,
  sale: StoredPayment,
  end: WaitEnd,
  toast: DeviceToast,
): Promise<WaitEnd & { word: DeviceWord }> {
  const word = end.word ?? check.wordOf(end.answer, sale, { isEnd: true });
  if (word.is === 'taken' || word.is === 'not taken') return { ...end, word };
  const { answer, endedBy, leftMs } = end;
  // The network has cut the terminal off: the guest may be at it still, for as long as the wait would have lasted.
  const isLost = !answer && !endedBy;
  const windowMs = endedBy ? AFTER_CANCEL_MS : Math.max(isLost ? leftMs : 0, AFTER_ERROR_MS);
  const until = Date.now() + windowMs;
  const stop = new AbortController();
  const action = { label: text(isLost ? 'TOAST_CANCEL' : 'STOP_WAITING'), run: () => stop.abort() };
  let shown = '';
  const show = (isOngoing: boolean) => {
    const title = isOngoing ? 'GMP_ONGOING' : isLost ? 'GMP_LOST' : 'PAYMENT_STATUS_CHECKING';
    if (title === shown) return;
    shown = title;
    const state = isOngoing ? 'waiting' : isLost ? 'lost' : 'checking';
    const seconds = isLost ? Math.max(0, Math.round((until - Date.now()) / 1000)) : null;
    toast.show(state, text(title), isOngoing || isLost ? { action, seconds } : {});
  };
  const mayArriveUntil = answer ? 0 : undefined;
  show(false);
  const found = await findOut(check, sale, {
    windowMs,
    patienceMs: GMP_RECOVERY_EXTENSION_MS,
    mayArriveUntil,
    signal: stop.signal,
    // One that lacks money waits for somebody to end it.
    shallStop: !!endedBy || answer?.HasError === false,
    onWord: (said) => show(said.is === 'not known' && said.isOngoing === true),
  });
  if (!stop.signal.aborted || found.is !== 'not known') return { ...end, word: found };
  toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
  const last = await findOut(check, sale, {
    windowMs: AFTER_STOP_MS,
    mayArriveUntil,
    // A terminal that refuses a sale may be busy with another till's, which a command to stop would hit.
    shallStop: !answer?.HasError,
  });
  return { ...end, endedBy: 'person', word: last };
}
