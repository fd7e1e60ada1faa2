/*
 * Describes drawings as data: each scene has a size and a list of parts with shapes, a way to
 * enter and a start value that staggers them. The envelope, keypad and sector icons are fixed
 * objects built once when the module loads, whereas desksScene computes a new scene for each call
 * from the positions layOutDesks gives. Shapes pair a paint name with a path, written out or made
 * by box and circle.
 */
import { megaphone } from '../../shell/drawings/megaphone-scene';
import { box, circle } from '../../shell/drawings/outlines';
import { Scene, ScenePart, Shape } from '../../shell/drawings/scene';
import { floatingDots, sparkles, steam } from '../../shell/drawings/scene-parts';
import { layOutDesks } from './desk-layout';

/** A letter with the code in it. */
const envelope: Scene = {
  name: 'envelope',
  width: 320,
  height: 200,
  parts: [
    ...floatingDots([52, 52, 5], [274, 92, 6], [244, 30, 4]),
    {
      name: 'flight',
      enter: 'draw',
      at: 150,
      shapes: [['faint', 'M14 118c10 26 46 34 54 10 5-16-16-22-20-7-5 21 18 33 34 33']],
    },
    ...sparkles([270, 150]),
    { name: 'back', enter: 'rise', at: 200, shapes: [['surface', 'M92 102l62-46a10 10 0 0 1 12 0l62 46z']] },
    {
      name: 'card',
      enter: 'slide',
      at: 520,
      shapes: [
        ['surface', box(100, 36, 120, 100, 6)],
        ...Array.from({ length: 6 }, (_, i): Shape => [
          i < 3 ? 'fill' : 'soft',
          box(109 + 17.6 * i, 50, 14, 18, 3),
        ]),
        ['writing', 'M130 84h60M142 96h36'],
      ],
    },
    {
      name: 'front',
      enter: 'rise',
      at: 300,
      shapes: [
        ['surface', 'M92 102l68 44 68-44v68a8 8 0 0 1-8 8H100a8 8 0 0 1-8-8z'],
        ['faint', 'M95 176l45-42M225 176l-45-42'],
      ],
    },
    { name: 'seal', enter: 'pop', at: 1000, shapes: [['fill', circle(160, 148, 9)]] },
  ],
};

/**
 * Nine keys of 24 stand 27 apart, which leaves gaps of 3. The last one, i = 8, starts at 175, 79
 * and ends at 199, 103, so the grid keeps a margin of 10 within the glass on all sides. The middle
 * key, i = 4, alone is filled and has the 'press' motion. Keys start from 300 to 780, the four
 * digits below from 900 on, so the digits follow the keys.
 */
const keypad: Scene = {
  name: 'keypad',
  width: 320,
  height: 170,
  parts: [
    ...floatingDots([70, 52, 5], [254, 38, 6], [240, 118, 4]),
    {
      name: 'device',
      enter: 'rise',
      at: 100,
      shapes: [
        ['surface', box(102, 6, 116, 116, 16)],
        ['glass', box(111, 15, 98, 98, 9)],
      ],
    },
    ...Array.from({ length: 9 }, (_, i): ScenePart => ({
      name: `key ${i}`,
      enter: 'pop',
      at: 300 + 60 * i,
      motion: i === 4 ? 'press' : undefined,
      shapes: [[i === 4 ? 'fill' : 'soft', box(121 + 27 * (i % 3), 25 + 27 * Math.floor(i / 3), 24, 24, 6)]],
    })),
    ...[124, 148, 172, 196].map((x, i): ScenePart => ({
      name: `digit ${i}`,
      enter: 'pop',
      at: 900 + 100 * i,
      shapes: [['fill', circle(x, 146, 5.5)]],
    })),
  ],
};

/**
 * The keys must match the kinds that SetupDrawingComponent looks up. The record is partial over
 * plain strings, so a misspelt key compiles and simply finds no scene.
 */
export const setupScenes: Partial<Record<string, Scene>> = { envelope, keypad, megaphone };

/**
 * Gives the sector icons one common size, so the coordinates of their parts are all meant for a
 * field of 96 by 72.
 */
function icon(name: string, ...parts: ScenePart[]): Scene {
  return { name, width: 96, height: 72, parts };
}

