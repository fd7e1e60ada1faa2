/*
 * Holds the drawings for signing in as finished scenes, looked up by name. They are put together
 * once when the module loads, from shared parts such as the cat and the dots and from parts of
 * their own, and are then only read. Within a scene the list runs from back to front, while the
 * `at` times tell a story of their own: the floor line comes last in the list but is drawn first,
 * and the furniture arrives before the small things on it.
 */
import { box, circle } from './outlines';
import { Scene, ScenePart } from './scene';
import { cat, floatingDots, plant, sparkles, steam } from './scene-parts';
import { shopScene } from './shop-front';

/**
 * Cat, plant and floor line stand on this height. The legs of counter and easel reach it by their
 * own numbers, 138 + 50 and 140 + 48, so they have to be changed together with it.
 */
const FLOOR = 188;

/** Where the till stands. */
const counter: Scene = {
  name: 'counter',
  width: 320,
  height: 196,
  parts: [
    ...floatingDots([30, 60, 5], [296, 52, 6], [92, 26, 4]),
    { name: 'legs', enter: 'rise', at: 150, shapes: [['surface', 'M58 138h14v50H58zM248 138h14v50h-14z']] },
    ...steam([66, 92], 1200),
    {
      name: 'cup',
      enter: 'drop',
      at: 450,
      shapes: [
        ['line', 'M80 106h4a6 6 0 0 1 0 12h-5'],
        ['surface', 'M52 100h28v12a14 14 0 0 1-28 0z'],
      ],
    },
    { name: 'tablet stand', enter: 'rise', at: 400, shapes: [['surface', 'M152 104h16l6 22h-28z']] },
    {
      name: 'tablet',
      enter: 'drop',
      at: 500,
      shapes: [
        ['surface', box(106, 36, 108, 72, 8)],
        ['glass', box(112, 42, 96, 60, 4)],
      ],
    },
    ...Array.from({ length: 6 }, (_, i): ScenePart => ({
      name: `key ${i}`,
      enter: 'pop',
      at: 700 + 80 * i,
      motion: i === 0 ? 'press' : undefined,
      shapes: [[i === 0 ? 'fill' : 'soft', box(118 + 29 * (i % 3), 48 + 26 * Math.floor(i / 3), 26, 22, 4)]],
    })),
    {
      name: 'receipt',
      enter: 'slide',
      at: 1000,
      shapes: [
        ['surface', 'M238 106V62l4 3 4-3 4 3 4-3 4 3 4-3 4 3 4-3v44z'],
        ['writing', 'M246 76h16M246 86h9'],
      ],
    },
    {
      name: 'printer',
      enter: 'rise',
      at: 550,
      shapes: [
        ['surface', box(226, 98, 56, 30, 6)],
        ['line', 'M236 106h36'],
        ['fill', circle(270, 118, 2.5)],
      ],
    },
    { name: 'counter', enter: 'rise', at: 200, shapes: [['surface', box(28, 126, 264, 14, 4)]] },
    ...cat([160, FLOOR], 1300),
    { name: 'floor', enter: 'draw', at: 100, shapes: [['line', `M30 ${FLOOR}h260`]] },
  ],
};

/**
 * The menu is written line by line: row i lies at 66 + 20 * i, and its price pops in 150 ms after
 * its dish begins. Row 0 starts at 750 and 900 ms, row 3, at height 126, at 1140 and 1290 ms, just
 * before the cat at 1300.
 */
const menu: Scene = {
  name: 'menu',
  width: 320,
  height: 196,
  parts: [
    ...floatingDots([48, 84, 5], [298, 58, 6], [70, 24, 4]),
    ...sparkles([84, 48], [262, 34]),
    {
      name: 'easel',
      enter: 'draw',
      at: 150,
      shapes: [['line', `M134 140l-12 48M202 140l12 48M168 140v40M168 24V10`]],
    },
    ...plant([62, FLOOR], 900),
    { name: 'board', enter: 'drop', at: 350, shapes: [['surface', box(108, 18, 120, 134, 7)]] },
    { name: 'title', enter: 'unroll', at: 650, shapes: [['fill', box(138, 32, 60, 12, 3)]] },
    ...[52, 40, 58, 34].flatMap((length, i): ScenePart[] => [
      {
        name: `dish ${i}`,
        enter: 'draw',
        at: 750 + 130 * i,
        shapes: [['writing', `M124 ${66 + 20 * i}h${length}`]],
      },
      {
        name: `price ${i}`,
        enter: 'pop',
        at: 900 + 130 * i,
        shapes: [['fill', circle(210, 66 + 20 * i, 3.5)]],
      },
    ]),
    {
      name: 'pencil',
      enter: 'slide',
      at: 1000,
      motion: 'write',
      shapes: [
        ['surface', 'M238 122l4-13 30-30 9 9-30 30z'],
        ['fill', 'M266 85l6-6 9 9-6 6z'],
        ['line', 'M242 109l9 9'],
      ],
    },
    ...cat([266, FLOOR], 1300),
    { name: 'floor', enter: 'draw', at: 100, shapes: [['line', `M36 ${FLOOR}h256`]] },
  ],
};

/**
 * The keys equal the names of the scenes. The type is partial because any string may be asked for:
 * a name without a drawing gives undefined, which the caller has to handle.
 */
export const signInScenes: Partial<Record<string, Scene>> = { shop: shopScene(), counter, menu };
