/*
 * Draws one feed entry as a tappable row, with answer buttons below it while a waiter or bill call
 * is unread. The parent hands in the entry and the current time; the rest is computed from these
 * and from the read state in NotificationFeed, so a mark made elsewhere on this till redraws the
 * row although its inputs stay the same. A tap marks the entry read and, for an order the store
 * can still find, opens its window. The answer buttons either mark the entry through the same feed
 * or close the panel and go to the desk.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { OrderWindows } from '../board/order-windows';
import { OrderTexts } from '../order-texts';
import { GuestRequests } from '../store/guest-requests';
import { OnlineOrdersService } from '../store/online-orders.service';
import { FeedItem } from './feed-item';
import { InboxDoor } from './inbox-door';
import { stateOfItem } from './inbox-list';
import { InboxTexts, platformOf } from './inbox-texts';
import { NotificationFeed } from './notification-feed';

/**
 * Looked up by kind without a fallback, so a new FeedKind needs its drawing here too. The literal
 * types let the compiler notice a missing one.
 */
const icons = { order: 'bag', qr_order: 'qr', waiter: 'users', bill: 'receipt', payment: 'wallet' } as const;
/**
 * Keyed by plain strings because the state is the server's word. A state that is not listed gives
 * undefined, and the template then draws the tag with its text alone.
 */
const stateIcons: Readonly<Record<string, LineIconName>> = {
  pending: 'clock',
  preparing: 'chef',
  onway: 'scooter',
  delivered: 'bag-check',
  cancelled: 'close',
};

