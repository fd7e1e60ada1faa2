import { Injectable, inject, signal } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { listOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { TableService } from '../../tables/desks/table.service';
import { OrderActions } from '../order-actions';
import { GuestOrder, readGuestOrder } from './guest-order';

const POLL_MS = 20_000;

/** What guests and waiters have ordered by phone, until somebody has looked at it. */
@Injectable({ providedIn: 'root' })
export class GuestOrders implements SessionStore {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly actions = inject(OrderActions);
  private readonly tables = inject(TableService);

  private readonly listed = signal<readonly GuestOrder[]>([]);
  /** Looked at here, while an answer on its way may still list them. */
  private readonly seen = new Set<string>();
  private readonly poll = new RepeatedTask(POLL_MS, () => this.load());
  private asked = 0;

  /** The newest first. */
  readonly orders = this.listed.asReadonly();

  sessionStarted(): void {
    this.poll.start();
    void this.load();
  }

  connected(): void {
    void this.load();
  }

  sessionEnded(): void {
    this.poll.stop();
    this.asked++;
    this.seen.clear();
    this.listed.set([]);
  }

  /** Without an answer, what is known stays. */
  async load(): Promise<void> {
    if (!this.storage.getRest()?._id) return;
    const question = ++this.asked;
    const url = environment.tablino_notifications_url;
    const orders = await this.calls
      .get(url, { rest_id: this.calls.restId() }, readOrders, silently)
      .catch(() => null); // The next poll may fare better.
    if (!orders || question !== this.asked) return;
    for (const id of this.seen) if (!orders.some((order) => order.id === id)) this.seen.delete(id);
    this.listed.set(orders.filter(({ id }) => !this.seen.has(id)));
  }

  /** Nobody has to look at it again, on any till. */
  async markSeen({ id }: GuestOrder): Promise<void> {
    const body = { notification_id: id, _status: 'Viewed', durum: 1 };
    this.seen.add(id);
    this.listed.update((all) => all.filter((order) => order.id !== id));
    try {
      await this.calls.post(environment.tablino_mark_notification_done_url, body, () => undefined, silently);
    } catch {
      this.seen.delete(id);
      await this.load();
    }
  }

  /** Once the table is paid, nobody has to look at what was ordered there. */
  async deskChanged(deskId: string): Promise<void> {
    const isThere = (order: GuestOrder) => order.deskId === deskId;
    if (!this.listed().some(isThere)) return;
    const desk = await this.tables.getTable(deskId, silently).catch(() => undefined);
    if (desk === undefined || desk?.adisyon.items.some(isActive)) return;
    for (const { id } of this.listed().filter(isThere)) this.seen.add(id);
    this.listed.update((all) => all.filter((order) => !isThere(order)));
  }

  /** Shows the table with what was ordered; whoever can't get there has not seen it. */
  async openDesk(order: GuestOrder): Promise<void> {
    if (!order.deskId || (await this.actions.openDesk(order.deskId))) await this.markSeen(order);
  }
}

/** Each once, as it was sent last. */
function readOrders(data: unknown): GuestOrder[] {
  const orders = new Map<string, GuestOrder>();
  for (const order of listOf(data).map(readGuestOrder)) if (order) orders.set(order.id, order);
  return [...orders.values()].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}
