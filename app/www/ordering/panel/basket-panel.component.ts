import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { basketLineTotal } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';

/** What the open desk has, what of it is new, and what it costs. */
@Component({
  selector: 'app-basket-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe],
  template: `
    <ul class="min-h-0 flex-1 overflow-y-auto">
      @for (item of basket.basketItems(); track item.cart_item_id) {
        <li
          class="border-line flex items-baseline gap-4 border-b px-4 py-3"
          [class.bg-primary-tint]="item.new"
        >
          <span class="min-w-0 flex-1 font-semibold">{{ item.name }}</span>
          <span class="figures">×{{ item.count }}</span>
          <span class="figures font-semibold">{{ total(item) | appCurrency }}</span>
        </li>
      }
    </ul>
  `,
  host: { class: 'bg-base-100 flex min-h-0 flex-col' },
})
export class BasketPanelComponent {
  protected readonly basket = inject(BasketService);
  protected readonly total = basketLineTotal;
}
