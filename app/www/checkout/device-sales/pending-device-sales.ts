import { DestroyRef, Injectable, Injector, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { EventsApiService } from '../../core/events/events-api.service';
import { textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { aboutMoney, silently } from '../../core/requests/server-calls';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { CustomerGelirs } from '../../customer-book/customer-gelirs';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { KampoService } from '../campus/kampo.service';
import { DeskPayments } from '../books/desk-payments';
import { GuestsMeanwhile } from '../books/guests-meanwhile';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { EarlierPavoSales } from '../pavo/earlier-pavo-sales';
import { Payment, PaymentOutcome, sumOf } from '../payment';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { BookingEnd, DeviceBooking } from './device-booking';
import { DeviceSale, DeviceWord, HandedOver, isOfDebt, isOverSale } from './device-sale';
import { DeviceSaleNotices } from './device-sale-notices';
import { DeviceSaleStore } from './device-sale-store';
import { DeviceToast, DeviceToasts } from './device-toast';
import { findOut } from './find-out';
import { HeldDesks } from './held-desks';
import { HeldLineQuestion } from './held-line-question';
import { OwnDetails, newDeviceSale, newSaleWithoutDesk } from './new-device-sale';
import { PENDING_KINDS } from './pending-kinds';

const EVERY_MS = 30_000;
/** Six hours of asking. A till that is switched off asks nothing, and forgets nothing. */
const MOST_PASSES = 720;
const MOST_REFUSALS = 5;
/** Shares of a line may differ by some cents from what they were. */
const ROUNDING = 0.05;
/** While a person waits for the answer. */
const QUICK_MS = 8_000;

const EARLIER_SALE_TAKEN = 'ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_TAKEN';

/** Whether a desk may be paid again. */
type Settled =
  /** The earlier payment stands in the books now, and the desk has to be read again. */
  | 'booked'
  | 'free'
  /** The person would rather wait, or has to. */
  | 'unknown';

/**
 * Sales on payment devices, from the moment before they are sent until they stand in the books. A road writes its sale
 * down with `add`, asks the device, and ends with `book` or, once the device has said that it took nothing, with `remove`.
 * Whatever else happens the sale stays stored, and is settled here when the road has called `markInactive`.
 */
@Injectable({ providedIn: 'root' })
export class PendingDeviceSales implements SessionStore {
  private readonly injector = inject(Injector);
  private readonly store = inject(DeviceSaleStore);
  private readonly storage = inject(TokenStorageService);
  private readonly booking = inject(DeviceBooking);
  private readonly notices = inject(DeviceSaleNotices);
  private readonly heldDesks = inject(HeldDesks);
  private readonly earlier = inject(EarlierPavoSales);
  private readonly kampo = inject(KampoService);
  private readonly gelirs = inject(CustomerGelirs);
  private readonly heldLines = inject(HeldLineQuestion);
  private readonly tickets = inject(KitchenTickets);
  private readonly payments = inject(DeskPayments);
  private readonly guests = inject(GuestsMeanwhile);
  private readonly invoices = inject(ArmedInvoice);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);
  private readonly leaving = inject(DeskLeavingService);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);
  private readonly events = inject(EventsApiService);

  /** What a road is at work on. */
  private readonly active = new Set<string>();
  private readonly timer = new RepeatedTask(EVERY_MS, () => this.resolveAll());
  private isResolving = false;

  readonly list = this.store.sales;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  /** `desk` is as it was read right before the money. The road looks after the sale until `markInactive`. */
  add(desk: Desk, payment: Payment, own: OwnDetails): DeviceSale {
    const sale = newDeviceSale(desk, payment, own, this.storage.getRestId());
    this.markActive(sale.orderNo);
    this.store.keep(sale);
    return sale;
  }

  /** The same for what belongs to no table. Of it only the server has to hear. */
  addWithoutDesk(own: Parameters<typeof newSaleWithoutDesk>[0]): DeviceSale {
    const sale = newSaleWithoutDesk(own, this.storage.getRestId());
    this.markActive(sale.orderNo);
    this.store.keep(sale);
    return sale;
  }

  /** The device has said its word, or says none: from here on the server is told, now and until it has heard. */
  tellServer(orderNo: string): Promise<void> {
    this.markInactive(orderNo);
    return this.resolve(orderNo);
  }

  update(orderNo: string, patch: Partial<DeviceSale>): void {
    this.store.change(orderNo, patch);
  }

  /** The device has taken nothing, or the payment stands in the books. */
  remove(orderNo: string): void {
    const sale = this.store.find(orderNo);
    this.store.drop(orderNo);
    this.active.delete(orderNo);
    if (sale) this.notices.forget(sale);
  }

  markActive(orderNo: string): void {
    this.active.add(orderNo);
  }

  markInactive(orderNo: string): void {
    this.active.delete(orderNo);
  }

  /** Sales of the desk of which the books may have to learn yet. */
  unsettled(deskId: string): readonly DeviceSale[] {
    return this.list().filter((sale) => sale.deskId === deskId && !isOverSale(sale));
  }

  /** Nobody knows yet whether a payment of the desk was booked, or a device has its money and the books do not. */
  isBeingPaid(deskId: string): boolean {
    const isCharged = ({ confirmPayload, told }: DeviceSale) => !!confirmPayload && !told;
    return !!this.guard.phaseOf(deskId) || this.unsettled(deskId).some(isCharged);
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
    if (!sale && !isRecorded) this.store.leaveWord(orderNo, confirmPayload);
    if (!sale) return 'kept';
    // Its invoice is used up, also when the server hears of it later.
    this.invoices.clear(desk);
    this.moneyTaken(sale, desk, isAtTill);
    toast?.close();
    const end = isRecorded ? 'booked' : await this.booking.ensureDeskClosed(permit, sale);
    if (end === 'booked') {
      this.settled(sale);
      // What is found out is told in words that speak of a closed table.
      toast?.done({ isFoundOut: isFoundOut && !sale.partial && !isOfDebt(sale) });
      this.tellOfGuests(sale);
      return sale.partial ? 'part' : 'paid';
    }
    if (!this.handOverAfter(end, sale) && sale.partial) this.handOver(sale, 'TAKEN_MANUAL_PARTIAL');
    else if (!this.store.find(orderNo)?.told) this.notices.sayOpen(sale);
    return 'kept';
  }

  /** Before a new payment of a desk: what became of an earlier one? */
  async settleFirst(permit: SalePermit, desk: Desk): Promise<Settled> {
    await this.store.takeOver();
    if (this.store.isElsewhere(desk._id)) {
      this.toasts.always.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
      return 'unknown';
    }
    let hasBooked = false;
    for (const sale of this.unsettled(desk._id)) {
      this.markActive(sale.orderNo);
      const end = await this.settle(permit, sale, desk).finally(() => this.markInactive(sale.orderNo));
      if (end === 'unknown') return end;
      hasBooked ||= end === 'booked';
    }
    return hasBooked ? 'booked' : 'free';
  }

  /** Looks after what is left of earlier sales, for as long as the page runs. */
  start(): void {
    this.timer.start();
    void this.heldDesks.resume().then(() => {
      for (const sale of this.list()) if (sale.told) this.handOver(sale, sale.told);
      return this.resolveAll();
    });
    void this.earlier.takeOver().then((hasNews) => (hasNews ? this.resolveAll() : undefined));
  }

  sessionStarted(): void {
    this.start();
  }

  backOnline(): void {
    void this.resolveAll();
  }

  sessionEnded(): void {
    this.heldDesks.stop();
    this.store.forgetSession();
  }

  private async settle(permit: SalePermit, sale: DeviceSale, desk: Desk): Promise<Settled> {
    const { orderNo, deskName, payAmount: amount } = sale;
    const toast = this.deviceToasts.open({ deskName, device: deviceName(sale), amount });
    toast.show('checking', 'ORDERS_V2.CREATE_PAGE_HC.PAYMENT_STATUS_CHECKING');
    const word = await this.askNow(permit, sale, toast);
    toast.close();
    this.guard.enterPhase(permit, 'saving');
    if (!word) return 'unknown';
    if (word.is === 'taken') {
      const outcome = await this.book(permit, orderNo, desk, word, { toast, isFoundOut: true });
      return outcome === 'kept' ? this.settleTold(permit, orderNo) : 'booked';
    }
    if (word.is === 'not taken') {
      this.remove(orderNo);
      return 'free';
    }
    const question = word.is === 'not known' ? word.question : undefined;
    if (!(await this.shallGoOn(permit, sale, question))) return 'unknown';
    if (question) this.remove(orderNo);
    else this.store.change(orderNo, { isOverruled: true });
    return 'free';
  }

  /** The money was taken, and people have to deal with it. What it paid may be open still, beside what was ordered since. */
  private async settleTold(permit: SalePermit, orderNo: string): Promise<Settled> {
    const sale = this.store.find(orderNo);
    if (!sale?.told) return 'unknown';
    const isFree = isOverSale(sale) || (await this.shallGoOn(permit, sale, EARLIER_SALE_TAKEN));
    return isFree ? 'free' : 'unknown';
  }

  private async shallGoOn(permit: SalePermit, sale: DeviceSale, question?: string): Promise<boolean> {
    this.guard.enterPhase(permit, 'asking');
    const shallGoOn = await this.notices.shallGoOn(sale, question);
    this.guard.enterPhase(permit, 'saving');
    return shallGoOn;
  }

  private askNow(permit: SalePermit, sale: DeviceSale, toast: DeviceToast): Promise<DeviceWord | null> {
    const { confirmPayload } = sale;
    if (confirmPayload) return Promise.resolve({ is: 'taken', confirmPayload });
    const device = this.requests(sale);
    if (device.settle) return device.settle(sale, permit, toast);
    return findOut(device, sale, { windowMs: QUICK_MS, shallStop: true });
  }

  private async resolveAll(): Promise<void> {
    if (this.isResolving || !this.storage.getAccessToken()) return;
    this.isResolving = true;
    try {
      // A window that crashed may have seemed to live when this one began.
      for (const sale of await this.store.takeOver()) if (sale.told) this.handOver(sale, sale.told);
      for (const { orderNo } of this.list()) await this.resolve(orderNo);
    } catch (error) {
      console.error('Device sales could not be settled:', error);
    } finally {
      this.isResolving = false;
    }
    await this.heldLines.ask((id) => this.unsettled(id).length > 0 || this.guard.phaseOf(id) !== null);
  }

  /** One pass for one sale. */
  private async resolve(orderNo: string): Promise<void> {
    const own = () => (this.active.has(orderNo) ? undefined : this.store.find(orderNo));
    const before = own();
    if (!before || before.told) return;
    if (!before.deskId) return this.resolveWithoutDesk(before);
    const sale = before.confirmPayload ? before : await this.askLater(before, own);
    if (!sale) return;
    if (sale.confirmPayload) await this.record(sale);
    const left = own();
    if (!left || left.told) return;
    const passes = (left.passes ?? 0) + 1;
    this.store.change(orderNo, { passes });
    if (passes >= MOST_PASSES) this.handOver(left, left.confirmPayload ? 'SAVE_FAILED' : 'NOT_VERIFIED');
    else if (!left.isOverruled && !left.isCheckGone) this.notices.sayOpen(left, this.requests(left).inDoubt);
  }

  private async resolveWithoutDesk(sale: DeviceSale): Promise<void> {
    const { orderNo, confirmPayload } = sale;
    const device = this.requests(sale);
    const word = confirmPayload ? { is: 'taken' as const, confirmPayload } : await device.ask(sale);
    if (word.is === 'not taken') return this.remove(orderNo);
    const taken = word.is === 'taken' && this.store.change(orderNo, { confirmPayload: word.confirmPayload });
    const hasHeard =
      taken &&
      (await device.record(taken, null).then(
        () => true,
        () => false,
      ));
    if (hasHeard) return this.remove(orderNo);
    const passes = (sale.passes ?? 0) + 1;
    const left = this.store.change(orderNo, { passes });
    if (left && passes >= MOST_PASSES) this.handOver(left, 'CANCEL_NOT_SAVED');
  }

  /** Undefined when the sale is settled, or somebody else's by now. */
  private async askLater(
    sale: DeviceSale,
    own: () => DeviceSale | undefined,
  ): Promise<DeviceSale | undefined> {
    const { orderNo } = sale;
    const word = await this.requests(sale).ask(sale);
    console.info('GMP bekleyen satış', orderNo, word.is);
    if (!own()) return undefined;
    if (word.is === 'taken' && word.isRecorded) return this.endWell(sale);
    if (word.is === 'taken') return this.store.change(orderNo, { confirmPayload: word.confirmPayload });
    const notFoundCount = word.is === 'not found' ? (sale.notFoundCount ?? 0) + 1 : 0;
    if (word.is === 'not taken' || notFoundCount >= 2) {
      if (!sale.isOverruled && !sale.isCheckGone) this.notices.sayNotTaken(sale);
      this.remove(orderNo);
      return undefined;
    }
    // Whatever the device says one day: the table belongs to the next guests.
    const check = sale.isCheckGone ? 'open' : await this.booking.lookAtCheck(sale);
    if (!own()) return undefined;
    if (check === 'booked') return this.endWell(sale);
    return this.store.change(orderNo, { notFoundCount, ...(check === 'ended' && { isCheckGone: true }) });
  }

  /** Nobody stands by: only whole checks are recorded, and nothing is asked. */
  private async record(sale: DeviceSale): Promise<void> {
    const { orderNo, deskId } = sale;
    const desk = isOfDebt(sale)
      ? null
      : await this.tables.getTable(deskId, aboutMoney).catch(() => undefined);
    if (desk === undefined) return;
    if (desk) this.moneyTaken(sale, desk, false);
    if (sale.partial) {
      if (await this.booking.hasBookedPart(sale)) return this.endWell(sale);
      const isThere = (await this.booking.lookAtCheck(sale)) === 'open';
      return this.handOver(sale, isThere ? 'TAKEN_MANUAL_PARTIAL' : 'ADISYON_CHANGED');
    }
    if (!textOf(sale.adisyon.number)) return this.handOver(sale, 'TAKEN_MANUAL');
    // While the desk is being paid its turn comes with the next pass.
    const end = await this.guard.run(deskId, async (permit) => {
      this.guard.enterPhase(permit, 'booking');
      return this.booking.tryOnce(orderNo);
    });
    if (end === 'booked') this.endWell(sale);
    if (end !== 'refused') return void this.handOverAfter(end, sale);
    const failedAttempts = (sale.failedAttempts ?? 0) + 1;
    const changed = this.store.change(orderNo, { failedAttempts });
    if (changed && failedAttempts >= MOST_REFUSALS) this.handOver(changed, 'SAVE_FAILED');
  }

  private moneyTaken(sale: DeviceSale, desk: Desk, isAtTill: boolean): void {
    if (sale.isKitchenTold || !sale.confirmPayload) return;
    this.store.change(sale.orderNo, { isKitchenTold: true });
    this.payments.moneyTaken(desk, sale.confirmPayload.pays, { isAtTill, check: sale.check ?? undefined });
  }

  /** A part leaves the table open, with all that was ordered since. */
  private tellOfGuests(sale: DeviceSale): void {
    const { mostByPhone = Infinity, createdAt: startedAt, partial } = sale;
    if (!isOfDebt(sale))
      void this.guests.tellOf({ ...sale, mostByPhone, startedAt }, { hasOrders: !partial });
  }

  /** It was settled without anybody at the till. */
  private endWell(sale: DeviceSale): undefined {
    this.settled(sale);
    this.notices.sayRecorded(sale);
    if (isOfDebt(sale)) return;
    this.tellOfGuests(sale);
    void this.concludeAt(sale);
  }

  private async concludeAt({ deskId, check }: DeviceSale): Promise<void> {
    const desk = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    // The server may have booked it before anybody here has heard of the money.
    void this.tickets.release(desk, check ?? undefined);
    if (desk && this.tables.getSelectedTable()?._id !== deskId) await this.leaving.leave(desk, 'paid');
  }

  /** The payment stands in the books. */
  private settled(sale: DeviceSale): void {
    const { deskId, deskName, orderNo, partial, confirmPayload, payAmount, staff: user } = sale;
    const taken = confirmPayload ? sumOf(confirmPayload.pays) : payAmount;
    const owed = this.store.find(orderNo)?.owed ?? payAmount;
    if (Math.abs(taken - owed) > ROUNDING) this.notices.sayDiffers(sale, taken, owed);
    this.kampo.booked(sale.kampo_kisi);
    this.remove(orderNo);
    if (isOfDebt(sale)) return this.gelirs.wasCollected(deskId);
    this.events.track(partial ? 'desk.pay_some' : 'desk.pay_all', {
      deskId,
      ...this.events.resolveAdisyonNumbers({ adisyon: sale.adisyon }),
      user,
      data: { pays: confirmPayload?.pays, desk_id: deskId, desk_name: deskName, order_no: orderNo },
    });
  }

  private handOverAfter(end: BookingEnd | null, sale: DeviceSale): boolean {
    if (end === 'ended') this.handOver(sale, 'ADISYON_CHANGED');
    if (end === 'crowded') this.handOver(sale, 'TAKEN_NOT_CLOSED');
    return end === 'ended' || end === 'crowded';
  }

  /** From here on people decide. The message stays until somebody has dealt with it, also over a reload. */
  private handOver(sale: DeviceSale, why: HandedOver): void {
    this.store.change(sale.orderNo, { told: why });
    const act = why.startsWith('TAKEN') ? () => void this.recordNow(sale) : () => this.remove(sale.orderNo);
    this.notices.handOver(sale, why, act);
  }

  /** Somebody has tapped on the message. */
  private async recordNow(sale: DeviceSale): Promise<void> {
    const end = await this.guard.run(sale.deskId, (permit) => this.booking.ensureDeskClosed(permit, sale));
    const told = this.store.find(sale.orderNo)?.told;
    if (end === 'booked') this.endWell(sale);
    else if (!this.handOverAfter(end, sale) && told) this.handOver(sale, told);
  }

  private requests({ kind }: DeviceSale) {
    return this.injector.get(PENDING_KINDS[kind]);
  }
}

const deviceName = ({ terminal }: DeviceSale): string =>
  textOf(terminal['sicil_name']) || textOf(terminal['name']);
