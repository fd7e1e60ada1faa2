/*
 * Checks the plan geometry with plain numbers: snapping, the gap between tables, turned ones
 * included, and the way back into the room.
 */
import { expect, it } from 'vitest';
import { FloorBox, boxesOverlap, clampBoxToScene, crowdedTableIds, snapValue } from './boxes';

const box = (x: number, y: number, w = 80, h = 80, rot = 0): FloorBox => ({ x, y, w, h, rot });

it.each([
  [25, 10, true, 30],
  [24, 10, true, 20],
  [24.6, 0, true, 25],
  [24.6, 10, false, 25],
])('snaps %d on a grid of %d (%s) to %d', (value, grid, snap, snapped) =>
  expect(snapValue(value, grid, snap)).toBe(snapped),
);

// Each box grows by 5, half the gap, so at 90 both edges meet at 85, and touching counts as apart.
// At 105 the turned corner reaches back to about 81.4 and crosses 85.
it.each([
  ['with the gap between them', box(0, 0), box(90, 0), false],
  ['a little closer', box(0, 0), box(89, 0), true],
  ['one turned, its corner near the other', box(0, 0), box(105, 0, 80, 80, 45), true],
  ['one turned, its side near the other', box(0, 0), box(64, 64, 80, 80, 45), true],
  ['one turned, both corners apart', box(0, 0), box(90, 90, 80, 80, 45), false],
])('tells whether two tables are too close: %s', (_, a, b, isClose) => {
  expect(boxesOverlap(a, b)).toBe(isClose);
  const tables = [a, b, box(900, 0)].map((table, i) => ({ ...table, id: `${i}` }));
  expect([...crowdedTableIds(tables)]).toEqual(isClose ? ['0', '1'] : []);
});

// The turned box covers x from -20 to 0, hence 20 to the right. The 1400 wide one gets (1200 -
// 1400) / 2 = -100.
it.each([
  ['inside already', box(0, 0), [0, 0]],
  ['over the lower right corner', box(1190, 790), [1120, 720]],
  ['beyond the wall with a turned corner', box(-60, 100, 100, 20, 90), [-40, 100]],
  ['larger than the room', box(5, 900, 1400, 20), [-100, 780]],
])('brings a box back into the room: %s', (_, from, [x, y]) => {
  const moved = clampBoxToScene(from, { width: 1200, height: 800 });
  expect([moved.x, moved.y]).toEqual([x, y]);
  // A box that fits comes back as the same object, not as a copy.
  if (x === from.x && y === from.y) expect(moved).toBe(from);
});
