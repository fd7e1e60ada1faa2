/*
 * Checks how the options chosen with a line are read, written into the kitchen's note, laid over
 * today's menu and taken out of a price. The answers to questions go the whole way: buildSorguNote
 * writes them, getSelectedSorgusForEdit reads them back, mergeSorgusWithSelection puts them on the
 * menu's questions, and getItemExtras prices the result. The records declared between the tests
 * are shared, so a test spreads them into new objects when it needs other fields.
 */
import { expect, it } from 'vitest';
import { mergeAlternatesWithSelection, portionOf, resolveSelectedAlternate } from './alternates';
import {
  getSelectedIlavelerForEdit,
  mergeIlavelerWithSelection,
  normalizeIlaveCollection,
  resolveItemDeleteitems,
  resolveItemEklenenler,
} from './ilaveler';
import { getItemExtras, resolveComplexItemBasePrice } from './option-prices';
import {
  buildSorguNote,
  deriveSorgusFromNote,
  getSelectedSorgusForEdit,
  mergeSorgusWithSelection,
} from './sorgus';

const cheese = { _id: 'cheese', name: 'Kaşar', group: 'Üstüne', price: 20 };
const egg = { _id: { $oid: 'egg' }, name: 'Yumurta', price: 15 };

it('finds the extras of a line in every form in which they come', () => {
  // A flat list, groups with a further level below them, and a list within a list must give the
  // same extras in the same order.
  for (const form of [[cheese, egg], { Üstüne: [cheese], diger: { more: [egg] } }, [[cheese], egg]])
    expect(normalizeIlaveCollection(form)).toEqual([cheese, egg]);
  expect(normalizeIlaveCollection(cheese)).toEqual([cheese]);
  expect(normalizeIlaveCollection('Kaşar')).toEqual([]);
});

it('tells what a line adds and what it takes away, also when it knows nothing else', () => {
  const chosen = { ...cheese, checked: true };
  // Saved with the line but no longer checked: this pair of flags makes an extra count as taken
  // away.
  const dropped = { ...egg, checked: false, is_selected: true };
  for (const line of [
    { ilaveler: [chosen, dropped] },
    { eklenenler: [chosen], deleteitems: { any: dropped } },
  ]) {
    expect(resolveItemEklenenler(line)).toEqual({ Üstüne: [chosen] });
    expect(resolveItemDeleteitems(line)).toEqual({ diger: [dropped] });
  }
});

it('shows the extras of the menu as the line has them, and those that the menu no longer has once', () => {
  const gone = { _id: 'gone', name: 'Trüf', price: 90, checked: true, is_selected: true };
  const line = {
    ilaveler: [gone],
    eklenenler: { Üstüne: [{ ...cheese, checked: true, is_selected: true }, gone] },
    deleteitems: [{ ...cheese, checked: false, is_selected: true }],
  };
  const dropped = { ...cheese, checked: false, is_selected: true };
  const merged = (menu: object[]) => mergeIlavelerWithSelection(menu, getSelectedIlavelerForEdit(line));
  // The cheese is among both the added and the deleted extras, and the deletion wins. `gone` is on
  // the line twice but comes once, behind the menu's extras.
  expect(merged([egg, cheese])).toEqual([egg, dropped, gone]);
  expect(merged([])).toEqual([gone, dropped]);
});

/**
 * Without a `min` the answer is the `value`. The second choice holds a comma and brackets, so
 * splitting a note at commas would tear it apart.
 */
const sauce = {
  _id: 'sauce',
  name: 'Sos',
  types: [
    { _id: 'hot', name: 'Acı' },
    { _id: 'mix', name: 'Ketçap, mayonez (ev yapımı)' },
  ],
};
/**
 * With a `min` of 1 the checked types are the answers. They have no ids and are matched by name.
 */
const sides = {
  _id: 'sides',
  name: 'Acı Sos',
  min: 1,
  types: [{ name: 'Pilav' }, { name: 'Salata' }, { name: 'Kola (33 cl)', price: 5 }],
};

it('reads back every answer that it wrote for the kitchen', () => {
  const [, mix] = sauce.types;
  const [rice, , cola] = sides.types;
  const answered = [
    { ...sides, types: sides.types.map((type) => ({ ...type, checked: type === rice || type === cola })) },
    { ...sauce, value: mix },
  ];
  const sorgu_note = buildSorguNote(answered);
  expect(sorgu_note).toBe('Ozellikler: Acı Sos (Pilav, Kola (33 cl)), Sos (Ketçap, mayonez (ev yapımı))');
  // Case must not matter, as nameKey folds both sides. In the folded note "sos" occurs first
  // within "aci sos (", but only the later one, behind a comma, stands alone, so the sauce gets
  // its own answer.
  expect(deriveSorgusFromNote([sides, sauce], sorgu_note.toLocaleUpperCase('tr'))).toEqual(answered);
  // The line's own copy of the questions may have lost the answers, or their ids.
  for (const sorgus of [undefined, [sides, sauce], answered.map((each) => ({ ...each, _id: undefined }))])
    expect(buildSorguNote(getSelectedSorgusForEdit({ sorgus, sorgu_note }, [sides, sauce]))).toBe(sorgu_note);
  expect(buildSorguNote([sides, sauce])).toBe('');
  expect(getSelectedSorgusForEdit({ sorgus: [sauce] }, [sauce])).toEqual([]);
});

