import type { Business } from './business.ts';
import { sumUp } from './checks.ts';
import { newId } from './ids.ts';
import { queueOrder } from './prep-queue.ts';
import { DeskStatus, type Check, type Desk, type Fields, type Line, type Product } from './records.ts';

/** The desk's check; the first one to need it opens it. */
export function checkOf(business: Business, desk: Desk, by = 'system', items: Line[] = []): Check {
  if (desk.adisyon) return desk.adisyon;
  const number = ++business.checkNumber;
  desk.adisyon = newCheck(number, new Date().toISOString());
  desk['opened_at'] = desk['utc_opened_at'] = desk.adisyon['date'];
  // A discount may be given before the first order; until then the desk keeps it.
  if (desk['discount']) desk.adisyon.discount = desk['discount'] as Check['discount'];
  // So it does with the card of a guest who has sat down.
  const { luser_id, luser_tel } = desk;
  if (luser_id) Object.assign(desk.adisyon, { luser_id, luser_tel });
  for (const field of ['discount', 'luser_id', 'luser_tel']) delete desk[field];
  log(business, desk, 'desk.create', by, { items: structuredClone(items) });
  return desk.adisyon;
}

export function newCheck(number: number, openedAt: string): Check {
  return {
    items: [],
    merged: false,
    merged_items: [],
    discount: null,
    diplomatik_discounted: false,
    diplomatik_discount: null,
    online_pays: [],
    note: '',
    notes: [],
    number,
    order_number: 18_000 + number,
    kuver: 0,
    kuver_detay: null,
    total_price: 0,
    date: openedAt,
    utc_date: openedAt,
  };
}

/** What a till keeps with its lines for itself. */
const localFields = ['cart_item_id', 'new', 'is_new', 'setupdate', 'local_unique_id', '_order_item_index'];

/** Writes lines on the desk's check, as often as they come: a till has to know what it sent before. */
export function addLines(business: Business, desk: Desk, lines: Line[], by: Fields | null): Check {
  const check = checkOf(business, desk, by?.['name'] as string, lines);
  const added = lines.map((line) => {
    const { tip, imageURL } = productOf(business, line._id) ?? ({} as Fields);
    const saved: Line = { tip, imageURL, price_orj: line.price, ...line } as Line;
    saved['user'] ??= by;
    saved['_created_at'] = new Date().toISOString();
    for (const field of localFields) delete saved[field];
    return saved;
  });
  check.items.push(...added);
  queueOrder(business, desk, check, added);
  // The guest waits again.
  delete desk['siparis_ekrani'];
  // A printed check lacks them. A table that a till holds stays held until that till lets go.
  if (desk.status !== DeskStatus.held) desk.status = DeskStatus.ordered;
  desk['user'] ??= by;
  sumUp(check);
  return check;
}

export function productOf(business: Business, id: unknown): Product | undefined {
  for (const menu of business.menus)
    for (const category of menu.sub_categories)
      for (const product of category.products) if (product._id === id) return product;
  return undefined;
}

/** Tills write most of the log themselves; the server adds what they cannot know. */
export function log(business: Business, desk: Desk, action: string, user: string, data: Fields = {}): void {
  business.events.push({
    _id: newId(),
    rest_id: business.rest._id,
    action,
    user,
    desk_id: desk._id,
    adisyon_number: desk.adisyon?.number,
    adisyon_order_number: desk.adisyon?.order_number,
    date: new Date().toISOString(),
    data: { desk_id: desk._id, desk_name: desk.name, ...data },
  });
}
