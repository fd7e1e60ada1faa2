import { Injectable, Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus, isOrderExpired } from '../../checks/platforms/online-order';
import { shortCode } from '../../checks/platforms/order-codes';
import { PLATFORMS, isPlatformSwitchOn } from '../../checks/platforms/platforms';
import { Translations } from '../../core/languages/translations';
import { haptic } from '../../core/native/haptic';
import { AuthService } from '../../core/session/auth.service';
import { isPublicScreen } from '../../core/session/public-screens';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { atLeastNow } from '../../core/session/server-clock';
import { runningTime } from '../../core/time/running-time';
import { currentUrl } from '../../shell/frames/current-url';
import { OrderToast, showOrderToasts } from '../../shell/toasts/order-toast';
import { ORDER_SCREEN } from '../../tables/desks/desk-leaving.service';
import { InboxDoor } from '../inbox/inbox-door';
import { NotificationFeed } from '../inbox/notification-feed';
import { OrderActions } from '../order-actions';
import { OrderTexts, brandOf, countdown, firstDishes } from '../order-texts';
import { OnlineOrdersService } from '../store/online-orders.service';
import { Chime } from './chime';

/** An order of which this till has told, until it is dealt with or put aside. */
interface Arrival {
  readonly order: OnlineOrder;
  readonly since: number;
  /** Given by the person here who rejects it. */
  readonly rejectedFor?: string;
  readonly outcome?: Exclude<OrderToast['state'], 'pending'>;
  /** When an order that is over leaves the screen. */
  readonly until?: number;
}

const TICK_MS = 1000;
const OUTCOME_STAYS_MS = 6000;
/** Where orders are accepted by themselves: until then somebody's till is at it. */
const AUTOMATION_MS = 15_000;

/**
 * Tells of every new order once, by sound and by a toast that follows the order until somebody has dealt with it. While
 * the till is locked or takes an order, and while the board or the inbox is open, the toasts wait.
 */
@Injectable({ providedIn: 'root' })
export class OrderArrivals implements SessionStore {
  private readonly chime = inject(Chime);
  private readonly orders = inject(OnlineOrdersService);
  private readonly actions = inject(OrderActions);
  private readonly texts = inject(OrderTexts);
  private readonly translations = inject(Translations);
  private readonly storage = inject(TokenStorageService);
  private readonly auth = inject(AuthService);
  private readonly feed = inject(NotificationFeed);
  private readonly inbox = inject(InboxDoor);
  private readonly url = currentUrl();

  private readonly now = runningTime(TICK_MS, { now: atLeastNow, isWanted: () => this.hasArrivals() });
  private readonly arrivals = signal<readonly Arrival[]>([]);
  private readonly hasArrivals = computed(() => this.arrivals().length > 0);
  /** The orders that this till has seen, whatever it made of them. */
  private readonly seen = new Set<string>();

  private readonly isQuiet = computed(() => {
    const url = this.url();
    const isElsewhere = url.startsWith('/login') || url.startsWith(ORDER_SCREEN) || isPublicScreen(url);
    // The board and the inbox show the same orders, and would lie below their toasts.
    const isShown = url.split('?')[0] === '/orders' || this.inbox.isOpen();
    return isElsewhere || isShown || !this.auth.isPersonnelLoggedIn();
  });
  readonly toasts = computed(() => {
    const shown = this.isQuiet() ? [] : this.arrivals().filter((arrival) => this.isKnown(arrival));
    return shown.map((arrival) => this.toastOf(arrival));
  });

  constructor() {
    effect(() => {
      const orders = this.orders.orders();
      untracked(() => this.take(orders));
    });
    effect(() => {
      this.now();
      this.follow();
    });
    showOrderToasts({
      list: this.toasts,
      openList: () => this.openList(),
      dismissed: () => this.arrivals.set([]),
      injector: inject(Injector),
    });
  }

  sessionEnded(): void {
    this.arrivals.set([]);
    this.seen.clear();
  }

  private take(orders: readonly OnlineOrder[]): void {
    const fresh = orders.filter(
      (order) =>
        order.status === OnlineOrderStatus.pending &&
        !order.isRead &&
        !this.seen.has(order.notificationId) &&
        !isOrderExpired(order),
    );
    for (const { notificationId } of orders) this.seen.add(notificationId);
    if (!fresh.length) return;
    const since = atLeastNow();
    this.now.set(since);
    this.arrivals.update((all) => [...all, ...fresh.map((order) => ({ order, since }))]);
    const settings = this.storage.getRest()?.settings;
    if (fresh.some(({ platform }) => settings?.[PLATFORMS[platform].settings.soundAlert] !== false))
      this.chime.ring().catch((error: unknown) => console.warn('No sound for a new order:', error));
    haptic('hold');
  }

