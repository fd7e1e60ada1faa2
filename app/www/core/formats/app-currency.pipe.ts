import { Pipe, PipeTransform, inject } from '@angular/core';
import { getCurrentLocale } from '../languages/current-locale';
import { Digits, formatAppCurrency } from './app-number';
import { CurrencyStateService } from './currency-state.service';

/** An amount in the business's currency. Impure, so that it follows the language and the currency. */
@Pipe({ name: 'appCurrency', pure: false })
export class AppCurrencyPipe implements PipeTransform {
  private readonly currency = inject(CurrencyStateService).currency;
  private last: readonly unknown[] = [];
  private text: string | null = null;

  /** Formats only when something changed: long lists ask again at every redraw. */
  transform(value: unknown, digits: Digits = '1.2-2'): string | null {
    if (value === null || value === undefined || value === '') return null;
    const symbol = this.currency();
    const locale = getCurrentLocale();
    const [lastValue, lastDigits, lastSymbol, lastLocale] = this.last;
    if (value !== lastValue || digits !== lastDigits || symbol !== lastSymbol || locale !== lastLocale) {
      this.last = [value, digits, symbol, locale];
      this.text = formatAppCurrency(value, symbol, digits, locale) || null;
    }
    return this.text;
  }
}
