/*
 * Turns an OpenTable of the demo into a desk in use: it builds the check, writes it onto the desk
 * that was passed in, and returns log events that tell how it came about. Lines, discount and
 * payments go in before the sums are made, and the marketplace step comes last because it is
 * handed nothing but the desk.
 */
import { sumUp } from '../checks.ts';
import { idOf } from '../ids.ts';
import { newCheck } from '../open-check.ts';
import { linesOf } from '../ordered-lines.ts';
import { DeskStatus, type Check, type Desk, type Fields, type Menu } from '../records.ts';
import { orderAtMarketplace } from '../routes/marketplace.ts';
import type { OpenTable } from './rooms.ts';

/** Opens a table's check as if the staff had taken its order, and answers what the log says about it. */
export function seat(desk: Desk, table: OpenTable, number: number, menus: Menu[]): Fields[] {
  // With 38 minutes this lies 38 × 60,000 ms before now; the check, its lines and the desk share
  // this one moment.
  const openedAt = new Date(Date.now() - table.minutes * 60_000).toISOString();
  const check: Check = {
    ...newCheck(number, openedAt),
    items: table.order.flatMap((ordered, i) =>
      linesOf(ordered, menus, idOf('line', desk._id, i)).map((line) => ({
        ...line,
        user: { name: table.waiter },
        _created_at: openedAt,
      })),
    ),
    discount: table.discount
      ? { type: 'percent', amount: table.discount.percent, why: table.discount.why }
      : null,
    online_pays: table.paidOnline ? [{ amount: table.paidOnline }] : [],
    note: table.note ?? '',
    notes: table.note ? [noteOf(table.note, table.waiter, openedAt)] : [],
    kuver: table.guests,
    kuver_detay: { kadin: 0, erkek: 0, cocuk: 0 },
  };
  // The call's result is not used: the sums land in the check itself, so its lines and discount
  // have to be there first.
  sumUp(check);
  // Only the JSON gets the older names, while code that reads the check in memory finds the usual
  // ones. Defined this way the property is not enumerable, so the spread in withOlderNames leaves
  // it out.
  if (table.olderTill) Object.defineProperty(check, 'toJSON', { value: () => withOlderNames(check) });
  // A table that is held counts as held even when its check is printed.
  Object.assign(desk, {
    status: table.heldBy ? DeskStatus.held : table.printed ? DeskStatus.printed : DeskStatus.ordered,
    locked_by: table.heldBy ?? null,
    user: { name: table.waiter },
    opened_at: openedAt,
    utc_opened_at: openedAt,
    adisyon: check,
  });
  if (table.atMarketplace) orderAtMarketplace(desk);
  // The events lie 30 seconds apart, so the fourth comes 90 seconds after the opening.
  return ['desk.enter', 'desk.create', 'desk.add_item', 'desk.leave'].map((action, i) => ({
    _id: idOf('event', desk._id, i),
    action,
    user: table.waiter,
    desk_id: desk._id,
    adisyon_number: check.number,
    adisyon_order_number: check.order_number,
    date: new Date(Date.parse(openedAt) + i * 30_000).toISOString(),
    data: {
      desk_id: desk._id,
      desk_name: desk.name,
      // What was ordered stays so in the log, whatever becomes of the check.
      ...(action === 'desk.add_item' && { items: structuredClone(check.items) }),
    },
  }));
}

/**
 * A discount of 5 per cent becomes discount_type "%" with yuzde 5; null passes through as it is.
 * The list of notes is dropped, and the single note stays.
 */
function withOlderNames({ items, number, notes: _, discount, ...check }: Check): Fields {
  return {
    ...check,
    adisyon_number: number,
    discount:
      discount?.type === 'percent'
        ? { discount_type: '%', yuzde: discount.amount, neden: discount.why }
        : discount,
    items: items.map(({ count, total_price, ...line }, i) => ({
      ...line,
      adet: count,
      line_total: total_price,
      order_item_index: i,
    })),
  };
}

function noteOf(text: string, author: string, at: string) {
  return {
    id: idOf('note', text),
    type: 'manual',
    title: 'Adisyon Notu',
    text,
    created_at: at,
    created_by: { name: author },
    deleted: false,
  };
}
