import { roundMoney } from '../core/formats/round-money';
import { amountOf, isSet, listOf, recordOf, textOf } from '../core/records/server-record';

/** A closed check in a customer's name: paid, or owed until the end of the month. */
export interface CustomerGelir {
  _id: string;
  number: string;
  order_number: string;
  room_name: string;
  desk_name: string;
  /** ISO times; '' when unknown. */
  opened_at: string;
  closed_at: string;
  total_price: number;
  item_count: number;
  items: readonly GelirItem[];
  /** It was closed on the account; then `is_paid` says whether the money has come since. */
  is_cari_order: boolean;
  is_paid: boolean;
  paid_at: string;
  /** The server's further fields stay as they came. */
  [field: string]: unknown;
}

/** One line of a closed check. */
export interface GelirItem {
  name: string;
  count: number;
  /** Of one unit. */
  price: number;
  /** Of one unit before somebody changed it, or gave it away; 0 when nobody did. */
  old_price: number;
  total_price: number;
  /** It was given away. */
  ikram: boolean;
  menu_name: string;
  note: string;
}

export function readCustomerGelir(value: unknown): CustomerGelir | null {
  const record = recordOf(value);
  if (!record || !textOf(record['_id'])) return null;
  const text = (field: string) => textOf(record[field]);
  return {
    ...record,
    _id: text('_id'),
    number: text('number'),
    order_number: text('order_number'),
    room_name: text('room_name'),
    desk_name: text('desk_name'),
    opened_at: text('opened_at'),
    closed_at: text('closed_at'),
    total_price: amountOf(record['total_price']),
    item_count: amountOf(record['item_count']),
    items: listOf(record['items']).map(readItem),
    is_cari_order: isSet(record['is_cari_order']),
    is_paid: isSet(record['is_paid']),
    paid_at: text('paid_at'),
  };
}

function readItem(value: unknown): GelirItem {
  const record = recordOf(value);
  const [count, price] = [amountOf(record?.['count']), amountOf(record?.['price'])];
  return {
    name: textOf(record?.['name']),
    count,
    price,
    old_price: amountOf(record?.['old_price']),
    total_price: amountOf(record?.['total_price'] ?? roundMoney(count * price)),
    ikram: isSet(record?.['ikram']),
    menu_name: textOf(record?.['menu_name']),
    note: textOf(record?.['note']),
  };
}

/** How much of a collection each method brings. */
export interface GelirPay {
  method_index: number;
  amount: number;
}
