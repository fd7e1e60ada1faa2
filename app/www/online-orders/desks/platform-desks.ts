import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { Desk, DeskStatus, byWhom, withOrder } from '../../checks/desk';
import { CASH, PAYMENT_METHODS } from '../../checks/payment-methods';
import { doorIndex, resolveCloseIndex } from '../../checks/platforms/closing-methods';
import { deskOrder } from '../../checks/platforms/desk-order';
import {
  OnlineOrder,
  OnlineOrderStatus,
  isPaidThere,
  isTerminalStatus,
} from '../../checks/platforms/online-order';
import { changedTable, soldLines } from '../../checks/platforms/order-table';
import { deskOnlinePlatform } from '../../checks/platforms/platform-desk';
import { ORDER_PLATFORMS, PLATFORMS } from '../../checks/platforms/platforms';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { Checkout } from '../../checkout/checkout';
import { DeskPayments } from '../../checkout/books/desk-payments';
import { OnlinePaymentOptionsService } from '../../checkout/methods/online-payment-options.service';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { TextParams, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { Retries } from '../../core/requests/retries';
import { NoAnswer, aboutMoney, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { canPrintHere } from '../../devices/printing';
import { OrderSending } from '../../sending/order-sending';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { OrdersOnDesks } from '../../tables/desks/platform-desks';
import { CloseOption, QuickCloseResult } from '../../tables/desks/quick-close';
import { TableService } from '../../tables/desks/table.service';
import { OrderNews } from '../store/order-news';
import { OnlineOrdersService } from '../store/online-orders.service';

/** How a delivery ended. `message` is for the person; `deskId` names a table where something is left to pay. */
export type DeliveryResult =
  { readonly ok: true } | { readonly ok: false; readonly message: string; readonly deskId?: string };

/** The tables that hold the orders of platforms: how they are paid, and when they close. */
@Injectable({ providedIn: 'root' })
export class PlatformDesks implements OrdersOnDesks {
  private readonly orders = inject(OnlineOrdersService);
  private readonly news = inject(OrderNews);
  private readonly retries = inject(Retries);
  private readonly options = inject(OnlinePaymentOptionsService);
  private readonly methods = inject(PaymentMethodsService);
  private readonly checkout = inject(Checkout);
  private readonly payments = inject(DeskPayments);
  private readonly guard = inject(SaleGuard);
  private readonly bills = inject(BillPrinting);
  private readonly sending = inject(OrderSending);
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly permissions = inject(PermissionService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The orders that were delivered here, by their tables, until these are paid. */
  private readonly delivered = new Map<string, OnlineOrder>();
  /** Orders that were cancelled, and of which their platforms tell no more. */
  private readonly gone = signal<ReadonlySet<string>>(new Set());
  /** The order of the open table, while no platform tells of it. */
  private readonly unlisted = computed(() => {
    const desk = this.tables.selectedTable();
    return desk && deskOnlinePlatform(desk) && !this.orderOf(desk) ? textOf(desk.notification_id) : '';
  });

  constructor() {
    effect(() => {
      const id = this.unlisted();
      if (id) untracked(() => void this.askFor(id));
    });
  }

  /** The platform has the money, or gets it: nobody here chooses how. */
  isPaymentLocked(order: OnlineOrder): boolean {
    return isPaidThere(order);
  }

  /** With what the order's table is closed unless somebody chooses otherwise. */
  suggestedMethodIndex(order: OnlineOrder): number {
    const { methodIndex } = order.payment;
    return isPaidThere(order) ? resolveCloseIndex(order.platform, methodIndex) : doorIndex(methodIndex);
  }

  /** What can be chosen, cash first. */
  closingMethods(order: OnlineOrder): CloseOption[] {
    return this.options.closeOptionsFor(order.platform, isPaidThere(order));
  }

  methodLabel(index: number): string {
    return this.methods.getDisplayLabel(PAYMENT_METHODS[index] ?? CASH);
  }

  /**
   * Tells the platform that the guest has the food, where its own courier does not, then pays and frees the table. The order
   * stays delivered whatever becomes of the payment.
   */
  async deliverAndClose(order: OnlineOrder, methodIndex?: number): Promise<DeliveryResult> {
    const { isPlatformCourier, status } = order;
    if (!this.permissions.can('masa_kapama')) return this.no('COMMON.NO_PERMISSION');
    const staff = this.storage.getStaffName();
    if (!isPlatformCourier && status !== OnlineOrderStatus.completed) {
      const { ok, message, isRefused } = await this.orders.complete(order);
      // Whoever reads why decides at the table whether it is paid.
      if (isRefused && order.deskId)
        return { ...this.no(text('REFUSED'), { words: message.replace(/\.$/, '') }), deskId: order.deskId };
      if (!ok) return message ? { ok, message } : this.no(text('DELIVER_FAILED'));
    }
    const deskId = order.deskId || (await this.orders.openDesk(order));
    if (!deskId) return this.no(text('DESK_OPEN_FAILED'));
    // Some platforms tell no more of what is delivered, and their table's record knows less.
    this.delivered.set(deskId, { ...order, status: OnlineOrderStatus.completed });
    const now = await this.tables.getTable(deskId, silently).catch(() => null);
    if (!now) return this.no(text('DESK_CLOSE_FAILED'));
    const desk = withOrder(now, deskOrder(order));
    if (this.locks.isHeldElsewhere(desk)) return this.no('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(desk));
    if (!desk.adisyon.items.some(isActive)) return this.no('PAY_TOAST.CLOSED_MEANWHILE', { desk: desk.name });
    if (hasMore(desk)) return { ...this.no(text('EXTRA_ITEMS')), deskId };
    const index = this.isPaymentLocked(order) ? undefined : methodIndex;
    const sum = desk.adisyon.remaining_total;
    const pays = { [index ?? this.suggestedMethodIndex(order)]: sum };
    const payment = { from: 'tile', pays, sum, part: null, accountId: '' } as const;
    return (await this.checkout.pay(desk, payment, staff))
      ? { ok: true }
      : this.no(text('DESK_CLOSE_FAILED'));
  }

  /**
   * Closes the table of an order that the platform's courier has delivered. Answers whether that is settled: a table that
   * somebody works on, or that nobody can read, waits.
   */
  async closeByItself(order: OnlineOrder): Promise<boolean> {
    const { deskId, platform } = order;
    const settled = await this.guard.run(deskId, async (permit) => {
      const desk = await this.tables.getTable(deskId, aboutMoney).catch(() => undefined);
      if (desk === undefined) return false;
      // Nothing is left of it, or people added something and will be paid for it.
      if (!desk?.adisyon.items.some(isActive) || hasMore(desk)) return true;
      // Somebody works on it, or has added something that may still arrive.
      if (desk.status === DeskStatus.held || this.sending.isInDoubt(deskId)) return false;
      const bill = canPrintHere() ? this.bills.prepareClosingBill(desk, null) : null;
      const pays = { [this.suggestedMethodIndex(order)]: desk.adisyon.remaining_total };
      const by = `${PLATFORMS[platform].label} (otomatik)`;
      const isPaid = await this.payments.payDesk(permit, desk, pays, { by });
      this.bills.printPaid(bill, permit, isPaid);
      if (!isPaid) return false;
      await this.leaving.leave(desk, 'paid');
      return true;
    });
    return settled ?? false;
  }

  /** The order's table as it is now, where the guest owes another sum than for the order alone. Nobody waits for it long. */
  async changedTable(order: OnlineOrder): Promise<Desk | null> {
    if (!order.deskId) return null;
    const options = { ...silently, waitMs: TABLE_WAIT_MS };
    return changedTable(order, await this.tables.getTable(order.deskId, options).catch(() => null));
  }

  /** By its table, or by the name that the server has given it. */
  orderOf({ _id, notification_id }: Desk): OnlineOrder | null {
    const orders = this.orders.orders();
    const id = textOf(notification_id);
    const onDesk = orders.find(({ deskId }) => deskId === _id);
    const byName = orders.find(({ notificationId }) => id && notificationId === id);
    return onDesk ?? byName ?? this.delivered.get(_id) ?? null;
  }

  wasCancelled({ notification_id }: Desk): boolean {
    return this.gone().has(textOf(notification_id));
  }

  async mayClose(desk: Desk): Promise<boolean> {
    if (!ORDER_PLATFORMS.some((one) => one === deskOnlinePlatform(desk))) return true;
    const id = textOf(desk.notification_id);
    let isGone: boolean | null = false;
    if (!this.orderOf(desk)) {
      // The order may have come a moment ago, or was cancelled, and its platform tells no more of it.
      const news = Promise.race([this.orders.refreshNow(), pauseFor(NEWS_WAIT_MS)]);
      [isGone] = await Promise.all([id ? this.news.tellsCancelled(id) : null, news]);
    }
    const order = this.orderOf(desk);
    const { cancelled, accepted, dispatched } = OnlineOrderStatus;
    if (order ? order.status === cancelled : isGone) return this.mayCloseCancelled(desk, order);
    if (!order || order.status >= (order.isPlatformCourier ? accepted : dispatched)) return true;
    this.toasts.error(this.translations.text('ORDERS_V2.CREATE_PAGE_HC.ORDER_NOT_DISPATCHED'));
    return false;
  }

  /** Nobody pays for the dishes of the order. What was added to it can be paid once they are off the table. */
  private async mayCloseCancelled(desk: Desk, order: OnlineOrder | null): Promise<boolean> {
    // Rooms may bring a check without its lines.
    const isWhole = !desk.adisyon.is_summary;
    const now = isWhole ? desk : await this.tables.getTable(desk._id, silently).catch(() => null);
    if (now && !soldLines(now, order ? this.orders.linesAsSold(order) : []).some(isActive)) return true;
    const code = order?.code ?? desk.name;
    this.toasts.error(this.translations.text('NOTIFICATIONS.GLOBAL_SOCKET.ORDER_CANCELLED_CODE', { code }));
    return false;
  }

  async close(order: OnlineOrder, methodIndex: number): Promise<QuickCloseResult> {
    const result = await this.deliverAndClose(order, methodIndex);
    return result.ok ? { ok: true, message: '', isTold: true } : result;
  }

  paid(desk: Desk): void {
    const order = this.orderOf(desk);
    this.delivered.delete(desk._id);
    if (!order || order.isPlatformCourier || isTerminalStatus(order.status)) return;
    void this.orders.complete(order).then(({ ok, message }) => {
      if (!ok) console.warn('[online] sipariş platformda teslim işaretlenemedi', order.code, message);
    });
  }

  private askFor(id: string): Promise<void> {
    const ask = async () => {
      const isCancelled = await this.news.tellsCancelled(id);
      if (isCancelled === null) throw new NoAnswer({ reason: 'Nobody says what became of the order' });
      if (isCancelled) this.gone.update((all) => new Set([...all, id]));
    };
    return this.retries.untilDone(ask, () => this.unlisted() === id);
  }

  private no(key: string, params?: TextParams): { ok: false; message: string } {
    return { ok: false, message: this.translations.text(key, params) };
  }
}

/** How long a payment waits for news of an order that the till does not know. */
const NEWS_WAIT_MS = 4_000;

/** Whoever prints a receipt or sends a courier off goes on without an answer. */
const TABLE_WAIT_MS = 3_000;

const text = (key: string): string => `NOTIFICATIONS.DELIVERYHERO_DELIVERY.${key}`;

/** Somebody has added something here, which is not paid with the order. */
const hasMore = ({ adisyon }: Desk): boolean => checkTotals(adisyon).addedToPlatform > 0;
