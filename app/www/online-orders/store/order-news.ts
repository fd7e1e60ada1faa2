import { Injectable, computed, effect, inject, untracked } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, isSet, recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { Retries } from '../../core/requests/retries';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { isPublicScreen } from '../../core/session/public-screens';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { CheckLogs } from '../../sending/check-logs';
import { CookedOrders } from '../../sending/cooked-orders';
import { currentUrl } from '../../shell/frames/current-url';
import { TableService } from '../../tables/desks/table.service';
import { DeskCancel } from './desk-cancel';
import { OnlineOrdersService } from './online-orders.service';
import { OrderOnTable, PrintedReceipts } from './printed-receipts';

/** Somebody may have to tell the kitchen. */
const CANCELLED_MS = 10_000;
/** Of what has reached the business: an order that waits for its printer is hardly older. */
const LATEST = 100;
/** Somebody stands at the printer. */
const INBOX_WAIT_MS = 3_000;

/** What the server tells of the platforms' orders. */
@Injectable({ providedIn: 'root' })
export class OrderNews {
  private readonly calls = inject(ServerCalls);
  private readonly orders = inject(OnlineOrdersService);
  private readonly receipts = inject(PrintedReceipts);
  private readonly currency = inject(CurrencyStateService);
  private readonly deskCancel = inject(DeskCancel);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly storage = inject(TokenStorageService);
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly cooked = inject(CookedOrders);
  private readonly logs = inject(CheckLogs);
  private readonly retries = inject(Retries);

  private readonly url = currentUrl();
  /** Somebody of the staff sees the screen: the till is neither locked nor a pickup board. */
  private readonly isSeen = computed(() => !!this.storage.getPersonnel() && !isPublicScreen(this.url()));
  /** What nobody has read yet. */
  private readonly untold: (() => unknown)[] = [];

  constructor() {
    effect(() => {
      if (this.isSeen()) untracked(() => this.tellAll());
    });
  }

  changed(platform: OrderPlatform): void {
    this.orders.refresh(platform);
  }

  /** The platform or its guest has cancelled an order. */
  cancelled(platform: OrderPlatform, value: unknown): void {
    const notice = recordOf(value) ?? {};
    const id = textOf(notice['notification_id']);
    const reason = this.orders.reasonInWords(platform, textOf(notice['reason']));
    const known = this.orders.find(id);
    const order = known ?? this.cooked.orderOf(id) ?? { notificationId: id, platform };
    // Whoever has rejected it here knows.
    const isNews = known?.status !== OnlineOrderStatus.cancelled;
    if (isNews) this.orders.cancelledThere(id, reason);
    this.orders.refresh(platform);
    this.onceRead(() => {
      if (isNews) this.tell({ ...notice, reason });
      if (id && isSet(notice['needs_inventory_choice'])) void this.clearTable(order, reason);
    });
  }

  /** The server remembers what became of an order, also when its platform lists it no more. Null while nobody answers. */
  async tellsCancelled(notificationId: string): Promise<boolean | null> {
    const query = { rest_id: this.calls.restId(), skip: '0', limit: String(LATEST) };
    const read = (data: unknown) => recordsOf(recordOf(data)?.['items']);
    const items = await this.calls
      .get(environment.online_notifications_url, query, read, { ...silently, waitMs: INBOX_WAIT_MS })
      .catch(() => null);
    return items && items.some(({ id, state }) => id === notificationId && state === 'cancelled');
  }

  /** The notice may have reached no till, or nobody could see to the table. */
  async leftOnTable(order: OnlineOrder): Promise<void> {
    if (!this.settings.shouldClearCancelledOrders()) return;
    const { code, cancelReason: reason, deskId, notificationId } = order;
    const desk = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    // By now others may sit there.
    const isOfOrder = (textOf(desk?.['notification_id']) || notificationId) === notificationId;
    if (!isOfOrder || !desk?.adisyon.items.some(isActive)) return;
    this.onceRead(async () => {
      if (await this.clearTable(order, reason)) this.tell({ code, reason });
    });
  }

  /** The table of a cancelled order may have been paid before, wholly or in part. That stays in the books. */
  async tellOfSale({ notificationId: id, code, deskId, ...order }: OnlineOrder): Promise<void> {
    if (!deskId) return;
    const since = Date.parse(order.acceptedAt || order.createdAt);
    let number = 0;
    await this.retries.untilDone(async () => {
      const log = await this.logs.logAt(deskId);
      number = log.find(({ kind, time }) => kind === 'paid' && time >= since)?.checkNumber ?? 0;
    });
    if (!number) return;
    const text = this.translations.text('ORDERS_V2.ONLINE_DESK_CANCEL.PAID_BEFORE', { code, number });
    this.onceRead(() => {
      this.toasts.dismiss(toastAbout(id));
      this.toasts.warning(text, { id: `paid-${id}`, duration: Infinity, closeButton: true });
    });
  }

  /** A terminal may have printed the order's fiscal receipt by itself: only there can it be cancelled. */
  async tellOfReceipt(order: OnlineOrder): Promise<void> {
    const receipt = await this.receipts.findAtEnd(order);
    if (!receipt) return;
    const { notificationId: id, code } = order;
    const words = { code, amount: this.currency.format(receipt.sum), terminal: receipt.terminal };
    const text = this.translations.text('ORDERS_V2.ONLINE_DESK_CANCEL.RECEIPT_PRINTED', words);
    const options = { id: `receipt-${id}`, duration: Infinity, closeButton: true };
    this.onceRead(() => this.toasts.warning(text, options));
  }

  private onceRead(tell: () => unknown): void {
    const { session } = this.storage;
    this.untold.push(() => session === this.storage.session && tell());
    if (this.isSeen()) this.tellAll();
  }

  private tell(notice: ServerRecord): void {
    const code = textOf(notice['code']);
    const key = `NOTIFICATIONS.GLOBAL_SOCKET.ORDER_CANCELLED${code ? '_CODE' : ''}`;
    const description = textOf(notice['reason']) || undefined;
    // Of an order that this till does not know it may hear twice.
    const id = toastAbout(textOf(notice['notification_id']) || code);
    this.toasts.warning(this.translations.text(key, { code }), { id, description, duration: CANCELLED_MS });
  }

  private async clearTable(order: OrderOnTable, reason: string) {
    const isCleared = await this.deskCancel.run(order, reason);
    if (isCleared) this.orders.refresh(order.platform);
    return isCleared;
  }

  private tellAll(): void {
    for (const tell of this.untold.splice(0)) tell();
  }
}

const toastAbout = (order: string): string => `cancelled-${order}`;
