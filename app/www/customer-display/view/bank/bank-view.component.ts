/*
 * Shows a bank transfer code beside the business's brand, a short instruction and, if there is
 * one, the amount. All data comes in through required inputs, and nothing is emitted. The look
 * decides the extras: 'luks' gets a corner frame and 'canli' a ticker, while the host attribute
 * lets the stylesheet tell the looks apart.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { BrandComponent } from '../pieces/brand.component';
import { CornerFrameComponent } from '../pieces/corner-frame.component';
import { formatPrice } from '../pieces/format-price';
import { TickerComponent, tickerParts } from '../pieces/ticker.component';

/** A code to pay with by bank transfer. */
@Component({
  selector: 'app-bank-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BrandComponent, CornerFrameComponent, TickerComponent, TranslatePipe],
  template: `
    @if (look() === 'luks') {
      <app-corner-frame [class.is-animated]="animated()" />
    }
    <div class="row">
      <div class="text">
        <app-brand [look]="look()" [name]="restName()" [logoUrl]="logoUrl()" />
        <h1>{{ 'CUSTOMER_DISPLAY_PAGE.BANK_TITLE' | translate }}</h1>
        <p>{{ 'CUSTOMER_DISPLAY_PAGE.BANK_SUB' | translate }}</p>
        @if (amount(); as amount) {
          <strong>{{ 'CUSTOMER_DISPLAY_PAGE.BANK_AMOUNT' | translate: { amount } }}</strong>
        }
      </div>
      <div class="code">
        <img [src]="bankQrUrl()" [alt]="'CUSTOMER_DISPLAY_PAGE.BANK_TITLE' | translate" />
      </div>
    </div>
    @if (look() === 'canli') {
      <app-ticker [parts]="tickerBank()" [animated]="animated()" />
    }
  `,
  styleUrl: './bank-view.component.css',
  host: { '[attr.data-look]': 'look()', '[class.is-animated]': 'animated()' },
})
export class BankViewComponent {
  private readonly texts = inject(Translations);

  readonly look = input.required<CustomerDisplayStyle>();
  /**
   * Reaches the host class, the corner frame and the ticker, so they move or rest together.
   */
  readonly animated = input.required<boolean>();
  readonly restName = input.required<string>();
  readonly logoUrl = input.required<string>();
  readonly bankQrUrl = input.required<string>();
  readonly bankQrAmount = input.required<number>();
  readonly currencySymbol = input.required<string>();

  /**
   * An amount of 0 or less gives false, and the template then leaves out the whole line instead of
   * showing a zero price.
   */
  protected readonly amount = computed(
    () => this.bankQrAmount() > 0 && formatPrice(this.bankQrAmount(), this.currencySymbol()),
  );
  /**
   * The text is fetched here rather than through the pipe because tickerParts needs it together
   * with the name. Being computed lazily, it is worked out only when the 'canli' look reads it.
   */
  protected readonly tickerBank = computed(() =>
    tickerParts(this.texts.text('CUSTOMER_DISPLAY_PAGE.BANK_TICKER'), this.restName()),
  );
}
