/*
 * Checks that text without a usable layout gives null, and that a filled layout becomes tables,
 * walls and texts, with places and sizes scaled by 1200/1400.
 */
import { expect, it } from 'vitest';
import { importLegacyLayout, readLegacyLayout } from './older-layout';

it.each([null, 'x', '[]', '{"items":[],"lines":[]}'])('offers nothing for %s', (text) =>
  expect(readLegacyLayout(text)).toBeNull(),
);

it('draws an older layout anew: its desks once each, walls, and texts', () => {
  const item = { deskId: 'a', x: 70, y: 140, w: 60, h: 80 };
  const layout = readLegacyLayout(
    JSON.stringify({
      items: [
        { ...item, deskId: 'gone' },
        { ...item, x: 'left' },
        { ...item, shape: 'circle', rotation: -90 },
        item,
        { ...item, deskId: 'b', shape: 'rectangle', w: 140, h: 7 },
      ],
      lines: [
        { x1: 0, y1: 0, x2: 0, y2: 700 },
        { x1: 0, y1: 0, x2: 4, y2: 0 },
      ],
      labels: [
        { x: 7, y: 7, text: ` ${'Bahçe '.repeat(9)}` },
        { x: 7, y: 7, text: ' ' },
      ],
    }),
  );
  let ids = 0;
  const { tables, objects } = importLegacyLayout(layout!, new Set(['a', 'b']), () => `e${++ids}`);
  // The unknown desk, the x that is no number and the second entry for desk a are dropped. A side
  // of 80 becomes 69, and one of 7 is raised to 30.
  expect(tables).toMatchObject([
    { id: 'e1', desk_id: 'a', shape: 'round', x: 60, y: 120, w: 69, h: 69, rot: 270, seats: 4 },
    { id: 'e2', desk_id: 'b', shape: 'rect', w: 120, h: 30 },
  ]);
  // The line of 700 becomes 600 long, so y is (0 + 600 - 10) / 2 = 295. The other is shorter than
  // 4 and left out.
  expect(objects).toMatchObject([
    { type: 'wall', x: -300, y: 295, w: 600, h: 10, rot: 90 },
    { type: 'text', x: 6, y: 6 },
  ]);
  expect(objects[1].text).toHaveLength(40);
});
