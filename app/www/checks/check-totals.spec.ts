import { expect, it } from 'vitest';
import { patchAdisyon, readAdisyon } from './adisyon';

const pide = { unique_id: 'a', price: 30, count: 1 };
const tea = { unique_id: 'b', price: 10, count: 2, not_discount: true };
const hundred = { unique_id: 'c', price: 100 };

it.each([
  ['an empty check', { items: [] }, 0],
  ['lines', { items: [pide, tea] }, 50],
  ['numbers written as texts', { items: [{ price: '12.50', adet: '3' }] }, 37.5],
  ['half a portion, to the cent', { items: [{ price: 10.35, count: 0.5 }] }, 5.18],
  ['a line sent twice', { items: [pide, pide] }, 30],
  ['what nobody owes', { items: [pide, { ...tea, canceled: 1 }, { ...hundred, is_paid: true }, null] }, 30],
  ['a treat', { items: [pide, { ...hundred, is_ikram: true }] }, 30],
  ['a line priced as a whole', { items: [{ price: 12, count: 3, multiple_item: true }] }, 12],
  ['a line with nothing but a total', { items: [{ price: 0, total_price: 7.5 }] }, 7.5],
  ['no lines at all: the server knows the total', { total_price: '80' }, 80],

  ['a percent spares some lines', { items: [pide, tea], discount: { type: '%', yuzde: 10 } }, 47],
  ['more than all', { items: [pide], discount: { discount_type: 'percent', discount: 150 } }, 0],
  ['an amount', { items: [hundred], discount: { type: 'amount', amount: 15, t: null } }, 85],
  ['an amount above the total', { items: [pide], discount: { type: 'amount', amount: 50 } }, 0],
  ['a new total', { items: [hundred], discount: { type: 'amount', amount: 20, t: 80 } }, 80],
  ['a new total above what is left', { items: [pide], discount: { type: 'amount', amount: 20, t: 80 } }, 30],
  [
    'a welcome gift keeps its amount when more is ordered',
    { items: [hundred, pide], discount: { type: 'amount', amount: 15, t: 85, why: 'HOŞGELDİN' } },
    115,
  ],
  ['an exemption among the discounts', { items: [hundred], discount: { type: 'tevkifat', amount: 50 } }, 100],
  [
    'the percent that stands for an exemption',
    { items: [hundred], diplomatik_discounted: true, discount: { type: 'percent', amount: 100 } },
    100,
  ],
  [
    'a real discount on an exempt check',
    {
      items: [hundred],
      diplomatik_discount: { type: 'tevkifat' },
      discount: { type: 'percent', amount: 10 },
    },
    90,
  ],

  ['paid from a phone', { items: [hundred], online_pays: [{ amount: 30 }, { amount: -5 }, null] }, 70],
  ['paid too much from a phone', { items: [pide], online_pays: [{ amount: '45' }] }, 0],
])('still to pay: %s', (_, check, total) => expect(readAdisyon(check).remaining_total).toBe(total));

it('follows what a till changes on the check, and only that', () => {
  const check = readAdisyon({ total_price: 80 });
  expect(patchAdisyon(check, { kuver: 4 }).remaining_total).toBe(80);
  expect(patchAdisyon(check, { items: readAdisyon({ items: [pide] }).items }).remaining_total).toBe(30);
});
