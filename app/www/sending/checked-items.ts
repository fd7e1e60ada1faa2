/*
 * Picks the items of a kitchen ticket whose change the check bears out. Canceled and deleted lines
 * are set aside first, then the ticket's word decides what counts as proof. The first item stands
 * for the whole ticket in these comparisons, so the ticket needs at least one.
 */
import { AdisyonItem } from '../checks/adisyon-item';
import { isItemBekle, isItemMars, lineNoteOf } from '../checks/line-flags';
import { PrintableOrderItem, collectPrintableOrderItems } from './printable-item';
import { KitchenTicket } from './kitchen-ticket';

/** What the kitchen has to hear of, as far as the check shows that the change was made. */
export function changedItems(
  { word, items, known = [] }: KitchenTicket,
  check: readonly AdisyonItem[],
): PrintableOrderItem[] {
  const there = check.filter(({ canceled, deleted }) => !canceled && !deleted);
  const [item] = items;
  const now = there.find(({ unique_id }) => unique_id === item.unique_id);
  if (word === 'cancel') return now ? [] : without(items, collectPrintableOrderItems(there));
  // Known ids keep an older line of the same dish from passing for the new one: with a known and a
  // and b on the check, b is taken.
  const isNew = ({ _id, unique_id }: AdisyonItem) => _id === item._id && !known.includes(unique_id);
  if (word === 'again') return collectPrintableOrderItems(there.filter(isNew)).slice(0, 1);
  const isMade = (line: AdisyonItem) => {
    if (word === 'serve') return isItemMars(line) === item.mars && isItemBekle(line) === item.bekle;
    // Somebody may have written more behind it.
    return word === 'note' ? lineNoteOf(line).startsWith(item.note) : lineNoteOf(line) === item.note;
  };
  return now && isMade(now) ? [...items] : [];
}

export const without = (
  items: readonly PrintableOrderItem[],
  gone: readonly PrintableOrderItem[],
): PrintableOrderItem[] =>
  items.filter((item) => !gone.some(({ unique_id }) => unique_id === item.unique_id));
