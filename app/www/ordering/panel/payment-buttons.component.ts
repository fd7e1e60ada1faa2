/*
 * Draws the buttons that close the check, in one of two sets. If Checkout reports a platform
 * closing, there is one button for its primary method and one for choosing another; otherwise
 * there is a button per quick method and one that opens the payment window. Both sets share the
 * same two signals: one disables the buttons, the other marks one of them as the next step. That
 * mark goes to the primary method, to the first quick method, or to the window's button if there
 * are no quick methods.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Checkout } from '../../checkout/checkout';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { TranslatePipe } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { BasketView } from './basket-view';

/** Takes the money: in one tap with what most guests pay with, or step by step in a window. */
@Component({
  selector: 'app-payment-buttons',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @if (mayClose()) {
      @if (checkout.platformClosing(); as closing) {
        <button
          type="button"
          class="btn btn-large wide"
          [class.btn-primary]="isNext()"
          [disabled]="isOff()"
          (click)="checkout.payByMethod(closing.primary.index)"
        >
          {{ 'ORDERS_V2.ONLINE_CLOSE.CLOSE_WITH' | translate: { method: closing.primary.label } }}
        </button>
        <button
          type="button"
          class="btn btn-large wide"
          [disabled]="isOff()"
          (click)="checkout.openOnlineCloseMethodModal()"
        >
          {{ 'ORDERS_V2.ONLINE_CLOSE.OTHER_METHOD' | translate }}
        </button>
      } @else {
        @for (method of methods.quickMethods(); track method.index) {
          <button
            type="button"
            class="btn btn-large"
            [class.btn-primary]="isNext() && $first"
            [disabled]="isOff()"
            (click)="checkout.payByMethod(method.index)"
          >
            {{ methods.getDisplayLabel(method) }}
          </button>
        }
        <button
          type="button"
          class="btn btn-large"
          [class.btn-primary]="isNext() && !methods.quickMethods().length"
          [disabled]="isOff()"
          (click)="checkout.openPaymentModal()"
        >
          {{ 'ORDERS_V2.PAYMENT.OTHER' | translate }}
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-auto-columns: minmax(0, 1fr);
      grid-auto-flow: column;
      gap: 0.5rem;
    }

    button {
      padding-inline: 0.125rem;
      font-size: 1rem;
      overflow-wrap: anywhere;
    }

    .wide {
      grid-column: 1;
    }
  `,
})
export class PaymentButtonsComponent {
  protected readonly checkout = inject(Checkout);
  protected readonly methods = inject(PaymentMethodsService);
  /**
   * Without this permission no button is drawn at all, rather than a disabled one.
   */
  protected readonly mayClose = inject(PermissionService).can$('masa_kapama');
  private readonly view = inject(BasketView);

  /**
   * Off while a payment runs, so a second tap cannot start another, and off when the check has no
   * units; dividers alone do not count. The highlight below also depends on it, so a disabled
   * button is not marked as the next step. With 2 units on the check and 1 of them unsent, the
   * buttons work but none is highlighted.
   */
  protected readonly isOff = computed(() => this.checkout.isPaying() || !this.view.deskItemUnitCount());
  /** Once the kitchen knows everything, the next step is the money. */
  protected readonly isNext = computed(() => !this.view.pendingOrderItemCount() && !this.isOff());
}
