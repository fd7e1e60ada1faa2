/*
 * Lays out the bill that a draft leads to: subtotal, what is taken off and why, and the new total.
 * The component keeps nothing of its own; the template reads the draft's cost once and fills its
 * money lines from that one result, so they agree with each other. A guest's code takes the place
 * of the percent or amount line, and its line stands there even before an outcome has come. What
 * is left to pay appears where it differs from the total.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { SummaryArtComponent } from '../../shell/drawings/summary-art.component';
import { DiscountDraft } from './discount-draft';

/** What the guest pays then, with what is taken off for which reason. */
@Component({
  selector: 'app-discount-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppPercentPipe, AppCurrencyPipe, AppNumberPipe, SummaryArtComponent, TranslatePipe],
  template: `
    @let cost = draft().cost();
    <h2>{{ draft().subject.deskName }}</h2>
    <dl>
      <div>
        <dt>{{ 'ORDERS_V2.DISCOUNT.SUBTOTAL' | translate }}</dt>
        <dd class="figures">{{ cost.subtotal | appCurrency }}</dd>
      </div>
      @if (draft().exempt(); as exemption) {
        <div>
          <dt>{{ 'ORDERS_V2.DISCOUNT.' + ('LINE_' + exemption).toUpperCase() | translate }}</dt>
          <dd class="figures">−{{ cost.exempted | appCurrency }}</dd>
        </div>
      }
      @if (draft().isCode()) {
        <div>
          <dt>
            @let outcome = draft().outcome();
            {{ 'ORDERS_V2.DISCOUNT.REZTORAN' | translate }}
            @if (!outcome) {
              · {{ 'ORDERS_V2.DISCOUNT.REZTORAN_PENDING' | translate }}
            } @else if (outcome.level) {
              · {{ outcome.level }}
            }
            @if (outcome?.percent; as percent) {
              {{ percent | appPercent }}
            }
          </dt>
          @if (cost.discount) {
            <dd class="figures">−{{ cost.discount | appCurrency }}</dd>
          }
        </div>
      } @else if (cost.discount) {
        <div>
          <dt>
            @if (draft().mode() === 'percent' && draft().value()) {
              {{ 'ORDERS_V2.DISCOUNT.LINE_PERCENT' | translate: { value: draft().value() | appNumber } }}
            } @else {
              {{ 'ORDERS_V2.DISCOUNT.LINE_AMOUNT' | translate }}
            }
          </dt>
          <dd class="figures">−{{ cost.discount | appCurrency }}</dd>
        </div>
      }
      @if (draft().needsReason() && draft().reasonText(); as reason) {
        <div>
          <dt>{{ 'ORDERS_V2.DISCOUNT.REASON_TITLE' | translate }}</dt>
          <dd>{{ reason }}</dd>
        </div>
      }
    </dl>
    <app-summary-art [ratio]="ratio()" [caption]="'ORDERS_V2.DISCOUNT.RING_CAPTION' | translate" />
    @let total = (cost.total | appCurrency) ?? '';
    <p class="total">
      <span>{{ 'ORDERS_V2.DISCOUNT.NEW_TOTAL' | translate }}</span>
      <b class="figures" aria-live="polite" [style.--digits]="total.length">{{ total }}</b>
      @if (cost.left !== cost.total) {
        <span>
          {{ 'ORDERS_V2.SUMMARY.REMAINING' | translate }}
          <span class="figures">{{ cost.left | appCurrency }}</span>
        </span>
      }
    </p>
  `,
  styleUrl: './discount-summary.component.css',
})
export class DiscountSummaryComponent {
  /**
   * Must be set by the parent: reading a required input earlier throws. The computed ratio reads
   * it only once the template asks.
   */
  readonly draft = input.required<DiscountDraft>();

  /**
   * The share taken off, for the ring: a subtotal of 200 and a total of 150 give 50 / 200 = 0.25.
   * An exemption counts here as much as a discount, since both lower the total.
   */
  protected readonly ratio = computed(() => {
    // The total and not what is left, or money that guests have already paid by phone would look
    // like a discount.
    const { subtotal, total } = this.draft().cost();
    // With a subtotal of 0 the division would give NaN, so the ring gets 0 instead.
    return subtotal > 0 ? (subtotal - total) / subtotal : 0;
  });
}
