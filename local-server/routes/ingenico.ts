import { deskOf, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { isActive, sum } from '../checks.ts';
import { fiscalLines } from '../fiscal-lines.ts';
import type { Fields } from '../records.ts';
import { bookStoredPayment } from './payments.ts';

/** The server's part of sales on Ingenico devices: it writes them, knows whose a receipt is, and books what was taken. */
export const ingenico: Routes<BusinessCall> = {
  'POST /ingenico/build_sale': ({ business, body }) => {
    const { desk_id, order_no, invoice } = body;
    const check = deskOf(business, desk_id).adisyon;
    const pays = paysList(body['pays']);
    const sale = { ...body, pays, total: sum(pays.map(([, amount]) => amount)) };
    const items = check ? fiscalLines(check, body['selected_unique_ids'], sale.total) : [];
    salesOf(business).push(sale);
    // One that meal cards pay alone is a receipt of its own kind, but for an invoice.
    const isFood = !invoice && pays.every(([index]) => mealCards.includes(index));
    return {
      order_no,
      total: Number(sale.total.toFixed(2)),
      items: items.map(({ name, count, total_price: total, kdv }) => ({ name, count, total, kdv })),
      payments: pays.map(paymentOf(isFood ? 'food' : 'sale')),
      ...(invoice ? { invoice } : {}),
    };
  },

  'POST /ingenico/payment_lines': ({ body }) =>
    paysList(body['pays']).map(paymentOf(body['ticket'] === 'food' ? 'food' : 'sale')),

  /** A receipt says nothing but its sum and its device: the latest such sale is the one. */
  'POST /ingenico/find_receipt_sale': ({ business, body }) => {
    const device = JSON.stringify(body['device']);
    const sale = salesOf(business).findLast(
      (one) =>
        JSON.stringify(one['device']) === device && Math.round(Number(one['total']) * 100) === body['amount'],
    );
    if (!sale) return null;
    const { desk_id, order_no, pays, selected_unique_ids, invoice } = sale;
    const desk = deskOf(business, desk_id);
    const closed = !desk.adisyon?.items.some(isActive);
    return { desk_id, desk_name: desk.name, closed, pays, order_no, selected_unique_ids, invoice };
  },

  'POST /ingenico/confirm': bookStoredPayment,

  'POST /ingenico/log': () => ({}),
};

/** What was built for devices, oldest first. */
const sales = new WeakMap<Business, Fields[]>();

function salesOf(business: Business): Fields[] {
  const known = sales.get(business) ?? [];
  sales.set(business, known);
  return known;
}

type Pay = [index: number, amount: number];

function paysList(pays: unknown): Pay[] {
  const entries = Array.isArray(pays) ? pays : Object.entries(pays as Fields);
  return entries.map(([index, amount]) => [Number(index), Number(amount)]);
}

const mealCards = [2, 3, 4, 5, 12, 19, 25];

/** On a receipt for goods a meal card counts as any other way to pay. */
const paymentOf =
  (ticket: 'sale' | 'food') =>
  ([index, amount]: Pay): Fields => {
    const isMeal = mealCards.includes(index);
    const payment =
      index === 0 ? 'CASH' : index === 1 ? 'CARD' : isMeal && ticket === 'food' ? 'FOODCHECK' : 'OTHER';
    return { payment, amount };
  };
