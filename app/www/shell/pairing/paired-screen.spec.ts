import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { PairedScreen } from './paired-screen';
import { CUSTOMER_DISPLAY, PICKUP_BOARD } from './screen-kind';

const start = `${environment.apiUrl}/public/order_screen/pair/start`;
const status = `${environment.apiUrl}/public/order_screen/pair/status`;
const content = `${environment.apiUrl}/public/order_screen`;

let server: HttpTestingController;
let events: Record<string, Subject<unknown>>;
let joins: unknown[];
let shown: unknown[];

/**
 * Moves the fake clock and lets promises settle on the way. With 0 it still runs timers that are
 * already due, which is how an immediate next step gets taken.
 */
const flow = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers();
  [events, joins, shown] = [{}, [], []];
  const channel = {
    connected: signal(true),
    connect: () => undefined,
    // Creates a subject when an event name is first listened to, so a test can later raise that
    // event through the same record.
    fromEvent: (event: string) => (events[event] ??= new Subject()),
    emit: (...message: unknown[]) => joins.push(message),
  };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: PrimarySocketService, useValue: channel },
    ],
  });
  server = TestBed.inject(HttpTestingController);
});

function open(token = ''): PairedScreen {
  if (token) localStorage.setItem('order_screen_device_token', token);
  return TestBed.runInInjectionContext(() => new PairedScreen(PICKUP_BOARD, (what) => shown.push(what)));
}

it('shows a code until a till has typed it, and a new one when it has run out', async () => {
  const screen = open();
  // A failed start is retried after five seconds, hence the jump below.
  server.expectOne(start).error(new ProgressEvent('offline'));
  await flow();
  expect([screen.isOffline(), screen.code()]).toEqual([true, null]);
  await flow(5000);
  // The code comes as a number here and must still be shown as text. It lasts five seconds, which
  // matters two polls later.
  server.expectOne(start).flush({ status: true, data: { pair_secret: 's1', code: 123456, expires_in: 5 } });
  await flow();
  expect([screen.isOffline(), screen.code()?.code]).toEqual([false, '123456']);
  await flow(3000);
  server.expectOne(status).flush({ status: true, data: { state: 'pending' } });
  // This step falls six seconds after the code was given, past its five, so the screen asks for a
  // new code instead of the status.
  await flow(3000);
  server.expectOne(start).flush({ status: true, data: { pair_secret: 's2', code: '654321' } });
  await flow();
  // The event brings the next poll forward; no time passes between it and the status request.
  events['order_screen_pair_claimed'].next(null);
  await flow();
  const poll = server.expectOne(status);
  expect(poll.request.headers.get('X-Pair-Secret')).toBe('s2');
  poll.flush({ status: true, data: { state: 'paired', token: 't1' } });
  await flow();
  server.expectOne(content).flush({ status: true, data: { mode: 'desk' } });
  await flow();
  expect([screen.isPaired(), screen.code(), shown]).toEqual([true, null, [{ mode: 'desk' }]]);
  expect(localStorage.getItem('order_screen_device_token')).toBe('t1');
  // Only event and payload are compared, because the last join also carries a callback. The join
  // in the constructor leaves no entry, as there was neither token nor secret yet.
  expect(joins.map((join) => (join as unknown[]).slice(0, 2))).toEqual([
    ['join_order_screen_pair', { pair_secret: 's1' }],
    ['join_order_screen_pair', { pair_secret: 's2' }],
    ['join_order_screen', { token: 't1' }],
  ]);
});

it.each([
  ['a busy server', 200, { status: false, code: 'RATE_LIMITED' }, true],
  ['a server that starts anew', 503, { status: false }, true],
  ['a proxy without a server', 404, '<html>', true],
  ['a proxy that wants a password', 401, { message: 'Unauthorized' }, true],
  ['an answer without content', 200, { status: true }, true],
  ['a token that counts no more', 401, { status: false, message: 'invalid token' }, false],
  ['a token that nobody knows', 200, { status: false, code: 'SCREEN_TOKEN_INVALID' }, false],
])('tells %s from a screen that was removed', async (_, httpStatus, body, isPaired) => {
  const screen = open('t1');
  server.expectOne(content).flush(body, { status: httpStatus, statusText: '-' });
  await flow();
  expect([screen.isPaired(), screen.wasRemoved()]).toEqual([isPaired, !isPaired]);
  expect(localStorage.getItem('order_screen_device_token')).toBe(isPaired ? 't1' : null);
  expect(shown).toEqual(isPaired ? [] : [null]);
  // Ten seconds is the pause between readings, so a screen that is still linked asks for its
  // content again, while a removed one has gone back to asking for a code.
  await flow(10_000);
  server.expectOne(isPaired ? content : start);
});

it('reads once for a burst of events, one reading at a time, and no more once it is closed', async () => {
  const screen = open('t1');
  const first = server.expectOne(content);
  // All ten calls fall into a running reading, so they merely shorten the pause that follows it to
  // 300 ms.
  for (let event = 0; event < 10; event++) screen.refresh();
  await flow(400);
  server.expectNone(content);
  first.flush({ status: true, data: {} });
  await flow(400);
  server.expectOne(content).flush({ status: true, data: {} });
  // Counted from the second answer, the regular reading is due after 10,000 ms: nothing at 9,900,
  // one request 100 ms later.
  await flow(9_900);
  server.expectNone(content);
  await flow(100);
  // Destroys the injector while a reading is under way. Its answer must neither be shown nor plan
  // another step, so two shown contents remain.
  TestBed.resetTestingModule();
  server.expectOne(content).flush({ status: true, data: {} });
  await flow(60_000);
  server.verify();
  expect(shown).toHaveLength(2);
});

// Stricter than the pickup board above: a refusal with status 200 does not unlink this kind of
// screen, even with a code that names the token.
it.each([
  ['a token that counts no more', 401, { status: false }, false],
  ['a server that restarts', 404, { status: false, message: 'not found' }, true],
  ['a no without the status', 200, { status: false, code: 'DISPLAY_TOKEN_INVALID' }, true],
  ['a proxy that wants a password', 401, '<html>', true],
])('a customer display hears %s', async (_, httpStatus, body, isPaired) => {
  localStorage.setItem('customer_display_token', 't1');
  const screen = TestBed.runInInjectionContext(() => new PairedScreen(CUSTOMER_DISPLAY, () => undefined));
  server
    .expectOne(`${environment.apiUrl}/public/customer_display/state`)
    .flush(body, { status: httpStatus, statusText: '-' });
  await flow();
  expect(screen.isPaired()).toBe(isPaired);
});

it.each([
  ['a code that has run out', 404, { status: false, message: 'PAIR_EXPIRED' }, true],
  ['a proxy without a server', 404, '<html>', false],
  ['a bare no', 200, { status: false }, false],
])('a customer display takes a new code only after %s', async (_, httpStatus, body, isNew) => {
  const place = `${environment.apiUrl}/public/customer_display/pair`;
  TestBed.runInInjectionContext(() => new PairedScreen(CUSTOMER_DISPLAY, () => undefined));
  server.expectOne(`${place}/start`).flush({ status: true, data: { pair_secret: 's1', code: '123456' } });
  // Three seconds is the polling interval, so this brings the first status request.
  await flow(3000);
  server.expectOne(`${place}/status`).flush(body, { status: httpStatus, statusText: '-' });
  await flow();
  // A code that is gone is replaced within the same step. After the other answers the screen keeps
  // its code and waits for the next poll. Unlike expectOne, match accepts that there is no
  // request.
  expect(server.match(`${place}/start`)).toHaveLength(isNew ? 1 : 0);
});
