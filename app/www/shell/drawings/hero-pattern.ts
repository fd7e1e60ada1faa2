/*
 * Chooses the icons of a hero band and gives each a place, a tilt and a rhythm. `placeHeroIcons`
 * takes a set by page kind or sector and deals it out over the fixed positions of the layout; the
 * confetti and ribbons are plain data for the loyalty band.
 */
import { HeroIconName } from './hero-icons';

/**
 * Sectors and page kinds share this table. `Partial` makes a lookup possibly undefined, which
 * forces the fallback below.
 */
export const HERO_ICON_SETS: Partial<Record<string, readonly HeroIconName[]>> = {
  restaurant: ['pot', 'pan', 'cup', 'pizza', 'cloche', 'whisk'],
  beauty_salon: ['scissors', 'comb', 'mirror', 'polish', 'lipstick', 'perfume'],
  cosmetics_store: ['lipstick', 'perfume', 'polish', 'mirror', 'comb', 'bag'],
  retail: ['bag', 'tag', 'boxc', 'cart', 'hanger', 'receipt'],
  payment: ['coin', 'card', 'note', 'receipt', 'coin', 'card'],
  printing: ['printer', 'receipt', 'sticky', 'chef', 'tag', 'receipt'],
  'order-screen': ['tv', 'cloche', 'chef', 'bag', 'clock', 'hash', 'cloche', 'tv'],
  integrations: ['courier', 'bag', 'terminal', 'plug', 'receipt', 'cloche', 'bag', 'courier'],
  loyalty: ['bow', 'star', 'bow', 'star'],
};

/** The kinds of pages with icons of their own; every other page shows what the business sells. */
const OWN_ICONS = ['payment', 'printing', 'order-screen', 'integrations', 'loyalty'];

type Position = readonly [left: number, top: number, size: number, turn: number, delay: number];

export const HERO_ROW_POSITIONS: readonly Position[] = [
  [30, 62, 40, -14, 0],
  [40, 10, 44, 8, 2.1],
  [52, 58, 46, -10, 0.6],
  [62, 14, 50, 16, 1.6],
  [72, 66, 46, -6, 2.6],
  [80, 26, 40, 12, 0.9],
  [90, 70, 44, 6, 3.1],
  [94, 10, 42, -18, 3.6],
];

export const HERO_COLUMN_POSITIONS: readonly Position[] = [
  [10, 50, 40, -12, 0],
  [58, 46, 44, 10, 1.4],
  [32, 60, 46, -6, 2.4],
  [76, 58, 40, 14, 0.7],
  [8, 74, 44, 8, 3],
  [48, 72, 50, -14, 1.9],
  [78, 80, 42, 6, 2.7],
  [26, 88, 40, 16, 0.4],
];

export interface HeroItem {
  icon: HeroIconName;
  left: number;
  top: number;
  size: number;
  turn: number;
  /** Seconds until it starts to float, and for one way of it. */
  delay: number;
  duration: number;
}

export function placeHeroIcons(kind: string, layout: string, sector: string): HeroItem[] {
  // "business" is not among the own icons, so the sector decides: "retail" gives its bag and tag,
  // while "bakery" has no set and gets the restaurant's.
  const icons = HERO_ICON_SETS[OWN_ICONS.includes(kind) ? kind : sector] ?? HERO_ICON_SETS['restaurant']!;
  const positions = layout === 'column' ? HERO_COLUMN_POSITIONS : HERO_ROW_POSITIONS;
  // Shorter sets start over: with six icons, positions 6 and 7 show icons 0 and 1 again. Durations
  // cycle through 9, 10.5, 12 and 13.5 seconds. An undefined end makes `slice` keep all the
  // positions.
  return positions.slice(0, kind === 'loyalty' ? 5 : undefined).map(([left, top, size, turn, delay], k) => ({
    icon: icons[k % icons.length],
    left,
    top,
    size,
    turn,
    delay,
    duration: 9 + (k % 4) * 1.5,
  }));
}

/**
 * Left and top in percent of the band, turn in degrees, delay in seconds.
 */
export const confetti: readonly (readonly [left: number, top: number, turn: number, delay: number])[] = [
  [46, 22, 45, 0.5],
  [58, 80, 10, 1.6],
  [70, 30, -20, 2.2],
  [82, 62, 35, 0.8],
  [92, 20, 15, 2.8],
  [64, 50, 30, 1.2],
];

/** In a frame of 300 × 140 that is stretched over the band. */
export const ribbons: readonly string[] = [
  'M60 26c24-22 44-16 62 2s38 22 60 0 42-20 62 0 40 18 64-4',
  'M76 104c22-18 42-16 62 0s40 16 60-2 40-16 58 0 28 14 44 4',
  'M136 142c34-6 44-44 78-50s52-26 92-74',
];
