/*
 * Checks how options turn into a price, a note and flaws, and how a saved line is read back. Most
 * tests open a product with `openComplexItem`, change it with the toggles and look at what
 * `reGenerateItem` or `validateItem` makes of it. They share one `pizza`, so the code under test
 * must leave its input unchanged, or one test would upset the next.
 */
import { expect, it } from 'vitest';
import {
  ComplexItem,
  answerSorgu,
  customerNoteOf,
  openComplexItem,
  reGenerateItem,
  toggleAlternate,
  toggleIlave,
  toggleReceteRemoval,
} from './complex-item';
import { validateItem } from './validate-item';
import { receteOf } from '../../checks/options/option-records';

/**
 * The limits of "Üstüne" are spread over its extras but hold for the group: at least 1, at most 3,
 * and 2 for nothing. "Sos" takes one answer, "Servis" one or two.
 */
const pizza = {
  name: 'Pizza',
  price: 10,
  alternates: [
    { _id: 'l', name: 'Büyük', price: 14 },
    { _id: 'xl', name: 'Dev', price: 33, type: 'Percentage' },
  ],
  ilaveler: [
    { name: 'Kaşar', price: 2, group: 'Üstüne', free: 2, min: 1 },
    { name: 'Zeytin', price: 1.1, group: 'Üstüne', max: 3 },
    { name: 'Sucuk', price: 3.2, group: 'Üstüne' },
    { name: 'Mısır', price: 1, group: 'Üstüne' },
  ],
  sorgus: [
    { name: 'Sos', types: [{ name: 'Acı', price: 0.5 }, { name: 'Tatlı' }] },
    {
      name: 'Servis',
      min: 1,
      max: 2,
      types: [{ name: 'Tabakta' }, { name: 'Kutuda', price: 1 }, { name: 'Dilimli' }],
    },
  ],
  recete: {
    recete: [
      { name: 'Soğan' },
      { name: 'Fındık, ceviz' },
      { name: 'Hamur', selected: { name: 'Kepek', price: 4 } },
    ],
  },
};

/**
 * Taps the extras in the order given, by their place in the list; a second tap takes one out
 * again.
 */
const choose = (item: ComplexItem, ...extras: number[]) => extras.reduce(toggleIlave, item);
/**
 * The toggles leave `price` as it was, so it has to be worked out first.
 */
const priceOf = (item: ComplexItem) => reGenerateItem(item, '').price;
/**
 * Names come in the order of the list, not in the order of choosing.
 */
const freeOnes = (item: ComplexItem) =>
  reGenerateItem(item, '')
    .ilaveler.filter((extra) => extra['is_free'])
    .map(({ name }) => name);

it('sums up the price, and writes the note that the kitchen reads', () => {
  // Without its recete, because the dough's substitute "Kepek" would add 4 to the 10.
  const opened = openComplexItem({ ...pizza, recete: undefined }, false);
  expect(reGenerateItem(opened, '')).toMatchObject({ price: 10, note: '', sorgu_note: '' });
  expect(reGenerateItem(opened, 'az pişmiş')['note']).toBe(' | az pişmiş');

  let item = openComplexItem(pizza, false);
  item = choose(toggleAlternate(item, item.alternates[0]), 0, 1, 2);
  // Answers and rows are taken from the current `item`, since several toggles compare by identity.
  item = answerSorgu(item, 0, item.sorgus[0].types![0]);
  item = answerSorgu(item, 1, item.sorgus[1].types![1]);
  item = toggleReceteRemoval(item, receteOf(item)[1]);
  const ordered = reGenerateItem(item, 'tuzsuz');
  // The portion's 14 replaces the 10. Kaşar and Zeytin are free, Sucuk costs 3.2, Acı 0.5, Kutuda
  // 1 and Kepek 4: 22.7 in all.
  expect(ordered).toMatchObject({
    price: 14 + 3.2 + 0.5 + 1 + 4,
    _price: 10,
    sorgu_note: 'Ozellikler: Sos (Acı), Servis (Kutuda)',
    customer_note: 'tuzsuz',
    note:
      'Porsiyon: Büyük Eklenecekler: Kaşar (Bedava), Zeytin (Bedava), Sucuk ' +
      'Ozellikler: Sos (Acı), Servis (Kutuda) Cikarilacaklar: Fındık, ceviz Degisecekler: Hamur ==> Kepek  | tuzsuz',
  });

  // Whoever edits the line finds all of it again, and changes nothing by saving.
  const edited = openComplexItem(ordered, true);
  // The options are not charged on top of a price that has them already, and the guest's words
  // don't get a second bar.
  expect(reGenerateItem(edited, customerNoteOf(ordered))).toMatchObject({
    price: 22.7,
    note: ordered['note'],
  });
});

