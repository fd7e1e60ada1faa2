import { readChoice } from './setting-values';

const styles = ['luks', 'canli', 'sade'] as const;
export type CustomerDisplayStyle = (typeof styles)[number];

export const DEFAULT_DISPLAY_FONTS = { fontHeading: 'cormorant', fontBody: 'poppins' } as const;

export function normalizeDisplayStyle(value: unknown): CustomerDisplayStyle {
  return readChoice(value, styles, 'luks');
}

export function isHexColor(value: unknown): value is string {
  return typeof value === 'string' && /^#([\da-f]{3}|[\da-f]{6})$/i.test(value.trim());
}
