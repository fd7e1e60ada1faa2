import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { CancelReason, OnlineOrder, orderNetTotal } from '../../checks/platforms/online-order';
import { orderCodes } from '../../checks/platforms/order-codes';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { countdownText } from '../../shell/toasts/payment-toast.component';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { OrderActions } from '../order-actions';
import { OnlineOrdersService } from '../store/online-orders.service';
import { NotificationFeed } from './notification-feed.service';

const URGENT_MS = 60_000;
const SHOWN_ITEMS = 3;

/** An order that waits for the business to accept it. */
@Component({
  selector: 'app-pending-order',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, HoldButtonComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <div class="head">
      <app-platform-logo [name]="brand().label" [color]="brand().color" [left]="deadline()?.share ?? null" />
      <span class="words">
        <b>{{ order().customer.name || brand().label }}</b>
        <span class="muted">{{ brand().label }}</span>
      </span>
      <span class="amount figures">
        <b>{{ total() | appCurrency }}</b>
        @if (deadline(); as deadline) {
          <span class="muted" [class.urgent]="deadline.isUrgent">{{ deadline.text }}</span>
        }
      </span>
    </div>
    @if (isRejecting()) {
      <b>{{ 'ORDER_INBOX.REASON_TITLE' | translate }}</b>
      @for (reason of reasons(); track reason.id) {
        <button type="button" class="btn" (click)="reject(reason)">{{ reason.text }}</button>
      } @empty {
        <p class="muted">{{ 'NOTIFICATIONS_WIDGET.NO_CANCEL_REASON' | translate }}</p>
      }
      <button type="button" class="btn btn-quiet" (click)="isRejecting.set(false)">
        {{ 'COMMON.CANCEL' | translate }}
      </button>
    } @else {
      <p class="muted figures">
        @for (code of codes(); track code.kind) {
          <span class="code">{{ 'ORDER_INBOX.CODE.' + code.kind | translate }} {{ code.value }}</span>
        }
      </p>
      @if (items()) {
        <p>{{ items() }}</p>
      }
      @if (order().note) {
        <p class="italic">“{{ order().note }}”</p>
      }
      <div class="answers">
        <app-hold-button
          [label]="'ORDER_INBOX.REJECT' | translate"
          [disabled]="actions.isBusy(order())"
          (held)="isRejecting.set(true)"
        />
        <button type="button" class="btn btn-primary" [disabled]="actions.isBusy(order())" (click)="accept()">
          {{ 'ORDER_INBOX.ACCEPT' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 0.625rem;
      padding: 1rem;
      border: var(--border) solid var(--color-line);
      border-radius: var(--radius-box);
      background: var(--color-primary-tint);
    }

    .head {
      display: flex;
      align-items: center;
      gap: 0.75rem;
    }

    .words,
    .amount {
      display: flex;
      flex-direction: column;
      min-width: 0;
    }

    .words {
      flex: 1;
      overflow-wrap: anywhere;
    }

    .amount {
      align-items: end;
      white-space: nowrap;
    }

    .muted {
      color: var(--color-muted);
    }

    .urgent {
      color: var(--color-error-text);
      font-weight: 700;
    }

    .code {
      margin-inline-end: 1rem;
    }

    .answers {
      display: grid;
      grid-template-columns: 2fr 3fr;
      gap: 0.5rem;
    }
  `,
})
export class PendingOrderComponent {
  protected readonly actions = inject(OrderActions);
  private readonly orders = inject(OnlineOrdersService);
  private readonly feed = inject(NotificationFeed);

  readonly order = input.required<OnlineOrder>();
  readonly now = input.required<number>();

  protected readonly isRejecting = signal(false);
  protected readonly reasons = computed(() => this.orders.cancelReasons(this.order().platform));
  protected readonly total = computed(() => orderNetTotal(this.order()));
  protected readonly codes = computed(() => orderCodes(this.order()));
  protected readonly brand = computed(() => {
    const { channel, platform } = this.order();
    const { label, brandColor } = PLATFORMS[platform];
    return { label: channel?.label || label, color: channel?.brandColor || brandColor };
  });
  protected readonly items = computed(() => {
    const { items } = this.order();
    const shown = items.slice(0, SHOWN_ITEMS).map(({ count, name }) => `${count}× ${name}`);
    return shown.join(', ') + (items.length > SHOWN_ITEMS ? ` +${items.length - SHOWN_ITEMS}` : '');
  });
  /** Null where the platform gives as long as it takes. */
  protected readonly deadline = computed(() => {
    const ends = Date.parse(this.order().expiresAt);
    const whole = ends - Date.parse(this.order().createdAt);
    if (isNaN(whole)) return null;
    const left = Math.max(0, ends - this.now());
    const text = countdownText(Math.ceil(left / 1000));
    return { share: Math.min(1, left / Math.max(1, whole)), text, isUrgent: left <= URGENT_MS };
  });

  protected async accept(): Promise<void> {
    if (await this.actions.accept(this.order())) await this.feed.markOrderRead(this.order());
  }

  protected async reject(reason: CancelReason): Promise<void> {
    this.isRejecting.set(false);
    if (await this.actions.reject(this.order(), reason)) await this.feed.markOrderRead(this.order());
  }
}
