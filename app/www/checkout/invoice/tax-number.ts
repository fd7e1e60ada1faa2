/** A company's tax number has ten digits, a person's number eleven; null for what is neither. */
export type TaxNumberKind = 'gercek' | 'tuzel';

export function taxNumberKind(number: string): TaxNumberKind | null {
  return number.length === 11 ? 'gercek' : number.length === 10 ? 'tuzel' : null;
}

/** In groups, as people read it out. */
export function formatTaxNumber(number?: string | null): string {
  const text = number ?? '';
  const kind = taxNumberKind(text);
  if (!kind) return text;
  const last = kind === 'gercek' ? 9 : 8;
  return [text.slice(0, 3), text.slice(3, 6), text.slice(6, last), text.slice(last)].join(' ');
}

/** Whether the last digit of a company's number fits the others. */
export function isValidVkn(number: string): boolean {
  if (!/^\d{10}$/.test(number)) return false;
  const digits = [...number].map(Number);
  const sum = digits.slice(0, 9).reduce((total, digit, i) => {
    const place = 9 - i;
    const value = (digit + place) % 10;
    return total + (value && ((value * 2 ** place) % 9 || 9));
  }, 0);
  return (10 - (sum % 10)) % 10 === digits[9];
}
