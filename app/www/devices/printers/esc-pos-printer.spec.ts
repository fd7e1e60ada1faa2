/*
 * Sends print jobs through both routes of `EscPosPrinter`, the desktop shell and the plugin of the
 * phone app, with a mock at the far end of each. The plugin is asked for first and the shell only
 * without it, at each call, so a stub works as soon as it is set. Both are removed after each
 * test, or a plugin left behind would take the jobs meant for the shell.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { DesktopApi } from '../../../page-bridge/desktop-api';
import { EscPosPrinter } from './esc-pos-printer';

const ticket = { ip: '192.168.1.31', dataBase64: 'G0A=' };

afterEach(() => {
  delete window.desktopApi;
  vi.unstubAllGlobals();
});

/**
 * Puts a shell in place that gives the same answer to each job, and returns its mock so that a
 * test can see what was handed over.
 */
function desktop(answer: unknown) {
  const print = vi.fn().mockResolvedValue(answer);
  window.desktopApi = { printer: { print } } as unknown as DesktopApi;
  return print;
}

it('prints through the desktop shell, on port 9100 unless told otherwise', async () => {
  const print = desktop({ ok: true });
  expect(await EscPosPrinter.print(ticket)).toEqual({ ok: true });
  // The request also carries `job: undefined`, which this matcher treats as absent.
  expect(print).toHaveBeenCalledWith({ ...ticket, port: 9100 });
});

// Each part of an IPv4 address goes through `Number`, so 001 becomes 1 and 010 becomes 10; a host
// name passes unchanged.
it.each([
  ['192.168.001.010', '192.168.1.10'],
  ['printer-01.local', 'printer-01.local'],
])('prints on %s at %s', async (typed, ip) => {
  const print = desktop({ ok: true });
  await EscPosPrinter.print({ ...ticket, ip: typed });
  expect(print).toHaveBeenCalledWith({ ...ticket, port: 9100, ip });
});

// An answer with neither code nor message gets the code FAILED, and so does no answer at all.
it.each([
  [{ ok: false, message: 'Yazıcı yanıt vermedi', code: 'SILENT' }, 'SILENT'],
  [{ ok: false }, 'FAILED'],
  [undefined, 'FAILED'],
])('a failed job rejects with what the shell says: %j', async (answer, code) => {
  desktop(answer);
  await expect(EscPosPrinter.print(ticket)).rejects.toMatchObject({ code });
});

it('uses the plugin of the phone app, and its built-in drawer', async () => {
  const plugin = {
    print: vi.fn().mockResolvedValue({ ok: true }),
    isDeviceDrawerAvailable: async () => ({ available: true }),
  };
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android', Plugins: { EscPosPrinter: plugin } });
  await EscPosPrinter.print(ticket);
  expect(plugin.print).toHaveBeenCalledOnce();
  expect(await EscPosPrinter.isDeviceDrawerAvailable()).toEqual({ available: true });
  // Phones reject with a plain record, not an `Error`. Only its message is carried over into the
  // `PrintFailure`; the code is dropped.
  plugin.print.mockRejectedValue({ code: 'UNREACHABLE', message: 'Kağıt bitti' });
  await expect(EscPosPrinter.print(ticket)).rejects.toThrow('Kağıt bitti');
});

it('has no built-in drawer elsewhere', async () => {
  // A shell that prints makes no difference here, because the drawer is looked for in the plugin
  // alone.
  desktop({ ok: true });
  expect(await EscPosPrinter.isDeviceDrawerAvailable()).toEqual({ available: false });
  await expect(EscPosPrinter.openDeviceDrawer()).rejects.toThrow('only available on Android');
});
