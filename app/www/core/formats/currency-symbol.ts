import { Rest, SessionUser } from '../session/session-records';

const symbols: Readonly<Record<string, string>> = {
  TL: '₺',
  TRY: '₺',
  USD: '$',
  EUR: '€',
  GBP: '£',
  '': 'TRY',
};

/** The symbol of the business's currency, from the first record on this device that names one. */
export function businessCurrency(user: SessionUser | null, rest: Rest | null): string {
  const records = [user?.rest?.settings, rest?.settings, user?.rest, rest];
  const stored = records.map((record) => record?.['para_birimi']).find((value) => value != null) ?? 'TRY';
  const code = String(stored).trim().toUpperCase();
  return symbols[code] ?? code;
}
