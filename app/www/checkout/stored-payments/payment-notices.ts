import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TextParams, Translations } from '../../core/languages/translations';
import { ConfirmService } from '../../shell/window/confirm.service';
import { reasonOf } from './handed-over';
import { isTaken } from './payment-state';
import { StoredPayment } from './stored-payment';

const inDialog = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;
const text = (key: string): string => `ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`;

/**
 * What people are told about sales that go on without them. Each sale has one message, which stays until something better is
 * known: whoever stood at the till may be at another table by then.
 */
@Injectable({ providedIn: 'root' })
export class PaymentNotices {
  private readonly toasts = inject(OrderToasts);
  private readonly confirm = inject(ConfirmService);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** What was said last of each open sale: a road knows better words than these. */
  private readonly said = new Map<string, string>();

  /** Where the sale stands now; `act` is what the button does when somebody has to deal with it. */
  say(sale: StoredPayment, inDoubt: string | undefined, act: () => void): void {
    if (sale.state.money === 'told') this.handOver(sale, act);
    else this.sayOpen(sale, inDoubt);
  }

  /** Nobody knows yet what became of the money, or of its booking. */
  sayOpen(sale: StoredPayment, inDoubt = text('IN_DOUBT')): void {
    const { orderNo, state } = sale;
    const now = isTaken(state) ? 'taken' : state.check === 'over' ? 'over' : 'asked';
    // Its guests may have changed tables since.
    const about = now + sale.deskId;
    if (this.said.get(orderNo) === about) return;
    this.said.set(orderNo, about);
    const words = { asked: inDoubt, over: text('STILL_ASKED'), taken: text('TAKEN_WAITING') };
    this.toasts.always.warning(words[now], this.wordsOf(sale), lastingOf(sale));
  }

  /** The same, by a road that has found out more. */
  sayMore(sale: StoredPayment, text: string, words: TextParams): void {
    this.said.set(sale.orderNo, 'asked' + sale.deskId);
    this.toasts.always.warning(text, words, lastingOf(sale));
  }

  /** Whoever was told to wait need not wait any longer. */
  sayNotTaken(sale: StoredPayment): void {
    if (!this.said.has(sale.orderNo)) return;
    this.forget(sale);
    const key = sale.state.check === 'over' ? 'NOT_TAKEN_OVER' : 'NOT_TAKEN';
    this.toasts.always.info(text(key), this.wordsOf(sale), { duration: 8_000 });
  }

  sayRecorded(sale: StoredPayment): void {
    this.forget(sale);
    this.toasts.always.success(text('SAVED_AND_CLOSED'), this.wordsOf(sale), { duration: 8_000 });
  }

  /**
   * The device has not taken what there was to pay: a guest had less on the card, or another till has given a discount or
   * taken money meanwhile.
   */
  sayDiffers({ deskName }: StoredPayment, taken: number, owed: number): void {
    const sums = { receipt: this.currency.format(taken), booked: this.currency.format(owed) };
    const options = { duration: Infinity, closeButton: true };
    this.toasts.always.warning('PAY_TOAST.TERMINAL_DIFFERS', { desk: deskName || '-', ...sums }, options);
  }

  private handOver(sale: StoredPayment, act: () => void): void {
    const { text, canBeRecorded } = reasonOf(sale);
    const label = this.translations.text(canBeRecorded ? 'COMMON.SAVE' : 'COMMON.OK');
    const options = { id: toastOf(sale.orderNo), duration: Infinity, action: { label, onClick: act } };
    this.toasts.always.warning(text, this.wordsOf(sale), options);
  }

  forget({ orderNo }: Pick<StoredPayment, 'orderNo'>): void {
    this.said.delete(orderNo);
    this.toasts.dismiss(toastOf(orderNo));
  }

  /** Before a new payment of the same table. A yes takes it, whatever became of this one. */
  shallGoOn({ deskName, payAmount }: StoredPayment, question?: string): Promise<boolean> {
    const words = { desk: deskName, amount: this.currency.format(payAmount) };
    const say = (key: string) => this.translations.text(key, words);
    return this.confirm.ask({
      title: say(question ?? inDialog('EARLIER_SALE_UNKNOWN')),
      text: question ? undefined : say(inDialog('EARLIER_SALE_LOOK')),
      confirm: say(inDialog('EARLIER_SALE_GO_ON')),
      cancel: say(inDialog('EARLIER_SALE_WAIT')),
      danger: true,
    });
  }

  private wordsOf({ deskName, payAmount }: StoredPayment): { label: string; amount: string } {
    const key = text(deskName ? 'LABEL_NAMED' : 'LABEL_UNKNOWN');
    return {
      label: this.translations.text(key, { name: deskName }),
      amount: this.currency.format(payAmount),
    };
  }
}

const toastOf = (orderNo: string): string => `stored-payment-${orderNo}`;
const lastingOf = ({ orderNo }: StoredPayment) => ({
  id: toastOf(orderNo),
  duration: Infinity,
  closeButton: true,
});
