/*
 * Pins down what a check costs and what is still to pay. A first table reads raw records and looks
 * at the remaining total alone; a second lets the local server's sumUp price a check, reads it
 * back through a desk and compares that with checkTotals. Every case of the second table runs
 * twice, once with all lines saved and once with the last line still on the till, and both rounds
 * must give the same figures. The payable units must also add up to the net.
 */
import { expect, it } from 'vitest';
import { sumUp } from '../../../local-server/checks.ts';
import { newCheck } from '../../../local-server/open-check.ts';
import { patchAdisyon, readAdisyon } from './adisyon';
import { Totals, checkTotals } from './check-totals';
import { readDesk } from './desk';
import { NO_DISCOUNT, savedDiscount } from './discount';
import { getPartialPayableUnitItems } from './payable-units';

/**
 * The constants have different ids because lines that share one count once: pide listed twice
 * costs 30, not 60.
 */
const pide = { unique_id: 'a', price: 30, count: 1 };
/**
 * Costs 20 and is spared by percentages: with pide beside it, 10 percent comes off 30 only, so 50
 * becomes 47.
 */
const tea = { unique_id: 'b', price: 10, count: 2, not_discount: true };
const hundred = { unique_id: 'c', price: 100 };

// A server total below the lines counts as a discount only beyond 0.05: 99.7 against 100 stays
// 99.7, while 99.98 is taken for rounding and gives 100. A new total of 80 takes nothing off a
// check of 30, since 30 - 80 is below zero.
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
  ['an amount that does not say so', { items: [hundred], discount: { tutar: 15 } }, 85],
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

  ["less than the lines, for the server's own reasons", { items: [hundred], total_price: 85 }, 85],
  ['the same, and only by some cents', { items: [hundred], total_price: 99.7 }, 99.7],
  ['lines that the server rounds otherwise', { items: [hundred], total_price: 99.98 }, 100],

  ['paid from a phone', { items: [hundred], online_pays: [{ amount: 30 }, { amount: -5 }, null] }, 70],
  ['paid too much from a phone', { items: [pide], online_pays: [{ amount: '45' }] }, 0],
])('still to pay: %s', (_, check, total) => expect(readAdisyon(check).remaining_total).toBe(total));

it('follows what a till changes on the check, and only that', () => {
  const check = readAdisyon({ total_price: 80 });
  // With no lines there is nothing to add up, so the server's 80 has to survive a patch of another
  // field. Once lines arrive, their sum of 30 counts instead.
  expect(patchAdisyon(check, { kuver: 4 }).remaining_total).toBe(80);
  expect(patchAdisyon(check, { items: readAdisyon({ items: [pide] }).items }).remaining_total).toBe(30);
});

it('costs the full price as soon as somebody takes the discount off', () => {
  const check = readAdisyon({ items: [hundred], total_price: 90, discount: { type: 'percent', amount: 10 } });
  // The server's 90 still has the discount in it. The gap of 10 to the lines must not pass for a
  // discount that the server keeps to itself, which is why unexplainedDiscount gives 0 as long as
  // the check has a saved discount amount.
  expect(checkTotals(check, { discount: NO_DISCOUNT }).netTotal).toBe(100);
});

// Lines of an exempt check are not rounded one by one, so 99.495 is due while the net is 99.5.
// That half cent is no discount: discountOnCheck stays 0 unless something was really taken off.
it('takes no cent for a discount that is only the rounding of an exemption', () => {
  const items = [{ ...hundred, price: 99.495, kdv: 1 }];
  const check = readAdisyon({ items, diplomatik_discount: { type: 'tevkifat' } });
  expect(checkTotals(check)).toMatchObject({ netTotal: 99.5, discountOnCheck: 0 });
});

interface Case {
  /** The last one is still to be sent in the second round. */
  lines: { price: number; [field: string]: unknown }[];
  /**
   * Also stands in for `amount` when that is left out. A case gives one or the other: with both,
   * `amount` would be read as the percent.
   */
  percent?: number;
  /** Off the check, to a new total or for a reason that keeps the amount. */
  amount?: number;
  /**
   * Has an effect only beside `amount`. A meal right ignores it: 20 off 150 leaves 130, although
   * `t` says 80.
   */
  t?: number;
  why?: string;
  exemption?: 'diplomatik' | 'tevkifat';
  /**
   * Lowers what is left to pay but not the net: 150 with 30 paid stays 150 net, with 120 to pay.
   */
  guestsPaid?: number;
  desk?: object;
  /** Subtotal, VAT taken off, discount, net, VAT in it. */
  is: [number, number, number, number, number];
  /** When it is not the net. */
  toPay?: number;
}

