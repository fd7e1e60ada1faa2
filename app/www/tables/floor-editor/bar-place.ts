import { FloorBox } from '../floor/boxes';

/** Upright, in pixels of the canvas. */
type Area = Omit<FloorBox, 'rot'>;

/** The bar with what can be done to the selection. */
const BAR = { w: 280, h: 52 };
const EDGE = 6;
const AIR = 10;

interface Surroundings {
  /** What else stands there, and must stay in reach. */
  others: readonly Area[];
  room: Area;
  /** What can be seen of the canvas. */
  sight: Area;
  /** How far the knob that turns a thing stands above it. */
  knob: number;
}

/** Below the selection, above it, or outside the room: the first place where the bar hides nothing, else the least. */
export function barPlace(selection: Area, { others, room, sight, knob }: Surroundings): Area {
  const left = selection.x + selection.w / 2 - BAR.w / 2;
  const tops = [
    selection.y + selection.h + AIR,
    selection.y - knob - AIR - BAR.h,
    room.y + room.h + AIR,
    room.y - AIR - BAR.h,
  ];
  const hidden = (bar: Area) => [selection, ...others].filter((other) => isOver(bar, other)).length;
  return tops
    .map((top) => ({
      ...BAR,
      x: within(left, BAR.w, sight.x, sight.w),
      y: within(top, BAR.h, sight.y, sight.h),
    }))
    .reduce((best, bar) => (hidden(bar) < hidden(best) ? bar : best));
}

const isOver = (a: Area, b: Area): boolean =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;

const within = (place: number, size: number, from: number, room: number): number =>
  Math.max(from + EDGE, Math.min(place, from + room - size - EDGE));
