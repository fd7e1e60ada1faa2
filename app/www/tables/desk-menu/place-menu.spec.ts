/*
 * Checks where a menu lands in a window of fixed size, beside the pointer, on its other side or
 * held at the margin.
 */
import { expect, it } from 'vitest';
import { placeMenu } from './place-menu';

// Here x can be at most 800 - 8 - 200 = 592 and y at most 600 - 8 - 300 = 292. A pointer at y 299
// is past that, so the menu turns upwards to -1 and is pulled back to 8.
it.each([
  ['opens right of the pointer and below it', [100, 100], [100, 100]],
  ['opens to the left and upwards in the lower right corner', [790, 590], [590, 290]],
  ['keeps off the edges', [2, 0], [8, 8]],
  ['keeps its top in sight where neither side has room', [100, 299], [100, 8]],
])('a menu of 200 × 300 in a window of 800 × 600 %s', (_, [x, y], [left, top]) =>
  expect(placeMenu({ x, y }, { width: 200, height: 300 }, { width: 800, height: 600 })).toEqual({
    x: left,
    y: top,
  }),
);
