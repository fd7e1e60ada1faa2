/*
 * Tests PrinterListEditor together with the real drawer store, notices and cable service, over
 * fakes for the server, the desktop bridge and the toasts. `stored` plays the list that all tills
 * share and `cables` the map of this computer, and most tests change one printer and then compare
 * the two. `isRefused` and `addedElsewhere` make the fake server refuse a change or let another
 * till step in.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CableMap, DesktopApi } from '../../../page-bridge/desktop-api';
import { ReceiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { CashDrawerService } from '../drawer/cash-drawer.service';
import { CablePrintersService } from '../printers/cable-printers.service';
import { DrawerConfigStore } from './drawer-config-store';
import { PrinterListEditor } from './printer-list-editor';
import { ScreenNotice } from './screen-notice';

const kitchen = { name: 'Mutfak', ip: '192.168.1.31' };
/**
 * A loopback address marks a printer on a cable, which is why this one has an entry in `cables`
 * and the kitchen has none.
 */
const bar = { name: 'Bar', ip: '127.0.1.1' };

/** As the server has them; this till may not have heard of all of them. */
let stored: ReceiptPrinter[];
/**
 * From the address in the shared list to the name of the printer installed on this computer.
 */
let cables: CableMap;
let isRefused: boolean;
/** Another till adds it in the same moment, so the change is asked for again. */
let addedElsewhere: ReceiptPrinter | null;
let editor: PrinterListEditor;
const toasts = { success: vi.fn(), error: vi.fn() };
const onPrinterRenamed = vi.fn();

beforeEach(() => {
  // The mocks are made once for the whole file, so calls from an earlier test would spoil the
  // checks that nothing was called.
  vi.resetAllMocks();
  stored = [kitchen, bar];
  cables = { '127.0.1.1': 'EPSON' };
  isRefused = false;
  addedElsewhere = null;
  // Works on a copy, so a map handed out earlier does not change afterwards. Without a printer the
  // entry is removed.
  const setCable = async (ip: string, printer?: string | null) => {
    const others = { ...cables };
    delete others[ip];
    return (cables = printer ? { ...others, [ip]: printer } : others);
  };
  window.desktopApi = { printer: { setCable, getCableMap: async () => cables } } as unknown as DesktopApi;
  const changeStored: RestSettingsService['changeStored'] = async (_, change) => {
    // As in the editor, null from the callback means that nothing is to be saved; the list then
    // stays as it was.
    const changed = change(stored);
    if (changed === null || isRefused) return false;
    stored = changed as ReceiptPrinter[];
    if (addedElsewhere) {
      stored = [...stored, addedElsewhere];
      // The result is dropped on purpose. By now the addresses ending in 2 and 3 are taken, so
      // this second call makes up yet another one, and an editor that trusted its last callback
      // would connect the wrong address.
      change(stored);
    }
    return true;
  };
  TestBed.configureTestingModule({
    providers: [
      DrawerConfigStore,
      PrinterListEditor,
      ScreenNotice,
      { provide: CashDrawerService, useValue: { getConfig: () => ({}), onPrinterRenamed } },
      {
        provide: RestSettingsService,
        useValue: { getOrderReceiptPrinters: () => stored, changeStored },
      },
      { provide: Toasts, useValue: toasts },
    ],
  });
  editor = TestBed.inject(PrinterListEditor);
});

// The bridge is a global, so it would otherwise outlive the test.
afterEach(() => delete window.desktopApi);

it('gives a printer on a cable a free address, and this computer the cable', async () => {
  // The address ending in 1 belongs to the bar, so the next free one ends in 2.
  await editor.saveCablePrinter('Tatlı', 'STAR', null);
  expect(stored).toEqual([kitchen, bar, { name: 'Tatlı', ip: '127.0.1.2' }]);
  expect(cables).toEqual({ '127.0.1.1': 'EPSON', '127.0.1.2': 'STAR' });
});

it('connects the address that the list shows when another till saves printers in the same moment', async () => {
  addedElsewhere = { name: 'Tatlı', ip: '127.0.1.3' };
  await editor.saveCablePrinter('Kasa', 'STAR', null);
  expect(stored).toEqual([kitchen, bar, { name: 'Kasa', ip: '127.0.1.2' }, addedElsewhere]);
  expect(cables).toEqual({ '127.0.1.1': 'EPSON', '127.0.1.2': 'STAR' });
});

it('keeps the address of a printer that changes its name and cable', async () => {
  // The old entry is passed as the edited one, so its address is kept and only the cable behind it
  // changes. The drawer has to hear of the new name, since it finds its printer by name.
  await editor.saveCablePrinter('Bar 2', 'STAR', bar);
  expect(stored).toEqual([kitchen, { name: 'Bar 2', ip: '127.0.1.1' }]);
  expect(cables).toEqual({ '127.0.1.1': 'STAR' });
  expect(onPrinterRenamed).toHaveBeenCalledWith('Bar', 'Bar 2');
});

it('takes the cable away from a printer that moves to the network', async () => {
  await editor.saveNetworkPrinter({ name: 'Bar', ip: '192.168.1.32' }, bar);
  expect(cables).toEqual({});
});

// The window still holds the bar while the list has lost it. Both calls must answer false, and the
// save must not add the printer again.
it('touches no other printer when another till has deleted this one', async () => {
  stored = [kitchen];
  expect(await editor.deletePrinter(bar)).toBe(false);
  expect(await editor.saveNetworkPrinter({ name: 'Bar', ip: '192.168.1.32' }, bar)).toBe(false);
  expect(stored).toEqual([kitchen]);
});

it('moves a printer of an older list that has its name twice, but gives no name twice itself', async () => {
  // The names differ only in case, which counts as the same name. The edited printer may keep its
  // own, but a new one may not take it.
  stored = [kitchen, { ...bar, name: 'MUTFAK' }];
  const moved = { ...kitchen, ip: '192.168.1.40' };
  expect(await editor.saveNetworkPrinter(moved, kitchen)).toBe(true);
  expect(await editor.saveNetworkPrinter({ name: 'mutfak', ip: '192.168.1.41' }, null)).toBe(false);
  expect(stored[0]).toEqual(moved);
});

// Cables and drawer follow only after the list was saved. A refusal must also release `isSaving`,
// or the editor would turn down every later change.
it('changes nothing on this device when the list was not saved', async () => {
  isRefused = true;
  expect(await editor.deletePrinter(bar)).toBe(false);
  expect(cables).toEqual({ '127.0.1.1': 'EPSON' });
  expect(onPrinterRenamed).not.toHaveBeenCalled();
  expect([editor.isSaving(), toasts.success.mock.calls]).toEqual([false, []]);
});

it('drops the cables of printers that other devices have deleted, and keeps those of another business', async () => {
  cables = { '127.0.1.1': 'EPSON', '127.0.1.7': 'STAR' };
  const service = TestBed.inject(CablePrintersService);
  // Stands for signing in to the business with this id.
  const signIn = (_id: string) => service.accountChanged({ email: '', rest: { _id, settings: {} } });
  await signIn('1');
  // No printer in the list has the address ending in 7, so its cable goes.
  expect(cables).toEqual({ '127.0.1.1': 'EPSON' });
  await signIn('2');
  // The bar is in this list too, but its cable was set up for the other business and must not
  // carry over.
  expect(cables).toEqual({});
  // Signed out, the list is empty. That must not be taken for deleted printers, so the cable is
  // back when the first business signs in again.
  stored = [];
  await service.accountChanged({ email: '' });
  stored = [bar];
  await signIn('1');
  expect(cables).toEqual({ '127.0.1.1': 'EPSON' });
});
