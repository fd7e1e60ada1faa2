import { FloorBox, FloorSize, boxesOverlap } from '../floor/boxes';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { FloorPlanTable } from '../floor/floor-plan';

/** The air around each table, and from the wall. */
const MARGIN = 40;

/** Tables for these desks, row by row wherever they find room. Those that find none are missing at the end. */
export function autoGridLayout(
  deskIds: readonly string[],
  taken: readonly FloorBox[],
  room: FloorSize,
  newId: () => string,
  shape: TableShape = 'square',
  margin = MARGIN,
): FloorPlanTable[] {
  const { w, h, seats } = TABLE_SHAPES[shape];
  const step = Math.max(w, h) + margin;
  const placed: FloorPlanTable[] = [];
  for (let y = margin; y + h <= room.height; y += step) {
    for (let x = margin; x + w <= room.width; x += step) {
      const desk_id = deskIds[placed.length];
      if (desk_id === undefined) return placed;
      const box = { x, y, w, h, rot: 0 };
      if ([...taken, ...placed].some((other) => boxesOverlap(box, other, margin / 2))) continue;
      placed.push({ id: newId(), desk_id, shape, ...box, seats, chairs: true, label: null, color: null });
    }
  }
  return placed;
}
