/*
 * Checks how printers are read from differently named fields, which one gets the receipts, and how
 * one is found by name.
 */
import { expect, it } from 'vitest';
import { printerByName, readReceiptPrinters, receiptPrinter } from './receipt-printers';

/**
 * The last part of the address is the place in the list counted from 1, so an expected address
 * tells which printer was chosen.
 */
const printers = (...names: string[]) => names.map((name, i) => ({ name, ip: `10.0.0.${i + 1}` }));

// The second printer is dropped because its empty name still wins over printer_name; only null or
// undefined passes on to the older field.
it('reads printers as any generation of devices stored them', () =>
  expect(
    readReceiptPrinters([
      { printer_name: ' Bar ', host: '10.0.0.1' },
      { name: '', printer_name: 'Mutfak', ip: '10.0.0.2' },
      { name: 'Kasa' },
      null,
    ]),
  ).toEqual([{ name: 'Bar', ip: '10.0.0.1' }]));

it.each([
  ['the one named for checks, in Turkish capitals too', printers('Mutfak', 'ADİSYON 1'), '10.0.0.2'],
  ['the one named for checks, typed without Turkish letters', printers('Mutfak', 'ADISYON'), '10.0.0.2'],
  ['the first when none is', printers('Mutfak', 'Bar'), '10.0.0.1'],
  ['none without printers', [], undefined],
])('receipts go to %s', (_, list, ip) => expect(receiptPrinter(list)?.ip).toBe(ip));

// 'Bar üst' also contains 'bar' and comes first, so the exact search has to run over the whole
// list before the loose one.
it.each([
  ['an exact name beats a longer one before it', 'bar', '10.0.0.2'],
  ['a part of the name is enough', 'teras', '10.0.0.3'],
  ['a longer name finds the printer whose name it holds', 'Mutfak Soğuk', '10.0.0.4'],
  ['a blank name finds nothing', ' ', undefined],
])('%s', (_, name, ip) =>
  expect(printerByName(printers('Bar üst', 'Bar', 'Teras Kasa', 'MUTFAK'), name)?.ip).toBe(ip),
);
