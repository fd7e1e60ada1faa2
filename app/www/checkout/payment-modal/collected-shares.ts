import { Injectable, effect, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty } from '../../core/duties/duty-shelf';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, listOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { ConfirmService } from '../../shell/window/confirm.service';
import { BookingWitnesses } from '../books/booking-witness';
import { StoredPayment, isOverSale } from '../stored-payments/stored-payment';
import { paymentShelf } from '../stored-payments/payment-shelf';
import { SaleGuard } from '../sale/sale-guard';
import { What } from './primary-button';
import { Share, givenByHand, paysOf } from './shares';

const LOOK_EVERY_MS = 5_000;

/** What guests have given in the payment window, up to now. Its id is the table's, as long as nobody else gives any there. */
interface Collected extends Duty {
  /** Set once the id is another one. */
  deskId?: string;
  deskName: string;
  /** Null before the first order has given the check its number. */
  check: CheckIdentity | null;
  shares: readonly Share[];
  what: What;
  people: number;
}

/**
 * Money that guests have given one after the other, and that comes to the books once all have paid. Until then it stands on
 * the device: whoever opens the table next goes on with it. It ends with the booking, or with whoever leaves it.
 */
@Injectable({ providedIn: 'root' })
export class CollectedShares implements DutyHeir {
  private readonly shelf = inject(Duties).of<Collected>('shares', readCollected);
  private readonly payments = paymentShelf();
  private readonly witnesses = inject(BookingWitnesses);
  private readonly guard = inject(SaleGuard);
  private readonly retries = inject(Retries);
  private readonly question = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** The table whose payment window is open here. */
  private open = '';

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
    const before = this.of(desk)?.id;
    if (before && before !== id) {
      this.shelf.take(before);
      this.end(before);
    }
    const earlier = this.shelf.take(id);
    if (earlier?.check && now.check && !sameCheck(earlier.check, now.check)) this.setAside(earlier);
    if (now.shares.some(({ isLocked }) => !isLocked)) this.shelf.keep({ id, deskName, ...now });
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
    return !!desk && !!this.of(desk) && !this.isBeingPaid(desk._id);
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
    // What is on its way to the books is looked after there.
    if (!collected || this.guard.phaseOf(deskId)) return true;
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

  /** The window had to close, or its page is gone: nobody else knows of the money. */
  private async tell(id: string): Promise<void> {
    const find = () => (this.open === id ? undefined : this.shelf.find(id));
    // The books may have it in a moment.
    while (find() && this.isBeingPaid(id)) await this.retries.pause(LOOK_EVERY_MS);
    const collected = find();
    if (!collected) return;
    const { check, shares, deskId = id } = collected;
    if (!givenByHand(shares, this.chargedFor(id))) return this.end(id);
    this.say(collected);
    const witness = this.witnesses.ofWhole({ deskId, isTemp: true, check }, { pays: paysOf(shares) });
    await this.retries.untilDone(
      async () => {
        if ((check && !(await witness.look())) || !find()) return;
        const deskName = witness.movedTo();
        if (deskName) this.say({ ...collected, deskName });
        else if (check && witness.endedBy() === null) this.end(id);
        // Nobody finds it at the table any more.
        else this.say(collected, () => this.end(id));
      },
      () => !!find(),
    );
  }

  private say({ id, deskName: desk, shares }: Collected, dealtWith?: () => void): void {
    const amount = this.currency.format(givenByHand(shares, this.chargedFor(id)));
    const label = this.translations.text('COMMON.OK');
    const action = dealtWith && { label, onClick: dealtWith };
    const options = { id: toastOf(id), duration: Infinity, closeButton: !action, action };
    this.toasts.always.warning('PAY_TOAST.COLLECTED', { desk, amount }, options);
  }

  /** What stands on a receipt that waits for the rest. */
  private chargedFor(id: string): number {
    return this.paymentOf(id)?.charged ?? 0;
  }

  private isBeingPaid(id: string): boolean {
    const payment = this.paymentOf(id);
    return (!!payment && !payment.charged) || !!this.guard.phaseOf(id);
  }

  /** Of these guests, in whichever window of this browser. */
  private paymentOf(id: string): StoredPayment | undefined {
    return this.payments.everywhere().find((sale) => sale.deskId === id && !isOverSale(sale));
  }
}

const isOf = (desk: Desk, check: CheckIdentity | null): boolean =>
  !!check && sameCheck(checkIdentity(desk), check);

const toastOf = (deskId: string): string => `collected-${deskId}`;

const readCollected = (stored: ServerRecord): Collected | null =>
  listOf(stored['shares']).length ? (stored as unknown as Collected) : null;
