import { Injectable, effect, inject, untracked } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { listOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionStore } from '../../core/session/session-stores';
import { TableService } from '../../tables/desks/table.service';
import { GuestPrinting } from '../automations/guest-printing';
import { OrderActions } from '../order-actions';
import { DiscountWarnings } from './discount-warnings';
import { GuestOrder, readGuestOrder } from './guest-order';
import { OpenItems } from './open-items';

const POLL_MS = 20_000;

/** What guests and waiters have ordered by phone, until somebody has looked at it. */
@Injectable({ providedIn: 'root' })
export class GuestOrders implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly actions = inject(OrderActions);
  private readonly tables = inject(TableService);
  private readonly printing = inject(GuestPrinting);
  private readonly warnings = inject(DiscountWarnings);

  private readonly unseen = new OpenItems<GuestOrder>({
    url: environment.tablino_notifications_url,
    everyMs: POLL_MS,
    read: readOrders,
  });

  /** The newest first. */
  readonly orders = this.unseen.all;
  private known: readonly string[] = [];

  constructor() {
    effect(() => {
      const orders = this.orders();
      untracked(() => this.listed(orders));
    });
  }

  sessionStarted(): void {
    this.unseen.start();
    this.warnings.lookAgain();
  }

  connected(): void {
    void this.load();
    this.warnings.lookAgain();
  }

  sessionEnded(): void {
    this.unseen.stop();
  }

  async load(): Promise<void> {
    await this.unseen.load();
  }

  /** Nobody has to look at it again, on any till. */
  async markSeen({ id }: GuestOrder): Promise<void> {
    const body = { notification_id: id, _status: 'Viewed', durum: 1 };
    this.unseen.remove(id);
    try {
      await this.calls.post(environment.tablino_mark_notification_done_url, body, () => undefined, silently);
    } catch {
      await this.unseen.bringBack(id);
    }
  }

  /** Once the table is paid, nobody has to look at what was ordered there. Guests who have moved took that along. */
  async deskChanged(deskId: string): Promise<void> {
    this.warnings.deskChanged(deskId);
    const isThere = (order: GuestOrder) => order.deskId === deskId;
    if (!this.orders().some(isThere)) return;
    const desk = await this.tables.getTable(deskId, silently).catch(() => undefined);
    if (desk === undefined || desk?.adisyon.items.some(isActive)) return;
    if (!(await this.unseen.load())) return;
    for (const { id } of this.orders().filter(isThere)) this.unseen.remove(id);
  }

  /** Shows the table with what was ordered; whoever can't get there has not seen it. */
  async openDesk(order: GuestOrder): Promise<void> {
    if (order.deskId && !(await this.actions.openDesk(order.deskId))) return;
    void this.printing.opened(order);
    await this.markSeen(order);
  }

  private listed(orders: readonly GuestOrder[]): void {
    // Guests who move take their discount along.
    const nameOf = ({ id, deskId }: GuestOrder) => `${id} ${deskId}`;
    const arrived = orders.filter((order) => order.deskId && !this.known.includes(nameOf(order)));
    this.known = orders.map(nameOf);
    for (const deskId of new Set(arrived.map((order) => order.deskId))) void this.warnings.look(deskId);
  }
}

/** Each once, as it was sent last. */
function readOrders(data: unknown): GuestOrder[] {
  const orders = new Map<string, GuestOrder>();
  for (const order of listOf(data).map(readGuestOrder)) if (order) orders.set(order.id, order);
  return [...orders.values()].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}
