/*
 * Plays payments against a till started by `startTill`, going through the routes as a till or a
 * guest's phone would. Each test orders onto the same table, pays in one or more steps, and
 * compares the check that is left with the ledger's bookings and charges. Together they pin down
 * how parts are split, how repeated and competing payments are met, and how a debt is written to
 * an account.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Customer, Fields, Receipt } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk, check } = startTill();

/**
 * Looked up again before each test; the helpers below read it when they are called, not when they
 * are defined.
 */
let desk_id: string;
beforeEach(async () => {
  desk_id = (await desk('Masa 2'))._id;
});

/**
 * Each key serves as both `unique_id` and name, so `payPart` can pick a line by the word it was
 * ordered under. `fields` is spread last and may add a discount or a user.
 */
const order = (lines: Record<string, [count: number, price: number]>, fields: Fields = {}) =>
  ask('POST /order/create', {
    desk_id,
    items: Object.entries(lines).map(([unique_id, [count, price]]) => ({
      ...{ _id: 'p', unique_id, name: unique_id, kdv: 10 },
      ...{ count, price },
    })),
    ...fields,
  });
const payAll = (amount: number, fields?: Fields) =>
  ask('POST /table/pay_all', { desk_id, pays: { 0: amount }, ...fields });
const payPart = (amount: number, keys: string[], fields?: Fields) =>
  ask('POST /table/pay_partial', {
    desk_id,
    pays: { 1: amount },
    selectedPartialPaymentItemKeys: keys,
    ...fields,
  });
const ledger = async () =>
  (await ask('GET /__local/ledger')) as unknown as { charges: Fields[]; bookings: Receipt[] };

/**
 * Both rows that use it order for 100, so 80 is left to pay. Line `a` at 33.33 then costs 26.66
 * and `b` 53.34.
 */
const newTotal = { discount: { type: 'amount', amount: 20, t: 80 } };
/**
 * Here the guest's line of 30 less 5 gives 25, while the other line keeps its share of the check's
 * discount: 70 × 0.8 = 56.
 */
const extra = { partial_discount: { effective_amount: 5 } };

// Each row: what was ordered, what one guest pays, for which units, and what the others still owe.
it.each([
  ['one glass of three', { tea: [3, 10] }, {}, 10, ['tea'], {}, 20],
  ['two glasses', { tea: [3, 10] }, {}, 20, ['tea', 'tea'], {}, 10],
  [
    'everything, each line named once',
    { tea: [3, 10], cake: [1, 50] },
    {},
    80,
    ['tea', 'cake'],
    {},
    undefined,
  ],
  ['one of each', { tea: [3, 10], cake: [1, 50] }, {}, 60, ['tea', 'cake'], {}, 20],
  ['half of a line of two and a half', { fish: [2.5, 33.33] }, {}, 41.67, ['fish'], {}, 41.66],
  ['a share of a discounted check', { a: [1, 33.33], b: [1, 66.67] }, newTotal, 26.66, ['a'], {}, 53.34],
  ['a discount of their own', { a: [1, 30], b: [1, 70] }, newTotal, 25, ['a'], extra, 56],
] as const)('%s', async (_, lines, discount, amount, keys, fields, left) => {
  await order(lines as unknown as Parameters<typeof order>[0], discount);
  // The amount settles what a key means. With tea and cake named once each, 80 pays both lines
  // whole (3 × 10 + 50), while 60 pays one tea and the cake and leaves 20.
  const { data } = await payPart(amount, [...keys], fields);
  const after = await desk('Masa 2');
  // Status 2 goes with an open check and 0 with a freed table, which has no total at all; hence
  // `undefined` in the row that pays everything.
  expect([after.status, after.adisyon?.total_price]).toEqual([left ? 2 : 0, left]);
  const { bookings } = await ledger();
  expect(bookings).toMatchObject([{ _id: data['gelir_id'], due: amount, total_price: amount }]);
  // An unknown key must fail in each row; where the table is already free, the refusal comes from
  // the lack of an open check.
  expect(await payPart(amount, ['gone'])).toMatchObject({ status: false });
});

