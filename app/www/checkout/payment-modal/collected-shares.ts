import { Injectable, effect, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { DutyHeir } from '../../core/duties/duties';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { Retries } from '../../core/requests/retries';
import { ToastOptions } from '../../core/toasts/toasts';
import { ConfirmService } from '../../shell/window/confirm.service';
import { paidDesk } from '../books/booking-witness';
import { CheckWhereabouts, Whereabouts } from '../books/check-whereabouts';
import { StoredPayment, isOverSale } from '../stored-payments/stored-payment';
import { paymentShelf } from '../stored-payments/payment-shelf';
import { isTaken } from '../stored-payments/payment-state';
import { SaleGuard } from '../sale/sale-guard';
import { Collected, sharesShelf } from './booked-shares';
import { givenByHand, idsOf } from './shares';

const LOOK_EVERY_MS = 5_000;

/**
 * Money that guests have given one after the other, and that comes to the books once all have paid. Until then it stands on
 * the device: whoever opens the table next goes on with it. It ends with the booking, or with whoever leaves it.
 */
@Injectable({ providedIn: 'root' })
export class CollectedShares implements DutyHeir {
  private readonly shelf = sharesShelf();
  private readonly payments = paymentShelf();
  private readonly whereabouts = inject(CheckWhereabouts);
  private readonly guard = inject(SaleGuard);
  private readonly retries = inject(Retries);
  private readonly question = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** The table whose payment window is open here. */
  private open = '';
  /** What was begun last to look after the money of a table. */
  private readonly turns = new Map<string, symbol>();

  constructor() {
    let before: readonly Collected[] = [];
    effect(() => {
      const own = this.shelf.own();
      // Also where another window goes on with them.
      for (const { id } of before) if (!own.some((one) => one.id === id)) this.toasts.dismiss(toastOf(id));
      before = own;
    });
  }

  keep(desk: Desk, now: Pick<Collected, 'check' | 'shares' | 'what' | 'people'>): void {
    const { _id: id, name: deskName } = desk;
    const { isTemp } = paidDesk(desk);
    const before = this.of(desk)?.id;
    if (before && before !== id) {
      this.shelf.take(before);
      this.end(before);
    }
    const earlier = this.shelf.take(id);
    if (earlier?.check && now.check && !sameCheck(earlier.check, now.check)) this.setAside(earlier);
    if (now.shares.some(({ isLocked }) => !isLocked)) this.shelf.keep({ id, deskName, isTemp, ...now });
    else this.end(id);
  }

  /** Its guests have left the table, and the next ones give money there. */
  private setAside(earlier: Collected): void {
    const id = `${earlier.id}-${earlier.check?.number}`;
    this.shelf.keep({ ...earlier, id, deskId: earlier.id });
    void this.tell(id);
  }

  /** Of this check, in whichever window of this browser, and wherever its guests sat then. */
  of(desk: Desk | null): Collected | undefined {
    return desk ? this.shelf.everywhere().find(({ check }) => isOf(desk, check)) : undefined;
  }

  /** Nobody goes on with them, here or on the way to the books. */
  isWaiting(desk: Desk | null): boolean {
    const collected = this.of(desk);
    return !!collected && !this.isBeingPaid(collected);
  }

  windowOpened(deskId: string): void {
    this.open = deskId;
    this.toasts.dismiss(toastOf(deskId));
  }

  isOpenFor(deskId: string): boolean {
    return this.open === deskId;
  }

  /** Whoever has closed it himself has ended this, too. */
  windowClosed(deskId: string): void {
    this.open = '';
    void this.tell(deskId);
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) void this.tell(id);
  }

  end(deskId: string): void {
    this.shelf.end(deskId);
  }

  /** Asks whoever leaves the payment window. A yes gives the money back. */
  async mayLeave(deskId: string): Promise<boolean> {
    const collected = this.shelf.find(deskId);
    // What is on its way to the books ends there, or is still here afterwards.
    if (!collected || this.isBeingPaid(collected)) return true;
    const charged = this.chargedFor(deskId);
    const given = givenByHand(collected.shares, charged);
    if ((given || charged) && !(await this.isSure(given, charged))) return false;
    this.end(deskId);
    return true;
  }

  private isSure(given: number, charged: number): Promise<boolean> {
    const say = (key: string, amount: number) =>
      this.translations.text(`ORDERS_V2.PAYMENT_MODAL.${key}`, { amount: this.currency.format(amount) });
    return this.question.ask({
      title: given ? say('LEAVE_TITLE', given) : say('LEAVE_CHARGED_TITLE', charged),
      text: [given && say('LEAVE_TEXT', given), charged && say('LEAVE_CHARGED_TEXT', charged)]
        .filter(Boolean)
        .join(' '),
      confirm: this.translations.text('ORDERS_V2.ALERTS.LEAVE'),
      cancel: this.translations.text('ORDERS_V2.ALERTS.STAY'),
      danger: true,
    });
  }

  /** The window had to close, or its page is gone: nobody else knows of the money. Ends once people have to deal with it. */
  private async tell(id: string): Promise<void> {
    const turn = Symbol(id);
    this.turns.set(id, turn);
    const find = () => (this.turns.get(id) === turn && this.open !== id ? this.shelf.find(id) : undefined);
    let at = '';
    for (let collected = find(); collected; collected = find()) {
      const { check } = collected;
      const now = this.isBeingPaid(collected)
        ? null
        : check && (await this.find({ ...collected, check }, find));
      // Also while the server was asked somebody may have begun to pay.
      if (this.isBeingPaid(collected)) {
        this.toasts.dismiss(toastOf(id));
        at = '';
        await this.retries.pause(LOOK_EVERY_MS);
      } else if (!givenByHand(collected.shares, this.chargedFor(id))) return this.end(id);
      // It had no number yet by which anybody could find it again.
      else if (!check) return this.say(collected, 'COLLECTED', {}, this.dealtWith(id));
      else if (now && find()) {
        if (now.is !== 'open') return this.sayOver(collected, now);
        // Whoever has closed the message knows.
        if (at !== now.desk._id) this.say(collected, 'COLLECTED', { desk: now.desk.name });
        at = now.desk._id;
        await this.whereabouts.untilChanged(now.desk, () => !!find() && !this.isBeingPaid(collected!));
      }
    }
  }

  private find(
    { id, deskId = id, isTemp = true, check }: Collected & { check: CheckIdentity },
    isWanted: () => unknown,
  ): Promise<Whereabouts | null> {
    return this.whereabouts.find({ deskId, isTemp, check }, () => !!isWanted());
  }

  /** Nobody finds it at the table any more. */
  private sayOver(collected: Collected, now: Exclude<Whereabouts, { is: 'open' }>): void {
    const action = this.dealtWith(collected.id);
    if (now.is === 'joined') this.say(collected, 'COLLECTED_JOINED', { desk: now.desk.name }, action);
    else if (now.by) this.say(collected, 'COLLECTED_CLOSED_BY', { name: now.by }, action);
    else this.say(collected, 'COLLECTED_CLOSED', {}, action);
  }

  private dealtWith(id: string) {
    return { label: this.translations.text('COMMON.OK'), onClick: () => this.end(id) };
  }

  private say(
    { id, deskName: desk, shares }: Collected,
    key: string,
    words: Record<string, string>,
    action?: ToastOptions['action'],
  ): void {
    const amount = this.currency.format(givenByHand(shares, this.chargedFor(id)));
    const options = { id: toastOf(id), duration: Infinity, closeButton: !action, action };
    this.toasts.always.warning(`PAY_TOAST.${key}`, { desk, amount, ...words }, options);
  }

  /** What stands on a receipt that waits for the rest. */
  private chargedFor(id: string): number {
    return this.paymentOf(id)?.charged ?? 0;
  }

  /**
   * A payment with it, or the money of another one of the check, is on its way: the books may have it in a moment. A terminal
   * that still asks for other money may never get any.
   */
  private isBeingPaid({ id, check, shares }: Collected): boolean {
    const isIn = (sale: StoredPayment) => idsOf(shares).some((share) => sale.shares?.includes(share));
    const isOfCheck = (sale: StoredPayment) =>
      !isOverSale(sale) && (check ? sameCheck(sale.check, check) : sale.deskId === id);
    const isUnderWay = (sale: StoredPayment) =>
      !sale.charged && (isIn(sale) || (isOfCheck(sale) && isTaken(sale.state)));
    const isAtWork = !!this.guard.phaseOf(id) && !this.guard.isAtDevice(id);
    return isAtWork || this.payments.everywhere().some(isUnderWay);
  }

  /** Of these guests, in whichever window of this browser. */
  private paymentOf(id: string): StoredPayment | undefined {
    return this.payments.everywhere().find((sale) => sale.deskId === id && !isOverSale(sale));
  }
}

const isOf = (desk: Desk, check: CheckIdentity | null): boolean =>
  !!check && sameCheck(checkIdentity(desk), check);

const toastOf = (deskId: string): string => `collected-${deskId}`;
