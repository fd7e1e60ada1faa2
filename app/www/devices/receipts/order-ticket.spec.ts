import { describe, expect, it } from 'vitest';
import { buildOrderTicketBytes } from './order-ticket';
import { OrderTicketPrintData } from './order-ticket-data';
import { readPaper } from './testing/read-paper';

const date = new Date(2025, 10, 14, 21, 47, 3);
const print = (data: OrderTicketPrintData) => readPaper(buildOrderTicketBytes({ date, ...data }));

describe('the kitchen ticket', () => {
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
      }),
    ).toMatchFileSnapshot('./ticket.golden.txt'));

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

/** The style and text of the lines between the title and the date. */
function heading(data: OrderTicketPrintData): string[] {
  const lines = print(data).split('\n');
  return lines.slice(
    2,
    lines.findIndex((line) => line.includes('Tarih')),
  );
}
const right = (text: string, columns = 48) => text.padStart(columns);

describe('number and desk', () => {
  const desk = { adisyonNo: 12, deskName: 'A3' };

  it.each<[string, OrderTicketPrintData, string[]]>([
    ['share a line', desk, [`1x2 |No:12${right('Masa: A3', 43)}`]],
    [
      'change sides',
      { ...desk, noPosition: 'right', deskPosition: 'left' },
      [`1x2 |Masa: A3${right('No:12', 40)}`],
    ],
    [
      'stand below each other on one side',
      { ...desk, deskPosition: 'left' },
      ['1x2 |No:12', '1x2 |Masa: A3'],
    ],
    ['without a number', {}, [`1x2 |${right('Masa: MASA')}`]],
    [
      'a missing number is shown when it is large',
      { checkNoSize: 'buyuk' },
      ['b3x3|N  o  :  -', `    |${right('Masa: MASA')}`],
    ],
    [
      'a hidden number leaves the desk alone',
      { ...desk, hideAdisyonNo: true, checkNoSize: 'buyuk' },
      [`1x2 |${right('Masa: A3')}`],
    ],
  ])('%s', (_, data, lines) => expect(heading(data)).toEqual(lines));
});
