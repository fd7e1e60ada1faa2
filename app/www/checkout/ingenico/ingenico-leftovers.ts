import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { ServerRecord } from '../../core/records/server-record';
import { silently } from '../../core/requests/server-calls';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory } from '../books/check-history';
import { DeviceToast } from '../stored-payments/device-toast';
import { isOfNextGuests } from '../stored-payments/new-stored-payment';
import { PaymentProgress } from '../stored-payments/payment-progress';
import { PendingPayments } from '../stored-payments/pending-payments';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { SaleQuestions } from '../sale/sale-questions';
import { deviceInfo } from './bridge-address';
import { IngenicoDeviceCheck } from './device-check';
import { isCompleted } from './device-result';
import { provesNothing } from './fiscal-errors';
import { IngenicoDetails, openReceiptToast, takenWord } from './ingenico-details';
import { IngenicoDeviceBusyError, bridgeFailure, isBridgeDown } from './ingenico-failures';
import { IngenicoWords, Question } from './ingenico-words';
import { IngenicoReceiptSale, IngenicoService } from './ingenico.service';
import {
  IngenicoOpenReceipt,
  NoReading,
  fromMinor,
  isFullyPaid,
  isOpen,
  isPaid,
  isSameReading,
} from './open-receipt';

const CHECKING = 'ORDERS_V2.INGENICO.DEVICE_CHECKING';

/** What is wrong with the device that a terminal means. */
const WRONG: Record<Extract<IngenicoDeviceCheck, { ok: false }>['reason'], string> = {
  unreachable: 'BRIDGE_UNREACHABLE_NOT_SENT',
  old_bridge: 'DEVICE_OLD_BRIDGE',
  unknown_device: 'DEVICE_UNKNOWN',
  mismatch: 'DEVICE_MISMATCH',
};

/** Whether a new sale may go to the device. */
export type Readiness =
  | 'ready'
  /** The person knows why not. */
  | 'stop'
  /** What the device still held was the payment of this very desk, and stands in the books now. */
  | 'paid';

/** The sale that is to go to a device. */
interface Coming {
  terminal: IngenicoTerminal;
  permit: SalePermit;
  deskName: string;
  toast: DeviceToast;
}

/** What the device still holds, for which it has to wait. */
interface Leftover extends Coming {
  receipt: IngenicoOpenReceipt;
  /** Null when the server does not know whose it is. */
  sale: LeftSale | null;
}

interface LeftSale extends IngenicoReceiptSale {
  /** Others sit at its table by now, and this till has nothing that names its own check. */
  hasNextGuests?: boolean;
}

/** A payment that a device has taken and the server has not written down. */
interface Owed {
  desk: Desk;
  orderNo: string;
}

/** Looks at a device before a sale goes there, and ends what an earlier one has left open on it, whoever's that was. */
@Injectable({ providedIn: 'root' })
export class IngenicoLeftovers {
  private readonly ingenico = inject(IngenicoService);
  private readonly words = inject(IngenicoWords);
  private readonly pending = inject(PendingPayments);
  private readonly progress = inject(PaymentProgress);
  private readonly questions = inject(SaleQuestions);
  private readonly history = inject(CheckHistory);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly toasts = inject(OrderToasts);

  async clear(coming: Coming): Promise<Readiness> {
    const { terminal, permit, toast } = coming;
    const busy = this.ingenico.deviceBusy(terminal);
    if (busy) return this.stop(this.words.busyText(busy));
    toast.show('checking', CHECKING);
    const check = await this.ingenico.verifyDevice(terminal);
    console.info('[Ingenico] cihaz doğrulama', check);
    if (!check.ok) return this.stop(this.words.text(WRONG[check.reason], wordsFor(terminal, check.detail)));
    const start = Date.now();
    try {
      const receipt = await this.ingenico.openReceipt(terminal);
      this.toasts.dismiss(openReceiptToast(terminal));
      if (!isOpen(receipt)) return 'ready';
      const readiness = await this.endOpen(coming, receipt);
      this.guard.enterPhase(permit, 'saving');
      return readiness;
    } catch (error) {
      return this.afterFailure(coming, error, Date.now() - start);
    }
  }

  private async endOpen(coming: Coming, receipt: IngenicoOpenReceipt): Promise<Readiness> {
    coming.toast.close();
    this.guard.enterPhase(coming.permit, 'asking');
    const sale = await this.saleOf(coming.terminal, receipt);
    // Once it is printed nobody could tell any more who has paid it.
    if (isFullyPaid(receipt) && sale === undefined) return this.stop('PAY_TOAST.NO_ANSWER');
    const leftover = { ...coming, receipt, sale: sale ?? null };
    return isFullyPaid(receipt) ? this.finish(leftover) : this.takeBack(leftover);
  }

