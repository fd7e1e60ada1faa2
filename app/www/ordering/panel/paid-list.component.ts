/*
 * Lists the payments taken on the check and builds two lines of text for each: a title with the
 * methods and a line with time, source and person. Both fall back step by step when an entry lacks
 * a field.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { PaymentsTaken } from '../../basket/payments-taken';
import { adisyonNoteTimeLabel } from '../../checks/adisyon-note';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { PaymentEntry } from '../../checks/payments-record';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';

/** What was paid on this check before, by whom and for what. */
@Component({
  selector: 'app-paid-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, AppNumberPipe, TranslatePipe],
  templateUrl: './paid-list.component.html',
  styleUrl: './paid-list.component.css',
})
export class PaidListComponent {
  protected readonly payments = inject(PaymentsTaken);
  private readonly translations = inject(Translations);

  /** With what it was paid; each method once. */
  protected deskPaymentTitle({ methods }: PaymentEntry): string {
    // The translated or fixed name comes first, then the name in the entry, then the bare index.
    // With neither index nor name the result is empty and is filtered out below.
    const names = methods.map(({ idx, name }) => this.methodName(idx) || name || String(idx ?? ''));
    // Two card payments and one in cash give two names, not three.
    return [...new Set(names)].filter(Boolean).join(', ') || this.text('ORDERS_V2.PAID_VIEW.PAID');
  }

  protected deskPaymentMeta({ at, source, payer, staff, by }: PaymentEntry): string {
    const isGuest = source === 'qr';
    // The server names a guest after a word of its own.
    const [, guest] = isGuest ? by.split(' · ') : [];
    // If a guest's text has no separator, guest is undefined and the whole of it is shown.
    return [
      adisyonNoteTimeLabel(at),
      this.text(isGuest ? 'ORDERS_V2.PAID_VIEW.SOURCE_QR' : 'ORDERS_V2.PAID_VIEW.SOURCE_POS'),
      payer || staff || guest || by,
    ]
      .filter(Boolean)
      .join(' · ');
  }

  private methodName(index: number | null): string {
    if (index === null) return '';
    // An index outside the table gives an empty string, so the caller goes on to its next choice.
    const { name, label = '' } = PAYMENT_METHODS[index] ?? {};
    return name ? this.text(name) : label;
  }

  private text(key: string): string {
    return this.translations.text(key);
  }
}
