import type { Business } from '../business.ts';
import type { Call, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { addLines, log } from '../open-check.ts';
import { linesOf, type Ordered } from '../ordered-lines.ts';
import type { Desk } from '../records.ts';
import { Refusal } from '../refusal.ts';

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
};

export function tableOf(businesses: Business[], wanted: unknown): { business: Business; desk: Desk } {
  for (const business of businesses)
    for (const saloon of business.saloons)
      for (const desk of saloon.desks)
        if (desk._id === wanted || desk.name === wanted) return { business, desk };
  throw new Refusal(`There is no table ${wanted}.`, null, 400);
}
