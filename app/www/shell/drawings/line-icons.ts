/*
 * Supplies the app's small icons as SVG path texts, looked up by name in `lineIcons`. The
 * constants at the top are outlines that serve twice, as a body to fill and as part of the lines,
 * or that several icons share; they must stay above the table, which reads them while the module
 * loads. `LineIconComponent` paints an entry's body, tint, lines and dots in that order, so
 * strokes lie over fills. The hero icons borrow some entries too, so a change here can show in
 * both places.
 */
import { box, circle, dot } from './outlines';

/**
 * Only the lines are required; the component skips each other part that is absent. All coordinates
 * are absolute places on the 24 × 24 grid, so parts of one icon line up without any transform.
 */
export interface LineIcon {
  /**
   * May be empty, as in `more`, which consists of dots alone. Pieces can be joined freely while
   * each starts with an absolute `M`, as those of `circle`, `box` and `dot` do. The second text of
   * `tag` starts with `L` instead: it continues the first one's path and must directly follow it.
   */
  lines: string;
  /** Shapes that a host may fill to emphasise the icon; their outlines are among the lines too. */
  body?: string;
  /** A part tinted in the icon's own colour. */
  tint?: string;
  /** Points that keep their own size, whatever the stroke. */
  dots?: { at: string; size: number };
}

/**
 * `satisfies` checks the table but keeps its keys, so this is the union of the real names. Adding
 * an entry extends it, and removing one makes typed uses of that name fail to compile.
 */
export type LineIconName = keyof typeof lineIcons;

/**
 * Half a circle of radius 6 from (6, 13) to (18, 13), with its top at y = 7, where the table
 * icon's knob begins. It is left open because the table top at y = 13 closes it; a fill closes it
 * by itself.
 */
const dome = 'M6 13a6 6 0 0 1 12 0';
/**
 * The sack without its handle, so that a filled body leaves the handle's opening clear. It widens
 * from 6–18 at the top to 4.7–19.3 near the foot, even on both sides of x = 12.
 */
const bag = 'M6 8h12l1.3 11a2 2 0 0 1-2 2H6.7a2 2 0 0 1-2-2z';
/**
 * Starts and ends at y = 8, on the bag's upper edge, and reaches up to y = 3. Moving that edge
 * means moving these ends too.
 */
const bagHandle = 'M8 8V7a4 4 0 0 1 8 0v1';
/**
 * Three arcs of radius 4.5. The outer two set the large-arc flag and so bulge outwards the long
 * way round. It is open between (7, 16) and (17, 16), where the hat's band in `chef` draws the
 * missing edge.
 */
const puff = 'M7 16v-2.1a4.5 4.5 0 1 1 1-8.8 4.5 4.5 0 0 1 8 0 4.5 4.5 0 1 1 1 8.8V16';
/**
 * Bars 4 wide with gaps of 3, and 7, 16 and 11 high. Their feet stay open at y = 20, because
 * `chart` draws its base line there.
 */
const bars = 'M3 20v-7h4v7M10 20V4h4v16M17 20V9h4v11';
/**
 * Centred on x = 9 rather than 12, which leaves room on the right for the second figure in
 * `users`. `circle(9, 8, 4)` starts at (5, 8) and ends the head at y = 12; the shoulders peak at y
 * = 13, one unit lower.
 */
const person = circle(9, 8, 4) + 'M2 20a7 7 0 0 1 14 0';
/**
 * The same figure moved to the middle of the grid. Here the final `z` also draws the line along
 * the foot, which `person` lacks.
 */
const alone = circle(12, 8, 4) + 'M5 20a7 7 0 0 1 14 0z';
/**
 * The banknote of `cash`, not the icon named `note`, which has its own outline in the table. It
 * spans y = 6 to 18, centred on the grid.
 */
const note = box(2, 6, 20, 12, 2);
/**
 * One unit taller than the banknote at the top and at the bottom. `card` and `meal-card` share it
 * and differ only in what they draw inside.
 */
const card = box(2, 5, 20, 14, 2);
/**
 * A closed triangle with its peak at (12, 4) and its eaves at y = 9; the columns of `bank` start
 * three units below.
 */
const roof = 'M3 9l9-5 9 5z';
/**
 * The tracks in `sliders` stop at the rims of these circles: 16 ± 3 leaves the gap from 13 to 19
 * on the upper track, 8 ± 3 the one from 5 to 11 on the lower. A knob that moves needs its track
 * cut anew.
 */
