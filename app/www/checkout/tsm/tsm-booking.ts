import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { checkIdentity, sameCheck } from '../../checks/check-identity';
import { CheckLog, isWholePayment, movedTo } from '../../checks/check-log';
import { Desk } from '../../checks/desk';
import { Duties } from '../../core/duties/duties';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { ServerRecord, isSet } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { Refusal, aboutMoney } from '../../core/requests/server-calls';
import { serverNow } from '../../core/session/server-clock';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { BillPrinting } from '../bills/bill-printing';
import { CheckHistory } from '../books/check-history';
import { DeskPayments } from '../books/desk-payments';
import { openUnits, soldAndOpen } from '../stored-payments/sold-units';
import { PaysMap } from '../payment';
import { withPlatformPart } from '../books/platform-part';
import { SalePermit } from '../sale/sale-guard';
import { UnpaidNotices } from '../books/unpaid-notices';
import { TsmPayment, readTsmPayment } from './tsm-payment';
import { TsmReceipt, paysOfReceipt } from './tsm-receipt';

/** Whoever closes a table writes it into the log a moment later. */
const LOG_DELAY_MS = 5_000;
/** The server may need a moment to close a check. */
const CLOSE_AGAIN_MS = 400;
const SAME_GUESTS_MS = 60_000;

/** A payment on its way into the books. */
export interface TsmAttempt {
  payment: TsmPayment;
  receipt: TsmReceipt;
  /** Somebody has closed the check that was paid. */
  isClosed?: boolean;
  /** Whoever opens the table later has opened it for the next guests. */
  visit: number;
  /** What was told to the server; the answer may have got lost. */
  sent?: Sent;
  /** This till has written it down, and said so. */
  isBookedHere?: boolean;
}

interface Sent {
  desk: Desk;
  pays: PaysMap;
  /** What the check came to. */
  owed: number;
  /** The guests had paid all of it by phone before the till heard of the terminal's money. */
  isPaidTwice: boolean;
  bill: Uint8Array | null;
  at: number;
}

