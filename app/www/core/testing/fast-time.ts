import { setTimeout as realTime } from 'node:timers/promises';
import { onTestFinished, vi } from 'vitest';

/** Minutes pass in a moment while the local server answers in its own time. */
export async function whileTimeFlies<T>(task: () => Promise<T>, seconds = 75): Promise<T> {
  const toFake = [
    'setTimeout',
    'clearTimeout',
    'setInterval',
    'clearInterval',
    'performance',
    'Date',
  ] as const;
  vi.useFakeTimers({ toFake: [...toFake] });
  onTestFinished(() => void vi.useRealTimers());
  const result = task();
  let hasEnded = false;
  const end = () => void (hasEnded = true);
  result.then(end, end);
  for (let second = 0; second < seconds && !hasEnded; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    await realTime(5);
  }
  vi.useRealTimers();
  return result;
}
