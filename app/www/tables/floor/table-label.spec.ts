/*
 * Checks how the name, amount, captions and icon of a table are sized and stacked around its
 * middle, from large tables down to tiny ones.
 */
import { expect, it } from 'vitest';
import { layLabel } from './table-label';

const said = {
  name: 'Masa 12',
  amount: '₺1.265,50',
  captions: ['38 dk', '4 kişi'],
  icon: 'ordered' as const,
};

it.each([
  ['a large table', 140, ['Masa 12', '₺1.265,50', '38 dk · 4 kişi']],
  ['a small one', 60, ['12', '₺1.265,50', '38 dk', '4 kişi']],
])('fits what is said into %s', (_, side, texts) => {
  // At a side of 60 there are 52 pixels for text: the name would need about 64 at size 16 and is
  // shortened, and the captions go one below the other.
  const { lines, icon } = layLabel(said, { width: side, height: side, isOval: false });
  expect(lines.map(({ text }) => text)).toEqual(texts);
  const rows = [icon!, ...lines];
  expect(Math.max(...rows.map(({ y, size }) => Math.abs(y) + size / 2))).toBeLessThan(side / 2);
  expect(rows.every(({ y }, i) => !i || y > rows[i - 1].y)).toBe(true);
});

it('puts the icon beside the name where a table is wide and low', () => {
  // Icon, gap and name take about 87 of the 100 pixels across, so they share a row and nothing has
  // to shrink.
  const { icon, lines } = layLabel({ ...said, captions: [] }, { width: 108, height: 42, isOval: false });
  expect(icon!.y).toBe(lines[0].y);
  expect(icon!.x).toBeGreaterThan(-54 + icon!.size / 2);
  expect(lines.map(({ size }) => size)).toEqual([17, 14]);
});

it.each([
  ['Masa 12', '12'],
  ['Teras', 'Ter'],
  ['B4', 'B4'],
])('shortens "%s" to "%s"', (name, short) => {
  const { lines } = layLabel({ name }, { width: 30, height: 30, isOval: true });
  expect(lines[0].text).toBe(short);
  const tiny = layLabel({ name }, { width: 6, height: 6, isOval: true });
  expect(tiny.lines[0].size).toBeGreaterThanOrEqual(11);
});
