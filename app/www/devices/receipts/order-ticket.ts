import { formatReceiptClock, formatReceiptTime, receiptText } from '../escpos/labels';
import {
  Printable,
  cleanReceiptText,
  fitOneLine,
  largestFor,
  separatorLine,
  sideBySide,
} from '../escpos/lines';
import { Printout } from '../escpos/printout';
import { NumberAndDesk, printNumberAndDesk } from './order-ticket-desk';
import {
  ItemStyle,
  OrderTicketItem,
  isServedFirst,
  noteLines,
  printBelow,
  renderTicketItem,
} from './order-ticket-item';

/** What a kitchen or bar printer gets when lines are sent, fired, held, changed or cancelled. */
export interface OrderTicketPrintData extends NumberAndDesk, ItemStyle {
  /** The business's name. */
  title?: Printable;
  /** What happened, such as "IPTAL"; a ticket of new lines has none. */
  statusTitle?: Printable;
  orderNo?: Printable;
  userName?: Printable;
  kuver?: Printable;
  /** Why lines were cancelled. */
  note?: Printable;
  /** What the guest has said of the whole order, such as an allergy. */
  generalNote?: Printable;
  /** When the lines were ordered, in milliseconds. */
  orderedAt?: number;
  /** The time of printing when absent. */
  date?: Date | null;
  items?: readonly OrderTicketItem[] | null;
  scheduledAt?: Printable;
  footerNote?: Printable;
  /** Leaves room above the ticket, for printers whose cover hides the first lines. */
  topMargin?: boolean;
  codePage?: number;
  /** For the caller's own messages; not printed. */
  printerName?: string;
}

/** One ticket for one kitchen or bar printer, from top to bottom. */
export function buildOrderTicketBytes(data: OrderTicketPrintData = {}): Uint8Array {
  const paper = new Printout(data.codePage);
  const items = data.items ?? [];
  const first = items.filter(isServedFirst);
  const others = items.filter((item) => !isServedFirst(item));

  if (data.topMargin) paper.print(Array(6).fill(''));
  printHeading(paper, data);
  printNumberAndDesk(paper, data);
  printDetails(paper, data);

  for (const item of others) renderTicketItem(paper, item, data);
  if (first.length) {
    if (others.length) paper.print(separatorLine());
    paper.print(receiptText('TICKET_FIRST'), { align: 'centre', size: 'tall' });
    for (const item of first) renderTicketItem(paper, item, data);
  }
  printBelow(paper, noteLines(data.note));
  const generalNote = noteLines(data.generalNote, 'GENERAL_NOTE');
  // Right below the last dish it would read as that dish's own.
  if (generalNote.length) paper.print(['', ...generalNote], { size: 'tall' });
  paper.print(separatorLine());
  paper.print(cleanReceiptText(data.footerNote) || receiptText('TICKET_NEW_ORDER'), { align: 'centre' });
  return paper.cut();
}

function printHeading(paper: Printout, data: OrderTicketPrintData): void {
  const scheduledAt = fitOneLine(data.scheduledAt, 2);
  const orderNo = cleanReceiptText(data.orderNo);
  const status = cleanReceiptText(data.statusTitle);

  if (scheduledAt) {
    paper.print(fitOneLine(receiptText('SCHEDULED'), 3), { align: 'centre', size: 'triple', bold: true });
    paper.print(scheduledAt, { align: 'centre', size: 'double', bold: true });
  }
  paper.print(cleanReceiptText(data.title) || 'KAVRO POS', { align: 'centre' });
  if (orderNo) {
    const line = `${receiptText('TICKET_ORDER_NO')}: ${orderNo}`;
    paper.print(line, { align: 'centre', size: largestFor(line), bold: true });
  }
  if (status) paper.print(status, { align: 'centre', size: largestFor(status) });
  paper.print(separatorLine());
}

function printDetails(paper: Printout, data: OrderTicketPrintData): void {
  const row = (label: string, value: string) => paper.print(sideBySide(`${label}:`, value));
  const userName = cleanReceiptText(data.userName);
  const kuver = cleanReceiptText(data.kuver);

  row(receiptText('TICKET_DATE'), formatReceiptTime(data.date));
  if (data.orderedAt) row(receiptText('TICKET_ORDERED_AT'), formatReceiptClock(data.orderedAt));
  if (userName) row(receiptText('TICKET_USER'), userName);
  if (kuver && kuver !== '0') row(receiptText('TICKET_KUVER'), kuver);
  paper.print(separatorLine());
}
