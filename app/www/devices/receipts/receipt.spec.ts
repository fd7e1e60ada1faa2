/*
 * Builds receipts from plain data with buildReceiptBytes, turns the bytes back into text with
 * readPaper and checks that text. The first group compares whole receipts with golden files; the
 * later tests pick single rows out by the frame and the size mark in the margin. Language and
 * currency are state outside the data, shared by all tests here, so they are reset after each one.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { readPaper } from '../../../../local-server/printers/paper';
import french from '../../assets/i18n/fr.json';
import { setReceiptCurrency } from '../escpos/amounts';
import { setReceiptLanguage } from '../escpos/labels';
import { buildReceiptBytes } from './receipt';
import { ReceiptPrintData } from './receipt-data';

// Without this reset the French test would leave its labels and the euro to the tests after it,
// which expect Turkish words and TL.
afterEach(() => {
  setReceiptLanguage();
  setReceiptCurrency('₺');
});

/**
 * Months count from zero, so 10 is November. A fixed time keeps the golden files the same on every
 * run.
 */
const evening = new Date(2025, 10, 14, 21, 47, 3);

/**
 * The sums agree with the lines: 1.5 x 420 = 630, plus 1180, plus 3 x 60 = 180, makes 1990, with
 * the gift left out. The second discount line has no amount on purpose, so it prints as a label
 * alone.
 */
const dinner: ReceiptPrintData = {
  title: 'Çınaraltı Bistro',
  deskName: 'Bahçe 4',
  checkNo: 128,
  orderNo: 'K7-128',
  userName: 'Ayşe',
  date: evening,
  revenueCenterName: 'Bahçe',
  kuver: 3,
  taxTotal: 110.45,
  items: [
    {
      name: 'Adana Kebap',
      qty: 1.5,
      unitPrice: 420,
      note: 'Acısız | yanında közlenmiş biber, soğan olmasın',
    },
    { name: 'Közlenmiş Patlıcanlı ve Yoğurtlu Kuzu İncik (2 kişilik)', qty: 1, totalPrice: 1180 },
    { name: '---------------', cizgi: true },
    { name: 'Künefe', qty: 2, unitPrice: 220, ikram: true },
    { name: 'Ayran', qty: 3, unitPrice: 60 },
  ],
  subtotal: 1990,
  discount: 199,
  discountLines: [{ label: 'Öğretmenler Günü %10', amount: 199 }, { label: 'Sadakat kartı' }],
  generalNote: 'Doğum günü masası: pasta 22:00’de, mumları hazır tutun',
  generalNoteTitle: 'Adisyon Notu',
};

describe('the check', () => {
  it('of a dinner, with a portion, notes, a gift and a discount', () =>
    expect(readPaper(buildReceiptBytes(dinner))).toMatchFileSnapshot('./check.golden.txt'));

  // The discount lines of the dinner are still in the data, but a discount of 0 leaves their whole
  // block out. The paid soup is marked as a gift and must show its 600 all the same.
  it('of a merged desk, partly paid', () =>
    expect(
      readPaper(
        buildReceiptBytes({
          ...dinner,
          checkNoSize: 'buyuk',
          orderNo: null,
          itemsBig: true,
          printItemNotesBold: true,
          discount: 0,
          total: 2590,
          previousPayments: 600,
          onlinePayments: 240,
          paidItems: [{ name: 'Mercimek Çorbası', qty: 5, totalPrice: 600, ikram: true }],
          generalNotePosition: 'top',
        }),
      ),
    ).toMatchFileSnapshot('./check-partly-paid.golden.txt'));

  // There is no check number or desk here, so the number comes from the order code. `toCollect` is
  // missing too: the payment method then prints without an amount.
  it('of an order from a platform, to be paid at the door', () =>
    expect(
      readPaper(
        buildReceiptBytes({
          title: 'Çınaraltı Bistro',
          date: evening,
          revenueCenterName: 'Yemeksepeti',
          items: [{ name: 'Lahmacun', qty: 4, unitPrice: 140 }],
          onlineOrder: {
            platform: 'Yemeksepeti',
            orderCode: '8842',
            customerName: 'Gökhan Işık',
            customerPhone: '+90 532 000 00 00',
            expeditionType: 'PAKET SERVIS',
            scheduledAt: '14.11.2025 22:30',
            addressLines: [
              'Moda / Bademaltı Sk.',
              '',
              'Kat 3, Daire 7, marketin karşısındaki mavi kapıdan girin',
            ],
            note: 'Zili çalmayın, bebek uyuyor',
            paymentLabel: 'Kapıda kredi kartı',
          },
        }),
      ),
    ).toMatchFileSnapshot('./check-platform.golden.txt'));

  it('in French, in euros', () => {
    // Both must be set before the receipt is built, because labels and amounts become text during
    // the build. No sums are given, so they have to come from the lines.
    setReceiptLanguage(french.RECEIPT, 'fr-FR');
    setReceiptCurrency('€');
    // A file snapshot is compared asynchronously, so the promise has to go back to the runner; the
    // one-expression tests above return theirs implicitly.
    return expect(
      readPaper(
        buildReceiptBytes({
          title: 'Café de la Gare',
          deskName: 'Terrasse 2',
          checkNo: 17,
          userName: 'Zoé',
          date: evening,
          revenueCenterName: 'Terrasse',
          taxTotal: 3.55,
          items: [
            { name: 'Crème brûlée à la vanille', qty: 2, unitPrice: 8.5 },
            { name: 'Œuf mayonnaise', qty: 1, unitPrice: 6.9, note: 'sans moutarde' },
            { name: 'Café', qty: 2, unitPrice: 2.2, ikram: true },
          ],
        }),
      ),
    ).toMatchFileSnapshot('./check-french.golden.txt');
  });
});

