/*
 * Counts the chairs on each side of a table that has first gone through readFloorPlan, so the
 * layout gets a table as the plan reader delivers it.
 */
import { expect, it } from 'vitest';
import { chairLayout } from './chairs';
import { FloorPlan, readFloorPlan } from './floor-plan';

/** How many chairs stand above, below, left and right of the table. */
function sides(table: object): number[] {
  const box = { x: 100, y: 100, w: 80, h: 80, ...table };
  const [drawn] = (readFloorPlan({ tables: [box] }) as FloorPlan).tables;
  const chairs = chairLayout(drawn);
  // A chair counts by its middle, which lies 11 units outside the edge.
  const count = (isThere: (x: number, y: number) => boolean) =>
    chairs.filter(({ cx, cy }) => isThere(cx, cy)).length;
  return [
    count((_, y) => y < box.y),
    count((_, y) => y > box.y + box.h),
    count((x) => x < box.x),
    count((x) => x > box.x + box.w),
  ];
}

// For 25 seats the cap of 20 leaves two at the ends and 18 for the long sides.
it.each([
  ['square', 1, [0, 0, 1, 0]],
  ['square', 4, [1, 1, 1, 1]],
  ['rect', 6, [3, 3, 0, 0]],
  ['rect', 7, [3, 2, 1, 1]],
  ['round', 4, [1, 1, 1, 1]],
  ['of a later version', 25, [9, 9, 1, 1]],
  ['booth', 4, [0, 0, 0, 0]],
  ['stool', 1, [0, 0, 0, 0]],
])('%s with %d seats', (shape, seats, chairs) => {
  expect(sides({ shape, seats })).toEqual(chairs);
  expect(sides({ shape, seats, chairs: false })).toEqual([0, 0, 0, 0]);
});
