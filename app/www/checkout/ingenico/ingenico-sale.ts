/*
 * Carries one payment through an Ingenico device and turns the device's answer into 'paid', 'kept'
 * or null. `pay` picks the terminal, settles the invoice, clears leftovers and saves the desk, in
 * that order; `sell` then has the server build the sale, stores it as pending and hands it to
 * `charge`. The pending entry exists before the device is asked, so an unclear end still leaves a
 * record under its order number. The word that `charge` gives back decides whether that entry is
 * booked, removed or left as it is. The permit moves through the phases 'asking', 'saving' and
 * 'device' on the way.
 */
import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { roundMoney } from '../../core/formats/round-money';
import { recordOf } from '../../core/records/server-record';
import { Refusal } from '../../core/requests/server-calls';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Dialogs } from '../../shell/window/dialogs';
import { BillPrinting } from '../bills/bill-printing';
import { hasItsReceipt, isCardless, isTakenElsewhere } from '../methods/card-terminals';
import { DeviceWord } from '../stored-payments/stored-payment';
import { PaymentNotices } from '../stored-payments/payment-notices';
import { DeviceToast, DeviceToasts } from '../stored-payments/device-toast';
import { orderNoOf } from '../stored-payments/new-stored-payment';
import { PaidDesks } from '../stored-payments/paid-desks';
import { PendingPayments } from '../stored-payments/pending-payments';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { IngenicoInvoice } from '../invoice/ingenico-invoice';
import { Payment, PaymentOutcome, isLastPayment, partialDiscount } from '../payment';
import type { PaymentRoad } from '../payment-roads';
import { PosPaying } from '../sale/pos-paying';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { SalePreparation } from '../sale/sale-preparation';
import { deviceInfo, getTabletTerminalKey, terminalKey } from './bridge-address';
import { IngenicoDeviceResult } from './device-result';
import { IngenicoDetails, detailsOf, paysOf, takenWord, terminalOf } from './ingenico-details';
import { IngenicoDeviceBusyError, bridgeFailure, isBridgeDown } from './ingenico-failures';
import { IngenicoLeftovers } from './ingenico-leftovers';
import { IngenicoReceipt } from './ingenico-receipt';
import { IngenicoSaleContext, IngenicoSteps, waitingText } from './ingenico-steps';
import { IngenicoTerminalModalComponent } from './ingenico-terminal-modal.component';
import { IngenicoWords } from './ingenico-words';
import { IngenicoSaleBody, IngenicoService } from './ingenico.service';

/** A bridge that is not running says so at once; one that falls over during a sale looks the same, only later. */
const REFUSED_AT_ONCE_MS = 3_000;

/** Money that an Ingenico cash register takes, with the fiscal receipt that it prints. */
@Injectable({ providedIn: 'root' })
export class IngenicoSale implements PaymentRoad {
  private readonly ingenico = inject(IngenicoService);
  private readonly leftovers = inject(IngenicoLeftovers);
  private readonly receipts = inject(IngenicoReceipt);
  private readonly steps = inject(IngenicoSteps);
  private readonly words = inject(IngenicoWords);
  private readonly pending = inject(PendingPayments);
  private readonly invoices = inject(ArmedInvoice);
  private readonly preparation = inject(SalePreparation);
  private readonly posPaying = inject(PosPaying);
  private readonly guard = inject(SaleGuard);
  private readonly bills = inject(BillPrinting);
  private readonly paidDesks = inject(PaidDesks);
  private readonly basket = inject(BasketService);
  private readonly settings = inject(RestSettingsService);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly notices = inject(PaymentNotices);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  /**
   * All four conditions must hold. A sum of 0, a payment with an account or one started from a
   * tile is declined even with Ingenico enabled. The receipt check runs again in `pay`, because
   * the desk can change in between.
   */
  takes(payment: Payment, desk: Desk): boolean {
    const isOurs = this.settings.isIngenicoEnabled() && payment.from !== 'tile';
    const isMoney = !payment.accountId && payment.sum > 0 && !isCardless(payment);
    return isOurs && isMoney && !isTakenElsewhere(desk) && !hasItsReceipt(payment, desk);
  }

