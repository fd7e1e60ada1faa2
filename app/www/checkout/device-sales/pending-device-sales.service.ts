import { Injectable, Injector, computed, effect, inject, untracked } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialPayableUnitItems, getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { EventsApiService } from '../../core/events/events-api.service';
import { formatAppCurrency } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { thisWindow } from '../../core/session/window-life';
import { HeldLinesComponent } from '../../sending/held-lines.component';
import { KitchenTickets } from '../../sending/kitchen-tickets.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { DeskPayments } from '../desk-payments.service';
import { Payment, PaymentOutcome } from '../payment';
import { PosPaying } from '../pos-paying';
import { Sale, SaleGuard } from '../sale-guard.service';
import { DeviceBooking } from './device-booking.service';
import { DeviceSale, DeviceSaleKind, DeviceWord } from './device-sale';
import { DeviceSaleStore } from './device-sale-store';
import { DeviceToast, DeviceToasts } from './device-toast';
import { findOut } from './find-out';
import { PENDING_KINDS } from './pending-kinds';
import { openUnits } from './sold-units';

const EVERY_MS = 30_000;
/** Six hours of asking. A till that is switched off asks nothing, and forgets nothing. */
const MOST_PASSES = 720;
const MOST_REFUSALS = 5;
/** While a person waits for the answer. */
const QUICK_MS = 8_000;

