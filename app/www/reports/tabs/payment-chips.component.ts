/*
 * Draws a chip with colour, name and amount for each payment total, in the order given. The colour
 * follows the position in the list, not the payment's index: `i % 6` gives the first six chips 0
 * to 5, and the seventh starts again at 0. A method may therefore change colour when the order
 * changes.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { PaymentNamePipe } from '../payment-name.pipe';
import { PaymentTotal } from '../report-records';

/** How much came in by each payment method, each with its colour. */
@Component({
  selector: 'app-payment-chips',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, PaymentNamePipe],
  template: `
    @for (payment of totals(); track payment.index; let i = $index) {
      <span class="payment">
        <span class="dot" [attr.data-colour]="i % 6"></span>
        <span class="text-muted text-sm">{{ payment | paymentName }}</span>
        <span class="figures col-start-2 font-semibold">{{ payment.total | appCurrency }}</span>
      </span>
    }
  `,
  styleUrl: './payment-colours.css',
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 0.75rem 2.5rem;
    }

    .payment {
      display: grid;
      grid-template-columns: auto auto;
      align-items: center;
      justify-content: start;
      column-gap: 0.5rem;
    }
  `,
})
export class PaymentChipsComponent {
  readonly totals = input.required<readonly PaymentTotal[]>();
}
