import { expect, it, vi } from 'vitest';
import { StoredPayment, DeviceWord } from '../stored-payments/stored-payment';
import { DeviceToast } from '../stored-payments/device-toast';
import { readGmpAnswer } from './gmp-answer';
import { PavoLocalCheck } from './pavo-local-check';
import { recover } from './pavo-local-recovery';

const ongoing: DeviceWord = { is: 'not known', isOngoing: true };

it.each([
  ['stops a sale whose answer got lost', null, 1],
  ["leaves another till's sale alone when its own was refused", { ErrorCode: 130 }, 0],
])('%s when somebody has waited long enough', async (_, body, stopped) => {
  vi.useFakeTimers();
  const abort = vi.fn(async () => true);
  const check = { wordOf: () => ongoing, ask: async () => ongoing, abort };
  // Plays the person: taps whatever action the toast offers, 5 seconds after it is shown.
  const show: DeviceToast['show'] = (_state, _text, step) =>
    void setTimeout(() => step?.action?.run(), 5_000);
  // With 60 seconds left and 30 played, the end must come from the tap and not from the time
  // running out.
  const end = { answer: readGmpAnswer(body), word: null, endedBy: null, leftMs: 60_000 };
  const found = recover(check as unknown as PavoLocalCheck, { createdAt: 0 } as StoredPayment, end, {
    show,
  } as DeviceToast);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await found).toMatchObject({ endedBy: 'person' });
  // With no answer the sale may be our own and is aborted once; after error 130 the terminal is
  // busy with another till's sale, which must go on.
  expect(abort).toHaveBeenCalledTimes(stopped);
});
