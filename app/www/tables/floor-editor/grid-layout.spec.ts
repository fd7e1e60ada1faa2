import { expect, it } from 'vitest';
import { autoGridLayout } from './grid-layout';
import { nextTableName } from './table-names';

it('sets tables row by row, around those that stand there, until the room is full', () => {
  const room = { width: 1200, height: 800 };
  const desks = Array.from({ length: 99 }, (_, i) => `d${i}`);
  let ids = 0;
  const newId = () => `t${++ids}`;
  const [first] = autoGridLayout(['d'], [], room, newId);
  expect(first).toMatchObject({ x: 40, y: 40, shape: 'square', seats: 2 });
  expect(autoGridLayout(['e'], [first], room, newId)).toMatchObject([{ x: 160, y: 40, desk_id: 'e' }]);
  expect(autoGridLayout(desks, [], room, newId)).toHaveLength(60);
  expect(autoGridLayout(desks, [], room, newId, 'rect')).toHaveLength(24);
  expect(autoGridLayout(desks, [], { width: 100, height: 100 }, newId)).toEqual([]);
});

it.each([
  ['Masa ', ['Masa 1', 'Masa 3', ' Masa 7 ', 'Masa 12a', 'masa 19'], 'Masa 8'],
  ['Masa ', [], 'Masa 1'],
  ['No. (', ['No. (4', 'NoX (9'], 'No. (5'],
])('counts on from the names that begin with "%s"', (prefix, names, next) =>
  expect(nextTableName(names, prefix)).toBe(next),
);
