import { expect, it } from 'vitest';
import { barPlace } from './bar-place';

const canvas = { width: 600, height: 600 };
const room = { x: 0, y: 100, w: 600, h: 400 };
const at = (y: number) => ({ x: 280, y, w: 40, h: 40 });

it.each([
  ['below the selection', 250, [], 300],
  ['above it and its knob, when a table stands below', 250, [320], 158],
  ['outside the room, when tables stand on both sides', 250, [320, 180], 510],
  ['where it hides the least, when the canvas is full', 250, [320, 180, 540, 60], 300],
  ['above the lowest table of a full canvas', 550, [], 458],
])('sets the bar %s', (_, selected, others, top) => {
  const place = barPlace(at(selected), { others: others.map(at), room, canvas, knob: 30 });
  expect([place.x, place.y]).toEqual([160, top]);
});
