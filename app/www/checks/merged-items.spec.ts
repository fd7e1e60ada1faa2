/*
 * Checks desk baskets read from raw records: like lines of a merged check become one, and recipe
 * choices follow a line's note.
 */
import { expect, it } from 'vitest';
import { readAdisyon } from './adisyon';
import { resolveDeskBasketItems } from './desk-basket-items';

const tea = { _id: 'tea', name: 'Çay', price: 10, price_orj: 12 };
const merged = (...items: object[]) => resolveDeskBasketItems(readAdisyon({ merged: true, items }));

it('shows like lines as one that knows them all', () => {
  // The treat is grouped at its old_price of 10, so only the ikram mark in the key keeps it out of
  // the first row.
  const lines = merged(
    { ...tea, unique_id: 'a', musteri: 'Ece' },
    { name: 'Tatlılar', cizgi: true },
    { ...tea, unique_id: 'b', count: 1.25, customer_note: ' açık ' },
    { ...tea, unique_id: 'c', is_paid: true },
    { ...tea, unique_id: 'd', price: 11 },
    { ...tea, unique_id: 'e', price: 0, ikram: true, old_price: 10, count: 2 },
  );
  // 10 + 12.5 = 22.5, and at list price 12 + 15 = 27. Index 1 is the divider's, which moves to the
  // end.
  expect(lines).toMatchObject([
    {
      count: 2.25,
      price: 10,
      total_price: 22.5,
      god_price: 27,
      unique_ids: ['a', 'b'],
      order_item_indices: [0, 2],
      musteris: ['Ece'],
      note: 'açık',
      multiple_item: true,
    },
    { price: 11, unique_ids: ['d'] },
    { price: 10, total_price: 0, god_price: 20, unique_ids: ['e'] },
    { name: 'Tatlılar' },
  ]);
});

it('reads what the kitchen leaves out from the note of a line', () => {
  // The note does not name "marul", so its cikar turns to kalsin; the row without a name stays as
  // it is.
  const choices = [
    { name: 'soğan', selected: 'kalsin' },
    { name: 'Domates', selected: 'kalsin' },
    { name: 'marul', selected: 'cikar' },
    { selected: 'cikar' },
    { name: 'Fındık, ceviz' },
  ];
  // The label matches in any case, and its list ends at the bar.
  const note = 'cikarilacaklar: Soğan, domates, fındık, ceviz | Porsiyon: 1,5';
  const [line] = resolveDeskBasketItems(readAdisyon({ items: [{ note, recete: { recete: choices } }] }));
  const { recete } = line['recete'] as { recete: typeof choices };
  expect(recete.map(({ selected }) => selected)).toEqual(['cikar', 'cikar', 'kalsin', 'cikar', 'cikar']);
});
