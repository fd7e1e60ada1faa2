import { Adisyon } from '../checks/adisyon';
import { AdisyonItem } from '../checks/adisyon-item';
import { isItemBekle, isItemMars } from '../checks/line-flags';
import { LineRecord } from '../checks/line-record';
import { choiceNote, hasChoiceFields } from '../checks/options/choice-note';
import { NoteLabel, readNote, wishIn } from '../checks/options/note-labels';
import { sameRecord } from '../core/records/same-record';
import { textOf } from '../core/records/server-record';
import { NO_FEATURES, extrasNow } from './item-changes';
import { PrintableOrderItem, mapOrderItemForPrint } from './printable-item';
import { isToMake } from './ticket-state';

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
 * what they are by now. Whoever has changed one since may have no printer, so no later change ends a ticket: better a word
 * twice than never. Cancellations are always true. `check` is null where nobody can read it: then all holds as it was written.
 * `read` reads a line of orders that come in other words than a till's.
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
    const now = asItIsNow(item, line, read(line));
    return [isToMake(word) ? now : { ...now, detailLines: changesNow(item, now, line) }];
  });
}

/** What the check has lost still holds: merging checks loses marks and notes, and nobody can say that a wish was taken back. */
function asItIsNow(
  item: PrintableOrderItem,
  line: AdisyonItem,
  now: PrintableOrderItem | null,
): PrintableOrderItem {
  if (!now) return item;
  const [mars, bekle] = [isItemMars(line), isItemBekle(line)];
  const marks = {
    ...((mars || bekle) && { mars, bekle }),
    onden: item.onden || now.onden,
    ikram: item.ikram || now.ikram,
  };
  if (!textOf(line.note)) return { ...item, ...marks, note: noteWithout(item, line) };
  return { ...item, ...marks, note: now.note, detailLines: now.detailLines ?? item.detailLines };
}

/** A line loses its note when it is merged or split, and keeps its choices. */
function noteWithout({ note, detailLines }: PrintableOrderItem, line: AdisyonItem): string {
  if (!hasChoiceFields(line) || detailLines) return note;
  const [choices, wish] = [choiceNote(line), wishIn(note)];
  return wish ? `${choices} | ${wish}`.trim() : choices.trim();
}

/** Somebody may have chosen anew since. What is chosen stands in the note; what nobody wants any more has to be said. */
function changesNow(before: PrintableOrderItem, now: PrintableOrderItem, line: AdisyonItem): string[] {
  const { detailLines = [] } = before;
  const [chosenBefore, chosen] = [before, now].map(({ note }) => readNote(note).choices);
  if (sameRecord(chosenBefore, chosen)) return detailLines;
  const isExtra = ({ label }: { label: NoteLabel }) => label === 'Eklenecekler';
  const [extras, features] = ['ILAVE:', 'OZELLIK:'].map((kind) =>
    detailLines.filter((detail) => detail.startsWith(kind)),
  );
  const hadExtras = extras.length > 0 || chosenBefore.some(isExtra);
  const hadFeatures = features.length > 0 || !chosenBefore.every(isExtra);
  return [
    ...(hadExtras && !chosen.some(isExtra) ? (extrasNow(line) ?? extras) : []),
    ...(hadFeatures && chosen.every(isExtra) ? [NO_FEATURES] : []),
  ];
}
