/*
 * Turns the data of a check into the bytes for the printer. buildReceiptBytes works out the
 * amounts and the general note first, then passes one Printout through the helpers, and each
 * appends its rows, so the order of the calls is the order on paper. An online order replaces the
 * table and the user with its order code, delivery details and payment method. Texts that are
 * missing either get a fallback or lose their row.
 */
import { formatReceiptTime, receiptText } from '../escpos/labels';
import {
  cleanReceiptText,
  columnsFor,
  largestFor,
  moneyLine,
  sectionTitleLine,
  separatorLine,
  sideBySide,
  wrapWords,
} from '../escpos/lines';
import { Printout } from '../escpos/printout';
import { choiceRows } from './dish-words';
import { ReceiptAmounts, isMoney, receiptAmounts } from './receipt-amounts';
import { ReceiptLine, ReceiptPrintData } from './receipt-data';
import { receiptItemLines } from './receipt-lines';
import { printDelivery, printOnlineBanner, printPaymentMethod } from './receipt-online-order';

/** The check that the guest gets, from top to bottom. */
export function buildReceiptBytes(data: ReceiptPrintData = {}): Uint8Array {
  const paper = new Printout(data.codePage);
  // Worked out once, so that discounts, total and payment method all show the same figures.
  const amounts = receiptAmounts(data);
  const note = generalNote(data);
  const noteFirst = data.generalNotePosition === 'top';

  if (data.onlineOrder) printOnlineBanner(paper, data.onlineOrder);
  printHeading(paper, data);
  printNumber(paper, data);
  printDetails(paper, data);
  if (data.onlineOrder) printDelivery(paper, data.onlineOrder);

  paper.print(sectionTitleLine(receiptText('ITEMS')));
  // At the top the note needs a separator after it, at the bottom one before it; an empty note
  // must leave neither behind.
  if (note.length && noteFirst) paper.print([...note, separatorLine()]);
  for (const line of data.items ?? []) printLine(paper, line, data);
  if (data.paidItems?.length) printPaidLines(paper, data.paidItems);
  paper.print(separatorLine());

  // isMoney keeps out what is only left over from adding floating point numbers. When either check
  // fails, the discount lines go as well, even if they have labels.
  if (isMoney(amounts.discount) && amounts.subtotal) printDiscounts(paper, amounts, data.discountLines ?? []);
  paper.print([
    moneyLine(cleanReceiptText(data.taxLabel) || receiptText('TAX'), amounts.tax),
    separatorLine(),
  ]);
  printTotal(paper, amounts);
  // Needs `remaining`: what the rider collects beyond it is printed as the delivery fee. With 560
  // remaining and 590 to collect, the fee is 30.
  if (data.onlineOrder) printPaymentMethod(paper, data.onlineOrder, amounts);
  if (note.length && !noteFirst) paper.print([separatorLine(), ...note]);
  paper.print(['', receiptText('FOOTER')], { align: 'centre' });
  return paper.cut();
}

function printHeading(paper: Printout, { title, orderNo, onlineOrder }: ReceiptPrintData): void {
  const order = cleanReceiptText(orderNo);
  paper.print(cleanReceiptText(title) || 'KAVRO POS', { align: 'centre' });
  // printNumber prints the platform's order code under this same label, so an online order would
  // otherwise show two order numbers.
  if (order && !onlineOrder) {
    const line = `${receiptText('ORDER_NO')}: ${order}`;
    paper.print(line, { align: 'centre', size: largestFor(line), bold: true });
  }
  paper.print(separatorLine());
}

function printNumber(paper: Printout, data: ReceiptPrintData): void {
  const { onlineOrder, checkNoSize = 'normal' } = data;
  // Each value is cleaned before it is tested, so a code with nothing printable in it falls
  // through to the check number and then to a dash.
  const number = cleanReceiptText(onlineOrder?.orderCode) || cleanReceiptText(data.checkNo) || '-';
  const label = `${receiptText(onlineOrder ? 'ORDER_NO' : 'CHECK_NO')}:`;
  const numberText = `${label} ${number}`;
  const desk = cleanReceiptText(data.deskName) || 'A1';

  if (checkNoSize === 'normal') {
    // sideBySide may answer with two rows when both texts do not fit into one.
    const lines = onlineOrder ? numberText : sideBySide(numberText, `${receiptText('TABLE')}: ${desk}`);
    paper.print(lines, { size: 'tall', bold: true });
    return;
  }
  // Half of a number at the end of a line would be read as another one, and platforms have long ones.
  const size = largestFor(number, checkNoSize === 'cok_buyuk' ? 'quadruple' : 'triple');
  // The size was chosen for the number alone, so the label may not fit beside it. In triple size
  // "ADISYON NO: 1284" fills all 16 columns and stays whole; with 12845 the label and the number
  // get a row each.
  const fits = numberText.length <= columnsFor(size);
  paper.print(fits ? numberText : [label, number], { size, bold: true });
  if (!onlineOrder) paper.print(sideBySide(`${receiptText('TABLE')}:`, desk));
}

