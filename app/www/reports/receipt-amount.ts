import { ReportReceipt } from './report-receipt';

/** What came in for a check: nothing for one on account, and without the share that a customer still owes. */
export function receiptAmount({ cari, pays, total_price }: ReportReceipt): number {
  if (cari) return 0;
  const paid = pays.reduce((sum, { index, amount }) => (index === 99 ? sum : sum + amount), 0);
  return paid > 0 ? paid : total_price;
}

/** The key of what stands in place of the payments; null where they count. */
export function receiptState(receipt: ReportReceipt): string | null {
  if (receipt.cari) return 'REPORTS.PAGE.CARI';
  if (receipt.all_canceled || receipt.pavo_canceled) return 'REPORTS.PAGE.CANCELED';
  if (receipt.all_ikram) return 'REPORTS.PAGE.COMPLIMENTARY';
  return receipt.is_full_discount ? 'REPORTS.PAGE.FULL_DISCOUNT' : null;
}
