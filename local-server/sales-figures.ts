import type { Business } from './business.ts';
import type { BusinessDay } from './business-days.ts';
import { cents, sum } from './checks.ts';
import { onAccount, paymentName } from './payment-names.ts';
import type { Fields, Line, Receipt } from './records.ts';

/** One of those with which a debt was paid. */
interface Payment {
  method_index: number;
  amount: number;
}

/** What was paid for one check on one business day, in however many parts. */
export interface Sale {
  /** The part that was paid last names the sale. */
  last: Receipt;
  parts: Receipt[];
  items: Line[];
  /** Payment method to amount, as last corrected. */
  pays: Receipt['pays'];
  /** Before any discount. */
  listPrice: number;
  /** Without what was written on an account. */
  taken: number;
  owed: number;
  isCanceled: boolean;
}

/** The sales of these days, the latest last. */
export const salesOf = (business: Business, days: readonly BusinessDay[]): Sale[] =>
  partsSold(business, days).map(saleOf);

/** The same as they were paid, part by part: a page of a long list reads only its own. */
export function partsSold(business: Business, days: readonly BusinessDay[]): Receipt[][] {
  const ids = new Set<unknown>(days.map(({ _id }) => _id));
  const receipts = business.receipts.filter((receipt) => ids.has(receipt['day_id']));
  const checks = Map.groupBy(receipts, ({ day_id, number, opened_at }) => [day_id, number, opened_at].join());
  const closedAt = (parts: Receipt[]) => Date.parse(String(parts.at(-1)!['closed_at']));
  return [...checks.values()].sort((a, b) => closedAt(a) - closedAt(b));
}

export function saleOf(parts: Receipt[]): Sale {
  const last = parts.at(-1)!;
  const pays = paysOf(parts);
  const items = parts.flatMap((part) => part.items);
  const owed = pays[onAccount] ?? 0;
  return {
    last,
    parts,
    items,
    pays,
    listPrice: cents(sum(items.map(grossOf))),
    taken: cents(sum(Object.values(pays)) - owed),
    owed,
    isCanceled: last['sale_canceled'] === true,
  };
}

/** A correction is about all that was paid until then. */
function paysOf(parts: Receipt[]): Receipt['pays'] {
  const corrected = parts.findLastIndex((part) => part['corrected_pays']);
  const before = corrected < 0 ? [] : [parts[corrected]!['corrected_pays'] as Receipt['pays']];
  return added([...before, ...parts.slice(corrected + 1).map(({ pays }) => pays)]);
}

/** When and by whom it was made stays with the check, whoever pays the rest. */
function correctionOf(parts: Receipt[]): Fields {
  const corrected = parts.findLast((part) => part['corrected_pays']);
  return { pays_updated_at: corrected?.['pays_updated_at'], pays_updated_by: corrected?.['pays_updated_by'] };
}

/** Complimentary lines cost nothing. */
const grossOf = (line: Line): number =>
  line.ikram || line['is_ikram'] ? 0 : cents((line.price_orj ?? line.price) * line.count);

function added(pays: Receipt['pays'][]): Receipt['pays'] {
  const total: Receipt['pays'] = {};
  for (const some of pays)
    for (const [method, amount] of Object.entries(some)) total[method] = (total[method] ?? 0) + amount;
  for (const method of Object.keys(total)) total[method] = cents(total[method]!);
  return total;
}

/** Money came in for these, and stayed. */
const kept = (sales: readonly Sale[]) => sales.filter(({ isCanceled }) => !isCanceled);

const takenIn = (sales: readonly Sale[]): number => cents(sum(kept(sales).map(({ taken }) => taken)));

function paysIn(sales: readonly Sale[]): Receipt['pays'] {
  const pays = added(kept(sales).map((sale) => sale.pays));
  delete pays[onAccount];
  return pays;
}

const paymentTotals = (sales: readonly Sale[]): Fields[] =>
  Object.entries(paysIn(sales))
    .filter(([, total]) => total)
    .map(([index, total]) => ({ index: Number(index), label: paymentName(index), total }));

/** The figures of a range, day by day and room by room. */
export function summaryOf(business: Business, days: readonly BusinessDay[]): Fields {
  const sales = salesOf(business, days);
  const rooms = Map.groupBy(sales, ({ last }) => String(last['room_name']));
  const dates = Map.groupBy(days, ({ date }) => date);
  const ofDay = Map.groupBy(sales, ({ last }) => last['day_id']);
  return {
    payment_totals: paymentTotals(sales),
    room_breakdown: [...rooms].map(([room_name, some]) => ({
      room_name,
      total: takenIn(some),
      payment_totals: paymentTotals(some),
    })),
    grand_total_excl_cari: takenIn(sales),
    total_adisyon: sales.length,
    daily_breakdown: [...dates].reverse().map(([date, some]) => dateFigures(date, some, ofDay)),
  };
}

/** A date has two business days when the first one was ended before midnight and the next began then too. */
function dateFigures(date: string, days: readonly BusinessDay[], ofDay: Map<unknown, Sale[]>): Fields {
  const salesIn = ({ _id }: BusinessDay) => ofDay.get(_id) ?? [];
  const sales = days.flatMap(salesIn);
  const closed = days.filter(({ closed_at }) => closed_at);
  return {
    date,
    total: takenIn(sales),
    adisyon_count: sales.length,
    is_closed: closed.length === days.length,
    pay_totals: paymentTotals(sales),
    closings: closed.toReversed().map((day) => ({
      gunluk_id: day._id,
      closed_at: day.closed_at,
      closed_by: day.closed_by,
      total: takenIn(salesIn(day)),
      pay_totals: paymentTotals(salesIn(day)),
      ...day.handover,
    })),
  };
}

