/*
 * Takes one payment through a terminal on the local network, from gathering the sale data to
 * telling the person how it ended. `pay` gets the data, probes the terminal, then calls `attempt`
 * for as long as it hands back another order instead of an outcome. An attempt enters the sale in
 * the pending list before sending it, waits, asks again if the answer settles nothing, and then
 * books the sale, drops it or leaves it in the list. The order number ties the list, the queries
 * and the retry together.
 */
import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { roundMoney } from '../../core/formats/round-money';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { DeviceSale, DeviceWord } from '../device-sales/device-sale';
import { DeviceToast, DeviceToasts } from '../device-sales/device-toast';
import { findOut } from '../device-sales/find-out';
import { PendingDeviceSales, orderNoOf } from '../device-sales/pending-device-sales.service';
import { ArmedInvoice } from '../invoice/armed-invoice.service';
import { InvoiceInfo } from '../invoice/invoice-info';
import { Payment, PaymentOutcome } from '../payment';
import { Sale, SaleGuard } from '../sale-guard.service';
import { GMP_ERROR, GmpAnswer } from './gmp-answer';
import { PavoLocalCheck, addressOf } from './pavo-local-check.service';
import { WaitEnd, waitForTerminal } from './pavo-local-wait';
import { GmpSaleData, PavoService } from './pavo.service';

/**
 * Applies whenever the wait was given up, by the clock as well as by a person.
 */
const AFTER_CANCEL_MS = 8_000;
const AFTER_STOP_MS = 6_000;
/**
 * Also the least time given to a terminal whose connection was lost, however little of the wait
 * was left.
 */
const AFTER_ERROR_MS = 10_000;
/** What has not reached the terminal by then will not, once its connection is cut. */
const MAY_ARRIVE_MS = 10_000;

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

interface Order {
  orderNo: string;
  data: GmpSaleData;
  /**
   * Set on the one repeat that `nextOrder` may ask for. It is what ends the loop in `pay`, since a
   * retry leads to no further order.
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
  private readonly pending = inject(PendingDeviceSales);
  private readonly guard = inject(SaleGuard);
  private readonly invoices = inject(ArmedInvoice);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);

  /** `desk` is as it was read right before. The person has been told how it ended, and the server knows of the money. */
  async pay(
    payment: Payment,
    guarded: Sale,
    desk: Desk,
    { terminal, invoice }: { terminal: PavoTerminal; invoice: InvoiceInfo | null },
  ): Promise<PaymentOutcome> {
    const data = await this.prepare(payment, desk, invoice);
    // No sale is in the pending list yet, so giving up here leaves nothing to remove.
    if (!data || !(await this.isThere(terminal, desk))) return 'kept';
    let step: Step = { orderNo: orderNoOf(desk), data, isRetry: false };
    // An order is told from an outcome by `typeof` alone, so an outcome that was an object, or
    // null, would be sent round again as a sale.
    while (typeof step === 'object') step = await this.attempt(step, payment, guarded, desk, terminal);
    return step;
  }

  private async prepare(
    { pays, paysList, part, accountId }: Payment,
    { _id }: Desk,
    invoice: InvoiceInfo | null,
  ): Promise<GmpSaleData | null> {
    // The amount is summed from `pays` even when `paysList` is sent in its place. It is rounded
    // because float sums leave a residue: 0.1 + 0.2 gives 0.30000000000000004.
    const body = {
      desk_id: _id,
      pays: paysList ?? pays,
      pay_amount: roundMoney(Object.values(pays).reduce((sum, amount) => sum + amount, 0)),
      selected_unique_ids: part && part.selectionKeys.map(getPartialSourceKeyFromSelectionKey),
      cari_user_id: accountId || null,
      invoice,
    };
    try {
      return await this.check.prepare(body);
    } catch (error) {
      // Only a refusal carries words meant for the person; other errors, and a refusal with an
      // empty message, get the general text.
      const words = error instanceof Refusal ? error.message : '';
      this.toasts.always.error(words || text('SALE_DATA_FAILED'));
      return null;
    }
  }

