/*
 * Draws a dashed rule across the basket, followed by a subtotal and a delete button where they
 * apply. The subtotal is derived from the divider's own record, while deletion is only announced
 * through remove and left to the parent.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { amountOf } from '../../core/records/server-record';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';

/** A line between courses or guests, with what the check comes to above it. */
@Component({
  selector: 'app-basket-divider',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, IconButtonComponent, TranslatePipe],
  template: `
    <span class="flex-1 border-t-2 border-dashed border-current opacity-50"></span>
    @if (subtotal(); as subtotal) {
      <span>{{ 'ORDERS_V2.SUMMARY.SUBTOTAL' | translate }}</span>
      <span class="figures">{{ subtotal | appCurrency }}</span>
    }
    @if (canDelete()) {
      <app-icon-button
        icon="close"
        [label]="'ORDERS_V2.ACTIONS.DELETE' | translate"
        (pressed)="remove.emit()"
      />
    }
  `,
  host: { class: 'text-muted border-line flex min-h-11 items-center gap-2 border-t px-4 text-[0.9375rem]' },
})
export class BasketDividerComponent {
  readonly item = input.required<BasketItem>();
  readonly canDelete = input(false);
  readonly remove = output<void>();

  protected readonly subtotal = computed(() => amountOf(this.item()['ara_toplam']));
}
