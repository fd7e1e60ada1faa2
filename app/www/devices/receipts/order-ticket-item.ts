import { formatQuantity } from '../escpos/amounts';
import { ReceiptLabel } from '../escpos/default-labels';
import { receiptText } from '../escpos/labels';
import { Printable, cleanReceiptText, wrapWithPrefix, wrapWords } from '../escpos/lines';
import { Printout } from '../escpos/printout';
import { DishWords, choiceRows } from './dish-words';
import { readAtTill } from './read-at-till';

export interface OrderTicketItem {
  name?: Printable;
  qty?: number | null;
  /**
   * "MARS", "BEKLET" and "DEGISIKLIK" stand as a banner above the line, "ONDEN" moves it to the lines that are
   * served first, anything else is printed as an option.
   */
  modifiers?: readonly Printable[] | null;
  detailLines?: readonly Printable[] | null;
  choices?: DishWords['choices'];
  note?: Printable;
  /** A divider between courses or guests: only its name is printed. */
  cizgi?: boolean;
  /** Not printed: complimentary lines carry the modifier "IKRAM". */
  ikram?: boolean;
}

/** How the business likes them. */
export interface ItemStyle {
  itemSize?: 'normal' | 'buyuk';
}

const badges = new Map<string, ReceiptLabel>([
  ['MARS', 'MOD_MARS'],
  ['BEKLET', 'MOD_BEKLET'],
  ['DEGISIKLIK', 'MOD_DEGISIKLIK'],
]);
const firstBadge = 'ONDEN';

export function isServedFirst(item: OrderTicketItem): boolean {
  return cleanList(item.modifiers).includes(firstBadge);
}

/** One line of a ticket with all that the cook has to know about it. */
export function renderTicketItem(
  paper: Printout,
  item: OrderTicketItem,
  { itemSize = 'buyuk' }: ItemStyle,
): void {
  const name = cleanReceiptText(item.name) || receiptText('ITEM_FALLBACK');
  if (item.cizgi) {
    paper.print(name);
    return;
  }
  const modifiers = cleanList(item.modifiers);
  const banner = modifiers.flatMap((each) => badges.get(each) ?? []).map((label) => receiptText(label));
  const options = modifiers.filter((each) => !badges.has(each) && each !== firstBadge);

  if (banner.length) paper.print(`*** ${banner.join(' / ')} ***`, { align: 'centre', size: 'tall' });
  paper.print(`${formatQuantity(item.qty)}x ${name}`, { size: itemSize === 'normal' ? 'tall' : 'double' });
  printBelow(paper, [
    ...options.flatMap((option) => wrapWithPrefix(`${receiptText('OPTION')}: `, option, detailColumns)),
    ...cleanList(item.detailLines).flatMap((line) => wrapWords(line, detailColumns)),
    ...choiceRows(item.choices, detailColumns),
    ...noteLines(item.note),
  ]);
}

/** A note as it stands below a line of the ticket, and at its end. */
export function noteLines(note: Printable, label: ReceiptLabel = 'NOTE'): string[] {
  return [...wrapWithPrefix(`${receiptText(label)}: `, note, detailColumns), ...readAtTill(note)];
}

export function printBelow(paper: Printout, lines: readonly string[]): void {
  if (lines.length) {
    paper.print(
      lines.map((line) => `   ${line}`),
      { size: 'tall' },
    );
  }
}

const detailColumns = 45;

function cleanList(texts: OrderTicketItem['modifiers']): string[] {
  return Array.isArray(texts) ? texts.map(cleanReceiptText).filter(Boolean) : [];
}
