import {
  ServerRecord,
  amountOf,
  firstPresent,
  isSet,
  numberOf,
  recordOf,
  textOf,
} from '../core/records/server-record';
import { Adisyon, DeliveryPlatform, readAdisyon, soldBy } from './adisyon';
import type { DeskOrder } from './platforms/desk-order';
import { orderMoneyOn, platformOwnDiscount } from './platforms/desk-order-money';
import { DESK_ORDER, isPlatformOrderDesk } from './platforms/platform-desk';

export const DeskStatus = {
  free: 0,
  /** Open on a till, which alone may work on it. */
  held: 1,
  /** Has lines that were sent. */
  ordered: 2,
  /** Its check was printed. */
  printed: 3,
} as const;

/** A table, or an online order that stands like one. The server's further fields stay as they came. */
export type Desk = {
  _id: string;
  name: string;
  status: number;
  /** The saloon. */
  room_id: string;
  /** Made for the moment, and deleted once it is empty. */
  temp: boolean;
  /** The e-mail of the staff member who has the desk open; '' for nobody. */
  locked_by: string;
  adisyon: Adisyon;

  // What the server keeps beside it, as it came; whoever asks for such a field reads it. A new one is named here.
  adisyon_number?: unknown;
  deliveryhero?: unknown;
  deliveryhero_order?: unknown;
  /** Printed by itself for the order that stands here: its sum, and the terminal's number. */
  fiscal_receipt?: unknown;
  fiyuu_delivery?: unknown;
  fuudy?: unknown;
  is_deliveryhero?: unknown;
  is_online?: unknown;
  is_reztoran?: unknown;
  is_tsm_payed?: unknown;
  luser?: unknown;
  luser_id?: unknown;
  luser_tel?: unknown;
  migrosyemek?: unknown;
  notification?: unknown;
  notification_id?: unknown;
  online?: unknown;
  online_platform?: unknown;
  rest_id?: unknown;
  reztoran_odeme?: unknown;
  room?: unknown;
  siparis_ekrani?: unknown;
  total_kdv?: unknown;
  trendyol?: unknown;
  tsm_no?: unknown;
  user?: unknown;
};

/** For a text that says that somebody else works on the desk. */
export const byWhom = (desk: Desk | null) => ({ by: desk?.locked_by ? ` (${desk.locked_by})` : '' });

/** Null for what is no desk. `saloonId` says where a desk stands that does not say it itself. */
export function readDesk(value: unknown, saloonId = ''): Desk | null {
  const record = recordOf(value);
  const _id = textOf(record?.['_id']);
  if (!record || !_id) return null;
  const status = numberOf(record['status']) ?? DeskStatus.free;
  const check = recordOf(record['adisyon']);
  // Some answers give the total beside the check.
  const total_price = check?.['total_price'] ?? record['total_price'];
  const discount = [check?.['discount'], record['discount']].find((one) => Object.keys(one ?? {}).length > 0);
  const hasCheck = !!check || amountOf(total_price) > 0 || status > DeskStatus.held;
  return {
    ...record,
    _id,
    name: textOf(record['name']),
    status,
    room_id: textOf(firstPresent(record, 'room_id', 'saloon_id')) || saloonId,
    temp: isSet(firstPresent(record, 'temp', 'is_temp', 'temporary')),
    locked_by: textOf(record['locked_by']),
    adisyon: readAdisyon(
      // A discount given before the first order stands on the desk.
      { ...(hasCheck ? { ...check, total_price } : { items: [] }), discount },
      deliveryPlatformOf(record),
      orderMoneyOn(record),
    ),
  };
}

/** The desk that a notice of the server is about; some notices are its id alone. */
export function deskIdOf(notice: unknown): string {
  const record = recordOf(notice);
  return textOf(record ? firstPresent(record, 'desk_id', 'deskId', '_id') : notice);
}

/** The same desk, where its platform tells nothing of its order. */
export function withOrder(desk: Desk, order: DeskOrder | null): Desk {
  if (!order) return desk;
  const known = { ...desk, [DESK_ORDER]: order };
  return { ...known, adisyon: soldBy(deliveryPlatformOf(known), order, desk.adisyon) };
}

const deliveryPlatformOf = (record: ServerRecord): DeliveryPlatform | null =>
  isPlatformOrderDesk(record) ? { discount: platformOwnDiscount(record) } : null;
