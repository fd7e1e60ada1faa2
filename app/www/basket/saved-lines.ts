import { newId } from '../core/records/new-id';
import { isSet } from '../core/records/server-record';
import { AdisyonItem } from '../checks/adisyon-item';
import { BasketItem } from './basket-item';

/**
 * The lines that the server has, as basket lines. A line that the till shows already keeps its `cart_item_id`:
 * what is open or selected on the screen still means the same line after the desk was read again.
 */
export function savedBasketItems(saved: readonly AdisyonItem[], shown: readonly BasketItem[]): BasketItem[] {
  const items = withoutRepeats(saved.filter((item) => !item.canceled && !item.deleted));
  const ids = new Map(
    shown.filter((line) => line.unique_id).map((line) => [line.unique_id, line.cart_item_id]),
  );
  // Only a line without an id of its own has to be recognised by its looks.
  const nameless = shown.filter((line) => !line.unique_id);
  return items.map((item) => ({
    ...item,
    cart_item_id: (item.unique_id ? ids.get(item.unique_id) : takeLookalike(item, nameless)) ?? newId(),
    new: false,
    is_new: false,
    setupdate: false,
    alreadyset: isSet(item['alreadyset'] ?? true),
    local_unique_id: false,
  }));
}

/** A line that the server lists twice counts as it was written last. */
function withoutRepeats(items: AdisyonItem[]): AdisyonItem[] {
  const last = new Map(items.map((item) => [item.unique_id, item]));
  return items.filter((item) => !item.unique_id || last.get(item.unique_id) === item);
}

/** The line at the same place of the check, else one that looks the same; each is taken once. */
function takeLookalike(item: AdisyonItem, lines: BasketItem[]): string | undefined {
  const byPlace = lines.findIndex((line) => line._order_item_index === item._order_item_index);
  const found = byPlace < 0 ? lines.findIndex((line) => looksOf(line) === looksOf(item)) : byPlace;
  return found < 0 ? undefined : lines.splice(found, 1)[0].cart_item_id;
}

const looksOf = (line: AdisyonItem | BasketItem): string =>
  [line._id, line.name, line['parent'], !!line['is_children'], line.price, line.count].join('::');
