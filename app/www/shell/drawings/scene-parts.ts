/*
 * Builds the parts that several scenes share, turning places into ScenePart entries that a caller
 * spreads into its own parts. The order of an array decides what lies over what, while `at` alone
 * decides when a part comes in. Names are fixed or counted from 0 within one call, and
 * SceneComponent tracks parts by name, so a scene should call each function once at most.
 */
import { circle } from './outlines';
import { ScenePart } from './scene';

/** What stands, floats and steams in more than one scene. */

type Place = readonly [x: number, y: number];

/** A pot with two leaves. */
export function plant([x, ground]: Place, at: number): ScenePart[] {
  // With the ground at 196 the rim is at 176 and the stem reaches up to 158. The pot is listed
  // last to cover the stem's foot, yet it enters first.
  const rim = ground - 20;
  return [
    { name: 'stem', enter: 'draw', at: at + 150, shapes: [['line', `M${x} ${rim}v-18`]] },
    {
      name: 'left leaf',
      enter: 'pop',
      at: at + 300,
      shapes: [['fill', `M${x} ${rim - 6}c-14 0-18-8-18-18 11 0 18 6 18 18z`]],
    },
    {
      name: 'right leaf',
      enter: 'pop',
      at: at + 400,
      shapes: [['fill', `M${x} ${rim - 12}c0-12 6-19 16-20 1 12-4 20-16 20z`]],
    },
    { name: 'pot', enter: 'rise', at, shapes: [['surface', `M${x - 13} ${rim}h26l-3 20h-20z`]] },
  ];
}

/** The cat of the house, seen from behind: it waits for something. */
export function cat([x, ground]: Place, at: number): ScenePart[] {
  // The tail is listed first so that the body covers its root, though it pops in 200 ms later.
  return [
    {
      name: 'cat tail',
      enter: 'pop',
      at: at + 200,
      motion: 'sway',
      shapes: [['line', `M${x + 8} ${ground - 3}c9 1 13-4 10-12`]],
    },
    {
      name: 'cat',
      enter: 'rise',
      at,
      shapes: [
        ['dark', `M${x - 10} ${ground}c-3-11 0-18 5-23h10c5 5 8 12 5 23z`],
        ['dark', `M${x - 7.6} ${ground - 27}v-10.5l6 4.2h3.2l6-4.2v10.5a7.6 7 0 0 1-15.2 0z`],
      ],
    },
  ];
}

export function floatingDots(...dots: (readonly [x: number, y: number, radius: number])[]): ScenePart[] {
  // Each dot takes the paint of its index, so a call may pass three dots at most; they enter at
  // 900, 1200 and 1500 ms.
  const paints = ['secondary', 'accent', 'warning'] as const;
  return dots.map(([x, y, radius], i) => ({
    name: `${paints[i]} dot`,
    enter: 'pop',
    at: 900 + 300 * i,
    motion: 'float',
    shapes: [[paints[i], circle(x, y, radius)]],
  }));
}

export function sparkles(...places: Place[]): ScenePart[] {
  return places.map(([x, y], i) => ({
    name: `sparkle ${i}`,
    enter: 'pop',
    at: 1000 + 250 * i,
    motion: 'twinkle',
    shapes: [['line', `M${x} ${y - 7}v14M${x - 7} ${y}h14`]],
  }));
}

/** Two wisps above a cup; the place is where they rise from. */
export function steam([x, y]: Place, at: number): ScenePart[] {
  return [x - 6, x + 6].map((left, i) => ({
    name: `steam ${i}`,
    enter: 'draw',
    at: at + 250 * i,
    motion: 'steam',
    shapes: [['faint', `M${left} ${y}c-4-5 4-7 0-12s4-7 0-12`]],
  }));
}
