import { isOwed } from '../checks/payment-methods';
import { ReportReceipt } from './report-receipt';

/** What a check cost those who paid it: nothing on account, and without the share that a customer still owes. */
export function receiptAmount({ cari, pays, total_price }: ReportReceipt): number {
  if (cari) return 0;
  const paid = pays.reduce((sum, pay) => (isOwed(pay) ? sum : sum + pay.amount), 0);
  return paid > 0 ? paid : total_price;
}

/** What came in for it and stayed. */
export const takenFor = (receipt: ReportReceipt): number =>
  isCancelled(receipt) ? 0 : receiptAmount(receipt);

export const isCancelled = ({ all_canceled, pavo_canceled }: ReportReceipt): boolean =>
  all_canceled || pavo_canceled;

/** The key of what stands in place of the payments; null where they count. */
export function receiptState(receipt: ReportReceipt): string | null {
  if (receipt.cari) return 'REPORTS.PAGE.CARI';
  if (isCancelled(receipt)) return 'REPORTS.PAGE.CANCELED';
  if (receipt.all_ikram) return 'REPORTS.PAGE.COMPLIMENTARY';
  return receipt.is_full_discount ? 'REPORTS.PAGE.FULL_DISCOUNT' : null;
}