  /** Brings every arrival in line with its order, and lets go of those that are over. */
  private follow(): void {
    const orders = new Map(this.orders.orders().map((order) => [order.notificationId, order]));
    const now = this.now();
    const before = this.arrivals();
    const after = before
      .map((arrival) => {
        if (!this.isKnown(arrival)) return arrival;
        const order = orders.get(arrival.order.notificationId) ?? arrival.order;
        // An answer that is on its way may still be refused.
        const outcome =
          arrival.outcome ?? (this.actions.isBusy(order) ? undefined : outcomeOf(order, arrival, now));
        if (order === arrival.order && outcome === arrival.outcome) return arrival;
        return { ...arrival, order, outcome, until: arrival.until ?? (outcome && now + OUTCOME_STAYS_MS) };
      })
      .filter(({ until }) => !until || until > now)
      // What somebody has read in the inbox meanwhile is no news.
      .filter(({ order, outcome }) => !!outcome || !this.isQuiet() || this.feed.isOrderUnread(order));
    if (after.length !== before.length || after.some((arrival, i) => arrival !== before[i]))
      this.arrivals.set(after);
  }

  /** What no platform lists any more waits for nobody: it was cancelled, say. It may be back in a moment. */
  private isKnown({ order, outcome }: Arrival): boolean {
    return (
      !!outcome || order.status !== OnlineOrderStatus.pending || !!this.orders.find(order.notificationId)
    );
  }

  private toastOf({ order, since, outcome, rejectedFor }: Arrival): OrderToast {
    const brand = brandOf(order);
    const code = `#${shortCode(order)}`;
    const toast = { id: order.notificationId, brand, amount: this.texts.total(order) };
    if (outcome) {
      const word = this.translations.text(`ORDER_TOAST.${outcome.toUpperCase()}`);
      const detail = outcome === 'rejected' ? [code, rejectedFor].join(' · ') : code;
      return { ...toast, state: outcome, title: `${brand.label} · ${word}`, detail };
    }
    const settings = this.storage.getRest()?.settings ?? {};
    const isAutomatic =
      this.orders.isPlatformActive(order.platform) &&
      isPlatformSwitchOn(settings, order.platform, 'autoAccept') &&
      this.now() - since < AUTOMATION_MS;
    const count = order.items.reduce((sum, item) => sum + item.count, 0);
    const { dishes, more } = firstDishes(order);
    const accepting = isAutomatic ? [this.translations.text('ORDER_TOAST.AUTO_ACCEPTING')] : [];
    return {
      ...toast,
      state: 'pending',
      title: brand.label,
      detail: [code, this.texts.customer(order), this.translations.text('ORDER_INBOX.ITEMS', { count })].join(
        ' · ',
      ),
      codes: this.texts.codes(order),
      facts: [...accepting, ...this.texts.facts(order)],
      items: dishes,
      moreItems: more,
      note: order.note,
      ...(!isAutomatic && this.answersTo(order)),
    };
  }

  private answersTo(order: OnlineOrder): Partial<OrderToast> {
    return {
      deadline: countdown(order, this.now()),
      rejectReasons: this.orders.cancelReasons(order.platform),
      askForReasons: () => this.orders.askForReasons(order.platform),
      isBusy: this.actions.isBusy(order),
      accept: () => void this.accept(order),
      reject: (reasonId) => void this.reject(order, reasonId),
    };
  }

  private async accept(order: OnlineOrder): Promise<void> {
    if (await this.actions.accept(order)) await this.feed.markOrderRead(order);
  }

  private async reject(order: OnlineOrder, reasonId: string): Promise<void> {
    const reason = this.orders.cancelReasons(order.platform).find(({ id }) => id === reasonId);
    if (!reason) return;
    const mark = (rejectedFor?: string) =>
      this.arrivals.update((all) =>
        all.map((arrival) =>
          arrival.order.notificationId === order.notificationId ? { ...arrival, rejectedFor } : arrival,
        ),
      );
    mark(reason.text);
    if (await this.actions.reject(order, reason)) await this.feed.markOrderRead(order);
    else mark();
  }

  private openList(): void {
    if (!this.inbox.isOpen()) this.inbox.toggle();
    this.arrivals.set([]);
  }
}

function outcomeOf(order: OnlineOrder, { rejectedFor }: Arrival, now: number): Arrival['outcome'] {
  if (order.status === OnlineOrderStatus.cancelled) return rejectedFor ? 'rejected' : 'cancelled';
  if (isOrderExpired(order, now)) return 'expired';
  return order.status === OnlineOrderStatus.pending ? undefined : 'accepted';
}
