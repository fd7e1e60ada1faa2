import type { OrderStep } from '../../checks/platforms/online-order';
import {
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
  readonly total: number;
}

export interface GuestOrderItem {
  readonly name: string;
  readonly count: number;
  readonly note: string;
}

/** By the server's number; below them is what was cancelled. */
const STEPS: readonly OrderStep[] = ['new', 'preparing', 'ready', 'onTheWay', 'done'];

export function readGuestOrder(value: unknown): GuestOrder | null {
  const record = recordOf(value);
  const id = textOf(record?.['_id']);
  if (!record || !id) return null;
  const byGuest = recordOf(record['order_meta']);
  const about = byGuest ?? recordOf(record['tablino']) ?? {};
  const check = recordOf(record['adisyon']) ?? {};
  const step = numberOf(record['durum']) ?? 0;
  return {
    id,
    step: step < 0 ? 'cancelled' : (STEPS[step] ?? 'done'),
    isWaiters: !byGuest && record['source'] !== 'qr_menu',
    deskId: textOf(about['desk_id']) || textOf(record['desk_id']),
    desk: textOf(about['desk_name']) || textOf(record['desk']),
    room: textOf(about['room_name']) || textOf(record['room']),
    by: textOf(recordOf(about['user'])?.['name']) || textOf(record['user']),
    code: textOf(firstPresent(check, 'order_code', 'tablino_number') ?? record['order_code']),
    createdAt: textOf(record['_created_at']),
    items: recordsOf(check['items'])
      .filter((line) => !isSet(line['canceled']) && !isSet(line['deleted']))
      .map((line) => ({
        name: textOf(line['name']),
        count: amountOf(line['count']) || 1,
        note: textOf(line['note']) || textOf(line['customer_note']),
      })),
    total: amountOf(check['total_price']),
  };
}
