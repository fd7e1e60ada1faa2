/*
 * Runs the real service and protocol client against a socket.io server in the test's own process.
 * Each test gets a new server on its own port, and the options are changed before the service is
 * first used, because the client reads them when it is made. Since the client is fetched on demand
 * and everything crosses a real connection, results are awaited with `vi.waitFor`.
 */
import { TestBed } from '@angular/core/testing';
import { createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { Server } from 'socket.io';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { GlobalSocketHandler } from './global-socket-handler';
import { PRIMARY_SOCKET_OPTIONS, PrimarySocketService } from './primary-socket.service';

let server: Server;
let socket: PrimarySocketService;

beforeEach(async () => {
  // Port 0 has the system choose a free one, which the endpoint then takes over.
  const http = createServer().listen(0);
  server = new Server(http);
  Object.assign(environment.socketEndpoints, {
    primary: `http://localhost:${(http.address() as AddressInfo).port}`,
  });
  // Set anew before each test, which also undoes the long delay that one of them needs.
  Object.assign(PRIMARY_SOCKET_OPTIONS, { reconnectionDelay: 10, transports: ['websocket'] });
  socket = TestBed.inject(PrimarySocketService);
});

afterEach(async () => {
  // Comes before the server closes: the service then no longer wants a connection and does not
  // schedule another attempt.
  socket.disconnect();
  await server.close();
});

it('hands over what the server pushes, and sends what waited for the connection', async () => {
  const received: unknown[] = [];
  const answers: unknown[] = [];
  server.on('connection', (client) => {
    client.on('join_room', ({ room }, acknowledge) => acknowledge({ ok: true, room }));
    client.emit('desk_update', { desk_id: 'd1' });
  });
  socket.fromEvent('desk_update').subscribe((payload) => received.push(payload));
  // Sent before `connect()`: the client keeps it until the connection is up.
  socket.emit('join_room', { room: 'r1' }, (answer) => answers.push(answer));
  socket.connect();
  await vi.waitFor(() => expect(answers).toEqual([{ ok: true, room: 'r1' }]));
  // No wait is needed: the server emits this on connection, before it handles the join whose
  // answer has just arrived.
  expect(received).toEqual([{ desk_id: 'd1' }]);
  expect(socket.connected()).toBe(true);
});

it('comes back by itself with the newest token when the server turns it away', async () => {
  const tokens: unknown[] = [];
  // An error from here reaches the page as "connect_error", after which the client does not try
  // again by itself. The service's own timer does.
  server.use((client, next) => {
    tokens.push(client.handshake.auth['token']);
    next(tokens.length === 1 ? new Error('jwt expired') : undefined);
  });
  localStorage.setItem('access_token', 'old');
  // Runs within the 10 ms before the next attempt, which reads the token afresh and so sends
  // "new".
  socket.fromEvent('connect_error').subscribe(() => localStorage.setItem('access_token', 'new'));
  socket.connect();
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
  // Closed by the server, the client would stay down as well; the third token shows the service's
  // retry.
  server.disconnectSockets();
  await vi.waitFor(() => expect(tokens).toEqual(['old', 'new', 'new']));
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
});

it('rests no longer when the network is back', async () => {
  // Far longer than `vi.waitFor` waits by default, so only the "online" event can bring the
  // connection up in time.
  Object.assign(PRIMARY_SOCKET_OPTIONS, { reconnectionDelay: 10_000 });
  let isReachable = false;
  server.engine.opts.allowRequest = (_, answer) => answer(null, isReachable);
  const failed = vi.fn();
  socket.fromEvent('connect_error').subscribe(failed);
  socket.connect();
  await vi.waitFor(() => expect(failed).toHaveBeenCalled());
  isReachable = true;
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
});

it('does not trust the connection of a device that has slept', async () => {
  const connections = vi.fn();
  server.on('connection', connections);
  socket.connect();
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
  const looksAtPhone = () => document.dispatchEvent(new Event('visibilitychange'));
  // The server was heard a moment ago, so this look leaves the connection alone.
  looksAtPhone();
  const now = Date.now();
  // 600 s without a sign exceeds the 60 s allowed, and the next look replaces a connection that
  // still seems to be up.
  vi.spyOn(Date, 'now').mockReturnValue(now + 600_000);
  looksAtPhone();
  await vi.waitFor(() => expect(connections).toHaveBeenCalledTimes(2));
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
});

it('is opened once, however many want it while the server takes its time', async () => {
  const connections = vi.fn();
  // Holds each sign-in for 50 ms while `connect()` is called every 5 ms. All calls after the first
  // find the socket active and do nothing.
  server.use((_client, next) => setTimeout(next, 50));
  server.on('connection', connections);
  const everybody = setInterval(() => socket.connect(), 5);
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
  clearInterval(everybody);
  expect(connections).toHaveBeenCalledOnce();
});

it('is up again for who signs in over a running session', async () => {
  const connections = vi.fn();
  server.on('connection', connections);
  const handler = TestBed.inject(GlobalSocketHandler);
  handler.connect();
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
  // The signal turns false at once, so the `connect()` right after it is not skipped as needless.
  // The old connection is closed first, then the second one opened.
  handler.disconnect();
  handler.connect();
  await vi.waitFor(() => expect(socket.connected()).toBe(true));
  expect(connections).toHaveBeenCalledTimes(2);
  handler.disconnect();
  await vi.waitFor(() => expect(server.sockets.sockets.size).toBe(0));
});
