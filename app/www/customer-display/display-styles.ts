import { CustomerDisplayStyle, isHexColor } from '../core/settings/customer-display-style';
import { contrastRatio } from '../shell/themes/oklch-color';

export interface DisplayStyle {
  key: CustomerDisplayStyle;
  /** The colour that stands out while the business chooses none. */
  accent: string;
  /** What the settings offer in its place. */
  swatches: readonly string[];
  bg: string;
}

/** The looks of the customer display. */
export const CUSTOMER_DISPLAY_STYLES: readonly DisplayStyle[] = [
  { key: 'luks', accent: '#c9b38a', swatches: ['#c9b38a', '#b9c4cf', '#d98f7a', '#ffffff'], bg: '#0b0b0b' },
  { key: 'canli', accent: '#ff5a36', swatches: ['#ff5a36', '#2b59ff', '#00a37a', '#e9b200'], bg: '#fff6ea' },
  { key: 'sade', accent: '#2f6f5e', swatches: ['#2f6f5e', '#3b5bdb', '#c2410c', '#141414'], bg: '#f6f6f4' },
];

export const displayStyleOf = (key: string): DisplayStyle =>
  CUSTOMER_DISPLAY_STYLES.find((style) => style.key === key) ?? CUSTOMER_DISPLAY_STYLES[0];

/** The accent as a surface, what can be read on it, and its nearest relative that can be read on the look's ground. */
export function displayAccentVars(
  look: string,
  accent: string,
): Record<'--a' | '--a-ink' | '--a-text', string> {
  const style = displayStyleOf(look);
  const a = isHexColor(accent) ? accent.trim() : style.accent;
  const onDark = contrast('#ffffff', style.bg) > 4.2;
  return {
    '--a': a,
    '--a-ink': contrast('#ffffff', a) >= 3 ? '#ffffff' : '#191714',
    '--a-text': contrast(a, style.bg) >= 3 ? a : onDark ? '#f1ede6' : '#141414',
  };
}

/** Hardly to be seen on the look's ground. */
export const isLowContrastAccent = (look: string, accent: string): boolean =>
  isHexColor(accent) && contrast(accent, displayStyleOf(look).bg) < 1.6;

const contrast = (one: string, other: string): number => contrastRatio(sixDigits(one), sixDigits(other));

/** "#abc" is short for "#aabbcc". */
function sixDigits(hex: string): string {
  const digits = hex.trim();
  return digits.length > 4 ? digits : digits.replace(/[\da-f]/gi, '$&$&');
}
