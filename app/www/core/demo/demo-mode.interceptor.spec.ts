/*
 * Sends requests through the real HttpClient with the demo interceptor in front of a testing
 * backend. What the interceptor answers itself comes back as a value, and what it lets through has
 * to turn up at the backend. The tests cover sample reads, writes about sample records with the
 * demo on and off, and requests that only look like sample ones.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { demoMode } from './demo-mode';
import { demoModeInterceptor } from './demo-mode.interceptor';

let http: HttpClient;
let server: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(withInterceptors([demoModeInterceptor])), provideHttpClientTesting()],
  });
  http = TestBed.inject(HttpClient);
  server = TestBed.inject(HttpTestingController);
});

// The signal belongs to the module and outlives the TestBed, so a demo left on would reach into
// the next test.
afterEach(() => demoMode.set(false));

/**
 * Nothing here answers at the backend: a read that slips past the interceptor would wait until the
 * test times out.
 */
const read = (path: string, params = {}) =>
  firstValueFrom(http.get<{ status: boolean; data: unknown }>(`https://api.test/v1${path}`, { params }));

it('shows a busy floor instead of the business while the demo is on', async () => {
  demoMode.set(true);
  expect((await read('/saloon/get_saloons')).data).toEqual([
    { _id: 'demo-salon', name: 'Salon', desk_count: 8, busy_desk_count: 5 },
    { _id: 'demo-bahce', name: 'Bahçe', desk_count: 4, busy_desk_count: 2 },
  ]);
  // Index 3 is the fourth desk, the one with status 1, and only that status sets a lock.
  expect((await read('/saloon/get', { saloon_id: 'demo-salon' })).data).toMatchObject({
    desks: { length: 8, 0: { adisyon: {} }, 3: { locked_by: 'demo-garson' } },
  });
  // That is 920 + 450 + 180 = 1550. The Künefe for 240 is on the house: it counts among the four
  // items but not in the total.
  expect((await read('/table/get', { desk_id: 'demo-salon-3' })).data).toMatchObject({
    name: 'Masa 3',
    adisyon: { total_price: 2 * 460 + 3 * 150 + 180, items: { length: 4 } },
  });
  expect((await read('/saloon/get', { saloon_id: 'demo-teras' })).data).toBeNull();
  // The id may stand in the query or, as in the next line, in a segment of the path. Both are kept
  // from the server even though the sample floor has no answer.
  expect((await read('/floor_plan/get?saloon_id=demo-salon')).data).toBeNull();
  expect((await read('/events/desks/demo-salon-3')).data).toBeNull();
});

it.each([true, false])('keeps writes about sample records from the server (demo on: %s)', async (isOn) => {
  demoMode.set(isOn);
  // One id under each kind of name that counts, the last one nested in a list.
  const bodies = [
    { desk_id: 'demo-salon-2' },
    { target_desk: 'demo-salon-2' },
    { desks: [{ _id: 'demo-salon-2' }] },
  ];
  for (const body of bodies) {
    expect(await firstValueFrom(http.post('https://api.test/order/create', body))).toEqual({
      status: true,
      data: {},
    });
  }
});

// The demo is off here, so the answer is null and the sample floor is not even loaded.
it('answers nothing about a sample desk left open after the demo', async () =>
  expect(await read('/table/get', { desk_id: 'demo-salon-2' })).toEqual({ status: true, data: null }));

/**
 * Writing this as JSON throws, and then it counts as no sample record, although it names a sample
 * desk.
 */
const loop: Record<string, unknown> = { desk_id: 'demo-salon-2' };
loop['self'] = loop;

it.each([
  ['an order by a waiter called "demo-kasa"', 'POST', '/order/create', { user: 'demo-kasa', desk_id: 'd1' }],
  ['the sign-in of an owner "demo-…"', 'POST', '/auth/login', { email: 'demo-bar@mail.test' }],
  ['a body that is no record', 'POST', '/x', loop],
  ['a real saloon', 'GET', '/saloon/get?saloon_id=s1', undefined],
  ['a search for "demo-"', 'GET', '/customer/get_customers?search=demo-', undefined],
])('lets %s through', (_, method, path, body) => {
  demoMode.set(true);
  http.request(method, `https://api.test${path}`, { body }).subscribe();
  // Fails unless exactly one request to this address has reached the backend.
  server.expectOne(`https://api.test${path}`);
});
