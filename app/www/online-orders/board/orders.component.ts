/*
 * Puts the platforms' orders and the guests' own into one list, spreads it over the lanes and
 * works out what the search and the chips let through. Everything shown is derived from signals:
 * the orders and the clock give the lanes, the lanes give what is on the board, and the filter
 * picks what is found in it. A lane keeps its orders whatever the filter says; only its count
 * follows the filter. Two effects work beside that: one holds isMoving for a moment when the
 * strips above the orders change, the other passes the typed text on to the filter late.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { ORDER_PLATFORMS, PLATFORMS } from '../../checks/platforms/platforms';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { atLeastNow } from '../../core/session/server-clock';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { runningTime } from '../../core/time/running-time';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { PlatformArtComponent } from '../../shell/drawings/platform-art.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { GuestOrders } from '../store/guest-orders';
import { GuestRequests } from '../store/guest-requests';
import { OnlineOrdersService } from '../store/online-orders.service';
import {
  BoardFilter,
  BoardOrder,
  BoardSource,
  LANES,
  Lane,
  branchOf,
  filterOrders,
  lanesOf,
  sourceOf,
} from './board-orders';
import { GuestStripComponent } from './guest-strip.component';
import { OrderLaneComponent } from './order-lane.component';

/**
 * How often now moves on. The lanes depend on it, so they are sorted again at this pace even when
 * no order changes.
 */
const TICK_MS = 15_000;
/** As long as a finger that is on its way needs to see that its button has gone. */
const MOVE_MS = 600;
const ICONS: Readonly<Record<Lane, LineIconName>> = {
  new: 'clock',
  kitchen: 'chef',
  road: 'scooter',
  done: 'check',
};