/** The record of one business day, as its receipt is printed. */
export function dayRecord(business: Business, day: BusinessDay): Fields {
  const sales = salesOf(business, [day]);
  const good = kept(sales);
  const owing = good.filter(({ owed }) => owed);
  const collected = collectedOn(business, day);
  const total = (amounts: number[]) => cents(sum(amounts));
  const channels = Map.groupBy(good, ({ last }) => String(last['channel'] || 'salon'));
  return {
    _id: day._id,
    date: day.date,
    end_of_day: { closed_at: day.closed_at, closed_by: { name: day.closed_by } },
    summary: {
      total: takenIn(sales),
      adisyon_count: sales.length,
      items_count: sum(good.flatMap(({ items }) => items.map(({ count }) => count))),
      kuver_count: sum(good.map(({ last }) => Number(last['kuver']) || 0)),
      kuver_detay: coversOf(good),
      discount_total: total(good.map((sale) => Math.max(0, sale.listPrice - sale.taken - sale.owed))),
      iptal_total: total([
        ...sales.flatMap(({ last }) => ((last['canceled_items'] ?? []) as Line[]).map(grossOf)),
        ...sales.filter(({ isCanceled }) => isCanceled).map(({ taken }) => taken),
      ]),
      gider_total: total(
        business.expenses.filter(({ day_id }) => day_id === day._id).map((one) => one.fiyat),
      ),
    },
    channels: Object.fromEntries(
      [...channels].map(([channel, some]) => [channel, { count: some.length, total: takenIn(some) }]),
    ),
    customer_accounts: {
      cari_total: total(owing.map(({ owed }) => owed)),
      cari_count: owing.length,
      cari_tahsilat_total: total(collected.map(({ total_price }) => total_price)),
      cari_tahsilat_count: collected.length,
    },
    payments: paysIn(sales),
  };
}

const collectedOn = ({ receipts }: Business, { _id }: BusinessDay): Receipt[] =>
  receipts.filter((receipt) => receipt['collected_day_id'] === _id);

/** It lies in the till like that of a sale. */
export function cashForDebts(business: Business, day: BusinessDay): number {
  const payments = collectedOn(business, day).flatMap((debt) => debt['payments'] as Payment[]);
  return cents(sum(payments.filter((one) => one.method_index === 0).map(({ amount }) => amount)));
}

function coversOf(sales: readonly Sale[]): Fields {
  const covers = sales.map(({ last }) => (last['kuver_detay'] ?? {}) as Fields);
  return Object.fromEntries(
    ['kadin', 'erkek', 'cocuk'].map((kind) => [kind, sum(covers.map((some) => Number(some[kind]) || 0))]),
  );
}

/** What was sold, the most money first. */
export function productSales(business: Business, days: readonly BusinessDay[]): Fields {
  const items = kept(salesOf(business, days)).flatMap((sale) => sale.items);
  const products = [...Map.groupBy(items, ({ name }) => name)].map(([name, lines]) => {
    const qty = Number(sum(lines.map(({ count }) => count)).toFixed(3));
    const amount = cents(sum(lines.map(grossOf)));
    return { name, qty, amount, avg_price: cents(amount / qty) };
  });
  return {
    products: products.sort((a, b) => b.amount - a.amount),
    total_qty: Number(sum(products.map(({ qty }) => qty)).toFixed(3)),
    total_amount: cents(sum(products.map(({ amount }) => amount))),
  };
}

/** A sale as the list of closed checks shows it. */
export function closedCheck({ customers }: Business, sale: Sale): Fields {
  const { last, parts, pays, owed, taken, isCanceled } = sale;
  const customer = customers.find(({ _id }) => _id === last['customer_id']);
  const isTreat = (line: Line) => Boolean(line.ikram || line['is_ikram']);
  const ofDevice = ['pavo_payment', 'gmp', 'has_tsm', 'kampo'].map((field) => [
    field,
    parts.find((part) => part[field])?.[field],
  ]);
  const { pavo_payment } = Object.fromEntries(ofDevice) as { pavo_payment?: Fields };
  return {
    ...last,
    ...Object.fromEntries(ofDevice),
    // One sale of several on a terminal can't be cancelled for all of them.
    ...(pavo_payment && parts.length > 1 && { pavo_payment: { ...pavo_payment, order_no: undefined } }),
    gelir_id: last._id,
    total_price: cents(taken + owed),
    god_price: sale.listPrice,
    ...correctionOf(parts),
    pays: Object.entries(pays).map(([index, amount]) => ({
      index: Number(index),
      label: paymentName(index),
      amount,
    })),
    cari: owed > 0 && !taken,
    cari_user_id: customer?._id,
    cari_user_name: customer && (customer['name'] || customer['ad']),
    discount: last['discount'] ?? undefined,
    pavo_canceled: isCanceled,
    all_canceled: isCanceled,
    all_ikram: sale.items.length > 0 && sale.items.every(isTreat),
    is_full_discount: sale.listPrice > 0 && !taken && !owed,
    items: [...sale.items, ...((last['canceled_items'] ?? []) as Line[])].map((line) => ({
      name: line.name,
      count: line.count,
      price: line.price,
      ikram: isTreat(line),
      canceled: line.canceled === true,
      // The menu's groups don't matter any more.
      eklenenler: Object.values((line['eklenenler'] ?? {}) as Fields).flat(),
      note: line['note'],
      user: (line['user'] as Fields | undefined)?.['name'],
    })),
  };
}
