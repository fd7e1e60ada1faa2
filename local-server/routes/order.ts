import { deskOf, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { sumUp } from '../checks.ts';
import { DeskStatus, type Check, type Desk, type Fields, type Line } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** The open checks: their lines and what stands on them. */
export const order: Routes<BusinessCall> = {
  'POST /order/create': ({ business, body, announce }) => {
    const desk = deskOf(business, body['desk_id']);
    const check = addLines(business, desk, body);
    for (const field of ['kuver', 'kuver_detay', 'note', 'notes', 'discount', 'diplomatik_discount'])
      if (body[field]) check[field] = body[field];
    sumUp(check);
    announce('desk_update', { desk_id: desk._id });
    return desk;
  },

  'POST /order/items': ({ business, body, announce }) => {
    const desk = deskOf(business, body['desk_id']);
    sumUp(addLines(business, desk, body));
    announce('desk_update', { desk_id: desk._id });
    return desk;
  },

  'PATCH /order/desks/:desk/kuver': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    const check = checkOf(business, desk);
    check.kuver = Number(body['kuver']) || 0;
    check['kuver_detay'] = body['kuver_detay'];
    announce('desk_update', { desk_id: desk._id });
    return { kuver: check.kuver, kuver_detay: check['kuver_detay'] };
  },

  'PATCH /order/desks/:desk/note': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    const notes = { note: body['note'] ?? '', notes: body['notes'] ?? [] };
    Object.assign(checkOf(business, desk), notes);
    announce('desk_notes_updated', { desk_id: desk._id, ...notes });
    return notes;
  },

  'PATCH /order/desks/:desk/siparis_ekrani': ({ business, path, body, announce }) => {
    const desk = deskOf(business, path['desk']);
    desk['siparis_ekrani'] = { ...body, hazirlandi_at: new Date().toISOString() };
    announce('desk_update', { desk_id: desk._id });
    return desk['siparis_ekrani'];
  },

  'POST /order/merge_products': (call) => setMerged(call, true),
  'POST /order/split_products': (call) => setMerged(call, false),
};

/** What a till keeps with its lines for itself. */
const localFields = ['cart_item_id', 'new', 'is_new', 'setupdate', 'local_unique_id', '_order_item_index'];

function addLines(business: Business, desk: Desk, body: Fields): Check {
  const lines = body['items'] as Line[] | undefined;
  if (!lines?.length) throw new Refusal('missing items');
  const check = checkOf(business, desk);
  const now = new Date().toISOString();
  for (const line of lines) {
    // A till that got no answer sends its lines again.
    if (check.items.some((known) => known.unique_id === line.unique_id)) continue;
    const saved: Line = { user: body['user'], price_orj: line.price, ...line, _created_at: now };
    for (const field of localFields) delete saved[field];
    check.items.push(saved);
  }
  // A table that a till holds stays held until that till lets go.
  if (desk.status === DeskStatus.free) desk.status = DeskStatus.ordered;
  desk['user'] ??= body['user'];
  return check;
}

/** The desk's check; the first one to need it opens it. */
function checkOf(business: Business, desk: Desk): Check {
  if (desk.adisyon) return desk.adisyon;
  const now = new Date().toISOString();
  const number = ++business.checkNumber;
  desk['opened_at'] = desk['utc_opened_at'] = now;
  desk.adisyon = {
    items: [],
    merged: false,
    discount: null,
    note: '',
    notes: [],
    number,
    order_number: 18_000 + number,
    kuver: 0,
    kuver_detay: null,
    date: now,
    utc_date: now,
  };
  return desk.adisyon;
}

function setMerged({ business, body, announce }: BusinessCall, merged: boolean) {
  const desk = deskOf(business, body['desk_id']);
  checkOf(business, desk)['merged'] = merged;
  announce('desk_update', { desk_id: desk._id });
  return desk;
}
