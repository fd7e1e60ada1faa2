/*
 * Asks the server to look for orders at each platform whose poller is switched on and whose pause
 * has run out. One call of run makes one round, and nothing here repeats it. The due platforms are
 * asked side by side, and where the answer counts a change, the order store refreshes that
 * platform. A state per platform, kept in memory, carries the last start and the failures from one
 * round to the next.
 */
import { Injectable, inject } from '@angular/core';
import { ORDER_PLATFORMS, OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { amountOf, listOf, recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { OnlineOrdersService } from '../store/online-orders.service';
import { PlatformSwitches } from './platform-switches';

const PLATFORM_POLL_DEFAULT_SECONDS = 15;
const PLATFORM_POLL_MIN_SECONDS = 10;
const PLATFORM_POLL_MAX_BACKOFF_STEPS = 4;
const WAIT_MS = 25_000;

interface PollState {
  /** By a clock that nobody moves. */
  lastRunAt: number;
  inFlight: boolean;
  /** Failures in a row. */
  failureStreak: number;
}

/** Some platforms tell nobody of new orders: the server looks when a till asks it to. */
@Injectable({ providedIn: 'root' })
export class PlatformPolls {
  private readonly orders = inject(OnlineOrdersService);
  private readonly switches = inject(PlatformSwitches);
  private readonly calls = inject(ServerCalls);
  private readonly states = new Map<OrderPlatform, PollState>();

  async run(): Promise<void> {
    await Promise.all(
      ORDER_PLATFORMS.filter((platform) => this.isDue(platform)).map((one) => this.poll(one)),
    );
  }

  private isDue(platform: OrderPlatform): boolean {
    const { poller } = PLATFORMS[platform].settings;
    // Only an explicit false stops the poller here: a setting that is missing counts as on.
    if (!poller || !this.switches.isOn(platform, 'enabled') || this.switches.settings()[poller] === false)
      return false;
    if (!this.orders.isPlatformActive(platform)) return false;
    const { lastRunAt, inFlight, failureStreak } = this.stateOf(platform);
    const chosen = this.switches.number(platform, 'pollerSeconds');
    // A chosen 5 becomes 10, and 0 becomes 15.
    const seconds = chosen > 0 ? Math.max(chosen, PLATFORM_POLL_MIN_SECONDS) : PLATFORM_POLL_DEFAULT_SECONDS;
    // Every failure in a row doubles the pause: 15 seconds become 30 after one and 240 after four,
    // where the streak stops growing. The pause runs from the start of the last request, so one
    // still under way has to be ruled out separately.
    return !inFlight && performance.now() - lastRunAt >= seconds * 1000 * 2 ** failureStreak;
  }

  private async poll(platform: OrderPlatform): Promise<void> {
    const state = this.stateOf(platform);
    // Set before the first await, so a second run that starts meanwhile finds the platform busy.
    Object.assign(state, { lastRunAt: performance.now(), inFlight: true });
    try {
      const url = environment[`${platform as Polled}_poll_orders_url`];
      const options = { ...silently, waitMs: WAIT_MS };
      const changed = await this.calls.post(url, { rest_id: this.calls.restId() }, countChanged, options);
      state.failureStreak = 0;
      if (changed) this.orders.refresh(platform);
    } catch {
      // The banner of the platforms tells when orders stay away.
      state.failureStreak = Math.min(state.failureStreak + 1, PLATFORM_POLL_MAX_BACKOFF_STEPS);
    } finally {
      state.inFlight = false;
    }
  }

  private stateOf(platform: OrderPlatform): PollState {
    // Minus infinity makes the first look due at once, however young the page is.
    const state = this.states.get(platform) ?? { lastRunAt: -Infinity, inFlight: false, failureStreak: 0 };
    this.states.set(platform, state);
    return state;
  }
}

type Polled = Exclude<OrderPlatform, 'deliveryhero'>;

/** Each platform names and counts its news differently. */
function countChanged(data: unknown): number {
  const answer = recordOf(data);
  // The fields add up: two entries under new and three under created make 5.
  return ['new', 'changed', 'created', 'cancelled']
    .map((field) => answer?.[field])
    .reduce<number>((sum, news) => sum + (listOf(news).length || amountOf(news)), 0);
}
