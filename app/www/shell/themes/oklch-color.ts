/** A colour as the themes write it: `l` from 0 to 1, chroma `c` from 0 up, hue `h` in degrees. */
export interface OklchColor {
  l: number;
  c: number;
  h: number;
}

export type ColorFormat = 'oklch' | 'hex' | 'rgb' | 'hsl';

type Triple = [number, number, number];

const OKLCH = /^oklch\(\s*(\d*\.?\d+)(%?)\s+(\d*\.?\d+)\s+(\d*\.?\d+)\s*\)$/i;
const HEX = /^#[\da-f]{6}$/i;

/** Reads "oklch(40% 0.065 205)", the lightness also as a fraction, and "#095258"; null for anything else. */
export function parseOklch(text: string): OklchColor | null {
  const trimmed = text.trim();
  if (HEX.test(trimmed)) return hexToOklch(trimmed);
  const parts = OKLCH.exec(trimmed);
  if (!parts) return null;
  const [, l, percent, c, h] = parts;
  return { l: Number(l) / (percent ? 100 : 1), c: Number(c), h: Number(h) };
}

export function formatOklch({ l, c, h }: OklchColor): string {
  return `oklch(${short(l * 100, 2)}% ${short(c, 4)} ${shortHue(c, h)})`;
}

/** The colour in another notation; a text that cannot be read stays as it is. */
export function formatColorAs(text: string, format: ColorFormat): string {
  const color = parseOklch(text);
  if (!color) return text;
  switch (format) {
    case 'oklch':
      return `oklch(${short(color.l, 4)} ${short(color.c, 4)} ${shortHue(color.c, color.h)})`;
    case 'hex':
      return oklchToHex(text);
    case 'rgb':
      return `rgb(${oklchToRgb(text).join(' ')})`;
    case 'hsl': {
      const [hue, saturation, lightness] = rgbToHsl(oklchToRgb(text)).map((part) => short(part, 1));
      return `hsl(${hue} ${saturation}% ${lightness}%)`;
    }
  }
}

/** The WCAG contrast of two colours as a screen shows them: 1 for none, 21 for black on white. */
export function contrastRatio(one: string, other: string): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

/** How different two colours look; infinity when one cannot be read. */
export function colorDistance(one: string, other: string): number {
  const [a, b] = [parseOklch(one), parseOklch(other)];
  return a && b ? labDistance(toLab(a), toLab(b)) : Infinity;
}

export function toLab({ l, c, h }: OklchColor): Triple {
  const angle = (h * Math.PI) / 180;
  return [l, c * Math.cos(angle), c * Math.sin(angle)];
}

export const labDistance = (one: Triple, other: Triple): number =>
  Math.hypot(one[0] - other[0], one[1] - other[1], one[2] - other[2]);

/** What a screen cannot show is clipped channel by channel; what cannot be read is black. */
export function oklchToHex(text: string): string {
  const color = parseOklch(text);
  if (!color) return '#000000';
  const channels = toLinearRgb(toLab(color)).map((value) => Math.round(clip(encode(value)) * 255));
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

/** A screen can show the colour as it is, without clipping. */
export const isOnScreen = (color: OklchColor): boolean =>
  toLinearRgb(toLab(color)).every((value) => value > -0.0005 && value < 1.0005);

export function hexToOklch(hex: string): OklchColor {
  const [l, a, b] = fromLinearRgb(channelsOf(hex).map(decode) as Triple);
  const degrees = (Math.atan2(b, a) * 180) / Math.PI;
  return { l, c: Math.hypot(a, b), h: degrees < 0 ? degrees + 360 : degrees };
}

export const oklchToRgb = (text: string): Triple => channelsOf(oklchToHex(text));

/** Hue in degrees, saturation and lightness in percent. */
export function rgbToHsl(rgb: Triple): Triple {
  const [r, g, b] = rgb.map((channel) => channel / 255);
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const lightness = (max + min) / 2;
  const range = max - min;
  if (range === 0) return [0, 0, lightness * 100];
  const saturation = range / (lightness > 0.5 ? 2 - max - min : max + min);
  const sector =
    max === r ? (g - b) / range + (g < b ? 6 : 0) : max === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return [sector * 60, saturation * 100, lightness * 100];
}

/** The number with at most so many decimals, and no zeros at the end. */
const short = (value: number, decimals: number): string => String(Number(value.toFixed(decimals)));

/** A grey has no hue worth writing. */
const shortHue = (c: number, h: number): string => (c < 0.0005 ? '0' : short(h, 2));

const clip = (value: number): number => Math.min(1, Math.max(0, value));

const channelsOf = (hex: string): Triple =>
  [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16)) as Triple;

function luminance(text: string): number {
  const [r, g, b] = oklchToRgb(text).map(decode);
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

const encode = (linear: number): number =>
  linear <= 0.0031308 ? 12.92 * linear : 1.055 * linear ** (1 / 2.4) - 0.055;

function decode(channel: number): number {
  const part = channel / 255;
  return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
}

function toLinearRgb([l, a, b]: Triple): Triple {
  const long = (l + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const medium = (l - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const small = (l - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    4.0767416621 * long - 3.3077115913 * medium + 0.2309699292 * small,
    -1.2684380046 * long + 2.6097574011 * medium - 0.3413193965 * small,
    -0.0041960863 * long - 0.7034186147 * medium + 1.707614701 * small,
  ];
}

function fromLinearRgb([r, g, b]: Triple): Triple {
  const long = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const medium = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const small = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return [
    0.2104542553 * long + 0.793617785 * medium - 0.0040720468 * small,
    1.9779984951 * long - 2.428592205 * medium + 0.4505937099 * small,
    0.0259040371 * long + 0.7827717662 * medium - 0.808675766 * small,
  ];
}
