import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { priceFigures } from './format-price';

/** An amount whose sign steps back behind its figures. */
@Component({
  selector: 'app-price',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `{{ sign() }}{{ figures() }} <span>{{ currencySymbol() }}</span>`,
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

  protected readonly figures = computed(() => priceFigures(this.value()));
}
