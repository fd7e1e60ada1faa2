/*
 * Keeps the list of orders in a signal and reads it anew when direct sale is switched on, when the
 * socket connects or reports a change, and every 30 seconds. Marking and removing go through
 * `change`, which lets one request per order run and counts the answered ones. A reading compares
 * that count before and after its request, so an older listing can't overwrite a newer change. It
 * has to be created in an injection context, since its fields and its constructor inject and
 * subscribe there.
 */
import { DestroyRef, Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isActive } from '../../checks/adisyon-item';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { TextParams, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { toggled } from '../../core/records/changed-copies';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { runningTime } from '../../core/time/running-time';
import { Toasts } from '../../core/toasts/toasts';
import { UndoToastController } from '../../shell/toasts/undo-toast';
import { sharedRun } from '../../tables/saloons/shared-run';
import { PrepOrder, PrepOrderList } from './prep-order';
import { PrepOrderService } from './prep-order.service';

const READ_EVERY_MS = 30_000;
/** One may get lost. */
const UNREAD_AFTER = 2;
const CLOCK_MS = 5_000;

/** The orders that the kitchen has to make, and what it does with them. The kitchen's screen provides it for itself. */
@Injectable()
export class PrepQueue {
  private readonly server = inject(PrepOrderService);
  private readonly settings = inject(RestSettingsService);
  private readonly bills = inject(BillPrinting);
  private readonly permissions = inject(PermissionService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  readonly toast = new UndoToastController();

  private readonly list = signal<PrepOrderList>({ orders: [], autoClearMin: 3 });
  /**
   * True until the first successful reading and never again: later failures leave the last list in
   * view and only count in `failedReadings`.
   */
  private readonly loading = signal(true);
  private readonly failedReadings = signal(0);
  /** Orders that are being marked or removed. */
  private readonly underWay = signal<ReadonlySet<string>>(new Set());
  /**
   * The id of the order whose bill is being printed, or empty. One bill is printed at a time,
   * whichever order it is of.
   */
  private readonly printing = signal('');
  /** The order about whose removal the person is being asked. */
  readonly asksAbout = signal('');
  /**
   * Requests may still be answered after the screen was left. They finish, but show no toast any
   * more.
   */
  private isLeft = false;
  /** Readings that were asked before a change here was answered are older than it. */
  private changes = 0;

  readonly isOn = computed(() => this.settings.isDogrudanSatisEnabled());
  /**
   * Switching direct sale off hides the orders without emptying the list.
   */
  readonly orders = computed(() => (this.isOn() ? this.list().orders : []));
  readonly autoClearMin = computed(() => this.list().autoClearMin);
  private readonly clock = runningTime(CLOCK_MS);
  readonly now = this.clock.asReadonly();
  readonly isLoading = computed(() => this.isOn() && this.loading());
  /** The server has not told for a while what is to be made. */
  readonly isUnread = computed(() => this.failedReadings() >= UNREAD_AFTER);
  readonly printingId = this.printing.asReadonly();

  constructor() {
    inject(GlobalSocketHandler).joinRestaurantRoom(inject(TokenStorageService).getRest()?._id ?? '');
    const channel = inject(PrimarySocketService);
    // Events that were sent while the socket was down don't come again, so each connection asks
    // for the whole list.
    for (const event of ['connect', 'order_screen_update'])
      channel
        .fromEvent(event)
        .pipe(takeUntilDestroyed())
        .subscribe(() => this.refresh({ silent: true }));
    const screen = inject(DestroyRef);
    new RepeatedTask(READ_EVERY_MS, () => this.refresh({ silent: true })).start(screen);
    screen.onDestroy(() => {
      this.isLeft = true;
      this.toast.destroy();
    });
    // Another till may switch direct sale on while the kitchen's screen is open.
    let isOpening = true;
    // The first run belongs to the opening of the screen, where a failure may be told. Later runs
    // come from a switch made elsewhere and are silent. `untracked` keeps signals that are read on
    // the way to the request from running the effect again.
    effect(() => {
      if (this.isOn()) untracked(() => this.refresh({ silent: !isOpening }));
      isOpening = false;
    });
  }

  isBusy({ _id }: PrepOrder): boolean {
    return this.underWay().has(_id);
  }

  /** Silent for what nobody asked for. */
  refresh({ silent = false } = {}): void {
    // The timer and the socket go on while direct sale is off; their calls end here.
    if (!this.isOn()) return;
    // One call that is not silent is enough to make the next reading not silent: true && false
    // stays false, whatever silent calls follow.
    this.isSilent &&= silent;
    void this.read();
  }

  private isSilent = true;
  private readonly read = sharedRun(async () => {
    // Taken and reset before the request goes out, so a call that comes meanwhile counts for the
    // reading after this one.
    const silent = this.isSilent;
    this.isSilent = true;
    const { changes } = this;
    try {
      const list = await this.server.listPrepOrders({ includeCleared: true, silent, ownToast: silent });
      // Asked at count 0 and answered at count 1, a listing may not know of the change in between.
      // It is dropped and asked for again.
      if (changes === this.changes) this.list.set(list);
      else void this.read();
      // readPrepOrder counts `clearsAt` from the moment of reading. If `now` stood 4 seconds
      // behind, an order with 180 seconds left would seem to have 184, and be shown with 4 minutes
      // instead of 3.
      this.clock.set(Date.now());
      this.loading.set(false);
      this.failedReadings.set(0);
    } catch {
      // The person has been told, or the next reading comes by itself. Until one succeeds, nobody knows that there is no order.
      this.failedReadings.update((times) => times + 1);
    }
  });

  /** Marks an order ready, or puts it back into preparation. */
  async toggleReady(order: PrepOrder, withUndo = true): Promise<void> {
    // Fixed before anything is awaited, so that the request, the title and the undo mean the same
    // state.
    const ready = !order.ready;
    await this.change(order, 'ORDERS_PREP.TOAST.MARK_FAILED', async () => {
      const changed = await this.server.setReady(order._id, ready);
      this.replace(order, changed);
      // Without a changed order in the answer there is nothing to put into the list, so the list
      // is read.
      if (!changed) this.refresh({ silent: true });
      if (!withUndo || this.isLeft) return;
      const title = this.text(ready ? 'ORDERS_PREP.MARKED_READY_TITLE' : 'ORDERS_PREP.MARKED_PREP_TITLE', {
        label: order.label,
      });
      this.toast.show(title, undefined, () => {
        // Looked up again, because the order may have changed or gone while the toast was shown.
        // It is only turned back if it still has the state that this mark gave it, and that offers
        // no further undo.
        const now = this.orders().find(({ _id }) => _id === order._id);
        if (now?.ready === ready) void this.toggleReady(now, false);
      });
    });
  }

  /** Takes an order off the screens. */
  async removeOrder(order: PrepOrder): Promise<void> {
    await this.change(order, 'ORDERS_PREP.TOAST.REMOVE_FAILED', async () => {
      await this.server.removePrepOrder(order._id);
      this.list.update(({ orders, ...list }) => ({
        ...list,
        orders: orders.filter(({ _id }) => _id !== order._id),
      }));
      // The person may be asked about another order by now; that question stays open.
      if (this.asksAbout() === order._id) this.asksAbout.set('');
      if (!this.isLeft) this.toast.show(this.text('ORDERS_PREP.TOAST.REMOVED'), order.label);
    });
  }

  async printBill({ _id }: PrepOrder): Promise<void> {
    if (this.printing()) return;
    if (!this.permissions.can('adisyon_cikarma')) return this.toasts.error(this.text('COMMON.NO_PERMISSION'));
    // Nothing is awaited between the check above and this line, so a second tap can't get in
    // between.
    this.printing.set(_id);
    try {
      const desk = await this.server.getBill(_id);
      // An answer of null and a check without active items both end here, and nothing is printed.
      if (!desk?.adisyon.items.some(isActive)) this.toasts.error(this.text('ORDERS_PREP.TOAST.BILL_FAILED'));
      else if (await this.bills.printCheck(desk))
        this.toasts.success(this.text('ORDERS_V2.ALERTS.RECEIPT_PRINTED'));
    } catch (error) {
      this.failures.explain('ORDERS_PREP.TOAST.BILL_FAILED', error);
    }
    // Errors end in the catch, so the next bill can be printed after a failure too.
    this.printing.set('');
  }

  /** One change of an order at a time. */
  private async change(order: PrepOrder, failed: string, send: () => Promise<void>): Promise<void> {
    const { _id } = order;
    if (!_id || this.isBusy(order)) return;
    // The id is surely not in the set yet, as isBusy was asked just before. This toggle therefore
    // adds it, and the one in `finally` takes it out.
    this.underWay.update((ids) => toggled(ids, _id));
    try {
      await send();
    } catch (error) {
      this.failures.explain(failed, error);
      // It may have happened all the same.
      this.refresh({ silent: true });
    } finally {
      // Failures count as well: a request whose answer was lost may have changed the order, so
      // listings asked before are not relied on.
      this.changes++;
      this.underWay.update((ids) => toggled(ids, _id));
    }
  }

  private replace({ _id }: PrepOrder, changed: PrepOrder | null): void {
    if (!changed) return;
    this.list.update(({ orders, ...list }) => ({
      ...list,
      orders: orders.map((order) => (order._id === _id ? changed : order)),
    }));
    // The new order may bring times counted from this moment, so the clock must not lag behind
    // them.
    this.clock.set(Date.now());
  }

  private text(key: string, params?: TextParams): string {
    return this.translations.text(key, params);
  }
}
