import { formatQuantity, formatReceiptMoney } from '../escpos/amounts';
import { receiptText } from '../escpos/labels';
import { RECEIPT_COLUMNS, centredLine, cleanReceiptText, twoColumnLine, wrapWords } from '../escpos/lines';
import { lineAmount, lineQuantity } from './receipt-amounts';
import { ReceiptLine } from './receipt-data';

/** One line of a check as it stands on paper: a long name wraps, and only its first row carries the amount. */
export function receiptItemLines(line: ReceiptLine): string[] {
  const name = cleanReceiptText(line.name) || receiptText('ITEM_FALLBACK');
  if (line.cizgi) return [centredLine(name)];

  const amount = line.ikram ? receiptText('IKRAM') : formatReceiptMoney(lineAmount(line));
  const text = `${formatQuantity(lineQuantity(line))} x ${name}`;
  const [first, ...rest] = wrapWords(text, Math.max(1, RECEIPT_COLUMNS - amount.length - 1));
  return [twoColumnLine(first, amount), ...rest];
}
