/*
 * Reads the cell texts of an .xlsx workbook without a spreadsheet library. The archive is unpacked
 * into a map of XML texts, and regular expressions then pick rows, cells and values out of these.
 * Cells may refer to the shared strings by index, so that table is built before any sheet is read.
 */
import { inflateRawSync } from 'node:zlib';

/** The sheets of an .xlsx file, each as rows of cell texts. Throws when the file is none. */
export function readSheets(file: Buffer): string[][][] {
  const parts = unzip(file);
  const shared = elements(parts.get('xl/sharedStrings.xml') ?? '', 'si').map(({ content }) =>
    textIn(content),
  );
  return [...parts.keys()]
    .filter((name) => /^xl\/worksheets\/[^/]+\.xml$/.test(name))
    .sort()
    .map((name) => rowsOf(parts.get(name) ?? '', shared));
}

function rowsOf(sheet: string, shared: string[]): string[][] {
  const rows: string[][] = [];
  for (const row of elements(sheet, 'row')) {
    const cells: string[] = [];
    for (const cell of elements(row.content, 'c')) {
      const value = elements(cell.content, 'v')[0]?.content ?? '';
      // A cell at "C5" goes to column 2; one without a reference follows the last.
      const column = columnOf(/\br="([A-Z]+)/.exec(cell.attributes)?.[1]) ?? cells.length;
      if (/\bt="s"/.test(cell.attributes)) cells[column] = shared[Number(value)] ?? '';
      else cells[column] = /\bt="inlineStr"/.test(cell.attributes) ? textIn(cell.content) : plain(value);
    }
    // Empty rows and cells are left out of the file, but people count them.
    const number = Number(/\br="(\d+)"/.exec(row.attributes)?.[1] ?? rows.length + 1);
    // Array.from visits the holes that map would skip, so cells in A and C alone give three texts,
    // the middle one empty.
    rows[number - 1] = Array.from(cells, (text) => (text ?? '').trim());
  }
  return Array.from(rows, (row) => row ?? []);
}

/** "A" is 0, "AB" is 27. */
function columnOf(letters: string | undefined): number | undefined {
  if (!letters) return undefined;
  // Letters are digits from 1 to 26: "AB" is 1 * 26 + 2, less 1.
  return [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;
}

function textIn(content: string): string {
  return elements(content, 't')
    .map((text) => plain(text.content))
    .join('');
}

function elements(xml: string, name: string): { attributes: string; content: string }[] {
  // A space, slash or bracket must follow the name, so "c" doesn't match "cols". Content ends at
  // the first closing tag, so an element must not contain its own kind.
  const pattern = new RegExp(`<(?:\\w+:)?${name}(\\s[^>]*?)?(?:/>|>([\\s\\S]*?)</(?:\\w+:)?${name}>)`, 'g');
  return [...xml.matchAll(pattern)].map(([, attributes = '', content = '']) => ({ attributes, content }));
}

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function plain(text: string): string {
  // The leading 0 makes "x41" the number 0x41 and leaves "65" decimal. Unknown names stay as
  // written.
  return text.replace(/&(#x?[\da-f]+|\w+);/gi, (whole, name: string) =>
    name.startsWith('#') ? String.fromCodePoint(Number(`0${name.slice(1)}`)) : (entities[name] ?? whole),
  );
}

/** The files of a zip archive as texts, found through the directory at its end. */
function unzip(file: Buffer): Map<string, string> {
  const end = file.lastIndexOf('PK\x05\x06', undefined, 'latin1');
  if (end < 0) throw new Error('not a zip archive');
  const parts = new Map<string, string>();
  let at = file.readUInt32LE(end + 16);
  for (let left = file.readUInt16LE(end + 10); left > 0; left--) {
    const method = file.readUInt16LE(at + 10);
    const size = file.readUInt32LE(at + 20);
    const [nameLength, extraLength, commentLength] = [28, 30, 32].map((offset) =>
      file.readUInt16LE(at + offset),
    );
    const name = file.toString('utf8', at + 46, at + 46 + nameLength!);
    const head = file.readUInt32LE(at + 42);
    // The local header has its own name and extra lengths, which may differ from the directory's.
    const start = head + 30 + file.readUInt16LE(head + 26) + file.readUInt16LE(head + 28);
    const content = file.subarray(start, start + size);
    parts.set(name, (method === 8 ? inflateRawSync(content) : content).toString('utf8'));
    at += 46 + nameLength! + extraLength! + commentLength!;
  }
  return parts;
}
