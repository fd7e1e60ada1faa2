/*
 * Runs the service against Angular's testing HTTP backend, so a test inspects the request sent and
 * hands back the reply itself. Each test starts with a stored user who has business r1 and an
 * email, which supplies both the business id and the fallback actor. One group covers writing
 * events, the others reading pages and finding check numbers.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { environment } from '../requests/environment';
import { EventsApiService } from './events-api.service';
import { TokenStorageService } from '../session/token-storage.service';

const url = `${environment.apiUrl}/events`;
let server: HttpTestingController;
let events: EventsApiService;

beforeEach(() => {
  localStorage.setItem('user', JSON.stringify({ email: 'o@demo.test', rest_id: 'r1' }));
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  server = TestBed.inject(HttpTestingController);
  events = TestBed.inject(EventsApiService);
});

// The expected part is laid over the defaults, so a row names only what differs. Null counts as 0,
// while undefined and 'A-7' leave their fields out.
it.each([
  ['the owner acts when no name is known', {}, { user: 'o@demo.test' }],
  [
    'numbers as the server writes them',
    { adisyonOrderNumber: 57 },
    { adisyon_order_number: 57, adisyon_id: '57' },
  ],
  ['a check without a number yet', { adisyonNumber: null }, { adisyon_number: 0 }],
  ['no number at all', { adisyonNumber: undefined, adisyonOrderNumber: 'A-7' }, {}],
  [
    'an actor, a desk and a date',
    { user: ' Ece ', deskId: ' d1 ', date: '2025-03-07T12:00Z' },
    { user: 'Ece', desk_id: 'd1', date: '2025-03-07T12:00:00.000Z' },
  ],
])('writes %s', (_, details, expected) => {
  events.track(' desk.move ', details);
  const { body } = server.expectOne(url).request;
  expect(body).toEqual({ rest_id: 'r1', action: 'desk.move', user: 'o@demo.test', ...expected });
});

// Without a stored business no event is built, and verify() would fail on an unexpected request.
it('writes nothing that belongs to no business', () => {
  TestBed.inject(TokenStorageService).clear();
  events.track('desk.move', { user: 'Ece' });
  server.verify();
});

// The slash in 'd/1' must be encoded to stay within one path segment; the blank user is dropped,
// and has_next 1 becomes true.
it('reads a page of a desk, the newest first', async () => {
  const page = events.fetchByDesk('d/1', { page: 2, user: ' ' });
  server.expectOne(`${url}/desks/d%2F1?rest_id=r1&page=2&sort=desc`).flush({
    status: true,
    data: { items: [{ action: 'desk.move' }], pagination: { has_next: 1 } },
  });
  expect(await page).toEqual({ items: [{ action: 'desk.move' }], hasNext: true });
  // A blank id resolves without a request; nothing here would answer one.
  expect((await events.fetchByDesk(' ')).items).toEqual([]);
});

// The record's own '7' wins over the check's 8, while the order 9 comes from the check because the
// record has none.
it.each([
  [
    { adisyon_number: '7', adisyon: { number: 8, order_number: 9 } },
    { adisyonNumber: 7, adisyonOrderNumber: 9 },
  ],
  [{ adisyon_id: 'A-7', adisyon: { number: null } }, {}],
  [null, {}],
])('finds the numbers of %j', (record, numbers) =>
  expect(events.resolveAdisyonNumbers(record)).toEqual(numbers),
);
