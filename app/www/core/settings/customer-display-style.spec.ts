/*
 * Checks the colours derived from an accent on each look's ground, and the warning for accents
 * that hardly show there.
 */
import { expect, it } from 'vitest';
import { displayAccentVars, isLowContrastAccent } from './customer-display-style';

// The red sits close to the limit of 3: about 3.1 against white, but 2.9 on the cream ground, so
// only its text changes.
it.each([
  ['the quiet gold takes dark ink and reads on black', 'luks', '#c9b38a', '#c9b38a', '#191714', '#c9b38a'],
  ['the warm red takes white, but is no text on cream', 'canli', '#ff5a36', '#ff5a36', '#ffffff', '#141414'],
  ['yellow takes dark ink', 'canli', '#e9b200', '#e9b200', '#191714', '#141414'],
  ['black on black gives way to the text colour', 'luks', ' #000 ', '#000', '#ffffff', '#f1ede6'],
  ['what is no colour leaves the look its own', 'sade', '#12345', '#2f6f5e', '#ffffff', '#2f6f5e'],
])('%s', (_, look, accent, fill, ink, text) =>
  expect(displayAccentVars(look, accent)).toEqual({ '--a': fill, '--a-ink': ink, '--a-text': text }),
);

it('warns of an accent that is lost on its ground', () => {
  expect(isLowContrastAccent('sade', '#ffffff')).toBe(true);
  expect(isLowContrastAccent('luks', '#ffffff')).toBe(false);
  // An accent that is no hex colour is never used, so it gives no warning.
  expect(isLowContrastAccent('sade', 'white')).toBe(false);
});
