import type { Business } from '../business.ts';
import type { Call, Routes } from '../calls.ts';
import { sumUp } from '../checks.ts';
import { newId } from '../ids.ts';
import { addLines, log } from '../open-check.ts';
import { linesOf, type Ordered } from '../ordered-lines.ts';
import { book } from '../receipts.ts';
import type { Desk } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { pendingOf } from './payments.ts';

/** What guests do at a table with their own phones; `desk` is its name or its id. */
export const guestPhones: Routes<Call> = {
  'POST /__local/guests/order': ({ server, body }) => {
    const { business, desk } = tableOf(server.state.businesses, body['desk']);
    const ordered = body['order'] as Ordered[];
    const items = ordered.flatMap((one) => linesOf(one, business.menus, newId()));
    const guest = { name: body['guest'] ?? 'Misafir' };
    const check = addLines(business, desk, items, guest);
    const order_code = String(check.items.length);
    log(business, desk, 'desk.add_item', String(guest.name), { items, order_source: 'qr_menu', order_code });

    const room = business.rest._id;
    server.channel.emit('desk_update', { desk_id: desk._id }, room);
    const print = { notification_id: newId(), items, desk_name: desk.name, order_source: 'qr_menu' };
    server.channel.emit('qr_order_print', { ...print, order_no: order_code }, room);
    return desk;
  },

  /** A guest opens the payment page; the tills ask before they take money for this table. */
  'POST /__local/guests/start-paying': ({ server, body }) => {
    const { business, desk } = tableOf(server.state.businesses, body['desk']);
    const { amount = desk.adisyon?.total_price, guest = 'Misafir', seconds = 180, items = [] } = body;
    if (Number(desk['pos_paying_until']) > Date.now()) throw new Refusal('POS_PAYING');
    desk['online_pending'] = { amount, payer: guest, items, until: Date.now() + Number(seconds) * 1000 };
    server.channel.emit('desk_update', { desk_id: desk._id }, business.rest._id);
    return desk['online_pending'];
  },

  /** The guest's card is charged: with what the payment page said, with `amount`, or with all that is owed. */
  'POST /__local/guests/pay': ({ server, body }) => {
    const { business, desk } = tableOf(server.state.businesses, body['desk']);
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

function tableOf(businesses: Business[], wanted: unknown): { business: Business; desk: Desk } {
  for (const business of businesses)
    for (const saloon of business.saloons)
      for (const desk of saloon.desks)
        if (desk._id === wanted || desk.name === wanted) return { business, desk };
  throw new Refusal(`There is no table ${wanted}.`, null, 400);
}
