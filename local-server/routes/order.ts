/*
 * Puts lines on a table's check and changes what else the check or its table carries. Both order
 * routes run through `takeOrder`, which adds the lines first, then any extra fields, discounts and
 * prizes; the other routes write straight onto the desk or its check. Each route announces only
 * after its change, so whoever reloads on the news finds the new state.
 */
import { deskOf } from '../business.ts';
import { Remark, type BusinessCall, type Routes } from '../calls.ts';
import { sumUp } from '../checks.ts';
import { takePrizes } from '../loyalty.ts';
import { addLines, checkOf, log } from '../open-check.ts';
import type { Check, Desk, Fields, Line } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { takeDiscounts } from './discounts.ts';

/** The open checks: their lines and what stands on them. */
export const order: Routes<BusinessCall> = {
  'POST /order/create': (call) =>
    takeOrder(call, (check) => {
      // Only filled fields are copied, so a later order with `kuver` 0 or an empty note leaves the
      // earlier value standing.
      for (const field of ['kuver', 'kuver_detay', 'note', 'notes'])
        if (call.body[field]) check[field] = call.body[field];
    }),

  'POST /order/items': (call) => takeOrder(call),

  'PATCH /order/desks/:desk/kuver': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    const check = checkOf(business, desk);
    // A missing or unreadable number becomes 0, and "3" becomes 3.
    const covers = { kuver: Number(body['kuver']) || 0, kuver_detay: body['kuver_detay'] };
    Object.assign(check, covers);
    log(business, desk, 'desk.kuver_updated', 'system', covers);
    announce('desk_update', { desk_id: desk._id });
    return covers;
  },

  'PATCH /order/desks/:desk/note': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    const notes = { note: body['note'] ?? '', notes: body['notes'] ?? [] };
    // The last note of the list names the author for `checkOf`; with an empty list the name is
    // undefined.
    const author = (notes.notes as Fields[]).at(-1)?.['created_by'] as Fields | undefined;
    Object.assign(checkOf(business, desk, author?.['name'] as string), notes);
    announce('desk_notes_updated', { desk_id: desk._id, ...notes });
    return notes;
  },

  'PATCH /order/desks/:desk/siparis_ekrani': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    // The time comes after the spread, so it wins over a `hazirlandi_at` in the body.
    desk['siparis_ekrani'] = { ...body, hazirlandi_at: new Date().toISOString() };
    announce('desk_update', { desk_id: desk._id });
    return desk['siparis_ekrani'];
  },

  'POST /order/merge_products': (call) => setMerged(call, true),
  'POST /order/split_products': (call) => setMerged(call, false),
};

function takeOrder(call: BusinessCall, alsoTake: (check: Check) => void = () => {}): Desk | Remark {
  const { server, business, body, announce } = call;
  const desk = deskOf(business, body['desk_id']);
  let lines = (body['items'] ?? []) as Line[];
  if (!lines.length) throw new Refusal('missing items');

  const trouble = server.state.prizeTrouble;
  // Cleared as soon as it is read, so a trouble strikes one order; an order without items was
  // refused above and leaves it waiting.
  server.state.prizeTrouble = undefined;
  if (trouble === 'PRIZE_NOT_AVAILABLE') throw new Refusal(trouble);
  // Any other trouble drops just the prize lines and lets the rest through; the answer then
  // carries the trouble along with the desk.
  if (trouble) lines = lines.filter((line) => !line['prize_id']);

  const check = addLines(business, desk, lines, body['user'] as Fields);
  alsoTake(check);
  takeDiscounts(check, body);
  takePrizes(business, desk, lines);
  announce('desk_update', { desk_id: desk._id });
  return trouble ? new Remark(trouble, desk) : desk;
}

function setMerged({ business, body, announce }: BusinessCall, merged: boolean): Desk {
  const desk = deskOf(business, body['desk_id']);
  const check = checkOf(business, desk);
  check.merged = merged;
  sumUp(check);
  announce('desk_update', { desk_id: desk._id });
  return desk;
}
