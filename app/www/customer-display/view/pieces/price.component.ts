/*
 * Formats an amount and splits the text around the currency symbol, so that the symbol gets its
 * own span and can be styled apart from the figures.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { formatPrice } from './format-price';

/** An amount whose sign steps back behind its figures. */
@Component({
  selector: 'app-price',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `{{ sign() }}{{ parts().before }}<span>{{ parts().symbol }}</span
    >{{ parts().after }}`,
  styles: `
    :host {
      font-variant-numeric: lining-nums tabular-nums;
      white-space: nowrap;
    }

    span {
      color: var(--price-sign-color, inherit);
      font-size: var(--price-sign-size, 0.82em);
      font-weight: var(--price-sign-weight, inherit);
    }
  `,
})
export class PriceComponent {
  readonly value = input.required<number | null | undefined>();
  readonly currencySymbol = input.required<string>();
  /** Stands before what is taken off. */
  readonly sign = input('');

  protected readonly parts = computed(() => {
    const text = formatPrice(this.value(), this.currencySymbol());
    // What remains without digits, separators, spaces and hyphens is the symbol as the formatter
    // wrote it. '₺300.00' splits into '' and '300.00'; '300.00 ₺' would split into '300.00 ' and
    // ''.
    const symbol = text.replace(/[\d.,\s-]/g, '');
    const [before, after] = text.split(symbol);
    return { before, symbol, after };
  });
}
