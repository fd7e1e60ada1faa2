/** Where something stands on a plan: its upper left corner and size before it is turned about its middle. */
export interface FloorBox {
  x: number;
  y: number;
  w: number;
  h: number;
  /** In degrees, clockwise. */
  rot: number;
}

export interface FloorPoint {
  x: number;
  y: number;
}

/** A room, a frame on the screen. */
export interface FloorSize {
  width: number;
  height: number;
}

/** How far apart two tables should stand. */
const GAP = 10;

/** The nearest value on the grid; a whole number where nothing snaps. */
export function snapValue(value: number, grid: number, snap = true): number {
  return snap && grid > 0 ? Math.round(value / grid) * grid : Math.round(value);
}

/** A whole angle from 0 to 359. */
export const normalizeAngle = (degrees: number): number => ((Math.round(degrees) % 360) + 360) % 360;

export function rotatePoint(point: FloorPoint, center: FloorPoint, degrees: number): FloorPoint {
  const angle = (degrees * Math.PI) / 180;
  const [dx, dy] = [point.x - center.x, point.y - center.y];
  return {
    x: center.x + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: center.y + dx * Math.sin(angle) + dy * Math.cos(angle),
  };
}

export const boxCenter = ({ x, y, w, h }: Omit<FloorBox, 'rot'>): FloorPoint => ({
  x: x + w / 2,
  y: y + h / 2,
});

/** Clockwise from the upper left one, of the box made larger by `grow` on each side. */
export function boxCorners(box: FloorBox, grow = 0): FloorPoint[] {
  const [left, top] = [box.x - grow, box.y - grow];
  const [right, bottom] = [box.x + box.w + grow, box.y + box.h + grow];
  const corners = [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
  return box.rot ? corners.map((corner) => rotatePoint(corner, boxCenter(box), box.rot)) : corners;
}

/** The upright box around some points; null around none. */
export function boundsOf(points: readonly FloorPoint[]): Omit<FloorBox, 'rot'> | null {
  if (!points.length) return null;
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
}

/** Whether two boxes, turned as they are, stand closer together than the gap. */
export function boxesOverlap(a: FloorBox, b: FloorBox, gap = GAP): boolean {
  // Most tables are far from most others, which must be found out for all of them while one is moved.
  const [here, there] = [boxCenter(a), boxCenter(b)];
  const reach = (Math.hypot(a.w + gap, a.h + gap) + Math.hypot(b.w + gap, b.h + gap)) / 2;
  if (Math.hypot(here.x - there.x, here.y - there.y) > reach) return false;
  const [one, other] = [boxCorners(a, gap / 2), boxCorners(b, gap / 2)];
  // They are apart when there is a line between them, which then runs along one of their sides.
  return ![one, other].some((corners) =>
    corners.some((from, i) => {
      const to = corners[(i + 1) % corners.length];
      const along = (points: FloorPoint[]) =>
        points.map(({ x, y }) => x * (to.y - from.y) + y * (from.x - to.x));
      const [mine, its] = [along(one), along(other)];
      return Math.max(...mine) <= Math.min(...its) || Math.max(...its) <= Math.min(...mine);
    }),
  );
}

/** The ids of the tables that stand too close to another one. */
export function crowdedTableIds(
  tables: readonly (FloorBox & { id: string })[],
  gap = GAP,
): ReadonlySet<string> {
  const crowded = new Set<string>();
  tables.forEach((table, i) => {
    for (const other of tables.slice(i + 1))
      if (boxesOverlap(table, other, gap)) crowded.add(table.id).add(other.id);
  });
  return crowded;
}

/** The box, moved into the room when a corner stands outside. What is larger than the room stands in its middle. */
export function clampBoxToScene<Box extends FloorBox>(box: Box, { width, height }: FloorSize): Box {
  const bounds = boundsOf(boxCorners(box)) as Omit<FloorBox, 'rot'>;
  const [dx, dy] = [wayInto(bounds.x, bounds.w, width), wayInto(bounds.y, bounds.h, height)];
  return dx || dy ? { ...box, x: box.x + dx, y: box.y + dy } : box;
}

/** In whole steps, so that what stands on whole units stays there. */
function wayInto(start: number, size: number, room: number): number {
  const slack = 1e-6;
  if (size > room + slack) return Math.round((room - size) / 2 - start);
  if (start < -slack) return Math.ceil(-start - slack);
  const beyond = start + size - room;
  return beyond > slack ? -Math.ceil(beyond - slack) : 0;
}
