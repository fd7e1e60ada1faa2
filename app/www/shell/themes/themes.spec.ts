/*
 * Reads themes.css as text and checks its colours without a browser. `rule` collects the variables
 * of one selector, `compute` resolves them to OKLCH colours, and contrast is measured from those.
 * Each contrast check gathers what falls short and expects an empty list, so a failure names the
 * culprits.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { CUSTOM_THEME_VARS, ThemeVars, parseCustomThemes } from './custom-theme';
import { OklchColor, contrastRatio, formatOklch, parseOklch, toLab } from './oklch-color';

const css = readFileSync('app/www/shell/themes/themes.css', 'utf8').replace(/\/\*.*?\*\//gs, '');

/** The variables of the last rule for this selector. */
function rule(selector: string): ThemeVars {
  // The cut ends at the next opening brace, so what a nested block declares is left out and has to
  // be read by that block's own selector. A selector that isn't in the file leaves no body, and
  // the next line throws.
  const body = css.slice(css.lastIndexOf(`${selector} {`)).split('{')[1];
  const declarations = body.matchAll(/(--[\w-]+):([^;]+);/g);
  return Object.fromEntries([...declarations].map(([, name, value]) => [name, value.trim()]));
}

const grounds = ['base-100', 'base-200', 'base-300'];

/**
 * `slice(8)` drops '--color-' and `slice(8, -8)` drops '-content' as well:
 * '--color-primary-content' gives ['primary-content', 'primary'].
 */
const texts: [text: string, ...grounds: string[]][] = [
  ['base-content', ...grounds, 'primary-tint', 'error-tint'],
  ['muted', ...grounds, 'primary-tint'],
  ['primary-text', 'base-100', 'base-200', 'primary-tint'],
  ['error-text', 'base-100', 'base-200', 'error-tint'],
  ...CUSTOM_THEME_VARS.filter((name) => name.endsWith('-content') && !name.includes('base')).map(
    (name): [string, string] => [name.slice(8), name.slice(8, -8)],
  ),
];

describe.each(['solva', 'mv', 'dark', 'lofi', 'black'])('the theme "%s"', (theme) => {
  const vars = rule(`[data-theme='${theme}']`);

  it('can be copied in the theme studio', () =>
    expect(parseCustomThemes([{ id: 'copy', vars }])[0]?.vars).toEqual(vars));

  it('keeps every text readable', () => {
    // Older engines take the tints of the plain rule, newer ones those of the @supports rule in it.
    for (const tones of [
      rule(':where(:root, [data-theme])'),
      rule('@supports (color: oklch(from red l c h))'),
    ]) {
      const all = { ...rule(':where(:root, [data-theme])'), ...tones, ...vars };
      const color = (name: string) => formatOklch(compute(`var(--color-${name})`, all));
      const faint = texts.flatMap(([text, ...grounds]) =>
        grounds
          .map((ground) => ({ text, ground, ratio: contrastRatio(color(text), color(ground)) }))
          .filter(({ ratio }) => ratio < 4.5),
      );
      expect(faint).toEqual([]);
    }
  });

  it('shows the marks of toasts on their dark cards', () => {
    const mark = (type: string) =>
      `color-mix(in oklab, var(--color-${type}) 60%, var(--color-neutral-content))`;
    // Only the theme's own variables go in here, so a tone that it leaves to the general rule
    // makes `compute` throw.
    const faint = ['success', 'error', 'warning', 'info', 'accent'].filter(
      (type) => contrastRatio(formatOklch(compute(mark(type), vars)), vars['--color-neutral']) < 3,
    );
    expect(faint).toEqual([]);
  });
});

it.each(['kontrast-koyu', 'kontrast-acik', 'kontrast-sari'])('"%s" can be read from afar', (theme) => {
  const vars = { ...rule(':where(:root, [data-theme])'), ...rule(`[data-theme='${theme}']`) };
  const ratio = (text: string, ground: string) =>
    contrastRatio(
      formatOklch(compute(`var(--color-${text})`, vars)),
      formatOklch(compute(`var(--color-${ground})`, vars)),
    );
  const pairs = [
    ...grounds.map((ground) => ['base-content', ground]),
    ...['primary', 'success', 'warning'].map((ground) => [`${ground}-content`, ground]),
    ['success', 'base-200'],
  ];
  expect(pairs.filter(([text, ground]) => ratio(text, ground) < 7)).toEqual([]);
});

/** Works out the few forms of colour that themes.css uses, as a browser would. */
function compute(value: string, vars: ThemeVars): OklchColor {
  const text = value.replace(/\s+/g, ' ').replace(/\( | \)/g, (edge) => edge.trim());
  const plain = parseOklch(text);
  if (plain) return plain;
  const variable = /^var\(([\w-]+)\)$/.exec(text);
  if (variable) return compute(vars[variable[1]], vars);
  // Keeps the hue, limits the chroma and replaces the lightness: with 45%, 1.2 and 0.2, a chroma
  // of 0.1 becomes min(0.12, 0.2) = 0.12, and l is 0.45.
  const vivid = /^oklch\(from (var\(.+?\)) ([\d.]+)% min\(c \* ([\d.]+), ([\d.]+)\) h\)$/.exec(text);
  if (vivid) {
    const { c, h } = compute(vivid[1], vars);
    return { l: Number(vivid[2]) / 100, c: Math.min(c * Number(vivid[3]), Number(vivid[4])), h };
  }
  const mix = /^color-mix\(in oklab, (.+?\)) ([\d.]+)%, (.+)\)$/.exec(text);
  if (!mix) throw new Error(`Unknown form of colour: ${text}`);
  const share = Number(mix[2]) / 100;
  const other = toLab(compute(mix[3], vars));
  // Mixes along the Lab axes, since hue is an angle and can't be averaged like a length. A
  // lightness of 0.8 at 60% with one of 0.3 gives 0.48 + 0.12 = 0.6.
  const [l, a, b] = toLab(compute(mix[1], vars)).map((part, at) => part * share + other[at] * (1 - share));
  // atan2 gives -180 to 180 degrees; adding 360 before the remainder turns -90 into 270.
  return { l, c: Math.hypot(a, b), h: ((Math.atan2(b, a) * 180) / Math.PI + 360) % 360 };
}