it('sends whoever packs an order to the till for a note that paper can’t show', () => {
  const paper = readPaper(buildReceiptBytes({ onlineOrder: { note: 'Аллергия на орехи' } }));
  // A dot does not match a line break, so the hint has to stand on the row right after the
  // question marks.
  expect(paper).toMatch(/\?{3}.*\n.*Kasada okuyun/);
});

describe('what the guest owes', () => {
  const coffee = { name: 'Kahve', qty: 1, unitPrice: 80 };

  // Each row holds a name, the data and the one row expected in large print. In the case with two
  // halves, 0.5 x 12.35 = 6.175 prints as 6.18 twice, so the total has to be 12.36 and not 12.35.
  it.each<[string, ReceiptPrintData, string]>([
    ['nothing on an empty desk', { items: [] }, 'TOPLAM 0.00 TL'],
    [
      'nothing for a gift that kept its price',
      { items: [{ ...coffee, ikram: true }], total: 0 },
      'TOPLAM 0.00 TL',
    ],
    ['the lines, when no sum is given', { items: [coffee, { ...coffee, qty: 2 }] }, 'TOPLAM 240.00 TL'],
    [
      'what its lines add up to on paper',
      {
        items: [
          { qty: 0.5, unitPrice: 12.35 },
          { qty: 0.5, unitPrice: 12.35 },
        ],
      },
      'TOPLAM 12.36 TL',
    ],
    ['no less than nothing', { items: [coffee], discount: 100 }, 'TOPLAM 0.00 TL'],
    ['the rest of a partly paid check', { total: 100, previousPayments: 40 }, 'KALAN 60.00 TL'],
    ['all of it, when only a rounding was paid', { total: 100, previousPayments: 0.005 }, 'TOPLAM 100.00 TL'],
  ])('%s', (_, data, expected) => {
    // The lookahead keeps only rows in tall bold. A partly paid check also has a plain TOPLAM row,
    // which must not count as what is owed.
    const due = readPaper(buildReceiptBytes(data)).match(/^│(?:TOPLAM|KALAN).*(?=│ tall bold)/gm);
    // Drops the frame and shrinks the gap between label and amount to one space. Comparing with a
    // list of one also fails when two rows claim to be the sum due.
    expect(due?.map((line) => line.slice(1).replace(/ +/g, ' '))).toEqual([expected]);
  });
});

// In floating point 0.1 + 0.2 - 0.3 is a tiny number above zero, so a plain test for truth would
// print a discount of 0.00.
it('shows no discount that only adding has left', () =>
  expect(readPaper(buildReceiptBytes({ subtotal: 0.1 + 0.2, discount: 0.1 + 0.2 - 0.3 }))).not.toContain(
    'ISKONTO',
  ));

// The number takes 17 characters and the desk 35, too many for one row of 48, so the desk moves to
// the right end of the next row.
it('cuts no number for a long name of a desk', () =>
  expect(readPaper(buildReceiptBytes({ checkNo: 12345, deskName: 'Göl kenarındaki yuvarlak masa' }))).toMatch(
    /ADISYON NO: 12345 +│ tall bold\n│ +MASA: Gol kenarindaki yuvarlak masa│/,
  ));

// Triple size leaves 16 columns: the label with 1284 takes exactly 16, with 12845 it takes 17 and
// splits. Quadruple leaves 12, too few for the 13 characters of the last number, which therefore
// gets a smaller size.
it.each([
  ['buyuk', 1284, ['ADISYON NO: 1284']],
  ['buyuk', 12845, ['ADISYON NO:', '12845']],
  ['cok_buyuk', 128, ['ADISYON NO:', '128']],
  ['cok_buyuk', 'a1b2-9917-KLM', ['ADISYON NO:', 'a1b2-9917-KLM']],
] as const)('breaks no number that is printed %s: %s', (checkNoSize, checkNo, lines) => {
  const paper = readPaper(buildReceiptBytes({ checkNoSize, checkNo }));
  expect([...paper.matchAll(/^│(.*?) *│ (?:triple|quadruple) bold/gm)].map(([, line]) => line)).toEqual(
    lines,
  );
});
