import { findOut } from '../stored-payments/find-out';
import { DeviceToast } from '../stored-payments/device-toast';
import { StoredPayment, DeviceWord } from '../stored-payments/stored-payment';
import { GmpAnswer } from './gmp-answer';
import { PavoLocalCheck } from './pavo-local-check';
import { GmpSaleData } from './pavo.service';

const GMP_CARD_WAIT_PER_CARD_S = 50;
const GMP_CARD_GRACE_S = 45;
const GMP_SIDE_QUERY_DELAY_MS = 30_000;
const GMP_NON_CARD_TIMEOUT_MS = 120_000;

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

/** How the waiting for a terminal has ended. */
export interface WaitEnd {
  /** The terminal's answer to the sale itself. */
  answer: GmpAnswer | null;
  /** What the till has found out by asking in the meantime. */
  word: DeviceWord | null;
  /** Who has given it up. */
  endedBy: 'person' | 'time' | null;
  /** How long the wait would have lasted on a good network. */
  leftMs: number;
}

/**
 * Sends a sale to a terminal and waits for the guest. The answer may get lost on the way: when it takes long, and when the
 * network goes, the terminal is asked for the outcome at the same time.
 */
export async function waitForTerminal(
  check: PavoLocalCheck,
  sale: StoredPayment,
  data: GmpSaleData,
  toast: DeviceToast,
): Promise<WaitEnd> {
  const cards = cardsIn(data);
  const cardSeconds = GMP_CARD_WAIT_PER_CARD_S * cards;
  const waitMs = cards ? (cardSeconds + GMP_CARD_GRACE_S) * 1000 : GMP_NON_CARD_TIMEOUT_MS;
  const deadline = Date.now() + waitMs;
  const { promise, resolve } = Promise.withResolvers<Partial<WaitEnd>>();
  const over = new AbortController();
  const action = { label: text('TOAST_CANCEL'), run: () => resolve({ endedBy: 'person' }) };
  let isAsking = false;
  let shown = '';

  const askMeanwhile = async () => {
    if (isAsking) return;
    isAsking = true;
    const word = await findOut(check, sale, {
      windowMs: Infinity,
      signal: over.signal,
      mayArriveUntil: Infinity,
      onWord: (said) => shown && showLost(said),
    });
    if (!over.signal.aborted) resolve({ word });
  };
  const showLost = (word: DeviceWord | null) => {
    const [state, title] =
      word?.is === 'not known' && word.isOngoing
        ? (['waiting', 'GMP_ONGOING'] as const)
        : (['lost', 'GMP_LOST'] as const);
    if (shown === title) return;
    shown = title;
    toast.show(state, text(title), { action, seconds: cards ? secondsUntil(deadline) : null });
  };
  const goOffline = () => {
    if (!shown) showLost(null);
    void askMeanwhile();
  };

  if (cards) toast.show('waiting', text('CARD_PROMPT'), { action, seconds: cardSeconds });
  else toast.show('waiting', text('PAYMENT_WAITING'), { action });
  const timers = [
    setTimeout(
      () => {
        if (cards && !shown) toast.show('waiting', text('DEVICE_RESPONSE_WAITING'), { action });
        void askMeanwhile();
      },
      cards ? cardSeconds * 1000 : GMP_SIDE_QUERY_DELAY_MS,
    ),
    setTimeout(() => resolve({ endedBy: 'time' }), waitMs),
  ];
  addEventListener('offline', goOffline);
  check.sell(sale, data, over.signal).then(
    (answer) => resolve({ answer }),
    () => resolve({}),
  );
  const end = await promise;
  over.abort();
  timers.forEach(clearTimeout);
  removeEventListener('offline', goOffline);
  const normalEnd = cards ? deadline : deadline - GMP_NON_CARD_TIMEOUT_MS + GMP_SIDE_QUERY_DELAY_MS;
  return { answer: null, word: null, endedBy: null, leftMs: normalEnd - Date.now(), ...end };
}

const CARD = 2;
const cardsIn = ({ PaymentInformations: payments }: GmpSaleData): number =>
  (payments ?? []).filter(({ Mediator }) => Mediator === CARD).length;

const secondsUntil = (moment: number): number => Math.max(0, Math.ceil((moment - Date.now()) / 1000));
