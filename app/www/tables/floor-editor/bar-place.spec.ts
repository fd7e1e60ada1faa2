/*
 * Checks where the bar lands, with numbers that follow from its size of 280 by 52 and the gap of
 * 10.
 */
import { expect, it } from 'vitest';
import { barPlace } from './bar-place';

const canvas = { x: 0, y: 0, w: 600, h: 600 };
const room = { x: 0, y: 100, w: 600, h: 400 };
const at = (y: number) => ({ x: 280, y, w: 40, h: 40 });

// For the table at 250 the places are 300, 158, 510 and 38. With a full canvas each hides one
// table, and the first wins a tie.
it.each([
  ['below the selection', 250, [], 300],
  ['above it and its knob, when a table stands below', 250, [320], 158],
  ['outside the room, when tables stand on both sides', 250, [320, 180], 510],
  ['where it hides the least, when the canvas is full', 250, [320, 180, 540, 60], 300],
  ['above the lowest table of a full canvas', 550, [], 458],
])('sets the bar %s', (_, selected, others, top) => {
  const place = barPlace(at(selected), { others: others.map(at), room, sight: canvas, knob: 30 });
  expect([place.x, place.y]).toEqual([160, top]);
});

it('keeps the bar where the page shows the canvas', () => {
  const sight = { ...canvas, h: 320 };
  expect(barPlace(at(250), { others: [], room, sight, knob: 30 }).y).toBe(158);
});
