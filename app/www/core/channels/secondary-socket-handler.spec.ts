/*
 * Runs the handler of the second connection against the local server, with the real older client
 * and a real sign-in. The setup signs the owner in and stores the session before it creates the
 * handler, since the business and its token are read from storage. A test then switches terminals
 * on with `set()`, calls `follow()` and lets `hears()` make payments until one reaches `paid`,
 * which takes the place of the event's owner.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { startLocalServer } from '../../../../local-server/start';
import { environment } from '../requests/environment';
import { AuthRefreshService } from '../session/auth-refresh.service';
import { Rest, SessionUser } from '../session/session-records';
import { TokenStorageService } from '../session/token-storage.service';
import { PrimarySocketService } from './primary-socket.service';
import { SECONDARY_SOCKET_OPTIONS, SecondarySocketHandler } from './secondary-socket-handler';
import { SERVER_EVENTS } from './server-events';

let url: string;
let storage: TokenStorageService;
let handler: SecondarySocketHandler;
let goodToken: string;
const paid = vi.fn();
/**
 * Stands in for the primary socket, whatever event is asked for; the handler asks for "connect"
 * alone.
 */
const otherIsUp = new Subject<void>();
const refreshAccessToken = vi.fn();

beforeEach(async () => {
  vi.clearAllMocks();
  // That of these pages takes no events of its own.
  vi.stubGlobal('WebSocket', undefined);
  for (const method of ['warn', 'error', 'info'] as const) vi.spyOn(console, method).mockReturnValue();
  const server = await startLocalServer({ port: 0, quiet: true });
  onTestFinished(() => server.close());
  ({ url } = server);
  // The environment is one object shared by all, so the former endpoint is kept and put back after
  // the test.
  const { secondary } = environment.socketEndpoints;
  Object.assign(environment.socketEndpoints, { secondary: url });
  onTestFinished(() => void Object.assign(environment.socketEndpoints, { secondary }));
  TestBed.configureTestingModule({
    providers: [
      { provide: SERVER_EVENTS, useValue: { tsm_payment_created: paid } },
      { provide: PrimarySocketService, useValue: { fromEvent: () => otherIsUp } },
      { provide: AuthRefreshService, useValue: { refreshAccessToken } },
    ],
  });
  storage = TestBed.inject(TokenStorageService);
  const credentials = { email: 'owner@demo.test', password: 'demo1234' };
  const { data: user } = await ask<{ data: SessionUser }>('/auth/login', credentials);
  storage.beginSession(user);
  goodToken = storage.getAccessToken()!;
  // Renewal puts back the token of the sign-in, which the server accepts.
  refreshAccessToken.mockImplementation(async () => storage.setAccessToken(goodToken));
  handler = TestBed.inject(SecondarySocketHandler);
  onTestFinished(() => handler.disconnect());
});

async function ask<T>(path: string, body: object = {}): Promise<T> {
  const headers = { 'Content-Type': 'application/json' };
  const answer = await fetch(url + path, { method: 'POST', headers, body: JSON.stringify(body) });
  return (await answer.json()) as T;
}

/**
 * Replaces all former settings and tells the handler nothing: it acts on them at the next
 * `follow()`.
 */
const set = (settings: object) => storage.setRest({ ...storage.getRest()!, settings } as Rest);
const guestPays = () => ask('/__local/devices/tsm/act');
/**
 * A payment made before the handler has signed in and joined its room is not heard, so a new one
 * is made every 50 ms. `paid` may therefore be called more than once.
 */
const hears = () =>
  vi.waitFor(
    async () => {
      await guestPays();
      expect(paid).toHaveBeenCalled();
    },
    { interval: 50, timeout: 10_000 },
  );

it('hears of payments where the business has such terminals, and only during its session', async () => {
  // Without a switch among the settings this only disconnects, and no client is fetched.
  handler.follow();
  expect(handler.isConfigured()).toBe(false);
  // Text under one of the four accepted names is enough to count as on.
  set({ tsm_active: '1' });
  handler.follow();
  await hears();
  expect(paid.mock.calls[0][0]).toEqual({ tsm_payment_id: expect.any(String), desk_id: expect.any(String) });
  handler.disconnect();
  // Gives the disconnection, which runs in a promise, and payments still under way time to finish
  // before the calls are cleared.
  await new Promise((done) => setTimeout(done, 50));
  paid.mockClear();
  await guestPays();
  await new Promise((done) => setTimeout(done, 50));
  expect(paid).not.toHaveBeenCalled();
});

it('signs in again after an outage during which the token has run out', async () => {
  set({ tsm: true });
  handler.follow();
  await hears();
  await ask('/__local/channel', { up: false });
  // Replaced while the channel is down, so the sign-in after the outage uses it and is refused.
  // The handler renews it once and signs in again on the same connection.
  storage.setAccessToken('x.y.z');
  // `hears()` is content with any earlier call, so those from before the outage have to go.
  paid.mockClear();
  await ask('/__local/channel', { up: true });
  await hears();
  expect(refreshAccessToken).toHaveBeenCalledExactlyOnceWith('x.y.z');
});

it.each([
  ['the network is back', () => handler.backOnline()],
  ['the other connection is up', () => otherIsUp.next()],
])('rests no longer when %s', async (_, happens) => {
  const usual = { ...SECONDARY_SOCKET_OPTIONS };
  // Changed before the first `follow()`, as the options are read when the client is made. The
  // client's rest then outlasts the 10 s that `hears()` allows, and only the event under test can
  // end it.
  Object.assign(SECONDARY_SOCKET_OPTIONS, { reconnectionDelay: 60_000, reconnectionDelayMax: 60_000 });
  onTestFinished(() => void Object.assign(SECONDARY_SOCKET_OPTIONS, usual));
  set({ tsm: true });
  await ask('/__local/channel', { up: false });
  handler.follow();
  // The failed attempt is logged here. Bringing the channel up earlier could let the first attempt
  // succeed, and nothing would be resting.
  await vi.waitFor(() => expect(console.info).toHaveBeenCalled());
  await ask('/__local/channel', { up: true });
  happens();
  await hears();
});
