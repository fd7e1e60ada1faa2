import { Pipe, PipeTransform } from '@angular/core';
import { getCurrentLocale } from '../languages/current-locale';
import { Digits, formatAppNumber } from './app-number';

/** A number as the interface's language writes it. Impure, so that it follows a change of language. */
@Pipe({ name: 'appNumber', pure: false })
export class AppNumberPipe implements PipeTransform {
  private last: readonly unknown[] = [];
  private text = '';

  /** Formats only when something changed: long lists ask again at every redraw. */
  transform(value: unknown, digits?: Digits): string {
    const locale = getCurrentLocale();
    const [lastValue, lastDigits, lastLocale] = this.last;
    if (value !== lastValue || digits !== lastDigits || locale !== lastLocale) {
      this.last = [value, digits, locale];
      this.text = formatAppNumber(value, digits, locale);
    }
    return this.text;
  }
}
