/*
 * Checks how an open check falls apart into portions that can be paid singly, and what the server
 * is told when such portions get a discount of their own. Both tests let readAdisyon make a check
 * from a bare record and pass it through getPartialPayableUnitItems; the second hands the units on
 * to partialDiscountPayload.
 */
import { expect, it } from 'vitest';
import { readAdisyon } from './adisyon';
import { getPartialPayableUnitItems, partialDiscountPayload } from './payable-units';

const line = (unique_id: string, price: number, more = {}) => ({ unique_id, price, kdv: 18, ...more });

// A row has a title, a check and the expected units: key, amount to pay, amount before discounts.
// Three glasses of 10 less 20 leave 1000 cents, 333 each and one over, so the first gets 3.34. A
// count of 2.5 is floored to 2 units that share the whole 25, while 0.5 still gives one unit.
it.each<[string, object, [string, number, number][]]>([
  [
    'the first glasses carry the odd cents',
    { items: [line('a', 10, { count: 3 })], discount: { type: 'amount', amount: 20, t: 10 } },
    [
      ['a__unit__0', 3.34, 10],
      ['a__unit__1', 3.33, 10],
      ['a__unit__2', 3.33, 10],
    ],
  ],
  [
    'two and a half portions are two to be paid',
    { items: [line('a', 10, { count: 2.5 })] },
    [
      ['a__unit__0', 12.5, 12.5],
      ['a__unit__1', 12.5, 12.5],
    ],
  ],
  [
    'a discount and an exemption together',
    {
      items: [line('a', 100, { price_orj: 118, count: 2 })],
      diplomatik_discount: { type: 'diplomatik' },
      discount: { type: 'percent', amount: 10 },
    },
    [
      ['a__unit__0', 90, 100],
      ['a__unit__1', 90, 100],
    ],
  ],
  [
    'a price that was typed at the till, of which the menu knows nothing',
    { items: [line('a', 80, { price_orj: 12.5 })], discount: { type: 'percent', amount: 10 } },
    [['a__unit__0', 72, 80]],
  ],
  [
    'the half cent of a half portion, which the check rounds once',
    {
      items: [line('a', 3.7, { count: 2.5 }), line('b', 1.33, { count: 0.5, kdv: 0 })],
      diplomatik_discount: { type: 'tevkifat' },
    },
    [
      ['a__unit__0', 4.63, 4.63],
      ['a__unit__1', 4.62, 4.62],
      ['b__unit__0', 0.67, 0.67],
    ],
  ],
  [
    'only what somebody has to pay, and can name',
    {
      items: [
        line('a', 10),
        line('b', 0, { ikram: true, price_orj: 5 }),
        line('c', 5, { is_paid: true }),
        line('d', 0, { cizgi: true }),
        line('e', 0),
      ],
    },
    [['a__unit__0', 10, 10]],
  ],
])('can be paid one by one: %s', (_, check, units) =>
  expect(
    getPartialPayableUnitItems(readAdisyon(check)).map((unit) => [
      unit.selectionKey,
      unit.amount,
      unit.originalAmount,
    ]),
  ).toEqual(units),
);

it.each([
  ['a percentage', 'percentage', 10, 0, { type: 'percent', amount: 10, yuzde: 10, t: 72 }, 8],
  ['an amount', 'amount', 8, 0, { type: 'amount', amount: 8, yuzde: undefined, t: 72 }, 8],
  ['an amount beside that of the check', 'amount', 8, 10, { type: 'amount', amount: 16, t: 64 }, 16],
] as const)('tells the server of an extra discount: %s', (_, type, value, percent, fields, off) => {
  // In the third row the check's own 10 percent turns 80 into 72 and the extra 8 leaves 64, so the
  // amount told is 80 - 64 = 16, not the 8 alone.
  const check = readAdisyon({ items: [line('a', 80)], discount: { type: 'percent', amount: percent } });
  const discount = { category: 'normal', type, value, amount: 8, reason: null } as const;
  const sums = { effective_amount: off, requested_amount: off, discount_meta: fields };
  expect(partialDiscountPayload(discount, getPartialPayableUnitItems(check), 'Ayşe')).toMatchObject({
    ...fields,
    ...sums,
    user: { name: 'Ayşe' },
  });
});
