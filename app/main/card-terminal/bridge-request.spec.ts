/*
 * Runs askTerminalBridge against a real HTTP server on a free port of 127.0.0.1. The server
 * records the requests it has read in `seen` and then misbehaves by path: it stays silent, drips,
 * floods, breaks off or answers plainly. The tests compare what reached the server with what the
 * caller got back. Server, port and `seen` are renewed before each test, so `seen[0]` is that
 * test's own first request.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { askTerminalBridge } from './bridge-request.ts';

let bridge: Server;
let port: number;
let seen: { method?: string; url?: string; host?: string; type?: string; body: string }[];

beforeEach(async () => {
  seen = [];
  bridge = createServer(async (request, response) => {
    let body = '';
    for await (const part of request.setEncoding('utf8')) body += part;
    const { method, url, headers } = request;
    seen.push({ method, url, host: headers.host, type: headers['content-type'], body });
    // Left without an answer on purpose, so that the caller's timer has to end the request.
    if (url === '/has_handle') return;
    if (url === '/devices') {
      // A space every 20 ms keeps the connection busy; a limit on silence would not end this one,
      // only a limit on the whole answer does.
      const drops = setInterval(() => response.write(' '), 20);
      response.on('close', () => clearInterval(drops));
      return;
    }
    if (url === '/payment_resume') {
      // Passes the limit of 1,048,576 bytes with the fourth write: 4 × 300,000 = 1,200,000.
      const flood = setInterval(() => response.write('x'.repeat(300_000)), 1);
      response.on('close', () => clearInterval(flood));
      return;
    }
    // Promises 50 bytes, sends 4 and cuts the connection, which the client sees as an error of the
    // response.
    if (url === '/banks')
      response.writeHead(200, { 'Content-Length': 50 }).write('half', () => response.destroy());
    else response.writeHead(url === '/taxes' ? 500 : 200).end('Tamam ✓');
  });
  await new Promise<void>((resolve) => bridge.listen(0, '127.0.0.1', resolve));
  ({ port } = bridge.address() as AddressInfo);
});
afterEach(() => void bridge.close());

it('passes a sale on as the bridge wants it, with the terminal but nothing else of the query', async () => {
  const sale = { url: `http://[::1]:${port}/payment/?x=1&device=A%20%26`, method: 'POST', body: '{"ü":1}' };
  expect(await askTerminalBridge(sale)).toEqual({ status: 200, body: 'Tamam ✓' });
  expect(seen).toEqual([
    {
      method: 'POST',
      url: '/payment?device=A%20%26',
      host: `localhost:${port}`,
      type: 'text/plain; charset=utf-8',
      body: '{"ü":1}',
    },
  ]);
});

it('hands on whatever status the bridge answers, and sends a body with POST only', async () => {
  const answer = await askTerminalBridge({
    url: `http://localhost:${port}/taxes`,
    method: 'post',
    body: 'x',
  });
  expect(answer).toEqual({ status: 500, body: 'Tamam ✓' });
  // The method is compared as written, so "post" counts as GET and its body is left out.
  expect(seen[0]).toMatchObject({ method: 'GET', body: '' });
});

it.each([
  ['no address', 'payment', 'invalid_url'],
  ['another scheme', 'https://localhost/payment', 'not_allowed'],
  ['another endpoint', 'http://localhost/payment/../admin', 'not_allowed'],
])('refuses %s', async (_, url, error) => {
  // URL parsing resolves `/payment/../admin` to `/admin` before the endpoint is looked up.
  expect(await askTerminalBridge({ url })).toEqual({ status: 0, body: null, error });
});

it('tells silence, a bridge that is not running and an answer that breaks off or never ends apart', async () => {
  const ask = (path: string, timeoutMs?: number) =>
    askTerminalBridge({ url: `http://127.0.0.1:${port}/${path}`, timeoutMs });
  const problem = (kind: string, text: string) =>
    JSON.stringify({ status: false, proxy_error: kind, err_desc: text });

  // A wait of 1 ms is raised to 1000 ms, so this takes about a second.
  expect(await ask('has_handle', 1)).toEqual({
    status: 504,
    body: problem('timeout', 'GMP köprüsü zamanında cevap vermedi'),
  });
  expect(await ask('devices', 1)).toMatchObject({ status: 504 });
  expect(await ask('banks')).toEqual({ status: 0, body: null, error: 'read_failed' });
  expect(await ask('payment_resume', 20_000)).toEqual({ status: 0, body: null, error: 'read_failed' });
  // Cuts the connections still open, since the callback of `close` waits for them; after that
  // nothing listens on the port.
  bridge.closeAllConnections();
  await new Promise((resolve) => bridge.close(resolve));
  expect(await ask('ping')).toEqual({
    status: 502,
    body: problem('unreachable', 'GMP köprüsüne ulaşılamadı: ECONNREFUSED'),
  });
  expect(await askTerminalBridge({ url: `http://127.0.0.2:${port}/ping` })).toEqual({
    status: 0,
    body: null,
    error: 'ECONNREFUSED',
  });
});