/** Closes a table with what its guests have paid at a card terminal. */
@Injectable({ providedIn: 'root' })
export class TsmBooking {
  private readonly duties = inject(Duties).of('tsm', readTsmPayment);
  private readonly payments = inject(DeskPayments);
  private readonly bills = inject(BillPrinting);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly basket = inject(BasketService);
  private readonly logs = inject(CheckLogs);
  private readonly history = inject(CheckHistory);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);

  /** May be repeated after any failure. False when the check that was paid is not open any more. */
  async book(permit: SalePermit, attempt: TsmAttempt): Promise<boolean> {
    const { payment, receipt } = attempt;
    const before = await this.bills.paymentsBefore({ _id: payment.deskId });
    const desk = await this.tables.getTable(payment.deskId, aboutMoney);
    // Only the log knows whether somebody has deleted it with its check.
    if (!desk) throw new Refusal({ message: `Desk not found or unavailable: ${payment.deskId}` });
    attempt.isClosed = !this.isOpen(payment, desk);
    if (attempt.isClosed) return false;
    const { remaining_total, online_pays } = desk.adisyon;
    const isPaidTwice = !remaining_total && online_pays.length > 0;
    const owed = remaining_total || receipt.amount;
    const pays = paysOfReceipt(receipt, owed);
    if (!Object.keys(pays).length) throw new Error('TSM payment method could not be matched.');
    const bill = this.bills.prepareClosingBill(desk, before);
    attempt.sent = { desk, pays: withPlatformPart(desk, pays), owed, isPaidTwice, bill, at: Date.now() };
    const answer = await this.payments.tellTsm(permit, desk, attempt.sent.pays, payment.id);
    // Another till may have been faster.
    if (!isSet(answer?.['already_processed'])) this.conclude(attempt, answer);
    await this.makeSureOfClosing(permit, attempt.sent, payment);
    await this.leave(attempt);
    return true;
  }

  /**
   * This till had no yes. False when the check is open still, or was closed with other money: the guests may have paid
   * twice.
   */
  async isInBooks(attempt: TsmAttempt): Promise<boolean> {
    const { id, deskId, shownCheck, check = shownCheck } = attempt.payment;
    await pauseFor(LOG_DELAY_MS);
    const log = await (check ? this.logs.logOf(check) : this.logSince(deskId));
    const isToldElsewhere = log.some(({ tsmId }) => tsmId === id);
    if (!isToldElsewhere) {
      const isClosedOtherwise = check
        ? (await this.history.endedBy(check, deskId, { tsmId: id })) !== null
        : isOfOthers(attempt.payment, log);
      if (!attempt.isClosed || isClosedOtherwise) return false;
      if (attempt.sent) this.conclude(attempt, null);
    }
    await this.leave(attempt);
    return true;
  }

  /** What was done at a table last, and then where its guests sit by now. */
  private async logSince(deskId: string): Promise<CheckLog> {
    const log = await this.logs.logAt(deskId);
    const target = whereGone(log, deskId);
    return target ? [...log, ...(await this.logs.logAt(target))] : log;
  }

  /** Nobody keeps guests at their table while they pay there. False unless they have left it with their whole check. */
  async moveWithGuests({ payment }: TsmAttempt): Promise<boolean> {
    const { deskId, check: paid = payment.shownCheck } = payment;
    await untilLogged();
    const log = await this.logs.logAt(deskId);
    const target = whereGone(log, deskId);
    const desk = target ? await this.tables.getTable(target, aboutMoney) : null;
    const check = checkIdentity(desk);
    if (!desk || !check || check.number !== lastNumberIn(log) || (paid && !sameCheck(check, paid)))
      return false;
    Object.assign(payment, { deskId: desk._id, deskName: desk.name, check });
    return true;
  }

  private isOpen(payment: TsmPayment, desk: Desk): boolean {
    const check = checkIdentity(desk);
    if (!payment.check) {
      // This till was off since: these may be other guests.
      if (isOld(payment) && !sameCheck(check, payment.shownCheck ?? null)) return false;
      payment.check = check ?? undefined;
      payment.deskName = desk.name;
      this.duties.change(payment.id, payment);
    }
    const { items, total_price } = desk.adisyon;
    return sameCheck(check, payment.check ?? null) && (items.some(isActive) || total_price > 0);
  }

  /** What only the till does that was the first to write the payment down. */
  private conclude(attempt: TsmAttempt, answer: ServerRecord | null): void {
    attempt.isBookedHere = true;
    const { receipt } = attempt;
    const { id } = attempt.payment;
    const { desk, pays, owed, isPaidTwice, bill, at } = attempt.sent!;
    this.payments.tsmBooked(desk, pays, id, { answer, startedAt: at });
    void this.bills.print(bill);
    if (isPaidTwice) {
      const params = { desk: desk.name, amount: this.currency.format(receipt.amount) };
      this.toasts.always.warning('PAY_TOAST.PAID_MEANWHILE', params, { duration: Infinity });
    }
    if (Math.abs(owed - receipt.amount) <= 0.009) return;
    const sums = { receipt: this.currency.format(receipt.amount), booked: this.currency.format(owed) };
    const toast = { id: `tsm-difference-${id}`, duration: Infinity };
    this.toasts.always.warning('PAY_TOAST.TERMINAL_DIFFERS', { desk: desk.name, ...sums }, toast);
  }

  private async makeSureOfClosing(
    permit: SalePermit,
    { desk, pays }: Sent,
    { id, check }: TsmPayment,
  ): Promise<void> {
    const sold = { lines: openUnits(desk.adisyon) };
    const read = () => this.tables.getTable(desk._id, aboutMoney).catch(() => null);
    const isLeftOpen = (now: Desk | null) =>
      !!now && sameCheck(checkIdentity(now), check ?? null) && soldAndOpen(sold, now.adisyon).own.length > 0;
    if (!isLeftOpen(await read())) return;
    await pauseFor(CLOSE_AGAIN_MS);
    await this.payments.tellTsm(permit, desk, pays, id);
    if (isLeftOpen(await read())) this.unpaid.sayNotClosed(desk);
  }

  /** Whoever works at this table here stays as long as there is something to do. */
  private async leave({ visit, payment, isBookedHere }: TsmAttempt): Promise<void> {
    const open = this.tables.getSelectedTable();
    if (open?._id !== payment.deskId || visit !== this.tables.visit()) return;
    const isInUse = open.adisyon.items.some(isActive) || this.basket.unsentItems().length > 0;
    if (isInUse) return;
    // Another till has booked it: here the table would vanish without a word.
    if (!isBookedHere) this.toasts.always.success('PAY_TOAST.TERMINAL_PAID', { desk: open.name });
    await this.leaving.leave(open, 'paid');
  }
}

/** The table to which the last guests have gone with their whole check; '' when they have paid, or nobody says so. */
function whereGone(log: CheckLog, deskId: string): string {
  const end = log.find((step) => isWholePayment(step) || movedTo([step]));
  // Others may have come since.
  const target = end?.checkNumber === lastNumberIn(log) ? movedTo([end]) : '';
  return target === deskId ? '' : target;
}

const lastNumberIn = (log: CheckLog): number => log.find(({ checkNumber }) => checkNumber)?.checkNumber ?? 0;

/** At a table of which this till knew no check, the latest one that was closed is the one that was paid. */
const isOfOthers = (payment: TsmPayment, log: CheckLog): boolean =>
  isOld(payment) ||
  !!whereGone(log, payment.deskId) ||
  log.some(
    (step) => isWholePayment(step) && serverNow() - step.time < Date.now() - payment.heardAt + SAME_GUESTS_MS,
  );

const isOld = ({ heardAt }: TsmPayment): boolean => Date.now() - heardAt > SAME_GUESTS_MS;
