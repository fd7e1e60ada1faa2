import { Adisyon } from '../checks/adisyon';
import { AdisyonItem } from '../checks/adisyon-item';
import { isItemBekle, isItemMars, lineNoteOf } from '../checks/line-flags';
import { LineRecord } from '../checks/line-record';
import { choiceNote, hasChoiceFields } from '../checks/options/choice-note';
import { wishIn } from '../checks/options/note-labels';
import { textOf } from '../core/records/server-record';
import { PrintableOrderItem, mapOrderItemForPrint } from './printable-item';

/** What a ticket tells the kitchen of its lines. */
export type TicketWord =
  /** To make them. */
  | 'cook'
  /** To make one of them once more; until the server has said yes nobody knows its id. */
  | 'again'
  /** To begin with them, or to wait. */
  | 'serve'
  /** What a guest wishes. */
  | 'note'
  /** What else was chosen. */
  | 'change'
  /** To make them no more. */
  | 'cancel';

/**
 * The rule of all tickets: before one prints, and before anybody is asked or told about it, the till reads what the check or
 * the order says now. This gives what is left to be said of the lines: nothing of a dish that was voided, and of the others
 * what they are by now. Cancellations are always true. `check` is null where nobody can read it: then all holds as it was
 * written. `read` reads a line of orders that come in other words than a till's.
 */
export function whatStillHolds(
  word: TicketWord,
  items: readonly PrintableOrderItem[],
  check: Pick<Adisyon, 'items'> | null,
  read: (line: LineRecord) => PrintableOrderItem | null = mapOrderItemForPrint,
): PrintableOrderItem[] {
  if (word === 'cancel' || !check) return [...items];
  const lines = new Map(check.items.map((line) => [line.unique_id, line]));
  return items.flatMap((item) => {
    const line = lines.get(item.unique_id);
    if (!line) return [item];
    if (line.canceled || line.deleted) return [];
    if (word === 'change') return changeThatHolds(item, lineNoteOf(line));
    if (isOutdated(word, item, line)) return [];
    if (word === 'note') return [item];
    const now = asItIsNow(item, line, read(line));
    // The kitchen may hear of the dish for the first time, and begins, or waits, by what somebody has tapped.
    return [word === 'serve' ? { ...now, mars: item.mars, bekle: item.bekle } : now];
  });
}

/** Another till has fired or held the dish since, or has written more: its own ticket says so. A lost mark or note says nothing. */
function isOutdated(word: TicketWord, { mars, bekle, note }: PrintableOrderItem, line: AdisyonItem): boolean {
  if (word === 'serve') return (mars && isItemBekle(line)) || (bekle && isItemMars(line));
  const now = lineNoteOf(line);
  return word === 'note' && !!now && now !== note;
}

/** A later choice stands in the note, all but the extras. */
function changeThatHolds(item: PrintableOrderItem, note: string): PrintableOrderItem[] {
  if (!note || note === item.note) return [item];
  const detailLines = (item.detailLines ?? []).filter((detail) => detail.startsWith('ILAVE:'));
  return detailLines.length ? [{ ...item, note, detailLines }] : [];
}

function asItIsNow(
  item: PrintableOrderItem,
  line: AdisyonItem,
  now: PrintableOrderItem | null,
): PrintableOrderItem {
  if (!now) return item;
  const { mars, bekle, onden, ikram } = now;
  const marks = { mars, bekle, onden, ikram };
  if (!textOf(line.note)) return { ...item, ...marks, note: noteWithout(item, line) };
  return { ...item, ...marks, note: now.note, detailLines: now.detailLines ?? item.detailLines };
}

/** A line loses its note when it is merged or split, and keeps its choices. Nobody can say that a wish was taken back. */
function noteWithout({ note, detailLines }: PrintableOrderItem, line: AdisyonItem): string {
  if (!hasChoiceFields(line) || detailLines) return note;
  const [choices, wish] = [choiceNote(line), wishIn(note)];
  return wish ? `${choices} | ${wish}`.trim() : choices.trim();
}
