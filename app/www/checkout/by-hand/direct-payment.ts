/*
 * Books a payment that no device has to confirm. The order is prepared first, and the desk that
 * comes back, not the one passed in, is then judged, booked and printed. From there the payment
 * either takes a part off the check or closes it. 'kept' covers each way out before the booking as
 * well as a booking that failed.
 */
import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { BillPrinting } from '../bills/bill-printing';
import { BookingExtras, DeskPayments } from '../books/desk-payments';
import { Payment, PaymentOutcome, isLastPayment, partialDiscount } from '../payment';
import type { PaymentRoad } from '../payment-roads';
import { withPlatformPart } from '../books/platform-part';
import { SalePermit } from '../sale/sale-guard';
import { SalePreparation } from '../sale/sale-preparation';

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

  async pay(payment: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome> {
    // Started before the preparation and handed to it as `questions`; only a closing bill awaits
    // the answer here, so a part payment does not.
    const before = this.bills.paymentsBefore(desk);
    const now = await this.preparation.prepare(desk, payment, { questions: before });
    if (!now) return 'kept';
    const pays = withPlatformPart(now, payment.pays);
    // Compared by identity: another object means that something was added to what was chosen, and
    // a check like that is not paid in parts.
    if (payment.part && pays !== payment.pays) {
      this.toasts.error('ORDERS_V2.ONLINE_CLOSE.NO_PARTIAL');
      return 'kept';
    }
    // A part that settles the check is treated as a close from here on: payDesk, a closing bill
    // and 'paid'.
    const part = isLastPayment(payment, now) ? null : payment.part;
    const bill = part ? null : this.bills.prepareClosingBill(now, await before);
    const isBooked = part
      ? await this.payments.payPartial(
          permit,
          now,
          pays,
          part.selectionKeys.map(getPartialSourceKeyFromSelectionKey),
          { remaining: part.remaining, discount: partialDiscount(payment, now, permit.staff) },
        )
      : await this.payments.payDesk(permit, now, pays, { shares: payment.shares, ...kampoExtras(payment) });
    // Stands before the return for a failed booking, so that printPaid hears of both results; for
    // a part the bill is null.
    this.bills.printPaid(bill, permit, isBooked);
    if (!isBooked) return 'kept';
    return part ? 'part' : 'paid';
  }
}

/** The server books a balance once, however often it is told. */
const kampoExtras = ({ balance }: Payment): BookingExtras =>
  balance ? { kampo_kisi: balance.kisi, idempotency_key: balance.kisi.request_id } : {};
