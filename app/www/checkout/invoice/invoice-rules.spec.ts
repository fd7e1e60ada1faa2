/*
 * Pins down the plain rules behind the invoice windows as tables of input and expected result: tax
 * numbers, taxpayer records, provinces, remembered addresses and receipt moments. Most of the
 * functions only turn text into other text, so the rows do not depend on each other. The addresses
 * are the exception, as they are kept in localStorage from one call to the next.
 */
import { expect, it } from 'vitest';
import { formatReceiptDate, formatReceiptTime } from '../ingenico/receipt-moment';
import { namedProvince, suggestProvinces } from './provinces';
import { recentAddress, rememberAddress } from './recent-addresses';
import { formatTaxNumber, isValidVkn } from './tax-number';
import { readTaxpayer } from './taxpayer';

// In 1234567890 each of the first nine digits and its place add up to 10, so every term is 0 and
// the last digit must be 0; ending in 1 it fails.
it.each([
  ['1234567890', '123 456 78 90', true],
  ['1234567891', '123 456 78 91', false],
  ['12345678901', '123 456 789 01', false],
  ['123456789', '123456789', false],
])('reads out %s as %s', (number, shown, isValid) => {
  expect([formatTaxNumber(number), isValidVkn(number)]).toEqual([shown, isValid]);
});

it.each([
  [
    'a company goes by its title',
    'tuzel',
    { unvan: ' Lale  A.Ş.', ad: 'Can', soyad: 'Er' },
    ['Lale A.Ş.', 'Can Er'],
  ],
  ['a person by the own name', 'gercek', { unvan: 'Can Er', ad: 'Can', soyad: 'Er' }, ['Can Er']],
  ['older records name the title otherwise', 'tuzel', { kimlikUnvani: 'Lale' }, ['Lale']],
] as const)('%s', (_, kind, record, names) => {
  // Arrays have to match in length here, so a person whose title equals the own name must come out
  // once.
  expect(readTaxpayer(record, kind)).toMatchObject({ names: names.map((name) => ({ name })), inactive: '' });
});

// A leaving date wins over the status, even one that cannot be read as a day.
it.each([
  [{ isiBirakmaTarihi: '2021-03-31T00:00:00' }, '31.03.2021'],
  [{ isiBirakmaTarihi: 'Mart 2021', faalTerkDurumu: 'TERK' }, 'Mart 2021'],
  [{ faalTerkDurumu: 'PASİF' }, 'PASİF'],
  [{ faalTerkDurumu: 'FAAL' }, ''],
])('invoices nobody who is out of business: %o', (record, inactive) => {
  expect(readTaxpayer(record, 'tuzel').inactive).toBe(inactive);
});

it('knows provinces by a few letters, however they are typed', () => {
  expect(['ist', 'İST', 'IST'].map((text) => suggestProvinces(text, 4))).toEqual(Array(3).fill(['İstanbul']));
  // Blank text would otherwise match every province; the limit cuts off Kastamonu and Kayseri.
  expect([suggestProvinces(' ', 4), suggestProvinces('k', 4)]).toEqual([
    [],
    ['Kahramanmaraş', 'Karabük', 'Karaman', 'Kars'],
  ]);
  expect(['igdir', 'Paris'].map(namedProvince)).toEqual(['Iğdır', 'Paris']);
});

it('remembers the addresses of the last thirty buyers, whatever their numbers', () => {
  const address = { il: 'Van', ilce: 'Erciş' };
  // An object would sort these by their size.
  const numbers = Array.from({ length: 30 }, (_, i) => String(3_000_000_000 - i));
  // Thirty-one different numbers: the first is renewed by its second turn, so the second is the
  // oldest and drops out.
  for (const number of [...numbers, numbers[0], '1000000000']) rememberAddress(number, address);
  expect([numbers[0], numbers[1], numbers[2]].map((number) => !!recentAddress(number))).toEqual([
    true,
    false,
    true,
  ]);
  // Broken storage counts as empty instead of throwing.
  localStorage.setItem('invoice_recent_address', '{broken');
  expect(recentAddress(numbers[0])).toBeNull();
});

// Six digits of a date are read year first; a date of another length stays as it is.
it.each([
  ['261223', '091500', '23.12.2026 09:15'],
  ['2612', '0915', '2612 09:15'],
  ['23.12.26', '09:15', '23.12.26 09:15'],
])('writes the moment of a receipt for people: %s %s', (date, time, shown) => {
  expect(`${formatReceiptDate(date)} ${formatReceiptTime(time)}`).toBe(shown);
});
