/*
 * Supplies the summary template with the check's totals, the number of payments already taken and
 * the label for the amount. It holds no state of its own: the values come from injected services
 * or are computed from their signals, so they follow the check without being refreshed by hand.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { CheckDiscount } from '../../basket/check-discount';
import { CheckTotals } from '../../basket/check-totals';
import { PaymentsTaken } from '../../basket/payments-taken';
import { Checkout } from '../../checkout/checkout';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PaymentButtonsComponent } from './payment-buttons.component';

/** What the check costs, what was taken off or paid before, and what is left to pay. */
@Component({
  selector: 'app-basket-summary',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, PaymentButtonsComponent, TranslatePipe],
  templateUrl: './basket-summary.component.html',
  styleUrl: './basket-summary.component.css',
})
export class BasketSummaryComponent {
  protected readonly totals = inject(CheckTotals);
  protected readonly platformClosing = inject(Checkout).platformClosing;
  private readonly payments = inject(PaymentsTaken);

  /** The person wants to see what was paid. */
  readonly paymentsAsked = output<void>();

  /**
   * With no payment record for the desk the chain ends in undefined, which counts as 0.
   */
  protected readonly paymentCount = computed(() => this.payments.deskPayments()?.payments.length ?? 0);
  /**
   * Returns a translation key. Overpayment is asked first and so wins over a paid total above 0,
   * which alone would give REMAINING.
   */
  protected readonly totalLabel = computed(() => {
    if (this.totals.paidTooMuch()) return 'ORDERS_V2.PAYMENT_MODAL.TOO_MUCH';
    return this.totals.sessionPaidTotal() > 0 ? 'ORDERS_V2.SUMMARY.REMAINING' : 'ORDERS_V2.SUMMARY.TOTAL';
  });
  protected readonly exemption = inject(CheckDiscount).activeDiplomatikTevkifat;
}
