/*
 * Checks `travel` as plain arithmetic, without a list or real time.
 */
import { expect, it } from 'vitest';
import { departure, travel } from './auto-scroll.directive';

it('leaves a list alone that is hardly too long', () => expect(travel(departure, 4, 60_000)).toBe(departure));

it('goes down and up, and rests at both ends', () => {
  const turns: string[] = [];
  let journey = departure;
  for (let ms = 0; ms <= 10_000; ms += 20) {
    const next = travel(journey, 24, 20);
    if (next.at !== journey.at && [0, 24].includes(next.at)) turns.push(`${next.at} at ${ms / 1000}`);
    journey = next;
  }
  // 90 steps of rest and 50 of 0.48 pixels make 140; the first is at 0, so the turn comes at 139 ×
  // 20 ms.
  expect(turns).toEqual(['24 at 2.78', '0 at 5.58', '24 at 8.38']);
});
