/*
 * Checks what the channels do for a page that is not the main window's. The mock of electron keeps
 * the handlers in two maps, `requests` for those that answer and `messages` for those that don't,
 * and the tests call them directly with an empty event. `isFromMainWindow` is false throughout, so
 * a request must give its refusal and a message must have no effect.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { openChannels } from './channels.ts';
import { printHtmlReceipt } from './html-receipt/print-receipt.ts';
import { setPrinter } from './printing/printer-map.ts';

type Handler = (event: object, ...values: unknown[]) => unknown;
/**
 * `vi.mock` is moved above the imports, so what its factories use has to be hoisted with it.
 */
const { requests, messages, quit } = vi.hoisted(() => ({
  quit: vi.fn(),
  requests: new Map<string, Handler>(),
  messages: new Map<string, Handler>(),
}));
vi.mock('./html-receipt/print-receipt.ts', () => ({ printHtmlReceipt: vi.fn() }));
vi.mock('electron', () => ({
  app: { quit },
  screen: {},
  BrowserWindow: class {},
  ipcMain: {
    handle: (channel: string, handler: Handler) => requests.set(channel, handler),
    on: (channel: string, handler: Handler) => messages.set(channel, handler),
  },
}));

/**
 * A real folder, because the printer map is read from it.
 */
const dataFolder = mkdtempSync(join(tmpdir(), 'kavro-'));
const run = vi.fn();
const customerDisplay = { show: vi.fn(), push: vi.fn() };
const opening = { pageReady: vi.fn() };
const openOutside = vi.fn();

beforeEach(() => {
  // Gives the refused `escpos:set-map` something to leave alone: it asks for "Bar" and must get
  // the map that still says "Mutfak".
  setPrinter(dataFolder, '127.0.1.1', 'Mutfak');
  // Registers the handlers anew, each replacing the one stored under its channel. The cast is
  // needed because the shell has only the parts used here.
  openChannels({
    computer: { platform: 'win32', dataFolder, run },
    mainWindow: { isFromMainWindow: () => false },
    customerDisplay,
    opening,
    updates: null,
    openOutside,
  } as unknown as Parameters<typeof openChannels>[0]);
});

it.each([
  ['escpos:print', [{ ip: '127.0.1.1', dataBase64: 'eA==' }], { ok: false, message: 'forbidden' }],
  ['escpos:list-printers', [], { printers: [] }],
  ['escpos:set-map', ['127.0.1.1', 'Bar'], { '127.0.1.1': 'Mutfak' }],
  ['cashdrawer:list-ports', [], { ports: [] }],
  ['cashdrawer:open', [{ port: 'COM1' }], { ok: false, message: 'forbidden' }],
  ['ingenico:request', [{ url: 'http://localhost/ping' }], { status: 0, body: null, error: 'not_allowed' }],
  ['customer-display:show', [{}], { ok: false, reason: 'forbidden' }],
])('%s is refused to any page but that of the main window', async (channel, values, refusal) => {
  // The `!` makes a channel that was never registered fail the test.
  expect(await requests.get(channel)!({}, ...values)).toEqual(refusal);
  expect(run).not.toHaveBeenCalled();
  expect(customerDisplay.show).not.toHaveBeenCalled();
});

it('hears nothing that other pages say, and opens no address for them', () => {
  const values = {
    'app:ready': [],
    'customer-display:push': [{}],
    'app:quit': [],
    'print-receipt': [{}, 'tr'],
  };
  for (const [channel, said] of Object.entries(values)) messages.get(channel)!({}, ...said);
  // This refusal throws instead of returning a value, and here it does so at once, as no ipcMain
  // lies between.
  expect(() => requests.get('app:open-external')!({}, 'https://example.com')).toThrow('forbidden');
  // `quit` and `printHtmlReceipt` come from the mocks, the others from the shell handed to
  // openChannels.
  for (const deed of [opening.pageReady, customerDisplay.push, quit, printHtmlReceipt, openOutside])
    expect(deed).not.toHaveBeenCalled();
});
