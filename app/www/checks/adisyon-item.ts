import { roundMoney } from '../core/formats/round-money';
import { ServerRecord, amountOf, firstPresent, isSet, recordOf, textOf } from '../core/records/server-record';
import { LineRecord } from './line-record';
import { currentLineTotal, originalLineTotal } from './line-totals';

/** One saved line of a check. The server's further fields (printer, VAT, configuration, …) stay as they came. */
export type AdisyonItem = LineRecord & {
  /** The product; several lines may have the same. */
  _id: string;
  /** The line; '' on some old records. */
  unique_id: string;
  /** The line's place in the check as the server counts it. */
  _order_item_index: number;
  name: string;
  count: number;
  /** Of one unit, or of the whole line with `multiple_item`. */
  price: number;
  /** What the line costs now. */
  total_price: number;
  /** What the line would cost at list price. */
  god_price: number;
  multiple_item: boolean;
  /** On the house; `is_ikram` always says the same. */
  ikram: boolean;
  is_ikram: boolean;
  canceled: boolean;
  deleted: boolean;
  /** Paid before the rest of the check; `paid` is an older mark that the totals don't heed. */
  is_paid: boolean;
  paid: boolean;
  /** A divider between courses or guests, not a product. */
  cizgi: boolean;
  /** Left out of percent discounts. */
  not_discount: boolean;

  is_children?: boolean;
  note?: string;
};

/** Null for an entry that is no record. `position` is the entry's place in the check. */
export function readAdisyonItem(value: unknown, position: number): AdisyonItem | null {
  const record = recordOf(value);
  if (!record) return null;
  const ikram = isSet(record['ikram']) || isSet(record['is_ikram']);
  const item: AdisyonItem = {
    ...record,
    _id: textOf(record['_id']),
    unique_id: textOf(record['unique_id']),
    _order_item_index: orderIndexOf(record) ?? position,
    name: textOf(record['name']),
    count: amountOf(firstPresent(record, 'count', 'quantity', 'qty', 'adet', 'piece')) || 1,
    price: amountOf(firstPresent(record, 'price', '_price', 'price_orj')),
    total_price: amountOf(firstPresent(record, 'line_total', 'total_price', 'god_price')),
    god_price: 0,
    multiple_item: isSet(record['multiple_item']),
    ikram,
    is_ikram: ikram,
    canceled: isSet(record['canceled']),
    deleted: isSet(record['deleted']),
    is_paid: isSet(record['is_paid']),
    paid: isSet(record['paid']),
    cizgi: isSet(record['cizgi']),
    not_discount: isSet(record['not_discount']),
  };
  item.total_price = roundMoney(currentLineTotal(item));
  item.god_price = roundMoney(originalLineTotal(item));
  return item;
}

type Flags = 'canceled' | 'deleted' | 'is_paid' | 'paid' | 'cizgi';

/** Still to be paid by somebody: a desk with such a line is taken. */
export const isActive = (item: Partial<Pick<AdisyonItem, Flags>>): boolean =>
  !(item.canceled || item.deleted || item.is_paid || item.paid || item.cizgi);

function orderIndexOf(record: ServerRecord): number | undefined {
  return [record['_order_item_index'], record['order_item_index']].find(
    (index): index is number => Number.isInteger(index) && (index as number) >= 0,
  );
}
