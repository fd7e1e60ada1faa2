import { FloorBox, FloorPoint, FloorSize, boxesOverlap } from '../floor/boxes';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { FloorPlanTable } from '../floor/floor-plan';

/** Between two tables, for the chairs of both and whoever sits there. To the wall half of it is enough. */
const AIR = 40;
/** How finely a crowded room is searched for the gaps that are left. */
const SEARCH_STEP = 20;

type HasRoom = (place: FloorPoint) => boolean;

/** Tables for these desks, in even rows over the whole room. Those that find no place are missing at the end. */
export function autoGridLayout(
  deskIds: readonly string[],
  taken: readonly FloorBox[],
  room: FloorSize,
  newId: () => string,
  shape: TableShape = 'square',
): FloorPlanTable[] {
  const { w, h, seats } = TABLE_SHAPES[shape];
  const boxAt = ({ x, y }: FloorPoint) => ({
    x: Math.round(x - w / 2),
    y: Math.round(y - h / 2),
    w,
    h,
    rot: 0,
  });
  const hasRoom = (place: FloorPoint) => !taken.some((other) => boxesOverlap(boxAt(place), other, AIR / 2));
  const side = Math.max(w, h) + AIR;
  const inRows = evenRows(deskIds.length, side, room, hasRoom);
  const places = inRows.length < deskIds.length ? gaps(deskIds.length, side, room, hasRoom) : inRows;
  return deskIds.slice(0, places.length).map((desk_id, i) => {
    const box = boxAt(places[i]);
    return { id: newId(), desk_id, shape, ...box, seats, chairs: true, label: null, color: null };
  });
}

/** The widest rows that hold so many; the narrowest that there are when none does. */
function evenRows(count: number, side: number, { width, height }: FloorSize, hasRoom: HasRoom): FloorPoint[] {
  for (let step = Math.sqrt((width * height) / count); ; step *= 0.95) {
    const [columns, rows] = [width, height].map((length) => Math.floor(length / Math.max(step, side)));
    const places = Array.from({ length: columns * rows }, (_, i) => ({
      x: ((i % columns) + 0.5) * (width / columns),
      y: (Math.floor(i / columns) + 0.5) * (height / rows),
    })).filter(hasRoom);
    if (places.length >= count || step <= side) return places;
  }
}

/** Wherever there is room between what stands there already. */
function gaps(count: number, side: number, { width, height }: FloorSize, hasRoom: HasRoom): FloorPoint[] {
  const places: FloorPoint[] = [];
  const isApart = (x: number, y: number) =>
    places.every((other) => Math.max(Math.abs(other.x - x), Math.abs(other.y - y)) >= side);
  for (let y = side / 2; y <= height - side / 2; y += SEARCH_STEP)
    for (let x = side / 2; x <= width - side / 2; x += SEARCH_STEP)
      if (places.length < count && isApart(x, y) && hasRoom({ x, y })) places.push({ x, y });
  return places;
}
