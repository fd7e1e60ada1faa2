import { Injectable, inject } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { DutyHeir } from '../../core/duties/duties';
import { Retries } from '../../core/requests/retries';
import { NoAnswer } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { canPrintHere } from '../../devices/printing';
import { CookedOrders } from '../../sending/cooked-orders';
import { PrintableOrderItem } from '../../sending/printable-item';
import { OnlineOrdersService } from '../store/online-orders.service';
import { OrderNews } from '../store/order-news';
import { CancelledTickets } from './cancelled-tickets';
import { cancelHead } from './order-paper';

/**
 * What has to be said when an order is cancelled that somebody had accepted. A till that was closed meanwhile, or heard
 * nothing, asks what became of the orders for which it has printed.
 */
@Injectable({ providedIn: 'root' })
export class Cancellations implements DutyHeir {
  private readonly orders = inject(OnlineOrdersService);
  private readonly news = inject(OrderNews);
  private readonly cooked = inject(CookedOrders);
  private readonly tickets = inject(CancelledTickets);
  private readonly settings = inject(RestSettingsService);
  private readonly retries = inject(Retries);

  private readonly told = new Set<string>();
  private readonly asking = new Set<string>();

  /** All of it. `items` are those of the order; what was added at its table comes with them. */
  tell(order: OnlineOrder, items: readonly PrintableOrderItem[] = []): void {
    const { notificationId: id } = order;
    if (this.told.has(id)) return;
    this.told.add(id);
    void this.print(order, items);
    void this.news.tellOfSale(order);
    void this.news.tellOfReceipt(order);
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) void this.ask(id);
  }

  /** Nobody has told this till what happened meanwhile. */
  connected(): void {
    this.inherited(this.cooked.ids());
  }

  sessionEnded(): void {
    this.told.clear();
    this.asking.clear();
  }

  /** Each till that knows the order tells the kitchen: better twice than never. */
  private async print(order: OnlineOrder, items: readonly PrintableOrderItem[]): Promise<void> {
    const { notificationId: id } = order;
    const all = new Map([...items, ...this.cooked.itemsOf(id)].map((item) => [item.unique_id, item]));
    if (all.size && canPrintHere() && !this.settings.isReceiptPrintDisabled()) {
      const head = cancelHead(order, await this.orders.reasonOnPaper(order));
      void this.tickets.print(order, [...all.values()], head);
    }
    this.cooked.end(id);
  }

  private async ask(id: string): Promise<void> {
    if (this.asking.has(id)) return;
    this.asking.add(id);
    await this.retries.untilDone(
      () => this.look(id),
      () => !!this.cooked.find(id),
    );
    this.asking.delete(id);
  }

  private async look(id: string): Promise<void> {
    const { order } = this.cooked.find(id)!;
    const now = await this.orders.askAbout(order);
    if (now) this.cooked.follow(now);
    // Not every platform answers, or goes on listing what is over.
    const isCancelled = now ? now.status === OnlineOrderStatus.cancelled : await this.news.tellsCancelled(id);
    if (isCancelled === null) throw new NoAnswer({ reason: 'Nobody says what became of the order' });
    if (isCancelled) this.tell(now ?? order);
  }
}
