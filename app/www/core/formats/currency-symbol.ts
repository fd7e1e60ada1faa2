import { Rest } from '../session/session-records';

const symbols: Readonly<Record<string, string>> = {
  TL: '₺',
  TRY: '₺',
  USD: '$',
  EUR: '€',
  GBP: '£',
  '': 'TRY',
};

/** The symbol of the business's currency, as its settings name it or, in older records, the business itself. */
export function businessCurrency(rest: Rest | null): string {
  const stored = rest?.settings?.['para_birimi'] ?? rest?.['para_birimi'] ?? 'TRY';
  const code = String(stored).trim().toUpperCase();
  return symbols[code] ?? code;
}
