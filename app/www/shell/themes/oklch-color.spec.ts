/*
 * Checks reading, writing, converting and comparing colours against fixed values. Tables feed
 * parseOklch, formatOklch, formatColorAs and pickContrastPair, and two plain tests cover the
 * measures and parseCssColor. One test takes the canvas context away, so the mocks are restored
 * after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { pickContrastPair } from './contrast-pair';
import { parseCssColor } from './css-color';
import { colorDistance, contrastRatio, formatColorAs, formatOklch, parseOklch } from './oklch-color';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['capitals', 'OKLCH(40% 0.065 205)', { l: 0.4, c: 0.065, h: 205 }],
  ['a lightness without %', 'oklch( .4 0.065 205 )', { l: 0.4, c: 0.065, h: 205 }],
  ['an alpha part', 'oklch(40% 0.065 205 / 50%)', null],
  ['a unit', 'oklch(40% 0.065 205deg)', null],
  ['a negative number', 'oklch(40% -0.065 205)', null],
  ['no number', 'oklch(4.0.0% 0.065 205)', null],
  ['a short hex colour', '#fff', null],
])('reads %s', (_, text, color) => expect(parseOklch(text)).toEqual(color));

// Below a chroma of 0.0005 the hue is written as 0, though the chroma itself still shows. Rounding
// comes last, so 359.996 becomes 360 and does not wrap to 0.
it.each([
  [{ l: 0.5, c: 0, h: 123 }, 'oklch(50% 0 0)'],
  [{ l: 0.5, c: 0.0004, h: 123.456 }, 'oklch(50% 0.0004 0)'],
  [{ l: 0.123456, c: 0.123456, h: 359.996 }, 'oklch(12.35% 0.1235 360)'],
])('writes %j', (color, text) => expect(formatOklch(color)).toBe(text));

// Only the oklch notation keeps a chroma of 0.37; the other three go through the clipped
// "#ff0200". "red" comes back as it is, because parseOklch reads no colour names.
it.each([
  ['#FF0000', 'oklch(0.628 0.2577 29.23)', '#ff0000', 'rgb(255 0 0)', 'hsl(0 100% 50%)'],
  ['oklch(50% 0 0)', 'oklch(0.5 0 0)', '#636363', 'rgb(99 99 99)', 'hsl(0 0% 38.8%)'],
  ['oklch(90% 0.37 30)', 'oklch(0.9 0.37 30)', '#ff0200', 'rgb(255 2 0)', 'hsl(0.5 100% 50%)'],
  ['#3366cc', 'oklch(0.5325 0.1679 262.29)', '#3366cc', 'rgb(51 102 204)', 'hsl(220 60% 50%)'],
  ['red', 'red', 'red', 'red', 'red'],
])('shows %s in every notation', (text, ...shown) =>
  expect((['oklch', 'hex', 'rgb', 'hsl'] as const).map((format) => formatColorAs(text, format))).toEqual(
    shown,
  ),
);

it('measures contrast and distance', () => {
  // A text that cannot be read counts as black, hence the full 21 against white.
  expect(contrastRatio('#ffffff', 'unreadable')).toBeCloseTo(21);
  expect(contrastRatio('#777777', '#ffffff')).toBeCloseTo(4.48, 2);
  expect(colorDistance('oklch(50% 0 0)', 'oklch(52% 0 0)')).toBeCloseTo(0.02);
  expect(colorDistance('oklch(50% 0 0)', 'grey')).toBe(Infinity);
});

it('reads a typed short hex colour, and nothing from nonsense', () => {
  // Without a 2d context toHexColor returns null, so "#F00" has to be read without painting.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  expect(formatOklch(parseCssColor(' #F00 ')!)).toBe('oklch(62.8% 0.2577 29.23)');
  expect([parseCssColor(''), parseCssColor('no colour')]).toEqual([null, null]);
});

// The text takes the hue of its ground and, for the blue, 0.35 of its chroma: 0.15 becomes 0.0525.
it.each([
  ['a mid grey stays', { l: 0.5, c: 0, h: 0 }, 'oklch(50% 0 0)', 'oklch(98.5% 0 0)'],
  ['a blue gets lighter', { l: 0.6, c: 0.15, h: 250 }, 'oklch(63% 0.15 250)', 'oklch(22% 0.0525 250)'],
])('finds a ground with readable text: %s', (_, color, bg, content) =>
  expect(pickContrastPair(color)).toEqual({ bg, content }),
);