function printDetails(paper: Printout, data: ReceiptPrintData): void {
  const row = (label: string, value: string) => paper.print(sideBySide(`${label}:`, value));
  const kuver = cleanReceiptText(data.kuver);
  const tsmNo = cleanReceiptText(data.tsmNo);

  row(receiptText('DATE'), formatReceiptTime(data.date));
  if (!data.onlineOrder) row(receiptText('USER'), cleanReceiptText(data.userName) || '-');
  row(receiptText('REVENUE_CENTER'), cleanReceiptText(data.revenueCenterName) || '-');
  // The value is text by now, and the text '0' is truthy, so it needs its own check to leave the
  // row out.
  if (kuver && kuver !== '0') row(receiptText('KUVER'), kuver);
  if (tsmNo) row(receiptText('TSM_NO'), tsmNo);
}

/**
 * Gives the title followed by the wrapped note, or an empty list when there is no note, so a title
 * never stands alone and callers only have to check the length.
 */
function generalNote({ generalNote, generalNoteTitle }: ReceiptPrintData): string[] {
  const note = wrapWords(generalNote);
  return note.length ? [cleanReceiptText(generalNoteTitle) || receiptText('GENERAL_NOTE'), ...note] : [];
}

function printLine(paper: Printout, line: ReceiptLine, data: ReceiptPrintData): void {
  const size = data.itemsBig ? 'tall' : 'normal';
  paper.print(receiptItemLines(line), { size });
  // Only an explicit false turns notes off; a missing setting prints them. This return skips the
  // choices too.
  if (line.cizgi || data.printItemNotes === false) return;
  // Rows wrap at 46 because the indent of two spaces brings them to the full 48.
  const note = [...choiceRows(line.choices, 46), ...wrapWords(line.note, 46)].map((row) => `  ${row}`);
  if (note.length) paper.print(note, { size, bold: data.printItemNotesBold });
}

/**
 * Unlike printLine, this prints no choices or notes and does not follow `itemsBig`.
 */
function printPaidLines(paper: Printout, lines: readonly ReceiptLine[]): void {
  paper.print(sectionTitleLine(receiptText('PAID_ITEMS')));
  // Somebody paid for these, so each shows its amount.
  for (const line of lines) paper.print(receiptItemLines({ ...line, ikram: false }));
}

function printDiscounts(
  paper: Printout,
  { subtotal, discount }: ReceiptAmounts,
  parts: NonNullable<ReceiptPrintData['discountLines']>,
): void {
  // Discounts are positive in the data and get their minus sign here. A part without a label is
  // dropped, and one without an amount prints its label alone.
  paper.print([
    moneyLine(receiptText('SUBTOTAL'), subtotal),
    moneyLine(receiptText('DISCOUNT'), -discount),
    ...parts
      .filter(({ label }) => cleanReceiptText(label))
      .map(({ label, amount }) => (amount == null ? cleanReceiptText(label) : moneyLine(label, -amount, 46)))
      .map((line) => `  ${line}`),
  ]);
}

function printTotal(paper: Printout, { total, paid, paidOnline, remaining }: ReceiptAmounts): void {
  // A payment of 0.005 is no money, so such a check still shows one large total and no remaining
  // row.
  if (!isMoney(paid)) {
    paper.print(moneyLine(receiptText('TOTAL'), total), { size: 'tall', bold: true });
    return;
  }
  // Once something has been paid, the total loses its large print to the remaining amount, so that
  // only one row reads as the sum due: 100 with 40 paid shows 60 large.
  paper.print([moneyLine(receiptText('TOTAL'), total), moneyLine(receiptText('PREVIOUS_PAYMENTS'), -paid)]);
  if (isMoney(paidOnline)) paper.print(`  ${moneyLine(receiptText('ONLINE_PAID'), -paidOnline, 46)}`);
  paper.print(moneyLine(receiptText('REMAINING'), remaining), { size: 'tall', bold: true });
}
