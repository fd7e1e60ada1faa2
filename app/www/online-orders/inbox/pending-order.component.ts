/*
 * Shows one order that is waiting for an answer and carries the person's accept or reject to
 * OrderActions. The wording, the brand and the countdown are derived from two inputs, the order
 * and the current time, so they follow whenever the parent passes new values. A local signal
 * switches the card between the order's details and the list of reasons for a rejection. Either
 * answer first waits for OrderActions to report success, and only then marks the order read in the
 * notification feed.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { CancelReason, OnlineOrder } from '../../checks/platforms/online-order';
import { TranslatePipe } from '../../core/languages/translations';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { OrderActions } from '../order-actions';
import { OrderTexts, brandOf, countdown, firstDishes } from '../order-texts';
import { OnlineOrdersService } from '../store/online-orders.service';
import { NotificationFeed } from './notification-feed';

/** An order that waits for the business to accept it. */
@Component({
  selector: 'app-pending-order',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HoldButtonComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <div class="head">
      <app-platform-logo [name]="brand().label" [color]="brand().color" [left]="deadline()?.share ?? null" />
      <span class="words">
        <b>{{ texts.customer(order()) }}</b>
        <span class="muted">{{ brand().label }}</span>
      </span>
      <span class="amount figures">
        <b>{{ texts.total(order()) }}</b>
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
      <dl class="codes">
        @for (code of texts.codes(order()); track code.label) {
          <div>
            <dt class="muted">{{ code.label }}</dt>
            <dd class="figures">{{ code.value }}</dd>
          </div>
        }
      </dl>
      @if (dishes()) {
        <p>{{ dishes() }}</p>
      }
      @if (order().note) {
        <p class="italic">“{{ order().note }}”</p>
      }
      <ul class="facts">
        @for (fact of texts.facts(order()); track fact) {
          <li class="tag">{{ fact }}</li>
        }
      </ul>
      <div class="answers">
        <app-hold-button
          [label]="'ORDER_INBOX.REJECT' | translate"
          [disabled]="actions.isBusy(order())"
          (held)="chooseReason()"
        />
        <button type="button" class="btn btn-primary" [disabled]="actions.isBusy(order())" (click)="accept()">
          {{ 'ORDER_INBOX.ACCEPT' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    /* Their time runs by the second: those out of sight cost nothing. */
    :host {
      content-visibility: auto;
      contain-intrinsic-size: auto 15.5rem;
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

    .codes {
      display: flex;
      gap: 2rem;

      dt {
        font-size: 0.875rem;
      }

      dd {
        font-weight: 700;
      }
    }

    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0.375rem;

      .tag {
        background: var(--color-base-100);
        white-space: normal;
      }
    }

    .answers {
      display: grid;
      grid-template-columns: 2fr 3fr;
      gap: 0.5rem;
    }
  `,
})
export class PendingOrderComponent {
  /**
   * The template calls this as well: actions.isBusy(order()) disables both answer buttons while
   * the order is being worked on.
   */
  protected readonly actions = inject(OrderActions);
  protected readonly texts = inject(OrderTexts);
  private readonly orders = inject(OnlineOrdersService);
  private readonly feed = inject(NotificationFeed);

  readonly order = input.required<OnlineOrder>();
  /**
   * Milliseconds on the scale of Date.parse, because countdown() subtracts it from the parsed
   * expiresAt. The countdown moves only when the parent passes a new value, as there is no timer
   * here. With 45 seconds left of 180, the share is 0.25 and the time counts as urgent, being
   * within the last minute.
   */
  readonly now = input.required<number>();

  /**
   * True while the reasons stand in place of the details and the two answers; the quiet button
   * under them sets it back without rejecting.
   */
  protected readonly isRejecting = signal(false);
  /**
   * Depends on the order's platform, as each keeps its own reasons. While the list is empty the
   * template says so instead of showing buttons.
   */
  protected readonly reasons = computed(() => this.orders.cancelReasons(this.order().platform));
  protected readonly brand = computed(() => brandOf(this.order()));
  /**
   * Five lines become "2× A, 1× B, 1× C +2": three dishes, then the number of lines left over.
   * With three or fewer, more is 0 and nothing is appended. An order without items gives an empty
   * string, and the template then leaves the paragraph out.
   */
  protected readonly dishes = computed(() => {
    const { dishes, more } = firstDishes(this.order());
    return dishes.join(', ') + (more ? ` +${more}` : '');
  });
  /** Null where the platform gives as long as it takes. */
  protected readonly deadline = computed(() => countdown(this.order(), this.now()));

  protected async accept(): Promise<void> {
    // An expired or refused order gives false after OrderActions has told the person why, so it
    // stays unread.
    if (await this.actions.accept(this.order())) await this.feed.markOrderRead(this.order());
  }

  protected chooseReason(): void {
    // The list opens before the reasons are asked for, so the person sees the switch at once.
    this.isRejecting.set(true);
    this.orders.askForReasons(this.order().platform);
  }

  protected async reject(reason: CancelReason): Promise<void> {
    // Closes the list before the platform answers, which brings the two answer buttons back. After
    // a refusal the person starts again from there, with the order still unread.
    this.isRejecting.set(false);
    if (await this.actions.reject(this.order(), reason)) await this.feed.markOrderRead(this.order());
  }
}
