/*
 * Draws 300 whole themes from a repeatable row of numbers and holds each to the rules that a
 * stored theme must meet: the full set of variables, values that survive parsing unchanged, and
 * readable text. A last test draws a single group.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { CUSTOM_THEME_VARS, customThemeRule, parseCustomThemes } from './custom-theme';
import { contrastRatio } from './oklch-color';
import { THEME_VAR_GROUPS, randomGroupVars, randomThemeVars } from './random-theme';

afterEach(() => vi.restoreAllMocks());

it('draws whole themes that are valid and can be read', () => {
  const random = seeded(7);
  vi.spyOn(Math, 'random').mockImplementation(random);
  for (let n = 0; n < 300; n++) {
    const vars = randomThemeVars(n % 2 === 0);
    expect(Object.keys(vars).sort()).toEqual([...CUSTOM_THEME_VARS].sort());
    // A refused theme leaves no first entry, so `?.` gives undefined and the comparison fails.
    expect(parseCustomThemes([{ id: 'drawn', vars }])[0]?.vars).toEqual(vars);
    for (const name of CUSTOM_THEME_VARS.filter((name) => vars[`${name}-content`]))
      expect(contrastRatio(vars[name], vars[`${name}-content`]), name).toBeGreaterThanOrEqual(4.5);
    const [, primaryText] = /--color-primary-text:([^;]+)/.exec(customThemeRule('x', { dark: false, vars }))!;
    expect(contrastRatio(vars['--color-base-200'], primaryText)).toBeGreaterThanOrEqual(4.5);
  }
});

it('draws one group alone', () =>
  expect(Object.keys(randomGroupVars(true, 'brand'))).toEqual(THEME_VAR_GROUPS.brand));

/** The same numbers in every run. */
function seeded(seed: number): () => number {
  // The product stays far below 2 ** 53, so the remainder is exact; a seed of 0 would stay 0 for
  // ever.
  return () => (seed = (seed * 16807) % 2147483647) / 2147483647;
}
