import { readableNote } from '../../checks/readable-note';
import {
  ServerRecord,
  amountOf,
  firstPresent,
  isSet,
  listOf,
  recordOf,
  textOf,
} from '../../core/records/server-record';

/** A line that an event is about. */
export interface HistoryItemLine {
  /** Its `unique_id`; '' in older events. */
  id: string;
  name: string;
  count: number;
  /** Of one unit. */
  price: number;
  note: string;
}

/** Their `items` are the whole check as it is afterwards; the line that they are about stands beside it. */
const ABOUT_ONE_ITEM = ['desk.delete_item', 'desk.set_item_price'];

export function extractHistoryItems(data: ServerRecord, action = ''): HistoryItemLine[] {
  const item = data['item'] ? [data['item']] : [];
  const isAboutOne = ABOUT_ONE_ITEM.includes(action) && item.length > 0;
  const records = Array.isArray(data['items']) && !isAboutOne ? listOf(data['items']) : item;
  const lines = records.map(readItem).filter((line) => line !== null);
  const name = textOf(data['item_name']);
  return lines.length || !isProductName(name)
    ? lines
    : [{ id: '', name, count: countOf(data), price: 0, note: '' }];
}

/** Somebody drew a line on the check, and ordered nothing. */
export function isDividerEvent(data: ServerRecord): boolean {
  const items = listOf(data['items']).map(recordOf);
  const isDivider = (item: ServerRecord | null) =>
    isSet(item?.['cizgi']) || /^-+$/.test(textOf(item?.['name']));
  return isSet(data['cizgi']) || (items.length > 0 && items.every(isDivider));
}

function readItem(value: unknown): HistoryItemLine | null {
  const item = recordOf(value);
  const name = textOf(item?.['name']) || textOf(item?.['item_name']);
  if (!item || isSet(item['cizgi']) || !isProductName(name)) return null;
  const count = countOf(item);
  const note = ['ikram_note', 'note', 'customer_note'].map((field) => textOf(item[field])).find(Boolean);
  const id = textOf(item['unique_id']);
  return { id, name, count, price: unitPriceOf(item, count), note: readableNote(note ?? '') };
}

function unitPriceOf(item: ServerRecord, count: number): number {
  const total = amountOf(item['total_price']);
  // Several like lines in one row may carry the price of all.
  if (isSet(item['multiple_item']) && total) return total / count;
  // What went on the house is told with what it would have cost.
  return amountOf(firstPresent(item, 'price', 'old_price'));
}

const countOf = (record: ServerRecord): number => amountOf(firstPresent(record, 'count', 'quantity')) || 1;

const isProductName = (name: string): boolean => !/^-*$/.test(name);
