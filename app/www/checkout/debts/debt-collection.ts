import { Injectable, computed, effect, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk, readDesk } from '../../checks/desk';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { formatAppDate } from '../../core/formats/app-date';
import { isSet } from '../../core/records/server-record';
import { ApiErrorTranslatorService } from '../../core/requests/api-error-translator.service';
import { Refusal } from '../../core/requests/server-calls';
import { PavoTerminal, isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ToastOptions } from '../../core/toasts/toasts';
import { Customer, customerName } from '../../customer-book/customer';
import { CustomerGelir } from '../../customer-book/customer-gelir';
import { CustomerGelirs } from '../../customer-book/customer-gelirs';
import { CashDrawerService } from '../../devices/drawer/cash-drawer.service';
import { UnsettledSales } from '../stored-payments/unsettled-sales';
import { PavoLinkSale } from '../pavo/pavo-link-sale';
import { PavoLocalSale } from '../pavo/pavo-local-sale';
import { PavoTerminalPicker } from '../pavo/pavo-terminal-picker';
import { PaysMap, sumOf } from '../payment';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { MoneyInDoubt } from '../sale/money-in-doubt';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { paymentsOf } from './debt-payments';

/**
 * Takes the money for what a customer owes from before. A debt is paid as a table is: once, whatever gets lost on the way,
 * and also when nobody looks at it any more.
 */
@Injectable({ providedIn: 'root' })
export class DebtCollection {
  private readonly guard = inject(SaleGuard);
  private readonly gelirs = inject(CustomerGelirs);
  private readonly unsettled = inject(UnsettledSales);
  private readonly inDoubt = inject(MoneyInDoubt);
  private readonly picker = inject(PavoTerminalPicker);
  private readonly local = inject(PavoLocalSale);
  private readonly link = inject(PavoLinkSale);
  private readonly payMethods = inject(PaymentMethodsService);
  private readonly drawer = inject(CashDrawerService);
  private readonly settings = inject(RestSettingsService);
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly toasts = inject(OrderToasts);

  /** With what a debt can be paid. Where there are terminals, it may be one of them that takes the money. */
  readonly methods = computed(() =>
    PAYMENT_METHODS.filter(
      (method) =>
        this.payMethods.isEnabled(method) &&
        this.payMethods.isOffered(method) &&
        (!this.settings.isPavoEnabled() || method.pavo === 'takes'),
    ),
  );

  constructor() {
    // Collected here or at another till: nobody needs to take that money again.
    effect(() => {
      for (const id of this.gelirs.collected().keys()) this.toasts.dismiss(unpaidToast(id));
    });
  }

  /** Answers whether the debt is paid; after a no the person knows why. */
  async collect(customer: Customer, debt: CustomerGelir, pays: PaysMap): Promise<boolean> {
    const desk = asDesk(debt, customer);
    if (this.guard.phaseOf(debt._id) === 'unknown') this.inDoubt.say(desk);
    const isPaid = await this.guard.run(debt._id, async (permit) => {
      // A terminal may have taken the money before.
      const earlier = await this.unsettled.settle(permit, desk);
      if (earlier !== 'free') return earlier === 'booked';
      this.guard.enterPhase(permit, 'asking');
      const terminal = this.goesToTerminal(debt) ? await this.picker.open({ pays }) : undefined;
      if (terminal === null) return false;
      this.guard.enterPhase(permit, 'saving');
      const isOwed = await this.isOwed(customer, debt).catch(() => null);
      if (isOwed === null) return this.refuse('PAY_TOAST.NO_ANSWER');
      if (!isOwed) {
        this.sayPaidBefore(desk);
        return true;
      }
      return terminal
        ? this.onTerminal(terminal, customer, pays, permit, desk)
        : this.atTill(customer, debt, pays, permit, desk);
    });
    return isPaid ?? false;
  }

  /** Whoever has closed the check on a terminal has its receipt there. */
  private goesToTerminal(debt: CustomerGelir): boolean {
    const { isPavoEnabled, shouldRouteCariPaymentToPavo } = this.settings;
    return isPavoEnabled() && shouldRouteCariPaymentToPavo() && isSet(debt['pavo_payment']);
  }

  private async onTerminal(
    terminal: PavoTerminal,
    { _id: accountId }: Customer,
    pays: PaysMap,
    permit: SalePermit,
    desk: Desk,
  ): Promise<boolean> {
    const sum = sumOf(pays);
    const payment = { from: 'debt', pays, sum, part: null, accountId } as const;
    const road = isLocalPavoTerminal(terminal) ? this.local : this.link;
    return (await road.pay(payment, permit, desk, { terminal, invoice: null })) === 'paid';
  }

  /** The person has the money, and the server writes it down. */
  private async atTill(
    customer: Customer,
    debt: CustomerGelir,
    pays: PaysMap,
    permit: SalePermit,
    desk: Desk,
  ): Promise<boolean> {
    this.guard.enterPhase(permit, 'booking');
    const write = this.gelirs.payGelir(debt._id, paymentsOf(pays), permit.staff);
    let wasRefused = false;
    write.catch((error: unknown) => (wasRefused = error instanceof Refusal));
    const look = async () => !(await this.isOwed(customer, debt));
    const id = unpaidToast(debt._id);
    const takeBack = () => this.toasts.dismiss(id);
    const { end, isLate } = await this.inDoubt.follow(permit, { desk, write, look, takeBack });
    // Whoever took the money may have left this window by then.
    const lasting = isLate ? { id, duration: Infinity } : {};
    if (end.is === 'dropped') return false;
    if (end.is === 'refused')
      return this.refuse(
        this.errors.toMessage(end.refusal, end.refusal.message || 'TABLE.PAY_ERROR'),
        {},
        { ...lasting, description: desk.name },
      );
    if (end.is === 'missing') return this.refuse('PAY_TOAST.NOT_ARRIVED', { desk: desk.name }, lasting);
    // The browser may have sent it twice, or another till was faster.
    if (wasRefused) {
      this.sayPaidBefore(desk);
      return true;
    }
    this.drawer.openIfCash(pays);
    this.toasts.always.success('CUSTOMERS.CUSTOMER_SERVICE.PAYMENT_COMPLETED');
    return true;
  }

  private isOwed({ _id }: Customer, debt: CustomerGelir): Promise<boolean> {
    return this.gelirs.isOwed(_id, debt._id, debt.closed_at);
  }

  /** Perhaps by this very till, before its page was loaded anew: nobody is told whose money it was. */
  private sayPaidBefore({ _id, name: debt }: Desk): void {
    const paidAt = new Date(this.gelirs.collected().get(_id) ?? '');
    const isToday = paidAt.toDateString() === new Date().toDateString();
    const time = formatAppDate(paidAt, isToday ? 'time' : 'datetime');
    this.toasts.always.info('CUSTOMER_DETAIL.CARI_PAY_MODAL.PAID_BEFORE', { debt, time });
  }

  private refuse(text: string, params?: Record<string, string>, options?: ToastOptions): false {
    this.toasts.always.error(text, params, options);
    return false;
  }
}

/** Names what people were told of a payment that is not in the books. */
const unpaidToast = (debtId: string): string => `unpaid-${debtId}`;

/** A closed check has no table any more. To whoever takes money it looks like one at which only the debt stands. */
function asDesk({ _id, number, closed_at, total_price: price }: CustomerGelir, customer: Customer): Desk {
  const name = [customerName(customer), number && `#${number}`].filter(Boolean).join(' ');
  const items = [{ _id, unique_id: _id, name, price, count: 1 }];
  return readDesk({ _id, name, adisyon: { number: number || _id, closed_at, items } })!;
}
