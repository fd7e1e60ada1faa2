import { encodeEscPosText } from '../escpos/encoding';
import { receiptText } from '../escpos/labels';
import { Printable, cleanReceiptText } from '../escpos/lines';

/**
 * Stands below a note whose letters no printer has, such as Russian, Greek or Arabic ones: "????" may be an allergy. Nothing
 * for any other note.
 */
export function readAtTill(note: Printable): string[] {
  const letters = String(note || '')
    .normalize('NFC')
    .match(/\p{L}/gu);
  return letters?.some(isLost) ? [receiptText('READ_AT_TILL')] : [];
}

const isLost = (letter: string): boolean =>
  encodeEscPosText(cleanReceiptText(letter)).includes('?'.charCodeAt(0));
