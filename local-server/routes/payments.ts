import { deskOf, freeTable, saloonOf, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents, isActive, sumUp } from '../checks.ts';
import { newId } from '../ids.ts';
import type { Check, Desk, Fields, Line } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** Takes money for a table: all of it, some lines, or onto a customer's account. */
export const payments: Routes<BusinessCall> = {
  'POST /table/pay_all': (call) => settle(call, call.body['pays'] as Fields),

  'POST /table/pay_cari': (call) => {
    const check = payableCheck(deskOf(call.business, call.body['desk_id']));
    return { ...settle(call, { 99: check['total_price'] }), cari: { user_id: call.body['cari_user_id'] } };
  },

  'POST /table/pay_partial': (call) => {
    const { business, body, announce } = call;
    const known = paidBefore(business, body);
    if (known) return known;
    const desk = deskOf(business, body['desk_id']);
    const check = payableCheck(desk);
    const paid = takeOut(check, body['selectedPartialPaymentItemKeys'] as string[]);
    if (!paid.length) throw new Refusal('selected items not found');
    const { _id } = keepReceipt(business, desk, check, body, body['pays'] as Fields, paid);
    sumUp(check);
    if (!check.items.some(isActive)) freeTable(business, desk);
    else if (body['remaining_kuver'] != null) check.kuver = Number(body['remaining_kuver']);
    announce('desk_update', { desk_id: desk._id });
    return { gelir_id: _id };
  },

  'GET /table/payments': ({ business, query }) => {
    const check = deskOf(business, query['desk_id']).adisyon;
    const entries = business.receipts.filter((receipt) => check && receipt['number'] === check.number);
    return {
      payments: entries.map((receipt) => ({
        id: receipt['_id'],
        kind: 'partial',
        canceled: false,
        total: receipt['total_price'],
        items: (receipt['items'] as Line[]).map(({ _id, name, count, price }) => ({
          product_id: _id,
          name,
          count,
          price,
        })),
        methods: Object.keys(receipt['pays'] as Fields).map((index) => ({ idx: Number(index), name: '' })),
        at: receipt['closed_at'],
        source: 'till',
        staff: receipt['closed_by'],
      })),
      totals: { paid_total: sum(entries.map((receipt) => receipt['total_price'])), online_total: 0 },
      online_pending: null,
    };
  },

  /** A till says that a card terminal works on this table; guests could not pay by themselves meanwhile. */
  'POST /table/pos_paying': ({ business, body }) => {
    deskOf(business, body['desk_id'])['pos_paying'] = body['active'] === true;
    return {};
  },
};

/** Takes the whole check and frees the table. */
function settle({ business, body, announce }: BusinessCall, pays: Fields): Fields {
  const known = paidBefore(business, body);
  if (known) return known;
  const desk = deskOf(business, body['desk_id']);
  const check = payableCheck(desk);
  const { _id } = keepReceipt(business, desk, check, body, pays, check.items.filter(isActive));
  freeTable(business, desk);
  announce('desk_update', { desk_id: desk._id });
  return { gelir_id: _id };
}

/** A till or terminal that got no answer pays again under the same reference: that money was taken already. */
function paidBefore(business: Business, body: Fields): Fields | null {
  const reference = referenceOf(body);
  const receipt = business.receipts.find((one) => reference && one['reference'] === reference);
  return receipt ? { gelir_id: receipt['_id'], already_processed: true } : null;
}

function referenceOf(body: Fields): unknown {
  return body['idempotency_key'] ?? (body['tsm'] as Fields | null)?.['tsm_payment_id'];
}

function payableCheck(desk: Desk): Check {
  if (!desk.adisyon?.items.some(isActive))
    throw new Refusal('total price must be greater than 0 for payment process');
  return desk.adisyon;
}

function keepReceipt(
  business: Business,
  desk: Desk,
  check: Check,
  body: Fields,
  pays: Fields,
  items: Line[],
): Fields {
  const receipt = {
    _id: newId(),
    reference: referenceOf(body),
    number: check.number,
    order_number: check.order_number,
    desk_id: desk._id,
    desk_name: desk.name,
    room_name: saloonOf(business, desk.room_id).name,
    opened_at: check['utc_date'],
    closed_at: new Date().toISOString(),
    closed_by: (body['personnel'] as Fields | undefined)?.['name'],
    pays,
    total_price: sum(Object.values(pays)),
    items,
  };
  business.receipts.push(receipt);
  return receipt;
}

/**
 * Marks the chosen units as paid ("line__unit__2" is the third glass of a line) and answers them. A line of which
 * some are left stays with the rest, and its paid part gets a line of its own.
 */
function takeOut(check: Check, keys: string[]): Line[] {
  return check.items.filter(isActive).flatMap((line) => {
    const units = keys.filter((key) => key.startsWith(`${line.unique_id}__unit__`)).length;
    if (!units) return [];
    if (units >= Math.floor(line.count)) {
      line['is_paid'] = true;
      return [line];
    }
    const paid = { ...line, unique_id: newId(), count: units, is_paid: true };
    line.count = cents(line.count - units);
    check.items.push(paid);
    return [paid];
  });
}

function sum(amounts: unknown[]): number {
  return cents(amounts.reduce<number>((total, amount) => total + (Number(amount) || 0), 0));
}
