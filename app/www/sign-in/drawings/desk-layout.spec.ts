/*
 * Runs layOutDesks with desks 34 high through odd counts, each row size and an overflow, checking
 * numbers of desks and rows, centring, and that the overflow note lies below the last row.
 */
import { expect, it } from 'vitest';
import { layOutDesks } from './desk-layout';

it.each([
  ['one desk', 1, { desks: 1, rows: 1, more: 0 }],
  ['no number', Number.NaN, { desks: 1, rows: 1, more: 0 }],
  ['less than one', -3, { desks: 1, rows: 1, more: 0 }],
  ['rows of three', 6, { desks: 6, rows: 2, more: 0 }],
  ['a short second row of four', 7, { desks: 7, rows: 2, more: 0 }],
  ['rows of six', 18, { desks: 18, rows: 3, more: 0 }],
  ['more than fit', 30, { desks: 18, rows: 3, more: 12 }],
])('lays out %s in the middle of the frame', (_, count, expected) => {
  const { tiles, width, height, more, moreY } = layOutDesks(count, 34);
  const [xs, ys] = [tiles.map((tile) => tile.x), tiles.map((tile) => tile.y)];
  expect({ desks: tiles.length, rows: new Set(ys).size, more }).toEqual(expected);
  // Six desks have x from 77 to 197 and a width of 46; 320 - 197 - 46 is 77 again.
  expect(Math.min(...xs)).toBe(320 - Math.max(...xs) - width);
  expect(Math.min(...ys)).toBe(200 - Math.max(...ys) - height);
  expect(moreY).toBeGreaterThan(Math.max(...ys) + height);
});
