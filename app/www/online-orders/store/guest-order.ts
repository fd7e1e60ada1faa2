/*
 * Turns one order record of the server into the flat `GuestOrder` the tills list. The same fact
 * may stand in several places of the record, so most fields try one place after the other and take
 * the first that isn't empty. A record without an id gives null, which `readOrders` in
 * `GuestOrders` leaves out.
 */
import type { OrderStep } from '../../checks/platforms/online-order';
import { nameOfLine } from '../../checks/platforms/order-record';
import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  amountOf,
  firstPresent,
  isSet,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';

/** What a guest has ordered from the table, or a waiter with the waiter app. It stands on the table's check already. */
export interface GuestOrder {
  readonly id: string;
  readonly step: OrderStep;
  /** Ordered with the waiter app. */
  readonly isWaiters: boolean;
  readonly deskId: string;
  readonly desk: string;
  readonly room: string;
  readonly by: string;
  readonly code: string;
  readonly createdAt: string;
  readonly items: readonly GuestOrderItem[];
  /** What is to be paid for it. */
  readonly total: number;
  /**
   * Already taken off `total`.
   */
  readonly discount: number;
}

export interface GuestOrderItem {
  readonly name: string;
  readonly count: number;
  readonly note: string;
}

/** By the server's number; below them is what was cancelled. */
const STEPS: readonly OrderStep[] = ['new', 'preparing', 'ready', 'onTheWay', 'done'];

const COUNTS = ['count', 'quantity', 'qty', 'amount', 'piece'];
const TOTALS = ['total_price', 'line_total', 'god_price'];

export function readGuestOrder(value: unknown): GuestOrder | null {
  const record = recordOf(value);
  const id = textOf(record?.['_id']);
  if (!record || !id) return null;
  // Its presence marks a guest's order; without it, `source` decides whether a waiter has ordered.
  const byGuest = recordOf(record['order_meta']);
  const about = byGuest ?? recordOf(record['tablino']) ?? {};
  const check = recordOf(record['adisyon']) ?? {};
  // No number counts as 0, so the order is new. 2 gives 'ready', -1 'cancelled', and 5 or more,
  // past the end of `STEPS`, 'done'.
  const step = numberOf(record['durum']) ?? 0;
  // Dropped before anything is summed, so voided lines are missing from both `items` and a total
  // made from lines.
  const lines = recordsOf(check['items']).filter(
    (line) => !isSet(line['canceled']) && !isSet(line['deleted']),
  );
  // A total of 0 counts as missing and the next source is tried. Below, a discount larger than the
  // total gives 0, not a negative amount.
  const total =
    amountOf(check['total_price']) ||
    amountOf(record['total_price']) ||
    lines.reduce((sum, line) => sum + lineTotal(line), 0);
  const discount = amountOf(record['discount']) || amountOf(recordOf(check['discount'])?.['amount']);
  return {
    id,
    step: step < 0 ? 'cancelled' : (STEPS[step] ?? 'done'),
    isWaiters: !byGuest && record['source'] !== 'qr_menu',
    deskId: textOf(about['desk_id']) || textOf(record['desk_id']),
    desk: textOf(about['desk_name']) || textOf(record['desk']),
    room: textOf(about['room_name']) || textOf(record['room']),
    by: nameOf(about['user']) || nameOf(record['user']),
    code:
      textOf(firstPresent(check, 'order_code', 'tablino_number')) ||
      textOf(record['order_code']) ||
      textOf(about['order_code']),
    createdAt: textOf(record['_created_at']) || textOf(about['createdAt']),
    items: lines.map((line) => ({
      name: nameOfLine(line) || '-',
      count: countOf(line),
      note: textOf(line['note']) || textOf(line['customer_note']),
    })),
    total: Math.max(0, roundMoney(total - discount)),
    discount,
  };
}

const nameOf = (user: unknown): string => textOf(recordOf(user)?.['name']) || textOf(user);

/**
 * A count of 0 or none is read as 1.
 */
const countOf = (line: ServerRecord): number => amountOf(firstPresent(line, ...COUNTS)) || 1;

/**
 * A total covers the whole line and isn't multiplied: `god_price` 15.5 with count 3 stays 15.5.
 * Only without one is it count times price.
 */
const lineTotal = (line: ServerRecord): number =>
  amountOf(firstPresent(line, ...TOTALS)) || countOf(line) * amountOf(line['price']);
