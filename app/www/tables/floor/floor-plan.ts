import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { readChoice } from '../../core/settings/setting-values';
import { FloorBox, FloorSize, boundsOf, boxCenter, boxCorners, clampBoxToScene } from './boxes';
import { ALL_FLOOR_COLORS, FloorColor } from './floor-colors';

/** The drawing of one room. A unit is about a centimetre: x grows to the right, y downwards. */
export interface FloorPlan {
  _id?: string;
  /** The saloon. */
  room_id?: string;
  /** Grows with every save; 0 for a room that was never drawn. */
  version: number;
  width: number;
  height: number;
  /** The step to which the editor snaps. */
  grid: number;
  tables: readonly FloorPlanTable[];
  objects: readonly FloorPlanObject[];
}

export interface FloorPlanTable extends FloorBox {
  id: string;
  /** The desk that stands here. Before it is saved, a new one has an id that begins with "new:". */
  desk_id: string;
  /** One of `TABLE_SHAPES`, or what a later version calls its own. */
  shape: string;
  seats: number;
  chairs: boolean;
  /** Stands on the plan in place of the desk's name. */
  label: string | null;
  color: FloorColor | null;
}

export interface FloorPlanObject extends FloorBox {
  id: string;
  /** One of `FLOOR_OBJECTS`, or what a later version calls its own. */
  type: string;
  text: string | null;
  color: FloorColor | null;
}

/** The room of a saloon that nobody has drawn yet. */
export const DEFAULT_SCENE = { width: 1200, height: 800, grid: 10 } as const;

const LARGEST_ROOM = 5000;
/** Between a wall that has moved and what stands there. */
const AIR = 20;
/** Things stand on whole units, their middles need not. */
const SLACK = 1;

/** Null where there is no plan. Further fields stay as the server sent them. */
export function readFloorPlan(value: unknown): FloorPlan | null {
  const record = recordOf(value);
  if (!record) return null;
  return withRoomForAll({
    ...record,
    version: sizeOf(record['version'], 0),
    width: sizeOf(record['width'], DEFAULT_SCENE.width),
    height: sizeOf(record['height'], DEFAULT_SCENE.height),
    grid: sizeOf(record['grid'], DEFAULT_SCENE.grid),
    tables: listOf(record['tables']).map(readTable),
    objects: listOf(record['objects']).map(readObject),
  });
}

/**
 * Layouts that were brought over from earlier versions may be larger than their room. Nobody would find the tables behind
 * the wall, so the wall moves.
 */
export function withRoomForAll<Plan extends Pick<FloorPlan, 'width' | 'height' | 'tables' | 'objects'>>(
  plan: Plan,
): Plan {
  const isOutside = (box: FloorBox, { width, height }: FloorSize) => {
    const { x, y } = boxCenter(box);
    return x < -SLACK || y < -SLACK || x > width + SLACK || y > height + SLACK;
  };
  const outside = [...plan.tables, ...plan.objects].filter((box) => isOutside(box, plan));
  const bounds = boundsOf(outside.flatMap((box) => boxCorners(box)));
  if (!bounds) return plan;
  const upTo = (end: number) => Math.min(LARGEST_ROOM, Math.ceil(end) + AIR);
  const room = {
    width: Math.max(plan.width, upTo(bounds.x + bounds.w)),
    height: Math.max(plan.height, upTo(bounds.y + bounds.h)),
  };
  const moveIn = <Box extends FloorBox>(box: Box) =>
    isOutside(box, room) ? clampBoxToScene(box, room) : box;
  return { ...plan, ...room, tables: plan.tables.map(moveIn), objects: plan.objects.map(moveIn) };
}

function readTable(value: unknown): FloorPlanTable {
  const record = recordOf(value) ?? {};
  return {
    ...record,
    ...readBox(record, 80),
    id: textOf(record['id']),
    desk_id: textOf(record['desk_id']),
    shape: textOf(record['shape']),
    seats: sizeOf(record['seats'], 2),
    chairs: record['chairs'] !== false,
    label: textOf(record['label']) || null,
    color: readChoice<FloorColor | ''>(record['color'], ALL_FLOOR_COLORS, '') || null,
  };
}

function readObject(value: unknown): FloorPlanObject {
  const record = recordOf(value) ?? {};
  return {
    ...record,
    ...readBox(record, 40),
    id: textOf(record['id']),
    type: textOf(record['type']),
    text: textOf(record['text']) || null,
    color: readChoice<FloorColor | ''>(record['color'], ALL_FLOOR_COLORS, '') || null,
  };
}

const readBox = (record: Readonly<Record<string, unknown>>, side: number): FloorBox => ({
  x: sizeOf(record['x'], 0),
  y: sizeOf(record['y'], 0),
  w: sizeOf(record['w'], side),
  h: sizeOf(record['h'], side),
  rot: sizeOf(record['rot'], 0),
});

/** Nothing written down counts as 0; what is missing or no number takes the default. */
function sizeOf(value: unknown, otherwise: number): number {
  const size = value === undefined ? NaN : Number(value);
  return Number.isFinite(size) ? size : otherwise;
}
