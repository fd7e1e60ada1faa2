/*
 * Puts the inbox together from two sources: the orders in the store and the entries of the feed.
 * Orders still waiting for an answer become cards, the other entries become rows, and the
 * notification id keeps one thing from being both. The chosen platform narrows cards and rows
 * first, then the chosen tile narrows them further. Nearly everything is computed, so a new order,
 * a read mark or the passing of time reaches the screen without a call.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { stepOf } from '../../checks/platforms/online-order';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { SectorLoaderService } from '../../core/languages/sector-loader.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { atLeastNow } from '../../core/session/server-clock';
import { runningTime } from '../../core/time/running-time';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformArtComponent } from '../../shell/drawings/platform-art.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { createdAt } from '../board/board-orders';
import { businessDayStart } from '../business-day';
import { OrderTexts } from '../order-texts';
import { OnlineOrdersService } from '../store/online-orders.service';
import { FeedRowComponent } from './feed-row.component';
import { InboxDoor } from './inbox-door';
import { InboxTile, inboxTiles, itemsBehind } from './inbox-list';
import { InboxTexts } from './inbox-texts';
import { NotificationFeed } from './notification-feed';
import { PendingOrderComponent } from './pending-order.component';

/** Everything that arrived, beside the screen that somebody works on. What waits for an answer comes first. */
@Component({
  selector: 'app-order-inbox',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    FeedRowComponent,
    HeroBandComponent,
    LineIconComponent,
    PendingOrderComponent,
    PlatformArtComponent,
    PlatformLogoComponent,
    TranslatePipe,
  ],
  templateUrl: './order-inbox.component.html',
  styleUrl: './order-inbox.component.css',
})
export class OrderInboxComponent {
  protected readonly door = inject(InboxDoor);
  protected readonly feed = inject(NotificationFeed);
  protected readonly texts = inject(InboxTexts);
  private readonly orderTexts = inject(OrderTexts);
  private readonly translations = inject(Translations);
  private readonly orders = inject(OnlineOrdersService);
  /**
   * Read once when the panel is created; a later change of sector does not reach this instance.
   */
  private readonly isRestaurant = inject(SectorLoaderService).currentSector() === 'restaurant';

  /**
   * Wanted only while the inbox is open. The start of the day, the waiting orders and the ages all
   * hang on it.
   */
  protected readonly now = runningTime(1000, { now: atLeastNow, isWanted: () => this.door.isOpen() });
  protected readonly tile = signal<InboxTile | null>(null);
  private readonly chosenPlatform = signal<OrderPlatform | null>(null);

