/*
 * Takes one payment through the server to a terminal and follows it to its end. `pay` writes the
 * sale down first, sends it, then lets the server's news, a regular look at the status and the
 * person's cancel race each other. The winner's status is turned into a word, which books the
 * sale, says that nothing was taken, or leaves it to be taken back later. The record in
 * `PendingPayments`, found by `orderNo`, is shared by these steps and outlives them where the
 * outcome stays open. It has to exist before the request goes out.
 */
import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { roundMoney } from '../../core/formats/round-money';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { Refusal, aboutMoney } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { PavoDebtLinkCheck } from '../debts/pavo-debt-link-check';
import { TableService } from '../../tables/desks/table.service';
import { DeviceBooking } from '../stored-payments/device-booking';
import { StoredPayment, isOfDebt } from '../stored-payments/stored-payment';
import { DeviceToast, DeviceToasts } from '../stored-payments/device-toast';
import { PendingPayments } from '../stored-payments/pending-payments';
import { InvoiceInfo } from '../invoice/invoice-info';
import { Payment, PaymentOutcome } from '../payment';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { PavoLinkCheck, wordOf } from './pavo-link-check';
import { PavoLinkNews } from './pavo-link-news';
import { PavoLinkStatus } from './pavo.service';

/**
 * The pause comes before each look and the look is awaited, so rounds lie 5 seconds plus the time
 * of the requests apart and cannot overlap.
 */
const POLL_MS = 5_000;

const text = (key: string): string => `ORDERS_V2.CREATE_PAGE_HC.${key}`;

/**
 * The winner decides what follows: a status from the server is judged as it is, a cancel first has
 * to go through `takeBack`, and a change of session leaves the record untouched.
 */
type WaitEnd =
  | { by: 'server'; status: PavoLinkStatus }
  /** The person has tapped "Cancel". */
  | { by: 'person' }
  /** Somebody else works here by now. */
  | { by: 'session' };

/**
 * Takes a payment on a terminal that hears of it through the server. The server books it by itself; the till waits for the
 * word, and what it never hears stays written down.
 */
