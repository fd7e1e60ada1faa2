import { FloorBox, boxCenter } from './boxes';
import { FloorPlanTable } from './floor-plan';

/** A chair in the frame of a table that stands upright, with its middle, about which it is turned. */
export interface Chair extends FloorBox {
  cx: number;
  cy: number;
}

const LONG = 24;
const DEEP = 12;
const GAP = 5;
const MOST = 20;

/** Clockwise from the top around round tables; along the long sides first, then at the ends of the others. */
export function chairLayout(table: FloorPlanTable): Chair[] {
  const { shape, seats, chairs } = table;
  if (!chairs || shape === 'stool' || shape === 'booth') return [];
  const count = Math.min(MOST, Math.max(0, Math.round(seats)));
  if (shape === 'round' || shape === 'oval') return around(table, count);
  if (shape !== 'square') return alongSides(table, count, count > 6 ? 2 : 0);
  return alongSides(table, count, Math.min(2, count));
}

function around(table: FloorPlanTable, count: number): Chair[] {
  const { x, y } = boxCenter(table);
  const away = GAP + DEEP / 2;
  return Array.from({ length: count }, (_, i) => {
    const degrees = -90 + (i * 360) / count;
    const angle = (degrees * Math.PI) / 180;
    const [cx, cy] = [x + (table.w / 2 + away) * Math.cos(angle), y + (table.h / 2 + away) * Math.sin(angle)];
    return { x: cx - LONG / 2, y: cy - DEEP / 2, w: LONG, h: DEEP, rot: degrees + 90, cx, cy };
  });
}

function alongSides(table: FloorPlanTable, count: number, atEnds: number): Chair[] {
  const { x, y, w, h } = table;
  const row = (chairs: number, top: number) =>
    Array.from({ length: chairs }, (_, i) =>
      upright(x + (w * (i + 0.5)) / chairs - LONG / 2, top, LONG, DEEP),
    );
  const ends = [x - GAP - DEEP, x + w + GAP].map((left) => upright(left, y + h / 2 - LONG / 2, DEEP, LONG));
  const rest = count - atEnds;
  return [
    ...row(Math.ceil(rest / 2), y - GAP - DEEP),
    ...row(Math.floor(rest / 2), y + h + GAP),
    ...ends.slice(0, atEnds),
  ];
}

const upright = (x: number, y: number, w: number, h: number): Chair => ({
  x,
  y,
  w,
  h,
  rot: 0,
  cx: x + w / 2,
  cy: y + h / 2,
});
