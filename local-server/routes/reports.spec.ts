/*
 * Checks the figures of business days against sales made through the till's own calls, with the
 * clock held by hand. The tests follow money from an order through payment into receipts,
 * summaries, the cash in the till and the day's closing. The last one is a single long story: its
 * amounts build on each other, so a step added in the middle shifts the sums expected after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { dateOf } from '../business-days.ts';
import { idOf } from '../ids.ts';
import type { Fields, Receipt } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk } = startTill();

// Starts half an hour before midnight, which lets a test carry an open business day into the next
// date. Only `Date` is faked, so real timers go on running.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T23:30+03:00') }));
afterEach(() => void vi.useRealTimers());

/**
 * Puts one line of tea on the table and returns the desk's id, which the payment calls need.
 */
async function order(table: string, count: number, price: number): Promise<string> {
  const { _id: desk_id } = await desk(table);
  const line = { _id: 'p', unique_id: `${table} tea`, name: 'Çay', kdv: 10, count, price };
  await ask('POST /order/create', { desk_id, items: [line] });
  return desk_id;
}

/**
 * With one date given, `to` follows `from` and a single day is asked for.
 */
const report = async <T = Fields>(path: string, from = '2026-03-05', to = from) =>
  (await ask<T>(`GET /reports/${path}?date_from=${from}&date_to=${to}`)).data;

it('keeps the correction of a part payment once the rest is paid', async () => {
  const desk_id = await order('Masa 2', 3, 30);
  const keys = { selectedPartialPaymentItemKeys: ['Masa 2 tea'] };
  // Pays one of three teas at 30 in cash and leaves 60 open. The correction then moves this 30 to
  // method 1, and the final receipt must show 60 and 30 apart, not 90 in cash.
  await ask('POST /table/pay_partial', { desk_id, pays: { 0: 30 }, ...keys });
  const { items } = await report<{ items: Fields[] }>('receipts');
  await ask(`PATCH /reports/receipts/${items[0]!['gelir_id']}/pays`, { pays: { 1: 30 } });
  await ask('POST /table/pay_all', { desk_id, pays: { 0: 60 } });
  expect(await report('receipts')).toMatchObject({
    items: [{ pays: [{ amount: 60 }, { index: 1, amount: 30 }], pays_updated_at: expect.any(String) }],
  });
});

it('expects in the till what was left there at the handover, and what came after it', async () => {
  const sell = async (price: number) => {
    const desk_id = await order('Masa 2', 1, price);
    await ask('POST /table/pay_all', { desk_id, pays: { 0: price } });
  };
  await sell(1000);
  // The 1000 taken before this point drops out of the later figures; 300 is what stays in the
  // till.
  await ask('POST /rest/kasa_devri', { tutar: 300 });
  const till = async () => (await ask('GET /rest/kasa_durumu')).data;
  expect(await till()).toMatchObject({ nakit: 0, kasadevri: 300, beklenen_nakit: 300 });
  await sell(50);
  await ask('POST /reports/giders', { aciklama: 'Buz', fiyat: 20 });
  // 300 left at the handover, plus 50 sold, less 20 for ice, makes 330.
  expect(await till()).toMatchObject({ nakit: 50, gider_total: 20, beklenen_nakit: 330 });
});

