import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { GuestRequests } from '../store/guest-requests.service';
import { FeedItem } from './feed-item';
import { InboxDoor } from './inbox-door.service';
import { stateOfItem } from './inbox-list';
import { InboxTexts, platformOf } from './inbox-texts.service';
import { NotificationFeed } from './notification-feed.service';

const icons = { order: 'bag', qr_order: 'qr', waiter: 'users', bill: 'receipt', payment: 'wallet' } as const;

/** One thing that arrived, and what is left to do about it. */
@Component({
  selector: 'app-feed-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <button type="button" class="row" [class.unread]="isUnread()" (click)="feed.markRead([item()])">
      @if (platform(); as platform) {
        <app-platform-logo [name]="platform.label" [color]="platform.brandColor" />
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
          <span class="muted">{{ handled }}</span>
        }
        <span class="muted figures">
          @if (state(); as state) {
            <span class="tag">{{ 'ORDER_INBOX.STATE.' + state.toUpperCase() | translate }}</span>
          }
          {{ texts.ago(item().createdAt, now()) }}
          @if (item().itemCount) {
            · {{ 'ORDER_INBOX.ITEMS' | translate: { count: item().itemCount } }}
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
        <button type="button" class="btn btn-primary" (click)="feed.markRead([item()])">
          {{ 'ORDER_INBOX.DONE' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      border-bottom: var(--border) solid var(--color-line);
    }

    .row {
      position: relative;
      display: flex;
      gap: 0.75rem;
      width: 100%;
      padding: 0.875rem 0.5rem;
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
      padding: 0.5rem 0 0.875rem;

      .btn {
        flex: 1;
      }
    }
  `,
})
export class FeedRowComponent {
  protected readonly feed = inject(NotificationFeed);
  protected readonly texts = inject(InboxTexts);
  private readonly requests = inject(GuestRequests);
  private readonly door = inject(InboxDoor);

  readonly item = input.required<FeedItem>();
  readonly now = input.required<number>();

  protected readonly platform = computed(() => platformOf(this.item().platform));
  protected readonly icon = computed(() => icons[this.item().kind]);
  protected readonly state = computed(() => stateOfItem(this.item()));
  protected readonly isUnread = computed(() => this.feed.isUnread(this.item()));
  /** The guest sits there and looks around. */
  protected readonly isWaiting = computed(
    () => this.isUnread() && (this.item().kind === 'waiter' || this.item().kind === 'bill'),
  );
  protected readonly note = computed(() => {
    const { kind, note } = this.item();
    return kind === 'waiter' || kind === 'bill' ? note : '';
  });

  protected goToDesk(): void {
    this.door.close();
    void this.requests.openDesk(this.item());
  }
}
