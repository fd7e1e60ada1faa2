/*
 * Lays one person's edit of a list over what the list has become meanwhile, and compares the
 * outcome. Each row gives the list before, after, as it is now, and as expected.
 */
import { expect, it } from 'vitest';
import { withListChange } from './list-changes';

interface Branch {
  code: string;
  name?: string;
  printer?: string;
}

const [moda, galata, kadikoy] = ['moda', 'galata', 'kadikoy'].map((code) => ({ code }));
/**
 * Has the code of `moda`, so by identity it is the same branch, changed by another till.
 */
const bar = { ...moda, printer: 'Bar' };

it.each<[string, Branch[], Branch[], Branch[], Branch[]]>([
  [
    'an entry is added beside another till’s',
    [moda],
    [moda, galata],
    [moda, kadikoy],
    [moda, kadikoy, galata],
  ],
  ['one is taken off that has moved up', [moda, galata], [moda], [galata, kadikoy], [kadikoy]],
  [
    'only the changed field is written',
    [moda],
    [{ ...moda, name: 'M' }],
    [galata, bar],
    [galata, { ...bar, name: 'M' }],
  ],
  ['a new code stays in its place', [moda, galata], [kadikoy, galata], [moda, galata], [kadikoy, galata]],
  ['one that is gone by now stays away', [moda], [{ ...moda, name: 'M' }], [galata], [galata]],
  ['a new first one goes first', [moda], [kadikoy, moda], [moda, galata], [kadikoy, moda, galata]],
  ['swapped ones stay so', [moda, galata], [galata, moda], [bar, galata, kadikoy], [galata, bar, kadikoy]],
  [
    'another till’s order stays',
    [moda, galata],
    [moda, galata, kadikoy],
    [galata, moda],
    [galata, moda, kadikoy],
  ],
  ['one of two with the same code is taken off', [moda, bar], [bar], [moda, bar], [bar]],
])('%s', (_, before, after, now, expected) => {
  // In the last row the two entries count as `moda` and `moda 2`. The edit leaves only `moda`, now
  // with the printer, so the first entry gains it and the second goes.
  const once = withListChange(now, { before, after }, ({ code }) => code);
  expect(once).toEqual(expected);
  // Laying the same edit over its own result must change nothing.
  if (!before.includes(bar))
    expect(withListChange(once, { before, after }, ({ code }) => code)).toEqual(expected);
});

// The identity here is the entry's JSON text, so a renamed text is a new entry that takes the old
// one's place.
it('tells entries without an identity apart by what they say', () => {
  const change = { before: ['Bahçe 1', 'Kat 2'], after: ['Bahçe 3', 'Kat 2'] };
  expect(withListChange(['Bahçe 1', 'Kat 2', 'Ofis'], change)).toEqual(['Bahçe 3', 'Kat 2', 'Ofis']);
});
