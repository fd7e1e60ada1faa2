/*
 * Checks how stored themes are read and turned into style rules. A small valid theme is built
 * once, and each test spoils or replaces one part of it, so that a theme missing from the result
 * points to that part.
 */
import { expect, it } from 'vitest';
import { CUSTOM_THEME_VARS, customThemeCss, customThemeRule, parseCustomThemes } from './custom-theme';

const colors = CUSTOM_THEME_VARS.filter((name) => name.startsWith('--color-'));
/**
 * The four base colours and eight pairs make 20. The lock, online, logo and desk colours stay out,
 * so reading has to fill them in.
 */
const palette = colors.slice(0, 20);
/**
 * The position serves as lightness, so each palette colour is different and a fallback to the
 * wrong one shows: `--color-base-100` gets 0%, `--color-warning` 16%.
 */
const vars = {
  ...Object.fromEntries(palette.map((name, at) => [name, `oklch(${at}% 0 0)`])),
  ...Object.fromEntries(CUSTOM_THEME_VARS.slice(colors.length).map((name) => [name, '1'])),
};
const theme = (changes: object = {}) => ({ id: 'abcd', name: 'Bahçe', dark: false, vars, ...changes });
/**
 * Every variable goes through the same check, so this one can try colours as well as lengths.
 */
const withValue = (value: unknown) => theme({ vars: { ...vars, '--border': value } });

// The first valid theme keeps an id. A rejected one doesn't occupy it, which the last case shows.
it.each([
  ['no list', 'themes', []],
  ['elements that are no records', [null, 7, 'abcd', {}], []],
  ['ids that are no ids', ['abc', 'a'.repeat(17), 'Abcd', 'ab-cd'].map((id) => theme({ id })), []],
  ['the shortest and the longest id', [theme(), theme({ id: 'a1'.repeat(8) })], ['abcd', 'a1'.repeat(8)]],
  ['the second of two equal ids', [theme(), theme({ name: 'Teras' })], ['abcd']],
  ['a broken theme before a good one of the same id', [withValue('red'), theme()], ['abcd']],
])('reads stored themes: %s', (_, stored, ids) =>
  expect(parseCustomThemes(stored).map(({ id }) => id)).toEqual(ids),
);

it.each(['OKLCH(40% 0.1 205)', 'oklch(.4 0.1 205)', '#FFF', ' #11223344 ', '0', '1.5px', '0.25REM'])(
  'accepts the value "%s"',
  (value) => expect(parseCustomThemes([withValue(value)])[0]?.vars['--border']).toBe(value.trim()),
);

// Each inner list is one test. The empty string and null fail too, as `--border` has neither a
// default nor a fallback.
it.each([
  ['red', 'rgb(1 2 3)', 'oklch(40% 0.1 205 / 50%)', '1em', '-1px', '', null],
  ['1px}body{display:none', '1px;color:red', 'url(//x.test)', '#fff/**/', 'var(--x)', '1px\n;'],
])('leaves out a theme with anything else in it', (...values) =>
  expect(parseCustomThemes(values.map(withValue))).toEqual([]),
);

it('fills in what older themes lack', () => {
  // A blank name gives way to the id, and only the boolean true makes a theme dark, not the text
  // "true".
  const [read] = parseCustomThemes([theme({ name: ' ', dark: 'true' })]);
  expect(read).toMatchObject({
    name: 'abcd',
    dark: false,
    vars: {
      '--color-logo-plate': 'oklch(100% 0 0)',
      '--color-desk-open': vars['--color-warning'],
      '--color-desk-locked-content': vars['--color-base-content'],
    },
  });
  expect(parseCustomThemes([theme({ name: 'a'.repeat(41) })])[0].name).toHaveLength(40);
  expect(customThemeCss(read)).toMatch(/^color-scheme:light;--color-base-100:oklch\(0% 0 0\);.*--noise:1;$/);
});

it('leaves a colour as it is on a ground that it cannot read', () => {
  // The hex ground is a valid theme value, but `readableOn` adjusts a colour only where it can
  // parse the ground as OKLCH.
  const white = { ...vars, '--color-base-100': '#FFF', '--color-primary': 'oklch(50% 0.1 205)' };
  expect(customThemeRule('ct-abcd', theme({ vars: white }))).toContain(
    '--color-primary-text:oklch(50% 0.1 205);',
  );
});
