/*
 * Books payments on a desk's open check as receipts of the business and matches receipts to their
 * check by number and opening time. Several receipts can match one check, as booking neither
 * closes nor changes it here.
 */
import { openDay } from './business-days.ts';
import { saloonOf, type Business } from './business.ts';
import { cents, sum } from './checks.ts';
import { newId } from './ids.ts';
import { stampCard } from './loyalty.ts';
import type { Check, Desk, Fields, Line, Receipt } from './records.ts';

type Booked = Pick<Receipt, 'kind' | 'due' | 'pays' | 'items'> & Fields;

/** Yesterday's checks had the same numbers. */
export const isOf =
  ({ number, utc_date }: Check) =>
  (receipt: Receipt): boolean =>
    receipt.number === number && receipt['opened_at'] === utc_date;

/** Books money for the desk's check. */
export function book(business: Business, desk: Desk, booked: Booked): Receipt {
  // The desk must have an open check: without one this destructuring throws before anything is
  // booked.
  const { number, order_number, utc_date, items } = desk.adisyon!;
  const { discount, diplomatik_discount, kuver, kuver_detay } = desk.adisyon!;
  const room = saloonOf(business, desk.room_id);
  // Order matters: `booked` comes late, so its fields win over those above, and its `items` are
  // then replaced by a copy. Pays of 60 and 40 give `cents` a sum of 100.
  const receipt = {
    _id: newId(),
    day_id: openDay(business)._id,
    number,
    order_number,
    desk_id: desk._id,
    desk_name: desk.name,
    room_name: room.name,
    channel: room.type,
    opened_by: (desk['user'] as Fields | undefined)?.['name'],
    opened_at: utc_date,
    closed_at: new Date().toISOString(),
    fiscal_receipt: desk['fiscal_receipt'],
    total_price: cents(sum(Object.values(booked.pays))),
    ...structuredClone({ discount, diplomatik_discount, kuver, kuver_detay }),
    canceled_items: structuredClone(items.filter((line: Line) => line.canceled)),
    ...booked,
    // The check's lines go on changing.
    items: structuredClone(booked.items),
  };
  business.receipts.push(receipt);
  stampCard(business, desk, receipt.items);
  return receipt;
}
