/*
 * Builds still drawings from toned SVG path strings, one for each named group of payment methods
 * and a spare for groups without an entry. Where a shape joins several strings with a plus, their
 * outlines become one path in one tone. A lookup by a name that isn't listed gives undefined, so
 * the caller has to fall back on the spare.
 */
import { box, circle } from '../../shell/drawings/outlines';
import { StillDrawing } from '../../shell/drawings/platform-drawings';
import { Shape } from '../../shell/drawings/scene';

/**
 * Fixes the width at 120 units, so that only the height differs: 84, or 86 for the people. The
 * coordinates count in these units: the stripe of the card runs from x 10 to 110 and leaves 10
 * free on either side.
 */
const drawing = (height: number, ...shapes: Shape[]): StillDrawing => ({ width: 120, height, shapes });

/** What stands for a group of payment methods. */
export const payDrawings: Readonly<Record<string, StillDrawing | undefined>> = {
  cash: drawing(
    84,
    ['soft', box(22, 8, 92, 50, 6)],
    ['surface', box(6, 20, 96, 54, 6)],
    ['fill', circle(54, 47, 14)],
    ['dark', circle(54, 47, 6) + circle(20, 47, 4) + circle(88, 47, 4)],
  ),
  card: drawing(
    84,
    ['surface', box(10, 8, 100, 68, 9)],
    ['dark', 'M10 24h100v13H10z'],
    ['fill', box(20, 52, 26, 12, 3)],
    ['soft', box(78, 54, 22, 8, 4)],
  ),
  bank: drawing(
    84,
    ['fill', 'M60 6l46 22v7H14v-7z'],
    ['soft', box(24, 40, 11, 24, 1) + box(54, 40, 12, 24, 1) + box(85, 40, 11, 24, 1)],
    ['dark', box(14, 68, 92, 9, 2) + circle(60, 23, 5)],
  ),
  meal: drawing(
    84,
    ['surface', 'M22 62a38 38 0 0 1 76 0z'],
    ['soft', 'M34 58a26 26 0 0 1 22-24'],
    ['dark', box(10, 66, 100, 9, 4) + circle(60, 19, 6)],
  ),
  online: drawing(
    84,
    ['surface', box(38, 4, 44, 76, 8)],
    ['soft', box(45, 14, 30, 46, 2)],
    ['dark', circle(60, 70, 3.5) + 'M52 37l6 6 12-13 4 4-16 17-10-10z'],
    ['faint', 'M26 28a24 24 0 0 0 0 28M94 28a24 24 0 0 1 0 28'],
  ),
  people: drawing(
    86,
    ['soft', circle(26, 34, 10) + 'M8 78a18 18 0 0 1 36 0z'],
    ['soft', circle(94, 34, 10) + 'M76 78a18 18 0 0 1 36 0z'],
    ['dark', circle(60, 24, 14)],
    ['fill', 'M32 80a28 28 0 0 1 56 0z'],
  ),
};

/** For every other group: cards of all kinds. */
export const otherPayDrawing = drawing(
  84,
  ['soft', box(34, 6, 76, 48, 7)],
  ['glass', box(22, 16, 76, 48, 7)],
  ['surface', box(10, 28, 76, 48, 7)],
  ['dark', circle(32, 52, 4.5) + circle(48, 52, 4.5) + circle(64, 52, 4.5)],
);
