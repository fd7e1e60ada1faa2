import { AdisyonItem } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { isItemBekle, isItemMars, lineNoteOf } from '../checks/line-flags';
import { choiceNote, hasChoiceFields } from '../checks/options/choice-note';
import { wishIn } from '../checks/options/note-labels';
import { textOf } from '../core/records/server-record';
import { PrintableOrderItem, collectPrintableOrderItems, mapOrderItemForPrint } from './printable-item';
import { UnheardOrder } from './unheard-order';

/** What the kitchen has to hear of, as far as the check shows that the change was made. */
export function changedItems(
  { change, items, known = [] }: UnheardOrder,
  check: readonly AdisyonItem[],
): PrintableOrderItem[] {
  const there = check.filter(({ canceled, deleted }) => !canceled && !deleted);
  const [item] = items;
  const now = there.find(({ unique_id }) => unique_id === item.unique_id);
  if (change === 'cancel') return now ? [] : without(items, collectPrintableOrderItems(there));
  const isNew = ({ _id, unique_id }: AdisyonItem) => _id === item._id && !known.includes(unique_id);
  if (change === 'again') return collectPrintableOrderItems(there.filter(isNew)).slice(0, 1);
  const isMade = (line: AdisyonItem) =>
    change === 'serve'
      ? isItemMars(line) === item.mars && isItemBekle(line) === item.bekle
      : lineNoteOf(line) === item.note;
  return now && isMade(now) ? [...items] : [];
}

/** Somebody may have written "no nuts" on a line, or deleted it, since it was sent. */
export function asTheyAreNow(items: readonly PrintableOrderItem[], { adisyon }: Desk): PrintableOrderItem[] {
  const lines = new Map(adisyon.items.map((item) => [item.unique_id, item]));
  return items.flatMap((item) => asItIsNow(item, lines.get(item.unique_id)));
}

function asItIsNow(item: PrintableOrderItem, line: AdisyonItem | undefined): PrintableOrderItem[] {
  if (line?.canceled || line?.deleted) return [];
  const now = line && mapOrderItemForPrint(line);
  if (!now) return [item];
  const { mars, bekle, onden, ikram } = now;
  return [{ ...item, note: textOf(line.note) || noteWithout(item, line), mars, bekle, onden, ikram }];
}

/** A line loses its note when it is merged or split, and keeps its choices. Nobody can say that a wish was taken back. */
function noteWithout({ note }: PrintableOrderItem, line: AdisyonItem): string {
  if (!hasChoiceFields(line)) return note;
  const [choices, wish] = [choiceNote(line), wishIn(note)];
  return wish ? `${choices} | ${wish}`.trim() : choices.trim();
}

export const without = (
  items: readonly PrintableOrderItem[],
  gone: readonly PrintableOrderItem[],
): PrintableOrderItem[] =>
  items.filter((item) => !gone.some(({ unique_id }) => unique_id === item.unique_id));