  /**
   * Worked out at each tick, but its value changes only when the business day turns, so what reads
   * it alone is not computed anew each time.
   */
  private readonly dayStart = computed(() => businessDayStart(this.now()));
  /**
   * toSorted makes a copy; sorting in place would reorder the store's own array.
   */
  private readonly newestFirst = computed(() =>
    this.orders.orders().toSorted((a, b) => createdAt(b) - createdAt(a)),
  );
  private readonly waiting = computed(() =>
    this.newestFirst().filter((order) => stepOf(order, this.now()) === 'new'),
  );
  /** Those with orders today, the last one first. */
  protected readonly platforms = computed(() => {
    // A Map keeps the order of first insertion, and the orders come newest first. Orders from A, B
    // and A again give A with 2, then B with 1.
    const counts = new Map<OrderPlatform, number>();
    const today = this.newestFirst().filter((order) => createdAt(order) >= this.dayStart());
    for (const { platform } of today) counts.set(platform, (counts.get(platform) ?? 0) + 1);
    return [...counts].map(([key, count]) => ({ ...PLATFORMS[key], count }));
  });
  /** Whoever can't see the choice any more has not made it. */
  protected readonly platform = computed(() => {
    // The choice is only ignored here, not cleared: it counts again once a second platform has
    // orders today.
    const isOffered = this.platforms().length > 1;
    return isOffered ? this.chosenPlatform() : null;
  });
  private readonly pendingHere = computed(() =>
    this.waiting().filter(({ platform }) => !this.platform() || platform === this.platform()),
  );
  protected readonly pending = computed(() => {
    const tile = this.tile();
    // Under "new" only unread cards stay. No tile, "pending" and "online" show all of them, and
    // the tiles for tables show none.
    if (tile === 'new') return this.pendingHere().filter((order) => this.feed.isOrderUnread(order));
    return !tile || tile === 'pending' || tile === 'online' ? this.pendingHere() : [];
  });
  /** What a card stands for is not listed a second time. */
  private readonly items = computed(() => {
    // Built from pendingHere, not from pending, so a waiting order does not turn up as a row under
    // a tile that hides its card.
    const cards = new Set(this.pendingHere().map(({ notificationId }) => notificationId));
    return this.feed
      .items()
      .filter(({ id, platform }) => !cards.has(id) && (!this.platform() || platform === this.platform()));
  });
  protected readonly listed = computed(() => this.behind(this.tile()));
  protected readonly unread = computed(() => this.listed().filter((item) => this.feed.isUnread(item)));
  /**
   * Outside restaurants the tiles marked isForTables drop out, which leaves "new", "pending" and
   * "online".
   */
  protected readonly tiles = computed(() =>
    inboxTiles
      .filter((tile) => this.isRestaurant || !('isForTables' in tile))
      .map(({ key, icon }) => ({ key, icon, count: this.countOf(key) }))
      .map((tile) => ({ ...tile, waits: tile.count > 0 && (tile.key === 'new' || tile.key === 'pending') })),
  );
  /** The day at a glance, and what is most urgent about it. */
  protected readonly summary = computed(() => {
    // Counts the entries loaded since the business day began, whatever platform is chosen.
    const items = this.feed.items().filter((item) => createdAt(item) >= this.dayStart());
    const say = (key: string, params = {}) => this.translations.text(`ORDER_INBOX.HERO_${key}`, params);
    const pending = this.pendingHere().length;
    const tables = this.items().filter(
      (item) => (item.kind === 'waiter' || item.kind === 'bill') && this.feed.isUnread(item),
    ).length;
    const [last] = this.items();
    const ago = last && this.orderTexts.ago(last.createdAt, this.now());
    // The first text that applies wins, as a count of 0 is falsy: with no pending order and 2
    // unread calls it speaks of the 2 calls. The age of the last entry comes after both.
    return {
      headline: `${items.length} ${say('UNIT', { count: items.length })}`,
      text:
        (pending && say('PENDING', { n: pending })) ||
        (tables && say('WAITING', { n: tables })) ||
        (ago ? say('LAST', { ago }) : say('NONE')),
    };
  });

  protected choosePlatform(key: OrderPlatform | null): void {
    this.chosenPlatform.update((chosen) => (chosen === key ? null : key));
  }

  /**
   * Choosing the same tile again takes the choice back.
   */
  protected chooseTile(key: InboxTile): void {
    this.tile.update((chosen) => (chosen === key ? null : key));
  }

  /** Where another day begins. */
  protected dayAt(index: number): string {
    // The index must lie within listed; beyond its end there is no entry to read.
    const day = (at: number) => this.texts.day(this.listed()[at].createdAt, this.now());
    const today = this.texts.day(new Date(this.now()).toISOString(), this.now());
    // The first row is compared with today, the others with the row above. Rows of today, today
    // and yesterday give '', '' and "yesterday". These are calendar days from midnight, not
    // business days.
    return day(index) === (index ? day(index - 1) : today) ? '' : day(index);
  }

  private behind(tile: InboxTile | null) {
    return itemsBehind(tile, this.items(), (item) => this.feed.isUnread(item));
  }

  private countOf(tile: InboxTile): number {
    // This tile has no kinds, so itemsBehind would find nothing; its number is that of the cards.
    if (tile === 'pending') return this.pendingHere().length;
    // The entries of these orders were taken out of items, so unread ones are added back here: 3
    // unread rows and 2 unread cards make 5.
    const cards = tile === 'new' ? this.pendingHere().filter((order) => this.feed.isOrderUnread(order)) : [];
    return this.behind(tile).length + cards.length;
  }
}
