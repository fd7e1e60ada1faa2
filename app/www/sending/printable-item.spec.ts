/*
 * Follows raw order lines through collecting, grouping by printer and wording for a ticket, with
 * plain data and no Angular set-up.
 */
import { expect, it } from 'vitest';
import { collectPrintableOrderItems, groupItemsByPrinter, ticketLines } from './printable-item';

const line = (name: string, fields: object = {}) => ({
  _id: name,
  unique_id: name,
  name,
  count: 1,
  ...fields,
});
const noAlias = { aliasOf: () => '' };

it('sends each line to every printer that it names, and the others to the fallback', () => {
  const items = collectPrintableOrderItems([
    line('Pide', { printer: 'Mutfak, Fırın, Mutfak' }),
    line('Çay', { printer: ' ' }),
    line('Su', { printer: ' , ' }),
    line('Çay'),
    line('---', { cizgi: true, printer: 'Fırın, Izgara' }),
    { name: 'Without a product' },
  ]);
  const groups = [...groupItemsByPrinter(items, 'Bar')].map(([name, of]) => [
    name,
    of.map((item) => item.name),
  ]);
  // The second Çay has the unique_id of the first and is dropped. Su's printer text is not empty,
  // so it misses the fallback, but it names nobody and lands in no group. Izgara would get the
  // divider alone, so its group goes.
  expect(groups).toEqual([
    ['Mutfak', ['Pide']],
    ['Fırın', ['Pide', '---']],
    ['Bar', ['Çay']],
  ]);
});

it('merges like lines only, and nothing that belongs to a combination', () => {
  const tea = (unique_id: string, fields: object = {}) => line('Çay', { unique_id, ...fields });
  const items = collectPrintableOrderItems([
    tea('a', { count: 0.5 }),
    tea('b', { count: 0.25 }),
    tea('c', { note: ' | açık' }),
    tea('d', { ikram: true }),
    tea('menu'),
    tea('e', { parent: 'menu', is_children: true }),
    tea('f', { mars: true, onden: true, bekle: true }),
  ]);
  const lines = ticketLines(items, 'order', { ...noAlias, mergeSame: true });
  // Only a and b become one: 0.5 + 0.25 = 0.75. The menu line reads just like them, but e names it
  // as its parent, so both stay apart. Badges come in a fixed order, whatever the order of the
  // fields.
  expect(lines.map(({ qty, modifiers, note }) => [qty, ...(modifiers ?? []), note])).toEqual([
    [0.75, ''],
    [1, 'açık'],
    [1, 'IKRAM', ''],
    [1, ''],
    [1, ''],
    [1, 'ONDEN', 'BEKLET', 'MARS', ''],
  ]);
});

it('calls a dish what the kitchen calls it', () => {
  const items = collectPrintableOrderItems([line('Adana', { urun_alias: 'ADN', mars: true }), line('Urfa')]);
  const named = (kind: 'order' | 'cancel' | 'change') =>
    ticketLines(items, kind, { aliasOf: (id) => `${id} 1` }).map(({ name, modifiers }) => [name, modifiers]);
  expect(named('order')).toEqual([
    ['ADN', ['MARS']],
    ['Urfa 1', []],
  ]);
  // Adana's own alias wins over aliasOf in both kinds, but MARS is for orders only. A change takes
  // the plain name and one badge instead.
  expect(named('cancel')).toEqual([
    ['ADN', []],
    ['Urfa 1', []],
  ]);
  expect(named('change')[0]).toEqual(['Adana', ['DEGISIKLIK']]);
});
