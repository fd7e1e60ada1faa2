import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { checkTotals } from '../../checks/check-totals';
import { Desk, byWhom } from '../../checks/desk';
import {
  getPartialPayableUnitItems,
  getPartialSourceKeyFromSelectionKey,
  selectedUnitsTotal,
} from '../../checks/payable-units';
import { PaymentsRecord } from '../../checks/payments-record';
import { OrderSending } from '../../sending/order-sending';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { DeskPayments } from '../books/desk-payments';
import { UnpaidNotices } from '../books/unpaid-notices';
import { OrdersAfterDiscount } from './orders-after-discount';
import { Payment, PaymentPart } from '../payment';
import { SaleGuard } from './sale-guard';

/** Nobody stands at the till for longer because of what was paid before. */
const PAYMENTS_WAIT_MS = 4_000;

/** What has to be settled before anybody takes money. */
@Injectable({ providedIn: 'root' })
export class SalePreparation {
  private readonly sending = inject(OrderSending);
  private readonly tables = inject(TableService);
  private readonly guard = inject(SaleGuard);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly payments = inject(DeskPayments);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly locks = inject(DeskLockService);
  private readonly laterOrders = inject(OrdersAfterDiscount);
  private readonly toasts = inject(OrderToasts);

  /**
   * Sends what is new on the desk, and reads it right before the money. Gives the desk as it is now, or null when no money
   * may be taken: then the person has been told why. With `untilPaid` the kitchen starts once the money is there. What else
   * has to be asked goes into `questions`: a guest may pay by phone while the till waits for an answer.
   */
  async prepare(
    desk: Desk,
    payment: Payment,
    { untilPaid = false, questions }: { untilPaid?: boolean; questions?: Promise<unknown> } = {},
  ): Promise<Desk | null> {
    const isOpen = () => this.tables.getSelectedTable()?._id === desk._id;
    const wasOpen = isOpen();
    if (!(await this.sendOrder(desk, { untilPaid, lines: linesOf(payment) }))) return null;
    await questions;
    if (wasOpen && !isOpen()) {
      this.toasts.always.info('PAY_TOAST.LEFT_BEFORE', { desk: desk.name });
      return null;
    }
    if (!(await this.guard.isSumKnown(desk._id))) {
      this.unpaid.sayNotBegun(desk, linesOf(payment), 'PAY_TOAST.UNANSWERED');
      return null;
    }
    const now = await this.readAgain(desk, payment);
    if (now) this.unpaid.paymentBegins(now);
    return now;
  }

  /** No money is taken before the order is on the check. Whoever has it in hand reads that it was not recorded. */
  async sendOrder(
    desk: Desk,
    { untilPaid = false, lines }: { untilPaid?: boolean; lines?: readonly string[] } = {},
  ): Promise<boolean> {
    const outcome = await this.sending.send(desk, { untilPaid });
    if (outcome === 'sent') return true;
    if (this.sending.isOutOfReach(desk._id)) this.unpaid.sayNotBegun(desk, lines);
    else if (this.sending.isInDoubt(desk._id)) this.unpaid.sayNotBegun(desk, lines, 'PAY_TOAST.UNANSWERED');
    return false;
  }

  /**
   * The same for a payment device. A card that was charged is not so easily given its money back: whoever is paying the desk
   * by phone right now is asked about before.
   */
  async prepareForDevice(
    desk: Desk,
    payment: Payment,
    { untilPaid = true } = {},
  ): Promise<{ now: Desk; paidBefore: PaymentsRecord | null } | null> {
    const questions = this.paymentsOf(desk);
    let now = await this.prepare(desk, payment, { untilPaid, questions });
    const paidBefore = await questions;
    if (now && paidBefore?.online_pending) {
      const isSure = await this.payments.confirmOnlinePending(now, paidBefore.online_pending);
      now = isSure ? await this.readAgain(now, payment) : null;
    }
    return now && { now, paidBefore };
  }

  /** Nor does a campus take anything while somebody would rather wait for a guest's phone. */
  async mayTakeBesidePhones(desk: Desk): Promise<boolean> {
    const { online_pending: pending } = (await this.paymentsOf(desk)) ?? {};
    return !pending || this.payments.confirmOnlinePending(desk, pending);
  }

  private paymentsOf({ _id }: Desk): Promise<PaymentsRecord | null> {
    return this.deskChanges.getDeskPayments(_id, PAYMENTS_WAIT_MS).catch(() => null);
  }

  private async readAgain(desk: Desk, payment: Payment): Promise<Desk | null> {
    const { part, sum } = payment;
    const owedOn = part ? (now: Desk) => owedFor(now, part) : undefined;
    const now = await this.payments.readAgain(desk, owedOn, sum, linesOf(payment));
    // Whoever has the table open may be taking its money, and this till may not have heard of it.
    if (now && this.locks.isLost(now)) {
      this.toasts.always.error('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(now));
      return null;
    }
    if (!now || !this.laterOrders.isDue(now)) return now;
    return (await this.laterOrders.mayGoOn(now)) ? this.readAgain(now, payment) : null;
  }
}

/** Those that are paid alone. */
const linesOf = ({ part }: Payment): string[] | undefined =>
  part?.selectionKeys.map(getPartialSourceKeyFromSelectionKey);

/**
 * Null when a chosen unit was paid or taken off meanwhile, and when the others were: the discount of the last ones goes onto
 * the check.
 */
function owedFor({ adisyon }: Desk, { selectionKeys, discount }: PaymentPart): number | null {
  const units = getPartialPayableUnitItems(adisyon);
  if (discount && selectionKeys.length >= units.length) return null;
  return selectedUnitsTotal(units, selectionKeys, checkTotals(adisyon).remainingTotal, discount);
}
