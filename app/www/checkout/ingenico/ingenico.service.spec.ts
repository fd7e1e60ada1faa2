/*
 * Runs the service against a local server with simulated Ingenico devices. Every test gets its own
 * server and its own service, so no terminal is still taken from the test before. Where silence,
 * odd answers or exact ports matter, a test replaces the sender or puts a desktop shell on the
 * window instead. The readers of addresses and answers are checked directly, without a device.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { LocalServer } from '../../../../local-server/server';
import { DeviceRequests } from '../../core/requests/device-requests';
import { RestSettings } from '../../core/session/session-records';
import { IngenicoTerminal, readIngenicoTerminals } from '../../core/settings/payment-terminals';
import { baseUrl, deviceUrl, terminalKey } from './bridge-address';
import { checkDeviceAnswer } from './device-check';
import { bridgeFailure } from './ingenico-failures';
import { IngenicoService } from './ingenico.service';

let server: LocalServer;
let terminals: IngenicoTerminal[];
let ingenico: IngenicoService;
/**
 * The first terminal's address under another device name; '' stands for a terminal that names no
 * device.
 */
const at = (device: string) => ({ ...terminals[0], device });
const sale = { total: 50, payments: [{ payment: 'CARD', amount: 50 }] };

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  server = new LocalServer(true);
  await server.open(0);
  onTestFinished(() => server.close());
  // The terminals come from the settings that this change returns, so the server has to be open
  // and switched on first.
  const { settings } = await server.devices.change('ingenico', { on: true, guest: 'pays' });
  terminals = readIngenicoTerminals((settings as RestSettings)['ingenico_terminals']);
  TestBed.configureTestingModule({ providers: [provideHttpClient()] });
  ingenico = TestBed.inject(IngenicoService);
});

// A missing port becomes 8081 and a typed one stays; HTTPS turns into http, closing slashes go,
// and a blank address gives ''.
it.each([
  ['192.168.1.20', 'http://192.168.1.20:8081'],
  ['HTTPS://10.0.0.5:8080//', 'http://10.0.0.5:8080'],
  [' ', ''],
])('reads the address "%s" as people type it', (typed, url) => expect(baseUrl(typed)).toBe(url));

it('knows a terminal again, and names its device to the bridge', () => {
  const typed = { name: '', ip: '10.0.0.5', device: ' ABC&' };
  // The name plays no part in the key, and neither do case, outer blanks, the scheme or the
  // default port. Two spellings of one device therefore share one place in the queue.
  expect(terminalKey(typed)).toBe(terminalKey({ name: 'x', ip: 'http://10.0.0.5:8081/', device: 'abc& ' }));
  expect(deviceUrl(typed, 'ping')).toBe('http://10.0.0.5:8081/ping?device=ABC%26');
  expect(deviceUrl({ name: '', ip: '10.0.0.5' }, 'ping')).toBe('http://10.0.0.5:8081/ping');
});

it('finds the port of a bridge', async () => {
  const answers: Record<string, string> = {};
  const send = (url: string) => Promise.resolve(answers[url] ?? 'PONG');
  vi.spyOn(TestBed.inject(DeviceRequests), 'send').mockImplementation(send);
  const find = () => ingenico.resolveBridgeAddress(' http://10.0.0.5/');
  // Both ports say 'PONG' here, and only the exact 'pong' counts.
  expect(await find()).toBeNull();
  answers['http://10.0.0.5:8081/ping'] = 'pong\n';
  expect(await find()).toBe('10.0.0.5:8081');
  // Both ports answer now: 8080 wins because it stands first in the list, not because it was
  // quicker.
  answers['http://10.0.0.5:8080/ping'] = 'pong';
  expect(await find()).toBe('10.0.0.5:8080');
  // With a port typed nothing is asked; a ping would have got 'PONG' and led to null.
  expect(await ingenico.resolveBridgeAddress('10.0.0.5:9000')).toBe('10.0.0.5:9000');
});

it('asks a terminal one thing at a time, and others meanwhile', async () => {
  const [here, there] = terminals;
  await server.devices.change('ingenico', { guest: 'thinks' });
  // Not awaited: while the guest thinks, this payment has to keep the terminal taken.
  const isPaid = ingenico.payment(here, sale);
  // The same device in small letters with a blank has the same key. The error names the request
  // that is running, not the one refused.
  await expect(ingenico.voidAll({ ...here, device: ` ${here.device?.toLowerCase()}` })).rejects.toMatchObject(
    {
      endpoint: 'payment',
    },
  );
  // Pings and device lists don't take the terminal, so they get through during a payment.
  expect(await ingenico.ping(here)).toBe('pong');
  expect(await ingenico.devices(here.ip)).toMatchObject([{ isBusy: true }, { isBusy: false }]);
  const cash = { total: 5, payments: [{ payment: 'CASH', amount: 5 }] };
  expect(await ingenico.payment(there, cash)).toMatchObject({ status: true, fno: 41 });
  await server.devices.change('ingenico', { guest: 'pays' });
  expect(await isPaid).toMatchObject({ status: true, device: here.device });
  expect(await ingenico.openReceipt(here)).toMatchObject({ FNo: 0, TotalReceiptAmount: 0 });
});

