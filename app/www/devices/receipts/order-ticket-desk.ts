/*
 * Puts the check number and the desk on the ticket, between its heading and its details. At normal
 * size and on opposite sides the two share one row; otherwise each gets its own, the number first.
 * A hidden number leaves only the desk.
 */
import { TextSize } from '../../core/settings/setting-choices';
import { isReceiptTurkish, receiptText } from '../escpos/labels';
import {
  Printable,
  RECEIPT_COLUMNS,
  cleanReceiptText,
  columnsFor,
  sideBySide,
  wrapWords,
} from '../escpos/lines';
import { Printout } from '../escpos/printout';

type Side = 'left' | 'right';

export interface NumberAndDesk {
  /** The number of the check. */
  adisyonNo?: Printable;
  deskName?: Printable;
  checkNoSize?: TextSize;
  deskSize?: TextSize;
  noPosition?: Side;
  deskPosition?: Side;
  hideAdisyonNo?: boolean;
}

/** The two things that the kitchen calls out: the number of the check and the desk, as large as the business likes. */
export function printNumberAndDesk(paper: Printout, data: NumberAndDesk): void {
  const { checkNoSize = 'normal', deskSize = 'normal', noPosition = 'left', deskPosition = 'right' } = data;
  // A hidden number doesn't count as big, whatever its size, so the desk below still prints tall.
  // A big one that is missing prints as "No:-".
  const bigNumber = checkNoSize !== 'normal' && !data.hideAdisyonNo;
  const adisyonNo = cleanReceiptText(data.adisyonNo) || (bigNumber ? '-' : '');
  const number = adisyonNo && `No:${adisyonNo}`;
  const label = isReceiptTurkish() ? 'Masa' : receiptText('TABLE');
  const desk = `${label}: ${cleanReceiptText(data.deskName) || receiptText('TABLE')}`;

  if (!data.hideAdisyonNo) {
    if (!bigNumber && deskSize === 'normal' && noPosition !== deskPosition) {
      paper.print(noPosition === 'left' ? sideBySide(number, desk) : sideBySide(desk, number), {
        size: 'tall',
      });
      return;
    }
    if (bigNumber) {
      const size = checkNoSize === 'cok_buyuk' ? 'quadruple' : 'triple';
      paper.print(number, { align: noPosition, size, bold: true });
    } else {
      paper.print(atSide(number, noPosition), { size: 'tall' });
    }
  }

  if (deskSize === 'normal') {
    paper.print(atSide(desk, deskPosition), { size: bigNumber ? 'normal' : 'tall' });
  } else {
    // At triple size "Masa: Trendyol 730518" becomes two rows, "Masa: Trendyol" and "730518".
    const size = deskSize === 'cok_buyuk' ? 'triple' : 'double';
    // Of "Trendyol 730518" the kitchen would call out "Trendyol 7".
    const lines = wrapWords(desk, columnsFor(size));
    paper.print(lines, { align: deskPosition, size, bold: true });
  }
}

/**
 * Pads with spaces up to the full row: "Masa: A3" has 8 characters and gets 40 before it. Longer
 * text stays as it is.
 */
function atSide(text: string, side: Side): string {
  return side === 'right' ? text.padStart(RECEIPT_COLUMNS) : text;
}
