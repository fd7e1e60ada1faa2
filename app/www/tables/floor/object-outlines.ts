/*
 * Turns an object of a floor plan into SVG path strings, paired with the look in which they are to
 * be drawn. The paths use the room's own coordinates and ignore the object's rotation, which has
 * to be applied to the result. The order of the pairs matters, since a later one covers an earlier
 * one.
 */
import { box, circle } from '../../shell/drawings/outlines';
import { FloorSize } from './boxes';
import { FloorPlanObject } from './floor-plan';

/** How a part of an object looks. Later parts lie over earlier ones. */
export type ObjectPart =
  'solid' | 'counter' | 'room' | 'gap' | 'line' | 'dashed' | 'leaves' | 'area' | 'note';

const HATCH = 16;
const STEP = 25;

/** The parts of an object as SVG paths, before it is turned. */
export function objectOutlines(object: FloorPlanObject): readonly (readonly [ObjectPart, string])[] {
  const { x, y, w, h, type } = object;
  // A corner is held to half the shorter side: a bar 12 high gets a radius of 6 instead of 12.
  const sides = (corner: number) => box(x, y, w, h, Math.min(corner, w / 2, h / 2));
  switch (type) {
    case 'bar':
      return [['counter', sides(12)]];
    case 'kitchen':
      return [
        ['room', sides(4)],
        ['line', hatch(object)],
      ];
    case 'wc':
      return [['room', sides(4)]];
    case 'stairs':
      return [
        ['room', sides(2)],
        ['line', steps(object)],
      ];
    case 'zone':
      return [['area', sides(14)]];
    case 'text':
      return [['note', sides(6)]];
    case 'door':
      // The leaf and its swing reach a full width above y, outside the object's own box: a quarter
      // circle around the hinge at x, y.
      return [
        ['gap', sides(0)],
        ['dashed', `M${x} ${y - w}A${w} ${w} 0 0 1 ${x + w} ${y}`],
        ['line', `M${x} ${y}v${-w}`],
      ];
    case 'window':
      return [
        ['gap', sides(0)],
        ['line', `${sides(0)}M${x} ${y + h / 2}h${w}`],
      ];
    case 'plant':
      return [['leaves', leaves(x + w / 2, y + h / 2, Math.min(w, h) / 2)]];
    default:
      return [['solid', sides(3)]];
  }
}

/** The lines of the paper on which a room is drawn. */
export function gridOutline({ width, height }: FloorSize, step: number): string {
  // Starts one step in and includes the far edge when it falls on a step: 100 by 25 gives 25, 50,
  // 75 and 100. The step must be above zero.
  const steps = (length: number) =>
    Array.from({ length: Math.floor(length / step) }, (_, i) => step * (i + 1));
  return [
    ...steps(width).map((x) => `M${x} 0v${height}`),
    ...steps(height).map((y) => `M0 ${y}h${width}`),
  ].join('');
}

/** Diagonals across the whole box. */
function hatch({ x, y, w, h }: FloorPlanObject): string {
  // The -1 drops a last diagonal that would be a mere point in the corner: 40 by 40 gives four
  // lines, at 16, 32, 48 and 64.
  return Array.from({ length: Math.floor((w + h - 1) / HATCH) }, (_, i) => {
    const at = (i + 1) * HATCH;
    const [left, right] = [Math.max(0, at - h), Math.min(at, w)];
    return `M${x + left} ${y + at - left}L${x + right} ${y + at - right}`;
  }).join('');
}

function steps({ x, y, w, h }: FloorPlanObject): string {
  // At least three treads, so two lines, even on a short flight; a height of 100 gives four treads
  // with lines at 25, 50 and 75.
  const count = Math.max(3, Math.round(h / STEP));
  return Array.from({ length: count - 1 }, (_, i) => `M${x} ${y + (h * (i + 1)) / count}h${w}`).join('');
}

const leaves = (x: number, y: number, radius: number): string =>
  circle(x, y, radius) + circle(x, y, 0.42 * radius);
