/*
 * Checks how amounts are written and how typed text is cleaned, cut, padded and wrapped to the
 * width of the paper. The line helpers clean their input first, so the expected widths count
 * cleaned characters, not typed ones. The currency is state that outlives a call and changes both
 * amounts and notes, so the hook puts the lira back after each test.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { formatQuantity, formatReceiptMoney, setReceiptCurrency } from './amounts';
import {
  centredLine,
  cleanReceiptText,
  fitOneLine,
  moneyLine,
  sectionTitleLine,
  sideBySide,
  twoColumnLine,
  wrapWithPrefix,
  wrapWords,
} from './lines';

afterEach(() => setReceiptCurrency('₺'));

describe('amounts', () => {
  it.each([
    ['₺', '-5.00 TL', 'Toplam 1.250,00 TL, TL'],
    ['€', '-5.00 €', 'Toplam 1.250,00 €, €'],
    ['$', '-$5.00', 'Toplam $1.250,00, $'],
    ['CHF', '-5.00', 'Toplam 1.250,00,'],
  ])('in %s', (currency, amount, note) => {
    setReceiptCurrency(currency);
    expect(formatReceiptMoney('-5')).toBe(amount);
    // The sign before a number moves to where the currency wants it, and a sign alone is swapped
    // in place. CHF puts nothing there, so the last trim also takes the space after the comma.
    expect(cleanReceiptText('  Toplam\t₺ 1.250,00, ₺ ')).toBe(note);
  });

  // 1.005 is stored slightly below its written value, so `toFixed(2)` alone would give 1.00. A
  // tiny negative amount must not keep its minus once it has rounded to zero.
  it.each([
    [1.005, '1.01 TL'],
    [1.1 * 1.15, '1.27 TL'],
    [-1.005, '-1.01 TL'],
    [-0.001, '0.00 TL'],
    [1_000_000, '1000000.00 TL'],
  ])('%s prints as %s', (amount, text) => expect(formatReceiptMoney(amount)).toBe(text));

  // Whatever is not a number above zero counts as one piece, and the noise of adding 0.1 and 0.2
  // is rounded away.
  it.each([
    [2, '2'],
    [0.75, '0.75'],
    [0.1 + 0.2, '0.3'],
    [0, '1'],
    [-2, '1'],
    ['many', '1'],
  ])('a quantity of %s prints as %s', (quantity, text) => expect(formatQuantity(quantity)).toBe(text));
});

describe('lines of 48 characters', () => {
  const price = '100.00 TL';

  // A price of 9 characters leaves 48 - 9 - 1 = 38 columns for the label: TOPLAM takes 6, and 32
  // of padding plus the dividing space make 33. Double width leaves room for 24 letters, and the
  // space at 16 lies past half of that, so the cut falls there. Triple width leaves 16, and a
  // space at 2 is too early, so the word itself is cut.
  it.each([
    ['an amount ends at the edge', moneyLine('TOPLAM', 100), `TOPLAM${' '.repeat(33)}${price}`],
    ['a long label gives way', twoColumnLine('x'.repeat(60), price), `${'x'.repeat(38)} ${price}`],
    ['a value without room runs over', twoColumnLine('Not', 'y'.repeat(50)), ` ${'y'.repeat(50)}`],
    ['an emoji moves no column', twoColumnLine('🍕', '1'), `?${' '.repeat(46)}1`],
    ['what phones type prints plainly', twoColumnLine('22:00’de – Œuf…', '', 17), "22:00'de - OEuf.."],
    [
      'marks that nobody sees leave no trace',
      twoColumnLine('\u202a+90 532\u202c ❤\ufe0f', '', 9),
      '+90 532 ❤',
    ],
    ['a title stands between hyphens', sectionTitleLine('Ürün', 12), '--- Urun ---'],
    [
      'a guest adds no line of her own',
      wrapWords('Gül Sk. 4\r\n\r\nODENDI\u2028').join('/'),
      'Gul Sk. 4 ODENDI',
    ],
    ['a centred text has no tail', centredLine('abc', 10), '   abc'],
    ['wide letters are cut at a near space', fitOneLine('Yemeksepeti Vale Siparişi', 2), 'Yemeksepeti Vale'],
    ['or in the middle of a long word', fitOneLine('Ev Yemeklerimizdenmisiniz', 3), 'Ev Yemeklerimizd'],
  ])('%s', (_, line, expected) => expect(line).toBe(expected));

  // Label and value need 8 + 49 characters, so the value gets rows of its own. It is one too long
  // for a single row and breaks after the first name.
  it('keeps the label of a value that fills the line', () =>
    expect(sideBySide('MUSTERI:', `Maria ${'x'.repeat(43)}`)).toEqual([
      'MUSTERI:',
      'Maria'.padStart(48),
      'x'.repeat(43).padStart(48),
    ]));

  it('wraps words, and cuts only those that no line could hold', () => {
    expect(wrapWords('az  pişmiş  acısız', 10)).toEqual(['az pismis', 'acisiz']);
    expect(wrapWords('a 12345678 b', 3)).toEqual(['a', '123', '456', '78', 'b']);
    // The prefix takes 5 of the 13 columns, so each row holds 8 characters of text: "aci sos"
    // fits, and "ayri" has to move on.
    expect(wrapWithPrefix('NOT: ', 'soğansız\nacı sos ayrı', 13)).toEqual([
      'NOT: sogansiz',
      '     aci sos',
      '     ayri',
    ]);
  });

  it('lets a guest print no metre of paper, and drops no word of theirs', () => {
    const words = Array.from({ length: 300 }, (_, i) => `${i}`);
    // The blank lines between the words are dropped before the first ten typed lines are counted.
    const rows = wrapWithPrefix('NOT: ', words.join('\n \n'), 45);
    expect(rows.length).toBeLessThan(45);
    // Row 9 holds the tenth typed line; from there the words run on in the 40 columns beside the
    // prefix. The numbers 10 to 22 take 38 of them, and 23 would need 41.
    expect(rows.slice(9, 11)).toEqual(['     9', '     10 11 12 13 14 15 16 17 18 19 20 21 22']);
    // Splitting at runs of spaces removes the indentation, so that only words are compared, in
    // their order.
    expect(rows.join(' ').split(/ +/)).toEqual(['NOT:', ...words]);
  });
});
