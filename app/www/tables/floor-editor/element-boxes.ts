import {
  FloorBox,
  FloorPoint,
  boxCenter,
  boxCorners,
  boundsOf,
  normalizeAngle,
  rotatePoint,
  snapValue,
} from '../floor/boxes';
import { TABLE_SHAPES, isTableShape } from '../floor/floor-catalogue';
import { FloorDraft, FloorElement, elementsOf, isTable, keyOf, resized, stepWithin } from './floor-draft';

/** Smaller ones could not be taken hold of any more. */
const LEAST_TABLE = 30;
const LEAST_OBJECT = 6;
/** A turn comes to rest on these. */
const TURN_STEP = 15;

/**
 * How far all of them go when one was pulled so far: its upper left corner lands on the grid, which is 0 where nothing
 * snaps.
 */
export function pulledStep(
  pulled: FloorBox,
  all: readonly FloorBox[],
  by: FloorPoint,
  draft: FloorDraft,
  grid: number,
): FloorPoint {
  const [x, y] = [snapValue(pulled.x + by.x, grid) - pulled.x, snapValue(pulled.y + by.y, grid) - pulled.y];
  return stepWithin(all, { x, y }, draft);
}

/** With a corner under the pointer, and the middle where it is. */
export function pulledToSize<Element extends FloorElement>(
  element: Element,
  to: FloorPoint,
  grid: number,
): Element {
  const middle = boxCenter(element);
  const corner = rotatePoint(to, middle, -element.rot);
  const least = isTable(element) ? LEAST_TABLE : LEAST_OBJECT;
  const sideOf = (reach: number) => {
    const side = Math.max(least, 2 * Math.abs(reach));
    // Thin things, such as walls, are thinner than the grid.
    return side < 20 ? Math.round(side) : Math.max(least, snapValue(side, grid));
  };
  const [w, h] = [sideOf(corner.x - middle.x), sideOf(corner.y - middle.y)];
  const longest = Math.max(w, h);
  return isSquare(element) ? resized(element, longest, longest) : resized(element, w, h);
}

/** With its top towards the pointer. */
export function turnedTo<Box extends FloorBox>(box: Box, to: FloorPoint, isFree: boolean): Box {
  const middle = boxCenter(box);
  const angle = (Math.atan2(to.y - middle.y, to.x - middle.x) * 180) / Math.PI + 90;
  return { ...box, rot: normalizeAngle(isFree ? angle : Math.round(angle / TURN_STEP) * TURN_STEP) };
}

/** What a frame touches that was drawn from one point to another. */
export function keysWithin(draft: FloorDraft, area: Omit<FloorBox, 'rot'>): string[] {
  return elementsOf(draft)
    .filter((element) => {
      const { x, y, w, h } = boundsOf(boxCorners(element))!;
      return x <= area.x + area.w && x + w >= area.x && y <= area.y + area.h && y + h >= area.y;
    })
    .map(keyOf);
}

/** Whether it stays as wide as it is high. */
export const isSquare = (element: FloorElement): boolean =>
  isTable(element) && isTableShape(element.shape) && TABLE_SHAPES[element.shape].isSquare;