  /** A terminal that is switched off has sold nothing, and nobody needs to wait for it. */
  private async isThere(terminal: PavoTerminal, desk: Desk): Promise<boolean> {
    // What the terminal replies is dropped, as a reply of any content shows that it is there. A
    // `NoAnswer` with `isServerTrouble` counts as present too, while other failures count as
    // absent.
    const isThere = await this.pavo.gmpGetSaleResult(addressOf(terminal), orderNoOf(desk)).then(
      () => true,
      (error: unknown) => error instanceof NoAnswer && error.isServerTrouble,
    );
    if (!isThere) this.toasts.always.error(text('DEVICE_UNREACHABLE'));
    return isThere;
  }

  private async attempt(
    order: Order,
    payment: Payment,
    guarded: Sale,
    desk: Desk,
    terminal: PavoTerminal,
  ): Promise<Step> {
    const { orderNo, data } = order;
    const { part } = payment;
    const details = {
      remaining_kuver: part?.remaining?.kuver ?? null,
      remaining_kuver_detay: part?.remaining?.kuver_detay ?? null,
      partial_discount: part?.discount ?? null,
    };
    // Written down before the terminal hears of it, so that an error later on still leaves a
    // record of a sale that may have been paid.
    const sale = this.pending.add(desk, payment, { kind: 'pavo', terminal, orderNo, details });
    const toast = this.deviceToasts.open({
      deskName: sale.deskName,
      device: String(terminal.sicil_name ?? ''),
      amount: sale.payAmount,
    });
    this.guard.enterPhase(guarded, 'device');
    try {
      const end = await waitForTerminal(this.check, sale, data, toast);
      // A first refusal with successful pairing falls through: the word is settled below, and
      // `nextOrder` then repeats the same order number. A second refusal skips pairing and ends
      // here.
      if (end.answer?.ErrorCode === GMP_ERROR.notPaired && end.answer.HasError) {
        // It refuses before it sells anything.
        if (order.isRetry || !(await this.pairAgain(sale))) {
          toast.close();
          this.pending.remove(orderNo);
          this.toasts.always.error(text('DEVICE_PAIRING_ERROR'));
          return 'kept';
        }
      }
      const word = await this.wordAfter(end, sale, toast);
      console.info('[GMP] satış sonucu', orderNo, end, word);
      if (word.is === 'taken') {
        // True when the money was learned of by asking, because the sale itself got no answer or
        // an error.
        const isFoundOut = !end.answer || end.answer.HasError;
        // The `await` keeps the booking inside the `try`: without it a failure would miss the
        // `catch`, and the sale would be marked inactive while still being booked.
        return await this.pending.book(guarded, orderNo, desk, word, { toast, isFoundOut });
      }
      toast.close();
      if (word.is !== 'not taken') return this.leaveOpen(sale, end);
      this.pending.remove(orderNo);
      // A further order needs an answer from the terminal, so a wait that ended in silence goes
      // straight to the message.
      return (end.answer && (await this.nextOrder(order, end.answer, sale))) || this.sayNotTaken(end, toast);
    } catch (error) {
      console.error('[GMP] beklenmeyen hata, ödeme akışı durdu', error);
      toast.close();
      this.toasts.always.warning(text('DEVICE_NO_RESPONSE_CHECK_DESK'));
      return 'kept';
    } finally {
      // Runs before `pay` starts the next attempt, so a retry under the same number is added after
      // this and not marked inactive by it.
      this.pending.markInactive(orderNo);
    }
  }