  /**
   * Every early stop gives 'kept', except a leftover that turns out 'paid' and a desk that has its
   * receipt by now, which gives null. Nothing of this payment is stored until `sell`.
   */
  async pay(payment: Payment, permit: SalePermit, desk: Desk): Promise<PaymentOutcome | null> {
    this.guard.enterPhase(permit, 'asking');
    const terminal = await this.pickTerminal();
    if (!terminal || !(await this.invoices.ensureIngenicoInvoiceForLimit(payment.sum))) return 'kept';
    // Read once: the same invoice goes into the request to the server and into the stored details,
    // so the two cannot differ.
    const invoice = this.invoices.pendingIngenicoInvoice();
    this.guard.enterPhase(permit, 'saving');
    return this.posPaying.during(desk._id, async () => {
      const toast = this.toastFor(desk, terminal, payment.sum);
      const readiness = await this.leftovers
        .clear({ terminal, permit, deskName: desk.name, toast })
        .finally(toast.close);
      console.info('[Ingenico] açık fiş ön kontrolü', readiness === 'ready' ? 'devam' : 'durdu', desk.name);
      // Leftovers that end in 'paid' finish the whole payment here, without a new sale. Anything
      // else but 'ready' leaves it open.
      if (readiness !== 'ready') return readiness === 'paid' ? 'paid' : 'kept';
      if (this.basket.unsentItems().length) toast.show('checking', 'ORDERS_V2.INGENICO.ORDER_SAVING');
      const ready = await this.preparation.prepareForDevice(desk, payment).finally(toast.close);
      if (!ready) return 'kept';
      // From here on `now` replaces `desk`, which was read before the leftovers were cleared and
      // the orders saved.
      const { now, paidBefore } = ready;
      // It was printed since the desk was read here.
      if (hasItsReceipt(payment, now)) return null;
      // Prepared before the sale, from the desk as it stands without this payment. It stays null
      // unless this payment is the last one.
      const bill = isLastPayment(payment, now) ? this.bills.prepareClosingBill(now, paidBefore) : null;
      // A shop's check opens only now, and the time in the number tells whose sale it was.
      const orderNo = orderNoOf(now);
      const outcome = await this.sell(payment, permit, now, { orderNo, terminal, invoice });
      const print = () => void this.bills.print(bill);
      // 'kept' can also mean that the result is still unknown, so the bill then waits until the
      // desk's payment is booked. With 'paid' it prints at once.
      if (outcome === 'kept') this.paidDesks.printOnceBooked(now._id, print);
      else print();
      return outcome;
    });
  }

  /** The only one, the one that this till always uses, or the one that the person chooses. */
  private async pickTerminal(): Promise<IngenicoTerminal | null> {
    // With one terminal that one is used, even if its key is not this till's. With two or more and
    // no matching key the person is asked; with none the result is null and `pay` stops.
    const terminals = this.settings.getIngenicoTerminals();
    const usual = terminals.find((terminal) => terminalKey(terminal) === getTabletTerminalKey());
    if (usual || terminals.length < 2) return usual ?? terminals[0] ?? null;
    return this.dialogs.open(IngenicoTerminalModalComponent, { terminals });
  }

  private async sell(
    payment: Payment,
    permit: SalePermit,
    desk: Desk,
    {
      orderNo,
      terminal,
      invoice,
    }: { orderNo: string; terminal: IngenicoTerminal; invoice: IngenicoInvoice | null },
  ): Promise<PaymentOutcome> {
    // Built before anything is stored, so a refusal by the server leaves no pending entry behind.
    const body = await this.build(payment, desk, { orderNo, terminal, invoice });
    if (!body) return 'kept';
    const { part } = payment;
    // One FOODCHECK among the payments is enough: CARD with FOODCHECK gives 'food'. With an
    // invoice in the body the ticket is 'sale' whatever the payments are.
    const isFood = !body['invoice'] && body.payments.some((one) => one.payment === 'FOODCHECK');
    // The total is the one in the server's body, not `payment.sum`. `charge` reads the split back
    // from these stored details.
    const details: IngenicoDetails = {
      total: body.total,
      ticket: isFood ? 'food' : 'sale',
      split: paysOf(payment),
      extras: {
        remaining_kuver: part?.remaining?.kuver ?? null,
        remaining_kuver_detay: part?.remaining?.kuver_detay ?? null,
        partial_discount: partialDiscount(payment, desk, permit.staff),
        invoice,
      },
    };
    // Must come before `charge`. If the sale cannot be stored, the device is not asked at all.
    const sale = await this.pending.add(desk, payment, {
      kind: 'ingenico',
      terminal: { ...deviceInfo(terminal) },
      staff: permit.staff,
      orderNo,
      details,
    });
    if (!sale) return 'kept';
    const toast = this.toastFor(desk, terminal, body.total);
    try {
      const word = await this.charge({ sale, permit, toast }, body);
      console.info('Ingenico satış sonucu', orderNo, word.is);
      toast.close();
      if (word.is === 'taken') {
        // True when the result has no truthy status, so money that came to light only after a
        // refusal or silence is told apart from a plain success.
        const isFoundOut = !recordOf(word.confirmPayload['result'])?.['status'];
        // The `await` matters: without it a failed booking would skip the catch below, and the
        // sale would be marked inactive while it is still being booked.
        return await this.pending.book(permit, orderNo, desk, word, { toast, isFoundOut });
      }
      // Only this word removes the entry. Any other word but 'taken' leaves it stored, since the
      // money may have moved.
      if (word.is === 'not taken') {
        this.pending.sayWhyNotAgain(orderNo);
        this.pending.remove(orderNo);
      }
      return 'kept';
    } catch (error) {
      // The entry stays here too: after an unexpected error nobody knows whether the guest has
      // paid.
      console.error('[Ingenico] beklenmeyen hata, ödeme akışı durdu', error);
      toast.close();
      this.notices.sayMore(sale, 'ORDERS_V2.INGENICO.RESULT_UNKNOWN', { desk: sale.deskName || '-' });
      return 'kept';
    } finally {
      this.pending.markInactive(orderNo);
    }
  }

