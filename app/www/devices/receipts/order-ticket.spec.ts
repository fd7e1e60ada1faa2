/*
 * Builds tickets as bytes and has `readPaper` turn them back into rows of text, so the tests
 * compare what stands on the paper. Two whole tickets are held against golden files; the tables
 * check single rules, namely when a note sends the kitchen to the till and where number and desk
 * stand.
 */
import { describe, expect, it } from 'vitest';
import { readPaper } from '../../../../local-server/printers/paper';
import { OrderTicketPrintData, buildOrderTicketBytes } from './order-ticket';

/**
 * Local time with months counted from zero, so 10 is November. Without a fixed date a ticket takes
 * the time of printing, and the golden files would differ on each run.
 */
const date = new Date(2025, 10, 14, 21, 47, 3);
const print = (data: OrderTicketPrintData) => readPaper(buildOrderTicketBytes({ date, ...data }));

describe('the kitchen ticket', () => {
  // The salad comes first in the data but last on paper, below the others, because of "ONDEN".
  // "IKRAM" has no banner and prints as an option, and the long option has to wrap.
  it('of new lines, with questions, extras and what comes first', () =>
    expect(
      print({
        title: 'Çınaraltı Bistro',
        adisyonNo: 128,
        orderNo: 'K7-128',
        deskName: 'Bahçe 4',
        userName: 'Ayşe',
        kuver: 3,
        items: [
          { name: 'Gavurdağı Salata', qty: 1, modifiers: ['ONDEN', 'BEKLET'], note: 'Cevizsiz' },
          {
            name: 'Adana Kebap',
            qty: 1.5,
            modifiers: ['MARS', 'IKRAM', 'Pişirme: az pişmiş, yanında közlenmiş biber ve bol sumaklı soğan'],
            note: 'Acısız',
          },
          { name: '---------------', cizgi: true },
          {
            name: 'Beyti Sarma',
            qty: 2,
            modifiers: ['DEGISIKLIK'],
            detailLines: ['ILAVE: Kaşar, Ekstra yoğurt', 'OZELLIK: Soğan: CIKAR'],
          },
        ],
        generalNote: 'Fıstık alerjisi!\nSos ayrı',
      }),
    ).toMatchFileSnapshot('./ticket.golden.txt'));

  // The sizes differ from the defaults on purpose: number quadruple, desk double, dishes tall
  // instead of double.
  it('of a cancelled line, in large letters and with a margin', () =>
    expect(
      print({
        statusTitle: 'İPTAL',
        adisyonNo: 128,
        deskName: 'Bahçe 4',
        checkNoSize: 'cok_buyuk',
        deskSize: 'buyuk',
        itemSize: 'normal',
        topMargin: true,
        scheduledAt: '22:30',
        items: [{ name: 'Adana Kebap', qty: 1 }],
        note: 'Müşteri vazgeçti',
        footerNote: 'Iptal urunu',
      }),
    ).toMatchFileSnapshot('./ticket-cancelled.golden.txt'));
});

// Only letters count, so emoji and currency signs send nobody to the till. The "s" with a separate
// cedilla must first be joined into "ş", and the last case is one letter made of two UTF-16 units.
it.each([
  ['soğansız, crème brûlée, naïve façade', false],
  ['s\u0327eker yok 🌶️ ❤', false],
  ['no ₺, “œuf” – 5 €?', false],
  ['без орехов', true],
  ['NO nuts (χωρίς)', true],
  ['بدون مكسرات', true],
  ['𠮷', true],
])('sends the kitchen to the till for a note that paper can’t show: %s', (note, isSent) => {
  // The same note once below a dish and once at the end of the ticket: both must give the same
  // answer.
  const noted = [{ items: [{ name: 'Pide', note }] }, { note }];
  expect(noted.map((data) => print(data).includes('Kasada okuyun'))).toEqual([isSent, isSent]);
});

/** The rows between the title and the date. */
function heading(data: OrderTicketPrintData): string[] {
  // Skips the title and the separator below it. A case that sets `scheduledAt`, `orderNo` or
  // `statusTitle` would add rows there and shift the result.
  const rows = print(data).split('\n');
  const date = rows.findIndex((row) => row.includes('Tarih'));
  return rows.slice(2, date);
}

/**
 * A row is 48 columns between its borders: after "No:12" the right text is padded to 43. Without a
 * style the trailing space goes.
 */
const row = (left: string, right: string, style = '') =>
  `│${left}${right.padStart(48 - left.length)}│ ${style}`.trimEnd();

describe('number and desk', () => {
  const desk = { adisyonNo: 12, deskName: 'A3' };

  it.each<[string, OrderTicketPrintData, string[]]>([
    ['share a row', desk, [row('No:12', 'Masa: A3', 'tall')]],
    [
      'change sides',
      { ...desk, noPosition: 'right', deskPosition: 'left' },
      [row('Masa: A3', 'No:12', 'tall')],
    ],
    [
      'stand below each other on one side',
      { ...desk, deskPosition: 'left' },
      [row('No:12', '', 'tall'), row('Masa: A3', '', 'tall')],
    ],
    ['without a number', {}, [row('', 'Masa: MASA', 'tall')]],
    [
      'a large number shows that it is missing',
      { checkNoSize: 'buyuk' },
      [row('No:-', '', 'triple bold'), row('', 'Masa: MASA')],
    ],
    [
      'a hidden number leaves the desk alone',
      { ...desk, hideAdisyonNo: true, checkNoSize: 'buyuk' },
      [row('', 'Masa: A3', 'tall')],
    ],
    [
      'a large name breaks between its words',
      { deskName: 'Trendyol 730518', hideAdisyonNo: true, deskSize: 'cok_buyuk', deskPosition: 'left' },
      [row('Masa: Trendyol', '', 'triple bold'), row('730518', '', 'triple bold')],
    ],
  ])('%s', (_, data, rows) => expect(heading(data)).toEqual(rows));
});
