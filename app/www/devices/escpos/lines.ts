import { applyReceiptCurrency, formatReceiptMoney, receiptCurrency } from './amounts';
import { plainPunctuation, transliterateTurkishChars } from './ascii';
import { BOLD_OFF, BOLD_ON, concatBytes } from './commands';
import { encodeEscPosText } from './encoding';

/** The characters on one line of 80 mm paper in normal width. */
export const RECEIPT_COLUMNS = 48;

export type Printable = string | number | null | undefined;

/**
 * What people typed, ready for paper, and on one line: one more could pass for a line of the till's own, such as "PAID".
 * Every length below counts the characters of a cleaned text.
 */
export function cleanReceiptText(value: Printable): string {
  return (
    plainPunctuation(transliterateTurkishChars(String(value || '').normalize('NFC')))
      // Numbers and names copied from a phone carry marks that nobody sees: each would print as a question mark.
      .replace(/\p{Cf}|\ufe0f/gu, '')
      // An emoji counts as two characters here and prints as one: the amounts after it would stand askew.
      .replace(/[\u{10000}-\u{10ffff}]/gu, '?')
      .replace(/₺\s*(\d+(?:[.,]\d+)*)/g, (_, amount: string) => applyReceiptCurrency(amount))
      .replaceAll('₺', () => receiptCurrency())
      .replace(/\s+/g, ' ')
      .trim()
  );
}

export function separatorLine(width = RECEIPT_COLUMNS): string {
  return '-'.repeat(width);
}

function fitColumn(text: string, width: number): string {
  return text.slice(0, width).padEnd(width);
}

/** The right text ends at the edge and is never cut; the left one gives way. */
export function twoColumnLine(left: Printable, right: Printable, width = RECEIPT_COLUMNS): string {
  const label = cleanReceiptText(left);
  const value = cleanReceiptText(right);
  return value ? `${fitColumn(label, besides(value, width))} ${value}` : fitColumn(label, width);
}

/** Two texts at the edges of one row, or of two rows when one would cut the other. */
export function sideBySide(left: string, right: string): string[] {
  const fits = left.length + right.length < RECEIPT_COLUMNS;
  return fits
    ? [twoColumnLine(left, right)]
    : [left, ...wrapWords(right).map((line) => line.padStart(RECEIPT_COLUMNS))];
}

export function moneyLine(label: Printable, amount: unknown, width = RECEIPT_COLUMNS): string {
  return twoColumnLine(label, formatReceiptMoney(amount), width);
}

/** The same with the right text in bold, as bytes. */
export function boldValueLines(label: Printable, value: Printable): Uint8Array {
  const head = `${cleanReceiptText(label)}:`;
  const lines = sideBySide(head, cleanReceiptText(value)).join('\n');
  return concatBytes([
    encodeEscPosText(head),
    BOLD_ON,
    encodeEscPosText(lines.slice(head.length)),
    BOLD_OFF,
    encodeEscPosText('\n'),
  ]);
}

/** Cuts a text to one line of characters that are `factor` times as wide, at a space if one is near. */
export function fitOneLine(text: Printable, factor: number, width = RECEIPT_COLUMNS): string {
  const room = Math.floor(width / Math.max(1, factor));
  const line = cleanReceiptText(text);
  if (line.length <= room) return line;
  const cut = line.slice(0, room);
  const space = cut.lastIndexOf(' ');
  return (space > room / 2 ? cut.slice(0, space) : cut).trim();
}

/** How many columns a letter takes, the largest first. */
const widths = { quadruple: 4, triple: 3, double: 2, tall: 1 };
type LargeSize = keyof typeof widths;

/** The characters on one line in that size. */
export const columnsFor = (size: LargeSize): number => RECEIPT_COLUMNS / widths[size];

/** The size for a line that should be seen: printers break one that is too wide in the middle of a word. */
export function largestFor(line: string, most: LargeSize = 'double'): LargeSize {
  const sizes = Object.keys(widths) as LargeSize[];
  return sizes.slice(sizes.indexOf(most)).find((size) => line.length <= columnsFor(size)) ?? 'tall';
}

/** ------------------- URUNLER -------------------- */
export function sectionTitleLine(title: Printable, width = RECEIPT_COLUMNS): string {
  const text = cleanReceiptText(title);
  const dashes = width - text.length - 2;
  if (!text) return separatorLine(width);
  if (dashes < 2) return text.slice(0, width);
  const before = Math.floor(dashes / 2);
  return `${separatorLine(before)} ${text} ${separatorLine(dashes - before)}`;
}

export function centredLine(text: Printable, width = RECEIPT_COLUMNS): string {
  const line = cleanReceiptText(text).slice(0, width);
  return ' '.repeat(line ? Math.floor((width - line.length) / 2) : 0) + line;
}

/** Cuts only words that no line could hold. */
export function wrapWords(text: Printable, width = RECEIPT_COLUMNS): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of cleanReceiptText(text).split(' ').filter(Boolean)) {
    if (line && line.length + 1 + word.length <= width) {
      line += ` ${word}`;
      continue;
    }
    if (line) lines.push(line);
    line = word;
    if (word.length <= width) continue;
    for (let at = 0; at < word.length; at += width) lines.push(word.slice(at, at + width));
    line = '';
  }
  return line ? [...lines, line] : lines;
}

/** A guest's phone takes line breaks without end: more of them would print a metre of paper. */
const MOST_TYPED_LINES = 10;

/**
 * Wraps a text behind a prefix such as "NOT: "; the further lines, also those that somebody has typed, stand below the text,
 * not the prefix. What follows the first ten of them goes on as running text.
 */
export function wrapWithPrefix(prefix: string, text: Printable, width = RECEIPT_COLUMNS): string[] {
  const head = cleanReceiptText(prefix) + (prefix.endsWith(' ') ? ' ' : '');
  const typed = String(text || '')
    .split(/[\r\n]+/)
    .filter((line) => line.trim());
  return [...typed.slice(0, MOST_TYPED_LINES), typed.slice(MOST_TYPED_LINES).join(' ')]
    .flatMap((line) => wrapWords(line, Math.max(1, width - head.length)))
    .map((line, i) => (i === 0 ? head : ' '.repeat(head.length)) + line);
}

/** The room that a value at the right edge leaves for its label. */
function besides(value: string, width: number): number {
  return Math.max(0, width - value.length - 1);
}
