/*
 * Shows the closing screen after a payment, with the thanks, the amount if there is one, and a
 * decoration that depends on the look. 'luks' adds the corner frame, 'canli' uses a shorter text
 * and a ticker, and the other looks get a timer element in place of that ticker. The component is
 * drawn entirely from its inputs and does not end itself.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { BrandComponent } from '../pieces/brand.component';
import { CornerFrameComponent } from '../pieces/corner-frame.component';
import { formatPrice } from '../pieces/format-price';
import { TickerComponent, tickerParts } from '../pieces/ticker.component';

/** Thanks the guest who has paid. */
@Component({
  selector: 'app-thanks-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BrandComponent, CornerFrameComponent, TickerComponent, TranslatePipe],
  template: `
    @if (look() === 'luks') {
      <app-corner-frame [class.is-animated]="animated()" />
    }
    <app-brand [look]="look()" [name]="restName()" [logoUrl]="logoUrl()" />
    <svg viewBox="0 0 48 48" aria-hidden="true">
      <path pathLength="1" d="M9 25.5l10.5 10.5L40 13" />
    </svg>
    <h1>
      {{
        (look() === 'canli' ? 'CUSTOMER_DISPLAY_PAGE.THANKS_SHORT' : 'CUSTOMER_DISPLAY_PAGE.THANKS')
          | translate
      }}
    </h1>
    @if (amount(); as amount) {
      <p>
        {{ 'CUSTOMER_DISPLAY_PAGE.PAID' | translate: { amount } }}
        @if (look() === 'sade' && thanksMethod()) {
          · {{ thanksMethod() }}
        }
      </p>
    }
    @if (look() === 'canli') {
      <app-ticker [parts]="tickerAgain()" [animated]="animated()" />
    } @else {
      <div class="timer"></div>
    }
  `,
  styleUrl: './thanks-view.component.css',
  host: {
    '[attr.data-look]': 'look()',
    '[class.is-animated]': 'animated()',
    '[style.--thanks-time]': "thanksMs() + 'ms'",
  },
})
export class ThanksViewComponent {
  private readonly texts = inject(Translations);

  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  readonly restName = input.required<string>();
  /**
   * When empty, or when the picture fails to load, the brand shows the initial and name instead.
   */
  readonly logoUrl = input.required<string>();
  readonly thanksTotal = input.required<number>();
  /**
   * Appears only in the look 'sade', and within the paragraph of the amount, so it is also left
   * out when the total is 0.
   */
  readonly thanksMethod = input.required<string>();
  /**
   * Handed to the stylesheet as a duration and nothing more; whoever sets the inputs has to take
   * the screen away.
   */
  readonly thanksMs = input.required<number>();
  readonly currencySymbol = input.required<string>();

  /**
   * False for a total of 0 or less, which removes the whole paragraph. Otherwise it is the
   * finished text, such as '₺600.00', which the translation inserts.
   */
  protected readonly amount = computed(
    () => this.thanksTotal() > 0 && formatPrice(this.thanksTotal(), this.currencySymbol()),
  );
  /**
   * Read by the template in the look 'canli' alone; being computed, it is not worked out for the
   * others.
   */
  protected readonly tickerAgain = computed(() =>
    tickerParts(this.texts.text('CUSTOMER_DISPLAY_PAGE.COME_AGAIN'), this.restName()),
  );
}
