/*
 * Runs a payment on a terminal of the local network, for a desk or for a debt, and reports how it
 * ended. `pay` prepares the data and probes the terminal, then repeats `attempt` while it returns
 * an order. Each attempt stores the sale, sends it through `waitForTerminal`, and lets `recover`
 * settle what the wait left open. A sale that was taken is booked, one that was not is removed,
 * and one without a clear word stays stored. The order number must therefore be the same in the
 * store and at the terminal.
 */
import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { roundMoney } from '../../core/formats/round-money';
import { textOf } from '../../core/records/server-record';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { PavoDebtCheck } from '../debts/pavo-debt-check';
import { StoredPayment, isOfDebt } from '../stored-payments/stored-payment';
import { PaymentNotices } from '../stored-payments/payment-notices';
import { DeviceToast, DeviceToasts } from '../stored-payments/device-toast';
import { orderNoOf } from '../stored-payments/new-stored-payment';
import { PendingPayments } from '../stored-payments/pending-payments';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { InvoiceInfo } from '../invoice/invoice-info';
import { Payment, PaymentOutcome, partialDiscount, sumOf } from '../payment';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { GMP_ERROR, GmpAnswer } from './gmp-answer';
import { PavoLocalCheck, addressOf } from './pavo-local-check';
import { recover } from './pavo-local-recovery';
import { WaitEnd, waitForTerminal } from './pavo-local-wait';
import { GmpSaleData, PavoService } from './pavo.service';

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

interface Order {
  orderNo: string;
  data: GmpSaleData;
  /**
   * Marks the second try. `nextOrder` returns null for it, so a payment makes two attempts at
   * most.
   */
  isRetry: boolean;
}

/** A road's next step: this outcome, or the sale once more. */
type Step = PaymentOutcome | Order;

/**
 * Takes a payment on a terminal of the shop's own network. Silence and errors are no outcome: the terminal is asked for
 * the same order number until it has said what became of it, and what it does not say stays written down.
 */
