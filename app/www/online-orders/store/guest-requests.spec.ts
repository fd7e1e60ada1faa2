/*
 * Checks GuestRequests against the server of the test bed, where two sample requests are already
 * open and have been read once before a test begins. New requests come in two ways: handed
 * straight to `receive`, as a live notice would be, or put on the server and found by the next
 * `load`. What staff would see is read from the spied `toast.custom`, and the list from
 * `requests()`. Faults set through `bed.control` decide how the server answers the next calls, so
 * they have to be set before the call they are meant for.
 */
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { toast } from 'ngx-sonner';
import { beforeEach, expect, it, vi } from 'vitest';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { PaymentToastModel } from '../../shell/toasts/payment-toast';
import { GuestCalls } from '../../tables/desks/guest-calls';
import { NotificationFeed } from '../inbox/notification-feed';
import { OrderActions } from '../order-actions';
import { PlayedOrders } from '../testing/sample-orders';
import { guestsDeskChanged } from './guest-events';
import { GuestRequests } from './guest-requests';

let bed: ServerBed;
let requests: GuestRequests;
const openDesk = vi.fn<OrderActions['openDesk']>();

beforeEach(async () => {
  vi.spyOn(toast, 'custom');
  // The mock is shared by the whole module, so a leftover answer or call count would leak into the
  // next test. By default the desk opens.
  openDesk.mockReset().mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [new PlayedOrders().provider, { provide: OrderActions, useValue: { openDesk } }],
  });
  bed = await serverBed();
  requests = TestBed.inject(GuestRequests);
  await requests.load();
});

const desks = () => requests.requests().map(({ desk, kind }) => `${desk} ${kind}`);
const ask = (wishes: object) =>
  bed.control<{ notification_id: string; desk_id: string }>('guests/ask', wishes);
/**
 * The toast gets its content as a function, so `model()` has to be called to see the texts.
 */
const toasts = () =>
  vi
    .mocked(toast.custom)
    .mock.calls.map(([, options]) => (options?.componentProps as { model(): PaymentToastModel }).model());

it('tells once how a guest wants to pay, and marks the desk', async () => {
  const split = { mode: 'equal', parts: 3, amount: 150 };
  const request = await ask({
    desk: 'Masa 2',
    kind: 'bill',
    payment_method: 'Nakit',
    split,
    user_name: 'Ece',
  });
  requests.receive(request);
  requests.receive(request);
  // The fresh id gets past the check for duplicates, so just the unknown kind can keep this one
  // from being told.
  requests.receive({ ...request, notification_id: 'x', kind: 'dance' });
  expect(toasts()).toHaveLength(1);
  expect(toasts()[0]).toMatchObject({ kind: 'bill', note: '' });
  expect(toasts()[0].detail).toMatch(/^Ece · QR_REQUESTS.PAYMENT.* · QR_REQUESTS.SPLIT_EQUAL_AMOUNT/);
  expect(TestBed.inject(GuestCalls).byDesk().get(request.desk_id)).toEqual(new Set(['bill']));
});

it('keeps what arrives while the list is read, and drops what another till has dealt with', async () => {
  const listed = requests.load();
  requests.receive({ notification_id: 'new', kind: 'waiter', desk: 'Masa 9' });
  await listed;
  // Masa 9 came without a time and so counts as the newest, ahead of the two that the server
  // listed.
  expect(desks()).toEqual(['Masa 9 waiter', 'Masa 3 waiter', 'Masa 4 bill']);
  const { id } = requests.requests()[1];
  await bed.ask('/tablino/qr_requests/read', { notification_id: id });
  await requests.load();
  // Masa 3 was dealt with past this store. Masa 9 was never on the server, so a reading that
  // begins after it came drops it too.
  expect(desks()).toEqual(['Masa 4 bill']);
});

it.each([
  ['the id alone', 'd1', 1],
  ['an older record', { deskId: 'd1', status: 0 }, 1],
  ['a desk that stays open', { desk_id: 'd1', status: 2 }, 0],
])('hears of a changed desk: %s', async (_, notice, times) => {
  const deskChanged = vi.spyOn(requests, 'deskChanged');
  await guestsDeskChanged(notice, TestBed.inject(Injector));
  // With `times` 0 the expected list is empty, so a desk that stays open must cause no call.
  expect(deskChanged.mock.calls).toEqual(Array(times).fill(['d1']));
});