/** What the lines of business are known by. */
export const sectorScenes: Partial<Record<string, Scene>> = {
  restoran: icon(
    'restoran',
    {
      name: 'plate',
      enter: 'pop',
      at: 100,
      shapes: [
        ['surface', circle(48, 36, 23)],
        ['screen', circle(48, 36, 14)],
      ],
    },
    { name: 'fork', enter: 'drop', at: 250, shapes: [['line', 'M8 10v12a6 6 0 0 0 12 0V10M14 10v52']] },
    { name: 'knife', enter: 'drop', at: 350, shapes: [['line', 'M82 62V10c6 3 8 14 7 30h-7']] },
  ),
  kafe: icon(
    'kafe',
    ...steam([44, 24], 500),
    { name: 'saucer', enter: 'draw', at: 100, shapes: [['line', 'M18 64h54']] },
    {
      name: 'cup',
      enter: 'drop',
      at: 200,
      shapes: [
        ['line', 'M62 36h6a7 7 0 0 1 0 14h-8'],
        ['surface', 'M26 30h37v14a14 14 0 0 1-14 14h-9a14 14 0 0 1-14-14z'],
        ['fill', 'M44.5 52c-4-3-7-5.5-7-8.5a3.5 3.5 0 0 1 7-1 3.5 3.5 0 0 1 7 1c0 3-3 5.5-7 8.5z'],
      ],
    },
  ),
  magaza: icon(
    'magaza',
    { name: 'handle', enter: 'draw', at: 350, shapes: [['line', 'M38 24v-4a10 10 0 0 1 20 0v4']] },
    {
      name: 'bag',
      enter: 'rise',
      at: 100,
      shapes: [['surface', 'M27 24h42l4 36a4 4 0 0 1-4 4H27a4 4 0 0 1-4-4z']],
    },
    { name: 'label', enter: 'pop', at: 450, shapes: [['fill', box(38, 37, 20, 13, 3)]] },
  ),
  kozmetik: icon(
    'kozmetik',
    {
      name: 'lipstick',
      enter: 'rise',
      at: 100,
      shapes: [
        ['fill', 'M25 30V17a3 3 0 0 1 1.4-2.5L37 8v22z'],
        ['surface', box(23, 28, 16, 12, 1)],
        ['surface', box(20, 40, 22, 24, 3)],
      ],
    },
    {
      name: 'bottle',
      enter: 'rise',
      at: 250,
      shapes: [
        ['surface', box(52, 32, 28, 32, 6)],
        ['glass', box(56, 44, 20, 16, 3)],
        ['fill', box(60, 16, 12, 14, 2)],
      ],
    },
  ),
  guzellik: icon(
    'guzellik',
    {
      name: 'mirror',
      enter: 'rise',
      at: 100,
      shapes: [
        ['line', 'M34 50v14M22 64h24'],
        ['surface', circle(34, 30, 20)],
        ['screen', circle(34, 30, 14)],
        ['faint', 'M28 32l8-8'],
      ],
    },
    {
      name: 'scissors',
      enter: 'pop',
      at: 300,
      shapes: [
        ['line', 'M68 50L82 16M82 50L68 16'],
        ['surface', circle(66, 56, 6) + circle(84, 56, 6)],
      ],
    },
  ),
};

/** The floor as it is being set up: numbered desks, or chairs. */
export function desksScene(count: number, chairs: boolean): Scene {
  // The height must match what is drawn below, or the rows sit off centre: a chair is 32 high, its
  // seat starting at 18 and measuring 14. With 30 desks, 18 are placed in three rows from x = 27,
  // y = 33, more is 12 and moreY is 193, still inside the 200 of the scene.
  const { tiles, width, height, more, moreY } = layOutDesks(count, chairs ? 32 : 34);
  const tileParts = tiles.map(({ number, x, y }, i): ScenePart => {
    const first = i === 0;
    // The first tile stands out by its fill. The label of a desk chooses its own paint by the same
    // test, so the two have to change together.
    const paint = first ? 'fill' : 'surface';
    // Tiles enter one after another: the first at 60, the eighteenth and last possible one at 60 +
    // 35 * 17 = 655, just before the "more" label at 700.
    const entrance = { name: `desk ${number}`, enter: 'pop', at: 60 + 35 * i } as const;
    if (chairs) {
      // A back 20 high, drawn in by 4 on each side, and a seat over the full width. The seat
      // begins at 18, so they overlap by 2 and no gap shows. Chairs carry no number.
      return {
        ...entrance,
        shapes: [
          [paint, box(x + 4, y, width - 8, 20, 6)],
          [paint, box(x, y + 18, width, 14, 5)],
        ],
      };
    }
    // The label gets the middle of the tile: a desk 46 wide at x = 77 has its number at x = 100.
    return {
      ...entrance,
      shapes: [[paint, box(x, y, width, height, 8)]],
      label: { text: String(number), x: x + width / 2, y: y + height / 2, paint: first ? 'on-fill' : 'ink' },
    };
  });
  // The note about desks without room, such as "+12", is a part with a label and no shapes. With
  // more at 0 an empty array is spread instead, and no "+0" appears.
  return {
    name: 'desks',
    width: 320,
    height: 200,
    parts: [
      ...floatingDots([12, 20, 5], [308, 180, 6]),
      ...tileParts,
      ...(more > 0
        ? [
            {
              name: 'more',
              enter: 'pop',
              at: 700,
              shapes: [],
              label: { text: `+${more}`, x: 160, y: moreY, paint: 'ink' },
            } as const,
          ]
        : []),
    ],
  };
}
