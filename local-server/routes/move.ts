/*
 * Moves guests, and what they ordered, from one table to another. When everything goes to a table
 * without an open check, the check itself changes desks; otherwise the chosen lines are added to
 * the target's check. Once no active line is left behind, takeAllOver brings the rest of the old
 * check, takeWishesAlong redirects requests and phone orders, and the source is freed. Both desks
 * are summed up and announced at the end, whichever way was taken.
 */
import { deskOf, freeTable, saloonOf, type Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents, hasKey, isActive, netOf, openTotal, sumUp } from '../checks.ts';
import { checkOf } from '../open-check.ts';
import { isOf } from '../receipts.ts';
import { DeskStatus, type Check, type Desk, type Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { pendingOf } from './payments.ts';
import { hasOpenCheck } from './saloon.ts';

/** Guests change tables: all of them with their check, or some with their lines. */
export const move: Routes<BusinessCall> = {
  'POST /table/move': ({ business, body, announce }) => {
    const source = deskOf(business, body['source_desk']);
    const target = deskOf(business, body['target_desk']);
    refuseTarget(business, source, target, body['target_password']);
    const from = source.adisyon;
    const keys = (body['items'] ?? []) as string[];
    // With allitems even inactive lines go along; otherwise a line must be active and match one of
    // the keys. At least one active line is needed unless allitems is set.
    const moved = from?.items.filter(
      (line) => body['allitems'] || (isActive(line) && keys.some((key) => hasKey(from, line, key))),
    );
    if (!from || !moved || !(body['allitems'] || moved.some(isActive))) throw new Refusal('NO_ITEMS_TO_MOVE');

    // Some of the dishes stand on it.
    if (source['fiscal_receipt']) target['fiscal_receipt'] = source['fiscal_receipt'];
    const covers = Number(body['kuver']) || 0;
    if (body['allitems'] && !hasOpenCheck(target)) {
      // This reads the pending payment from the source, so it runs before freeTable.
      takeWishesAlong(business, source, target);
      Object.assign(target, { adisyon: from, user: source['user'], opened_at: source['opened_at'] });
      from.kuver = covers;
      delete from.platform_discount;
      freeTable(business, source);
    } else {
      const to = checkOf(business, target, (body['user'] as Fields | undefined)?.['name'] as string);
      // Taken before lines move, as this is what both checks together owe with their discounts;
      // takeAllOver needs it to keep that sum.
      const owed = netOf(to) + netOf(from);
      from.items = from.items.filter((line) => !moved.includes(line));
      to.items.push(...moved);
      to.kuver += covers;
      // More covers may be named than the old check counts; the rest then stays at 0.
      from.kuver = Math.max(0, from.kuver - covers);
      moveAdvances(from, to, body['allitems'] ? from['avans'] : body['move_avans']);
      if (!from.items.some(isActive)) {
        takeAllOver(business, from, to, owed);
        takeWishesAlong(business, source, target);
        freeTable(business, source);
      }
    }
    // A held table keeps its status; others now count as ordered.
    if (target.status !== DeskStatus.held) target.status = DeskStatus.ordered;
    for (const desk of [source, target]) {
      if (desk.adisyon) sumUp(desk.adisyon);
      announce('desk_update', { desk_id: desk._id });
    }
    return target;
  },
};

function refuseTarget(business: Business, source: Desk, target: Desk, password: unknown): void {
  const room = saloonOf(business, target.room_id);
  const wanted = room['password'] || room['sifre'];
  if (source === target) throw new Refusal('SAME_DESK');
  if (target['is_online'] || target['online']) throw new Refusal('TARGET_ONLINE');
  if (room['tasinamaz']) throw new Refusal('TARGET_ROOM_BLOCKED');
  // The password matters just where the room asks for one and has one set.
  if (room['is_password'] && wanted && wanted !== password) throw new Refusal('BAD_PASSWORD');
}

/** The last guests have gone: whatever else stood on their check goes too, and nobody owes more than before. */
function takeAllOver(business: Business, from: Check, to: Check, owed: number): void {
  const notesOf = (check: Check) => (check['notes'] ?? []) as Fields[];
  to['notes'] = [...notesOf(to), ...notesOf(from)];
  to['note'] = from['note'] || to['note'];
  // The active lines have moved already, so this carries over the inactive ones, and splice
  // empties the old check.
  to.items.push(...from.items.splice(0));
  to.online_pays.push(...from.online_pays);
  // Receipts already written for the old check get the number and opening time of the new one, so
  // that they are found with it.
  for (const receipt of business.receipts.filter(isOf(from)))
    Object.assign(receipt, { number: to.number, opened_at: to['utc_date'] });
  if (!from.discount && !to.discount) return;
  // Two discounts can't stand on one check, so both are replaced by a single amount. The old one
  // must go before sumUp, to get the total without it: if 300 is open and 270 was owed, the new
  // discount is 30.
  to.discount = null;
  sumUp(to);
  to.discount = { type: 'amount', amount: cents(openTotal(to) - owed), why: 'Masa birleştirme' };
}

/** All guests have moved. Somebody still has to come to them, and their phones go on paying. */
function takeWishesAlong(business: Business, source: Desk, target: Desk): void {
  const place = { desk: target.name, room: saloonOf(business, target.room_id).name };
  // Requests already read, like orders already seen below, stay with the old table.
  for (const request of business.guestRequests)
    if (request['desk_id'] === source._id && !request['read'])
      Object.assign(request, { ...place, desk_id: target._id });
  for (const order of business.guestOrders)
    if (order.deskId === source._id && !order.isSeen) Object.assign(order, { ...place, deskId: target._id });
  const pending = pendingOf(source);
  if (pending) target['online_pending'] = source['online_pending'];
}

/** Money that guests left before they ordered. */
function moveAdvances(from: Check, to: Check, moved: unknown): void {
  // Advances may be missing, a single value or a list; this makes a list of each.
  const list = (value: unknown) => (Array.isArray(value) ? (value as unknown[]) : value ? [value] : []);
  // Advances are compared by their JSON text, since those from the request are different objects
  // from those on the check.
  const going = list(moved).map((one) => JSON.stringify(one));
  if (!going.length) return;
  to['avans'] = [...list(to['avans']), ...list(moved)];
  from['avans'] = list(from['avans']).filter((one) => !going.includes(JSON.stringify(one)));
}