it('knows a question without id and name by its choices', () => {
  const nameless = { types: [{ name: 'Salata', checked: true }, { name: 'Pilav' }] };
  // The nameless question stands at the place of the sauce but shares no choice with it, which
  // scores 0. With the sides it shares Salata and Pilav, which scores 2, so it goes there.
  const [first, second] = mergeSorgusWithSelection([sauce, sides], [nameless]);
  expect([buildSorguNote([first]), buildSorguNote([second])]).toEqual(['', 'Ozellikler: Acı Sos (Salata)']);
});

it('keeps the answers of a line that the menu no longer has, at their price of then', () => {
  const [rice, salad, cola] = sides.types;
  const answered = { ...sides, types: [{ ...rice, checked: true }, salad, { ...cola, checked: true }] };
  const other = { _id: 'bread', name: 'Ekmek', types: [{ name: 'Lavaş', price: 8 }, { name: 'Pide' }] };
  const bread = { ...other, value: other.types[0] };
  const line = { sorgus: [answered, bread], sorgu_note: buildSorguNote([answered, bread]) };
  const menu = [
    {
      ...sides,
      types: [
        { ...rice, price: 9 },
        { ...salad, price: 9 },
      ],
    },
    sauce,
  ];
  const now = mergeSorgusWithSelection(menu, getSelectedSorgusForEdit(line, menu));
  expect(buildSorguNote(now)).toBe(line.sorgu_note);
  // Pilav had no price when it was chosen and must not take on today's 9, so it counts as 0 and
  // drops out.
  expect(getItemExtras({ sorgus: now }).map(({ price }) => price)).toEqual([5, 8]);
  expect(now.map(({ types }) => types?.map(({ name, price }) => [name, price]))).toEqual([
    [
      ['Pilav', undefined],
      ['Salata', 9],
      ['Kola (33 cl)', 5],
    ],
    sauce.types.map(({ name }) => [name, undefined]),
    [['Lavaş', 8]],
  ]);
});

it('keeps the portion of a line, whatever the menu says today', () => {
  const [small, large] = [
    { _id: 's', name: 'Küçük', price: 10 },
    { _id: 'l', name: 'Büyük', price: 14 },
  ];
  const portions = mergeAlternatesWithSelection([small], [{ ...small, price: 9 }, large], large);
  // Küçük keeps the 9 of the second list over the 10 of the first, and Büyük, which the first list
  // lacks, is added once.
  expect(portions).toEqual([{ ...small, price: 9 }, large]);
  expect(['l', 'büyük', { name: 'BÜYÜK' }].map((each) => resolveSelectedAlternate(portions, each))).toEqual([
    large,
    large,
    large,
  ]);
  expect(resolveSelectedAlternate(portions, { name: 'Dev' })).toEqual({ name: 'Dev' });
  // A server may refuse to keep it where it belongs: the note has what was chosen last.
  expect(portionOf({ alternates: portions, alternate: small, note: 'Porsiyon: Büyük  | acele' })).toEqual(
    large,
  );
});

it('takes the options out of a price', () => {
  const line = {
    price: 75,
    ilaveler: [{ ...cheese, price: 5, checked: true }, egg],
    sorgus: [{ ...sauce, value: { name: 'Acı', price: 10 } }],
    recete: {
      recete: [
        { selected: 'cikar' },
        { selected: { name: 'Pide', price: -2 } },
        { selected: { name: 'Lavaş' } },
      ],
    },
  };
  expect(getItemExtras(line).map(({ price }) => price)).toEqual([5, 10, -2]);
  const basePrices = [
    resolveComplexItemBasePrice(line),
    resolveComplexItemBasePrice({ ...line, alternate: { name: 'Büyük' } }),
    resolveComplexItemBasePrice({ ...line, _price: 0, price_orj: 50 }),
    resolveComplexItemBasePrice(line, { price: 80 }),
  ];
  // The options come to 5 + 10 - 2 = 13, and 75 - 13 = 62. With a portion the 75 stays whole; a
  // `_price` of 0 is a known price and goes before `price_orj`; the menu's 80 goes before either.
  expect(basePrices).toEqual([62, 75, 0, 80]);
});
