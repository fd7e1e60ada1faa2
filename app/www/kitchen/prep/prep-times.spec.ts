/*
 * Checks the waiting times, the times on the board, the search and the line of items. Orders are
 * read and measured with the same fixed `now`, so the results hang on no passing time.
 */
import { expect, it } from 'vitest';
import { readPrepOrder } from './prep-order';
import { ageLevel, dropRatio, dropsInMin, findOrders, itemsLine, waitedMinutes } from './prep-times';

const now = Date.now();
const order = (record: object) => readPrepOrder({ _id: 'o', ...record }, now)!;
const since = (seconds: number) => order({ created_at: new Date(now - seconds * 1000).toISOString() });

// 299 seconds are 4 whole minutes, while 300 reach the warning exactly. A moment in the future
// counts as 0.
it.each([
  [4 * 60 + 59, 4, ''],
  [5 * 60, 5, 'warn'],
  [10 * 60, 10, 'late'],
  [-60, 0, ''],
])('an order of %i seconds ago has waited %i minutes', (seconds, minutes, level) => {
  expect(waitedMinutes(since(seconds), now)).toBe(minutes);
  expect(ageLevel(minutes)).toBe(level);
});

it('counts the wait by the clock of the server, however wrong that of the till is', () => {
  localStorage.setItem('server_clock', '-10800');
  // The server is three hours behind, so 3 h 7 min on the till's clock are 7 minutes. The added
  // digits make the fraction six digits long.
  const created_at = new Date(now - 3 * 3_600_000 - 7 * 60_000).toISOString().replace('Z', '987Z');
  expect(waitedMinutes(order({ created_at }), now)).toBe(7);
});

// Minutes are rounded up: 170 seconds give 3, and 170 of 180 seconds as the ratio.
it.each([
  [170, 3, 170 / 180],
  [90, 2, 0.5],
  [60, 1, 1 / 3],
  [0, 0, 0],
  [undefined, null, 1],
])('a ready order with %s seconds left', (auto_clear_in_seconds, minutes, ratio) => {
  const ready = order({ auto_clear_in_seconds });
  expect([dropsInMin(ready, now), dropRatio(ready, now, 3)]).toEqual([minutes, expect.closeTo(ratio)]);
});

it('tells half a portion from a whole one', () => {
  const items = [{ name: 'Çay', count: 2 }, { name: 'Simit' }, { name: 'Pilav', count: 0.5 }];
  expect(itemsLine(order({ items }))).toBe('2× Çay, Simit, 0,5× Pilav');
});

it('finds Turkish names however they are typed', () => {
  const orders = [order({ desk_name: 'Işık' }), order({ saloon_name: 'İncir' }), order({ label: 143 })];
  const found = (query: string) => findOrders(orders, query).map((each) => orders.indexOf(each));
  expect(['IŞIK', 'incİR', ' 14 ', '', 'x'].map(found)).toEqual([[0], [1], [2], [0, 1, 2], []]);
});
