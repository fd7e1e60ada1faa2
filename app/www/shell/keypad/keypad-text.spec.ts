/*
 * Runs the keypad's text functions through tables: one key pressed on a text, a text read as an
 * amount, an amount written as text, and thousands grouped. The expected texts use a decimal comma
 * and points between thousands, so they hold only while the current language has those marks.
 */
import { expect, it } from 'vitest';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  groupThousands,
  parseKeypadAmount,
} from './keypad-text';

// With seven digits at most, '1234567' still takes the mark, which is not counted, but a '1' after
// it would be the eighth digit and changes nothing.
it.each<[string, KeypadKey, string]>([
  ['', '5', '5'],
  ['0', '5', '5'],
  ['0', '0', '0'],
  ['', ',', '0,'],
  ['12,3', ',', '12,3'],
  ['12,34', '5', '12,34'],
  ['1234567', ',', '1234567,'],
  ['1234567,', '1', '1234567,'],
  ['12,3', 'back', '12,'],
  ['', 'back', ''],
])('"%s" and the key "%s" give "%s"', (text, key, edited) =>
  expect(editKeypadText(text, key, 2, 7)).toBe(edited),
);

it('takes no comma where only whole numbers count', () => expect(editKeypadText('12', ',', 0)).toBe('12'));

it.each([
  ['', null],
  ['12,', 12],
  ['0012', 12],
  ['12,345', 12.35],
])('reads "%s" as %s', (text, amount) => expect(parseKeypadAmount(text)).toBe(amount));

it.each([
  [null, ''],
  ['no number', ''],
  [0, '0'],
  ['12.50', '12,5'],
  [3.456, '3,46'],
])('writes %s as "%s"', (amount, text) => expect(formatKeypadAmount(amount)).toBe(text));

it.each([
  ['1500', '1.500'],
  ['1234567,89', '1.234.567,89'],
  ['100,', '100,'],
])('shows the typed %s as %s', (typed, shown) => expect(groupThousands(typed)).toBe(shown));
