/*
 * Each run reports accepted orders as ready, side by side and each under a till claim, once the
 * minutes set for their platform have passed. Those minutes count forward from the acceptance and
 * back from the moment the order is wanted, and the later of the two decides.
 */
import { Injectable, inject } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus, ageCountsFrom } from '../../checks/platforms/online-order';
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

  private isDue(order: OnlineOrder): boolean {
    const { platform, notificationId, status, isReady, acceptedAt } = order;
    if (status !== OnlineOrderStatus.accepted || isReady || this.orders.isPending(notificationId))
      return false;
    if (!this.switches.isOn(platform, 'autoPrepare')) return false;
    const cookingMs = this.switches.number(platform, 'autoPrepareMinutes') * MINUTE_MS;
    const [now, wantedAt] = [atLeastNow(), ageCountsFrom(order)];
    // With 20 minutes, an order accepted at 12:00 and wanted at 13:00 is due from 12:40, not
    // 12:20. An `acceptedAt` that is no date gives NaN, which makes the comparison false, so that
    // order is left alone.
    const hasHadItsTime = now - Date.parse(acceptedAt) >= cookingMs && now >= wantedAt - cookingMs;
    // Zero minutes means never, not at once.
    return cookingMs > 0 && hasHadItsTime && now - wantedAt <= AUTO_PREPARE_MAX_AGE_MS;
  }
}
