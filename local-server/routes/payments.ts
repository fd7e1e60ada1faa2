import { deskOf, freeTable, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { balanceOf, cents, isActive, payUnits, sum } from '../checks.ts';
import { onAccount, paymentName } from '../payment-names.ts';
import { book, isOf } from '../receipts.ts';
import type { Check, Desk, Fields, Receipt } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** Takes money for a table: all of it, some lines, or onto a customer's account. */
export const payments: Routes<BusinessCall> = {
  'POST /table/pay_all': (call) => settle(call, () => paysIn(call.body)),

  'POST /table/pay_cari': (call) => settle(call, ({ total_price }) => ({ [onAccount]: total_price })),

  'POST /table/pay_partial': (call) =>
    payLines(call, call.body['selectedPartialPaymentItemKeys'] as string[] | undefined),

  'GET /table/payments': ({ business, query }) => {
    const desk = deskOf(business, query['desk_id']);
    const receipts = desk.adisyon ? business.receipts.filter(isOf(desk.adisyon)) : [];
    const total = (some: Receipt[]) => cents(sum(some.map(({ total_price }) => total_price)));
    return {
      payments: receipts.map(entryOf),
      totals: {
        count: receipts.length,
        paid_total: total(receipts),
        online_total: total(receipts.filter(({ kind }) => kind === 'online')),
      },
      online_pending: pendingOf(desk),
    };
  },

  /** A till says every half minute that it takes money for this table; guests cannot pay by themselves meanwhile. */
  'POST /table/pos_paying': ({ business, body }) => {
    deskOf(business, body['desk_id'])['pos_paying_until'] = body['active'] === true ? Date.now() + 60_000 : 0;
    return {};
  },
};

/**
 * What a payment device has taken, as every till tells it: the whole check, or the lines that it names, once for each of
 * their units. It is written down as often as it comes; a till has to know what it told before.
 */
export function bookStoredPayment({ body, ...call }: BusinessCall): Fields {
  const keys = body['selected_unique_ids'] as string[] | null | undefined;
  // The money is there, whatever a guest does meanwhile.
  const sure = { ...call, body: { ...body, confirm_online_pending: true } };
  return keys ? payLines(sure, keys) : settle(sure, () => paysIn(body));
}

function payLines(call: BusinessCall, keys: string[] = []): Fields {
  return once(call, ({ desk, check }) => {
    const { business, body } = call;
    const pays = paysIn(body);
    const extraDiscount = Number((body['partial_discount'] as Fields | null)?.['effective_amount']) || 0;
    if (!keys.length) throw new Refusal('items must be selected');
    const { items, due } = payUnits(check, keys, sum(Object.values(pays)), extraDiscount);
    const receipt = book(business, desk, { kind: 'partial', due, pays, items, ...taken(body) });
    if (body['remaining_kuver'] != null) check.kuver = Number(body['remaining_kuver']);
    if (body['remaining_kuver_detay']) check['kuver_detay'] = body['remaining_kuver_detay'];
    if (!check.items.some(isActive)) freeTable(business, desk);
    return receipt;
  });
}

/** Takes the whole check and frees the table. */
function settle(call: BusinessCall, paysFor: (check: Check) => Receipt['pays']): Fields {
  return once(call, ({ desk, check }) => {
    const { business, body } = call;
    const receipt = bookAll(business, desk, { pays: paysFor(check), ...taken(body) }, body['cari_user_id']);
    freeTable(business, desk);
    return receipt;
  });
}

/** Books money for the whole check, or the check on the account of a customer. */
export function bookAll(
  business: Business,
  desk: Desk,
  how: Pick<Receipt, 'pays'> & Fields,
  customerId?: unknown,
): Receipt {
  const customer = business.customers.find(({ _id }) => _id === customerId);
  if (customerId && !customer) throw new Refusal('customer not found');
  const receipt = book(business, desk, {
    kind: 'all',
    due: balanceOf(desk.adisyon!),
    items: desk.adisyon!.items.filter(isActive),
    ...how,
    ...(customer && { customer_id: customer._id, is_cari_order: true, is_paid: false }),
  });
  if (customer) {
    customer.total_debt += receipt.total_price;
    customer.total_orders += 1;
    customer['last_order_date'] = new Date().toISOString();
  }
  return receipt;
}

/** A till or terminal that got no answer pays again under the same reference: that money was taken already. */
function once(call: BusinessCall, pay: (open: { desk: Desk; check: Check }) => Receipt): Fields {
  const { business, body, announce } = call;
  const { reference } = taken(body);
  const known = business.receipts.find((one) => reference && one['reference'] === reference);
  if (known) return { gelir_id: known._id, already_processed: true };

  const desk = deskOf(business, body['desk_id']);
  const check = desk.adisyon;
  if (!check?.items.some(isActive))
    throw new Refusal('total price must be greater than 0 for payment process');
  const pending = pendingOf(desk);
  if (pending && !body['confirm_online_pending']) throw new Refusal('ONLINE_PAYMENT_PENDING', pending);
  delete desk['online_pending'];
  const receipt = pay({ desk, check });
  announce('desk_update', { desk_id: desk._id });
  return {
    gelir_id: receipt._id,
    ...(receipt['is_cari_order'] === true && { cari: { user_id: receipt['customer_id'] } }),
  };
}

function paysIn({ pays }: Fields): Receipt['pays'] {
  if (!pays) throw new Refusal('pays are required.');
  return Object.fromEntries(Object.entries(pays).map(([method, amount]) => [method, Number(amount) || 0]));
}

function taken(body: Fields) {
  return {
    reference: body['idempotency_key'] ?? (body['tsm'] as Fields | null)?.['tsm_payment_id'],
    order_no: body['order_no'],
    closed_by: (body['personnel'] as Fields | undefined)?.['name'],
    // Whose campus purse has paid a part of it.
    kampo: body['kampo_kisi'] ?? undefined,
    ...deviceOf(body),
  };
}

/** Which device has taken the money: its sale may have to be cancelled there. */
function deviceOf({ gmp_ip, sicil_no, order_no, device, receipt, tsm }: Fields): Fields {
  const serial_no = sicil_no;
  if (gmp_ip) return { pavo_payment: { type: 'gmp', payment_reference: 'gmp', gmp_ip, serial_no, order_no } };
  if (device) return { gmp: { device_name: (device as Fields)['name'], receipt } };
  return tsm ? { has_tsm: true } : {};
}

/** What a guest is paying by phone right now. */
export function pendingOf(desk: Desk): Fields | null {
  const pending = desk['online_pending'] as (Fields & { until: number }) | undefined;
  const seconds_left = Math.ceil(((pending?.until ?? 0) - Date.now()) / 1000);
  return pending && seconds_left > 0 ? { ...pending, seconds_left } : null;
}

function entryOf(receipt: Receipt): Fields {
  const { payer, closed_by: staff } = receipt;
  return {
    id: receipt._id,
    kind: receipt.kind,
    canceled: false,
    total: receipt.total_price,
    items: receipt.items.map(({ _id, name, count, price, imageURL }) => ({
      product_id: _id,
      name,
      count,
      price,
      image: imageURL,
    })),
    methods: Object.keys(receipt.pays).map((idx) => ({ idx: Number(idx), name: paymentName(idx) })),
    at: receipt['closed_at'],
    source: receipt.kind === 'online' ? 'qr' : 'till',
    payer,
    staff,
    by: payer ? `QR · ${payer}` : staff,
    plan: receipt['plan'],
  };
}
