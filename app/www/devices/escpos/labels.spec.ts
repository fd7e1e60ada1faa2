/*
 * Checks how the labels of another language replace the built-in Turkish ones, how placeholders
 * are filled and how the locale shapes a time. Labels and locale are module variables that
 * `setReceiptLanguage` changes together, so the hook resets both after each test.
 */
import { afterEach, expect, it } from 'vitest';
import turkish from '../../assets/i18n/tr.json';
import { toReceiptAscii } from './ascii';
import { DEFAULT_RECEIPT_LABELS } from './default-labels';
import { formatReceiptTime, receiptText, setReceiptLanguage } from './labels';

afterEach(() => setReceiptLanguage());

it('prints in the language of the receipts, and in Turkish what it lacks', () => {
  // TAX is blank and DATE is no string, so both fall back to the Turkish label, while the others
  // are stored as plain ASCII.
  const texts = { TOTAL: 'À PAYER', CHECK_NO: 'ADDITION N°', TAX: '   ', DATE: 5, OTHER: 'x' };
  setReceiptLanguage(texts, 'fr-FR');
  const printed = (['TOTAL', 'CHECK_NO', 'TAX', 'DATE'] as const).map((key) => receiptText(key));
  expect(printed).toEqual(['A PAYER', 'ADDITION No', 'KDV', 'TARIH']);
  setReceiptLanguage(null);
  expect(receiptText('TOTAL')).toBe('TOPLAM');
});

it('has the labels of the Turkish dictionary built in', () => {
  const plain = Object.entries(turkish.RECEIPT).map(([key, text]) => [key, toReceiptAscii(text)]);
  expect(Object.fromEntries(plain)).toEqual(DEFAULT_RECEIPT_LABELS);
});

it('fills placeholders and leaves those without a value', () => {
  // In a replacement string `$&` would put the placeholder itself back in; the callback in
  // `receiptText` keeps the name literal.
  expect(receiptText('PLATFORM_CANCELLED', { platform: 'Uber $& Eats' })).toBe(
    'Uber $& Eats siparisi iptal edildi',
  );
  expect(receiptText('DAILY_PAYMENT_N')).toBe('Odeme {{n}}');
});

it.each([
  ['tr-TR', '07.03.2025 00:05:09'],
  ['en-US', '3/7/2025, 00:05:09'],
  ['fr-FR', '07/03/2025 00:05:09'],
])('writes the time in %s with midnight as 00', (locale, text) => {
  setReceiptLanguage(null, locale);
  // Months count from 0, so 2 is March. Without the `h23` cycle the American row would start its
  // time at 12.
  expect(formatReceiptTime(new Date(2025, 2, 7, 0, 5, 9))).toBe(text);
});