/**
 * The VAT is inside the price: 118 is 100 and 18. After 10 percent off, 106.2 holds 16.2.
 */
const food = { price: 118, kdv: 18 };
/**
 * Keeps its VAT for diplomats: beside a dish of 120, only that dish's 20 comes off, and the 10 in
 * this price stays in the net.
 */
const raki = { price: 60, kdv: 20, tip: 'Alkollü İçecek' };
const sold = { price: 100, trendyol_product: true };
/**
 * Alone, such an order still shows its full 100 to pay. With 25 added here and 10 off, the net is
 * 115, the platform's part is 90 and 25 is left.
 */
const paidThere = { is_trendyol: true, trendyol: { payment: { paymentType: 'PAY_WITH_CARD' } } };

/**
 * Lines are rounded before they are added, so the half portions make 5.18 + 5.18 + 15.53 = 25.89,
 * not 25.88. An exempt check is rounded at the end instead: 64.425 becomes 64.43, and the VAT row
 * is the remainder, 68.31 - 64.43 = 3.88. A lowered price belongs to the discount: 100 at list,
 * sold for 80 with 10 percent off, nets 72 and shows 28.
 */
const cases: Record<string, Case> = {
  'a percent': { lines: [food], percent: 10, is: [118, 0, 11.8, 106.2, 16.2] },
  'a percent that spares a line': {
    lines: [{ ...food, not_discount: true }, food],
    percent: 10,
    is: [236, 0, 11.8, 224.2, 34.2],
  },
  'more than everything off': { lines: [food, food], percent: 150, is: [236, 0, 236, 0, 0] },
  'an amount above the check': { lines: [food], amount: 500, why: 'Hoşgeldin', is: [118, 0, 118, 0, 0] },
  'a new total': { lines: [{ price: 100 }, { price: 50 }], amount: 20, t: 80, is: [150, 0, 70, 80, 0] },
  'a new total that is not reached': { lines: [{ price: 70 }], amount: 20, t: 80, is: [70, 0, 0, 70, 0] },
  'a meal right': {
    lines: [{ price: 100 }, { price: 50 }],
    amount: 20,
    t: 80,
    why: 'Kampo ödemesi',
    is: [150, 0, 20, 130, 0],
  },
  'tax withheld': { lines: [{ price: 120, kdv: 20 }], exemption: 'tevkifat', is: [120, 10, 0, 110, 10] },
  'diplomats who drink': {
    lines: [raki, { price: 120, kdv: 20 }],
    exemption: 'diplomatik',
    is: [180, 20, 0, 160, 10],
  },
  'diplomats, whose cents add up': {
    lines: [
      { price: 7.77, count: 3, kdv: 20 },
      { price: 45, tip: raki.tip },
    ],
    exemption: 'diplomatik',
    is: [68.31, 3.88, 0, 64.43, 0],
  },
  'diplomats with a discount': {
    lines: [food, food],
    exemption: 'diplomatik',
    percent: 10,
    is: [236, 36, 20, 180, 0],
  },
  'diplomats who were told a total': {
    lines: [food, food],
    exemption: 'diplomatik',
    amount: 50,
    t: 150,
    is: [236, 36, 50, 150, 0],
  },
  'a discount after guests have paid by phone': {
    lines: [{ price: 100 }, { price: 50 }],
    percent: 20,
    guestsPaid: 30,
    is: [150, 0, 30, 120, 0],
    toPay: 90,
  },
  'VAT that is no whole cent': {
    lines: [
      { price: 47, kdv: 10 },
      { price: 47, kdv: 10 },
      { price: 10.35, kdv: 10, count: 0.5 },
    ],
    exemption: 'diplomatik',
    is: [99.18, 9.02, 0, 90.16, 0],
  },
  'half portions': {
    lines: [
      { price: 10.35, count: 0.5 },
      { price: 10.35, count: 0.5 },
      { price: 10.35, count: 1.5 },
    ],
    is: [25.89, 0, 0, 25.89, 0],
  },
  'odd cents': {
    lines: [{ price: 1.01 }, { price: 1.01 }, { price: 1.01 }],
    percent: 50,
    is: [3.03, 0, 1.51, 1.52, 0],
  },
  'what nobody owes': {
    lines: [
      { price: 5, canceled: true },
      { price: 6, deleted: true },
      { price: 0, price_orj: 7, ikram: true },
      { price: 0, cizgi: true },
      { price: 8, is_paid: true },
      food,
    ],
    is: [118, 0, 0, 118, 18],
  },
  'treats only': { lines: [{ price: 0, price_orj: 7, ikram: true }], is: [0, 0, 0, 0, 0] },
  'a lowered price': { lines: [{ price: 80, price_orj: 100 }], percent: 10, is: [100, 0, 28, 72, 0] },
  'a raised price': { lines: [{ price: 120, price_orj: 100 }], is: [120, 0, 0, 120, 0] },
  'guests who paid by phone': {
    lines: [{ price: 100 }, { price: 50 }],
    guestsPaid: 30,
    is: [150, 0, 0, 150, 0],
    toPay: 120,
  },
  'guests who paid too much': { lines: [food], guestsPaid: 200, is: [118, 0, 0, 118, 18], toPay: 0 },
  'an order that a platform was paid for': { lines: [sold], desk: paidThere, is: [100, 0, 0, 100, 0] },
  'the same with something from here': {
    lines: [sold, { price: 25 }],
    amount: 10,
    t: 90,
    desk: paidThere,
    is: [125, 0, 10, 115, 0],
    toPay: 25,
  },
  'the same with a discount on it': {
    lines: [sold, { price: 25 }],
    amount: 15,
    t: 110,
    desk: { is_trendyol: true, trendyol: { ...paidThere.trendyol, discount: 10 } },
    is: [125, 0, 15, 110, 0],
    toPay: 20,
  },
  'an order to be paid at the door': {
    lines: [sold, { price: 25 }],
    desk: { is_trendyol: true, trendyol: { payment: { paymentType: 'PAY_WITH_ON_DELIVERY' } } },
    is: [125, 0, 0, 125, 0],
  },
};

