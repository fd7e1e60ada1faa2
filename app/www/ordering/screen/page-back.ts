/*
 * Decides whether the open table may be left, and then leaves it. pageBack puts the question
 * through mayLeave and calls leave only after a yes; mayLeave can also be asked alone. It first
 * sorts out the cases that need no question or allow none, and hands the rest to settle, which
 * asks one thing after the other and stops at the first no. The pending answer is shared, so
 * callers that come while a question is open get the same promise.
 */
import { Injectable, computed, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { Checkout } from '../../checkout/checkout';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { CollectedShares } from '../../checkout/payment-modal/collected-shares';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { Translations } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { DeskLoyalty } from '../../discounts/loyalty/desk-loyalty';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { NextSale } from '../lines/next-sale';
import { BasketView } from '../panel/basket-view';
import { WaitingDishesComponent } from '../../sending/waiting-dishes.component';

/** The way out of the order screen without an order: what has to be asked first, and when nobody may go. */
@Injectable({ providedIn: 'root' })
export class PageBack {
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly locks = inject(DeskLockService);
  private readonly checkout = inject(Checkout);
  private readonly guard = inject(SaleGuard);
  private readonly pendingPayments = inject(PendingPayments);
  private readonly collected = inject(CollectedShares);
  private readonly sending = inject(OrderSending);
  private readonly tickets = inject(KitchenTickets);
  private readonly basket = inject(BasketService);
  private readonly view = inject(BasketView);
  private readonly nextSale = inject(NextSale);
  private readonly discount = inject(CheckDiscount);
  private readonly loyalty = inject(DeskLoyalty);
  private readonly toasts = inject(OrderToasts);
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(Dialogs);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);

  /** Those of a market's next customer would go, too. */
  private readonly unsent = computed(() => Math.ceil(this.view.readyToSendCount()) + this.nextSale.count());
  /** Something is unsent or under way at the open table. */
  readonly hasWork = computed(
    () => this.unsent() > 0 || this.checkout.isPaying() || this.sending.isSending(),
  );

  /** The questions that are being asked, so that a second tap asks none again. */
  private asked: Promise<boolean> | null = null;

  /**
   * The table is taken before the questions, so the one that is left is the one that was open at
   * the tap, whatever is selected when the answers are in. Without a table nothing happens.
   */
  async pageBack(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (desk && (await this.mayLeave())) await this.leave(desk);
  }

  /** Also asked when the browser's own buttons lead away. */
  mayLeave(): Promise<boolean> {
    const desk = this.tables.getSelectedTable();
    // These cases come before the payment and sending checks, so with no table, a leaving under
    // way or nobody signed in, even a running payment holds nobody here.
    const isOver = !desk || this.leaving.leaving() || !this.auth.currentPersonnel();
    if (isOver) return Promise.resolve(true);
    if (this.guard.phase() === 'device') {
      // It hides the button of which it speaks.
      this.toasts.info('ORDERS_V2.CREATE_PAGE_HC.PAYMENT_RESULT_WAITING', undefined, { duration: 3_000 });
      return Promise.resolve(false);
    }
    // Holds the key of the message, or false. When a payment and a sending run together, the
    // payment is the one that is told.
    const isBusy =
      (this.checkout.isPaying() && 'ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN') ||
      (this.sending.isSending() && 'ORDERS_V2.ALERTS.ORDER_BEING_SENT');
    if (isBusy) {
      this.toasts.info(isBusy);
      return Promise.resolve(false);
    }
    // Cleared on failure as well as on an answer, so the next attempt asks anew. The callback of
    // finally runs only after this assignment and can't be overwritten by it.
    this.asked ??= this.settle(desk).finally(() => (this.asked = null));
    return this.asked;
  }

  /** Lines that may have arrived are an order. */
  leave(desk: Desk): Promise<void> {
    return this.leaving.leave(desk, this.sending.isInDoubt(desk._id) ? 'ordered' : 'back');
  }

  /**
   * The order matters: money first, then unsent lines, then the discount, and last the waiting
   * dishes. A failure in an awaited step rejects the promise that all callers share.
   */
  private async settle(desk: Desk): Promise<boolean> {
    // Whoever is sent away has no choice, and reads of the money afterwards.
    if (this.collected.isOpenFor(desk._id) && !this.locks.isHeldElsewhere(desk)) {
      if (!(await this.collected.mayLeave(desk._id))) return false;
      // Closed only after the yes, and before the next questions open windows of their own.
      this.dialogs.closeAll();
    }
    // Read after the wait above, so the question names the present number. A part counts as a
    // whole: 1.5 ready lines and 2 of the next sale make 2 + 2 = 4.
    const unsent = this.unsent();
    if (unsent && !(await this.isSureToLeaveBehind(unsent))) return false;
    // An empty basket counts as abandoned too, since every() is true for no lines. One line that
    // is not new, or a sending in doubt, keeps the discount and the loyalty data.
    const isAbandoned =
      this.basket.basketItems().every((line) => line.new) && !this.sending.isInDoubt(desk._id);
    if (isAbandoned && !(await this.dropDiscount(desk))) return false;
    // Not waited for: the way out doesn't depend on its result.
    if (isAbandoned) void this.loyalty.forgetOnAbandon(desk);
    const count = this.tickets.waitingOn(desk);
    // What waits for a terminal's word is asked about when that is there.
    if (!count || this.pendingPayments.paymentOf(desk._id) !== 'none') return true;
    // Null means that no choice was made, and the person stays. True and false are both decisions:
    // each is passed on to the tickets and lets the person go.
    const shallStart = await this.dialogs.open(WaitingDishesComponent, { deskName: desk.name, count });
    if (shallStart !== null) this.tickets.decideOn(desk, shallStart);
    return shallStart !== null;
  }

  /**
   * False only when the person wants to keep the meal right. Without such a discount nothing is
   * asked, but discardOnAbandon still runs and is waited for.
   */
  private async dropDiscount(desk: Desk): Promise<boolean> {
    if (this.discount.hasKampoDiscount() && !(await this.isSureToLoseMealRight())) return false;
    await this.discount.discardOnAbandon(desk);
    return true;
  }

  private isSureToLeaveBehind(count: number): Promise<boolean> {
    return this.confirm.ask({
      title: this.translations.text('ORDERS_V2.ALERTS.UNSENT_LEAVE', { count }),
      confirm: this.translations.text('ORDERS_V2.ALERTS.LEAVE'),
      cancel: this.translations.text('ORDERS_V2.ALERTS.STAY'),
      danger: true,
    });
  }

  private isSureToLoseMealRight(): Promise<boolean> {
    return this.confirm.ask({
      title: this.translations.text('ORDERS_PAVO.KAMPO.TITLE'),
      text: this.translations.text('ORDERS_PAVO.KAMPO.LEAVE_CONFIRM_TEXT'),
      confirm: this.translations.text('COMMON.OK'),
      danger: true,
    });
  }
}
