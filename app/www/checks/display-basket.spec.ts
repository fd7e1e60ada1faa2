/*
 * Runs displayBasket over lines spread from one tea: first with the business's own merging on and
 * off, then on a check that the server has merged.
 */
import { expect, it } from 'vitest';
import { displayBasket } from './display-basket';
import { PricedLine } from './line-totals';

const tea: PricedLine = { _id: 'tea', name: 'Çay', price: 10, count: 1 };
const sent: PricedLine = { ...tea, total_price: 10 };
const fresh: PricedLine = { ...tea, new: true };
const divider: PricedLine = { _id: 'line-1', name: '---', price: 0, count: 1, cizgi: true };

// In the second case the divider raises the course from 0 to 1, so the last tea gets another key
// than the first two.
it.each([
  ['what was sent and what was not', [sent, sent, fresh, fresh], [2, 2]],
  ['before and after a divider', [sent, sent, divider, sent], [2, 1, 1]],
  ['a treat and a charged one', [sent, { ...sent, ikram: true }], [1, 1]],
  ['a gift', [fresh, { ...fresh, prize_id: 'p' }], [1, 1]],
  ['one that was paid', [sent, { ...sent, is_paid: true }], [1, 1]],
])('like products share a row, but not %s', (_, lines, counts) => {
  const rows = displayBasket(lines, { isDeskMerged: false, sameProductMerge: true });
  expect(rows.map(({ count }) => count)).toEqual(counts);
  // With both flags off the very same array comes back, not a copy.
  expect(displayBasket(lines, { isDeskMerged: false, sameProductMerge: false })).toBe(lines);
});

it('shows a merged check without dividers and paid lines, at any price one row, and what is new by itself', () => {
  const lines = [
    { ...sent, unique_id: 'a', note: 'açık' },
    divider,
    { ...sent, is_paid: true },
    { ...sent, unique_id: 'b', price: 12, total_price: 12, note: 'açık' },
    { ...fresh, count: 2 },
    { ...divider, new: true },
  ];
  const rows = displayBasket(lines, { isDeskMerged: true, sameProductMerge: false });
  // The key holds no price, so 10 and 12 share a row: 22 / 2 = 11. New lines, even a divider, are
  // not skipped and stay single while sameProductMerge is off.
  expect(rows).toMatchObject([
    { count: 2, price: 11, total_price: 22, unique_ids: ['a', 'b'], note: 'açık' },
    lines[4],
    lines[5],
  ]);
});
