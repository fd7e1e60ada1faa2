import { expect, it } from 'vitest';
import { oneWindowAtATime } from './one-window-at-a-time';

it('waits for no window that went away before the clock was set back', async () => {
  localStorage.setItem('kavro_turn_job', `other ${Date.now() + 3 * 3_600_000}`);
  expect(await oneWindowAtATime('job', async () => 'done')).toBe('done');
});
