export interface DeskTile {
  number: number;
  x: number;
  y: number;
}

export interface DeskLayout {
  tiles: DeskTile[];
  width: number;
  height: number;
  /** How many desks found no room, and where to say so. */
  more: number;
  moreY: number;
}

const ROW_GAP = 16;

/** Up to three rows of desks in the middle of a frame of 320 × 200. */
export function layOutDesks(count: number, height: number): DeskLayout {
  const desks = Math.max(1, Math.trunc(count) || 1);
  const most = desks <= 6 ? 3 : desks <= 12 ? 4 : 6;
  const [width, gap] = most === 6 ? [36, 10] : [46, 14];
  const shown = Math.min(desks, 3 * most);
  const columns = Math.min(shown, most);
  const rows = Math.ceil(shown / columns);
  const left = (320 - (columns * width + (columns - 1) * gap)) / 2;
  const top = 100 - (rows * height + (rows - 1) * ROW_GAP) / 2;
  return {
    tiles: Array.from({ length: shown }, (_, i) => ({
      number: i + 1,
      x: left + (i % columns) * (width + gap),
      y: top + Math.floor(i / columns) * (height + ROW_GAP),
    })),
    width,
    height,
    more: desks - shown,
    moreY: top + rows * (height + ROW_GAP) + 10,
  };
}
