import { getCurrentLocale } from '../languages/current-locale';

/** The least whole digits, a dot, the least and the most decimals: "1.2-2" always shows two decimals. */
export type Digits = `${number}.${number}-${number}`;

/** A number with the locale's decimal mark and grouping; what is no number gives ''. */
export function formatAppNumber(
  value: unknown,
  digits: Digits = '1.0-3',
  locale = getCurrentLocale(),
): string {
  const number = toNumber(value);
  return number === null ? '' : write(formatter(locale, digits), number);
}

/** An amount as the locale writes money, with a currency code's own symbol or the symbol as given. */
export function formatAppCurrency(
  value: unknown,
  currency: string,
  digits: Digits = '1.2-2',
  locale = getCurrentLocale(),
): string {
  const number = toNumber(value);
  if (number === null) return '';
  const symbol = symbolOf(currency, locale);
  return write(formatter(locale, digits, carrier), number).replace('€', () => symbol);
}

/** A percentage as the locale writes it: %10, 10% or 10 %. */
export function formatAppPercent(
  value: unknown,
  digits: Digits = '1.0-2',
  locale = getCurrentLocale(),
): string {
  const number = toNumber(value);
  return number === null ? '' : write(formatter(locale, digits, '%'), number / 100);
}

/** What stands before the cents. */
export const decimalMark = (locale = getCurrentLocale()): string =>
  formatter(locale, '1.1-1').format(0).replaceAll('0', '');

/** What stands between the thousands. */
export const thousandsMark = (locale = getCurrentLocale()): string =>
  formatter(locale, '1.0-0').format(10_000).replace(/\d/g, '');

/** Its symbol marks the place where the business's own goes. */
const carrier = 'EUR';

function toNumber(value: unknown): number | null {
  if (typeof value === 'string' && value.trim()) value = Number(value);
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

/** From as many figures as `roundMoney` looks at, so that a sum reads the same rounded or not. */
const write = (format: Intl.NumberFormat, value: number): string =>
  format.format(value.toPrecision(15) as Intl.StringNumericLiteral);

const formatters = new Map<string, Intl.NumberFormat>();

function formatter(locale: string, digits: Digits, unit = ''): Intl.NumberFormat {
  const key = `${locale} ${digits} ${unit}`;
  let format = formatters.get(key);
  if (!format) {
    const [, whole, least, most] = /^(\d+)\.(\d+)-(\d+)$/.exec(digits) ?? [];
    const options: Intl.NumberFormatOptions = {
      minimumIntegerDigits: Number(whole),
      minimumFractionDigits: Number(least),
      maximumFractionDigits: Number(most),
      // No "-0,00" for a hair below zero.
      signDisplay: 'negative',
      ...styleOf(unit),
    };
    format = withLocale(locale, (usable) => new Intl.NumberFormat(usable, options));
    formatters.set(key, format);
  }
  return format;
}

function styleOf(unit: string): Intl.NumberFormatOptions {
  if (unit === '%') return { style: 'percent' };
  return unit ? { style: 'currency', currency: unit, currencyDisplay: 'narrowSymbol' } : {};
}

const symbols = new Map<string, string>();

function symbolOf(currency: string, locale: string): string {
  if (!/^[A-Z]{3}$/.test(currency)) return currency;
  const key = `${locale} ${currency}`;
  let symbol = symbols.get(key);
  if (!symbol) {
    const format = withLocale(
      locale,
      (usable) => new Intl.NumberFormat(usable, { style: 'currency', currency }),
    );
    symbol = format.formatToParts(0).find((part) => part.type === 'currency')?.value ?? currency;
    symbols.set(key, symbol);
  }
  return symbol;
}

function withLocale<T>(locale: string, create: (locale: string) => T): T {
  try {
    return create(locale);
  } catch {
    return create('en-US');
  }
}
