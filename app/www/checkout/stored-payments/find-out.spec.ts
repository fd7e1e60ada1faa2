/*
 * Plays a device's answers to findOut one by one on a fake clock and checks both the final word
 * and how often the sale was stopped.
 */
import { expect, it, vi } from 'vitest';
import { StoredPayment, DeviceWord } from './stored-payment';
import { findOut } from './find-out';

/**
 * Its time to arrive has long passed, so "not found" counts from the first question.
 */
const sale = { createdAt: 0 } as StoredPayment;
const nothing: DeviceWord = { is: 'not known' };
const ongoing: DeviceWord = { is: 'not known', isOngoing: true };
const missing: DeviceWord = { is: 'not found' };
const taken: DeviceWord = { is: 'taken', confirmPayload: { pays: { 1: 5 } } };

it.each<[string, DeviceWord[], string, number]>([
  ['a sale arrives after the first question', [missing, taken], 'taken', 0],
  ['the device does not know it twice', [missing, missing], 'not taken', 0],
  ['an error comes between', [missing, nothing, missing, taken], 'taken', 0],
  ['nobody answers', [nothing], 'not known', 0],
  ['the guest is still at it', [nothing, ongoing, { is: 'not taken' }], 'not taken', 1],
  ['it is stopped, and the money was faster', [ongoing, taken], 'taken', 1],
])('finds out what became of a sale when %s', async (_, words, end, stops) => {
  vi.useFakeTimers();
  // The last word stays and is repeated, so a single "not known" lasts the whole window: with
  // pauses of 3 seconds that ends at 9.
  const ask = async () => (words.length > 1 ? words.shift()! : words[0]);
  const abort = vi.fn(async () => true);
  const word = findOut({ ask, abort, record: async () => undefined }, sale, {
    windowMs: 12_000,
    shallStop: true,
  });
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect((await word).is).toBe(end);
  expect(abort).toHaveBeenCalledTimes(stops);
});