it('puts the price of a portion in the place of the own one', () => {
  const item = openComplexItem({ name: 'Çorba', price: 10, alternates: pizza.alternates }, false);
  const [large, share] = item.alternates;
  expect(priceOf(toggleAlternate(item, large))).toBe(14);
  // A percentage is taken of the product's own price: 33 % of 10.
  expect(priceOf(toggleAlternate(item, share))).toBe(3.3);
  expect(priceOf(toggleAlternate(toggleAlternate(item, large), large))).toBe(10);
});

it('gives the extras that were chosen first for nothing', () => {
  const three = choose(openComplexItem(pizza, false), 2, 0, 1);
  // Sucuk and Kaşar were tapped first; Zeytin came third and is paid for.
  expect(freeOnes(three)).toEqual(['Kaşar', 'Sucuk']);
  // `toBe` asks for the same object: a full group gives the item back untouched.
  expect(choose(three, 3)).toBe(three); // Three are the most.
  expect(freeOnes(choose(three, 2))).toEqual(['Kaşar', 'Zeytin']);
  // Taken out and chosen again, Sucuk goes to the end of the queue and loses its free place.
  expect(freeOnes(choose(three, 2, 2))).toEqual(['Kaşar', 'Zeytin']);

  const [cheese, olives, sausage] = pizza.ilaveler;
  // A saved line with one free place, held by the olives; their real price waits in `_old_price`.
  const saved = [
    { ...cheese, checked: true, free: 1 },
    { ...olives, checked: true, price: 0, _old_price: 1.1, is_free: true },
    sausage,
  ];
  const edited = openComplexItem({ ...pizza, ilaveler: saved }, true);
  expect(freeOnes(choose(edited, 2))).toEqual(['Zeytin']);
  // Without the olives the free place goes to the cheese, now 0, and the olives have their 1.1
  // back.
  expect(reGenerateItem(choose(edited, 1), '').ilaveler.map(({ price }) => price)).toEqual([0, 1.1, 3.2]);
});

it('says what is missing, extras first', () => {
  const flawsOf = (item: ComplexItem) => validateItem(item, 'İlaveler').map(({ at, text }) => [at, text]);
  const item = openComplexItem(pizza, false);
  // Extras are named by their group, questions by their place. "Sos" sets no minimum, yet a single
  // choice needs an answer.
  expect(flawsOf(item)).toEqual([
    ['Üstüne', 'MIN_SELECTION'],
    [0, 'REQUIRED_SINGLE'],
    [1, 'MIN_SELECTION'],
  ]);
  // An edited line has the first answer of a question that was new since.
  expect(flawsOf(choose(openComplexItem(pizza, true), 0))).toEqual([[1, 'MIN_SELECTION']]);
  // An extra without a group is reported under 'extra_items', with the label that was passed in.
  // The flaw asks for 3 although `max` is 2.
  const free = { name: 'Su', ilaveler: [{ name: 'Limon', min: 3, max: 2, checked: true }] };
  expect(validateItem(openComplexItem(free, false), 'İlaveler')).toEqual([
    { at: 'extra_items', text: 'MIN_SELECTION', params: { name: 'İlaveler', min: 3 } },
  ]);
});

// `customer_note` wins over the note. Otherwise the first bar divides options from wish, and later
// bars belong to the wish. Without a bar, a text that starts with an option label holds no wish,
// and plain words are one.
it.each([
  [{ customer_note: 'fıstıksız', note: 'başka' }, 'fıstıksız'],
  [{ note: 'Porsiyon: Büyük  | fıstıksız | az tuzlu' }, 'fıstıksız | az tuzlu'],
  [{ note: 'Porsiyon: Büyük ' }, ''],
  [{ note: 'fıstıksız' }, 'fıstıksız'],
  [{ note: ' | fıstıksız' }, 'fıstıksız'],
])('finds what the guest said in %j', (line, note) => expect(customerNoteOf(line)).toBe(note));

it('finds answers wherever older tills have left them', () => {
  const [sauce, serving] = pizza.sorgus;
  // Opened as a new product, because editing would fill an open question with its first answer and
  // hide a failed search.
  const answersOf = (line: object) => reGenerateItem(openComplexItem({ ...line }, false), '')['sorgu_note'];
  expect(answersOf({ sorgus: [{ ...sauce, selected_value: 'tatlı' }] })).toBe('Ozellikler: Sos (Tatlı)');
  // What stands behind the bar are the guest's words, so "Tatlı" there is no answer.
  expect(answersOf({ sorgus: [sauce], note: 'Porsiyon: Büyük Ozellikler: Sos (Acı)  | Sos (Tatlı)' })).toBe(
    'Ozellikler: Sos (Acı)',
  );
  // Answers from both fields are joined, and follow the order of the question's types.
  expect(answersOf({ sorgus: [{ ...serving, selected: ['Dilimli'], value: { name: 'Kutuda' } }] })).toBe(
    'Ozellikler: Servis (Kutuda, Dilimli)',
  );
  // An answer that the menu no longer lists is kept as it was saved.
  expect(answersOf({ sorgus: [{ ...sauce, value: { name: 'Ekşi', price: 2 } }] })).toBe(
    'Ozellikler: Sos (Ekşi)',
  );
});
