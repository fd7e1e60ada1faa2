/*
 * Puts the currency or percent sign around projected content, on the side where the current format
 * has it. The sign is cut out of a formatted sample, so no list of languages is needed here.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { formatAppPercent } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';

/** The sign of the amount that is typed in here, where the person's language has it: ₺12, 12 ₺ or %12. */
@Component({
  selector: 'app-typed-unit',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (signs()[0]; as before) {
      <span>{{ before }}</span>
    }
    <ng-content />
    @if (signs()[1]; as after) {
      <span>{{ after }}</span>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    span {
      color: var(--color-muted);
    }
  `,
})
export class TypedUnitComponent {
  private readonly currency = inject(CurrencyStateService);

  readonly percent = input(false, { transform: booleanAttribute });

  /**
   * '%1' splits into '%' and '', and the empty part draws no span. '1.0-0' keeps decimals out,
   * which would otherwise land in the sign after.
   */
  protected readonly signs = computed(() => {
    const one = this.percent() ? formatAppPercent(1) : this.currency.format(1, '1.0-0');
    return one.split('1');
  });
}
