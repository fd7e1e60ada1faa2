/*
 * Follows news through the two wrappers that put off fetching a session store, with stores that
 * write down what they hear. In the first test one fetch fails and a second succeeds. The other
 * moves a fake clock across the three seconds that `patientStore` waits.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { lazyStore, patientStore } from './lazy-store';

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
  // This fetch fails, and the failure clears the kept promise; otherwise the next start would meet
  // the same rejection and `load` would run once, not twice.
  store.sessionStarted?.();
  await new Promise((done) => setTimeout(done));
  store.sessionStarted?.();
  store.signingIn?.();
  store.unlocked?.();
  await new Promise((done) => setTimeout(done));
  expect(told).toEqual(['forget', 'unlocked']);
  expect(load).toHaveBeenCalledTimes(2);
  // Once it is there it hears things at once: when the session has ended, the server listens to it no more.
  store.signingIn?.();
  expect(told).toHaveLength(3);
});

it('leaves the first screens alone, and then catches up on what it has missed', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const heard: string[] = [];
  const note = (what: string) => () => void heard.push(what);
  const store = patientStore(async () => ({
    sessionStarted: note('started'),
    unlocked: note('unlocked'),
    sessionEnded: note('ended'),
  }));
  store.sessionStarted?.();
  store.unlocked?.();
  await vi.advanceTimersByTimeAsync(2900);
  expect(heard).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  expect(heard).toEqual(['started', 'unlocked']);
  store.sessionEnded?.();
  store.sessionStarted?.();
  // Ending clears the pending timer, so no second `started` follows; the loaded store still hears
  // both endings.
  store.sessionEnded?.();
  await vi.advanceTimersByTimeAsync(9000);
  expect(heard).toEqual(['started', 'unlocked', 'ended', 'ended']);
});