it('agrees with the ledger in every figure, also after midnight', async () => {
  const one = await order('Masa 2', 3, 33.35);
  // One tea of three at 33.35 goes by card before midnight; the other two, 66.70, are paid in cash
  // after it.
  await ask('POST /table/pay_partial', {
    desk_id: one,
    pays: { 1: 33.35 },
    selectedPartialPaymentItemKeys: ['Masa 2 tea'],
  });
  await ask('POST /reports/giders', { aciklama: 'Buz', fiyat: 20, user_name: 'elif' });
  // The date changes but the business day stays open, so what follows still belongs to 5 March and
  // the summary of 6 March must be empty.
  vi.setSystemTime(new Date('2026-03-06T00:40+03:00'));
  await ask('POST /table/pay_all', { desk_id: one, pays: { 0: 66.7 } });
  const two = await order('Masa 2', 1, 50);
  await ask('POST /table/pay_cari', { desk_id: two, cari_user_id: idOf('customer', 10) });

  const { bookings } = (await ask('GET /__local/ledger')) as unknown as { bookings: Receipt[] };
  // Bookings with an amount under 99 are left out, so that the sum can be compared with the figure
  // without customer accounts.
  const taken = bookings.filter(({ pays }) => !pays[99]).reduce((sum, one) => sum + one.total_price, 0);
  // The amounts are added as floating-point numbers, so the sum is compared by closeness.
  expect(taken).toBeCloseTo(100.05);
  const payments = [
    { index: 0, label: 'Nakit', total: 66.7 },
    { index: 1, label: 'Kredi Kartı', total: 33.35 },
  ];
  expect(await report('summary')).toMatchObject({
    grand_total_excl_cari: 100.05,
    total_adisyon: 2,
    payment_totals: payments,
    room_breakdown: [{ total: 100.05, payment_totals: payments }],
    daily_breakdown: [{ date: '2026-03-05', total: 100.05, adisyon_count: 2, is_closed: false }],
  });
  expect(await report('summary', '2026-03-06')).toMatchObject({ total_adisyon: 0, daily_breakdown: [] });
  expect(await report('receipts')).toMatchObject({
    items: [
      { cari: true, total_price: 50 },
      { cari: false, total_price: 100.05, god_price: 100.05, pays: [{ amount: 66.7 }, { amount: 33.35 }] },
    ],
    has_more: false,
  });
  // The tea put on the customer's account counts as sold: 3 + 1 pieces, 100.05 + 50 in money.
  expect(await report('product_sales')).toMatchObject({ total_qty: 4, total_amount: 150.05 });
  expect(await report('giders')).toMatchObject({ total_fiyat: 20, total: 1, gun_sayisi: 1 });

  // The refusal needs this setting, an open check and the flag in the request together; the next
  // call leaves the flag out and so ends the day.
  await ask('POST /__local/settings', { acik_masa_varsa_gunsonu_alma: true });
  expect(await ask('POST /rest/end_day', { enforce_open_table: true })).toMatchObject({
    message: 'ACIK_MASA_VAR',
  });
  const { data: ended } = await ask('POST /rest/end_day', { personnel: { email: 'elif' } });
  const day = {
    date: '2026-03-05',
    summary: { total: 100.05, adisyon_count: 2, items_count: 4, discount_total: 0, gider_total: 20 },
    customer_accounts: { cari_total: 50, cari_count: 1 },
    payments: { 0: 66.7, 1: 33.35 },
  };
  expect(ended).toMatchObject({ daily: day });
  expect(await report(`daily_report/${ended['gunluk_id']}`)).toMatchObject({ daily: day });
  // What comes next is a day of its own.
  await order('Masa 2', 1, 10);
  await ask('POST /table/pay_all', { desk_id: one, pays: { 0: 10 } });
  expect(await report('summary', dateOf(new Date()))).toMatchObject({ grand_total_excl_cari: 10 });
  // A debt is no sale of the day on which it is paid, but its money lies in the till.
  const [debt] = bookings.filter((one) => one['is_cari_order']);
  // Only the 30 under method 0 is cash.
  const shares = [
    { method_index: 0, amount: 30 },
    { method_index: 1, amount: 20 },
  ];
  await ask('POST /customer/pay_gelir', { gelir_id: debt?._id, payments: shares });
  expect(await report('summary', dateOf(new Date()))).toMatchObject({ grand_total_excl_cari: 10 });
  // 10 from the sale and 30 from the debt make 40; the 20 paid by the other method is not in the
  // till.
  expect((await ask('GET /rest/kasa_durumu')).data).toMatchObject({ nakit: 40, beklenen_nakit: 40 });
  // The whole 50 counts as collected, whatever the method, while nothing new went on account that
  // day.
  expect((await ask('POST /rest/end_day', {})).data).toMatchObject({
    daily: { customer_accounts: { cari_total: 0, cari_tahsilat_total: 50, cari_tahsilat_count: 1 } },
  });
});