/** One thing that arrived, and what is left to do about it. */
@Component({
  selector: 'app-feed-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <button type="button" class="row" [class.unread]="isUnread()" (click)="open()">
      @if (platform(); as platform) {
        <app-platform-logo
          [class.faded]="state() === 'cancelled'"
          [name]="platform.label"
          [color]="platform.brandColor"
        />
      } @else {
        <span class="plate"><app-line-icon [name]="icon()" /></span>
      }
      <span class="words">
        <span class="line">
          <b>{{ texts.title(item()) }}</b>
          @if (item().amount) {
            <b class="figures amount" [class.cancelled]="state() === 'cancelled'">{{
              item().amount | appCurrency
            }}</b>
          }
        </span>
        <span>{{ texts.detail(item()) }}</span>
        @if (note()) {
          <span class="italic">“{{ note() }}”</span>
        }
        @if (texts.handled(item()); as handled) {
          <span class="muted handled"><app-line-icon name="check" />{{ handled }}</span>
        }
        <span class="muted foot">
          @if (state(); as state) {
            <span class="tag">
              @if (stateIcon(); as icon) {
                <app-line-icon [name]="icon" />
              }
              {{ 'ORDER_INBOX.STATE.' + state.toUpperCase() | translate }}
            </span>
          }
          <span class="figures"
            ><b>{{ texts.when(item().createdAt) }}</b> ·</span
          >
          <span class="figures"
            >{{ orderTexts.ago(item().createdAt, now()) }}{{ item().itemCount ? ' ·' : '' }}</span
          >
          @if (item().itemCount) {
            <span class="figures">{{ 'ORDER_INBOX.ITEMS' | translate: { count: item().itemCount } }}</span>
          }
        </span>
      </span>
      @if (isUnread()) {
        <span class="dot"
          ><span class="sr-only">{{ 'ORDER_INBOX.UNREAD' | translate }}</span></span
        >
      }
    </button>
    @if (isWaiting()) {
      <div class="answers">
        @if (item().deskId) {
          <button type="button" class="btn" (click)="goToDesk()">
            {{ 'ORDER_INBOX.GO_DESK' | translate }}
          </button>
        }
        <button type="button" class="btn btn-tint" (click)="feed.markRead([item()])">
          {{ 'ORDER_INBOX.DONE' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      padding-block: 0.25rem;
    }

    .row {
      position: relative;
      display: flex;
      gap: 0.75rem;
      width: 100%;
      padding: 0.75rem;
      border-radius: var(--radius-field);
      text-align: start;

      &:active {
        background: var(--color-base-200);
      }
    }

    .unread {
      background: var(--color-primary-tint);
    }

    .plate {
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 2.5rem;
      height: 2.5rem;
      border-radius: 0.75rem;
      background: var(--color-base-300);
    }

    .words {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: 0.125rem;
      min-width: 0;
      overflow-wrap: anywhere;
    }

    .line {
      display: flex;
      justify-content: space-between;
      gap: 0.75rem;
      padding-inline-end: 0.75rem;
    }

    .amount {
      white-space: nowrap;
    }

    .cancelled {
      text-decoration: line-through;
    }

    .faded {
      filter: grayscale(1);
      opacity: 0.7;
    }

    /* A long one breaks behind a dot, never before it. */
    .foot {
      display: flex;
      flex-wrap: wrap;
      gap: 0.125rem 0.25rem;
      align-items: center;
      font-size: 0.875rem;

      b {
        font-weight: 600;
      }

      > * {
        white-space: nowrap;
      }
    }

    .tag,
    .handled {
      display: inline-flex;
      gap: 0.25rem;
      align-items: center;

      > app-line-icon {
        width: 1rem;
        height: 1rem;
      }
    }

    .tag {
      margin-inline-end: 0.25rem;
    }

    .muted {
      color: var(--color-muted);
    }

    .dot {
      position: absolute;
      top: 0.625rem;
      right: 0.5rem;
      width: 0.625rem;
      height: 0.625rem;
      border-radius: 50%;
      background: var(--color-error);
    }

    .answers {
      display: flex;
      gap: 0.5rem;
      padding-block: 0.5rem;

      .btn {
        flex: 1;
      }
    }
  `,
})
export class FeedRowComponent {
  /**
   * The template calls markRead on it for the "done" button, so it can't be private.
   */
  protected readonly feed = inject(NotificationFeed);
  protected readonly texts = inject(InboxTexts);
  protected readonly orderTexts = inject(OrderTexts);
  private readonly orders = inject(OnlineOrdersService);
  private readonly windows = inject(OrderWindows);
  private readonly requests = inject(GuestRequests);
  private readonly door = inject(InboxDoor);

  /**
   * Required, so the computed values below may read it without a null check; reading it before the
   * parent has bound it throws.
   */
  readonly item = input.required<FeedItem>();
  /**
   * The moment up to which the entry's age is counted. The row keeps no clock of its own, so the
   * age moves on when the parent passes a new value.
   */
  readonly now = input.required<number>();

  /**
   * Null when the entry's platform is not a key of PLATFORMS; the template then shows the icon of
   * the kind on a plain plate instead of a logo.
   */
  protected readonly platform = computed(() => platformOf(this.item().platform));
  protected readonly icon = computed(() => icons[this.item().kind]);
  /**
   * Empty for guest requests and for a table order that is still pending, which leaves the whole
   * tag out. "cancelled" also fades the logo and strikes the amount through.
   */
  protected readonly state = computed(() => stateOfItem(this.item()));
  /**
   * Goes by the state that is shown, not by the one the server sent: a paid order that is "onway"
   * counts as "delivered" and gets the bag with the check, not the scooter.
   */
  protected readonly stateIcon = computed(() => stateIcons[this.state()]);
  /**
   * Looks at the feed's set of ids read on this till as well as at the entry's own flag, so an
   * order loses its dot at once. A guest request keeps it until the server has accepted the mark.
   */
  protected readonly isUnread = computed(() => this.feed.isUnread(this.item()));
  /** The guest sits there and looks around. */
  protected readonly isWaiting = computed(
    () => this.isUnread() && (this.item().kind === 'waiter' || this.item().kind === 'bill'),
  );
  /**
   * Only waiter and bill calls quote their note. That of a payment already stands in the detail
   * line and would appear twice.
   */
  protected readonly note = computed(() => {
    const { kind, note } = this.item();
    return kind === 'waiter' || kind === 'bill' ? note : '';
  });

  /** Where the order is still known, all about it can be read. */
  protected open(): void {
    // Taken before the mark is made, which is not awaited: the window need not wait for the
    // server.
    const { id, kind } = this.item();
    void this.feed.markRead([this.item()]);
    // False for every kind but "order", and falsy when the store finds nothing under this id. In
    // both cases the tap has marked the entry and does no more.
    const order = kind === 'order' && this.orders.find(id);
    if (order) void this.windows.open(order, false);
  }

  /**
   * The panel closes first and nothing waits for the desk, so the panel is out of the way while
   * the desk is being opened. The button is there only when the entry has a desk id.
   */
  protected goToDesk(): void {
    this.door.close();
    void this.requests.openDesk(this.item());
  }
}