it('keeps a terminal taken after the till has given up, until the request ends', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Never answers, and fails only when its whole waiting time is over.
  const unheard = (_: string, { waitMs }: { waitMs?: number }) =>
    new Promise((_, reject) => setTimeout(() => reject(new Error('silence')), waitMs));
  const send = vi.spyOn(TestBed.inject(DeviceRequests), 'send').mockImplementation(unheard);
  // The catch is attached at once, so that the rejection is handled when the clock moves on.
  const isPaid = ingenico.payment(at(''), sale).catch((error: Error) => error.name);
  await vi.advanceTimersByTimeAsync(16 * 60_000);
  expect(await isPaid).toBe('TimeoutError');
  await vi.advanceTimersByTimeAsync(30_000);
  // The request itself may take 17 minutes. After 16.5 of them, 990,000 ms, the caller has long
  // had its error, but the key is still held.
  await expect(ingenico.voidAll(at(''))).rejects.toMatchObject({ endpoint: 'payment', sinceMs: 990_000 });
  // The refused voidAll has sent nothing.
  expect(send).toHaveBeenCalledTimes(1);
  // At 17 minutes the request fails, and only that frees the terminal.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(ingenico.deviceBusy(at(''))).toBeNull();
});

it('goes through the desktop shell where there is one', async () => {
  const answer = { status: 200, body: '' };
  // Hands out the same object each time, so changing `answer` later changes what the shell says.
  const request = vi.fn().mockImplementation(() => Promise.resolve(answer));
  Object.assign(window, { desktopApi: { ingenico: { request } } });
  // The window outlives the test, and a shell left on it would catch the requests of later ones.
  onTestFinished(() => void Reflect.deleteProperty(window, 'desktopApi'));
  // An empty body stays '' where text is wanted, and becomes null where JSON is.
  expect([await ingenico.ping(at('')), await ingenico.taxes(at(''))]).toEqual(['', null]);
  Object.assign(answer, { status: 502, body: '{"status":false,"proxy_error":"unreachable"}' });
  const failure = await ingenico.payment(at(''), sale).catch(bridgeFailure);
  expect(failure).toEqual({ status: 502, body: { status: false, proxy_error: 'unreachable' } });
  const body = JSON.stringify(sale);
  const url = `http://${terminals[0].ip}/payment`;
  // 16 minutes for the caller and one more for the request make 1,020,000 ms.
  expect(request).toHaveBeenLastCalledWith({ url, method: 'POST', body, timeoutMs: 1_020_000 });
});

it('finds out whether a device is at its bridge before anything is sold on it', async () => {
  const [, second] = terminals;
  // Without a device name there is nothing to compare, so the bridge isn't asked.
  expect(await ingenico.verifyDevice(at(''))).toEqual({ ok: true });
  expect(await ingenico.verifyDevice(at(` ${second.device?.toLowerCase()} `))).toEqual({ ok: true });
  expect(await ingenico.verifyDevice(at('C3'))).toMatchObject({ reason: 'unknown_device', detail: 'C3' });
  // Replaces a single answer; the check after it reaches the server again.
  vi.spyOn(TestBed.inject(DeviceRequests), 'send').mockResolvedValueOnce({});
  expect(await ingenico.verifyDevice(second)).toMatchObject({ reason: 'old_bridge' });
  await server.devices.change('ingenico', { on: false });
  expect(await ingenico.verifyDevice(second)).toMatchObject({ reason: 'unreachable' });
});

// Case doesn't matter in a device's name. An answer that names no device points to an old bridge,
// and an error outweighs even a matching name: its trimmed text becomes the detail.
it.each([
  [{ device: 'c1' }, { ok: true }],
  [{}, { reason: 'old_bridge' }],
  [{ device: 'C9' }, { reason: 'mismatch', detail: 'C9' }],
  [
    { status: false, errcode: 4294901762, err_desc: ' no such ', device: 'C1' },
    { reason: 'unknown_device', detail: 'no such' },
  ],
])('tells by the answer %j whose it is', (answer, check) =>
  expect(checkDeviceAnswer({ name: '', ip: '', device: 'C1' }, answer)).toMatchObject(check),
);