const knobs = circle(16, 7, 3) + circle(8, 17, 3);
/**
 * The order matters: top left, top right, bottom left, bottom right. `qr` takes the first three as
 * its corner squares, with dots at their centres (3 + 3.5 = 6.5), and fills the last quarter with
 * marks of its own; `grid` joins all four.
 */
const quarters = [box(3, 3, 7, 7), box(14, 3, 7, 7), box(3, 14, 7, 7), box(14, 14, 7, 7)];

/**
 * One family: a grid of 24 × 24 with 2 to 3 units of air, one stroke, round ends and joins. Upright and level
 * lines lie on whole units, which keeps them sharp at 24 px; boxes have corners of 2 units, small ones of 1.
 */
export const lineIcons = {
  close: { lines: 'M6 6l12 12M18 6L6 18' },
  back: { lines: 'M15 5l-7 7 7 7' },
  forward: { lines: 'M9 5l7 7-7 7' },
  plus: { lines: 'M12 5v14M5 12h14' },
  search: { lines: circle(11, 11, 7) + 'M16 16l4.5 4.5' },
  qr: {
    lines: quarters.slice(0, 3).join('') + 'M14 17v-3h3M21 14v3.5M14 21h.01M17.5 17.5V21H21',
    dots: { at: dot(6.5, 6.5) + dot(17.5, 6.5) + dot(6.5, 17.5), size: 2.2 },
  },
  check: { lines: 'M5 13l4 4L19 7' },
  info: { lines: circle(12, 12, 9) + 'M12 11v5', dots: { at: dot(12, 8), size: 2.2 } },
  cloche: { lines: 'M3 18h18M5 15a7 7 0 0 1 14 0zM12 8V6M10.5 5h3' },
  flag: { lines: 'M6 21V4h14l-3 4.5 3 4.5H6' },
  logout: { lines: 'M13 4H6a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h7M10 12h11M17 8l4 4-4 4' },
  backspace: { lines: 'M9 5h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H9l-6-7zM12 9.5l5 5M17 9.5l-5 5' },
  mail: { lines: box(3, 5, 18, 14, 2) + 'M4 7l8 6 8-6' },
  lock: { lines: box(5, 11, 14, 10, 2) + 'M8 11V7a4 4 0 0 1 8 0v4' },
  eye: { lines: 'M2 12a11.33 11.33 0 0 1 20 0 11.33 11.33 0 0 1-20 0z' + circle(12, 12, 3) },
  'eye-off': {
    lines:
      'M4 4l16 16M7.1 7.1A11.33 11.33 0 0 0 2 12a11.33 11.33 0 0 0 14.9 4.9M9.9 9.9a3 3 0 0 0 4.2 4.2' +
      'M10.4 6.1A11.33 11.33 0 0 1 22 12a11.33 11.33 0 0 1-2.5 3.2',
  },
  table: { body: dome, lines: dome + 'M12 7V5M3 13h18M12 13v8M8 21h8' },
  bag: { body: bag, lines: bag + bagHandle },
  chef: { body: puff, lines: puff + 'M7 16h10v3a2 2 0 0 1-2 2H9a2 2 0 0 1-2-2z' },
  chart: { body: bars, lines: bars + 'M2 20h20' },
  users: { body: person, lines: person + 'M16 4.5a4 4 0 0 1 0 7M19 14.5a7 7 0 0 1 3 5.5' },
  sliders: { body: knobs, lines: knobs + 'M3 7h10M19 7h2M3 17h2M11 17h10' },
  more: { lines: '', dots: { at: dot(5, 12) + dot(12, 12) + dot(19, 12), size: 3 } },
  offline: {
    lines:
      'M4 4l16 16M3.5 10.5A12 12 0 0 1 7.8 7.8M7.8 14.8A6 6 0 0 1 13.1 13.1M11.3 7A12 12 0 0 1 20.5 10.5',
    dots: { at: dot(12, 19), size: 2.6 },
  },
  grid: { lines: quarters.join('') },
  list: { lines: 'M9 6h12M9 12h12M9 18h12', dots: { at: dot(4, 6) + dot(4, 12) + dot(4, 18), size: 2.6 } },
  floor: { lines: 'M3 6l6-2 6 2 6-2v14l-6 2-6-2-6 2zM9 4v14M15 6v14' },
  'chevron-down': { lines: 'M5 9l7 7 7-7' },
  'chevron-up': { lines: 'M5 15l7-7 7 7' },
  trash: {
    lines:
      'M4 6h16M9 6V4a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v2M10 10v7M14 10v7' +
      'M6 6l.8 13.1A2 2 0 0 0 8.8 21h6.4a2 2 0 0 0 2-1.9L18 6',
  },
  note: {
    lines: 'M14 20H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h12a2 2 0 0 1 2 2v8zv-4a2 2 0 0 1 2-2h4M8 9h8M8 13h3',
  },
  minus: { lines: 'M5 12h14' },
  pencil: {
    lines: 'M4 20l1-4.5L15.8 4.7a1.7 1.7 0 0 1 2.4 0l1.1 1.1a1.7 1.7 0 0 1 0 2.4L8.5 19zM13.5 7l3.5 3.5',
  },
  tag: {
    lines:
      'M4 6a2 2 0 0 1 2-2h5.2a2 2 0 0 1 1.4.6l7.3 7.3a2 2 0 0 1 0 2.8l-5.2 5.2a2 2 0 0 1-2.8 0' +
      'L4.6 12.6a2 2 0 0 1-.6-1.4z',
    dots: { at: dot(8.5, 8.5), size: 2.6 },
  },
  gift: {
    lines:
      'M3 9a1 1 0 0 1 1-1h16a1 1 0 0 1 1 1v3H3zM5 12v7a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-7M12 8v13' +
      'M12 8H8a2.5 2.5 0 1 1 2.4-3.2zh4a2.5 2.5 0 1 0-2.4-3.2z',
  },
  percent: { lines: 'M18 6L6 18' + circle(7.5, 7.5, 2.5) + circle(16.5, 16.5, 2.5) },
  move: { lines: 'M4 8h16M16 4l4 4-4 4M20 16H4M8 12l-4 4 4 4' },
  flame: {
    lines:
      'M12.5 3c.3 3.6 5 5.8 5 10.7a5.5 5.5 0 0 1-11 0c0-2.2 1.1-3.7 2.2-4.9.1 1.6.9 2.6 2 2.9-.2-3.2.2-6.4 1.8-8.7z',
  },
  pause: { lines: 'M9 6v12M15 6v12' },
  first: { lines: 'M5 4h14M12 20V9M7 13.5L12 8.5l5 5' },
  bell: { lines: 'M6 9a6 6 0 0 1 12 0v4l2 4H4l2-4zM10 20a2 2 0 0 0 4 0' },
  calendar: { lines: box(3, 5, 18, 16, 2) + 'M3 10h18M8 3v4M16 3v4' },
  clock: { lines: circle(12, 13, 8) + 'M12 9v4l3 2M10 2h4M12 2v3' },
  scooter: {
    lines:
      box(2, 3, 7, 6) +
      'M2 16a4 4 0 0 1 4-4h5l1 6M8 18h6.5a3 3 0 0 0 3-3.6L15.5 5H13' +
      circle(6, 18, 2) +
      circle(20, 18, 2),
  },
  'bag-check': { lines: bag + bagHandle + 'M9 14.5l2 2 4-4' },
  receipt: {
    lines:
      'M5 21V5a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v16l-2.33-2-2.33 2L12 19l-2.33 2-2.33-2zM9 7h6M9 11h6M9 15h3',
  },
  person: { body: alone, lines: alone },
  cash: { body: note, lines: note + circle(12, 12, 3) + 'M6 10v4M18 10v4' },
  card: { body: card, lines: card + 'M2 10h20M6 15h4' },
  'meal-card': {
    body: card,
    lines: card + 'M9 9v6M7 9v1a2 2 0 0 0 4 0V9M16 15V9a2.5 2.5 0 0 0-2 2.5V13h2',
  },
  bank: { body: roof, lines: roof + 'M6 12v5M10 12v5M14 12v5M18 12v5M3 20h18' },
  others: {
    body: box(4, 4, 16, 16, 4),
    lines: box(4, 4, 16, 16, 4),
    dots: { at: dot(8, 12) + dot(12, 12) + dot(16, 12), size: 2.2 },
  },
  wallet: { lines: box(3, 5, 18, 14, 2) + 'M3 10h18M15 15h2' },
  refresh: { lines: 'M19.42 15A8 8 0 1 1 19.42 9M20 4v5h-5' },
  keypad: {
    lines: box(5, 3, 14, 18, 2),
    dots: { at: [8, 12, 16].map((y) => dot(8.5, y) + dot(12, y) + dot(15.5, y)).join(''), size: 2.6 },
  },
  ledger: { lines: box(4, 3, 16, 18, 2) + 'M8 3v18M12 8h4M12 12h4' },
  dining: {
    lines:
      box(3, 8, 18, 8, 2) +
      'M5 8V5a1 1 0 0 1 1-1h3a1 1 0 0 1 1 1v3M14 8V5a1 1 0 0 1 1-1h3a1 1 0 0 1 1 1v3' +
      'M5 16v3a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-3M14 16v3a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-3',
  },
  door: { lines: 'M6 21V5a2 2 0 0 1 2-2h8a2 2 0 0 1 2 2v16M3 21h18', dots: { at: dot(14.5, 12), size: 2.6 } },
  power: { lines: 'M12 3v9M7 6.75a8 8 0 1 0 10 0' },
  column: { lines: 'M12 5v14' },
  columns: { lines: 'M8 5v14M16 5v14' },
  landscape: { lines: box(3, 6, 18, 12, 2) },
  portrait: { lines: box(6, 3, 12, 18, 2) },
  copy: { lines: box(8, 8, 12, 12, 2) + 'M16 8V6a2 2 0 0 0-2-2H6a2 2 0 0 0-2 2v8a2 2 0 0 0 2 2h2' },
  image: { lines: box(3, 5, 18, 14, 2) + 'M3 16l5-5 5 5 3-3 5 5', dots: { at: dot(16, 9), size: 2.6 } },
  play: { lines: 'M8 5l11 7-11 7z' },
  upload: { lines: 'M12 16V4M7 9l5-5 5 5M4 20h16' },
  desktop: { lines: box(3, 4, 18, 12, 2) + 'M12 16v4M8 20h8' },
  phone: {
    lines: 'M5 3h3l2 5-2.2 2A12 12 0 0 0 14 16.2l2-2.2 5 2v3a2 2 0 0 1-2 2A16 16 0 0 1 3 5a2 2 0 0 1 2-2z',
  },
  home: { lines: 'M3 12l9-8 9 8M6 9.5V18a2 2 0 0 0 2 2h8a2 2 0 0 0 2-2V9.5' },
  globe: {
    body: circle(12, 12, 9),
    lines: circle(12, 12, 9) + 'M3 12h18M12 3a12.1 12.1 0 0 1 0 18 12.1 12.1 0 0 1 0-18',
  },
  half: { lines: circle(12, 12, 9) + 'M12 3v18', tint: 'M12 3a9 9 0 0 1 0 18z' },
  undo: { lines: 'M8 4L4 8l4 4M4 8h10a5.5 5.5 0 0 1 0 11H8' },
  redo: { lines: 'M16 4l4 4-4 4M20 8H10a5.5 5.5 0 0 0 0 11h6' },
  turn: { lines: 'M4 13a8 8 0 1 0 3-6.2M7 2v5h5' },
  keyboard: {
    lines: box(2, 6, 20, 12, 2) + 'M8 14h8',
    dots: { at: [6, 10, 14, 18].map((x) => dot(x, 10)).join(''), size: 2 },
  },
  warning: {
    lines: 'M10.3 4.5a2 2 0 0 1 3.4 0l7.4 12.9A2 2 0 0 1 19.4 20H4.6a2 2 0 0 1-1.7-2.6zM12 9v5',
    dots: { at: dot(12, 17), size: 2.2 },
  },
  store: {
    lines:
      'M4 4h16l1.5 5.5a2.4 2.4 0 0 1-4.75 0 2.4 2.4 0 0 1-4.75 0 2.4 2.4 0 0 1-4.75 0 2.4 2.4 0 0 1-4.75 0z' +
      'M5 12v8h14v-8M9 20v-5h6v5',
  },
  printer: {
    lines:
      'M7 8V3h10v5M7 17H5a2 2 0 0 1-2-2v-5a2 2 0 0 1 2-2h14a2 2 0 0 1 2 2v5a2 2 0 0 1-2 2h-2M7 13h10v8H7z',
    dots: { at: dot(17.5, 10.5), size: 2 },
  },
  plug: { lines: 'M9 3v5M15 3v5M6 8h12v3a6 6 0 0 1-12 0zM12 17v4' },
  moon: { lines: 'M20 14.5A8.5 8.5 0 1 1 9.5 4a7 7 0 0 0 10.5 10.5z' },
  grip: { lines: 'M5 9h14M5 15h14' },
  tablet: { lines: box(5, 2, 14, 20, 2) + 'M10 18h4' },
  mouse: { lines: box(6, 2, 12, 20, 6) + 'M12 6v4' },
  touch: {
    lines:
      'M9 12V5a2 2 0 0 1 4 0v6l4.6.9a2 2 0 0 1 1.6 2.2L18.5 19a3 3 0 0 1-3 2.5h-3.2a3 3 0 0 1-2.4-1.2L5 14a1.6 1.6 0 0 1 2.4-2.1z',
  },
} satisfies Record<string, LineIcon>;
