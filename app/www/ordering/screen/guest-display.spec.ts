/*
 * Checks the plain functions that turn basket rows and sums into what the guest reads, with no
 * screen or server. A case overrides a few fields and compares just the ones it names.
 */
import { expect, it } from 'vitest';
import { BasketItem } from '../../basket/basket-item';
import { displayBasket } from '../../checks/display-basket';
import { displayLine, displayTotals } from './guest-display';

const coffee: Partial<BasketItem> = { name: 'Kahve', price: 80, price_orj: 80, count: 2, new: true };
const line = (fields: object) => displayLine({ ...coffee, ...fields } as BasketItem, false);

// Two coffees listed at 80: lowered to 60 they show max(160, 120) = 160, raised to 100 max(160,
// 200) = 200.
it.each([
  ['what is on the house costs nothing', { ikram: true, old_price: 80, price: 0 }, { lineTotal: 0 }],
  ['a lowered price shows its list price', { price: 60 }, { lineTotal: 160 }],
  ['a raised price shows as it is', { price: 100 }, { lineTotal: 200 }],
  ['a line without a count is one', { count: 'x' }, { count: 1 }],
  ['a wish of her own', { note: '', customer_note: 'az şekerli' }, { note: 'az şekerli' }],
  ['choices read as people say them', { note: 'Porsiyon: Büyük | sıcak' }, { note: 'Büyük · sıcak' }],
])('%s', (_, fields, shown) => expect(line(fields)).toMatchObject(shown));

it('shows like products that were just tapped for what they cost together', () => {
  const two = [1, 2].map((count, i) => ({ ...coffee, _id: 'k', unique_id: `${i}`, count }) as BasketItem);
  const [row] = displayBasket(two, { isDeskMerged: false, sameProductMerge: true });
  expect(displayLine(row, false)).toMatchObject({ count: 3, unitPrice: 80, lineTotal: 240 });
});

it.each([
  ['dishes were paid for', { subtotal: 1215.5, discount: 0, paid: 480, net: 1215.5 }, 1695.5],
  ['a guest has paid from her phone', { subtotal: 400, discount: 40, paid: 100, net: 260 }, 400],
  ['nobody has paid yet', { subtotal: 400, discount: 40, paid: 0, net: 360.01 }, 400],
])('the sums add up when %s', (_, totals, subtotal) =>
  expect(displayTotals({ ...totals, kdv: 0 }).subtotal).toBe(subtotal),
);
