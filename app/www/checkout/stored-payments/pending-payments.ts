import { DestroyRef, Injectable, computed, effect, inject, untracked } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { DutyHeir } from '../../core/duties/duties';
import { textOf } from '../../core/records/server-record';
import { aboutMoney } from '../../core/requests/server-calls';
import { untilOnDisk } from '../../core/storage/journal';
import { isStorageInUse } from '../../core/storage/storage-reserve';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { WaitingDishesQuestion } from '../../sending/waiting-dishes-question';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { DeskPayments } from '../books/desk-payments';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { EarlierPavoSales } from '../pavo/earlier-pavo-sales';
import { Payment, PaymentOutcome } from '../payment';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { BookedSales } from './booked-sales';
import { DeviceBooking } from './device-booking';
import { reasonOf } from './handed-over';
import { StoredPayment, DeviceWord, isOfDebt, isOfDevice, isOpenSale, isOverSale } from './stored-payment';
import { PaymentNotices } from './payment-notices';
import type { DeviceToast } from './device-toast';
import { arrivalOf } from './find-out';
import { DesksBeingPaid } from './desks-being-paid';
import { NewSale, OwnDetails, newStoredPayment, newSaleWithoutDesk } from './new-stored-payment';
import { PaidDesks } from './paid-desks';
import { PaymentProgress } from './payment-progress';
import { paymentShelf } from './payment-shelf';
import { PaymentEvent, isTaken, todoFor } from './payment-state';

const EVERY_MS = 30_000;

type DeskPayment =
  | 'none'
  /** One is stored, and nobody is at work on it: the table may still be closed with it. */
  | 'unsettled'
  /** Somebody takes money or moves the guests, or the money is there and the books may have it already. */
  | 'under way';

/**
 * Sales on payment devices, from the moment before they are sent until they stand in the books. A road writes its sale
 * down with `add`, asks the device, and ends with `book` or, once the device has said that it took nothing, with `remove`.
 * Whatever else happens the sale stays stored, and is settled here when the road has called `markInactive`.
 */
@Injectable({ providedIn: 'root' })
export class PendingPayments implements SessionStore, DutyHeir {
  private readonly store = paymentShelf();
  private readonly progress = inject(PaymentProgress);
  private readonly storage = inject(TokenStorageService);
  private readonly booking = inject(DeviceBooking);
  private readonly booked = inject(BookedSales);
  private readonly paidDesks = inject(PaidDesks);
  private readonly notices = inject(PaymentNotices);
  private readonly heldDesks = inject(DesksBeingPaid);
  private readonly earlier = inject(EarlierPavoSales);
  private readonly waitingDishes = inject(WaitingDishesQuestion);
  private readonly payments = inject(DeskPayments);
  private readonly invoices = inject(ArmedInvoice);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly toasts = inject(OrderToasts);

  /** What a road is at work on. */
  private readonly active = new Set<string>();
  private readonly timer = new RepeatedTask(EVERY_MS, () => this.resolveAll());
  private isResolving = false;
  /** Something has happened since the last pass began. */
  private isDueAgain = false;

  readonly list = this.store.own;

  /** Those whose check is not at their table any more: nobody waits for the next pass there. */
  private readonly withoutCheck = computed(() =>
    this.list()
      .filter((sale) => isOfDevice(sale) && isOpenSale(sale) && sale.check)
      .filter(({ deskId, check }) => {
        const now = this.live.find(deskId);
        return now && !sameCheck(checkIdentity(now), check);
      })
      .map(({ orderNo }) => orderNo)
      .join(),
  );

