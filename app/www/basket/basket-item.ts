import { LineRecord } from '../checks/line-record';
import { newId } from '../core/records/new-id';
import { recordId } from '../core/records/record-id';
import { amountOf, textOf } from '../core/records/server-record';

/**
 * One line of the order being taken: a copy of the product, or of the saved line, with what the basket keeps about
 * it. A table's first order takes all further fields to the server, later ones only those that `mapToDeskItem` names.
 */
export type BasketItem = LineRecord & {
  /** The line on this till; it stays the same when the desk is read again. */
  cart_item_id: string;
  /** The line on the server. */
  unique_id: string;
  /** The product. */
  _id: string;
  name: string;
  count: number;
  price: number;
  /** Not yet saved on the server; `is_new` always says the same. */
  new: boolean;
  is_new: boolean;
  alreadyset: boolean;
  /** The server has not confirmed the line. */
  local_unique_id: boolean;
  /** Was sent, and nobody knows yet whether it arrived. */
  is_under_way?: boolean;
  /** When the server said yes, as long as no later reading of the desk has shown the line. */
  sent_at?: number;
  /** When the line was added here. */
  t?: unknown;
  /** The `unique_id` of the line that this one came with. */
  parent?: unknown;
  is_children?: boolean;
  total_price?: number;
  god_price?: number;
  multiple_item?: boolean;
  ikram?: boolean;
  canceled?: boolean;
  deleted?: boolean;
  is_paid?: boolean;
  paid?: boolean;
  cizgi?: boolean;
  note?: string;
  customer_note?: unknown;
  /** Before it was changed here. */
  old_price?: unknown;
  changed_price?: unknown;
  /** The kitchen serves it before the others. */
  onden?: unknown;
  /** Other lines came with it. */
  is_mother_item?: unknown;
  _order_item_index?: number;
};

/** What a line says of itself once the server has it. */
export const SAVED = { new: false, is_new: false, alreadyset: true, local_unique_id: false } as const;

/** A product as the menu or a dialog hands it over, to be ordered. */
export function newBasketItem(product: LineRecord, quantity: number, staff: string): BasketItem {
  return {
    ...(product as Partial<BasketItem>),
    _id: recordId(product),
    name: textOf(product['name']),
    user: product['user'] ?? { name: staff },
    cart_item_id: newId(),
    unique_id: newId(),
    count: amountOf(quantity) || 1,
    price: amountOf(product['price']),
    // A product taken from a saved line has the totals of that line's count.
    total_price: undefined,
    god_price: undefined,
    line_total: undefined,
    is_ilave: product['is_ilave'] ?? false,
    is_children: !!product['parent'],
    t: new Date(),
    new: true,
    is_new: true,
    alreadyset: false,
    local_unique_id: true,
  };
}
