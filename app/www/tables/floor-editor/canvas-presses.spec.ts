/*
 * Plays presses on the drawing through the real press handling and drawing state, with only the
 * canvas replaced. A press returns a hand that can be moved and let go, and the tests then read
 * the draft, the selection or the undo state. A selection has to be made before a handle is
 * pressed, since a handle acts on what is selected.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { readFloorPlan } from '../floor/floor-plan';
import { CanvasPresses } from './canvas-presses';
import { draftOf } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

/** A unit of the plan is a pixel. */
const canvas = {
  scale: () => 1,
  pan: vi.fn(() => null),
  // Points on the screen and in the plan are the same, so the distances below can be read as plan
  // units.
  pointAt: ({ clientX: x, clientY: y }: MouseEvent) => ({ x, y }),
} as unknown as FloorCanvasComponent;

let drawing: FloorDrawing;
let presses: CanvasPresses;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [FloorDrawing, CanvasPresses] });
  drawing = TestBed.inject(FloorDrawing);
  presses = TestBed.inject(CanvasPresses);
  const tables = [
    { id: 'a', shape: 'square', x: 40, y: 40, w: 80, h: 80 },
    { id: 'b', shape: 'rect', x: 1050, y: 47, w: 100, h: 60, rot: 90 },
  ];
  drawing.restart(draftOf(readFloorPlan({ tables, objects: [{ id: 'w', x: 300, y: 300, w: 200, h: 12 }] })));
});

type Options = PointerEventInit & { handle?: string };

/**
 * An empty key means that no element was hit: the floor or a handle. Where no drag begins, as with
 * panning or a toggle, moving and letting go do nothing.
 */
function press(key: string, [x, y]: number[], { handle, ...options }: Options = {}) {
  const target = document.createElement('i');
  if (handle) target.dataset['handle'] = handle;
  const at = (type: string, [clientX, clientY]: number[], more = {}) => {
    const event = new PointerEvent(type, { pointerType: 'mouse', ...options, ...more, clientX, clientY });
    // An event that was never dispatched has no target, but the handle is looked up from it.
    Object.defineProperty(event, 'target', { value: target });
    return event;
  };
  // A box without size right under the pointer makes the offset between handle and finger zero, so
  // a handle goes exactly where the pointer goes.
  vi.spyOn(target, 'getBoundingClientRect').mockReturnValue(new DOMRect(x, y, 0, 0));
  const event = at('pointerdown', [x, y]);
  const drag = presses.begin({ event, key, at: { x, y } }, canvas);
  return {
    to: (place: number[], more = {}) => drag?.move(at('pointermove', place, more)),
    up: () => drag?.end(at('pointerup', [x, y])),
  };
}
const place = (id: string) => {
  const { x, y, w, h, rot } = [...drawing.draft().tables, ...drawing.draft().objects].find(
    (each) => each.id === id,
  )!;
  return [x, y, w, h, rot];
};

it.each([
  ['right, onto the grid', true, [13, 0], [50, 40]],
  ['left, onto the grid', true, [-14, 0], [30, 40]],
  ['freely', false, [13, 0], [53, 40]],
])('a table is moved %s', (_, snap, [dx, dy], expected) => {
  drawing.snap.set(snap);
  const hand = press('t:a', [80, 80]);
  hand.to([80 + dx, 80 + dy]);
  hand.up();
  expect(place('a').slice(0, 2)).toEqual(expected);
  // One undo takes back the whole drag, however many moves it had.
  drawing.undo();
  expect(drawing.isDirty()).toBe(false);
});

// The pointer goes 420 to the right, but both tables get only 100: the step is cut for all alike,
// so their distance stays.
it('moves a selection together, until one of it comes to a wall', () => {
  drawing.select(['t:a', 't:b']);
  const hand = press('t:a', [80, 80]);
  hand.to([500, 80]);
  hand.up();
  expect([place('a')[0], place('b')[0]]).toEqual([140, 1150]);
  expect(drawing.selectedKeys()).toEqual(['t:a', 't:b']);
});

it('selects by finger when it is up, and adds what is held', () => {
  // The long press runs on a timer, so the clock must be replaced before the finger comes down.
  vi.useFakeTimers();
  const finger = { pointerType: 'touch' };
  const tap = press('t:a', [80, 80], finger);
  expect(drawing.selectedKeys()).toEqual([]);
  tap.up();
  const hold = press('o:w', [310, 306], finger);
  vi.advanceTimersByTime(500);
  // After a long press the finger's moves are ignored, so the wall stays where it is and the draft
  // is unchanged.
  hold.to([400, 400]);
  hold.up();
  expect(drawing.selectedKeys()).toEqual(['t:a', 'o:w']);
  expect(drawing.isDirty()).toBe(false);
  vi.useRealTimers();
});

it('selects what a frame touches, and nothing with a click on the floor', () => {
  press('t:a', [80, 80]).up();
  const frame = press('', [1060, 20], { shiftKey: true });
  // The table lies on its side: only its turned corner is there.
  frame.to([1075, 30]);
  // Turned by 90 degrees about its centre at 1100, 77, the table covers 1070 to 1130 across and 27
  // to 127 down. The frame ends at 1075, 30 and so touches it, while the unturned box would begin
  // only at 47.
  frame.up();
  expect(drawing.selectedKeys()).toEqual(['t:a', 't:b']);
  press('', [700, 700], { shiftKey: true }).up();
  expect(drawing.selectedKeys()).toHaveLength(2);
  press('', [700, 700]).up();
  expect(drawing.selectedKeys()).toEqual([]);
});

// Sizes change about the centre, which stays at 80, 80 for the square. Pulled to 133 it is 53 from
// there, so 106 wide, and the grid makes that 110. The wall's length goes from 244 to 240, but its
// thickness stays at 16. The turn comes to about 266.7 degrees: 267 freely, 270 in steps.
it.each([
  ['a square by its corner', 'a', 'resize', [120, 120], [133, 121], {}, [25, 25, 110, 110, 0]],
  ['a square to nothing', 'a', 'resize', [120, 120], [80, 80], {}, [65, 65, 30, 30, 0]],
  [
    'a wall, which is thinner than the grid',
    'w',
    'resize',
    [500, 312],
    [522, 314],
    {},
    [280, 298, 240, 16, 0],
  ],
  ['in steps', 'a', 'rotate', [80, 10], [10, 84], {}, [40, 40, 80, 80, 270]],
  ['freely', 'a', 'rotate', [80, 10], [10, 84], { shiftKey: true }, [40, 40, 80, 80, 267]],
])('resizes and turns %s', (_, id, handle, from, to, more, expected) => {
  drawing.select([id === 'w' ? 'o:w' : `t:${id}`]);
  const hand = press('', from, { handle });
  hand.to(to, more);
  hand.up();
  expect(place(id)).toEqual(expected);
});

it('moves the plan instead while the space bar is held, which then selects nothing', () => {
  presses.holdSpace();
  press('t:a', [80, 80]);
  expect(canvas.pan).toHaveBeenCalled();
  expect(presses.releaseSpace()).toBe(false);
  // Holding the bar again forgets the earlier panning, so this release counts as a mere tap.
  presses.holdSpace();
  expect(presses.releaseSpace()).toBe(true);
});
