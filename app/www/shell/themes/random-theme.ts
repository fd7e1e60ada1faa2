/*
 * Draws random values for the variables of a theme. randomThemeVars picks one hue and one ground
 * and derives the base, brand and some desk colours from them, while status colours keep to hue
 * ranges of their own. Coloured grounds pass through pickContrastPair to get their text, and the
 * base text is found by baseContent. randomGroupVars cuts one group out of such a whole draw.
 */
import { pickContrastPair } from './contrast-pair';
import { ThemeVars, colorPairs } from './custom-theme';
import { OklchColor, contrastRatio, formatOklch } from './oklch-color';

/** What is drawn anew together. The plate under the logos changes only with a whole theme. */
export const THEME_VAR_GROUPS = {
  base: ['--color-base-100', '--color-base-200', '--color-base-300', '--color-base-content'],
  brand: colorPairs('primary', 'secondary', 'accent', 'neutral'),
  status: colorPairs('info', 'success', 'warning', 'error'),
  desk: colorPairs('desk-empty', 'desk-open', 'desk-bill', 'desk-locked', 'lock'),
  app: colorPairs('online'),
  radius: ['--radius-box', '--radius-field', '--radius-selector'],
  size: ['--size-field', '--size-selector', '--border'],
  effects: ['--depth', '--noise'],
} satisfies Record<string, readonly string[]>;

/**
 * `satisfies` checks the lists but keeps the literal keys, so this is a union of the group names
 * and not just string.
 */
export type ThemeVarGroup = keyof typeof THEME_VAR_GROUPS;

/** New values for one group of variables, or for all of them. */
export function randomGroupVars(dark: boolean, group?: ThemeVarGroup): ThemeVars {
  // Even a single group comes from a full draw. Its colours fit each other, as secondary and
  // accent hang on the same hue as primary, but not necessarily the groups that stay.
  const vars = randomThemeVars(dark);
  return group ? Object.fromEntries(THEME_VAR_GROUPS[group].map((name) => [name, vars[name]])) : vars;
}

/** A theme of colours that go together, with text that can be read on each. */
export function randomThemeVars(dark: boolean): ThemeVars {
  const hue = between(0, 360);
  const ground: OklchColor = {
    l: dark ? between(0.18, 0.3) : between(0.96, 1),
    c: between(0, 0.03),
    h: Math.random() < 0.5 ? hue : between(0, 360),
  };
  // Negative in both modes, so base-200 and base-300 get darker than base-100 even in a dark
  // theme. The darkest case is desk-locked, at 0.18 - 2.4 * 0.04 = 0.084, which is still above
  // zero.
  const step = dark ? -between(0.02, 0.04) : -between(0.015, 0.035);
  const base100 = formatOklch(ground);
  // Turns from the main hue for secondary and accent. With hue 300 and [120, 240] they land on 60
  // and 180, since the sums wrap at 360.
  const [second, third] = oneOf([
    [35, 70],
    [180, 30],
    [120, 240],
  ]);

  // A choice listed twice is drawn twice as often: "0.25rem" has two chances in four, and noise is
  // on in one draw of four.
  return {
    '--color-base-100': base100,
    '--color-base-200': formatOklch({ ...ground, l: ground.l + step }),
    '--color-base-300': formatOklch({ ...ground, l: ground.l + 2.2 * step, c: 1.2 * ground.c }),
    '--color-base-content': baseContent(dark, ground, base100),
    ...pair('primary', between(0.5, 0.75), between(0.1, 0.24), hue),
    ...pair('secondary', between(0.5, 0.78), between(0.08, 0.22), (hue + second) % 360),
    ...pair('accent', between(0.6, 0.85), between(0.08, 0.2), (hue + third) % 360),
    ...pair('neutral', dark ? between(0.3, 0.42) : between(0.18, 0.32), between(0, 0.04), ground.h),
    ...pair('info', between(0.62, 0.8), between(0.1, 0.17), between(205, 250)),
    ...pair('success', between(0.62, 0.8), between(0.12, 0.22), between(135, 165)),
    ...pair('warning', between(0.78, 0.88), between(0.14, 0.19), between(70, 95)),
    ...pair('error', between(0.55, 0.68), between(0.18, 0.24), between(15, 32)),
    ...pair('desk-empty', ground.l, ground.c, ground.h),
    ...pair('desk-open', between(0.72, 0.86), between(0.12, 0.19), between(30, 100)),
    ...pair('desk-bill', between(0.66, 0.82), between(0.12, 0.22), between(120, 190)),
    ...pair('desk-locked', ground.l + 2.4 * step, 1.4 * ground.c, ground.h),
    ...pair('lock', between(0.45, 0.6), between(0.12, 0.18), between(15, 45)),
    ...pair('online', between(0.42, 0.55), between(0.18, 0.28), between(255, 290)),
    '--color-logo-plate': 'oklch(100% 0 0)',
    '--radius-box': oneOf(['0rem', '0.25rem', '0.5rem', '1rem']),
    '--radius-field': oneOf(['0rem', '0.25rem', '0.5rem', '1rem', '2rem']),
    '--radius-selector': oneOf(['0rem', '0.25rem', '0.5rem', '1rem', '2rem']),
    '--size-field': oneOf(['0.21875rem', '0.25rem', '0.25rem', '0.28125rem']),
    '--size-selector': oneOf(['0.21875rem', '0.25rem', '0.25rem', '0.28125rem']),
    '--border': oneOf(['1px', '1px', '1.5px', '2px']),
    '--depth': oneOf(['0', '1']),
    '--noise': oneOf(['0', '0', '0', '1']),
  };
}

/**
 * Moves the text away from the ground until the contrast is 7, or for 20 steps at most. For greys
 * the start is mostly enough: 0.95 on 0.3 gives nearly 12.
 */
function baseContent(dark: boolean, ground: OklchColor, base100: string): string {
  let l = dark ? 0.95 : 0.25;
  // Reads `l` anew at each call, so the loop measures the very text that is returned, rounding
  // included.
  const text = () => formatOklch({ ...ground, l });
  for (let attempt = 0; attempt < 20 && contrastRatio(text(), base100) < 7; attempt++)
    l += dark ? 0.01 : -0.015;
  return text();
}

/**
 * The ground may come back with another lightness than asked for, so both values must be taken
 * from the result: a blue of 0.6 can return as 63%.
 */
function pair(name: string, l: number, c: number, h: number): ThemeVars {
  const { bg, content } = pickContrastPair({ l, c, h });
  return { [`--color-${name}`]: bg, [`--color-${name}-content`]: content };
}

const between = (from: number, to: number): number => from + Math.random() * (to - from);

/**
 * Math.random stays below 1, so the index never reaches the length; an empty list would give
 * undefined.
 */
const oneOf = <T>(choices: readonly T[]): T => choices[Math.floor(Math.random() * choices.length)];
