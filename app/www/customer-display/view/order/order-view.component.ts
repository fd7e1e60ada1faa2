/*
 * Holds the data of the order screen and derives the total that is shown. The net amount from the
 * totals feeds a counter, and the counter's figure moves towards it while counting is allowed. The
 * length of the longer of the two formatted amounts is kept as well, so the room for the figures
 * does not depend on how far the count has come.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { AppNumberPipe } from '../../../core/formats/app-number.pipe';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { DisplayDesk, DisplayLine, DisplayNote, DisplayTotals } from '../../customer-display-state';
import { BrandComponent } from '../pieces/brand.component';
import { formatPrice } from '../pieces/format-price';
import { PriceComponent } from '../pieces/price.component';
import { TickerComponent, tickerParts } from '../pieces/ticker.component';
import { countedAmount } from './counted-amount';
import { FollowEndDirective } from './follow-end.directive';

/** The guest's order as it grows, and what it costs. */
@Component({
  selector: 'app-order-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppNumberPipe,
    BrandComponent,
    FollowEndDirective,
    PriceComponent,
    TickerComponent,
    TranslatePipe,
  ],
  templateUrl: './order-view.component.html',
  styleUrl: './order-view.component.css',
  host: { '[attr.data-look]': 'look()', '[class.is-animated]': 'animated()' },
})
export class OrderViewComponent {
  private readonly texts = inject(Translations);

  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  /** Off in a preview, where the total stands still while a look is tried on. */
  readonly counts = input.required<boolean>();
  readonly restName = input.required<string>();
  readonly logoUrl = input.required<string>();
  readonly desk = input.required<DisplayDesk | null>();
  readonly items = input.required<readonly DisplayLine[]>();
  readonly notes = input.required<readonly DisplayNote[]>();
  readonly totals = input.required<DisplayTotals | null>();
  readonly currencySymbol = input.required<string>();

  /**
   * Without totals, or with a net that is not a number, this is 0. The counter then drops out of
   * zero in one step, so a following order shows its total at once.
   */
  private readonly net = computed(() => Number(this.totals()?.net) || 0);
  /**
   * Has to be created while the component is being constructed, because countedAmount injects and
   * registers an effect. When counts is false, the target is taken over without frames.
   */
  protected readonly shownNet = countedAmount(this.net, this.counts);
  /** Its figures must fit at both ends of the count. */
  protected readonly netLength = computed(() =>
    Math.max(...[this.net(), this.shownNet()].map((net) => formatPrice(net, this.currencySymbol()).length)),
  );
  /**
   * An empty name is left out and the rest repeated four times, so thanks and a name make eight
   * parts.
   */
  protected readonly tickerThanks = computed(() =>
    tickerParts(this.texts.text('CUSTOMER_DISPLAY_PAGE.THANKS'), this.restName()),
  );
}
