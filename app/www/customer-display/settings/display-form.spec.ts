/*
 * Checks how an accent colour is stored and shown, and how a stored interval becomes seconds.
 */
import { expect, it } from 'vitest';
import { accentOf, secondsOf, withAccent } from './display-form';

it.each([
  ['another colour', ' #ABC ', '#abc', '#abc'],
  ['the style’s own, however it is written', '#2F6F5E', undefined, '#2f6f5e'],
  ['no colour at all', 'teal', undefined, '#2f6f5e'],
])('an accent that is %s', (_, chosen, stored, shown) => {
  const look = { style: 'sade', colors: { accent: '#141414', darkBg: '#000' } } as const;
  const { colors } = withAccent(look, chosen);
  expect(colors).toEqual({ accent: stored, darkBg: '#000' });
  expect(accentOf({ style: 'sade', colors })).toBe(shown);
});

// 1000 ms is raised to 2 seconds, 2500 ms rounds to 3, and 90,000 ms is cut to 60.
it('offers whole seconds within its bounds, whatever is stored', () =>
  expect([1000, 2500, 6000, 90_000].map((intervalMs) => secondsOf({ intervalMs }))).toEqual([2, 3, 6, 60]));
