/*
 * Draws a receipt's discounts and payment devices as a row of small tags. The discounts are read
 * straight from the receipt in the template, while `devices` first turns the payment records into
 * finished texts, so the template has only to loop over them. A receipt with none of these draws
 * no tag.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { ReportReceipt } from '../report-receipt';

/** What made a check cheaper, and which device has taken its money. */
@Component({
  selector: 'app-receipt-badges',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, AppNumberPipe, TranslatePipe],
  template: `
    @let check = receipt();
    @if (check.discount; as discount) {
      <span class="tag">
        @if (discount.type === 'percent') {
          {{ 'REPORTS.PAGE.DISCOUNT_PERCENT' | translate: { amount: discount.amount | appNumber } }}
        } @else {
          {{ 'REPORTS.PAGE.DISCOUNT_AMOUNT' | translate: { amount: discount.amount | appCurrency } }}
        }
      </span>
    }
    @if (check.diplomatik_discount; as exemption) {
      <span class="tag">
        {{
          (exemption.type === 'tevkifat' ? 'REPORTS.PAGE.TEVKIFAT' : 'REPORTS.PAGE.DIPLOMATIK') | translate
        }}
      </span>
    }
    @for (device of devices(); track device) {
      <span class="tag">{{ device }}</span>
    }
  `,
  styles: `
    /* The window has room for all of it. */
    .tag {
      display: block;
      max-width: 100%;
      overflow: hidden;
      line-height: 1.375rem;
      text-overflow: ellipsis;
    }
  `,
  host: { class: 'flex flex-wrap gap-1' },
})
export class ReceiptBadgesComponent {
  readonly receipt = input.required<ReportReceipt>();
  /** With the numbers of a fiscal receipt. */
  readonly isDetailed = input(false);

  /**
   * Each device becomes a list of parts, or something falsy when the receipt has none; `flatMap`
   * drops the falsy ones and joins the rest. A detailed `gmp` with device name `A1`, `zno` 12 and
   * `fno` 34 gives `Ingenico · A1 · Z12/34`.
   */
  protected readonly devices = computed(() => {
    const { pavo_payment: pavo, gmp, has_tsm } = this.receipt();
    const { zno = '', fno = '' } = gmp?.receipt ?? {};
    // Needs `fno`; a missing `zno` is shown as a dash, as in `Z-/34`. Otherwise the value is falsy
    // and `filter(Boolean)` removes it, with no separator left over.
    const fiscal = this.isDetailed() && fno && `Z${zno || '-'}/${fno}`;
    return [
      pavo && ['Pavo', pavo.serial_no],
      gmp && ['Ingenico', gmp.device_name, fiscal],
      has_tsm && ['TSM'],
    ].flatMap((parts) => (parts ? [parts.filter(Boolean).join(' · ')] : []));
  });
}
