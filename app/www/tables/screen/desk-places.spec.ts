/*
 * Checks how places pass from one list of desks to the next.
 */
import { expect, it } from 'vitest';
import { LiveDesk } from '../saloons/live-desks';
import { placeDesks } from './desk-places';

it('leaves each desk in its place, and hands the places of those that are gone to others', () => {
  const desk = (_id: string) => ({ _id }) as LiveDesk;
  const [a, b, c, d, e] = ['a', 'b', 'c', 'd', 'e'].map(desk);
  const before = placeDesks([a, b, c], []);
  const after = placeDesks([b, c, d, e], before);
  expect(after.map((place) => before.indexOf(place))).toEqual([1, 2, -1, -1]);
  // Key 1, which a left, goes to d; e finds none left and gets 4, one above the highest.
  expect(after.map(({ key }) => key)).toEqual([2, 3, 1, 4]);
});
