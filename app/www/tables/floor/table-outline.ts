import { box as roundedBox } from '../../shell/drawings/outlines';
import { chairLayout } from './chairs';
import { FloorBox } from './boxes';
import { FloorPlanTable } from './floor-plan';

type Sides = Omit<FloorBox, 'rot'>;

const BENCH = 22;

/** Whatever has no corners. */
export const isOval = (shape: string): boolean => ['round', 'oval', 'stool'].includes(shape);

/** The edge of a table, or of a ring around it, as an SVG path. A booth's table stands between its benches. */
export function tableOutline(box: Sides, shape: string, grow = 0): string {
  const { x, y, w, h } = grow ? box : tableTop(box, shape);
  if (isOval(shape)) {
    const [rx, ry] = [Math.max(0, w / 2 + grow), Math.max(0, h / 2 + grow)];
    const arc = `a${rx} ${ry} 0 0 1`;
    return `M${x + w / 2 - rx} ${y + h / 2}${arc} ${2 * rx} 0${arc} ${-2 * rx} 0z`;
  }
  const corner = Math.max(0, Math.min(10, Math.min(w, h) / 5) + grow);
  return roundedBox(x - grow, y - grow, w + 2 * grow, h + 2 * grow, corner);
}

const tableTop = (box: Sides, shape: string): Sides =>
  shape === 'booth'
    ? { x: box.x + 8, y: box.y + BENCH + 6, w: box.w - 16, h: Math.max(10, box.h - 2 * (BENCH + 6)) }
    : box;

/** The place for words: in a booth, a little more than the table between the benches. */
export const labelRoom = ({ w, h }: Sides, shape: string): Pick<Sides, 'w' | 'h'> =>
  shape === 'booth' ? { w: w - 16, h: Math.max(10, h - 2 * BENCH - 6) } : { w, h };

/** Everything that one sits on, drawn with a broad, round pen. */
export function seatsOutline(table: FloorPlanTable): string {
  return chairLayout(table)
    .map(({ cx, cy, w, h, rot }) => {
      const reach = Math.abs(w - h) / 2;
      const angle = ((rot + (h > w ? 90 : 0)) * Math.PI) / 180;
      const [dx, dy] = [reach * Math.cos(angle), reach * Math.sin(angle)];
      return `M${cx - dx} ${cy - dy}L${cx + dx} ${cy + dy}`;
    })
    .join('');
}

export const benchesOutline = ({ x, y, w, h, shape }: FloorPlanTable): string =>
  shape === 'booth' ? roundedBox(x, y, w, BENCH, 8) + roundedBox(x, y + h - BENCH, w, BENCH, 8) : '';
