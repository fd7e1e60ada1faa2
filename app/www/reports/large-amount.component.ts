/*
 * Formats an amount with the current currency and cuts the text in three, so that the template can
 * draw the cents smaller.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { CurrencyStateService } from '../core/formats/currency-state.service';

/** Money in large figures, its cents in small ones. */
@Component({
  selector: 'app-large-amount',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `{{ parts().whole }}<small>{{ parts().cents }}</small
    >{{ parts().after }}`,
  styles: `
    small {
      color: var(--color-muted);
      font-size: 0.6em;
    }
  `,
  host: { class: 'figures' },
})
export class LargeAmountComponent {
  private readonly currency = inject(CurrencyStateService);

  readonly amount = input.required<number>();

  protected readonly parts = computed(() => {
    const text = this.currency.format(this.amount());
    // "1.234,50 TL" becomes "1.234", ",50" and " TL". A text without two final decimals doesn't
    // match and stands whole in large figures.
    const [, whole = text, cents = '', after = ''] = /^(.*)([.,]\d\d)(\D*)$/.exec(text) ?? [];
    return { whole, cents, after };
  });
}
