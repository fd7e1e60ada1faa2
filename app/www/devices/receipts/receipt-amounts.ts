import { roundMoney } from '../../core/formats/round-money';
import { toNumberOrZero } from '../escpos/amounts';
import { ReceiptLine, ReceiptPrintData } from './receipt-data';

export interface ReceiptAmounts {
  subtotal: number;
  discount: number;
  tax: number;
  total: number;
  /** Paid already, the online payments included. */
  paid: number;
  paidOnline: number;
  remaining: number;
}

/** The sums at the foot of a check, filled in from its lines where the caller gives none. */
export function receiptAmounts(data: ReceiptPrintData): ReceiptAmounts {
  const discount = positive(data.discount);
  const subtotal = positive(data.subtotal) || sumOfLines(data.items ?? []);
  const total = positive(data.total) || Math.max(0, subtotal - discount);
  const paid = toNumberOrZero(data.previousPayments);
  return {
    subtotal,
    discount,
    tax: positive(data.taxTotal),
    total,
    paid,
    paidOnline: toNumberOrZero(data.onlinePayments),
    remaining: positive(data.remaining ?? total - paid),
  };
}

/** Less than a cent is what adding and rounding leave: no discount, and no payment. */
export function isMoney(amount: number): boolean {
  return amount > 0.009;
}

export function lineQuantity(line: ReceiptLine): number {
  return toNumberOrZero(line.qty) || 1;
}

/** To the cent, so that a guest who adds up the lines gets the sum. */
export function lineAmount(line: ReceiptLine): number {
  return roundMoney(positive(line.totalPrice) || toNumberOrZero(line.unitPrice) * lineQuantity(line));
}

/** Complimentary lines may keep the price that they had: the guest doesn't owe it. */
function sumOfLines(lines: readonly ReceiptLine[]): number {
  return lines.reduce((sum, line) => (line.ikram || line.cizgi ? sum : sum + lineAmount(line)), 0);
}

function positive(value: unknown): number {
  return Math.max(0, toNumberOrZero(value));
}
