/*
 * Holds the still drawings for online orders and integrations, each a frame size with a list of
 * shapes. `PlatformArtComponent` turns the size into the view box and each shape into a path, its
 * first entry the class and its second the outline. Paths are painted in list order, so later
 * shapes cover earlier ones.
 */
import { box, circle } from './outlines';
import { Shape } from './scene';
import { SHOP_SIZE, shopFront } from './shop-front';

export interface StillDrawing {
  readonly width: number;
  readonly height: number;
  readonly shapes: readonly Shape[];
}

/** A delivery bag on its way; the receipt behind its corner is drawn as far as it can be seen. */
const bag: StillDrawing = {
  width: 200,
  height: 140,
  shapes: [
    ['faint', 'M18 74h28M30 90h16M22 106h24'],
    [
      'glass',
      'M123.8 50L134 12l4.8 5.4 6.8-2.3 4.8 5.4 6.8-2.3 4.7 5.4 6.9-2.3-13 48.3L138 64.8V58a8 8 0 0 0-8-8z',
    ],
    ['line', 'M123.8 50L134 12l4.8 5.4 6.8-2.3 4.8 5.4 6.8-2.3 4.7 5.4 6.9-2.3-13 48.3L138 64.8'],
    ['writing', 'M140.6 26.2l16 4.3M138.5 34l16 4.3M136.4 41.8l8 2.1'],
    ['line', 'M84 50v-4a16 16 0 0 1 32 0v4'],
    ['surface', box(62, 50, 76, 76, 8)],
    ['soft', 'M62 70V58a8 8 0 0 1 8-8h60a8 8 0 0 1 8 8v12z'],
    ['fill', box(82, 86, 36, 22, 4)],
  ],
};

/**
 * Takes only the shapes out of the shop front's parts, in their order, and leaves the rest of each
 * part behind.
 */
const shop: StillDrawing = { ...SHOP_SIZE, shapes: shopFront().flatMap((part) => part.shapes) };

/**
 * Both discs share the centre (32, 37), where the hands meet too; radii 21 and 15 leave a rim of
 * 6.
 */
const clock: StillDrawing = {
  width: 64,
  height: 64,
  shapes: [
    ['surface', circle(32, 37, 21)],
    ['soft', circle(32, 37, 15)],
    ['line', 'M32 27v10l7 5M27 7h10M32 7v6'],
  ],
};

/** The awning leaves room for the badge, whatever the ground behind them is. */
const newShop: StillDrawing = {
  width: 200,
  height: 140,
  shapes: [
    ['glass', 'M48 74h104v52H48z'],
    ['line', 'M48 76v50M152 76v50'],
    ['glass', box(60, 84, 40, 24, 3)],
    ['fill', 'M114 126V87a3 3 0 0 1 3-3h20a3 3 0 0 1 3 3v39z'],
    ['soft', 'M50 34h86A22 22 0 0 0 160.9 55.8L164 62H36z'],
    ['line', 'M136 34H50L36 62h128l-3.1-6.2'],
    ['surface', [36, 68, 100, 132].map((x) => `M${x} 62a16 12 0 0 0 32 0`).join('')],
    ['dark', circle(158, 34, 17) + 'M156.5 26h3v6.5h6.5v3h-6.5V42h-3v-6.5h-6.5v-3h6.5z'],
    ['line', 'M30 126h140'],
  ],
};

/**
 * `Partial` makes an unknown kind come out as undefined, which the component replaces with the
 * drawing below.
 */
export const platformDrawings: Partial<Record<string, StillDrawing>> = { bag, shop, clock };
export const otherPlatformDrawing = newShop;