  /** Null for nobody's of whom the server knows; undefined when it does not say. */
  private async saleOf(
    terminal: IngenicoTerminal,
    receipt: IngenicoOpenReceipt,
  ): Promise<LeftSale | null | undefined> {
    try {
      const sale = await this.ingenico.findReceiptSale(terminal, receipt);
      if (!sale || sale.closed) return sale;
      // Its guests may have gone long ago: then what is open on the table are the next ones' orders.
      const isKnown = await this.history.knowsSale(sale.desk_id, sale.order_no);
      const desk = isKnown ? null : await this.tables.getTable(sale.desk_id, silently);
      return desk && this.isOfOthers(desk, sale) ? withNextGuests(sale) : { ...sale, closed: isKnown };
    } catch {
      return undefined;
    }
  }

  /** A sale that is stored here is booked on its own check alone. */
  private isOfOthers(desk: Desk, { order_no }: IngenicoReceiptSale): boolean {
    return !this.isStored(order_no) && isOfNextGuests(desk, order_no);
  }

  private isStored(orderNo: string): boolean {
    return this.pending.list().some((sale) => sale.orderNo === orderNo);
  }

  /**
   * An old bridge or device may not know the question, and says why when it can't sell. One that does not answer it, or is
   * at work, is not asked for money either.
   */
  private afterFailure(coming: Coming, error: unknown, duration_ms: number): Readiness {
    const { terminal } = coming;
    const failure = bridgeFailure(error);
    this.log(coming, 'check_failed', { duration_ms, error: failure });
    if (isBridgeDown(failure)) return this.stop(this.words.text('BRIDGE_DOWN'));
    if (error instanceof NoReading && error.errcode && !provesNothing(error.errcode)) return 'ready';
    if (failure.status >= 400 && failure.status !== 502 && failure.status !== 504) return 'ready';
    const busy = error instanceof IngenicoDeviceBusyError ? error : this.ingenico.deviceBusy(terminal);
    return this.stop(busy ? this.words.busyText(busy) : this.words.text('PRECHECK_NO_ANSWER'));
  }

  private async takeBack(leftover: Leftover): Promise<Readiness> {
    const { terminal, receipt, sale, toast } = leftover;
    const paid = this.words.money(receipt.TotalReceiptPayment);
    const shallVoid = await this.ask(leftover, {
      title: this.words.text('OPEN_RECEIPT_TITLE'),
      lines: [
        this.words.text('OPEN_RECEIPT_MSG'),
        this.words.describe(receipt, sale?.desk_name),
        isPaid(receipt) ? this.words.text('OPEN_RECEIPT_PAID_WARN', { paid }) : '',
      ],
      no: 'OPEN_RECEIPT_KEEP',
      yes: 'OPEN_RECEIPT_VOID',
      danger: isPaid(receipt),
    });
    if (!shallVoid) {
      this.log(leftover, 'abandoned', { open_receipt: receipt });
      return 'stop';
    }
    toast.show('checking', CHECKING);
    const now = await this.readAgain(leftover);
    if (!now) return this.stop(this.words.text('PRECHECK_NO_ANSWER'));
    // Its guest may have paid more while somebody was thinking, or another till has ended it.
    if (!isOpen(now)) return 'ready';
    if (!isSameReading(now, receipt)) return this.endOpen(leftover, now);
    try {
      const result = await this.ingenico.voidAll(terminal);
      this.log(leftover, result.status ? 'voided' : 'void_failed', { open_receipt: receipt, result });
      if (!result.status) return this.stop(this.words.reasonOf(result));
    } catch (error) {
      this.log(leftover, 'void_failed', { open_receipt: receipt, error: bridgeFailure(error) });
      return this.stop(this.words.text('BRIDGE_UNREACHABLE_NOT_SENT', { url: terminal.ip }));
    }
    if (sale) this.pending.remove(sale.order_no);
    if (isPaid(receipt)) {
      const desk = this.words.nameOf(receipt, sale?.desk_name);
      const options = { duration: Infinity, closeButton: true };
      this.toasts.always.warning('ORDERS_V2.INGENICO.GIVE_BACK', { desk, paid }, options);
    } else this.toasts.always.success('ORDERS_V2.INGENICO.RECEIPT_VOIDED');
    return 'ready';
  }

  /** Null when the device does not show its receipt. */
  private async readAgain(leftover: Leftover): Promise<IngenicoOpenReceipt | null> {
    try {
      return await this.ingenico.openReceipt(leftover.terminal);
    } catch (error) {
      this.log(leftover, 'check_failed', { error: bridgeFailure(error) });
      return null;
    }
  }

