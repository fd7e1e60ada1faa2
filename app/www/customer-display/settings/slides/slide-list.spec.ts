/*
 * Checks that list changes give the expected order and can be applied twice without a second
 * effect. Slides are written as short strings such as 'a x', meaning address a and title x, and
 * compared in that form.
 */
import { expect, it } from 'vitest';
import { Slide, Slides, copiesOf, moved, numbered, withCopies, withTexts } from './slide-list';

const slide = (url: string, title = ''): Slide => ({ type: 'image', url, order: 0, title, subtitle: '' });
const list = (...names: string[]) =>
  numbered(names.map((name) => slide(...(name.split(' ') as [string, string?]))));
const names = (slides: Slides) => slides.map(({ url, title }) => `${url} ${title}`.trim());

/**
 * Splicing at Infinity is clamped to the length, so this slide lands last.
 */
const end = { ...slide('a'), order: Infinity };

it.each<[string, string[], (slides: Slides) => Slide[], string[]]>([
  ['added', ['a', 'b'], (now) => withCopies(now, end, 2), ['a', 'b', 'a']],
  ['removed', ['a x', 'b', 'a'], (now) => withCopies(now, { ...slide('a'), order: 2 }, 1), ['a x', 'b']],
  ['brought back', ['a', 'c'], (now) => withCopies(now, { ...slide('b'), order: 1 }, 1), ['a', 'b', 'c']],
  ['moved past its like', ['a x', 'a y'], (now) => moved(now, slide('a', 'x'), 1), ['a y', 'a x']],
  ['renamed', ['a', 'a'], (now) => withTexts(now, { ...slide('a'), order: 1 }, { title: 'x' }), ['a', 'a x']],
])('a slide is %s once, also when the change is made again', (_, before, change, after) => {
  // In the move, the second run finds 'a y' at place 0, but stops because 'a x' already stands at
  // the target.
  const once = change(list(...before));
  expect(names(once)).toEqual(after);
  expect(change(once)).toEqual(once);
  expect(once.map(({ order }) => order)).toEqual(once.map((_, index) => index));
});

it('finds a slide that another till has moved, and leaves alone what is gone', () => {
  // The slide remembers place 1, where 'a' now stands, so the search finds it at 0.
  const b = { ...slide('b'), order: 1 };
  expect(names(withTexts(list('b', 'a', 'c'), b, { title: 'x' }))).toEqual(['b x', 'a', 'c']);
  expect(names(moved(list('a'), b, 0))).toEqual(['a']);
  expect(copiesOf(list('a'), b)).toBe(0);
});
