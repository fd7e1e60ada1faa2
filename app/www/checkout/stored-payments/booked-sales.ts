/*
 * Takes a booked sale through its follow-up: the money taken is compared with what was owed, the
 * campus service hears of it, and then the ways part. A debt ends there with a word to the
 * customer book, while a table's sale goes on to the unpaid notices, the event log and the guests.
 * Nothing is remembered between calls, so a second call for the same sale goes through every step
 * again.
 */
import { Injectable, inject } from '@angular/core';
import { EventsApiService } from '../../core/events/events-api.service';
import { CustomerGelirs } from '../../customer-book/customer-gelirs';
import { GuestsMeanwhile } from '../books/guests-meanwhile';
import { ROUNDING } from '../books/owed-at-end';
import { UnpaidNotices } from '../books/unpaid-notices';
import { KampoService } from '../campus/kampo.service';
import { sumOf } from '../payment';
import { StoredPayment, isOfDebt } from './stored-payment';
import { PaymentNotices } from './payment-notices';

/** What follows once a device's sale stands in the books. */
@Injectable({ providedIn: 'root' })
export class BookedSales {
  private readonly notices = inject(PaymentNotices);
  private readonly kampo = inject(KampoService);
  private readonly gelirs = inject(CustomerGelirs);
  private readonly events = inject(EventsApiService);
  private readonly guests = inject(GuestsMeanwhile);
  private readonly unpaid = inject(UnpaidNotices);

  conclude(sale: StoredPayment): void {
    const { deskId, deskName, orderNo, partial, confirmPayload, payAmount, staff: user } = sale;
    // With neither owed nor confirmPayload, a payAmount of 100 is compared with itself, and no
    // notice comes.
    const { owed = payAmount } = sale;
    const taken = confirmPayload ? sumOf(confirmPayload.pays) : payAmount;
    const differs = Math.abs(taken - owed) > ROUNDING;
    if (differs) this.notices.sayDiffers(sale, taken, owed);
    this.kampo.booked(sale.kampo_kisi);
    if (isOfDebt(sale)) return this.gelirs.wasCollected(deskId);
    this.unpaid.paid(sale, partial ? sale.lines : []);
    this.events.track(partial ? 'desk.pay_some' : 'desk.pay_all', {
      deskId,
      ...this.events.resolveAdisyonNumbers({ adisyon: sale.adisyon }),
      user,
      data: {
        pays: confirmPayload?.pays,
        desk_id: deskId,
        desk_name: deskName,
        order_no: orderNo,
        ...(partial && { selectedPartialPaymentItemKeys: sale.lines }),
      },
    });
    // The last argument is true exactly when sayDiffers was called above.
    this.tellOfGuests(sale, taken, differs);
  }

  /** A part leaves the table open, with all that was ordered since. */
  private tellOfGuests(sale: StoredPayment, sum: number, isSumKnown: boolean): void {
    const { mostByPhone = Infinity, createdAt: startedAt, partial: isPart, isRestOpen } = sale;
    // Not awaited, so conclude returns without its outcome; the named values come after the spread
    // and win over the sale's own.
    void this.guests.tellOf({ ...sale, sum, mostByPhone, startedAt }, { isPart, isSumKnown, isRestOpen });
  }
}
