import { Pipe, PipeTransform } from '@angular/core';
import { getCurrentLocale } from '../languages/current-locale';
import { DateKind, formatAppDate } from './app-date';

/** A date as the interface's language writes it. Impure, so that it follows a change of language. */
@Pipe({ name: 'appDate', pure: false })
export class AppDatePipe implements PipeTransform {
  private last: readonly unknown[] = [];
  private text = '';

  /** Formats only when something changed: long lists ask again at every redraw. */
  transform(value: unknown, kind: DateKind = 'datetime'): string {
    const locale = getCurrentLocale();
    const [lastValue, lastKind, lastLocale] = this.last;
    if (value !== lastValue || kind !== lastKind || locale !== lastLocale) {
      this.last = [value, kind, locale];
      this.text = formatAppDate(value, kind, locale);
    }
    return this.text;
  }
}
