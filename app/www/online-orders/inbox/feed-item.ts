import { amountOf, isSet, recordOf, textOf } from '../../core/records/server-record';
import { noteOf } from '../store/guest-request';

const KINDS = ['order', 'qr_order', 'waiter', 'bill', 'payment'] as const;
export type FeedKind = (typeof KINDS)[number];

/** One thing that reached the business: an order, or what a guest asked for. Texts are empty when nobody gave them. */
export interface FeedItem {
  readonly id: string;
  readonly kind: FeedKind;
  /** Of an order; "qr" when a guest has ordered from the table. */
  readonly platform: string;
  readonly code: string;
  readonly desk: string;
  readonly deskId: string;
  readonly room: string;
  readonly createdAt: string;
  readonly paymentMethod: string;
  readonly note: string;
  readonly amount: number;
  readonly itemCount: number;
  readonly isPaid: boolean;
  /** The server's word for how far an order has come. */
  readonly state: string;
  readonly isRead: boolean;
  readonly readBy: string;
  readonly readAt: string;
}

export function readFeedItem(value: unknown): FeedItem | null {
  const record = recordOf(value);
  const id = textOf(record?.['id']);
  if (!record || !id) return null;
  const text = (field: string) => textOf(record[field]);
  return {
    id,
    kind: KINDS.find((kind) => kind === record['kind']) ?? 'payment',
    platform: text('platform'),
    code: text('code'),
    desk: text('desk'),
    deskId: text('desk_id'),
    room: text('room'),
    createdAt: text('created_at'),
    paymentMethod: text('payment_method'),
    note: noteOf(record['note'] ?? ''),
    amount: amountOf(record['amount']),
    itemCount: amountOf(record['item_count']),
    isPaid: isSet(record['paid']),
    state: text('state'),
    isRead: isSet(record['read']),
    readBy: text('read_by'),
    readAt: text('read_at'),
  };
}

/** A guest waits for somebody, who then has dealt with it. */
export const isGuestRequest = ({ kind }: FeedItem): boolean => kind !== 'order' && kind !== 'qr_order';
