/*
 * Asks for a reason to reject or cancel an order and hands the whole reason to the parent, which
 * has to do the rest. The store gives both the reasons of the order's platform and the order's
 * present state, and that state decides between a plain button and one that must be held. Both
 * buttons end in confirm.
 */
import {
  ChangeDetectionStrategy,
  Component,
  OnInit,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { CancelReason, OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { TranslatePipe } from '../../core/languages/translations';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { OnlineOrdersService } from '../store/online-orders.service';
import { OrderChoiceComponent } from './order-choice.component';

/** Why the guest gets no food. What the kitchen has begun is given up only by a long press. */
@Component({
  selector: 'app-reject-order',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HoldButtonComponent, OrderChoiceComponent, TranslatePipe],
  template: `
    <app-order-choice
      [order]="order()"
      [title]="(isNew() ? 'NOTIFICATIONS_WIDGET.WHY_REJECT' : 'NOTIFICATIONS_WIDGET.WHY_CANCEL') | translate"
      [choices]="reasons()"
      [isLoading]="!reasons().length && orders.syncing()"
      [none]="'NOTIFICATIONS_WIDGET.NO_CANCEL_REASON' | translate"
      [(value)]="chosen"
      (closed)="closed.emit()"
    >
      @if (isNew()) {
        <button type="button" class="btn btn-danger btn-large" [disabled]="!reason()" (click)="confirm()">
          {{ 'NOTIFICATIONS_WIDGET.REJECT_TITLE' | translate }}
        </button>
      } @else {
        <app-hold-button
          look="btn-large"
          [label]="'NOTIFICATIONS_WIDGET.HOLD_TO_CANCEL' | translate"
          [disabled]="!reason()"
          (held)="confirm()"
        />
      }
      <p class="text-muted text-center text-sm">{{ 'NOTIFICATIONS_WIDGET.IRREVERSIBLE_NOTE' | translate }}</p>
    </app-order-choice>
  `,
})
export class RejectOrderComponent implements OnInit {
  protected readonly orders = inject(OnlineOrdersService);

  readonly order = input.required<OnlineOrder>();
  readonly confirmed = output<CancelReason>();
  readonly closed = output<void>();

  /** Until somebody else has accepted it, who may do so while this window is open. */
  protected readonly isNew = computed(() => {
    // The input is the order as the parent passed it, so the store's own record goes first. The
    // input serves only when the store does not have the order.
    const now = this.orders.find(this.order().notificationId) ?? this.order();
    return now.status === OnlineOrderStatus.pending;
  });
  protected readonly reasons = computed(() => this.orders.cancelReasons(this.order().platform));
  protected readonly chosen = signal('');
  /**
   * Looked up again whenever the reasons change: if the chosen one disappears from them, this
   * becomes undefined and the button is disabled.
   */
  protected readonly reason = computed(() => this.reasons().find(({ id }) => id === this.chosen()));

  ngOnInit(): void {
    // Not in the constructor, where a required input has no value yet and reading it throws.
    this.orders.askForReasons(this.order().platform);
  }

  protected confirm(): void {
    const reason = this.reason();
    // Emits nothing without a reason, whichever button called, so the parent can count on getting
    // one.
    if (reason) this.confirmed.emit(reason);
  }
}
