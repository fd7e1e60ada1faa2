import { DeskIconName, deskIcons } from '../desk-menu/desk-icon.component';

/** A line of text in the middle of a table, in pixels. */
export interface LabelLine {
  text: string;
  look: 'name' | 'amount' | 'caption';
  size: number;
  /** Its middle, from that of the table. */
  x: number;
  y: number;
}

export interface TableLabel {
  lines: readonly LabelLine[];
  icon: { drawing: { body: string; lines: string }; size: number; x: number; y: number } | null;
}

interface Said {
  name: string;
  amount?: string;
  /** Side by side where there is room for it, else one below the other. */
  captions?: readonly string[];
  icon?: DeskIconName | null;
}

/** The table as it stands on the screen, in pixels. */
interface Place {
  width: number;
  height: number;
  /** There is less room above and below its middle. */
  isOval: boolean;
}

/** How wide a letter is on average, as part of its height. */
const LETTER = 0.57;
const LINE = 1.2;
/** Between the name and an icon beside it. */
const GAP = 4;
/** A table without its number is no help, so the name may stand out over the edge of a tiny one. */
const LEAST_NAME = 11;

/** Sets what a table says as large as the table has room. */
export function layLabel(said: Said, { width, height, isOval }: Place): TableLabel {
  const side = Math.min(width, height);
  const grown = (part: number, least: number, most: number) => Math.min(most, Math.max(least, part * side));
  const room = (isOval ? 0.88 : 1) * width - 8;
  const line = (text: string, look: LabelLine['look'], size: number) => ({
    text,
    look,
    size: Math.max(look === 'name' ? LEAST_NAME : 1, Math.min(size, room / widthOf(text, 1))),
  });
  const lines = [
    line(nameFor(said.name, room, 16), 'name', grown(0.2, 17, 28)),
    ...(said.amount ? [line(said.amount, 'amount', grown(0.17, 14, 24))] : []),
    ...inRows(said.captions ?? [], room).map((text) => line(text, 'caption', grown(0.11, 13, 16))),
  ];
  const [{ text: name, size: nameSize }] = lines;
  const iconSize = said.icon ? grown(0.2, 15, 32) : 0;
  // On a wide, low table there is more room beside the name than above it.
  const [across, nameWidth] = [iconSize + GAP, widthOf(name, nameSize)];
  const isBeside = iconSize > 0 && !isOval && width > 2 * height && across + nameWidth <= room;
  const above = isBeside ? 0 : iconSize;
  const needed = lines.reduce((sum, { size }) => sum + LINE * size, above);
  const shrink = Math.min(1, Math.max((height - 4) / needed, LEAST_NAME / nameSize));
  let top = (-needed * shrink) / 2;
  const middleOfNext = (size: number) => (top += size * shrink) - (size * shrink) / 2;
  const iconPlace = { x: isBeside ? (-(nameWidth + GAP) * shrink) / 2 : 0, y: middleOfNext(above) };
  const laid = lines.map(({ size, ...rest }, i) => ({
    ...rest,
    size: size * shrink,
    x: isBeside && !i ? (across * shrink) / 2 : 0,
    y: middleOfNext(LINE * size),
  }));
  if (isBeside) iconPlace.y = laid[0].y;
  const icon = said.icon ? { drawing: deskIcons[said.icon], size: iconSize * shrink, ...iconPlace } : null;
  return { icon, lines: laid };
}

function inRows(captions: readonly string[], room: number): readonly string[] {
  const row = captions.join(' · ');
  return row && widthOf(row, 13) <= room ? [row] : captions;
}

/** The whole name where it can be read, else what tells the table from its neighbours. */
const nameFor = (name: string, room: number, size: number): string =>
  widthOf(name, size) <= room ? name : shortName(name);

export function shortName(name: string): string {
  const letters = [...name];
  return letters.length <= 4 ? name : (/\d+/.exec(name)?.[0] ?? letters.slice(0, 3).join(''));
}

const widthOf = (text: string, size: number): number => [...text].length * LETTER * size;