@Injectable({ providedIn: 'root' })
export class PavoLocalSale {
  private readonly pavo = inject(PavoService);
  private readonly check = inject(PavoLocalCheck);
  private readonly debtCheck = inject(PavoDebtCheck);
  private readonly pending = inject(PendingPayments);
  private readonly notices = inject(PaymentNotices);
  private readonly guard = inject(SaleGuard);
  private readonly invoices = inject(ArmedInvoice);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);

  /** `desk` is as it was read right before. The person has been told how it ended, and the server knows of the money. */
  async pay(
    payment: Payment,
    permit: SalePermit,
    desk: Desk,
    { terminal, invoice }: { terminal: PavoTerminal; invoice: InvoiceInfo | null },
  ): Promise<PaymentOutcome> {
    const data = await this.prepare(payment, desk, invoice);
    // The sum is passed on just to be shown while the terminal is being checked.
    if (!data || !(await this.isThere(terminal, desk, payment.sum))) return 'kept';
    let step: Step = { orderNo: orderNoOf(desk), data, isRetry: false };
    // Outcomes must not be objects, since `typeof` is what decides here between going round again
    // and returning.
    while (typeof step === 'object') step = await this.attempt(step, payment, permit, desk, terminal);
    return step;
  }

  private async prepare(
    payment: Payment,
    { _id }: Desk,
    invoice: InvoiceInfo | null,
  ): Promise<GmpSaleData | null> {
    const { pays, paysList, part, accountId } = payment;
    // `pay_amount` comes from `pays` also when the list is sent, and `selected_unique_ids` stays
    // empty when no part was chosen.
    const body = {
      desk_id: _id,
      pays: paysList ?? pays,
      pay_amount: roundMoney(sumOf(pays)),
      selected_unique_ids: part && part.selectionKeys.map(getPartialSourceKeyFromSelectionKey),
      cari_user_id: accountId || null,
      invoice,
    };
    try {
      return await this.checkFor(payment).prepare(body);
    } catch (error) {
      // The server's reason goes below the fixed title. An empty message becomes undefined, so
      // that no blank description is passed.
      const description = (error instanceof Refusal && error.message) || undefined;
      this.toasts.always.error(text('SALE_DATA_FAILED'), undefined, { description });
      return null;
    }
  }

  /** A terminal that is switched off has sold nothing, and nobody needs to wait for it. */
  private async isThere(terminal: PavoTerminal, desk: Desk, amount: number): Promise<boolean> {
    const device = textOf(terminal.sicil_name);
    const toast = this.deviceToasts.open({ deskName: desk.name, device, amount });
    // Most answer before anybody could read it.
    const timer = setTimeout(() => toast.show('checking', 'ORDERS_V2.INGENICO.DEVICE_CHECKING'), 500);
    // Both results are turned into a boolean, so a failed query does not throw and the timer and
    // toast below are still cleared up. The content of a reply plays no part.
    const isThere = await this.pavo.gmpGetSaleResult(addressOf(terminal), orderNoOf(desk)).then(
      () => true,
      (error: unknown) => error instanceof NoAnswer && error.isServerTrouble,
    );
    // Stopped before the toast closes, or the timer could still write to it afterwards. A reply
    // after 200 ms means the checking text is not shown at all.
    clearTimeout(timer);
    toast.close();
    if (!isThere) this.toasts.always.error(text('DEVICE_UNREACHABLE'));
    return isThere;
  }

  private async attempt(
    order: Order,
    payment: Payment,
    permit: SalePermit,
    desk: Desk,
    terminal: PavoTerminal,
  ): Promise<Step> {
    const { orderNo, data } = order;
    const { part } = payment;
    // One choice for the whole attempt, so the sale is sent, asked about and read by the same
    // check.
    const check = this.checkFor(payment);
    const details = {
      remaining_kuver: part?.remaining?.kuver ?? null,
      remaining_kuver_detay: part?.remaining?.kuver_detay ?? null,
      partial_discount: partialDiscount(payment, desk, permit.staff),
    };
    const own = { kind: check.kind, terminal, staff: permit.staff, orderNo, details };
    // Nothing goes to the terminal until this has finished. Without a stored sale the attempt
    // ends, as there would be no record to recover the payment from.
    const sale = await this.pending.add(desk, payment, own);
    if (!sale) return 'kept';
    const toast = this.deviceToasts.open({
      deskName: sale.deskName,
      device: textOf(terminal.sicil_name),
      amount: sale.payAmount,
    });
    this.guard.enterPhase(permit, 'device');
    try {
      const wait = await waitForTerminal(check, sale, data, toast);
      // The first time, pairing is tried, and on success the code goes on to `recover` and
      // `nextOrder`, which repeats the order. On a retry, or if pairing fails, the sale is
      // removed.
      const isStranger = wait.answer?.HasError && wait.answer.ErrorCode === GMP_ERROR.notPaired;
      // It refuses before it sells anything.
      if (isStranger && (order.isRetry || !(await this.pairAgain(sale)))) {
        this.pending.remove(orderNo);
        this.toasts.always.error(text('DEVICE_PAIRING_ERROR'));
        return 'kept';
      }
      // Use `end` rather than `wait` from here on: `recover` returns a copy, in which `endedBy`
      // may have become 'person' after the stop button.
      const end = await recover(check, sale, wait, toast);
      const { word } = end;
      console.info('[GMP] satış sonucu', orderNo, end.answer?.ErrorCode ?? end.endedBy, word.is);
      if (word.is === 'taken') {
        // False only for an answer without an error; a sale found paid after silence or an error
        // counts as found out.
        const isFoundOut = !end.answer || end.answer.HasError;
        // Awaited here so that a failed booking reaches the `catch`, and so that the `finally`
        // does not close the toast before the booking is done.
        return await this.pending.book(permit, orderNo, desk, word, { toast, isFoundOut });
      }
      // Must come before `remove`: without a clear word the guest may have paid, and the stored
      // sale is what later queries go by.
      if (word.is !== 'not taken') return this.leaveOpen(sale, end);
      const next = end.answer && this.nextOrder(order, end.answer, sale);
      // Asked while the order is still stored, and just when no retry follows. If it has told the
      // person something, `sayNotTaken` is skipped, so there is one message and not two.
      const isTold = !next && this.pending.sayWhyNotAgain(orderNo);
      this.pending.remove(orderNo);
      return next || (isTold ? 'kept' : this.sayNotTaken(sale, end, toast));
    } catch (error) {
      console.error('[GMP] beklenmeyen hata, ödeme akışı durdu', error);
      // The error may have come after the terminal took the money, so the sale is reported as open
      // and not removed.
      this.notices.sayOpen(sale, text('DEVICE_NO_RESPONSE_CHECK_DESK'));
      return 'kept';
    } finally {
      toast.close();
      // Done before a retry begins, which then stores its sale anew, even under the same number.
      this.pending.markInactive(orderNo);
    }
  }

  private checkFor({ from }: Payment): PavoLocalCheck {
    return from === 'debt' ? this.debtCheck : this.check;
  }

  private async pairAgain(sale: StoredPayment): Promise<boolean> {
    this.toasts.always.info(text('DEVICE_REPAIRING'));
    // Pairing concerns the terminal and not what is being paid, so it goes through the plain check
    // for debts too.
    return this.check.pair(sale);
  }

  /** Some refusals are answered by the same sale in another form, once. */
  private nextOrder(
    { orderNo, data, isRetry }: Order,
    { HasError, ErrorCode }: GmpAnswer,
    sale: StoredPayment,
  ): Order | null {
    if (!HasError || isRetry) return null;
    // For refusals where the sale must go out as a new one; the unpaired case keeps its old
    // number, as nothing was sold under it.
    const fresh = orderNoOf({ _id: sale.deskId });
    if (ErrorCode === GMP_ERROR.notPaired) return { orderNo, data, isRetry: true };
    if (ErrorCode === GMP_ERROR.unknown) return { orderNo: fresh, data, isRetry: true };
    // A repeat helps only if the flag was set: true becomes false in a copy of the data, and a
    // sale that already had false gets no second try.
    if (ErrorCode !== GMP_ERROR.efatura || !data.CustomerParty?.IsEFaturaMerchant) return null;
    this.invoices.withoutEFatura();
    const CustomerParty = { ...data.CustomerParty, IsEFaturaMerchant: false };
    return { orderNo: fresh, data: { ...data, CustomerParty }, isRetry: true };
  }

  private sayNotTaken(sale: StoredPayment, { answer, endedBy }: WaitEnd, toast: DeviceToast): 'kept' {
    // Tested before the general error, because a terminal that is busy has not failed this sale;
    // the warning names the desk instead.
    if (answer?.HasError && answer.ErrorCode === GMP_ERROR.ongoing)
      this.toasts.always.warning('PAY_TOAST.TERMINAL_BUSY', { desk: sale.deskName });
    else if (answer?.HasError) toast.failed(text('PAYMENT_NOT_COMPLETED_ON_DEVICE'), answer.Message);
    else if (endedBy === 'time') this.toasts.always.error(text('DEVICE_NO_RESPONSE_RETRY'));
    else if (endedBy === 'person')
      this.toasts.always.info(text(isOfDebt(sale) ? 'SALE_ABORTED' : 'PAYMENT_CANCELLED_DESK_OPEN'));
    else toast.failed(text(answer ? 'SALE_ABORTED' : 'PAYMENT_NOT_COMPLETED_ON_DEVICE'));
    return 'kept';
  }

  /** The sale stays written down, and is asked for in the background. */
  private leaveOpen(sale: StoredPayment, { endedBy, answer }: WaitEnd): 'kept' {
    // The first text is for a wait that was given up or got an answer, the second for a connection
    // that was lost. A partial payment uses neither.
    const ofWhole = endedBy || answer ? 'DEVICE_CANCEL_FAILED' : 'DEVICE_NO_RESPONSE_AUTO_SAVE';
    this.notices.sayOpen(sale, text(sale.partial ? 'DEVICE_NO_RESPONSE_CHECK_DESK' : ofWhole));
    return 'kept';
  }
}
