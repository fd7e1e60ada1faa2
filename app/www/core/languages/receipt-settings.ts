import { InjectionToken } from '@angular/core';
import { Dictionary } from './translations';

/** What the printing code has to know of the business's language and currency. */
export interface ReceiptSettings {
  /** Without labels, receipts carry their built-in Turkish ones. */
  setLanguage(labels: Dictionary | null, locale: string): void;
  setCurrency(symbol: string): void;
}

export const RECEIPT_SETTINGS = new InjectionToken<ReceiptSettings | null>('receipt settings', {
  factory: () => null,
});
