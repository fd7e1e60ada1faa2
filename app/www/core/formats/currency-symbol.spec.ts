import { expect, it } from 'vitest';
import { Rest, SessionUser } from '../session/session-records';
import { businessCurrency } from './currency-symbol';

const rest = (fields: Partial<Rest>): Rest => ({ _id: 'r1', ...fields });

it.each([
  ['tl', '₺'],
  ['usd', '$'],
  [' € ', '€'],
  ['chf', 'CHF'],
  ['', 'TRY'],
  [undefined, '₺'],
])('a business in %j counts in %s', (para_birimi, symbol) =>
  expect(businessCurrency(null, rest({ settings: { para_birimi } }))).toBe(symbol),
);

it('settings win over the record itself, and the account over the stored business', () => {
  const user = (fields: Partial<Rest>): SessionUser => ({ email: 'a@b.c', rest: rest(fields) });
  const stored = rest({ settings: { para_birimi: 'EUR' } });
  expect(businessCurrency(user({ settings: { para_birimi: 'GBP' } }), stored)).toBe('£');
  expect(businessCurrency(user({ para_birimi: 'GBP' }), stored)).toBe('€');
});
