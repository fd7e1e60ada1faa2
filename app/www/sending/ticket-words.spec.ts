/*
 * Checks the words that a kitchen reads below a dish on its ticket, in English, French and
 * Turkish. Each case goes the whole way: a raw order line becomes a printable item, then ticket
 * lines, then printer bytes, which are read back as paper and compared row by row. The receipt
 * language is shared by all cases, so it has to be set before a ticket is built.
 */
import { afterEach, expect, it } from 'vitest';
import { readPaper } from '../../../local-server/printers/paper';
import english from '../assets/i18n/en.json';
import french from '../assets/i18n/fr.json';
import { buildOrderTicketBytes, setReceiptLanguage } from '../devices/printing';
import { TicketKind, collectPrintableOrderItems, ticketLines } from './printable-item';

// The last test sets no language and counts on the default; without this it would still print
// French.
afterEach(() => setReceiptLanguage());

/** What a ticket says below its dishes. */
function belowDishes(kind: TicketKind, ...lines: object[]): string[] {
  // The given fields are laid over the collected item once more, matched by index, so
  // `detailLines` and `note` reach the ticket just as the case wrote them.
  const items = collectPrintableOrderItems(
    lines.map((line, i) => ({ _id: 'p', unique_id: `${i}`, name: 'Dish', ...line })),
  ).map((item, i) => ({ ...item, ...lines[i] }));
  const dishes = ticketLines(items, kind, { aliasOf: () => '', mergeSame: true });
  // Splitting at the dish rows drops the head of the ticket, so each line has to keep the name
  // "Dish".
  const [, ...below] = readPaper(buildOrderTicketBytes({ items: dishes })).split(/x Dish.*/);
  // Three spaces of indent and the padding at the end go; a wrapped row keeps its deeper indent,
  // such as the nine spaces below "WITHOUT: ".
  return [...below.join('').matchAll(/^│ {3}(.*?) *│ tall$/gm)].map(([, row]) => row);
}

const chosen =
  'Porsiyon: Half Eklenecekler: Cheese (Bedava) Ozellikler: Sauce (Hot)  cikarilacaklar: Hazelnuts, walnuts Degisecekler: Rice ==> Salad  | no salt';

// Commas also stand inside names, so the note decides where a name ends: with "Onion, Hazelnuts,
// walnuts" left out there, "Hazelnuts, walnuts: CIKAR" is no option of its own, while "Hot, Mild"
// stays one answer. What the note tells as portion or replacement isn't repeated as an option.
it.each<[string, TicketKind, object, string[]]>([
  [
    'all that was chosen',
    'order',
    { note: chosen },
    [
      'WITHOUT: Hazelnuts, walnuts',
      'PORTION: Half',
      'EXTRAS: Cheese (FREE)',
      'OPTIONS: Sauce (Hot)',
      'REPLACE: Rice -> Salad',
      'NOTE: no salt',
    ],
  ],
  ['a cancelled dish', 'cancel', { note: 'Cikarilacaklar: Hazelnuts ' }, ['WITHOUT: Hazelnuts']],
  [
    'a changed dish',
    'change',
    {
      note: 'Porsiyon: Half Eklenecekler: Onion rings Cikarilacaklar: Onion, Hazelnuts, walnuts Degisecekler: Rice ==> Salad ',
      detailLines: [
        'ILAVE: Onion rings',
        'OZELLIK: Sauce: Hot, Mild, ALTERNATIF: Half, Onion: CIKAR, Hazelnuts, walnuts: CIKAR, Meat: Tofu, Rice: Salad',
      ],
    },
    [
      'WITHOUT: Onion, Hazelnuts, walnuts',
      'OPTIONS: Sauce: Hot, Mild',
      'OPTIONS: Meat: Tofu',
      'PORTION: Half',
      'EXTRAS: Onion rings',
      'REPLACE: Rice -> Salad',
    ],
  ],
  [
    'a dish as it is on the menu again',
    'change',
    { detailLines: ['ILAVE: YOK', 'OZELLIK: YOK'] },
    ['EXTRAS: NONE', 'OPTIONS: NONE'],
  ],
  [
    'an answer that only the note knows',
    'change',
    { detailLines: ['OZELLIK: Ozellikler: Sauce (Hot) | Ozellikler: Sauce (Hot)'] },
    ['OPTIONS: Sauce (Hot)'],
  ],
  [
    'what guests tell platforms and their phones',
    'order',
    { detailLines: ['Çıkar: Sauce: Hot', '2 x Ekstra: Cheese', 'Ketchup', 'Cikarilacaklar: Onion'] },
    ['Ketchup', 'WITHOUT: Sauce: Hot, Onion', 'EXTRAS: 2 x Cheese'],
  ],
  [
    'many ingredients, of which none looks added',
    'order',
    { note: 'Cikarilacaklar: Hazelnuts, Walnuts, Pistachios, Almonds, Cashews' },
    ['WITHOUT: Hazelnuts, Walnuts, Pistachios,', '         Almonds, Cashews'],
  ],
  ['own words', 'order', { note: ' | Porsiyon: small' }, ['NOTE: Porsiyon: small']],
  ['own words', 'order', { note: 'no Porsiyon: x' }, ['NOTE: no Porsiyon: x']],
])('tells a kitchen that reads English of %s', (_, kind, line, rows) => {
  setReceiptLanguage(english.RECEIPT, 'en-US');
  expect(belowDishes(kind, line)).toEqual(rows);
});

it('keeps a dish without nuts apart from one with them', () => {
  setReceiptLanguage(french.RECEIPT, 'fr-FR');
  // The first and third dish are alike and may merge; the words of the second must still come out,
  // once.
  expect(belowDishes('order', {}, { note: 'Cikarilacaklar: Noix ' }, { count: 2 })).toEqual(['SANS: Noix']);
});

it('leaves Turkish paper as it is', () => {
  // The note stays whole under "NOT: ", labels included; only letters such as "ğ" and double
  // spaces change.
  expect(belowDishes('change', { note: chosen, detailLines: ['OZELLIK: Soğan: CIKAR'] })).toEqual([
    'OZELLIK: Sogan: CIKAR',
    'NOT: Porsiyon: Half Eklenecekler: Cheese',
    '     (Bedava) Ozellikler: Sauce (Hot)',
    '     cikarilacaklar: Hazelnuts, walnuts',
    '     Degisecekler: Rice ==> Salad | no salt',
  ]);
});
