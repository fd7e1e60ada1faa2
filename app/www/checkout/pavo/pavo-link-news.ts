import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, isSet, recordOf, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { silently } from '../../core/requests/server-calls';
import { orNone } from '../../core/requests/server-failures';
import { CheckLogs } from '../../sending/check-logs';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory } from '../books/check-history';
import { DeskPayments } from '../books/desk-payments';
import { StoredPayment, isOfDebt } from '../stored-payments/stored-payment';
import { PendingPayments } from '../stored-payments/pending-payments';
import { sumOf } from '../payment';
import { SaleGuard } from '../sale/sale-guard';
import { UnpaidNotices } from '../books/unpaid-notices';
import { PavoLinkStatus, readLinkStatus } from './pavo.service';

/** The news of all tills come by here, for a whole day. */
const MOST_HEARD = 50;

/**
 * What the server tells every till about payments on Pavo terminals. The sale that waits for a payment hears it first; what
 * nobody waits for settles a stored sale, or was paid at a terminal without any till.
 */
@Injectable({ providedIn: 'root' })
export class PavoLinkNews {
  private readonly pending = inject(PendingPayments);
  private readonly payments = inject(DeskPayments);
  private readonly logs = inject(CheckLogs);
  private readonly history = inject(CheckHistory);
  private readonly tickets = inject(KitchenTickets);
  private readonly guard = inject(SaleGuard);
  private readonly retries = inject(Retries);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly basket = inject(BasketService);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** By reference: what was said, perhaps before the answer that names the payment had come. */
  private readonly heard = new Map<string, PavoLinkStatus>();
  private readonly waiting = new Map<string, (status: PavoLinkStatus) => void>();
  /** The payments that this page has sent: whether their sales have ended with the money. */
  private readonly own = new Map<string, boolean>();

  /** The server's word about a payment. */
  next(reference: string, signal: AbortSignal): Promise<PavoLinkStatus> {
    this.own.set(reference, false);
    signal.addEventListener('abort', () => this.waiting.delete(reference));
    return new Promise((resolve) => {
      const said = this.heard.get(reference);
      if (said) resolve(said);
      else this.waiting.set(reference, resolve);
    });
  }

  /** Its sale has ended with the money: late news of it mean nothing any more. */
  hasEnded(reference: string): void {
    this.own.set(reference, true);
  }

  /** "pavo_payment_confirmed" */
  async confirmed(payload: unknown): Promise<void> {
    const notice = recordOf(payload) ?? {};
    if (this.tell(notice, 'confirmed')) return;
    const deskId = textOf(notice['desk_id']);
    if (!deskId) {
      if (this.storedFor(notice)) return this.pending.backOnline();
      return console.warn('A payment was confirmed for no desk:', referenceOf(notice));
    }
    const isStored = await this.guard.runNext(deskId, async () => {
      // The sale that held up this news may have been waiting for it.
      if (this.own.get(referenceOf(notice))) return false;
      const sale = this.storedFor(notice);
      if (!sale) await this.conclude(deskId, notice);
      return !!sale;
    });
    if (isStored) this.pending.backOnline();
  }

  /** "pavo_payment_failed" */
  failed(payload: unknown): void {
    const notice = recordOf(payload) ?? {};
    if (isSet(notice['is_send_order']))
      this.toasts.always.error('NOTIFICATIONS.GLOBAL_SOCKET.PAVO_PAYMENT_ERROR');
    else if (!this.tell(notice, 'failed')) this.pending.backOnline();
  }

  private tell(notice: ServerRecord, state: string): boolean {
    const reference = referenceOf(notice);
    const status = readLinkStatus({ ...notice, state });
    const answer = this.waiting.get(reference);
    if (reference) this.heard.set(reference, status);
    if (this.heard.size > MOST_HEARD) this.heard.delete([...this.heard.keys()][0]);
    answer?.(status);
    return !!answer;
  }

