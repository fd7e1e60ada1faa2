import { Injectable, inject } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus, ageCountsFrom } from '../../checks/platforms/online-order';
import { atLeastNow } from '../../core/session/server-clock';
import { PlatformDesks } from '../desks/platform-desks';
import { OnlineOrdersService } from '../store/online-orders.service';
import { TillClaims } from './till-claims';

/** People have looked at an older table. */
const OLDEST_MS = 12 * 60 * 60_000;
/** For a table that somebody works on, or that another till is about to close. */
const REST_MS = 5 * 60_000;

/** Closes the tables of orders that the platforms' own couriers have delivered. */
@Injectable({ providedIn: 'root' })
export class AutoClose {
  private readonly orders = inject(OnlineOrdersService);
  private readonly claims = inject(TillClaims);
  private readonly desks = inject(PlatformDesks);

  async run(): Promise<void> {
    const close = (order: OnlineOrder) => () => this.desks.closeByItself(order);
    const due = this.orders.orders().filter(isDue);
    await Promise.all(
      due.map((order) => this.claims.run(order, 'close_desk', close(order), { restMs: REST_MS })),
    );
  }
}

function isDue(order: OnlineOrder): boolean {
  const { isPlatformCourier, status, deskId, raw } = order;
  const isDelivered = isPlatformCourier && status === OnlineOrderStatus.completed && deskId !== '';
  return isDelivered && raw['is_paid'] !== true && atLeastNow() - ageCountsFrom(order) <= OLDEST_MS;
}