@Injectable({ providedIn: 'root' })
export class PavoLinkSale {
  private readonly check = inject(PavoLinkCheck);
  private readonly debtCheck = inject(PavoDebtLinkCheck);
  private readonly news = inject(PavoLinkNews);
  private readonly booking = inject(DeviceBooking);
  private readonly pending = inject(PendingPayments);
  private readonly guard = inject(SaleGuard);
  private readonly storage = inject(TokenStorageService);
  private readonly tables = inject(TableService);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);

  /** `desk` is as it was read right before. The person has been told how it ended. */
  async pay(
    payment: Payment,
    permit: SalePermit,
    desk: Desk,
    { terminal, invoice }: { terminal: PavoTerminal; invoice: InvoiceInfo | null },
  ): Promise<PaymentOutcome> {
    const kind = payment.from === 'debt' ? 'pavoDebtLink' : 'pavoLink';
    const stored = await this.pending.add(desk, payment, { kind, terminal, staff: permit.staff });
    // Without a record nothing may be sent, as a payment could then be made that no `orderNo` here
    // leads to.
    if (!stored) return 'kept';
    const { orderNo, deskName, payAmount: amount } = stored;
    const toast = this.deviceToasts.open({ deskName, device: textOf(terminal.sicil_name), amount });
    this.guard.enterPhase(permit, 'device');
    toast.show('waiting', 'ORDERS_V2.PAVO_WAITING_MODAL.WAITING');
    try {
      const sale = await this.send(payment, stored, invoice);
      if (!sale) return 'kept';
      const end = await this.waitForEnd(sale, toast);
      this.booking.noteOwed(orderNo);
      console.info('[Odeme] Pavo ödeme linki', orderNo, end);
      // The `finally` below still closes the toast and marks the sale inactive, but its record
      // stays for later.
      if (end.by === 'session') return 'kept';
      if (end.by === 'person') toast.show('checking', text('PAYMENT_STATUS_CHECKING'));
      const status = end.by === 'person' ? await this.takeBack(sale) : end.status;
      const word = wordOf(status, sale);
      if (word.is === 'taken') {
        this.news.hasEnded(textOf(sale.details['payment_reference']));
        // True when the payment came to light while it was being cancelled, so the person who
        // tapped "Cancel" can be told that it was taken after all.
        const isFoundOut = end.by === 'person';
        // The `await` matters: without it `finally` would close the toast and mark the sale
        // inactive while the booking is still using both.
        return await this.pending.book(permit, orderNo, desk, word, { toast, isFoundOut });
      }
      // Whatever is neither taken nor surely not taken ends in `giveUp`, so an unknown outcome
      // keeps its record.
      if (word.is === 'not taken') this.sayNotTaken(end, sale, toast);
      else this.giveUp(sale);
      return 'kept';
    } finally {
      toast.close();
      this.pending.markInactive(orderNo);
    }
  }

  /**
   * Sending, looking and aborting all choose by the same sale, so a debt is not asked about where
   * checks of tables are.
   */
  private checkOf(sale: StoredPayment): PavoLinkCheck {
    return isOfDebt(sale) ? this.debtCheck : this.check;
  }

  /** Gives the stored sale with the reference by which it can be asked for; null when there is nothing to wait for. */
  private async send(
    { pays, paysList, accountId, balance }: Payment,
    sale: StoredPayment,
    invoice: InvoiceInfo | null,
  ): Promise<StoredPayment | null> {
    try {
      // A list of payments goes before the sums by method: two cards of 290 and 300 stay two
      // entries, where `pays` could hold just one sum of 590 for that method. An empty account is
      // sent as null.
      const link = await this.checkOf(sale).send({
        target_serial_number: textOf(sale.terminal['sicil_no']),
        desk_id: sale.deskId,
        pays: paysList ?? pays,
        pay_amount: roundMoney(sale.payAmount),
        selected_unique_ids: null,
        remaining_kuver: null,
        remaining_kuver_detay: null,
        partial_discount: null,
        cari_user_id: accountId || null,
        invoice,
        kampo_kisi: balance?.kisi ?? null,
      });
      // This is a copy, and `sale` itself stays without the reference, so the caller must go on
      // with what is returned here.
      const details = { ...sale.details, ...link };
      this.pending.update(sale.orderNo, { details });
      return { ...sale, details };
    } catch (error) {
      // A refusal is an answer, so the record can go. After any other error the request may still
      // have arrived, and the record has to stay.
      if (error instanceof Refusal) {
        this.pending.remove(sale.orderNo);
        this.toasts.always.error(text('PAVO_LINK_FAILED'), undefined, {
          description: error.message || undefined,
        });
      } else this.toasts.always.error(text('PAVO_LINK_TIMEOUT'), undefined, { duration: 15_000 });
      return null;
    }
  }

  /** For as long as the guest needs. */
  private async waitForEnd(sale: StoredPayment, toast: DeviceToast): Promise<WaitEnd> {
    // One signal ends both the listening and the polling, whichever of the three wins.
    const end = new AbortController();
    const { promise: isCancelled, resolve: cancel } = Promise.withResolvers<WaitEnd>();
    const action = { label: text('TOAST_CANCEL'), run: () => cancel({ by: 'person' }) };
    // "Cancel" is offered from here on, since before the answer to `send` there is no reference by
    // which to take the payment back.
    toast.show('waiting', 'ORDERS_V2.PAVO_WAITING_MODAL.WAITING', { action });
    const isTold = this.news
      .next(textOf(sale.details['payment_reference']), end.signal)
      .then((status): WaitEnd => ({ by: 'server', status }));
    try {
      return await Promise.race([isCancelled, isTold, this.poll(sale, end.signal)]);
    } finally {
      // A lost race does not stop the others. This releases the listener, and the polling sees it
      // after its current pause or round.
      end.abort();
    }
  }

  /** Events get lost. */
  private async poll(sale: StoredPayment, signal: AbortSignal): Promise<WaitEnd> {
    // Kept from the start of the wait and compared after each pause, so nothing more is asked in
    // the name of whoever has signed in since.
    const { session } = this.storage;
    for (;;) {
      await pauseFor(POLL_MS);
      if (session !== this.storage.session) return { by: 'session' };
      // Somebody else was faster, and nobody hears this.
      if (signal.aborted) return { by: 'person' };
      const status = await this.checkOf(sale).look(sale);
      // Null or a payment still under way leads to another round; there is no limit to their
      // number.
      if (hasEnded(status)) return { by: 'server', status };
      // Another till may give a discount or take money meanwhile.
      if (!isOfDebt(sale)) await this.tables.getTable(sale.deskId, aboutMoney).catch(() => null);
      this.booking.noteOwed(sale.orderNo);
    }
  }

  /** The guest may pay in the same moment. Null when it stays unknown what the terminal does. */
  private async takeBack(sale: StoredPayment): Promise<PavoLinkStatus | null> {
    // Looks, aborts, looks again. If the first look says 'confirmed', no abort is sent; if the
    // guest pays while the abort is on its way, the second look finds it.
    const before = await this.checkOf(sale).look(sale);
    if (hasEnded(before)) return before;
    const isTakenBack = await this.checkOf(sale).abort(sale);
    const after = await this.checkOf(sale).look(sale);
    if (hasEnded(after)) return after;
    // With no end in sight, a successful abort counts as a failed payment. Without one the
    // terminal may still take the money, so null leads to `giveUp`.
    return isTakenBack ? { state: 'failed', pays: {}, desk_closed: null } : null;
  }

  /** It is taken back as soon as the terminal can be reached. */
  private giveUp({ orderNo }: StoredPayment): void {
    this.pending.giveUp(orderNo);
    this.toasts.always.warning(text('DEVICE_CANCEL_FAILED'), undefined, { duration: 15_000 });
  }

  private sayNotTaken(end: WaitEnd, sale: StoredPayment, toast: DeviceToast): void {
    // Asked while the record still exists; both ways below remove it afterwards.
    const isTold = this.pending.sayWhyNotAgain(sale.orderNo);
    // `takeBack` has already aborted the payment or seen it fail, so no second abort is needed
    // before the record goes.
    if (end.by === 'person') {
      this.pending.remove(sale.orderNo);
      if (isTold) return;
      this.toasts.always.info(text(isOfDebt(sale) ? 'SALE_ABORTED' : 'PAYMENT_CANCELLED_DESK_OPEN'));
      return;
    }
    // After a refused card the terminal may still wait for another one.
    void this.checkOf(sale)
      .abort(sale)
      .then((isOver) => isOver && this.pending.remove(sale.orderNo));
    if (isTold) return;
    const isFailed = end.by === 'server' && end.status.state === 'failed';
    toast.failed(text(isFailed ? 'PAVO_PAYMENT_FAILED' : 'PAVO_PAYMENT_NOT_RECEIVED'));
  }
}

/**
 * Also narrows the type: null and any third state count as not ended.
 */
const hasEnded = (status: PavoLinkStatus | null): status is PavoLinkStatus =>
  status?.state === 'confirmed' || status?.state === 'failed';
