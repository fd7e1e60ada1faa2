/*
 * Checks money, plain numbers, percentages and separator marks across locales, with most weight on
 * rounding and on input that is no number.
 */
import { expect, it } from 'vitest';
import {
  Digits,
  decimalMark,
  formatAppCurrency,
  formatAppNumber,
  formatAppPercent,
  thousandsMark,
} from './app-number';

/**
 * Intl puts these two look-alike spaces into French numbers; an ordinary space would not match.
 */
const noBreak = '\u00a0';
const narrow = '\u202f';

// 1.005 is stored slightly below its written value, yet must round up to 1,01. -0.001 rounds to
// zero and must lose its sign. Blanks must give '', although Number('  ') is 0.
it.each([
  ['Turkish', 1234.5, '₺', 'tr-TR', '₺1.234,50'],
  ['English', 1234.5, '₺', 'en-US', '₺1,234.50'],
  ['French', 1234.5, '₺', 'fr-FR', `1${narrow}234,50${noBreak}₺`],
  ['a refund', -12, '$', 'en-US', '-$12.00'],
  ['a code that the locale has a symbol for', 5, 'TRY', 'tr-TR', '₺5,00'],
  ['a code without a symbol', 5, 'CHF', 'tr-TR', 'CHF5,00'],
  ['half a cent that binary numbers lose', 1.005, '₺', 'tr-TR', '₺1,01'],
  ['half a cent that a calculation loses', 1.1 * 1.15, '₺', 'tr-TR', '₺1,27'],
  ['a hair below zero', -0.001, '₺', 'tr-TR', '₺0,00'],
  ['zero', 0, '₺', 'tr-TR', '₺0,00'],
  ['a numeric text', '12.5', '₺', 'tr-TR', '₺12,50'],
  ['a locale that does not exist', 1234.5, '₺', 'no_locale', '₺1,234.50'],
  ['no number', 'twelve', '₺', 'tr-TR', ''],
  ['blanks', '  ', '₺', 'tr-TR', ''],
  ['nothing', null, '₺', 'tr-TR', ''],
])('money: %s', (_, value, currency, locale, expected) =>
  expect(formatAppCurrency(value, currency, '1.2-2', locale)).toBe(expected),
);

// Digits read as least whole digits, then least and most decimals: '2.0-0' turns 7 into 07.
it.each([
  ['up to three decimals', 1234.56789, undefined, '1.234,568'],
  ['no decimals', 1234.5, '1.0-0', '1.235'],
  ['leading zeros', 7, '2.0-0', '07'],
  ['nothing', undefined, undefined, ''],
] as [string, unknown, Digits | undefined, string][])('numbers: %s', (_, value, digits, expected) =>
  expect(formatAppNumber(value, digits, 'tr-TR')).toBe(expected),
);

// 12.5 already means percent and is not multiplied by 100.
it.each([
  ['tr-TR', '%12,5', ',', '.'],
  ['en-US', '12.5%', '.', ','],
  ['fr-FR', `12,5${noBreak}%`, ',', narrow],
])('percentages and marks in %s', (locale, ...expected) =>
  expect([formatAppPercent(12.5, '1.0-2', locale), decimalMark(locale), thousandsMark(locale)]).toEqual(
    expected,
  ),
);