  /** All was paid and nothing printed: the receipt can't be taken back, and its payment may not stand in the books yet. */
  private async finish(leftover: Leftover): Promise<Readiness> {
    const { terminal, receipt, sale, permit, toast } = leftover;
    const { closed, hasNextGuests } = sale ?? { closed: true };
    const whenClosed = hasNextGuests ? 'PAID_RECEIPT_NEXT_GUESTS' : 'PAID_RECEIPT_NO_DESK';
    const shallPrint = await this.ask(leftover, {
      title: this.words.text('PAID_RECEIPT_TITLE'),
      lines: [
        this.words.text('PAID_RECEIPT_MSG'),
        this.words.describe(receipt, sale?.desk_name),
        this.words.text(closed ? whenClosed : 'PAID_RECEIPT_WILL_CLOSE'),
      ],
      no: 'OPEN_RECEIPT_KEEP',
      yes: 'PAID_RECEIPT_FINALIZE',
    });
    const about = { open_receipt: receipt, sale };
    if (!shallPrint) {
      this.log(leftover, 'abandoned', about);
      return 'stop';
    }
    // Its desk is paid already, or nobody knows whose it was.
    const isBooked = !sale?.desk_id || !sale.pays.length || sale.closed;
    const desk = isBooked ? null : await this.tables.getTable(sale.desk_id, silently).catch(() => null);
    if (!isBooked && !desk) return this.stop('PAY_TOAST.NO_ANSWER');
    // They sat down while somebody was thinking: the question was about another check.
    if (desk && this.isOfOthers(desk, sale!))
      return this.finish({ ...leftover, sale: withNextGuests(sale!) });
    const owed = desk && this.writeDown(desk, sale!, terminal, receipt);
    toast.show('checking', CHECKING);
    try {
      const result = await this.ingenico.paymentResume(terminal, []);
      this.log(leftover, isCompleted(result) ? 'finalized' : 'finalize_failed', { ...about, result });
      if (!isCompleted(result)) return this.stop(this.words.reasonOf(result));
      toast.close();
      // What this very desk still owes is read right before the money.
      return owed ? await this.book(owed, takenWord(sale!.pays, result), permit) : 'ready';
    } catch (error) {
      this.log(leftover, 'finalize_failed', { ...about, error: bridgeFailure(error) });
      return this.stop(this.words.text('PRECHECK_NO_ANSWER'));
    } finally {
      if (owed) this.pending.markInactive(owed.orderNo);
    }
  }

  /** The money is there, whatever becomes of the paper: from here on the till records it. */
  private writeDown(
    desk: Desk,
    { order_no: orderNo, pays: split, selected_unique_ids: lines, invoice }: IngenicoReceiptSale,
    terminal: IngenicoTerminal,
    receipt: IngenicoOpenReceipt,
  ): Owed {
    const { confirmPayload } = takenWord(split, null, receipt);
    const isKnown = this.isStored(orderNo);
    if (!isKnown) {
      const { pays } = confirmPayload;
      const total = fromMinor(receipt.TotalReceiptAmount);
      const payment = { from: 'dialog', pays, sum: total, part: null, accountId: '' } as const;
      const details: IngenicoDetails = { total, ticket: 'sale', split, extras: { invoice } };
      this.pending.addCharged(desk, payment, {
        kind: 'ingenico',
        terminal: { ...deviceInfo(terminal) },
        orderNo,
        details,
      });
    }
    this.pending.markActive(orderNo);
    const part = !isKnown && lines && { partial: true, lines };
    this.pending.update(orderNo, { confirmPayload, ...part });
    this.progress.happened(orderNo, 'taken');
    return { desk, orderNo };
  }

  private async book(
    { desk, orderNo }: Owed,
    word: ReturnType<typeof takenWord>,
    permit: SalePermit,
  ): Promise<Readiness> {
    const isOwn = desk._id === permit.id;
    const book = (ofDesk: SalePermit) =>
      this.pending.book(ofDesk, orderNo, desk, word, { isFoundOut: true, isAtTill: isOwn });
    const outcome = await (isOwn ? book(permit) : this.guard.run(desk._id, book));
    if (isOwn && outcome !== 'part') return outcome === 'paid' ? 'paid' : 'stop';
    const isDone = outcome === 'paid' || outcome === 'part';
    if (isDone) this.toasts.always.success('ORDERS_V2.INGENICO.PAID_RECEIPT_CLOSED', { desk: desk.name });
    else this.toasts.always.warning('ORDERS_V2.INGENICO.PAID_NOT_CLOSED', { desk: desk.name });
    return 'ready';
  }

  private ask({ permit, deskName }: Coming, question: Question): Promise<boolean | null> {
    return this.questions.ask(permit, deskName, () => this.words.ask(question));
  }

  private stop(text: string): 'stop' {
    this.toasts.always.error(text);
    return 'stop';
  }

  private log({ terminal, permit }: Coming, outcome: string, more: ServerRecord): void {
    const about = { desk_id: permit.id, step: 'precheck', outcome };
    this.ingenico.logDeviceResult(terminal, { ...about, ...more });
  }
}

/** Nothing is booked on their check. */
const withNextGuests = (sale: IngenicoReceiptSale): LeftSale => ({
  ...sale,
  closed: true,
  hasNextGuests: true,
});

const wordsFor = ({ name, ip, device = '' }: IngenicoTerminal, got: string) => ({
  name: name || device || ip,
  url: ip,
  device,
  got,
});
