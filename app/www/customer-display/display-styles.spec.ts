/*
 * Pins down which accent colours a look accepts, how they are kept readable on its ground, and
 * when the settings should warn.
 */
import { expect, it } from 'vitest';
import { displayAccentVars, isLowContrastAccent } from './display-styles';

// The expected colours stand in the order `--a`, `--a-ink`, `--a-text`. An accent that is no hex
// colour gives way to the look's own.
it.each([
  ['the look’s own', 'luks', '', ['#c9b38a', '#191714', '#c9b38a']],
  ['too dark for a dark ground', 'luks', '#222', ['#222', '#ffffff', '#f1ede6']],
  ['too light for a light ground', 'sade', ' #ffffff ', ['#ffffff', '#191714', '#141414']],
  ['a look that nobody knows', 'neon', 'red', ['#c9b38a', '#191714', '#c9b38a']],
])('colours of an accent: %s', (_, look, accent, colors) =>
  expect(Object.values(displayAccentVars(look, accent))).toEqual(colors),
);

it('warns of an accent that the ground swallows', () => {
  const looks = ['luks', 'canli', 'sade'];
  expect(looks.map((look) => isLowContrastAccent(look, '#fff'))).toEqual([false, true, true]);
  // A colour name is not measured at all, so it brings no warning.
  expect(isLowContrastAccent('luks', 'white')).toBe(false);
});
