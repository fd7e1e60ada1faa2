/*
 * Checks what changeTicketItem writes for the kitchen when a line differs from what was cooked.
 * Each row gives the fields before, the fields after and the expected detail lines, and both sides
 * are laid over the same base line, so nothing else can cause a difference.
 */
import { expect, it } from 'vitest';
import { changeTicketItem } from './item-changes';

const cheese = { name: 'Kaşar', price: 10 };
/**
 * Called without a value it is a question nobody has answered, which adds no feature.
 */
const sauce = (value?: string) => ({
  name: 'Sos',
  types: [{ name: 'Acı' }],
  value: value && { name: value },
});
/**
 * Handed over as the menu's question, it turns "Yanına (pilav)" in a note into "Yanına: Pilav".
 * "Ekmek (Az)" matches no question here, so that row rests on the note's words alone.
 */
const question = { name: 'Yanına', min: 1, types: [{ name: 'Pilav' }, { name: 'Salata' }] };

it.each([
  ['one more extra', {}, { ilaveler: [{ ...cheese, checked: true }] }, ['ILAVE: Kaşar']],
  ['no extra any more', { ilaveler: [{ ...cheese, checked: true }] }, {}, ['ILAVE: YOK']],
  ['another answer', { sorgus: [sauce()] }, { sorgus: [sauce('Acı')] }, ['OZELLIK: Sos: Acı']],
  ['a portion', {}, { alternate: { name: 'Büyük' } }, ['OZELLIK: ALTERNATIF: Büyük']],
  [
    'ingredients',
    {},
    {
      recete: {
        recete: [
          { name: 'Soğan', selected: 'cikar' },
          { name: 'Et', selected: { name: 'Tavuk' } },
        ],
      },
    },
    ['OZELLIK: Soğan: CIKAR, Et: Tavuk'],
  ],
  [
    'what only the note says',
    {},
    { note: 'Ozellikler: Yanına (pilav) Cikarilacaklar: Soğan Degisecekler: Et ==> Tavuk | az pişmiş' },
    ['OZELLIK: Yanına: Pilav, Soğan: CIKAR, Et: Tavuk'],
  ],
  [
    'a plain single after all',
    { alternate: { name: 'Duble' }, note: 'Porsiyon: Duble Ozellikler: Yanına (Pilav) ' },
    { note: '' },
    ['OZELLIK: YOK'],
  ],
  [
    'without the answer to a question that is gone',
    { note: 'Ozellikler: Ekmek (Az) ' },
    {},
    ['OZELLIK: YOK'],
  ],
  ['with a wish, which stands below', { note: 'Porsiyon: Duble ' }, { note: 'Porsiyon: Duble | acele' }, []],
  ['without its wish', { note: ' | acele' }, { note: '' }, ['OZELLIK: YOK']],
  [
    'the same dish in other words',
    { alternate: { name: 'Duble' }, customer_note: 'acele', price: 1 },
    { alternate: { name: 'Duble' }, note: 'Porsiyon: Duble | acele', price: 2 },
    null,
  ],
])('tells the kitchen what a line is now: %s', (_, before, after, lines) => {
  const line = { _id: 'p', unique_id: 'a', name: 'Pide' };
  const item = changeTicketItem({ ...line, ...before }, { ...line, ...after }, [question]);
  // Null means no ticket at all, while an empty list is a ticket without detail lines, as for a
  // new wish.
  expect(item?.detailLines ?? null).toEqual(lines);
});
