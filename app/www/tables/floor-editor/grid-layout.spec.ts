/*
 * Checks how tables are spread over a room of 1200 by 800, alone or around others, and how the
 * next table name is counted. Both are plain functions, so no test bed is needed.
 */
import { expect, it } from 'vitest';
import { boxesOverlap } from '../floor/boxes';
import { chairLayout } from '../floor/chairs';
import { TableShape } from '../floor/floor-catalogue';
import { autoGridLayout } from './grid-layout';
import { nextTableName } from './table-names';

const room = { width: 1200, height: 800 };
const desks = (count: number) => Array.from({ length: count }, (_, i) => `d${i}`);
const arrange = (
  count: number,
  shape: TableShape = 'square',
  taken: Parameters<typeof autoGridLayout>[1] = [],
) => autoGridLayout(desks(count), taken, room, () => 't', shape);

// For ten, the step shrinks from about 310 to 266 until 4 columns and 3 rows hold them; the first
// ten of those 12 places give 4, 4 and 2.
it.each([
  ['twelve stand in three rows', 12, 'square', [4, 4, 4]],
  ['ten do too, the last of them shorter', 10, 'square', [4, 4, 2]],
  ['one stands in the middle', 1, 'round', [1]],
  ['as many as there is room for', 99, 'square', [10, 10, 10, 10, 10, 10]],
  ['long ones need more of it', 99, 'rect', [6, 6, 6, 6]],
] as const)('sets tables in even rows, with their chairs in the room: %s', (_, count, shape, rows) => {
  const tables = arrange(count, shape);
  const heights = [...new Set(tables.map(({ y }) => y))];
  expect(heights.map((height) => tables.filter(({ y }) => y === height).length)).toEqual(rows);
  for (const { x, y, w, h } of tables.flatMap((table) => [table, ...chairLayout(table)])) {
    expect(Math.min(x, y)).toBeGreaterThanOrEqual(0);
    expect([x + w <= room.width, y + h <= room.height]).toEqual([true, true]);
  }
});

it('finds the gaps between the tables that stand there', () => {
  const there = arrange(12);
  const more = arrange(30, 'square', there);
  expect(more).toHaveLength(30);
  // Told apart by identity, as `arrange` gives all of them the id `t`.
  expect(
    more.some((table) => [...there, ...more].some((other) => other !== table && boxesOverlap(table, other))),
  ).toBe(false);
});

// The highest number counts, not the first gap: 1, 3 and 7 lead to 8. In `Masa 12a` something
// follows the number, so it is left out.
it.each([
  ['Masa ', ['Masa 1', 'Masa 3', ' Masa 7 ', 'Masa 12a'], 'Masa 8'],
  ['Table ', ['TABLE 1', 'table 8'], 'Table 9'],
  ['Işık ', ['IŞIK 4'], 'Işık 5'],
  ['Masa ', [], 'Masa 1'],
  [' T', ['T1'], 'T2'],
  ['No. (', ['No. (4', 'NoX (9'], 'No. (5'],
])('counts on from the names that begin with "%s"', (prefix, names, next) =>
  expect(nextTableName(names, prefix)).toBe(next),
);

it('skips the numbers that other rooms have', () => {
  // Numbers from elsewhere are only stepped over and do not raise the count: with no names here, 1
  // and 2 are skipped and 3 is free, although 4 is taken.
  const elsewhere = ['MASA 1', 'Masa 2', 'Masa 4', 'Bar 3'];
  expect([[], ['Masa 3'], ['Masa 7']].map((names) => nextTableName(names, 'Masa ', elsewhere))).toEqual([
    'Masa 3',
    'Masa 5',
    'Masa 8',
  ]);
});
