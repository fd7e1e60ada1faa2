import type { Business, GuestOrder } from '../business.ts';
import type { Call, Routes } from '../calls.ts';
import { cents, sumUp } from '../checks.ts';
import { newId } from '../ids.ts';
import { addLines, log } from '../open-check.ts';
import { linesOf, servedOf, type Ordered } from '../ordered-lines.ts';
import { book } from '../receipts.ts';
import type { Desk, Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { State } from '../state.ts';
import { printJob } from './guests.ts';
import { pendingOf } from './payments.ts';

/** What guests do at a table with their own phones; `desk` is its name or its id. */
export const guestPhones: Routes<Call> = {
  /** The first tables of the business, for the page on which guests are played. */
  'GET /__local/guests/tables': ({ server }) =>
    server.state.played.saloons[0]!.desks.slice(0, 6).map(({ name, adisyon }) => ({
      name,
      owes: adisyon?.total_price ?? 0,
    })),

  /** `waiter` is the name of one who orders with the waiter app. */
  'POST /__local/guests/order': ({ server, body }) => {
    const { business, desk, room } = tableOf(server.state, body['desk']);
    const ordered = (body['order'] as Ordered[]) ?? servedOf([[1, 'Ayran']], business.menus);
    const items = ordered.flatMap((one) => linesOf(one, business.menus, newId()));
    const isWaiters = !!body['waiter'];
    const by = String(body['waiter'] ?? body['guest'] ?? 'Misafir');
    const check = addLines(business, desk, items, { name: by });
    const code = String(check.items.length);
    const order_source = isWaiters ? 'tablino' : 'qr_menu';
    log(business, desk, 'desk.add_item', by, { items, order_source, order_code: code });
    const order: GuestOrder = {
      id: newId(),
      isWaiters,
      deskId: desk._id,
      desk: desk.name,
      room,
      by,
      code,
      items,
      total: cents(items.reduce((sum, { price, count }) => sum + price * count, 0)),
      createdAt: new Date().toISOString(),
      isSeen: false,
      isRead: false,
    };
    business.guestOrders.push(order);
    server.channel.emit('desk_update', { desk_id: desk._id }, business.rest._id);
    server.channel.emit('qr_order_print', printJob(order), business.rest._id);
    return desk;
  },

  /** A guest calls a waiter, asks for the bill (`kind` "bill"), or has trouble paying ("payment"). */
  'POST /__local/guests/ask': ({ server, body }) => {
    const { business, desk, room } = tableOf(server.state, body['desk']);
    const request: Fields = {
      kind: 'waiter',
      note: '-',
      ...body,
      notification_id: newId(),
      desk_id: desk._id,
      desk: desk.name,
      room,
      created_at: new Date().toISOString(),
    };
    business.guestRequests.push(request);
    server.channel.emit('qr_request', request, business.rest._id);
    return request;
  },

  /** The guest's bill is to be printed at the till; with a `waiter`, the check that the waiter's phone asks for. */
  'POST /__local/guests/print': ({ server, body }) => {
    const { business, desk } = tableOf(server.state, body['desk']);
    const { items = [], total_price, number, kuver } = desk.adisyon ?? {};
    const paper = { notification_id: newId(), desk_name: desk.name, items, total_price };
    if (body['waiter']) {
      const job = { ...paper, tablino_number: number, user: body['waiter'] };
      server.channel.emit('tablino_print_adisyon', job, business.rest._id);
    } else {
      const job = { ...paper, check_no: number, kuver, plan_note: body['note'] ?? '' };
      server.channel.emit('qr_bill_print', job, business.rest._id);
    }
    return {};
  },

  /** A guest opens the payment page; the tills ask before they take money for this table. */
  'POST /__local/guests/start-paying': ({ server, body }) => {
    const { business, desk } = tableOf(server.state, body['desk']);
    const { amount = desk.adisyon?.total_price, guest = 'Misafir', seconds = 180, items = [] } = body;
    if (Number(desk['pos_paying_until']) > Date.now()) throw new Refusal('POS_PAYING');
    desk['online_pending'] = { amount, payer: guest, items, until: Date.now() + Number(seconds) * 1000 };
    server.channel.emit('desk_update', { desk_id: desk._id }, business.rest._id);
    return desk['online_pending'];
  },

  /** The guest's card is charged: with what the payment page said, with `amount`, or with all that is owed. */
  'POST /__local/guests/pay': ({ server, body }) => {
    const { business, desk } = tableOf(server.state, body['desk']);
    const check = desk.adisyon;
    const pending = pendingOf(desk);
    if (!check?.total_price) throw new Refusal('adisyon not found');
    if (!pending && Number(desk['pos_paying_until']) > Date.now()) throw new Refusal('POS_PAYING');
    const amount = Math.min(
      Number(body['amount'] ?? pending?.['amount'] ?? check.total_price),
      check.total_price,
    );
    const payer = String(body['guest'] ?? pending?.['payer'] ?? 'Misafir');
    delete desk['online_pending'];

    const pays = { [guestsCard]: amount };
    const receipt = book(business, desk, {
      kind: 'online',
      due: amount,
      pays,
      items: [],
      payer,
      plan: body['plan'],
    });
    server.state.charges.push({ amount, reference: receipt._id, at: receipt['closed_at'] });
    check.online_pays.push({ amount });
    sumUp(check);
    log(business, desk, 'desk.pay_partial', payer, { pays, source: 'qr_online' });
    const notice = { ref: receipt._id, desk_id: desk._id, desk: desk.name, amount, payer };
    server.channel.emit('qr_payment_received', notice, business.rest._id);
    server.channel.emit('desk_update', { desk_id: desk._id }, business.rest._id);
    return receipt;
  },
};

/** The payment method of cards on the web. */
const guestsCard = 1;

function tableOf(state: State, wanted: unknown): { business: Business; desk: Desk; room: string } {
  for (const business of [state.played, ...state.businesses])
    for (const saloon of business.saloons)
      for (const desk of saloon.desks)
        if (desk._id === wanted || desk.name === wanted) return { business, desk, room: saloon.name };
  throw new Refusal(`There is no table ${wanted}.`, null, 400);
}
