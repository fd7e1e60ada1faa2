import { expect, it, vi } from 'vitest';
import { lazyStore } from './lazy-store';

it('fetches a store when the session starts, and tells it everything from then on in order', async () => {
  const told: string[] = [];
  const tell = (news: string) => () => void told.push(news);
  const load = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ signingIn: tell('forget'), unlocked: tell('unlocked') });
  const store = lazyStore(load);
  vi.spyOn(console, 'error').mockReturnValueOnce();

  store.signingIn?.();
  expect(load).not.toHaveBeenCalled();
  store.sessionStarted?.();
  await new Promise((done) => setTimeout(done));
  store.sessionStarted?.();
  store.signingIn?.();
  store.unlocked?.();
  await new Promise((done) => setTimeout(done));
  expect(told).toEqual(['forget', 'unlocked']);
  expect(load).toHaveBeenCalledTimes(2);
});