  constructor() {
    effect(() => {
      if (this.withoutCheck()) untracked(() => void this.resolveAll());
    });
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  /**
   * `desk` is as it was read right before the money. The road looks after the sale until `markInactive`. Null when no money
   * may be taken, since a reload would forget it: the person has been told.
   */
  async add(desk: Desk, payment: Payment, own: OwnDetails): Promise<StoredPayment | null> {
    const sale = this.addCharged(desk, payment, own);
    await untilOnDisk();
    // Where a browser stores nothing at all, nobody could ever pay.
    if (this.store.isKept(sale.id) || !isStorageInUse()) return sale;
    this.remove(sale.id);
    this.toasts.always.error('PAY_TOAST.NO_ROOM');
    return null;
  }

  /** The same for money that is there already. */
  addCharged(desk: Desk, payment: Payment, own: OwnDetails): StoredPayment {
    return this.keep(newStoredPayment(desk, payment, own));
  }

  /** The same for what belongs to no table. Of it only the server has to hear. */
  async addWithoutDesk(own: Parameters<typeof newSaleWithoutDesk>[0]): Promise<StoredPayment> {
    const sale = this.keep(newSaleWithoutDesk(own));
    await untilOnDisk();
    return sale;
  }

  /** The device has said its word, or says none: from here on the server is told, now and until it has heard. */
  tellServer(orderNo: string): Promise<void> {
    this.markInactive(orderNo);
    return this.resolve(orderNo);
  }

  update(orderNo: string, patch: Partial<StoredPayment>): void {
    this.store.change(orderNo, patch);
  }

  /** The device has taken nothing, or the payment stands in the books. */
  remove(orderNo: string): void {
    this.store.end(orderNo);
    this.active.delete(orderNo);
    // Also after the end of the session: what was said waits for the next one.
    this.notices.forget({ orderNo });
  }

  /**
   * The device has taken nothing, and yet nobody can simply try again: says why. The check may have ended or moved meanwhile,
   * and an earlier card of the same table may be in that very terminal.
   */
  sayWhyNotAgain(orderNo: string): boolean {
    const sale = this.store.find(orderNo);
    if (!sale?.deskId || isOfDebt(sale)) return false;
    const { check } = sale.state;
    const hasEarlier = this.unsettled(sale.deskId).some((one) => one !== sale && isAsked(one));
    if (check === 'open' && !hasEarlier) return false;
    const why = { open: 'TERMINAL_BUSY', over: 'CLOSED_MEANWHILE', moved: 'MOVED_MEANWHILE' }[check];
    this.toasts.always.warning(`PAY_TOAST.${why}`, { desk: sale.deskName });
    return true;
  }

  /** Somebody has cancelled it, and the device may ask for the money still. */
  giveUp(orderNo: string): void {
    this.progress.happened(orderNo, 'given up');
  }

  markActive(orderNo: string): void {
    this.active.add(orderNo);
  }

  markInactive(orderNo: string): void {
    this.active.delete(orderNo);
  }

  isActive(orderNo: string): boolean {
    return this.active.has(orderNo);
  }

  /** Sales of the desk of which the books may have to learn yet. With its check also those of guests who have just come with it. */
  unsettled(deskId: string, check: CheckIdentity | null = null): readonly StoredPayment[] {
    const isOf = (sale: StoredPayment) =>
      sale.deskId === deskId || (!!check && !!sale.check && sameCheck(sale.check, check));
    return this.list().filter((sale) => isOf(sale) && !isOverSale(sale));
  }

  /** Another window of this browser is at work on a payment of the desk. One of earlier guests is in nobody's way. */
  elsewhere(deskId: string): readonly StoredPayment[] {
    return this.store
      .everywhere()
      .filter((sale) => sale.deskId === deskId && !this.store.has(sale.id) && !isOverSale(sale));
  }

  /** Whether the desk is being paid. Whoever moves its guests, or asks about its kitchen tickets, waits for "none". */
  paymentOf(deskId: string): DeskPayment {
    if (this.guard.phaseOf(deskId) || this.isBeingBooked(deskId)) return 'under way';
    return this.unsettled(deskId).length ? 'unsettled' : 'none';
  }

  /** The money is there, and the books may have it already. */
  isBeingBooked(deskId: string): boolean {
    return this.unsettled(deskId).some(({ state }) => isTaken(state));
  }

  /**
   * The common end of all roads: the device has the money. Starts the kitchen, opens the drawer, has the server write the
   * payment down and says so. "kept" leaves the sale stored: the person knows, and it goes on in the background.
   */
  async book(
    permit: SalePermit,
    orderNo: string,
    desk: Desk,
    { confirmPayload, isRecorded }: Extract<DeviceWord, { is: 'taken' }>,
    {
      toast,
      isFoundOut = false,
      isAtTill = true,
    }: { toast?: DeviceToast; isFoundOut?: boolean; isAtTill?: boolean } = {},
  ): Promise<PaymentOutcome> {
    const sale = this.store.change(orderNo, { confirmPayload });
    if (!sale && !isRecorded) this.store.leave(orderNo, { confirmPayload, state: TAKEN });
    if (!sale) return 'kept';
    // Its invoice is used up, also when the server hears of it later.
    this.invoices.clear(desk);
    this.moneyTaken(sale, desk, isAtTill);
    if (isRecorded) {
      const check = await this.booking.lookAtRecorded(sale);
      if (check === 'over' || check === 'moved') this.progress.happened(orderNo, check);
    }
    toast?.close();
    let next = this.progress.happened(orderNo, isRecorded ? 'recorded' : 'taken');
    if (isTaken(next)) {
      const end = await this.booking.ensureDeskClosed(permit, sale);
      const isLeftToPeople = sale.partial && (end === 'no answer' || end === 'refused');
      next = this.progress.happened(orderNo, isLeftToPeople ? 'unattended' : end);
    }
    if (next === 'booked') {
      this.settled(this.asItIs(sale));
      // What is found out is told in words that speak of a closed table.
      toast?.done({ isFoundOut: isFoundOut && !sale.partial && !isOfDebt(sale) });
      return sale.partial ? 'part' : 'paid';
    }
    this.sayWhere(orderNo);
    return 'kept';
  }

  /** Looks after what is left of earlier sales, for as long as the page runs. */
  start(): void {
    this.timer.start();
    void this.heldDesks.resume().then(() => this.resolveAll());
    void this.earlier.takeOver().then(
      (hasNews) =>
        hasNews &&
        this.inherited(
          this.list()
            .filter(isOfDevice)
            .map(({ id }) => id),
        ),
    );
  }

  sessionStarted(): void {
    this.start();
  }

  /** Their window is gone, and what it has said to people as well. */
  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const sale = this.store.find(id);
      if (sale && !isOfDevice(sale)) void this.findOut(sale);
      else if (sale?.state.money === 'told') this.sayWhere(id);
    }
    void this.resolveAll();
  }

  backOnline(): void {
    void this.resolveAll();
  }

  sessionEnded(): void {
    this.heldDesks.stop();
  }

  /** No new payment of the table begins until it is known. */
  private async findOut(sale: StoredPayment): Promise<void> {
    const isBooked = await this.guard.runNext(sale.deskId, async (permit) => {
      // The session before may have heard of it while this one waited.
      return !!this.store.find(sale.id) && this.payments.findOut(permit, sale);
    });
    if (isBooked) await this.paidDesks.free(sale);
  }

  private async resolveAll(): Promise<void> {
    if (!this.storage.getAccessToken()) return;
    this.isDueAgain = this.isResolving;
    if (this.isResolving) return;
    this.isResolving = true;
    try {
      do {
        this.isDueAgain = false;
        for (const { orderNo } of this.list()) await this.resolve(orderNo);
      } while (this.isDueAgain);
    } catch (error) {
      console.error('Device sales could not be settled:', error);
    } finally {
      this.isResolving = false;
    }
    await this.waitingDishes.ask((id) => this.paymentOf(id) !== 'none');
  }

  /** One pass for one sale. */
  private async resolve(orderNo: string): Promise<void> {
    if (this.active.has(orderNo)) return this.watch(orderNo);
    const own = () => (this.active.has(orderNo) ? undefined : this.store.find(orderNo));
    const event = await this.lookAfter(own);
    const sale = event && own();
    if (!sale) return;
    const next = this.progress.happened(orderNo, event);
    if (!sale.deskId && next === 'booked') this.remove(orderNo);
    else if (next === 'booked') this.endWell(sale);
    else if (next === 'not taken') {
      this.notices.sayNotTaken(sale);
      this.remove(orderNo);
    } else this.sayWhere(orderNo);
  }

  /** Somebody waits for the device here, and another till may end the check meanwhile. */
  private async watch(orderNo: string): Promise<void> {
    const before = this.store.find(orderNo);
    if (!before?.deskId || !isAsked(before)) return;
    const check = isOverSale(before) ? 'over' : await this.booking.lookAtCheck(before);
    if (!this.active.has(orderNo)) return;
    if (check === 'over' || check === 'moved') this.progress.happened(orderNo, check);
    const sale = this.store.find(orderNo);
    if (!sale || !isAsked(sale)) return;
    const device = this.progress.requests(sale);
    const isStopped = todoFor(sale.state, device) === 'withdraw' && (await device.abort?.(sale));
    if (!isStopped && check === 'over') this.sayWhere(orderNo);
  }

  /** Does what is due for a sale, as long as it is this one's to do, and says what came of it. */
  private async lookAfter(own: () => StoredPayment | undefined): Promise<PaymentEvent | undefined> {
    const sale = own();
    // Whoever has sent cash to the server, or has inherited it, looks for that without a pause.
    if (!sale || sale.state.money === 'told' || !isOfDevice(sale)) return undefined;
    if (!sale.deskId) return this.lookAfterRefund(sale);
    if (isTaken(sale.state)) return this.record(sale);
    const word = await this.findWord(sale);
    console.info('GMP bekleyen satış', sale.orderNo, word.is);
    if (!own() || word.is !== 'taken') return own() && word.is;
    const { confirmPayload } = word;
    this.store.change(sale.orderNo, { confirmPayload });
    if (word.isRecorded) return 'recorded';
    const next = this.progress.happened(sale.orderNo, 'taken');
    const taken = own();
    if (taken && isTaken(next)) return this.record(taken);
    return void this.sayWhere(sale.orderNo);
  }

  /** The device's word, or that of the check: the table may belong to other guests by now. */
  private async findWord(sale: StoredPayment): Promise<DeviceWord | { is: 'booked' }> {
    const word = await this.ask(sale);
    if (word.is === 'not taken' || sale.state.check === 'over') return word;
    const isRecorded = word.is === 'taken' && word.isRecorded;
    const check = await this.booking.lookAtCheck(sale, isRecorded);
    if (check === 'booked' && word.is !== 'taken') return { is: check };
    if (check !== 'over' && check !== 'moved') return word;
    this.progress.happened(sale.orderNo, check);
    const now = this.store.find(sale.orderNo);
    return now && word.is === 'not known' ? this.ask(now) : word;
  }

  /** What nobody wants any more is stopped, where that hits no other sale. */
  private async ask(sale: StoredPayment): Promise<DeviceWord> {
    const device = this.progress.requests(sale);
    const word = await device.ask(sale);
    if (word.is === 'not found' && Date.now() < arrivalOf(sale)) return { is: 'not known' };
    const isOngoing = word.is === 'not known' && word.isOngoing;
    const shallStop = isOngoing && todoFor(sale.state, device) === 'withdraw';
    return shallStop && (await device.abort?.(sale)) ? device.ask(sale) : word;
  }

  /** Nobody stands by: only whole checks are recorded, and nothing is asked. */
  private async record(sale: StoredPayment): Promise<PaymentEvent | undefined> {
    const { orderNo, deskId } = sale;
    const desk = isOfDebt(sale)
      ? null
      : await this.tables.getTable(deskId, aboutMoney).catch(() => undefined);
    if (desk === undefined) return 'no answer';
    if (desk) this.moneyTaken(sale, desk, false);
    if (sale.partial) {
      if (await this.booking.hasBookedPart(sale)) return 'booked';
      const check = await this.booking.lookAtCheck(sale);
      return check === 'open' || check === 'moved' ? 'unattended' : 'over';
    }
    if (!textOf(sale.adisyon.number)) return 'unattended';
    // While the desk is being paid its turn comes with the next pass.
    const end = await this.guard.run(deskId, async (permit) => {
      // Somebody may have begun to settle it where its guests sit now.
      if (this.active.has(orderNo)) return null;
      this.guard.enterPhase(permit, 'booking');
      return this.booking.tryOnce(orderNo);
    });
    return end ?? undefined;
  }

  /** Money that goes back: only the server has to hear of it. */
  private async lookAfterRefund(sale: StoredPayment): Promise<PaymentEvent | undefined> {
    if (sale.state.money === 'told') return undefined;
    const device = this.progress.requests(sale);
    const { confirmPayload } = sale;
    const word = confirmPayload ? { is: 'taken' as const, confirmPayload } : await device.ask(sale);
    if (word.is !== 'taken') return word.is;
    const taken = this.store.change(sale.orderNo, { confirmPayload: word.confirmPayload });
    this.progress.happened(sale.orderNo, 'taken');
    return (
      taken &&
      device.record(taken, null).then(
        () => 'booked',
        () => 'no answer',
      )
    );
  }

  private keep(sale: NewSale): StoredPayment {
    this.active.add(sale.orderNo);
    if (!this.store.keep(sale))
      console.warn('[GMP] bekleyen satış kaydı yazılamadı; sayfa kapanırsa bu satış için kurtarma yok');
    return this.store.find(sale.orderNo) ?? (sale as StoredPayment);
  }

  private moneyTaken(sale: StoredPayment, desk: Desk, isAtTill: boolean): void {
    if (sale.isKitchenTold || !sale.confirmPayload) return;
    if (!this.store.change(sale.orderNo, { isKitchenTold: true })) return;
    this.payments.moneyTaken(desk, sale.confirmPayload.pays, { isAtTill, check: sale.check ?? undefined });
  }

  /** It was settled without anybody at the till. */
  private endWell(sale: StoredPayment): void {
    this.settled(sale);
    this.notices.sayRecorded(sale);
    void this.paidDesks.free(sale);
  }

  private settled(sale: StoredPayment): void {
    this.paidDesks.printBill(sale.id);
    this.remove(sale.orderNo);
    this.booked.conclude(sale);
  }

  /** What people read of a sale that has not ended: that the till goes on, or that it is theirs to deal with. */
  private sayWhere(orderNo: string): void {
    const sale = this.store.find(orderNo);
    if (!sale?.deskId && sale?.state.money !== 'told') return;
    const act = () => (reasonOf(sale).canBeRecorded ? void this.recordNow(sale) : this.remove(orderNo));
    this.notices.say(sale, this.progress.requests(sale).inDoubt?.(sale), act);
  }

  /** Somebody has tapped on the message. */
  private async recordNow(sale: StoredPayment): Promise<void> {
    const end = await this.guard.run(sale.deskId, (permit) => this.booking.ensureDeskClosed(permit, sale));
    if (end && this.progress.happened(sale.orderNo, end) === 'booked') this.endWell(this.asItIs(sale));
    else this.sayWhere(sale.orderNo);
  }

  /** While it was being recorded its guests may have moved. */
  private asItIs(sale: StoredPayment): StoredPayment {
    return this.store.find(sale.orderNo) ?? sale;
  }
}

const isAsked = ({ state }: StoredPayment): boolean => state.money === 'asked' || state.money === 'unwanted';

const TAKEN = { money: 'taken', check: 'open' } as const;
