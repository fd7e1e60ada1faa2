import type { OrderStep } from '../../checks/platforms/online-order';
import {
  amountOf,
  firstPresent,
  isSet,
  listOf,
  numberOf,
  recordOf,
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
  const text = (value: unknown) => textOf(value ?? '');
  const step = numberOf(record['durum']) ?? 0;
  return {
    id,
    step: step < 0 ? 'cancelled' : (STEPS[step] ?? 'done'),
    isWaiters: !byGuest && record['source'] !== 'qr_menu',
    deskId: text(about['desk_id']) || text(record['desk_id']),
    desk: text(about['desk_name']) || text(record['desk']),
    by: text(recordOf(about['user'])?.['name']) || text(record['user']),
    code: text(firstPresent(check, 'order_code', 'tablino_number') ?? record['order_code']),
    createdAt: text(record['_created_at']),
    items: listOf(check['items'])
      .map(recordOf)
      .filter((line) => line !== null && !isSet(line['canceled']) && !isSet(line['deleted']))
      .map((line) => ({
        name: text(line!['name']),
        count: amountOf(line!['count']) || 1,
        note: text(line!['note']) || text(line!['customer_note']),
      })),
    total: amountOf(check['total_price']),
  };
}
