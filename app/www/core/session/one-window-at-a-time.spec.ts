/*
 * Checks that a named task gets its turn despite a leftover lease, and that its own failure
 * reaches the caller after a single run.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { oneWindowAtATime } from './one-window-at-a-time';

afterEach(() => void vi.unstubAllGlobals());

it('waits for no window that went away before the clock was set back', async () => {
  // Three hours are 10,800,000 ms, far beyond the 15,000 ms of a lease, so `takeTurn` claims the
  // turn at once.
  localStorage.setItem('kavro_turn_job', `other ${Date.now() + 3 * 3_600_000}`);
  expect(await oneWindowAtATime('job', async () => 'done')).toBe('done');
});

it.each([
  ['where the browser gives a lock', (_: string, task: () => Promise<unknown>) => task()],
  ['where it refuses them all', () => Promise.reject(new DOMException('', 'SecurityError'))],
])('runs a task once, also one that fails, %s', async (_, request) => {
  vi.stubGlobal('navigator', { locks: { request } });
  const task = vi.fn(() => Promise.reject(new Error('offline')));
  await expect(oneWindowAtATime('job', task)).rejects.toThrow('offline');
  expect(task).toHaveBeenCalledOnce();
});
