/*
 * Follows a printout from the name of a printer to the request that reaches the desktop shell, and
 * a failure back to the answer and the toast. The settings come from the `rest` record in local
 * storage, while mocks take the place of the shell and the toasts. Those mocks are shared by all
 * tests, so their calls and answers are reset before each one.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DesktopApi } from '../../../page-bridge/desktop-api';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { PrintingService } from './printing.service';

const print = vi.fn();
const error = vi.fn();
const bytes = new Uint8Array([27, 64]);

beforeEach(() => {
  // The reset also removes the answers that a test has set, so the successful default has to come
  // after it.
  vi.resetAllMocks();
  vi.spyOn(console, 'warn').mockReturnValue();
  print.mockResolvedValue({ ok: true });
  window.desktopApi = { printer: { print } } as unknown as DesktopApi;
  TestBed.configureTestingModule({ providers: [{ provide: Toasts, useValue: { error } }] });
});

afterEach(() => delete window.desktopApi);

/**
 * Stores the settings before the service is asked for, so they are there whenever it reads them.
 */
function printerWith(settings: object): PrintingService {
  localStorage.setItem('rest', JSON.stringify({ _id: 'r1', settings }));
  return TestBed.inject(PrintingService);
}

const order_receipt_printers = [
  { name: 'Mutfak', ip: '192.168.1.31' },
  { name: 'Bar', ip: '192.168.1.32' },
  { name: 'Adisyon', ip: '192.168.1.33' },
];

// Upper and lower case make no difference, and a name of spaces counts as none. With neither name
// nor fallback the job goes to Adisyon, although it stands last in the list.
it.each([
  ['the printer of that name', 'BAR', '', '192.168.1.32'],
  ['the fallback printer without a name', ' ', 'Bar', '192.168.1.32'],
  ['the receipt printer when no fallback is set', '', '', '192.168.1.33'],
])('prints on %s', async (_, name, fallback_printer, ip) => {
  const printer = printerWith({ order_receipt_printers, fallback_printer });
  expect(await printer.print(name, bytes)).toEqual({ result: 'printed' });
  expect(print).toHaveBeenCalledExactlyOnceWith({ ip, port: 9100, dataBase64: 'G0A=' });
  expect(error).not.toHaveBeenCalled();
});

it('answers and tells what went wrong, unless the caller tells it', async () => {
  const printer = printerWith({ order_receipt_printers });
  // A name that is not in the list is answered without a job being sent, and the user is told.
  expect(await printer.print('Teras', bytes)).toEqual({ result: 'no_printer' });
  print.mockResolvedValue({ ok: false, message: 'Kağıt bitti' });
  expect(await printer.print('Bar', bytes)).toEqual({ result: 'failed', message: 'Kağıt bitti' });
  // One toast for the unknown printer and one for the failed job; `printQuietly` below must leave
  // the count at two.
  expect(error).toHaveBeenCalledTimes(2);
  expect(await printer.printQuietly('Bar', bytes)).toMatchObject({ result: 'failed' });
  expect(error).toHaveBeenCalledTimes(2);
});

// A code is looked up in the translations and filled with its values. A message without a code is
// shown in the device's own words, and an empty answer gets the code FAILED, which has a text of
// its own.
it.each([
  [{ message: 'Yazıcı yanıt vermedi', code: 'SILENT', values: { printer: 'Bar' } }, 'Silent Bar'],
  [{ message: 'Kağıt bitti' }, 'Kağıt bitti'],
  [{}, 'Nothing came'],
])('says in the language of the till, unless only the device has words: %j', async (failure, told) => {
  // The alert text is nothing but its placeholder, so the toast has to equal the text of the
  // failure exactly.
  TestBed.inject(Translations).use('en', {
    ORDERS_V2: { ALERTS: { PRINT_ERROR: '{{message}}' } },
    PRINT_FAILURE: { SILENT: 'Silent {{printer}}', FAILED: 'Nothing came' },
  });
  print.mockResolvedValue({ ok: false, ...failure });
  await printerWith({ order_receipt_printers }).print('Bar', bytes);
  expect(error).toHaveBeenCalledExactlyOnceWith(told);
});
