import { signal } from '@angular/core';
import { localeForLanguage } from './languages';

const locale = signal('tr-TR');

/** The locale in which the whole page writes dates, numbers and money; whoever reads it follows it. */
export function getCurrentLocale(): string {
  return locale();
}

export function setCurrentLocale(language: unknown): void {
  locale.set(localeForLanguage(language));
}
