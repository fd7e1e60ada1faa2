import { labDistance, parseOklch, toLab } from '../oklch-color';
import { PICKER_HUE_PALETTE, PICKER_NEUTRALS } from './picker-palette';

/** A short mark that is written on the dot nearest to its colour. */
export interface PickerMark {
  abbr: string;
  value: string;
}

/** One dot of the palette: its column is its hue, its row its shade. */
export interface PaletteCell {
  value: string;
  hue: number;
  shade: number;
  dark: boolean;
  marks: string;
  selected: boolean;
}

const PICKER_MARK_DISTANCE = 0.02;
const PICKER_SELECT_DISTANCE = 0.01;

const dots = [...PICKER_HUE_PALETTE, PICKER_NEUTRALS].flatMap((shades, hue) =>
  shades.map((value, shade) => {
    const color = parseOklch(value);
    return { value, hue, shade, dark: !!color && color.l < 0.62, point: color && toLab(color) };
  }),
);

export function paletteCells(selected: string, marks: readonly PickerMark[]): PaletteCell[] {
  const chosen = nearestDot(selected, PICKER_SELECT_DISTANCE);
  const marksOf = new Map<number, string>();
  for (const { abbr, value } of marks) {
    const at = nearestDot(value, PICKER_MARK_DISTANCE);
    const first = marksOf.get(at);
    marksOf.set(at, first ? `${first.replace('+', '')}+` : abbr);
  }
  return dots.map(({ value, hue, shade, dark }, at) => ({
    value,
    hue,
    shade,
    dark,
    marks: marksOf.get(at) ?? '',
    selected: at === chosen,
  }));
}

/** -1 when no dot is that close. */
function nearestDot(value: string, within: number): number {
  const color = parseOklch(value);
  if (!color) return -1;
  const point = toLab(color);
  let nearest = -1;
  dots.forEach((dot, at) => {
    const distance = dot.point ? labDistance(dot.point, point) : Infinity;
    if (distance >= within) return;
    within = distance;
    nearest = at;
  });
  return nearest;
}
