import { FloorBox, FloorPoint, FloorSize, boundsOf, boxCenter, boxCorners } from './boxes';
import { FloorPlan, FloorPlanObject, FloorPlanTable } from './floor-plan';

/** The part of a room that the screen shows. A room that is turned has its units along the turned sides. */
export interface FloorView {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Smaller tables are hard to hit. */
export const MIN_TAP_PX = 44;
/** Around a room that is shown whole. */
export const FIT_MARGIN = 10;
const CONTENT_MARGIN = 20;
export const MOST_ZOOM = 6;
/** A room that is pulled wider than this is not known again. */
const MOST_STRETCH = 2;

/** The view in which the whole room stands in the middle of its frame. */
export function fitView(room: FloorSize, frame: FloorSize, isTurned = false, margin = FIT_MARGIN): FloorView {
  const [across, down] = isTurned ? [room.height, room.width] : [room.width, room.height];
  const view = { x: -margin, y: -margin, w: across + 2 * margin, h: down + 2 * margin };
  if (frame.width <= 0 || frame.height <= 0) return view;
  const shape = frame.width / frame.height;
  const [w, h] = [Math.max(view.w, view.h * shape), Math.max(view.h, view.w / shape)];
  return { x: view.x - (w - view.w) / 2, y: view.y - (h - view.h) / 2, w, h };
}

/** Pixels for one unit of the room. */
export const viewScale = (view: FloorView, frameWidth: number): number =>
  view.w > 0 ? frameWidth / view.w : 1;

/** Closer to a point by a factor, or further away. Null once the whole room is in sight. */
export function zoomView(
  view: FloorView,
  fit: FloorView,
  anchor: FloorPoint,
  factor: number,
  mostZoom = MOST_ZOOM,
): FloorView | null {
  const w = Math.min(fit.w, Math.max(fit.w / mostZoom, view.w / factor));
  if (w >= fit.w - 0.5) return null;
  const ratio = w / view.w;
  const [x, y] = [anchor.x - (anchor.x - view.x) * ratio, anchor.y - (anchor.y - view.y) * ratio];
  return clampView({ x, y, w, h: view.h * ratio }, fit);
}

/** The view of the same size that does not leave the room. */
export const clampView = (view: FloorView, fit: FloorView): FloorView => ({
  ...view,
  x: Math.max(fit.x, Math.min(view.x, fit.x + fit.w - view.w)),
  y: Math.max(fit.y, Math.min(view.y, fit.y + fit.h - view.h)),
});

/** Where something stands in a room, with a little air around it; null for an empty one. */
export function contentBounds(
  boxes: readonly FloorBox[],
  { width, height }: FloorSize,
  margin = CONTENT_MARGIN,
): FloorView | null {
  const bounds = boundsOf(boxes.flatMap((box) => boxCorners(box)));
  if (!bounds) return null;
  const [x, y] = [Math.max(0, bounds.x - margin), Math.max(0, bounds.y - margin)];
  const w = Math.min(width, bounds.x + bounds.w + margin) - x;
  const h = Math.min(height, bounds.y + bounds.h + margin) - y;
  return w >= 1 && h >= 1 ? { x, y, w, h } : null;
}

/** The plan without its empty edges, pulled apart as far as the screen has room. Tables keep their size. */
export function fillScreenPlan(
  plan: FloorPlan,
  frame: FloorSize,
  isTurned = false,
  margin = FIT_MARGIN,
): FloorPlan {
  const content = contentBounds([...plan.tables, ...plan.objects], plan);
  if (!content || frame.width <= 0 || frame.height <= 0) return plan;
  const shape = isTurned ? frame.height / frame.width : frame.width / frame.height;
  const widest = shape * (content.h + 2 * margin) - 2 * margin;
  const highest = (content.w + 2 * margin) / shape - 2 * margin;
  const across = Math.min(MOST_STRETCH, Math.max(1, widest / content.w));
  const down = widest > content.w ? 1 : Math.min(MOST_STRETCH, Math.max(1, highest / content.h));

  const place = <Box extends FloorBox>(box: Box, { w, h } = box as { w: number; h: number }): Box => {
    const { x, y } = boxCenter(box);
    return { ...box, x: (x - content.x) * across - w / 2, y: (y - content.y) * down - h / 2, w, h };
  };
  return {
    ...plan,
    width: content.w * across,
    height: content.h * down,
    tables: plan.tables.map((table) => place(table)),
    objects: plan.objects.map((object) => place(object, stretched(object, across, down))),
  };
}

/** What follows the walls grows with the room, unless it stands askew. */
function stretched(object: FloorPlanObject, across: number, down: number): { w: number; h: number } {
  const { w, h, rot, type } = object;
  const quarters = Math.round(rot / 90);
  if (Math.abs(rot - 90 * quarters) >= 1) return { w, h };
  const [wider, higher] = quarters % 2 ? [down, across] : [across, down];
  if (type === 'zone' || type === 'kitchen') return { w: w * wider, h: h * higher };
  if (type !== 'wall' && type !== 'window' && type !== 'bar') return { w, h };
  return w >= h ? { w: w * wider, h } : { w, h: h * higher };
}

/** Whether a wide room is easier to read lying on its side: on a screen that stands upright. */
export function shouldRotatePlan(room: FloorSize, frame: FloorSize, isAllowed: boolean): boolean {
  if (!isAllowed || frame.height <= frame.width || room.width <= room.height) return false;
  return fitView(room, frame, true).w < fitView(room, frame).w;
}

/** Whether every table could be hit on a screen of this size; stools may be smaller. */
export function planFitsScreen(
  plan: FloorPlan,
  frame: FloorSize,
  { mayTurn = true, fillsScreen = false } = {},
): boolean {
  const side = smallestTableSide(plan.tables);
  if (side === null || frame.width <= 0 || frame.height <= 0) return false;
  const content = fillsScreen ? contentBounds([...plan.tables, ...plan.objects], plan) : null;
  const room = content ? { width: content.w, height: content.h } : plan;
  const fit = fitView(room, frame, shouldRotatePlan(plan, frame, mayTurn));
  return side * viewScale(fit, frame.width) >= MIN_TAP_PX;
}

export function smallestTableSide(tables: readonly FloorPlanTable[]): number | null {
  const sides = tables.filter(({ shape }) => shape !== 'stool').map(({ w, h }) => Math.min(w, h));
  return sides.length ? Math.min(...sides) : null;
}

/** How much a table of this size on the screen can say: 0 its number, 3 everything. */
export const sizeTier = (px: number): 0 | 1 | 2 | 3 => (px < MIN_TAP_PX ? 0 : px < 56 ? 1 : px < 96 ? 2 : 3);