const silently = { silent: true, ownToast: true };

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
  private readonly payments = inject(DeskPayments);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly locks = inject(DeskLockService);
  private readonly posPaying = inject(PosPaying);
  private readonly tickets = inject(KitchenTickets);
  private readonly deviceToasts = inject(DeviceToasts);
  private readonly toasts = inject(OrderToasts);
  private readonly dialogs = inject(Dialogs);
  private readonly confirm = inject(ConfirmService);
  private readonly events = inject(EventsApiService);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  /** What a road is at work on. */
  private readonly active = new Set<string>();
  private isStarted = false;
  private isResolving = false;
  private isAsking = false;
  /** Desks about whose held lines nobody wanted to say anything. */
  private readonly rested = new Set<string>();

  readonly list = this.store.sales;

  /** Desks whose money nobody else may take yet, neither a till nor a guest with a phone. */
  private readonly openDesks = computed(
    () => [
      ...new Set(
        this.list()
          .filter(isOpen)
          .map(({ deskId }) => deskId),
      ),
    ],
    { equal: (a, b) => a.join() === b.join() },
  );
  private readonly held = new Map<string, () => void>();

  constructor() {
    effect(() => {
      const open = this.openDesks();
      untracked(() => this.hold(open));
    });
  }

  /** `desk` is as it was read right before the money. The road looks after the sale until `markInactive`. */
  add(
    desk: Desk,
    { pays, part, accountId }: Payment,
    own: { kind: DeviceSaleKind; terminal: ServerRecord; orderNo?: string; details?: ServerRecord },
  ): DeviceSale {
    const isLast = part && part.selectionKeys.length >= getPartialPayableUnitItems(desk.adisyon).length;
    const partial = !!part && (!isLast || !!part.discount);
    const sale: DeviceSale = {
      orderNo: orderNoOf(desk),
      details: {},
      ...own,
      deskId: desk._id,
      deskName: desk.name.trim(),
      isTemp: desk.temp || isOnlineOrderDesk(desk),
      payAmount: Object.values(pays).reduce((sum, amount) => sum + amount, 0),
      originalPays: pays,
      cariUserId: accountId || null,
      partial,
      adisyon: { number: desk.adisyon['number'] ?? null, tsm_no: desk.adisyon['tsm_no'] ?? null },
      lines:
        part && partial
          ? part.selectionKeys.map(getPartialSourceKeyFromSelectionKey)
          : openUnits(desk.adisyon),
      createdAt: Date.now(),
      window: thisWindow,
      rest: this.storage.getRestId(),
    };
    this.markActive(sale.orderNo);
    this.store.keep(sale);
    return sale;
  }

  update(orderNo: string, patch: Partial<DeviceSale>): void {
    this.store.change(orderNo, patch);
  }

  /** The device has taken nothing, or the payment stands in the books. */
  remove(orderNo: string): void {
    this.store.drop(orderNo);
    this.active.delete(orderNo);
  }

  markActive(orderNo: string): void {
    this.active.add(orderNo);
  }

  markInactive(orderNo: string): void {
    this.active.delete(orderNo);
  }

  /** Sales of the desk of which the books may have to learn yet. */
  unsettled(deskId: string): readonly DeviceSale[] {
    return this.list().filter((sale) => sale.deskId === deskId && !isOver(sale));
  }

  /**
   * The common end of all roads: the device has the money. Starts the kitchen, opens the drawer, has the server write the
   * payment down and says so. "kept" leaves the sale stored: the person knows, and it goes on in the background.
   */
  async book(
    guarded: Sale,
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
    this.payments.moneyTaken(desk, confirmPayload.pays, { isAtTill });
    if (!sale) return 'kept';
    toast?.close();
    const end = isRecorded ? 'booked' : await this.booking.ensureDeskClosed(guarded, sale);
    if (end === 'booked') {
      this.settled(sale);
      toast?.done({ isFoundOut });
      return sale.partial ? 'part' : 'paid';
    }
    if (end === 'ended') this.handOver(sale, 'ADISYON_CHANGED');
    if (end === 'crowded') this.handOver(sale, 'TAKEN_NOT_CLOSED');
    return 'kept';
  }

  /**
   * Before a new payment of a desk: what became of an earlier one? "booked": it stands in the books now, and the desk has
   * to be read again. "unknown": nobody can tell yet, and the person would rather wait.
   */
  async settleFirst(guarded: Sale, desk: Desk): Promise<'booked' | 'free' | 'unknown'> {
    await this.store.takeOver();
    if (this.store.isElsewhere(desk._id)) {
      this.toasts.always.info('ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN');
      return 'unknown';
    }
    let hasBooked = false;
    for (const { orderNo } of this.unsettled(desk._id)) {
      this.markActive(orderNo);
      const end = await this.settle(guarded, orderNo, desk).finally(() => this.markInactive(orderNo));
      if (end === 'unknown') return end;
      hasBooked ||= end === 'booked';
    }
    return hasBooked ? 'booked' : 'free';
  }

  /** Looks after what is left of earlier sales, for as long as the page runs. */
  start(): void {
    if (!this.isStarted) setInterval(() => void this.resolveAll(), EVERY_MS);
    this.isStarted = true;
    void this.takeOver();
  }

  sessionStarted(): void {
    this.start();
  }

  backOnline(): void {
    void this.resolveAll();
  }

  sessionEnded(): void {
    // The desks stay held for the next session.
    for (const end of this.held.values()) end();
    this.held.clear();
    this.store.forgetSession();
  }

  private async takeOver(): Promise<void> {
    await this.locks.resume();
    await this.store.takeOver();
    const open = this.openDesks();
    for (const deskId of this.locks.keptDesks()) if (!open.includes(deskId)) this.locks.letGo(deskId);
    for (const sale of this.list()) if (sale.told) this.handOver(sale, sale.told);
    await this.resolveAll();
  }

  private hold(open: readonly string[]): void {
    for (const deskId of open.filter((id) => !this.held.has(id))) {
      const { promise, resolve } = Promise.withResolvers<void>();
      this.held.set(deskId, resolve);
      this.locks.keepHeld(deskId);
      void this.posPaying.during(deskId, () => promise);
    }
    for (const [deskId, end] of this.held) {
      if (open.includes(deskId)) continue;
      this.held.delete(deskId);
      end();
      this.locks.letGo(deskId);
    }
  }

  private async settle(guarded: Sale, orderNo: string, desk: Desk): Promise<'booked' | 'free' | 'unknown'> {
    const sale = this.store.find(orderNo);
    if (!sale) return 'free';
    const toast = this.deviceToasts.open({
      deskName: sale.deskName,
      device: deviceName(sale),
      amount: sale.payAmount,
    });
    toast.show('checking', 'ORDERS_V2.CREATE_PAGE_HC.PAYMENT_STATUS_CHECKING');
    const { confirmPayload } = sale;
    const device = this.requests(sale);
    let word: DeviceWord | null;
    if (confirmPayload) word = { is: 'taken', confirmPayload };
    else if (device.settle) word = await device.settle(sale, guarded, toast);
    else word = await findOut(device, sale, { windowMs: QUICK_MS, shallStop: true });
    toast.close();
    this.guard.enterPhase(guarded, 'saving');
    if (!word) return 'unknown';
    if (word.is === 'taken') {
      const outcome = await this.book(guarded, orderNo, desk, word, { toast, isFoundOut: true });
      if (outcome !== 'kept') return 'booked';
      // People know what was paid already, and what is left.
      return this.store.find(orderNo)?.told ? 'free' : 'unknown';
    }
    if (word.is === 'not taken') this.remove(orderNo);
    if (word.is === 'not taken') return 'free';
    const question = word.is === 'not known' ? word.question : undefined;
    this.guard.enterPhase(guarded, 'asking');
    const isFree = await this.askPerson(sale, question);
    this.guard.enterPhase(guarded, 'saving');
    if (isFree && question) this.remove(orderNo);
    else if (isFree) this.store.change(orderNo, { isOverruled: true });
    return isFree ? 'free' : 'unknown';
  }

  private askPerson(
    { deskName, payAmount }: DeviceSale,
    question = 'ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_UNKNOWN',
  ): Promise<boolean> {
    return this.confirm.ask({
      title: this.translations.text(question, { desk: deskName, amount: this.money(payAmount) }),
      confirm: this.translations.text('ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_GO_ON'),
      cancel: this.translations.text('ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_WAIT'),
      danger: true,
    });
  }

  private async resolveAll(): Promise<void> {
    if (this.isResolving || !this.storage.getAccessToken()) return;
    this.isResolving = true;
    try {
      for (const { orderNo } of this.list()) await this.resolve(orderNo);
    } catch (error) {
      console.error('Device sales could not be settled:', error);
    } finally {
      this.isResolving = false;
    }
    await this.askAboutHeldLines();
  }

  /** One pass for one sale. */
  private async resolve(orderNo: string): Promise<void> {
    const isOurs = () => !this.active.has(orderNo) && this.store.find(orderNo);
    let sale =
      isOurs() && this.store.change(orderNo, { passes: (this.store.find(orderNo)?.passes ?? 0) + 1 });
    if (!sale || sale.told) return;
    if (!sale.confirmPayload) {
      const word = await this.requests(sale).ask(sale);
      console.info('GMP bekleyen satış', orderNo, word);
      if (!isOurs()) return;
      const notFoundCount = word.is === 'not found' ? (sale.notFoundCount ?? 0) + 1 : 0;
      if (word.is === 'not taken' || notFoundCount >= 2) return this.remove(orderNo);
      if (word.is === 'taken' && word.isRecorded) return this.sayRecorded(sale);
      sale = this.store.change(orderNo, {
        notFoundCount,
        ...(word.is === 'taken' && { confirmPayload: word.confirmPayload }),
      });
    }
    if (!sale) return;
    if (sale.confirmPayload) await this.record(sale);
    else if (!sale.isCheckGone) {
      const end = await this.booking.lookAtCheck(sale);
      if (end === 'booked') return this.sayRecorded(sale);
      if (end === 'ended') this.store.change(orderNo, { isCheckGone: true });
    }
    const left = isOurs();
    if (left && !left.told && (left.passes ?? 0) >= MOST_PASSES)
      this.handOver(left, left.confirmPayload ? 'SAVE_FAILED' : 'NOT_VERIFIED');
  }

  /** Nobody stands by: only whole checks are recorded, and nothing is asked. */
  private async record(sale: DeviceSale): Promise<void> {
    const { orderNo, deskId, confirmPayload } = sale;
    const desk = await this.tables.getTable(deskId, silently).catch(() => undefined);
    if (desk === undefined) return;
    if (desk) this.payments.moneyTaken(desk, confirmPayload!.pays, { isAtTill: false });
    if (sale.partial) {
      const isThere = (await this.booking.lookAtCheck(sale)) === 'open';
      return this.handOver(sale, isThere ? 'TAKEN_MANUAL_PARTIAL' : 'ADISYON_CHANGED');
    }
    if (!textOf(sale.adisyon.number)) return this.handOver(sale, 'TAKEN_MANUAL');
    // While the desk is being paid its turn comes with the next pass.
    const end = await this.guard.run(deskId, async (guarded) => {
      this.guard.enterPhase(guarded, 'booking');
      return this.booking.tryOnce(orderNo);
    });
    if (end === 'booked') this.sayRecorded(sale);
    else if (end === 'ended') this.handOver(sale, 'ADISYON_CHANGED');
    else if (end === 'crowded') this.handOver(sale, 'TAKEN_NOT_CLOSED');
    else if (end === 'refused') {
      const failedAttempts = (sale.failedAttempts ?? 0) + 1;
      const changed = this.store.change(orderNo, { failedAttempts });
      if (changed && failedAttempts >= MOST_REFUSALS) this.handOver(changed, 'SAVE_FAILED');
    }
  }

  private sayRecorded(sale: DeviceSale): void {
    this.settled(sale);
    this.toasts.always.success(text('SAVED_AND_CLOSED'), this.labelOf(sale), { duration: 8_000 });
    void this.tables
      .getTable(sale.deskId, silently)
      .then((desk) => {
        const isOpen = this.tables.getSelectedTable()?._id === sale.deskId;
        return desk && !isOpen ? this.leaving.leave(desk, 'paid') : undefined;
      })
      .catch(() => undefined); // The next reading shows it.
  }

  /** The payment stands in the books. */
  private settled(sale: DeviceSale): void {
    const { deskId, deskName, orderNo, partial, confirmPayload } = sale;
    const isTooMuch = this.store.find(orderNo)?.isTooMuch;
    this.remove(orderNo);
    this.toasts.dismiss(toastOf(orderNo));
    if (isTooMuch)
      this.toasts.always.warning(text('PAID_TWICE'), this.labelOf(sale), {
        duration: Infinity,
        closeButton: true,
      });
    this.events.track(partial ? 'desk.pay_some' : 'desk.pay_all', {
      deskId,
      ...this.events.resolveAdisyonNumbers({ adisyon: sale.adisyon }),
      data: { pays: confirmPayload?.pays, desk_id: deskId, desk_name: deskName, order_no: orderNo },
    });
  }

  /** From here on people decide. The message stays until somebody has dealt with it, also over a reload. */
  private handOver(sale: DeviceSale, why: string): void {
    const { orderNo } = sale;
    this.store.change(orderNo, { told: why });
    const [label, onClick] = why.startsWith('TAKEN')
      ? ['COMMON.SAVE', () => void this.recordNow(sale)]
      : ['COMMON.OK', () => this.remove(orderNo)];
    this.toasts.always.warning(text(why), this.labelOf(sale), {
      id: toastOf(orderNo),
      duration: Infinity,
      action: { label: this.translations.text(label), onClick },
    });
  }

  /** Somebody has tapped on the message. */
  private async recordNow(sale: DeviceSale): Promise<void> {
    const end = await this.guard.run(sale.deskId, (guarded) => this.booking.ensureDeskClosed(guarded, sale));
    if (end === 'booked') this.sayRecorded(sale);
    else
      this.handOver(
        sale,
        end === 'ended' ? 'ADISYON_CHANGED' : (this.store.find(sale.orderNo)?.told ?? 'TAKEN_MANUAL'),
      );
  }

  /** Whoever was there has left the table before the device had answered. One question at a time; a dismissed one rests. */
  private async askAboutHeldLines(): Promise<void> {
    if (this.isAsking || !this.storage.getPersonnel()) return;
    const isElsewhere = (id: string) =>
      this.tables.getSelectedTable()?._id !== id && !this.unsettled(id).length && !this.guard.phaseOf(id);
    const [deskId, count] =
      [...this.tickets.heldLines()].find(([id]) => isElsewhere(id) && !this.rested.has(id)) ?? [];
    const desk = deskId && (await this.tables.getTable(deskId, silently).catch(() => null));
    if (!desk || !isElsewhere(desk._id)) return;
    this.isAsking = true;
    const shallStart = await this.dialogs.open(HeldLinesComponent, { deskName: desk.name, count: count! });
    this.isAsking = false;
    if (shallStart) void this.tickets.release(desk);
    else if (shallStart === false) this.tickets.dropHeld(desk._id);
    else this.rested.add(desk._id);
  }

  private labelOf({ deskName, payAmount }: DeviceSale): { label: string; amount: string } {
    const key = text(deskName ? 'LABEL_NAMED' : 'LABEL_UNKNOWN');
    return { label: this.translations.text(key, { name: deskName }), amount: this.money(payAmount) };
  }

  private money(amount: number): string {
    return formatAppCurrency(amount, this.currency.currency());
  }

  private requests({ kind }: DeviceSale) {
    return this.injector.get(PENDING_KINDS[kind]);
  }
}

/** The device knows the sale by it; a repeated one needs another. */
export const orderNoOf = ({ _id }: Pick<Desk, '_id'>): string => `${_id.slice(-8)}_${Date.now()}`;

/** People know nothing better yet, and the till goes on asking. */
const isOpen = (sale: DeviceSale): boolean => !sale.told && !sale.isOverruled && !isOver(sale);
/** Nothing can be recorded on the table any more. */
const isOver = ({ told, isCheckGone }: DeviceSale): boolean => told === 'ADISYON_CHANGED' || !!isCheckGone;

const text = (key: string): string => `ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`;
const toastOf = (orderNo: string): string => `device-sale-${orderNo}`;

const deviceName = ({ terminal }: DeviceSale): string =>
  textOf(terminal['sicil_name']) || textOf(terminal['name']);
