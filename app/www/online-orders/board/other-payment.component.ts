/*
 * Lets somebody choose how an order was paid and hands the method's index to the parent; it
 * neither pays nor closes anything itself. PlatformDesks tells the methods for the order, the
 * choice list writes the picked id into chosen, and the button stays disabled until there is one.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { TranslatePipe } from '../../core/languages/translations';
import { PlatformDesks } from '../desks/platform-desks';
import { OrderChoiceComponent } from './order-choice.component';

/** The guest has paid at the door in another way than the order says. */
@Component({
  selector: 'app-other-payment',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [OrderChoiceComponent, TranslatePipe],
  template: `
    <app-order-choice
      [order]="order()"
      [title]="'ORDERS_V2.ONLINE_CLOSE.MODAL_TITLE' | translate"
      [choices]="methods()"
      [none]="'NOTIFICATIONS_WIDGET.NO_PAYMENT_METHODS' | translate"
      [(value)]="chosen"
      (closed)="closed.emit()"
    >
      <button
        type="button"
        class="btn btn-primary btn-large"
        [disabled]="!chosen()"
        (click)="confirmed.emit(+chosen())"
      >
        {{
          method()
            ? ('ORDERS_V2.ONLINE_CLOSE.CLOSE_WITH' | translate: { method: method() })
            : ('ORDERS_V2.ONLINE_CLOSE.CLOSE_DESK' | translate)
        }}
      </button>
    </app-order-choice>
  `,
})
export class OtherPaymentComponent {
  private readonly desks = inject(PlatformDesks);

  readonly order = input.required<OnlineOrder>();
  readonly confirmed = output<number>();
  readonly closed = output<void>();

  /**
   * The list works with text ids, and the button turns the chosen one back into a number. Index 0
   * becomes '0', which counts as chosen, whereas the number 0 would leave the button disabled.
   */
  protected readonly methods = computed(() =>
    this.desks.closingMethods(this.order()).map(({ index, label }) => ({ id: String(index), text: label })),
  );
  protected readonly chosen = signal('');
  /**
   * Undefined while nothing is chosen, or when the chosen id is no longer among the methods; the
   * button then names no method.
   */
  protected readonly method = computed(() => this.methods().find(({ id }) => id === this.chosen())?.text);
}