it.each(Object.entries(cases))('costs the same everywhere: %s', (_, one) => {
  const { lines, percent, amount = percent, t, why, exemption, guestsPaid, desk, is, toPay = is[3] } = one;
  // Ids come from the position, so that two equal dishes stay two lines.
  const items = lines.map((line, i) => ({ _id: 'p', name: 'p', unique_id: `${i}`, count: 1, ...line }));
  // The lines are cloned so that nothing sumUp writes on them reaches `items`, whose last line is
  // needed again at its original price.
  const check = {
    ...newCheck(1, ''),
    items: structuredClone(items) as never[],
    discount: amount ? { type: percent ? 'percent' : 'amount', amount, t, why } : null,
    diplomatik_discount: exemption ? { type: exemption, total_orj: 0 } : null,
    online_pays: guestsPaid ? [{ amount: guestsPaid }] : [],
  };
  // Sums up the check as it stands at the call and hands out a copy, so `sent` keeps all its lines
  // when one is removed later.
  const read = () => {
    sumUp(check as never);
    return readDesk({ ...desk, _id: 'd', status: 2, adisyon: structuredClone(check) })!.adisyon;
  };
  const rows = ({
    basketTotal,
    diplomatikDiscount,
    discountAmount,
    netTotal,
    kdvTotal,
    remainingTotal,
  }: Totals) => [[basketTotal, diplomatikDiscount, discountAmount, netTotal, kdvTotal], remainingTotal];

  const sent = read();
  expect(rows(checkTotals(sent))).toEqual([is, toPay]);
  expect(sent.remaining_total).toBe(toPay);
  // sumUp gets the check without its desk, so it cannot know what a platform has taken. Phone
  // payments are already out of this total.
  if (!desk) expect(sent.total_price).toBe(toPay);

  check.items.pop();
  // The line goes in with its VAT still in the price, and checkTotals has to take an exemption out
  // of it itself, whereas the saved lines have that behind them.
  const unsaved = { lines: [items.at(-1)!], discount: savedDiscount(sent), exemption };
  expect(rows(checkTotals(read(), unsaved))).toEqual([is, toPay]);
  const units = getPartialPayableUnitItems(sent);
  // Compared with the net, not with what is left to pay, so phone payments are not taken off the
  // units. The tolerance is for floating-point sums; a missing cent still fails.
  expect(units.reduce((sum, unit) => sum + unit.amount, 0)).toBeCloseTo(is[3], 6);
});
