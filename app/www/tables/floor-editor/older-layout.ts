/*
 * Turns a layout stored on the device into tables, walls and texts of the current plan. The stored
 * text is parsed first, which tells whether there is anything to bring over; the import then
 * converts the entries one by one, scaled to the default scene. Entries stay unchecked until that
 * second step, where one that lacks a needed number is left out without stopping the others.
 */
import { ServerRecord, listOf, numberOf, recordOf } from '../../core/records/server-record';
import { normalizeAngle } from '../floor/boxes';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { DEFAULT_SCENE, FloorPlanObject, FloorPlanTable } from '../floor/floor-plan';

/** What earlier versions kept on the device, in a room of 1400 units. */
export interface LegacyFloorLayout {
  items: readonly unknown[];
  /** Walls. */
  lines: readonly unknown[];
  labels: readonly unknown[];
}

/**
 * With a scene 1200 wide, 70 becomes 60.
 */
const SCALE = DEFAULT_SCENE.width / 1400;
const scaled = (value: number): number => Math.round(value * SCALE);

/** Null for what is no such layout, or an empty one. */
export function readLegacyLayout(text: string | null): LegacyFloorLayout | null {
  let stored: ServerRecord | null = null;
  try {
    stored = recordOf(JSON.parse(text ?? 'null'));
  } catch {
    // Nothing of ours.
  }
  // A list that is missing counts as empty, and so do all three when the text could not be parsed.
  const [items, lines, labels] = ['items', 'lines', 'labels'].map((name) => listOf(stored?.[name]));
  return items.length + lines.length + labels.length ? { items, lines, labels } : null;
}

/** The same room as a plan of today, with tables for those desks that still exist. */
export function importLegacyLayout(
  { items, lines, labels }: LegacyFloorLayout,
  deskIds: ReadonlySet<string>,
  newId: () => string,
): { tables: FloorPlanTable[]; objects: FloorPlanObject[] } {
  // A copy, because each desk that gets a table is taken out of it: the first usable entry for a
  // desk wins.
  const free = new Set(deskIds);
  const tables = items.flatMap((item) => {
    const table = tableOf(recordOf(item) ?? {}, free, newId);
    if (table) free.delete(table.desk_id);
    return table ?? [];
  });
  const walls = lines.flatMap((line) => wallOf(recordOf(line) ?? {}, newId) ?? []);
  const texts = labels.flatMap((label) => textObjectOf(recordOf(label) ?? {}, newId) ?? []);
  return { tables, objects: [...walls, ...texts] };
}

function tableOf(item: ServerRecord, free: ReadonlySet<string>, newId: () => string): FloorPlanTable | null {
  const desk_id = String(item['deskId']);
  const place = numbersOf(item, 'x', 'y', 'w', 'h');
  if (!place || !free.has(desk_id)) return null;
  const [x, y, width, height] = place.map(scaled);
  const shape: TableShape =
    item['shape'] === 'circle' ? 'round' : item['shape'] === 'rectangle' ? 'rect' : 'square';
  // No side goes below 30. Square and round tables then take the longer side for both: 60 by 80
  // scales to 51 by 69 and becomes 69 by 69.
  const [w, h] = [Math.max(30, width), Math.max(30, height)];
  const sides = shape === 'rect' ? { w, h } : { w: Math.max(w, h), h: Math.max(w, h) };
  const rot = normalizeAngle(numberOf(item['rotation']) ?? 0);
  const { seats } = TABLE_SHAPES[shape];
  return { id: newId(), desk_id, shape, x, y, ...sides, rot, seats, chairs: true, label: null, color: null };
}

function wallOf(line: ServerRecord, newId: () => string): FloorPlanObject | null {
  const ends = numbersOf(line, 'x1', 'y1', 'x2', 'y2');
  if (!ends) return null;
  const [x1, y1, x2, y2] = ends.map((end) => end * SCALE);
  const length = Math.hypot(x2 - x1, y2 - y1);
  if (length < 4) return null;
  const h = Math.max(6, Math.round((numberOf(line['stroke']) ?? 6) * SCALE * 2));
  // The box lies flat around the middle of the line and is turned by rot: ends (0, 0) and (0, 600)
  // with h 10 give x -300, y 295, w 600, rot 90.
  return {
    id: newId(),
    type: 'wall',
    x: Math.round((x1 + x2 - length) / 2),
    y: Math.round((y1 + y2 - h) / 2),
    w: Math.round(length),
    h,
    rot: normalizeAngle((Math.atan2(y2 - y1, x2 - x1) * 180) / Math.PI),
    text: null,
    color: null,
  };
}

function textObjectOf(label: ServerRecord, newId: () => string): FloorPlanObject | null {
  const place = numbersOf(label, 'x', 'y');
  const text = label['text'];
  if (!place || typeof text !== 'string' || !text.trim()) return null;
  const [x, y] = place.map(scaled);
  // The default 16 scales to about 13.7. The box is estimated from it, at 0.6 of the size for each
  // character.
  const size = Math.max(12, (numberOf(label['size']) ?? 16) * SCALE);
  const w = Math.max(60, Math.round(text.length * size * 0.6));
  const h = Math.round(size * 1.6);
  return { id: newId(), type: 'text', x, y, w, h, rot: 0, text: text.trim().slice(0, 40), color: null };
}

/** Null unless each of them is there. */
function numbersOf(record: ServerRecord, ...names: string[]): number[] | null {
  const numbers = names.map((name) => numberOf(record[name])).filter((number) => number !== null);
  return numbers.length === names.length ? numbers : null;
}
