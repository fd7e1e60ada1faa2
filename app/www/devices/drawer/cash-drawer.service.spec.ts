/*
 * Checks the cash drawer from the amount of a payment to the command sent out. Two tables cover
 * the pure functions for cash and port names; the rest drives CashDrawerService with a fake
 * desktop shell, a fake printer list and the real device storage. The tests look at three outlets:
 * the calls to the shell, the tracked events and the toasts. Setup puts the shell in place before
 * the service is created, and each test switches the drawer on itself where it needs that.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DesktopApi } from '../../../page-bridge/desktop-api';
import { EventsApiService } from '../../core/events/events-api.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { sumCashAmount } from './cash-amount';
import { CashDrawerService } from './cash-drawer.service';
import { normalizeComPort } from './com-port';

// In the pairs, "0" counts like 0 and the 30 under method 1 is left out, which gives 12.5. In the
// records, -5 is skipped, not subtracted, and 7 has an empty method, which leaves 10.
it.each([
  ['a map from method to amount', { 0: 50, 1: 20 }, 50],
  [
    'pairs',
    [
      ['0', '12.5'],
      [1, 30],
    ],
    12.5,
  ],
  [
    'records',
    [
      { method_index: 0, amount: 10 },
      { index: 0, amount: -5 },
      { idx: '', amount: 7 },
    ],
    10,
  ],
  ['a card payment', { 1: 80 }, 0],
  ['nothing', null, 0],
])('finds the cash in %s', (_, payments, cash) => expect(sumCashAmount(payments)).toBe(cash));

// Leading zeros fall away. An empty text gives '' because no port was typed, while zero, four
// digits or a path give null for a wrong one.
it.each([
  ['com 03', 'COM3'],
  ['12', 'COM12'],
  ['  ', ''],
  ['COM0', null],
  ['1234', null],
  ['/dev/ttyS0', null],
])('reads the port %j as %j', (typed, port) => expect(normalizeComPort(typed)).toBe(port));

describe('the drawer', () => {
  const print = vi.fn();
  const open = vi.fn();
  const track = vi.fn();
  const toasts = { error: vi.fn(), warning: vi.fn() };
  // The provider reads this variable at each call, so a test can swap the list while the service
  // lives on.
  let printers: { name: string; ip: string }[];
  let drawer: CashDrawerService;

  beforeEach(() => {
    // The mocks are shared by all tests. Resetting also removes their answers, so print gets its
    // answer again below, and open has none until a test sets it.
    vi.resetAllMocks();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    print.mockResolvedValue({ ok: true });
    window.desktopApi = { printer: { print }, cashDrawer: { open } } as unknown as DesktopApi;
    printers = [{ name: 'KASA FİŞİ', ip: '192.168.1.33' }];
    TestBed.configureTestingModule({
      providers: [
        { provide: EventsApiService, useValue: { track } },
        { provide: RestSettingsService, useValue: { getOrderReceiptPrinters: () => printers } },
        { provide: Toasts, useValue: toasts },
      ],
    });
    drawer = TestBed.inject(CashDrawerService);
  });

  // The shell is a global and would otherwise stay behind after the test.
  afterEach(() => delete window.desktopApi);

  it('opens for cash only, and only where it is switched on', async () => {
    drawer.openIfCash({ 0: 50 });
    drawer.saveConfig({ enabled: true, printer: 'kasa fişi' });
    drawer.openIfCash({ 1: 50 });
    expect(print).not.toHaveBeenCalled();
    drawer.openIfCash({ 0: 50 });
    // The last five bytes are the kick for pin 2: 27, 112, 0, 25, 250. Since openIfCash returns
    // nothing to wait for, the command must reach print before the call returns.
    const kick = { ip: '192.168.1.33', port: 9100, dataBase64: btoa('\x1bp\x00\x19\xfa') };
    expect(print).toHaveBeenCalledExactlyOnceWith(kick);
  });

  // The refused first attempt leaves no event, which is why exactly one is expected after two
  // calls.
  it('records who opened it without a payment', async () => {
    expect(await drawer.openFromLockScreen()).toBe('disabled');
    drawer.saveConfig({ enabled: true, printer: 'Kasa Fişi', pin: 5 });
    expect(await drawer.openFromLockScreen()).toBe('ok');
    const data = { source: 'lock_screen', drawer: 'printer', printer: 'Kasa Fişi', pin: 5, result: 'ok' };
    expect(track).toHaveBeenCalledExactlyOnceWith('cash_drawer_open', { data });
  });

  it('says what is missing or failed, but leaves the words to a test', async () => {
    expect(await drawer.test()).toBe('no_printer');
    drawer.saveConfig({ enabled: true, source: 'serial' });
    expect(await drawer.test()).toBe('no_port');
    // The port is stored as typed and tidied when read, so the shell receives "COM3".
    drawer.saveConfig({ serialPort: 'com3 ' });
    open.mockResolvedValue({ ok: false, message: 'busy' });
    expect(await drawer.test()).toBe('failed');
    expect(open).toHaveBeenCalledWith({ port: 'COM3', method: 'bytes' });
    expect(toasts.error).not.toHaveBeenCalled();

    // The same failure as above, but this way in shows a toast.
    expect(await drawer.openFromLockScreen()).toBe('failed');
    expect(toasts.error).toHaveBeenCalledOnce();
  });

  it('stays with its printer under a new name, and is off without it', () => {
    drawer.saveConfig({ enabled: true, printer: 'Kasa Fişi' });
    drawer.onPrinterRenamed('Bar', 'Bar 2');
    // The fake list still has the old name. Because the rename clears the stored address,
    // getConfig can't follow it back to that entry.
    drawer.onPrinterRenamed('KASA FİŞİ ', ' Kasa ');
    expect(drawer.getConfig()).toMatchObject({ enabled: true, printer: 'Kasa' });
    // No new name means that the printer was deleted.
    drawer.onPrinterRenamed('kasa');
    expect(drawer.getConfig()).toMatchObject({ enabled: false, printer: '' });

    // A drawer on a serial port stays on, as it didn't depend on the printer it still names.
    drawer.saveConfig({ enabled: true, printer: 'Bar', source: 'serial', serialPort: 'COM3' });
    drawer.onPrinterRenamed('Bar');
    expect(drawer.getConfig()).toMatchObject({ enabled: true, printer: '' });
  });

  it('stays with its printer when another till renames it, then moves it', async () => {
    drawer.saveConfig({ enabled: true, printer: 'Kasa Fişi' });
    // Looks idle, but this call stores the printer's address, which the next step needs to find it
    // under its new name.
    drawer.getConfig();
    printers = [
      { name: 'Bar', ip: '192.168.1.32' },
      { name: 'Ön kasa', ip: '192.168.1.33' },
    ];
    expect(drawer.getConfig().printer).toBe('Ön kasa');
    // Now the name matches and the address differs, so the kick has to go to the new address.
    printers = [{ name: 'Ön kasa', ip: '192.168.1.40' }];
    expect(await drawer.test()).toBe('ok');
    expect(print).toHaveBeenCalledWith(expect.objectContaining({ ip: '192.168.1.40' }));
  });

  it('reads whatever an older version or a hand has stored', () => {
    // Only a real true switches the drawer on, so 1 doesn't. An unknown pin or method falls back
    // to its default, and the port is trimmed and put in capitals.
    localStorage.setItem(
      'kavro.cash_drawer',
      '{"enabled":1,"pin":7,"serialPort":"com4 ","serialMethod":"x"}',
    );
    expect(drawer.getConfig()).toEqual({
      enabled: false,
      source: 'printer',
      printer: '',
      printerIp: '',
      pin: 2,
      serialPort: 'COM4',
      serialMethod: 'bytes',
    });
    // Valid JSON that holds no record must also lead to the defaults.
    localStorage.setItem('kavro.cash_drawer', 'null');
    expect(drawer.getConfig().pin).toBe(2);
  });
});
