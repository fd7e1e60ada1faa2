/** What the editor offers, in this order. */
export const FLOOR_COLORS = [
  'red',
  'orange',
  'yellow',
  'green',
  'teal',
  'blue',
  'indigo',
  'purple',
  'pink',
  'brown',
  'gray',
] as const;

/** Colours of the theme: older plans keep them, nobody chooses them any more. */
export const FLOOR_THEME_COLORS = ['primary', 'secondary', 'accent', 'neutral', 'info'] as const;

export const ALL_FLOOR_COLORS = [...FLOOR_COLORS, ...FLOOR_THEME_COLORS] as const;
export type FloorColor = (typeof ALL_FLOOR_COLORS)[number];

/** Of an area without a colour of its own. */
export const DEFAULT_FLOOR_COLOR = 'blue' satisfies FloorColor;

const displayed: Readonly<Record<(typeof FLOOR_COLORS)[number], string>> = {
  red: 'oklch(62% 0.21 27)',
  orange: 'oklch(70% 0.17 50)',
  yellow: 'oklch(80% 0.16 92)',
  green: 'oklch(65% 0.17 148)',
  teal: 'oklch(68% 0.12 190)',
  blue: 'oklch(60% 0.18 255)',
  indigo: 'oklch(52% 0.19 278)',
  purple: 'oklch(58% 0.2 308)',
  pink: 'oklch(68% 0.19 350)',
  brown: 'oklch(52% 0.08 55)',
  gray: 'oklch(62% 0.02 260)',
};

/** As a style sheet names it. */
export const floorColorVar = (color: FloorColor): string =>
  color in displayed ? displayed[color as keyof typeof displayed] : `var(--color-${color})`;
