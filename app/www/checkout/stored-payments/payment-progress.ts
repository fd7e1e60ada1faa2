import { Injectable, Injector, inject } from '@angular/core';
import { BookedShares } from '../payment-modal/booked-shares';
import type { HandedOver } from './handed-over';
import type { StoredPayment, StoredPaymentRequests } from './stored-payment';
import { PaymentEnd, PaymentEvent, PaymentState, after } from './payment-state';
import { paymentShelf } from './payment-shelf';
import { PENDING_KINDS } from './pending-kinds';

/** The payments that this window looks after, and what happens to them. */
@Injectable({ providedIn: 'root' })
export class PaymentProgress {
  private readonly injector = inject(Injector);
  private readonly shelf = paymentShelf();
  private readonly shares = inject(BookedShares);

  /** Whom to ask about a payment. */
  requests({ kind }: Pick<StoredPayment, 'kind'>): StoredPaymentRequests {
    return this.injector.get(PENDING_KINDS[kind]);
  }

  /** Writes down to what a payment comes; undefined when it has ended before, or another window has it. */
  happened(orderNo: string, event: PaymentEvent): PaymentState | PaymentEnd | undefined {
    const sale = this.shelf.find(orderNo);
    if (!sale) return undefined;
    const next = after(sale.state, event, this.requests(sale));
    if (isInBooks(next)) this.shares.end(sale.shares);
    if (typeof next !== 'string' && next !== sale.state) this.shelf.change(orderNo, { state: next });
    return next;
  }
}

/** Whatever people still have to do about the table. */
const isInBooks = (next: PaymentState | PaymentEnd): boolean =>
  typeof next === 'string' ? next === 'booked' : !!next.why && BOOKED.includes(next.why);

const BOOKED: readonly HandedOver[] = ['TAKEN_NOT_CLOSED', 'PAID_FOR_OTHERS', 'PAID_BEFORE_MOVE'];
