import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { openChannels } from './channels.ts';
import { setPrinter } from './printing/printer-map.ts';

type Handler = (event: object, ...values: unknown[]) => unknown;
const { requests, messages } = vi.hoisted(() => ({
  requests: new Map<string, Handler>(),
  messages: new Map<string, Handler>(),
}));
vi.mock('electron', () => ({
  app: {},
  screen: {},
  BrowserWindow: class {},
  ipcMain: {
    handle: (channel: string, handler: Handler) => requests.set(channel, handler),
    on: (channel: string, handler: Handler) => messages.set(channel, handler),
  },
}));

const dataFolder = mkdtempSync(join(tmpdir(), 'kavro-'));
const run = vi.fn();
const customerDisplay = { show: vi.fn(), push: vi.fn() };
const opening = { pageReady: vi.fn() };

beforeEach(() => {
  setPrinter(dataFolder, '127.0.1.1', 'Mutfak');
  openChannels({
    computer: { platform: 'win32', dataFolder, run },
    mainWindow: { isFromMainWindow: () => false },
    customerDisplay,
    opening,
    updates: null,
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
  expect(await requests.get(channel)!({}, ...values)).toEqual(refusal);
  expect(run).not.toHaveBeenCalled();
  expect(customerDisplay.show).not.toHaveBeenCalled();
});

it('ignores what other pages say about the first screen and the guests', () => {
  messages.get('app:ready')!({});
  messages.get('customer-display:push')!({}, {});
  expect(opening.pageReady).not.toHaveBeenCalled();
  expect(customerDisplay.push).not.toHaveBeenCalled();
});
