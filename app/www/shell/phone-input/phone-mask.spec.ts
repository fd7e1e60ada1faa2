/*
 * Checks how a typed number is grouped by a mask, and where the caret goes afterwards.
 */
import { expect, it } from 'vitest';
import { caretBehind, maskPhone } from './phone-mask';

/**
 * Room for ten digits. Prefixes go only from longer numbers, which is why 0532 keeps its zero.
 */
const turkey = '000 000 00 00';

it.each([
  ['as far as it is typed', '5321', '532 1'],
  ['with whatever was typed between', '(532) 123-45 67', '532 123 45 67'],
  ['without what has no room', '532 123 45 678', '532 123 45 67'],
  ['without the zero that is dialled at home', '0532 123 45 67', '532 123 45 67'],
  ['without the dial code', '+90 532 123 45 67', '532 123 45 67'],
  ['without the dial code, dialled abroad', '0090 532 123 45 67', '532 123 45 67'],
  ['and a short one keeps its first zero', '0532', '053 2'],
])('a number is grouped %s', (_, typed, shown) => expect(maskPhone(typed, turkey, '+90')).toBe(shown));

// Three digits leave the caret before the first blank; the fourth stands behind that blank, hence
// 5.
it.each([
  [0, 0],
  [3, 3],
  [4, 5],
  [10, 13],
])('the caret behind %s digits stands at %s', (digits, at) =>
  expect(caretBehind(digits, '532 123 45 67')).toBe(at),
);
