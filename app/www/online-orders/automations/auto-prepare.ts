import { Injectable, inject } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { atLeastNow } from '../../core/session/server-clock';
import { OnlineOrdersService } from '../store/online-orders.service';
import { PlatformSwitches } from './platform-switches';
import { REFUSED_REST_MS, TillClaims } from './till-claims';

const MINUTE_MS = 60_000;
/** Somebody has forgotten such an order, and should look at it. */
const AUTO_PREPARE_MAX_AGE_MS = 120 * MINUTE_MS;

/** Tells platforms that an order is ready once the kitchen has had its usual time. */
@Injectable({ providedIn: 'root' })
export class AutoPrepare {
  private readonly orders = inject(OnlineOrdersService);
  private readonly claims = inject(TillClaims);
  private readonly switches = inject(PlatformSwitches);

  async run(): Promise<void> {
    const due = this.orders.orders().filter((order) => this.isDue(order));
    const prepare = async (order: OnlineOrder) => (await this.orders.prepare(order)).ok;
    await Promise.all(
      due.map((order) =>
        this.claims.run(order, 'prepare', () => prepare(order), { restMs: REFUSED_REST_MS }),
      ),
    );
  }

  private isDue({ platform, notificationId, status, isReady, acceptedAt }: OnlineOrder): boolean {
    if (status !== OnlineOrderStatus.accepted || isReady || this.orders.isPending(notificationId))
      return false;
    if (!this.orders.isPlatformActive(platform) || !this.switches.isOn(platform, 'autoPrepare')) return false;
    const minutes = this.switches.number(platform, 'autoPrepareMinutes');
    const age = atLeastNow() - Date.parse(acceptedAt);
    return minutes > 0 && age >= minutes * MINUTE_MS && age <= AUTO_PREPARE_MAX_AGE_MS;
  }
}