  /** The sale of which the server speaks; one whose reference got lost has it from now on. */
  private storedFor(notice: ServerRecord): StoredPayment | undefined {
    const reference = referenceOf(notice);
    const links = this.pending.list().filter(({ kind }) => kind === 'pavoLink' || kind === 'pavoDebtLink');
    const known = links.find(({ details }) => details['payment_reference'] === reference);
    if (known || !reference || this.own.has(reference)) return known;
    const sale = links.find((one) => !one.details['payment_reference'] && isAbout(notice, one));
    if (sale)
      this.pending.update(sale.orderNo, { details: { ...sale.details, payment_reference: reference } });
    return sale;
  }

  /** Somebody has paid at the terminal, and no sale of this till knows of it. */
  private async conclude(deskId: string, notice: ServerRecord): Promise<void> {
    const { pays, desk_closed } = readLinkStatus(notice);
    const open = this.tables.getSelectedTable();
    const isOpen = open?._id === deskId;
    const paid = isOpen ? checkIdentity(open) : null;
    // Nobody tells of it a second time, and the kitchen may wait for the money.
    const now = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    const desk = now ?? (isOpen ? open : null);
    const check = desk_closed === false ? undefined : await this.lastCheckAt(deskId, now);
    if (desk) this.payments.moneyTaken(desk, pays, { isAtTill: false, check });
    const hasLines = !!now?.adisyon.items.some(isActive);
    if (desk && desk_closed === false) return this.sayNotClosed(desk, notice, { isOpen, paid, hasLines });
    if (!desk || !isOpen) return;
    this.payments.showPaidToast('PAY_TOAST.RECEIVED', pays, desk);
    // A guest may have ordered since, and so may somebody here.
    const isInUse = hasLines || this.basket.unsentItems().length > 0;
    if (!isInUse) await this.leaving.leave(desk, 'paid');
  }

  /** The payment has taken its check off the table, where the next guests may have ordered by now. */
  private async lastCheckAt(deskId: string, now: Desk | null): Promise<CheckIdentity | undefined> {
    // Nobody here waits for it.
    if (!this.tickets.waitingByDesk().has(deskId)) return undefined;
    const log = await this.retries.untilAnswered(() => orNone(this.logs.logAt(deskId)));
    const numbers = (log ?? []).map(({ checkNumber }) => checkNumber);
    const number = numbers.find((one) => one && one !== checkIdentity(now)?.number);
    return number ? { number, openedAt: 0 } : undefined;
  }

  /** Only the till that has sent the payment, or has the table open, can do something about it. */
  private async sayNotClosed(
    desk: Desk,
    notice: ServerRecord,
    { isOpen, paid, hasLines }: { isOpen: boolean; paid: CheckIdentity | null; hasLines: boolean },
  ): Promise<void> {
    const isOwn = this.own.has(referenceOf(notice));
    if (!isOpen && !isOwn) return;
    if (hasLines) return this.unpaid.sayNotClosed(desk);
    // Another till may have freed the table since.
    const closed = paid && (await this.retries.untilAnswered(() => this.history.closed(paid)));
    if (closed?.link === referenceOf(notice)) return;
    // It was taken back, the guest paid in another way, and then with the card as well.
    const { name } = desk;
    const label = this.translations.text('ORDERS_PAVO.PENDING_SALE_SERVICE.LABEL_NAMED', { name });
    const amount = this.currency.format(sumOf(readLinkStatus(notice).pays));
    this.toasts.always.warning(
      'ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED',
      { label, amount },
      { duration: Infinity },
    );
  }
}

const referenceOf = (notice: ServerRecord): string => textOf(notice['payment_link_reference']);

/** The same terminal has taken the same sum for the same table; that of a debt names none. */
function isAbout(notice: ServerRecord, sale: StoredPayment): boolean {
  const { deskId, terminal, payAmount } = sale;
  const { pays } = readLinkStatus(notice);
  const serial = textOf(notice['serial_no']);
  return (
    textOf(notice['desk_id']) === (isOfDebt(sale) ? '' : deskId) &&
    (!serial || serial === textOf(terminal['sicil_no'])) &&
    (!Object.keys(pays).length || Math.abs(sumOf(pays) - payAmount) < 0.005)
  );
}
