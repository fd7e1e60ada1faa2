import { Adisyon } from '../checks/adisyon';
import { AdisyonItem } from '../checks/adisyon-item';
import { resolveDeskBasketItems } from '../checks/desk-basket-items';
import { newId } from '../core/records/new-id';
import { sameRecord } from '../core/records/same-record';
import { isSet, listOf, textOf } from '../core/records/server-record';
import { BasketItem, SAVED } from './basket-item';

/**
 * The basket after its check was read: the check's lines, then those that it does not have yet. `asked` is the moment
 * when the question left. Lines that read the same as before stay the same objects, and so does the whole list.
 */
export function linesAfterReading(
  check: Adisyon | null,
  asked: number,
  before: readonly BasketItem[],
): readonly BasketItem[] {
  const saved = check ? savedBasketItems(resolveDeskBasketItems(check), before) : [];
  const arrived = new Set(check ? idsOnCheck(check) : []);
  const waiting = before.filter((line) => !arrived.has(line.unique_id) && isExpected(line, asked));
  const lines = [...saved, ...waiting];
  const isSame = lines.length === before.length && lines.every((line, i) => line === before[i]);
  return isSame ? before : lines;
}

/** The ids of all lines that the check has or had; those shown as one stand together. */
export function idsOnCheck({ items, merged_items }: Pick<Adisyon, 'items' | 'merged_items'>): string[] {
  return [...items, ...merged_items].flatMap((item) => [
    item.unique_id,
    ...listOf(item['unique_ids']).map(textOf),
  ]);
}

/** An answer that left before the server's yes says nothing about a line that was sent. */
const isExpected = ({ new: isUnsent, sent_at }: BasketItem, asked: number): boolean =>
  isUnsent || (sent_at !== undefined && asked < sent_at);

/**
 * The lines that the server has, as basket lines. A line that the till shows already keeps its `cart_item_id`:
 * what is open or selected on the screen still means the same line after the desk was read again.
 */
function savedBasketItems(saved: readonly AdisyonItem[], shown: readonly BasketItem[]): BasketItem[] {
  const items = withoutRepeats(saved.filter((item) => !item.canceled && !item.deleted));
  const known = new Map(shown.filter((line) => line.unique_id).map((line) => [line.unique_id, line]));
  // Only a line without an id of its own has to be recognised by its looks.
  const nameless = shown.filter((line) => !line.unique_id);
  return items.map((item) => {
    const before = item.unique_id ? known.get(item.unique_id) : takeLookalike(item, nameless);
    const line = {
      ...item,
      ...SAVED,
      cart_item_id: before?.cart_item_id ?? newId(),
      alreadyset: isSet(item['alreadyset'] ?? true),
    };
    return before && sameRecord(before, line) ? before : line;
  });
}

/** A line that the server lists twice counts as it was written last. */
function withoutRepeats(items: AdisyonItem[]): AdisyonItem[] {
  const last = new Map(items.map((item) => [item.unique_id, item]));
  return items.filter((item) => !item.unique_id || last.get(item.unique_id) === item);
}

/** The line at the same place of the check, else one that looks the same; each is taken once. */
function takeLookalike(item: AdisyonItem, lines: BasketItem[]): BasketItem | undefined {
  const byPlace = lines.findIndex((line) => line._order_item_index === item._order_item_index);
  const found = byPlace < 0 ? lines.findIndex((line) => looksOf(line) === looksOf(item)) : byPlace;
  return found < 0 ? undefined : lines.splice(found, 1)[0];
}

const looksOf = (line: AdisyonItem | BasketItem): string =>
  [line._id, line.name, line['parent'], !!line['is_children'], line.price, line.count].join('::');
