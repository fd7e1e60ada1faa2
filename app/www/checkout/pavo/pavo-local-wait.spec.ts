/*
 * Checks how long `waitForTerminal` waits and what its toast shows meanwhile, on a fake clock.
 * Each case gives the payments, the events by second, the expected toasts and the expected end.
 * The sale itself gets no answer, so a wait ends by its time limit or by what asking brings.
 */
import { expect, it, vi } from 'vitest';
import { StoredPayment, DeviceWord } from '../stored-payments/stored-payment';
import { DeviceToast } from '../stored-payments/device-toast';
import { PavoLocalCheck } from './pavo-local-check';
import { waitForTerminal } from './pavo-local-wait';

/**
 * `waitForTerminal` counts payments with mediator 2 as cards; others get the fixed 120 s.
 */
const card = { Mediator: 2, Amount: 5 };
const cash = { Mediator: 1, Amount: 5 };
const CARD = 'waiting CARD_PROMPT';
const LATE = 'waiting DEVICE_RESPONSE_WAITING';

// One card waits 50 + 45 = 95 s, two wait 100 + 45 = 145 s. Going offline at second 10 therefore
// shows 85 left, and the news at 13 shows 82.
it.each<[string, object[], Record<number, DeviceWord | 'offline'>, string[], string]>([
  ['a card', [card], {}, [`${CARD} 50`, `50: ${LATE}`], '95: time'],
  ['two cards', [card, card], {}, [`${CARD} 100`, `100: ${LATE}`], '145: time'],
  ['cash', [cash], {}, ['waiting PAYMENT_WAITING'], '120: time'],
  [
    'an answer that got lost',
    [card],
    { 52: { is: 'not taken' } },
    [`${CARD} 50`, `50: ${LATE}`],
    '53: not taken',
  ],
  [
    'a network that goes, and a terminal that is still there',
    [card],
    { 10: 'offline', 12: { is: 'not known', isOngoing: true }, 20: { is: 'not taken' } },
    [`${CARD} 50`, '10: lost GMP_LOST 85', '13: waiting GMP_ONGOING 82'],
    '22: not taken',
  ],
])('waits for %s as long as a guest needs', async (_, PaymentInformations, happens, shown, end) => {
  vi.useFakeTimers();
  const start = Date.now();
  const seconds = () => Math.round((Date.now() - start) / 1000);
  const at = (text: string) => (seconds() ? `${seconds()}: ${text}` : text);
  // Read afresh by each `ask`, so a timer below changes what the terminal says from then on.
  let word: DeviceWord = { is: 'not known' };
  for (const [second, news] of Object.entries(happens))
    setTimeout(
      () => {
        if (news === 'offline') dispatchEvent(new Event('offline'));
        else word = news;
      },
      Number(second) * 1000,
    );
  const said: string[] = [];
  const toast = {
    show: (state, text, step) =>
      said.push(at([state, text.split('.').at(-1), step?.seconds].filter(Boolean).join(' '))),
  } as Partial<DeviceToast> as DeviceToast;
  const check = { sell: () => new Promise(() => undefined), ask: async () => word };
  const wait = waitForTerminal(
    check as unknown as PavoLocalCheck,
    {} as StoredPayment,
    { PaymentInformations },
    toast,
  ).then(({ endedBy, word }) => at(endedBy ?? word!.is));
  // Longer than the longest wait of 145 s, so each case has ended by then.
  await vi.advanceTimersByTimeAsync(200_000);
  vi.useRealTimers();
  expect([said, await wait]).toEqual([shown, end]);
});
