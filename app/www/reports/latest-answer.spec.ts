/*
 * Checks which answer LatestAnswer keeps when reads fail or overtake each other.
 */
import { expect, it } from 'vitest';
import { LatestAnswer } from './latest-answer';

/**
 * Rejects with a plain Error, not a Refusal, so the old value stays even after ask; only hasFailed
 * tells the two calls apart.
 */
const never = () => Promise.reject(new Error('No network'));

it('keeps the old figures on the screen when the new ones do not come after a correction', async () => {
  const figures = new LatestAnswer<number>();
  await figures.ask(async () => 100);
  await figures.again(never);
  expect([figures.value(), figures.hasFailed()]).toEqual([100, false]);
  await figures.ask(never);
  expect(figures.hasFailed()).toBe(true);
});

// The held-back read has turn 1 and the correction turn 2, so the late 100 no longer matches the
// newest turn.
it('drops what was asked before a correction', async () => {
  const figures = new LatestAnswer<number>();
  const { promise, resolve } = Promise.withResolvers<number>();
  const asked = figures.ask(() => promise);
  await figures.again(async () => 90);
  resolve(100);
  await asked;
  expect([figures.value(), figures.isLoading()]).toEqual([90, false]);
});
