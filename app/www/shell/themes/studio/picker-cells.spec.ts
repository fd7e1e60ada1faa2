/*
 * Checks which dots paletteCells selects and marks, using colours taken from the palette itself.
 */
import { expect, it } from 'vitest';
import { paletteCells } from './picker-cells';
import { PICKER_HUE_PALETTE } from './picker-palette';

const marked = (...values: string[]) =>
  paletteCells(
    '#000000',
    values.map((value, at) => ({ abbr: 'PSA'[at], value })),
  )
    .filter(({ marks }) => marks)
    .map(({ marks }) => marks);

it('selects the dot that shows the colour, and none for a colour between dots', () => {
  const value = PICKER_HUE_PALETTE[3][4];
  const selected = (color: string) => paletteCells(color, []).filter((cell) => cell.selected);
  expect(selected(value)).toEqual([expect.objectContaining({ value, hue: 3, shade: 4 })]);
  // Eighteen hues and four greys fill columns 0 to 21, so white and black stand in column 22.
  expect(selected('#FFFFFF')).toEqual([expect.objectContaining({ hue: 22, shade: 0, dark: false })]);
  expect([selected('oklch(50% 0.37 30)'), selected('white')]).toEqual([[], []]);
});

it('marks the dots nearest to the colours of the theme', () => {
  const [first, , far] = PICKER_HUE_PALETTE[5];
  expect(marked(first, far)).toEqual(['P', 'S']);
  // Three marks on one dot show the first letter and a single plus, since an earlier plus is
  // removed before the new one is added.
  expect(marked(first, first, first)).toEqual(['P+']);
  expect(marked('oklch(50% 0.37 30)', 'white')).toEqual([]);
});