  /** The terminal's own word, or what it says when it is asked again. */
  private async wordAfter(end: WaitEnd, sale: DeviceSale, toast: DeviceToast): Promise<DeviceWord> {
    const { answer, endedBy } = end;
    // A word found while waiting comes first; otherwise the answer, which may be null, is read for
    // one.
    const word = end.word ?? this.check.wordOf(answer, sale);
    if (word.is === 'taken' || word.is === 'not taken') return word;
    const stop = new AbortController();
    const action = {
      label: text(answer || endedBy ? 'STOP_WAITING' : 'TOAST_CANCEL'),
      run: () => stop.abort(),
    };
    // A lost connection gets what was left of the wait: 82 s left gives 82,000 ms, but 3 s left is
    // raised to 10,000.
    const windowMs = endedBy
      ? AFTER_CANCEL_MS
      : answer
        ? AFTER_ERROR_MS
        : Math.max(end.leftMs, AFTER_ERROR_MS);
    const until = Date.now() + windowMs;
    const show = (isOngoing: boolean) => {
      // The countdown is shown just for a lost connection. With a window of 82 s, a redraw after
      // 20 s shows 62.
      const seconds = answer || endedBy ? null : Math.max(0, Math.round((until - Date.now()) / 1000));
      if (isOngoing) toast.show('waiting', text('GMP_ONGOING'), { action, seconds });
      else if (answer || endedBy) toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
      else toast.show('lost', text('GMP_LOST'), { action, seconds });
    };
    show(false);
    let wasOngoing = false;
    // An answer proves that the sale arrived, so the limit is 0, a moment long past. Without one
    // it may still arrive until 10 s after it was created.
    const mayArriveUntil = answer ? 0 : sale.createdAt + MAY_ARRIVE_MS;
    const found = await findOut(this.check, sale, {
      windowMs,
      mayArriveUntil,
      signal: stop.signal,
      // A sale that lacks money waits for somebody to end it.
      shallStop: !!endedBy || answer?.HasError === false,
      onWord: (said) => {
        const isOngoing = said.is === 'not known' && said.isOngoing === true;
        if (isOngoing !== wasOngoing) show(isOngoing);
        wasOngoing = isOngoing;
      },
    });
    // A final word wins over the stop button, even if both came at the same time.
    if (!stop.signal.aborted || found.is !== 'not known') return found;
    // `attempt` holds this same object, so its closing message also treats the sale as ended by a
    // person.
    end.endedBy = 'person';
    toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
    // No signal is passed, so this last round runs for its own 6 s window and the button no longer
    // affects it.
    return findOut(this.check, sale, { windowMs: AFTER_STOP_MS, shallStop: true, mayArriveUntil });
  }

  private async pairAgain(sale: DeviceSale): Promise<boolean> {
    this.toasts.always.info(text('DEVICE_REPAIRING'));
    return this.check.pair(sale);
  }

  /** Some refusals are answered by the same sale in another form, once. */
  private async nextOrder(
    { orderNo, data, isRetry }: Order,
    { HasError, ErrorCode }: GmpAnswer,
    sale: DeviceSale,
  ): Promise<Order | null> {
    if (!HasError || isRetry) return null;
    const fresh = orderNoOf({ _id: sale.deskId });
    // The number can stay the same here because an unpaired terminal refuses before selling; the
    // cases below take a new one.
    if (ErrorCode === GMP_ERROR.notPaired) return { orderNo, data, isRetry: true };
    if (ErrorCode === GMP_ERROR.unknown) return { orderNo: fresh, data, isRetry: true };
    // Without the flag there is nothing to switch off, and the repeat would be the same sale
    // again.
    if (ErrorCode !== GMP_ERROR.efatura || !data.CustomerParty?.IsEFaturaMerchant) return null;
    this.invoices.withoutEFatura();
    // A copy, so the data of the refused order stays as it was sent.
    const CustomerParty = { ...data.CustomerParty, IsEFaturaMerchant: false };
    return { orderNo: fresh, data: { ...data, CustomerParty }, isRetry: true };
  }

  /**
   * The terminal's own error comes first, then who gave up the wait. What remains is an answer
   * without an error, or a word found by asking.
   */
  private sayNotTaken({ answer, endedBy }: WaitEnd, toast: DeviceToast): 'kept' {
    if (answer?.HasError) toast.failed(answer.Message || text('PAYMENT_NOT_COMPLETED_ON_DEVICE'));
    else if (endedBy === 'time') this.toasts.always.error(text('DEVICE_NO_RESPONSE_RETRY'));
    else if (endedBy === 'person') this.toasts.always.info(text('PAYMENT_CANCELLED_DESK_OPEN'));
    else toast.failed(text(answer ? 'SALE_ABORTED' : 'PAYMENT_NOT_COMPLETED_ON_DEVICE'));
    return 'kept';
  }

  /** The sale stays written down, and is asked for in the background. */
  private leaveOpen({ partial }: DeviceSale, { endedBy, answer }: WaitEnd): 'kept' {
    // A partial payment overrides this choice and sends the person to check the desk.
    const ofWhole = endedBy || answer ? 'DEVICE_CANCEL_FAILED' : 'DEVICE_NO_RESPONSE_AUTO_SAVE';
    this.toasts.always.warning(text(partial ? 'DEVICE_NO_RESPONSE_CHECK_DESK' : ofWhole), undefined, {
      duration: 15_000,
    });
    return 'kept';
  }
}
