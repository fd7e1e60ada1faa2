import { readChoice } from './setting-values';

const styles = ['luks', 'canli', 'sade'] as const;
export type CustomerDisplayStyle = (typeof styles)[number];

export const DEFAULT_DISPLAY_FONTS = { fontHeading: 'cormorant', fontBody: 'poppins' } as const;

/** The looks of the customer display, each with its own accent, further ones to choose from, and its ground. */
export const CUSTOMER_DISPLAY_STYLES: readonly {
  key: CustomerDisplayStyle;
  accent: string;
  swatches: readonly string[];
  bg: string;
}[] = [
  {
    key: 'luks',
    accent: '#c9b38a',
    swatches: ['#c9b38a', '#b9c4cf', '#d98f7a', '#ffffff'],
    bg: '#0b0b0b',
  },
  {
    key: 'canli',
    accent: '#ff5a36',
    swatches: ['#ff5a36', '#2b59ff', '#00a37a', '#e9b200'],
    bg: '#fff6ea',
  },
  {
    key: 'sade',
    accent: '#2f6f5e',
    swatches: ['#2f6f5e', '#3b5bdb', '#c2410c', '#141414'],
    bg: '#f6f6f4',
  },
];

export function normalizeDisplayStyle(value: unknown): CustomerDisplayStyle {
  return readChoice(value, styles, 'luks');
}

export function displayStyleOf(key: unknown): (typeof CUSTOMER_DISPLAY_STYLES)[number] {
  return CUSTOMER_DISPLAY_STYLES.find((style) => style.key === key) ?? CUSTOMER_DISPLAY_STYLES[0]!;
}

export function isHexColor(value: unknown): value is string {
  return typeof value === 'string' && /^#([\da-f]{3}|[\da-f]{6})$/i.test(value.trim());
}

/** The accent, what is written on it, and the accent as a text on the look's ground: legible whatever was chosen. */
export function displayAccentVars(
  look: unknown,
  accent: unknown,
): Record<'--a' | '--a-ink' | '--a-text', string> {
  const style = displayStyleOf(look);
  const fill = isHexColor(accent) ? accent.trim() : style.accent;
  const plainText = luminance(style.bg) < 0.2 ? '#f1ede6' : '#141414';
  return {
    '--a': fill,
    '--a-ink': contrast('#ffffff', fill) >= 3 ? '#ffffff' : '#191714',
    '--a-text': contrast(fill, style.bg) >= 3 ? fill : plainText,
  };
}

/** Whether the accent hardly shows on the look's ground. */
export function isLowContrastAccent(look: unknown, accent: unknown): boolean {
  return isHexColor(accent) && contrast(accent.trim(), displayStyleOf(look).bg) < 1.6;
}

/** The contrast ratio of WCAG 2. */
function contrast(a: string, b: string): number {
  const [darker, lighter] = [luminance(a), luminance(b)].sort((x, y) => x - y) as [number, number];
  return (lighter + 0.05) / (darker + 0.05);
}

function luminance(hex: string): number {
  const digits = hex.length === 4 ? [...hex.slice(1)].map((digit) => digit + digit).join('') : hex.slice(1);
  const [red, green, blue] = [0, 2, 4].map((at) => {
    const channel = parseInt(digits.slice(at, at + 2), 16) / 255;
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
