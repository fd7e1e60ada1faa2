/*
 * One run takes the pending orders of platforms that have 'autoAccept' switched on and accepts
 * them side by side, each under a till claim. The list is read once per run, so an order that
 * comes in meanwhile waits for the next run.
 */
import { Injectable, inject } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus, isOrderExpired } from '../../checks/platforms/online-order';
import { OnlineOrdersService } from '../store/online-orders.service';
import { PlatformSwitches } from './platform-switches';
import { REFUSED_REST_MS, TillClaims } from './till-claims';

/** Accepts new orders where the business takes whatever comes. */
@Injectable({ providedIn: 'root' })
export class AutoAccept {
  private readonly orders = inject(OnlineOrdersService);
  private readonly claims = inject(TillClaims);
  private readonly switches = inject(PlatformSwitches);

  async run(): Promise<void> {
    const due = this.orders.orders().filter((order) => this.isDue(order));
    const accept = async (order: OnlineOrder) => (await this.orders.accept(order)).ok;
    await Promise.all(
      due.map((order) => this.claims.run(order, 'accept', () => accept(order), { restMs: REFUSED_REST_MS })),
    );
  }

  private isDue(order: OnlineOrder): boolean {
    const { platform, notificationId, status } = order;
    // Pending in two senses: the order's own status must say so, while the orders service must not
    // say it of the same id.
    return (
      status === OnlineOrderStatus.pending &&
      !isOrderExpired(order) &&
      !this.orders.isPending(notificationId) &&
      this.orders.isPlatformActive(platform) &&
      this.switches.isOn(platform, 'autoAccept')
    );
  }
}
