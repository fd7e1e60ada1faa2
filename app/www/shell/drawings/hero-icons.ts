/*
 * Collects the icons that float behind the hero bands, as SVG path texts in the shape of
 * `LineIcon`. Some are written out, others are joined from `circle`, `box` and `dot`, whose texts
 * start with an absolute move and so can follow any other piece. Several entries are the very
 * objects of `lineIcons` (the courier is its scooter), so a change there shows here too. The tag
 * and the sticky note borrow only the lines: the tag's hole becomes a drawn circle instead of a
 * dot.
 */
import { LineIcon, lineIcons } from './line-icons';
import { box, circle, dot } from './outlines';

/** Larger and finer than the line icons, on the same grid of 24 × 24. */
export const HERO_ICONS = {
  pot: {
    lines: 'M3 10h18M5 10v7a3 3 0 0 0 3 3h8a3 3 0 0 0 3-3v-7M5 14H2.5M19 14h2.5M6 10a6 4 0 0 1 12 0M12 6V4',
  },
  pan: {
    lines: circle(9, 12, 7) + 'M16 10.5h5.5a1.5 1.5 0 0 1 0 3H16M5.5 13c1.2-2.5 2.5-2.5 3.5-1s2.3 1.5 3.5-1',
  },
  cloche: { lines: 'M2.5 19h19M5 16a7 7 0 0 1 14 0zM8 14.5a4.5 4.5 0 0 1 2-2.5' + circle(12, 7.5, 1.5) },
  cup: {
    lines:
      'M5 10h11v6a4 4 0 0 1-4 4H9a4 4 0 0 1-4-4zM16 11h1.5a2.5 2.5 0 0 1 0 5H16' +
      'M8.5 7c-1.2-1.5 1.2-2.5 0-4M12.5 7c-1.2-1.5 1.2-2.5 0-4',
  },
  pizza: {
    lines:
      'M3 6.5a19 19 0 0 1 18 0l-1.3 2.5a16 16 0 0 0-15.4 0zM4.3 9L12 21.5 19.7 9' +
      circle(9.5, 11, 1.4) +
      circle(13, 15, 1.4),
  },
  whisk: {
    lines:
      'M12 15C4 11 6 2.5 12 2.5S20 11 12 15zM12 15c-3-4-3-9 0-12.5 3 3.5 3 8.5 0 12.5z' +
      box(10.75, 15, 2.5, 7),
  },
  lipstick: { lines: box(7, 14, 10, 7) + 'M8.5 14v-4h7v4M9.5 10V5.5l5-3V10' },
  perfume: { lines: box(5, 10, 14, 11, 2) + 'M9.5 10V7h5v3M12 7V4M9.5 4H12M9 15.5h6' },
  polish: { lines: box(9.5, 3, 5, 9) + box(6.5, 12, 11, 9, 3) + 'M9.5 17h5' },
  comb: { lines: box(2.5, 6, 19, 4, 1.5) + 'M4.5 10v8M8.25 10v8M12 10v8M15.75 10v8M19.5 10v8' },
  mirror: { lines: circle(12, 9, 6.5) + 'M12 15.5V21M9 21h6M8.5 9A3.5 3.5 0 0 1 12 5.5' },
  scissors: { lines: circle(6.5, 18.5, 2.5) + circle(17.5, 18.5, 2.5) + 'M8 16.5L16.5 3M16 16.5L7.5 3' },
  bag: lineIcons.bag,
  tag: { lines: lineIcons.tag.lines + circle(8.5, 8.5, 1.2) },
  boxc: { lines: 'M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9M8 5.25l8 4.5v3' },
  cart: { lines: 'M2 4h3l2.5 11h10.5L20.5 7H5.7' + circle(9, 19, 1.5) + circle(16.5, 19, 1.5) },
  hanger: {
    lines:
      'M9.5 6.5a2.5 2.5 0 1 1 3.5 2.3 1.6 1.6 0 0 0-1 1.5V11l8.8 5.3a1.5 1.5 0 0 1-.8 2.7H4a1.5 1.5 0 0 1-.8-2.7L12 11',
  },
  coin: { lines: circle(12, 12, 9) + circle(12, 12, 5.5) },
  card: { lines: box(2.5, 5, 19, 14, 2) + 'M2.5 9.5h19M6 15h4' },
  note: { lines: box(2, 6, 20, 12, 2) + circle(12, 12, 3) + 'M5.5 10.5v3M18.5 10.5v3' },
  receipt: lineIcons.receipt,
  printer: lineIcons.printer,
  sticky: { lines: lineIcons.note.lines },
  tv: { lines: box(2.5, 4, 19, 13, 2) + 'M12 17v3M8 20h8M6 8.5h6M6 12h4' + box(14.5, 8, 4, 4.5, 0.5) },
  clock: { lines: circle(12, 12, 9) + 'M12 6.5V12l3.5 2' },
  hash: { lines: 'M9.5 4l-2 16M16.5 4l-2 16M4.5 9h16M3.5 15h16' },
  chef: lineIcons.chef,
  courier: lineIcons.scooter,
  terminal: {
    lines: box(6, 2, 12, 20, 2.5) + box(8.5, 5, 7, 5),
    dots: { at: [14, 18].map((y) => dot(9, y) + dot(12, y) + dot(15, y)).join(''), size: 2 },
  },
  plug: { lines: 'M9 3v5M15 3v5M6 8h12v3a6 6 0 0 1-12 0zM12 17v1.5a2.5 2.5 0 0 0 2.5 2.5H19' },
  bow: {
    lines:
      box(10, 8.5, 4, 4, 1) +
      'M10 10C6.5 6 3 5 3 8v5c0 3 3.5 2 7-2M14 10c3.5-4 7-5 7-2v5c0 3-3.5 2-7-2M10.5 12.5L7 20M13.5 12.5L17 20',
  },
  star: { lines: 'M12 3.1L14.5 9.1 21 9.7 16.1 13.9 17.6 20.3 12 16.9 6.4 20.3 7.9 13.9 3 9.7 9.5 9.1z' },
} satisfies Record<string, LineIcon>;

/**
 * The exact names, not just `string`, because the table is checked with `satisfies` and keeps its
 * own keys. The icon sets of the hero pattern are typed with it, so renaming or removing an icon
 * here stops them from compiling until they are changed too.
 */
export type HeroIconName = keyof typeof HERO_ICONS;
