import { setImmediate as nextTurn, setTimeout as realTime } from 'node:timers/promises';
import { vi } from 'vitest';

const TURNS_FOR_AN_ANSWER = 30;

/** Minutes pass in a moment, and wait only while the local server has something to answer. */
export async function whileTimeFlies<T>(task: () => Promise<T>, seconds = 75): Promise<T> {
  const toFake = [
    'setTimeout',
    'clearTimeout',
    'setInterval',
    'clearInterval',
    'performance',
    'Date',
  ] as const;
  if (!vi.isFakeTimers()) vi.useFakeTimers({ toFake: [...toFake] });
  vi.setTimerTickMode('manual');
  let unanswered = 0;
  const ask = globalThis.fetch;
  const asking = vi.spyOn(globalThis, 'fetch').mockImplementation((...request) => {
    unanswered++;
    return ask(...request).finally(() => unanswered--);
  });
  const result = task();
  let hasEnded = false;
  const end = () => void (hasEnded = true);
  result.then(end, end);
  for (let second = 0; second < seconds && !hasEnded; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    if (unanswered) await realTime(5);
    // A busy machine may have given none of these 5 ms to the server, which runs in this process too.
    for (let turn = 0; turn < TURNS_FOR_AN_ANSWER; turn++) await nextTurn();
  }
  vi.setTimerTickMode('interval', 1);
  asking.mockRestore();
  return result;
}
