import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { checkTotals } from '../../checks/check-totals';
import { savedDiscount } from '../../checks/discount';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { isSet, recordOf, textOf } from '../../core/records/server-record';
import { followWrite } from '../../core/requests/follow-write';
import { MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { pauseFor } from '../../core/requests/pause-for';
import { isRealNo } from '../../core/requests/real-no';
import { Refusal, aboutMoney } from '../../core/requests/server-calls';
import { ServerFailure } from '../../core/requests/server-failures';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { BookingWitness, BookingWitnesses, eventOf } from '../books/booking-witness';
import { CheckHistory } from '../books/check-history';
import { namesOf, paidOnlineOf } from '../books/guests-meanwhile';
import { OrdersAfterDiscount } from '../sale/orders-after-discount';
import { SaleQuestions } from '../sale/sale-questions';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { StoredPayment, isOfDebt } from './stored-payment';
import { checkOn } from './new-stored-payment';
import { discountWithLateOrders } from './late-orders';
import { PaymentProgress } from './payment-progress';
import { paymentShelf } from './payment-shelf';
import type { PaymentEvent } from './payment-state';
import { SoldUnits, soldAndOpen } from './sold-units';

/** After "no answer" nobody knows yet; the sale may be recorded once more, after the next reading. */
export type BookingEnd = Extract<
  PaymentEvent,
  'booked' | 'over' | 'moved' | 'crowded' | 'refused' | 'no answer'
>;

/** Before the first try and those after it. */
const PAUSES_MS = [0, 2_000, 4_000, 8_000];
const WAITING = 'pavo-closing';

/** Has the server write down what a device has taken: once, and only what was sold. */
@Injectable({ providedIn: 'root' })
export class DeviceBooking {
  private readonly progress = inject(PaymentProgress);
  private readonly payments = paymentShelf();
  private readonly questions = inject(SaleQuestions);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly live = inject(LiveDesks);
  private readonly witnesses = inject(BookingWitnesses);
  private readonly history = inject(CheckHistory);
  private readonly laterOrders = inject(OrdersAfterDiscount);
  private readonly currency = inject(CurrencyStateService);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);

  /**
   * Records a stored sale whose money the device has. It goes on until that is done, the check is gone, or a person has
   * had enough: then the sale stays stored, and the answer is "no answer".
   */
  async ensureDeskClosed(permit: SalePermit, { orderNo }: StoredPayment): Promise<BookingEnd> {
    for (;;) {
      this.guard.enterPhase(permit, 'booking');
      const end = await this.tryAll(orderNo);
      if (end === 'moved') {
        this.progress.happened(orderNo, end);
        const sale = this.payments.find(orderNo);
        // A server that only frees the table has left the check of these guests open.
        if (!sale || this.progress.requests(sale).onlyFrees) return end;
        continue;
      }
      const isOver = end === 'booked' || end === 'over' || end === 'crowded';
      if (isOver || !this.payments.find(orderNo)) return end;
      const { deskName } = this.payments.find(orderNo)!;
      if (!(await this.questions.ask(permit, deskName, () => this.shallTryAgain(orderNo))))
        return 'no answer';
    }
  }

  /** One try. Whoever repeats it leaves the server some time. */
  async tryOnce(orderNo: string): Promise<BookingEnd> {
    const sale = this.payments.find(orderNo);
    // The session is over: the sale waits on the device for the next one.
    if (!sale) return 'no answer';
    try {
      return sale.partial ? await this.recordPart(sale) : await this.recordAll(sale);
    } catch (error) {
      console.warn('[Odeme] cihaz satışı henüz kaydedilemedi', orderNo, error);
      return 'no answer';
    }
  }

  /** What there is to pay by now, as far as this till knows: for a sale that the server records by itself. */
  noteOwed(orderNo: string): void {
    const sale = this.payments.find(orderNo);
    const { own, owed } = sale ? unitsOn(this.live.find(sale.deskId), sale) : NOTHING;
    if (own.length) this.payments.change(orderNo, { owed });
  }

  /**
   * What the desk says of a sale about which the device says nothing. "booked" is possible where the server does it by itself;
   * with `isRecorded` it says that it has, and only somebody's name stands against that.
   */
  async lookAtCheck(sale: StoredPayment, isRecorded = false): Promise<'open' | 'booked' | 'moved' | 'over'> {
    try {
      if ((await this.look(sale)).own.length) return 'open';
      const device = this.progress.requests(sale);
      if (isOfDebt(sale) && isSet(sale.details['payment_reference'])) {
        // No log says who paid a debt. As long as the device asks for the money it was somebody else, and it shall stop asking.
        const word = await device.ask(sale);
        return word.is === 'not known' && word.isOngoing ? 'over' : 'open';
      }
      const sentAt = device.onlyFrees ? sale.createdAt : undefined;
      return await this.endOf({ ...sale, sentAt }, isRecorded);
    } catch {
      return 'open';
    }
  }

  /** The same right after the money, for whoever waits at the till: mostly the log shows at once that nobody was faster. */
  async lookAtRecorded(sale: StoredPayment): ReturnType<DeviceBooking['lookAtCheck']> {
    const { check, deskId } = sale;
    const wasFaster = check && !isOfDebt(sale) && this.history.isEnded(check, deskId).catch(() => false);
    return (await wasFaster) ? this.lookAtCheck(sale, true) : 'booked';
  }

  /** Whether an earlier try has booked a part after all. */
  async hasBookedPart(sale: StoredPayment): Promise<boolean> {
    if (!sale.sentAt || !sale.paidBefore) return false;
    const witness = this.witnessOf(sale, sale.paidBefore);
    return (await witness.look().catch(() => false)) && witness.endedBy() === null;
  }

  private async tryAll(orderNo: string): Promise<BookingEnd> {
    let end: BookingEnd = 'no answer';
    try {
      // A part takes its time by itself.
      for (const pause of this.payments.find(orderNo)?.partial ? [0] : PAUSES_MS) {
        if (pause) this.sayWaiting();
        await pauseFor(pause);
        end = await this.tryOnce(orderNo);
        if (end !== 'no answer') break;
      }
    } finally {
      this.toasts.dismiss(WAITING);
    }
    return end;
  }

  /** As long as lines of the sale are open it stands in no book. Another check, or one without them, has ended. */
  private async recordAll(sale: StoredPayment): Promise<BookingEnd> {
    const found = await this.look(sale);
    const { own, hasOthers, now } = found;
    if (!own.length) return this.endOf(sale);
    const device = this.progress.requests(sale);
    if (hasOthers && device.onlyFrees) {
      if (now && savedDiscount(now.adisyon).fixedTotal) await this.laterOrders.end(now);
      return 'crowded';
    }
    // One that names no lines may still be on its way, and would take along what was ordered since.
    const isOld = !sale.sentAt || Date.now() - sale.sentAt > MAY_ARRIVE_MS;
    if (hasOthers && !isOld) return 'no answer';
    if (now) await this.chargeLateOrders(now, sale);
    const sent = this.payments.change(sale.orderNo, {
      sentAt: Date.now(),
      isRestOpen: hasOthers,
      ...(!device.onlyFrees && { owed: owedFor(sale, found) }),
    });
    this.progress.happened(sale.orderNo, 'sent');
    if (!sent) return 'no answer';
    try {
      await device.record(sale, hasOthers ? own : null);
      return 'booked';
    } catch (error) {
      if (saysCheckChanged(error)) return await this.endOf(sale);
      if (!isRealNo(error)) throw error;
      // It may have been the second try of one that arrived.
      const after = await this.look(sale);
      // What was paid of a debt stands in no log: this first try has not paid it.
      return after.own.length ? 'refused' : this.endOf(isOfDebt(sale) ? sale : sent);
    }
  }

  /** Nothing but a new entry among the payments shows that a part was booked, and it may take a minute to appear. */
  private async recordPart(sale: StoredPayment): Promise<BookingEnd> {
    const { orderNo, deskId, sentAt } = sale;
    const paidBefore =
      sale.paidBefore ?? (await this.deskChanges.getDeskPayments(deskId))?.payments.map(({ id }) => id);
    if (!paidBefore) return 'no answer';
    const earlier = sentAt ? await this.follow(null, this.witnessOf(sale, paidBefore), sentAt) : 'missing';
    if (earlier !== 'missing') return earlier;
    const found = await this.look(sale);
    const { own, now } = found;
    // Another till has taken other money for all of it.
    if (!own.length) return this.moveWithGuests(sale);
    if (now) await this.chargeLateOrders(now, sale);
    const owed = owedFor(sale, found);
    const sent = this.payments.change(orderNo, { paidBefore, sentAt: Date.now(), owed, lines: own });
    this.progress.happened(orderNo, 'sent');
    if (!sent) return 'no answer';
    let isOtherCheck = false;
    const write = this.progress
      .requests(sale)
      .record(sent, own)
      .catch((error: unknown) => {
        isOtherCheck = saysCheckChanged(error);
        throw isOtherCheck ? new Refusal() : error;
      });
    const end = await this.follow(write, this.witnessOf(sent, paidBefore), Date.now());
    if (isOtherCheck) return this.moveWithGuests(sale);
    return end === 'missing' ? 'no answer' : end;
  }

  private witnessOf(sale: StoredPayment, paidBefore: readonly string[]): BookingWitness {
    const { lines: keys, items = [], confirmPayload, orderNo } = sale;
    const pays = confirmPayload?.pays ?? {};
    const part = { check: { items }, keys, pays, staff: '', orderNo };
    return this.witnesses.ofPart(sale, paidBefore, part);
  }

  /** "open" when the server has not answered for a minute, "missing" when it has no such payment. */
  private async follow(
    write: Promise<unknown> | null,
    witness: BookingWitness,
    sentAt: number,
  ): Promise<BookingEnd | 'missing'> {
    const end = new AbortController();
    const timer = setTimeout(() => end.abort(), MAY_ARRIVE_MS);
    const options = { age: Date.now() - sentAt, signal: end.signal };
    const { fate, firstWord } = followWrite(write, () => witness.look(), options);
    if (!(await firstWord)) this.sayWaiting();
    const known = await fate.finally(() => clearTimeout(timer));
    return known.is === 'dropped' ? 'no answer' : eventOf(known, witness);
  }

  /** They stay on the table when the money is booked, and would stand there for nothing. */
  private async chargeLateOrders(now: Desk, { orderNo, reading }: StoredPayment): Promise<void> {
    const id = `late-orders-${orderNo}`;
    const discount = discountWithLateOrders(now.adisyon, reading);
    // An earlier try may have told people to collect what the table asks for by now.
    if (!discount || (await this.laterOrders.keep(now, discount))) return this.toasts.dismiss(id);
    // The money is booked all the same.
    const late = now.adisyon.items.filter(
      (item) => isActive(item) && !reading?.lineIds.includes(item.unique_id),
    );
    const amount = this.currency.format(discount.total - (savedDiscount(now.adisyon).fixedTotal ?? 0));
    const words = { desk: now.name, items: namesOf(late), amount };
    this.toasts.always.warning('PAY_TOAST.ORDERED_MEANWHILE', words, { id, duration: Infinity });
  }

  /** What the desk has open of the sale, by the server's own record. */
  private async look(sale: StoredPayment): Promise<Found> {
    const { deskId, isTemp, lines, payAmount } = sale;
    const isOwed = await this.progress.requests(sale).isOwed?.(sale);
    if (isOwed !== undefined)
      return { own: isOwed ? lines : [], hasOthers: false, owed: payAmount, now: null };
    const { now } = await this.tables.look(deskId, aboutMoney);
    if (!now && !isTemp) throw new Error('The server does not show the desk');
    return { ...unitsOn(now, sale), now };
  }

  /** Nothing of the sale is open at its table. */
  private async endOf(sale: StoredPayment, isRecorded = false): Promise<'booked' | 'moved' | 'over'> {
    const { orderNo, deskId, check, sentAt, confirmPayload, originalPays, cariUserId } = sale;
    if (isOfDebt(sale)) return sentAt ? 'booked' : 'over';
    const trace = { pays: confirmPayload?.pays ?? originalPays, accountId: cariUserId ?? '', orderNo };
    // Another till may have found the money on the device, and told the server.
    const endedBy = sentAt && check ? await this.history.endedBy(check, deskId, trace) : null;
    const isBooked = sentAt
      ? endedBy === null || (isRecorded && !endedBy)
      : await this.history.knowsSale(deskId, orderNo);
    return isBooked ? 'booked' : this.moveWithGuests(sale);
  }

  /** The lines are open nowhere, or at the table to which the guests have gone: they take what they have paid along. */
  private async moveWithGuests({ orderNo, check, lines }: StoredPayment): Promise<'moved' | 'over'> {
    const desk = await this.witnesses.whereWholeCheckMoved(check, lines);
    if (!desk || !soldAndOpen({ lines }, desk.adisyon).own.length) return 'over';
    this.payments.change(orderNo, checkOn(desk));
    return 'moved';
  }

  private sayWaiting(): void {
    this.toasts.always.info('ORDERS_V2.CREATE_PAGE_HC.DESK_CLOSING_WAITING', undefined, waiting);
  }

  private shallTryAgain(orderNo: string): Promise<boolean> {
    const text = (key: string) => this.translations.text(`ORDERS_V2.CREATE_PAGE_HC.${key}`);
    const isWhole = !this.payments.find(orderNo)?.partial;
    return this.confirm.ask({
      title: text('CLOSE_FAILED_RETRY_CONFIRM'),
      text: text(isWhole ? 'CLOSE_FAILED_AUTO_SAVE_HINT' : 'CLOSE_FAILED_MANUAL_HINT'),
      confirm: text('TRY_AGAIN'),
    });
  }
}

