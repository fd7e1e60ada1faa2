/*
 * Draws a shop as a list of parts, either bare through shopFront or as a whole scene with dots and
 * optional sparkles through shopScene. Both take the same optional settings, and a call without
 * arguments gives an open shop with writing on its board and a plain plate at the door. Lamp,
 * shutter, board and door sign follow the settings, while the awning is built once when the module
 * loads and shared by all calls.
 */
import { box, circle } from './outlines';
import { Scene, ScenePart } from './scene';
import { cat, floatingDots, plant, sparkles } from './scene-parts';

export interface ShopFront {
  /** What the board says; without it the board shows a line of writing. */
  name?: string;
  /**
   * Open shows the lamp alone, closed the shutter alone, and rising both, with the shutter over
   * the lamp.
   */
  shutter?: 'open' | 'closed' | 'rising';
  /** What hangs at the door; without it a plain plate does. */
  doorSign?: { open: boolean; text: string };
}

/**
 * The plant, the cat and the street line follow this value, but the wall and the door have 196
 * written into their outlines and must be changed along with it.
 */
const STREET = 196;

/** A small shop with an awning: the picture of the business itself. */
export function shopScene({ sparkle, ...shop }: ShopFront & { sparkle?: boolean } = {}): Scene {
  // Every variant keeps the name "shop", so SceneComponent changes the drawing it already shows
  // when a setting changes, instead of starting it afresh.
  return {
    name: 'shop',
    ...SHOP_SIZE,
    parts: [
      ...floatingDots([34, 64, 5], [292, 48, 6], [272, 18, 4]),
      ...(sparkle ? sparkles([64, 30], [298, 96]) : []),
      ...shopFront(shop),
    ],
  };
}

/**
 * The outlines of shopFront are absolute coordinates within this size, so a scene that takes them
 * in needs the same width and height or its own placing.
 */
export const SHOP_SIZE = { width: 320, height: 214 };

export function shopFront({ name, shutter = 'open', doorSign }: ShopFront = {}): ScenePart[] {
  // The order here is depth, not time: the street line stands last to lie over the feet of wall
  // and door, yet at 100 ms it is the first to enter. An empty name counts as none and leaves the
  // writing on the board.
  return [
    ...plant([38, STREET], 900),
    {
      name: 'wall',
      enter: 'rise',
      at: 200,
      shapes: [
        ['paper', 'M66 196V102h204v94z'],
        ['line', 'M66 115v81M270 115v81'],
      ],
    },
    {
      name: 'window',
      enter: 'rise',
      at: 700,
      shapes: [
        ['screen', box(82, 126, 96, 54, 3)],
        ['faint', 'M92 160h26M105 160v19M142 160h26M155 160v19'],
      ],
    },
    ...(shutter === 'closed' ? [] : lamp),
    ...(shutter === 'open' ? [] : [shutterPart(shutter)]),
    {
      name: 'door',
      enter: 'rise',
      at: 800,
      shapes: [
        ['surface', 'M196 196v-70a3 3 0 0 1 3-3h50a3 3 0 0 1 3 3v70'],
        ['dark', circle(245, 165, 2)],
      ],
    },
    doorSignPart(doorSign),
    ...awning,
    { name: 'hangers', enter: 'draw', at: 350, shapes: [['line', 'M120 70V52M216 70V52']] },
    {
      name: 'board',
      enter: 'pop',
      at: 450,
      shapes: [['surface', box(88, 22, 160, 30, 6)], ...(name ? [] : [['writing', 'M134 37h68'] as const])],
      label: name ? { text: name, x: 168, y: 37, paint: 'ink' } : undefined,
    },
    ...cat([288, STREET], 1250),
    { name: 'street', enter: 'draw', at: 100, shapes: [['line', `M12 ${STREET}h296`]] },
  ];
}

const lamp: readonly ScenePart[] = [
  {
    name: 'lamp light',
    enter: 'pop',
    at: 1200,
    motion: 'glow',
    shapes: [['light', 'M121 146h18l12 33h-42z']],
  },
  {
    name: 'lamp',
    enter: 'drop',
    at: 1000,
    shapes: [
      ['line', 'M130 127v10'],
      ['fill', 'M121 146a9 9 0 0 1 18 0z'],
    ],
  },
];

/**
 * It follows the window in the list and enters with it at 700 ms, so the window is covered from
 * the start. Only a rising shutter gets a motion; a closed one stays down.
 */
function shutterPart(shutter: 'closed' | 'rising'): ScenePart {
  const slats = [133, 140, 147, 154, 161, 168, 175].map((y) => `M81 ${y}h98`).join('');
  return {
    name: 'shutter',
    enter: 'rise',
    at: 700,
    motion: shutter === 'rising' ? 'roll-up' : undefined,
    shapes: [
      ['surface', box(80, 124, 100, 58, 2)],
      ['faint', slats],
    ],
  };
}

/**
 * The paints of plate and text go in pairs: fill with on-fill when open, dark with on-dark when
 * closed. Without a sign there is no label at all.
 */
function doorSignPart(sign: ShopFront['doorSign']): ScenePart {
  return {
    name: 'door sign',
    enter: 'swing',
    at: 1250,
    motion: 'sway',
    shapes: [
      ['line', 'M224 130l-10 9M224 130l10 9'],
      [sign ? (sign.open ? 'fill' : 'dark') : 'surface', box(203, 139, 42, 14, 3)],
    ],
    label: sign && { text: sign.text, x: 224, y: 146, paint: sign.open ? 'on-fill' : 'on-dark', size: 8 },
  };
}

/** The cloth comes down as a whole, its scalloped edge piece by piece. */
const awning: readonly ScenePart[] = [
  {
    name: 'awning',
    enter: 'unroll',
    at: 600,
    shapes: eachStripe((i, paint) => [paint, `M${56 + 28 * i} 102L${72 + 24 * i} 70h24L${84 + 28 * i} 102`]),
  },
  ...eachStripe((i, paint): ScenePart => ({
    name: `awning edge ${i}`,
    enter: 'drop',
    at: 750 + 50 * i,
    shapes: [[paint, `M${56 + 28 * i} 101v1a14 13 0 0 0 28 0v-1`]],
  })),
];

/** The plain stripes lie over the coloured ones, so that their outlines stay whole. */
function eachStripe<T>(draw: (index: number, paint: 'fill' | 'surface') => T): T[] {
  // The index gives the place from the left and the array the order of painting: stripe 1 is drawn
  // fifth but sits second. Since times are reckoned from the index, the edge still drops from left
  // to right, from 750 ms for stripe 0 to 1100 ms for stripe 7.
  return [0, 2, 4, 6, 1, 3, 5, 7].map((i) => draw(i, i % 2 ? 'surface' : 'fill'));
}
