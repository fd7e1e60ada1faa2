/*
 * Takes a payment from choice to booking without asking a device. The desk is prepared first, and
 * everything after that works on the desk which the preparation returned, not on the one passed
 * in. A whole check and a part of one are booked by different calls, and the closing bill is
 * printed only once the booking has succeeded. Each early way out answers 'kept', before anything
 * is booked or when the booking fails.
 */
import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { Adisyon } from '../checks/adisyon';
import { isActive } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { getItemKeyCandidates } from '../checks/line-flags';
import { getPartialPayableUnitItems, getPartialSourceKeyFromSelectionKey } from '../checks/payable-units';
import { BillPrinting } from './bills/bill-printing.service';
import { BookingExtras, DeskPayments } from './desk-payments.service';
import { Payment, PaymentOutcome, isLastPayment } from './payment';
import type { PaymentRoad } from './payment-roads';
import { withPlatformPart } from './platform-part';
import { Sale } from './sale-guard.service';
import { SalePreparation } from './sale-preparation.service';

/** Cash, and whatever else needs no device of ours: the person has the money, and the server books it. */
@Injectable({ providedIn: 'root' })
export class DirectPayment implements PaymentRoad {
  private readonly preparation = inject(SalePreparation);
  private readonly payments = inject(DeskPayments);
  private readonly bills = inject(BillPrinting);
  private readonly toasts = inject(OrderToasts);

  takes(): boolean {
    return true;
  }

  async pay(payment: Payment, sale: Sale, desk: Desk): Promise<PaymentOutcome> {
    // Not awaited here: the preparation gets the pending result, and the closing bill awaits it
    // later.
    const before = this.bills.paymentsBefore(desk);
    const now = await this.preparation.prepare(desk, payment, { questions: before });
    if (!now) return 'kept';
    const { part } = payment;
    const pays = withPlatformPart(now, payment.pays);
    // Compared by identity: another object means that a platform part came in, which cannot go
    // with a partial payment.
    if (part && pays !== payment.pays) {
      this.toasts.error('ORDERS_V2.ONLINE_CLOSE.NO_PARTIAL');
      return 'kept';
    }
    const isLast = isLastPayment(payment, now);
    const bill = isLast ? this.bills.prepareClosingBill(now, await before) : null;
    // A part that settles the rest is booked like the whole desk, unless it has a discount, which
    // only the partial call is given.
    const isBooked =
      !part || (isLast && !part.discount)
        ? await this.payments.payDesk(sale, now, pays, kampoExtras(payment))
        : await this.payments.payPartial(sale, now, pays, lineKeys(now.adisyon, part.selectionKeys), part);
    if (!isBooked) return 'kept';
    // Not awaited, so the outcome does not wait for the printer.
    void this.bills.print(bill);
    return isLast ? 'paid' : 'part';
  }
}

/** The server books a balance once, however often it is told. */
const kampoExtras = ({ balance }: Payment): BookingExtras =>
  balance ? { kampo_kisi: balance.kisi, idempotency_key: balance.kisi.request_id } : {};

/** One for each chosen unit; each line once when the whole check is chosen, with those that cost nothing. */
function lineKeys(check: Adisyon, selectionKeys: readonly string[]): string[] {
  const keys = selectionKeys.map(getPartialSourceKeyFromSelectionKey);
  // With three payable units, two chosen keys go out as they are; three give way to one key for
  // each active line.
  if (keys.length < getPartialPayableUnitItems(check).length) return keys;
  return check.items.filter(isActive).map((item) => getItemKeyCandidates(item)[0]);
}