it('announces a call that came while nobody was connected, unless it is old or was there before', async () => {
  const missed = (desk: string, minutes: number) => {
    const created_at = new Date(Date.now() - minutes * 60_000).toISOString();
    const payload = { notification_id: desk, kind: 'waiter', desk, created_at };
    return bed.control('emit', { event: 'qr_request', payload });
  };
  expect(toasts()).toEqual([]);
  await missed('Masa 7', 2);
  // Alerts end at 180 000 ms, which is three minutes: Masa 8 at four minutes stays silent, Masa 7
  // and Masa 9 do not.
  await missed('Masa 8', 4);
  await missed('Masa 9', 1);
  await requests.load();
  await requests.load();
  const announced = vi.mocked(toast.custom).mock.calls.map(([, options]) => options?.id);
  // Toasts go out oldest first, while the list shows the newest first. The second `load` finds the
  // same ids and adds nothing.
  expect(announced).toEqual(['qr-request-Masa 7', 'qr-request-Masa 9']);
  expect(desks().slice(0, 2)).toEqual(['Masa 9 waiter', 'Masa 7 waiter']);

  // After a session has ended, the next reading counts as a first one again, and what it finds is
  // not announced.
  requests.sessionEnded();
  await requests.load();
  expect(toasts()).toHaveLength(2);
});

it('takes a request off at once, and brings it back when the server refuses', async () => {
  const path = '/tablino/qr_requests/read';
  await bed.control('faults', { method: 'POST', path, kind: 'refuse' });
  const marking = requests.markRead(requests.requests()[0]);
  // Looked at before `marking` is awaited: the request leaves the list before the server has
  // answered.
  expect(desks()).toEqual(['Masa 4 bill']);
  await marking;
  expect(bed.toasts).toEqual(['QR_REQUESTS.MARK_FAILED']);
  expect(desks()).toEqual(['Masa 3 waiter', 'Masa 4 bill']);
});

it.each([
  ['stays open in the inbox while the server has not heard of it', 'refuse', false],
  ['is handled where only the answer got lost', 'lose-answer', true],
])('what a guest asks for %s', async (_, kind, isHandled) => {
  const feed = TestBed.inject(NotificationFeed);
  await feed.reload();
  const [item] = feed.items();
  await bed.control('faults', { method: 'POST', path: '/tablino/qr_requests/read', kind });
  const marking = feed.markRead([item]);
  // Unlike the list of requests, the inbox keeps the item unread until the outcome is known.
  expect(feed.isUnread(item)).toBe(true);
  await marking;
  expect([feed.isUnread(item), feed.handledHere().has(item.id)]).toEqual([!isHandled, isHandled]);
  expect(bed.toasts).toEqual(isHandled ? [] : ['QR_REQUESTS.MARK_FAILED']);
});

it('keeps the request of a guest whose table does not open', async () => {
  openDesk.mockResolvedValueOnce(false);
  const [request] = requests.requests();
  await requests.openDesk(request);
  expect(desks()).toHaveLength(2);
  await requests.openDesk(request);
  expect(desks()).toEqual(['Masa 4 bill']);
});

it('tells of each payment from a phone once', () => {
  const paid = { ref: 'r1', desk_id: 'd', desk: 'Masa 2', amount: 90, payer: 'Ece' };
  // r1 is told once, the empty reference is ignored and r2 is new, which makes two toasts.
  for (const ref of ['r1', 'r1', '', 'r2']) requests.paymentReceived({ ...paid, ref });
  expect(toasts()).toHaveLength(2);
});

it('shares one list of what arrived with all tills, as far as it was opened', async () => {
  const feed = TestBed.inject(NotificationFeed);
  for (let i = 0; i < 45; i++) await ask({ desk: 'Masa 2' });
  await feed.reload();
  // 45 new requests and the two samples make 47, of which the first page holds 40.
  expect([feed.items().length, feed.hasMore(), feed.unreadCount()]).toEqual([40, true, 40]);
  const path = '/online-orders/notifications';
  // Holds back just the first page, so that `loadMore` runs while `reload` still waits. The late
  // page must not cut the list back to 40.
  await bed.control('faults', { path, having: { skip: '0' }, kind: 'late-answer' });
  const reloaded = feed.reload();
  await feed.loadMore();
  await bed.control('faults', undefined, 'DELETE');
  await reloaded;
  expect([feed.items().length, feed.hasMore()]).toEqual([47, false]);

  const [item] = feed.items();
  await feed.markRead([item]);
  expect(feed.unreadCount()).toBe(46);
  expect(feed.handledHere().get(item.id)?.by).toBeTruthy();
  expect(await bed.ask<unknown[]>('/tablino/qr_requests')).toHaveLength(46);
});
