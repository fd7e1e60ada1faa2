/*
 * Feeds terminal records through readTsmReceipt and on into paysOfReceipt, checking that sums in
 * cents come out in currency units, under the till's own method numbers.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { paysOfReceipt, readTsmReceipt } from './tsm-receipt';

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

const paid = (...entries: [type: unknown, cents: number][]) => ({
  PaymentList: entries.map(([PaymentType, PaymentAmount]) => ({ PaymentType, PaymentAmount })),
});
/**
 * The terminal's numbers: the expected keys below are the till's, where cash is 0, cards 1 and
 * vouchers 19.
 */
const cash = 1;
const card = 4;
const voucher = 8;

// Shares are scaled to what is owed: 300 * 480 / 500 = 288. Three shares of 33.33 leave 0.01,
// which the first gets because only a strictly larger share displaces it.
it.each<[string, object, number, object]>([
  ['cash and card', paid([cash, 30000], [card, 20000]), 500, { 0: 300, 1: 200 }],
  ['the same for a smaller check', paid([cash, 30000], [card, 20000]), 480, { 0: 288, 1: 192 }],
  ['a meal voucher', paid([voucher, 1000], [card, 1000]), 25, { 19: 12.5, 1: 12.5 }],
  [
    'the odd cent goes to the first of equal shares',
    paid([cash, 10000], [card, 10000], [voucher, 10000]),
    100,
    { 0: 33.34, 1: 33.33, 19: 33.33 },
  ],
  ['two cards', paid([card, 1000], [16, 500]), 15, { 1: 15 }],
  ['a type too large for a number', paid([2 ** 55, 5000]), 50, { 1: 50 }],
  ['the same as text', paid(['4503599627370496', 5000]), 50, { 1: 50 }],
  [
    'the other type where the first is blank',
    { PaymentList: [{ PaymentType: ' ', PaymentTypeEx: 1, PaymentAmount: 100 }] },
    1,
    { 0: 1 },
  ],
  [
    'a type that nobody knows, with a name',
    { ...paid([77777, 5000]), payment_method: 'Kredi Kartı' },
    50,
    { 1: 50 },
  ],
  ['cash without an amount', paid([cash, 0]), 50, { 0: 50 }],
  ['a card without an amount', paid([card, 0]), 50, { 1: 50 }],
  ['only the till’s own number', { payment_type: 2 }, 50, { 2: 50 }],
  ['nothing at all', {}, 50, {}],
])('books what a receipt names: %s', (_, record, owed, pays) => {
  expect(paysOfReceipt(readTsmReceipt(record), owed)).toEqual(pays);
});

// Without PaidAmount the entries are added up: 1000 + 255 cents make 12.55.
it.each([
  [
    { deskId: 'd1', PaidAmount: 4550 },
    { deskId: 'd1', amount: 45.5 },
  ],
  [
    { desk_id: ' d2 ', ...paid([cash, 1000], [card, 255]) },
    { deskId: 'd2', amount: 12.55 },
  ],
])('reads the sum and the table of %o', (record, receipt) => {
  // The result also carries the raw record, so a full equality check would fail.
  expect(readTsmReceipt(record)).toMatchObject(receipt);
});
