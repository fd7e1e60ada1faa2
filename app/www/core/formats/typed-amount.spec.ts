/*
 * Checks how typed marks are read: four digits before the point in "1234.567" rule out grouping,
 * so it stays a decimal.
 */
import { expect, it } from 'vitest';
import { typedAmount } from './typed-amount';

it.each([
  ['12,5', 12.5],
  [' 0.05 ', 0.05],
  ['12.500', 12_500],
  ['1.234.567,89', 1_234_567.89],
  ['1,234.50', 1_234.5],
  ['12 500', 12_500],
  ['-3', -3],
  ['1234.567', 1234.567],
  ['', null],
  ['12,5,3', null],
  ['ten', null],
])('"%s" is %s', (typed, amount) => expect(typedAmount(typed)).toBe(amount));
