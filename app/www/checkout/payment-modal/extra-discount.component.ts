/*
 * A button that opens the discount dialog for the units chosen in the payment draft and writes the
 * answer back into that draft. It holds no discount of its own: the label reads the draft's
 * signal, showing the amount once a discount is set and the plain offer while it is null.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { DiscountEntry } from '../../discounts/entry/discount-entry';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PaymentDraft } from './payment-draft';

/** One guest gets a discount, and the others at the table don't. */
@Component({
  selector: 'app-extra-discount',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, TranslatePipe],
  template: `
    <button type="button" (click)="ask()">
      <app-line-icon name="percent" />
      @if (draft.extraDiscount(); as discount) {
        {{
          'ORDERS_V2.PAYMENT_MODAL.EXTRA_DISCOUNT_APPLIED'
            | translate: { amount: discount.amount | appCurrency }
        }}
      } @else {
        {{ 'ORDERS_V2.PAYMENT_MODAL.EXTRA_DISCOUNT' | translate }}
      }
      <app-line-icon class="ms-auto size-5" name="forward" />
    </button>
  `,
  styleUrl: './summary-row.css',
})
export class ExtraDiscountComponent {
  protected readonly draft = inject(PaymentDraft);
  private readonly entry = inject(DiscountEntry);

  protected async ask(): Promise<void> {
    // These are the signals themselves, not their values, so calling chosenUnits again after the
    // await gives the choice as it stands then. With two units chosen at opening and both gone at
    // closing, the answer is dropped and null is stored.
    const { deskName, chosenUnits, extraDiscount } = this.draft;
    const discount = await this.entry.openPartialDiscountModal(deskName, chosenUnits(), extraDiscount());
    // Somebody else may have paid for all of them meanwhile.
    extraDiscount.set(chosenUnits().length ? discount : null);
  }
}
