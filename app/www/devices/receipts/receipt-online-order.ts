import { receiptText } from '../escpos/labels';
import {
  Printable,
  boldValueLines,
  cleanReceiptText,
  fitOneLine,
  moneyLine,
  sectionTitleLine,
  wrapWords,
} from '../escpos/lines';
import { Printout } from '../escpos/printout';
import { readAtTill } from './read-at-till';
import { ReceiptAmounts, isMoney } from './receipt-amounts';
import { ReceiptOnlineOrder } from './receipt-data';

/** Above everything else: when the order is wanted, and the platform that brought it. */
export function printOnlineBanner(paper: Printout, order: ReceiptOnlineOrder): void {
  const scheduledAt = fitOneLine(order.scheduledAt, 2);
  const platform = fitOneLine(order.platform, 2);
  if (scheduledAt) {
    paper.print(fitOneLine(receiptText('SCHEDULED'), 3), { align: 'centre', size: 'triple', bold: true });
    paper.print(scheduledAt, { align: 'centre', size: 'tall', bold: true });
  }
  if (platform) paper.print(platform, { align: 'centre', size: 'tall', bold: true });
}

/** Who ordered, and what the rider needs to know. */
export function printDelivery(paper: Printout, order: ReceiptOnlineOrder): void {
  const row = (label: string, value: Printable) => {
    if (cleanReceiptText(value)) paper.add(boldValueLines(label, value));
  };
  const expedition = cleanReceiptText(order.expeditionType);
  const note = wrapWords(order.note);
  const address = (order.addressLines ?? []).flatMap((line) => wrapWords(line));

  row(receiptText('CUSTOMER'), order.customerName);
  row(receiptText('PHONE'), order.customerPhone);
  if (expedition) paper.print(expedition, { bold: true });
  row(receiptText('RIDER_PICKUP'), order.riderPickupTime);
  if (note.length) paper.print([receiptText('NOTE'), ...note, ...readAtTill(order.note)]);
  if (address.length) {
    paper.print(sectionTitleLine(receiptText('ADDRESS')));
    paper.print(address, { size: 'tall', bold: true });
  }
}

/** Whether the rider has to collect money at the door, and how much: the delivery fee stands on no check. */
export function printPaymentMethod(
  paper: Printout,
  { paymentLabel, isPaidOnline, toCollect }: ReceiptOnlineOrder,
  { remaining }: ReceiptAmounts,
): void {
  const label = cleanReceiptText(paymentLabel);
  if (!label && !toCollect) return;
  const state = receiptText(isPaidOnline ? 'PAID' : 'TO_COLLECT');
  // Never cut: which of the meal cards it is stands at the end.
  const method = label ? wrapWords(`${receiptText('PAYMENT')}: ${label}`) : [];
  const isKnown = !isPaidOnline && toCollect != null;
  const fee = isKnown ? toCollect - remaining : 0;
  if (isMoney(fee)) paper.print(moneyLine(receiptText('DELIVERY_FEE'), fee));
  paper.print([...method, isKnown ? moneyLine(state, toCollect) : state], { size: 'tall', bold: true });
}
