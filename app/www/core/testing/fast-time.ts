import { setImmediate as nextTurn, setTimeout as realTime } from 'node:timers/promises';
import { vi } from 'vitest';

const TURNS_FOR_AN_ANSWER = 30;

const toFake = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance', 'Date'] as const;

/** What a busy machine makes of a moment may be much longer. */
const LONGEST_MOMENT_MS = 20;

let isFlying = false;

/**
 * A clock that hardly goes on while a busy machine gives this process no time, so that nothing is overdue afterwards. All
 * that waits for it ends with the test.
 */
export function startClock(): void {
  if (vi.isFakeTimers()) return;
  vi.useFakeTimers({ toFake: [...toFake] });
  isFlying = false;
  void goOn();
}

async function goOn(): Promise<void> {
  const { setTimeout: own } = globalThis;
  const realNow = () => process.uptime() * 1000;
  for (let before = realNow(); ;) {
    await realTime(1);
    // The test has ended, or has a clock of its own.
    if (globalThis.setTimeout !== own) return;
    const now = realNow();
    if (!isFlying) vi.advanceTimersByTime(Math.min(now - before, LONGEST_MOMENT_MS));
    before = now;
  }
}

/** Nothing waits for the clock any more, which goes on. */
export function dropTimers(): void {
  const now = Date.now();
  vi.clearAllTimers();
  vi.setSystemTime(now);
}

/** Minutes pass in a moment, and wait only while the local server has something to answer. */
export async function whileTimeFlies<T>(task: () => Promise<T>, seconds = 75): Promise<T> {
  startClock();
  isFlying = true;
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
  isFlying = false;
  asking.mockRestore();
  return result;
}
