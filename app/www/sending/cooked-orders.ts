import { Injectable, inject } from '@angular/core';
import { Desk } from '../checks/desk';
import { OnlineOrder, OnlineOrderStatus, ageCountsFrom } from '../checks/platforms/online-order';
import { isOnlineOrderDesk } from '../checks/platforms/platform-desk';
import { Duties } from '../core/duties/duties';
import { Duty } from '../core/duties/duty-shelf';
import { ServerRecord, listOf, recordOf, textOf } from '../core/records/server-record';
import { atLeastNow } from '../core/session/server-clock';
import { PLATFORM_DESKS } from '../tables/desks/platform-desks';
import { PrintableOrderItem } from './printable-item';

/** What this till has printed for an order of a platform, which may still be cancelled. */
interface CookedOrder extends Duty {
  /** Without what nobody has to know once its platform tells no more of it. */
  readonly order: OnlineOrder;
  readonly items: readonly PrintableOrderItem[];
}

/** By then the food is ready. */
const WANTED_MS = 60 * 60_000;

/**
 * The orders of platforms for which this till has had something cooked, be it added at their tables: should one be cancelled
 * while no page is open here, the next one still knows what the kitchen has to hear.
 */
@Injectable({ providedIn: 'root' })
export class CookedOrders {
  private readonly duties = inject(Duties).of('cooked', readCooked);
  private readonly platforms = inject(PLATFORM_DESKS);

  /** Undefined for what this window does not look after, or nobody waits for any more. */
  find(id: string): CookedOrder | undefined {
    const cooked = this.duties.find(id);
    if (!cooked || !isOver(cooked)) return cooked;
    this.end(id);
    return undefined;
  }

  ids(): string[] {
    return this.duties.own().map(({ id }) => id);
  }

  /** What any window here has printed for the order. */
  itemsOf(id: string): readonly PrintableOrderItem[] {
    return this.anywhere(id)?.items ?? [];
  }

  /** The order as it was when any window here printed for it: a page that has just started knows no more. */
  orderOf(id: string): OnlineOrder | undefined {
    return this.anywhere(id)?.order;
  }

  /** Its ticket is about to print. */
  add(order: OnlineOrder, items: readonly PrintableOrderItem[]): void {
    const { notificationId: id, status } = order;
    const { cancelled, accepted } = OnlineOrderStatus;
    if (status === cancelled || status > accepted || !items.length) return;
    this.duties
      .own()
      .filter(isOver)
      .forEach((one) => this.end(one.id));
    const before = this.duties.take(id)?.items ?? [];
    const all = new Map([...before, ...items].map((item) => [item.unique_id, item]));
    this.duties.keep({ id, order: inShort(order), items: [...all.values()] });
  }

  /** The same for what was ordered at a table, which may be a platform's. */
  addAt(desk: Desk, items: readonly PrintableOrderItem[]): void {
    if (!isOnlineOrderDesk(desk)) return;
    const order = this.platforms.orderOf(desk) ?? this.orderOf(textOf(desk.notification_id));
    if (order) this.add(order, items);
  }

  /** No kitchen makes these for an order any more: they were voided, or other guests get them. */
  takeBack(uniqueIds: readonly string[]): void {
    this.duties.revise((cooked) => {
      const items = cooked.items.filter(({ unique_id }) => !uniqueIds.includes(unique_id));
      if (items.length === cooked.items.length) return cooked;
      return items.length ? { ...cooked, items } : null;
    });
  }

  /** The order as it is by now: food that is on its way is cooked. */
  follow(order: OnlineOrder): void {
    const { notificationId: id, status, deskId, acceptedAt } = order;
    const cooked = this.duties.own().find((one) => one.id === id);
    if (!cooked) return;
    if (status > OnlineOrderStatus.accepted) this.end(id);
    else if (deskId !== cooked.order.deskId || acceptedAt !== cooked.order.acceptedAt)
      this.duties.change(id, { order: inShort(order) });
  }

  end(id: string): void {
    this.duties.end(id);
  }

  private anywhere(id: string): CookedOrder | undefined {
    return this.duties.everywhere().find((one) => one.id === id);
  }
}

const isOver = ({ order }: CookedOrder): boolean => atLeastNow() - ageCountsFrom(order) > WANTED_MS;

const inShort = (order: OnlineOrder): OnlineOrder => ({
  ...order,
  customer: { ...order.customer, id: '', phone: '' },
  items: [],
  addressLines: [],
  raw: {},
});

function readCooked(stored: ServerRecord): CookedOrder | null {
  const isWhole = recordOf(stored['order']) !== null && listOf(stored['items']).length > 0;
  return isWhole ? (stored as unknown as CookedOrder) : null;
}