  /** Null when the server has built no sale; the person knows why. */
  private async build(
    payment: Payment,
    desk: Desk,
    { orderNo, terminal, invoice }: { orderNo: string; terminal: IngenicoTerminal; invoice: object | null },
  ): Promise<IngenicoSaleBody | null> {
    const { pays, paysList, part, sum } = payment;
    try {
      // `paysList` goes ahead of `pays` where it is given. The selection keys are cut down to
      // their source keys, and without a part none are sent.
      return await this.ingenico.buildSale({
        desk_id: desk._id,
        pays: paysList ?? pays,
        pay_amount: roundMoney(sum),
        selected_unique_ids: part && part.selectionKeys.map(getPartialSourceKeyFromSelectionKey),
        order_no: orderNo,
        device: deviceInfo(terminal),
        invoice,
      });
    } catch (error) {
      console.warn('[Ingenico] satış gövdesi alınamadı (build_sale)', orderNo, error);
      // A refusal's own message is shown to the person; an empty one, or any other error, falls
      // back to the general text.
      const said = error instanceof Refusal ? error.message : '';
      this.toasts.always.error(said || 'ORDERS_V2.CREATE_PAGE_HC.SALE_DATA_FAILED');
      return null;
    }
  }

  private toastFor(desk: Desk, { name, ip }: IngenicoTerminal, amount: number): DeviceToast {
    return this.deviceToasts.open({ deskName: desk.name.trim(), device: name || ip, amount });
  }

  /**
   * Gives one word for the sale. A busy device and a bridge that is down are 'not taken'; other
   * silence and a refusal are passed to `receipts`, because neither proves that no money was
   * taken.
   */
  private async charge(context: IngenicoSaleContext, body: IngenicoSaleBody): Promise<DeviceWord> {
    const { sale, permit, toast } = context;
    const terminal = terminalOf(sale);
    // Somebody may set the computer's clock meanwhile.
    const start = performance.now();
    const duration = () => Math.round(performance.now() - start);
    this.guard.enterPhase(permit, 'device');
    toast.show('waiting', waitingText(body.payments));
    // Sums and ids only: an invoice's buyer has no place in the log of a phone.
    console.info('Ingenico satış gönderildi', sale.orderNo, body.total);
    let result: IngenicoDeviceResult;
    try {
      result = await this.ingenico.payment(terminal, body);
    } catch (error) {
      if (error instanceof IngenicoDeviceBusyError) {
        this.toasts.always.error(this.words.busyText(error));
        return { is: 'not taken' };
      }
      const failure = bridgeFailure(error);
      const duration_ms = duration();
      // Both halves are needed. A bridge-down failure after 400 ms means that the sale never got
      // through; the same failure after 20,000 ms may have come in the middle of a payment, so the
      // receipt has to tell.
      const isDown = isBridgeDown(failure) && duration_ms < REFUSED_AT_ONCE_MS;
      // This finer wording is for the log alone; what happens next depends only on `isDown`. A
      // failure without a status counts as 'unreachable' while the browser is online, else as
      // 'unknown'.
      const outcome = isDown
        ? 'bridge_down'
        : !failure.status && navigator.onLine
          ? 'unreachable'
          : 'unknown';
      this.steps.log(sale, undefined, outcome, { duration_ms, error: failure });
      if (!isDown) return this.receipts.afterSilence(context, this.words.silenceOf(terminal, error));
      toast.failed(this.words.text('BRIDGE_DOWN'));
      return { is: 'not taken' };
    }
    // Status is looked at first, so a result with both flags counts as a success. 'cancelled' and
    // 'failed' differ in the log but take the same way below.
    const outcome = result.status ? 'success' : result.cancelled ? 'cancelled' : 'failed';
    this.steps.log(sale, undefined, outcome, { duration_ms: duration(), result });
    if (result.status) return takenWord(detailsOf(sale).split, result);
    return this.receipts.afterRefusal(context, result);
  }
}