/** Every order that did not come from a till, by how far it is. */
@Component({
  selector: 'app-orders',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    GuestStripComponent,
    IconButtonComponent,
    LineIconComponent,
    OrderLaneComponent,
    PlatformArtComponent,
    PlatformLogoComponent,
    TranslatePipe,
  ],
  templateUrl: './orders.component.html',
  styleUrl: './orders.component.css',
})
export class OrdersComponent {
  protected readonly store = inject(OnlineOrdersService);
  protected readonly requests = inject(GuestRequests).requests;
  private readonly guestOrders = inject(GuestOrders).orders;
  private readonly translations = inject(Translations);
  private readonly settings = inject(RestSettingsService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * A required query throws when it is read before the view exists, so only the methods that
   * answer a person read it.
   */
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected readonly now = runningTime(TICK_MS, { now: atLeastNow });
  protected readonly search = signal('');
  /** The same a frame later: what a letter finds takes a slow till some frames, and the letter waits for none of them. */
  private readonly sought = signal('');
  protected readonly source = signal<BoardSource | ''>('');
  protected readonly branch = signal('');
  /**
   * Null until somebody picks a lane. Nothing sets it back, so from then on the open lane no
   * longer follows the orders.
   */
  private readonly picked = signal<Lane | null>(null);
  protected readonly isSearching = signal(false);

  private readonly orders = computed<readonly BoardOrder[]>(() => {
    const hidesPaid = this.settings.shouldHideClosedDeskNotifications();
    // Only a literal true hides an order: a record without is_paid stays on the board. The guests'
    // own orders are added after this step, so the setting never hides them.
    const ofPlatforms = this.store.orders().filter(({ raw }) => !hidesPaid || raw['is_paid'] !== true);
    return [...ofPlatforms, ...this.guestOrders()];
  });
  /**
   * Counts before the lanes leave out the finished orders of earlier days, so it can be true while
   * every lane is empty.
   */
  protected readonly hasOrders = computed(() => this.orders().length > 0);
  /**
   * Takes sought and not search. Reading search here would filter the whole board before the typed
   * letter is painted.
   */
  protected readonly filter = computed<BoardFilter>(() => ({
    search: this.sought(),
    source: this.source(),
    branch: this.branch(),
  }));
  private readonly byLane = computed(() => lanesOf(this.orders(), this.now()));
  /** Without the finished ones of the days before. */
  private readonly onBoard = computed(() => Object.values(this.byLane()).flat());
  /**
   * Holds the order objects themselves, and the lanes ask for them by identity. Both must
   * therefore come from the same run of byLane; copies of the orders would count as not found.
   */
  protected readonly found = computed(() => new Set(filterOrders(this.onBoard(), this.filter())));
  protected readonly lanes = computed(() =>
    LANES.map((key) => ({
      key,
      icon: ICONS[key],
      orders: this.byLane()[key],
      count: this.byLane()[key].filter((order) => this.found().has(order)).length,
      title: `ORDERS_PAGE.LANE.${key.toUpperCase()}`,
      tab: `ORDERS_PAGE.TAB.${key.toUpperCase()}`,
      none: this.sought().trim() ? 'ORDERS_PREP.NO_MATCH' : `ORDERS_PAGE.EMPTY.${key.toUpperCase()}`,
    })),
  );
  /** On a narrow screen, which shows one: what has to be done, unless somebody looks at something else. */
  protected readonly open = computed<Lane>(
    () => this.picked() ?? this.lanes().find(({ key, count }) => key !== 'done' && count)?.key ?? 'new',
  );

  /**
   * Leaves the chosen source out, so that each chip tells what it would show. If the search finds
   * three orders of one platform and two from phones, the platform's chip still says 3 while
   * phones is chosen.
   */
  protected readonly ofAllSources = computed(() =>
    filterOrders(this.onBoard(), { ...this.filter(), source: '' }),
  );
  protected readonly sources = computed(() => {
    const phones = {
      key: 'phones' as const,
      label: this.translations.text('NOTIFICATIONS_WIDGET.FILTER_WAITER_QR'),
      brandColor: '',
    };
    // A source without orders gets no chip, except the chosen one, which stays with a count of 0
    // so that it can be seen and taken back.
    return [...ORDER_PLATFORMS.map((key) => PLATFORMS[key]), phones]
      .map((one) => ({
        ...one,
        count: this.ofAllSources().filter((order) => sourceOf(order) === one.key).length,
      }))
      .filter(({ key, count }) => count || key === this.source());
  });
  protected readonly branches = computed(() => {
    const chosen = this.branch();
    // Without its chip nobody could take the choice back.
    const counts = new Map<string, number>(chosen ? [[chosen, 0]] : []);
    // Counts without the chosen branch, for the same reason as the sources. With A chosen and a
    // search that finds two orders of B only, A starts at 0 and B gets 2, and both are shown.
    // Orders without a branch name count nowhere.
    for (const name of filterOrders(this.onBoard(), { ...this.filter(), branch: '' }).map(branchOf))
      if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
    const rows = [...counts].map(([name, count]) => ({ name, count }));
    // A single branch leaves nothing to choose, so the list is empty unless that branch is chosen
    // already. Names are sorted by Turkish rules.
    return rows.length > 1 || chosen ? rows.sort((a, b) => a.name.localeCompare(b.name, 'tr')) : [];
  });

  /** Something has just come above the orders, or gone: nobody presses what was not there. */
  protected readonly isMoving = signal(false);
  /**
   * Counts strips, not messages: each degraded platform is one, all requests together are one. Two
   * platforms and five requests give 3, and a sixth request moves nothing.
   */
  private readonly above = computed(() => {
    const troubles = this.store.degradedPlatforms().length;
    return this.requests().length ? troubles + 1 : troubles;
  });

  constructor() {
    // Read before the effect exists, so that its first run finds the same number and does not take
    // opening the page for a move.
    let before = this.above();
    effect((onCleanup) => {
      if (this.above() === before) return;
      before = this.above();
      this.isMoving.set(true);
      const settled = setTimeout(() => this.isMoving.set(false), MOVE_MS);
      // A further change drops the running timer. With changes at 0 and 400 ms, isMoving ends at
      // 1000 ms, not at 600.
      onCleanup(() => clearTimeout(settled));
    });
    effect((onCleanup) => {
      const search = this.search();
      let painted: ReturnType<typeof setTimeout> | undefined;
      // A frame callback runs before the painting, and the timer inside it lets the browser paint
      // the letter first. Either one can still be waiting when the next letter comes, so the
      // cleanup cancels both and only the latest text is sought.
      const frame = requestAnimationFrame(() => (painted = setTimeout(() => this.sought.set(search))));
      onCleanup(() => {
        cancelAnimationFrame(frame);
        clearTimeout(painted);
      });
    });
    this.store.refresh();
  }

  /** Each lane begins with its oldest order, however far somebody has gone through another one. */
  protected pick(lane: Lane): void {
    this.picked.set(lane);
    // The host element itself is what scrolls, not the window.
    this.element.scrollTop = 0;
  }

  protected startSearch(): void {
    this.isSearching.set(true);
    // Waits for a task of its own, so that the view can take in isSearching before the field gets
    // the focus.
    setTimeout(() => this.field().nativeElement.focus());
  }

  protected clearSearch(): void {
    // Empties the text but leaves the search open, with the focus in the field for the next word.
    this.search.set('');
    this.field().nativeElement.focus();
  }
}
