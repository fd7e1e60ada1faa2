/*
 * Checks how a stored currency text becomes a symbol: letter case and outer spaces don't matter,
 * and a code without a symbol comes back in capitals.
 */
import { expect, it } from 'vitest';
import { businessCurrency } from './currency-symbol';

it.each([
  ['tl', '₺'],
  ['usd', '$'],
  [' € ', '€'],
  ['chf', 'CHF'],
  ['', 'TRY'],
  [undefined, '₺'],
])('a business in %j counts in %s', (para_birimi, symbol) =>
  expect(businessCurrency({ _id: 'r1', settings: { para_birimi } })).toBe(symbol),
);

it('settings win over the record itself', () => {
  const rest = { _id: 'r1', para_birimi: 'GBP' };
  expect(businessCurrency(rest)).toBe('£');
  expect(businessCurrency({ ...rest, settings: { para_birimi: 'EUR' } })).toBe('€');
});
