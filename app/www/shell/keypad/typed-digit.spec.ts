/*
 * Feeds typedDigit plain objects in place of keyboard events; each row overrides the defaults, in
 * which no modifier key is held.
 */
import { expect, it } from 'vitest';
import { typedDigit } from './typed-digit';

// 'è' is no digit, so the code Digit7 decides.
it.each([
  ['the top row', { key: '7', code: 'Digit7' }, '7'],
  ['the top row of a French keyboard, without shift', { key: 'è', code: 'Digit7' }, '7'],
  ['a number block', { key: '7', code: 'Numpad7' }, '7'],
  ['a number block without its lock', { key: 'Home', code: 'Numpad7' }, '7'],
  ['a letter', { key: 'a', code: 'KeyA' }, undefined],
  ['a shortcut of the browser', { key: '0', code: 'Digit0', ctrlKey: true }, undefined],
])('%s', (_, event, digit) =>
  expect(typedDigit({ ctrlKey: false, altKey: false, metaKey: false, ...event })).toBe(digit),
);