it('keeps the record of a check until it is paid, and its log after that', async () => {
  await order({ tea: [2, 45] }, { user: { name: 'elif' } });
  const { number } = await check('Masa 2');
  await payPart(45, ['tea']);
  expect(await ask(`GET /table/payments?desk_id=${desk_id}`)).toMatchObject({
    data: {
      payments: [{ kind: 'partial', total: 45, items: [{ name: 'tea', count: 1 }] }],
      totals: { paid_total: 45 },
    },
  });
  await payAll(45, { idempotency_key: 'k' });
  // The repeat is recognised by its key before the table is looked at, so it succeeds although the
  // table is free by now. Without a key, the next call finds no check and is refused.
  expect(await payAll(45, { idempotency_key: 'k' })).toMatchObject({ data: { already_processed: true } });
  expect(await payAll(45)).toMatchObject({ status: false });
  // One booking for the part and one for the rest; neither the repeat nor the refused call added
  // another.
  expect((await ledger()).bookings).toHaveLength(2);
  expect((await ask(`GET /table/payments?desk_id=${desk_id}`)).data['payments']).toEqual([]);

  // The number was noted before paying, since the freed table no longer has a check to read it
  // from.
  const paid = { action: 'desk.pay_all', user: 'elif', desk_id, adisyon_number: number };
  await ask('POST /events', paid);
  const { data: log } = await ask<{ items: Fields[] }>(`GET /events/adisyons/${number}`);
  expect(log.items.map(({ action }) => action)).toEqual(['desk.pay_all', 'desk.create']);
});

it('takes what guests pay by phone off the check, and lets no till take it again unasked', async () => {
  await order({ meal: [1, 100] });
  await ask('POST /table/pos_paying', { desk_id, active: true });
  const guest = { desk: 'Masa 2', amount: 30, guest: 'Ayşe' };
  // The two sides block each other: a till that is taking money stops the guest here, and a guest
  // who is paying stops the till below.
  expect(await ask('POST /__local/guests/start-paying', guest)).toMatchObject({ message: 'POS_PAYING' });
  await ask('POST /table/pos_paying', { desk_id, active: false });
  await ask('POST /__local/guests/start-paying', guest);
  expect(await payAll(100)).toMatchObject({ message: 'ONLINE_PAYMENT_PENDING', data: { amount: 30 } });

  await ask('POST /__local/guests/pay', { desk: 'Masa 2' });
  expect(await check('Masa 2')).toMatchObject({ total_price: 70, online_pays: [{ amount: 30 }] });
  await payAll(70);
  const { charges, bookings } = await ledger();
  // The charge points to the booking made for the guest's 30, which comes before the till's 70.
  expect(charges).toMatchObject([{ amount: 30, reference: bookings[0]?._id }]);
  expect(bookings.map(({ total_price, due }) => [total_price, due])).toEqual([
    [30, 30],
    [70, 70],
  ]);
});

it('takes what guests have paid by phone off the lines that are paid next, and off no others', async () => {
  await order({ meal: [1, 100], tea: [1, 45] });
  await ask('POST /__local/guests/pay', { desk: 'Masa 2', amount: 30 });
  // The 30 paid by phone comes off the meal alone, 100 − 30 = 70, so the tea still costs its full
  // 45.
  await payPart(70, ['meal']);
  expect(await check('Masa 2')).toMatchObject({ total_price: 45 });
  expect((await ledger()).bookings.map(({ due }) => due)).toEqual([30, 70]);
});

it('writes a check on the account of a customer who was just added', async () => {
  await order({ meal: [1, 100] });
  const customer = { ad: 'Yeni', soyad: 'Yılmaz' };
  const { data } = await ask('POST /customer/new', { customer, cari: true });
  await ask('POST /table/pay_cari', { desk_id, cari_user_id: data['inserted_id'] });
  const find = (query: string) => ask<{ customers: Customer[] }>(`GET /customer/get_customers?${query}`);
  const { data: found } = await find('search=YILMAZ&customer_type=cariUser&limit=2');
  // The search must match "Yılmaz" from capitals typed with a dotless I. The new customer comes
  // first, owing the 100 just written down.
  expect(found.customers).toMatchObject([{ ad: 'Yeni', total_debt: 100 }, { ad: 'Ayşe' }]);
  // Skipping the first two leaves one, so three customers match in all.
  expect((await find('search=yılmaz&customer_type=cariUser&limit=2&skip=2')).data.customers).toHaveLength(1);
  expect((await desk('Masa 2')).status).toBe(0);
});