const waiting = { id: WAITING, duration: Infinity, dismissible: false };

/** What of a sale is open, and the desk that was read for it. */
type Found = SoldUnits & { now: Desk | null };

const NOTHING: SoldUnits = { own: [], hasOthers: false, owed: 0 };

/**
 * What there was to pay for the lines of a sale. An amount that came off during the payment is left to the others: whatever was
 * paid too much makes the rest cheaper. None came where the check costs less than the total that its discount has led to.
 */
function owedFor(
  { payAmount, discount: extra, reading }: StoredPayment,
  { owed, hasOthers, now }: Found,
): number {
  const discount = now?.adisyon.discount;
  if (!hasOthers || extra || !discount || discount.type === 'percent') return owed;
  const whole = discountWithLateOrders(now.adisyon, reading)?.total ?? checkTotals(now.adisyon).netTotal;
  return whole < discount.t ? owed : Math.max(owed, Math.min(payAmount, whole - paidOnlineOf(now)));
}

/** Other guests have another check. A number that this one did not have yet when it was paid says nothing. */
function unitsOn(now: Desk | null, sale: StoredPayment): SoldUnits {
  const { deskId, check, adisyon } = sale;
  const isSame =
    now?._id === deskId &&
    (!check || sameCheck(check, checkIdentity(now))) &&
    (!textOf(adisyon.tsm_no) || textOf(now.adisyon['tsm_no']) === textOf(adisyon.tsm_no));
  return isSame ? soldAndOpen(sale, now.adisyon) : NOTHING;
}

/** The server has compared the checks itself. */
const saysCheckChanged = (error: unknown): boolean =>
  error instanceof ServerFailure && isSet(recordOf(error.data)?.['adisyon_changed']);
