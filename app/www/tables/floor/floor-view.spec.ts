/*
 * Checks the geometry behind a drawn room: fitting it into a frame, zooming, stretching a sparse
 * plan, laying it on its side and judging whether its tables can be hit. Views and plans are in
 * room units, frames in pixels. The zoom cases use the fitted view both as their start and as
 * their outer limit.
 */
import { expect, it } from 'vitest';
import { FloorPlan, readFloorPlan } from './floor-plan';
import { fillScreenPlan, fitView, planFitsScreen, shouldRotatePlan, zoomView } from './floor-view';

/**
 * Raw records go through the real reader, so sizes left out are filled in: a table given just x
 * and y comes out 80 by 80.
 */
const plan = (tables: object[], objects: object[] = []) => readFloorPlan({ tables, objects }) as FloorPlan;
const room = { width: 1200, height: 800 };
const till = { width: 1000, height: 500 };
const phone = { width: 400, height: 800 };

it('fits a room into its frame, also lying on its side', () => {
  // The frame is twice as wide as high, so 820 units of height ask for 1640 across; the 420 beyond
  // 1220 are split evenly, which moves x from -10 to -220.
  expect(fitView(room, till)).toEqual({ x: -220, y: -10, w: 1640, h: 820 });
  expect(fitView(room, { width: 0, height: 500 })).toEqual({ x: -10, y: -10, w: 1220, h: 820 });
  expect(fitView(room, phone, true)).toEqual({ x: -10, y: -220, w: 820, h: 1640 });
});

it('zooms about a point until the room is six times as large, and back to the whole of it', () => {
  const fit = fitView(room, till);
  const anchor = { x: 400, y: 300 };
  const closer = zoomView(fit, fit, anchor, 2)!;
  // The anchor keeps its place on the screen: 400 - (400 + 220) / 2 = 90.
  expect(closer).toEqual({ x: 90, y: 145, w: 820, h: 410 });
  expect(zoomView(closer, fit, anchor, 100)!.w).toBeCloseTo(fit.w / 6);
  expect(zoomView(closer, fit, anchor, 1 / 2)).toBeNull();
  // In the corner the view stays in the room.
  expect(zoomView(fit, fit, { x: -300, y: -300 }, 2)).toMatchObject({ x: -220, y: -10 });
});

it('pulls a room apart as the screen has room: walls grow along their length, tables keep their size', () => {
  const drawn = plan(
    [{ x: 100, y: 100 }],
    [
      { type: 'wall', x: 20, y: 20, w: 300, h: 12 },
      { type: 'wall', x: 20, y: 120, w: 200, h: 12, rot: 90 },
      { type: 'wall', x: 120, y: 200, w: 40, h: 12, rot: 30 },
      { type: 'zone', x: 200, y: 100, w: 100, h: 100 },
      { type: 'plant', x: 280, y: 200 },
    ],
  );
  const filled = fillScreenPlan(drawn, { width: 1000, height: 400 }, false, 0);
  // The drawn things reach from x 20 to 320; with 20 units of air on both sides that makes 340, so
  // this is the stretch factor.
  const across = filled.width / 340;
  expect(filled.width / filled.height).toBeCloseTo(2.5);
  expect(filled.tables[0]).toMatchObject({ x: 140 * across - 40, w: 80, h: 80 });
  const sizes = filled.objects.map(({ w, h }) => [w, h]);
  // Down stays 1 because the width takes up the spare room: the upright wall keeps its 200, and
  // the one at 30 degrees is not stretched at all.
  expect(sizes).toEqual([
    [300 * across, 12],
    [200, 12],
    [40, 12],
    [100 * across, 100],
    [40, 40],
  ]);
  expect(fillScreenPlan(plan([]), till)).toEqual(plan([]));
});

it('lays a wide room on its side where the screen stands upright', () => {
  expect(shouldRotatePlan(room, phone, true)).toBe(true);
  expect(shouldRotatePlan(room, phone, false)).toBe(false);
  expect(shouldRotatePlan(room, till, true)).toBe(false);
  expect(shouldRotatePlan({ width: 800, height: 1200 }, phone, true)).toBe(false);
});

// For 44 pixels an 80-unit table needs a scale of 0.55, a 60-unit one 0.73, so the same frame can
// pass the first and fail the second.
it.each([
  ['tables of a comfortable size', [{ x: 0, y: 0 }], till, {}, true],
  [
    'a smaller one among them',
    [
      { x: 0, y: 0 },
      { x: 200, y: 0, w: 60 },
    ],
    till,
    {},
    false,
  ],
  [
    'stools may be smaller',
    [
      { x: 0, y: 0 },
      { x: 200, y: 0, w: 45, shape: 'stool' },
    ],
    till,
    {},
    true,
  ],
  ['nothing but stools', [{ x: 0, y: 0, shape: 'stool' }], till, {}, false],
  ['small, but alone in a room that fills the screen', [{ w: 60 }], till, { fillsScreen: true }, true],
  ['a phone that may not turn the room', [{ x: 0, y: 0 }], phone, { mayTurn: false }, false],
  ['no screen', [{ x: 0, y: 0 }], { width: 0, height: 0 }, {}, false],
])('tells whether a plan can be worked with: %s', (_, tables, frame, options, fits) =>
  expect(planFitsScreen(plan(tables), frame, options)).toBe(fits),
);
