/*
 * Runs a real PrepQueue against a small server made of mocks, under fake timers. The variable
 * `ready` is all that this server knows: listings are built from it and setReady writes it, so a
 * later reading shows what a mark has done. The tests push `changes` or let time pass to cause a
 * reading, and then compare the ready flags of the orders. Each test begins with one listed order
 * that is not ready.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { readDesk } from '../../checks/desk';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { PermissionService } from '../../core/permissions/permission.service';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { NoAnswer } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { PrepOrder, readPrepOrder } from './prep-order';
import { PrepOrderService } from './prep-order.service';
import { PrepQueue } from './prep-queue';

/**
 * Built by the same reader as real answers, so fields left out here get their usual defaults. The
 * reader gives null only for what is no record, hence the `!`.
 */
const order = (ready: boolean): PrepOrder => readPrepOrder({ _id: 'o', label: '143', ready })!;

/** What the server has. */
let ready: boolean;
let queue: PrepQueue;
const isOn = signal(true);
/**
 * Handed out for whatever event is asked for, so one `next` reaches both subscriptions of a queue.
 */
const changes = new Subject<unknown>();
const server = { listPrepOrders: vi.fn(), setReady: vi.fn(), removePrepOrder: vi.fn(), getBill: vi.fn() };
const bills = { printCheck: vi.fn(async () => true) };
const [explain, error, success, can] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];

/**
 * Even with 0 ms it runs the timers that are due and lets settled promises go on.
 */
const flow = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const now = () => queue.orders().map((each) => each.ready);

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  ready = false;
  isOn.set(true);
  can.mockReturnValue(true);
  server.listPrepOrders.mockImplementation(async () => ({ orders: [order(ready)], autoClearMin: 3 }));
  // The assignment inside the call changes what the next listing says.
  server.setReady.mockImplementation(async (_, wanted: boolean) => order((ready = wanted)));
  TestBed.configureTestingModule({
    providers: [
      PrepQueue,
      { provide: PrepOrderService, useValue: server },
      { provide: BillPrinting, useValue: bills },
      { provide: PrimarySocketService, useValue: { fromEvent: () => changes } },
      { provide: GlobalSocketHandler, useValue: { joinRestaurantRoom: () => undefined } },
      { provide: RestSettingsService, useValue: { isDogrudanSatisEnabled: isOn } },
      { provide: PermissionService, useValue: { can } },
      { provide: FailureToasts, useValue: { explain } },
      { provide: Toasts, useValue: { error, success } },
    ],
  });
  queue = TestBed.inject(PrepQueue);
  // Lets the first reading arrive, so that the tests find an order in the list.
  await flow();
});

it('marks an order once, however often it is tapped, and takes it back', async () => {
  // The second tap comes before the first is answered. The id is still under way then, so setReady
  // is called once.
  for (let tap = 0; tap < 2; tap++) void queue.toggleReady(queue.orders()[0]);
  await flow();
  expect([now(), server.setReady.mock.calls]).toEqual([[true], [['o', true]]]);
  queue.toast.data()?.undo?.();
  await flow();
  expect(now()).toEqual([false]);
});

it('says that there is nothing to make only when the server has said so', async () => {
  isOn.set(false);
  // The queue from beforeEach has read already. Only a new one, made while direct sale is off, has
  // still heard nothing when it is switched on.
  queue = TestBed.runInInjectionContext(() => new PrepQueue());
  await flow();
  expect(queue.isLoading()).toBe(false);
  const list = server.listPrepOrders.getMockImplementation()!;
  server.listPrepOrders.mockRejectedValue(new NoAnswer());
  isOn.set(true);
  await flow();
  expect([queue.isLoading(), now()]).toEqual([true, []]);
  server.listPrepOrders.mockImplementation(list);
  changes.next(null);
  await flow();
  expect([queue.isLoading(), now()]).toEqual([false, [false]]);
});

it('says that it has heard nothing after two failed readings, until one succeeds', async () => {
  const unread = [];
  for (const isLost of [true, true, false]) {
    // Each round lasts as long as the pause between two readings, so it uses up one rejection. The
    // failures count 1, 2 and then 0 again.
    if (isLost) server.listPrepOrders.mockRejectedValueOnce(new NoAnswer());
    await flow(30_000);
    unread.push(queue.isUnread());
  }
  expect(unread).toEqual([false, true, false]);
});

it('lets no older listing undo what was marked meanwhile', async () => {
  let answer = (_: unknown): void => undefined;
  // This reading is asked before the mark and answered after it, with the order still not ready.
  // Taking it over would undo the mark on the screen.
  server.listPrepOrders.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  changes.next(null);
  await queue.toggleReady(queue.orders()[0]);
  answer({ orders: [order(false)], autoClearMin: 3 });
  expect(now()).toEqual([true]);
  await flow();
  expect(now()).toEqual([true]);
});

it('looks what became of a mark without an answer', async () => {
  // The server does what it was asked, but its answer is lost: only the reading after the failure
  // can show the mark.
  server.setReady.mockImplementationOnce(async () => {
    ready = true;
    throw new NoAnswer();
  });
  await queue.toggleReady(queue.orders()[0]);
  await flow();
  expect(explain).toHaveBeenCalledExactlyOnceWith('ORDERS_PREP.TOAST.MARK_FAILED', expect.any(NoAnswer));
  expect(now()).toEqual([true]);
});

// `said` holds the arguments of the first error and of the first success, undefined where there
// was none.
it.each([
  ['without the right', false, null, [['COMMON.NO_PERMISSION'], undefined]],
  ['of an order that is gone', true, null, [['ORDERS_PREP.TOAST.BILL_FAILED'], undefined]],
  [
    'as it should be',
    true,
    readDesk({ _id: 'o', adisyon: { items: [{ _id: 'p' }] } }),
    [undefined, ['ORDERS_V2.ALERTS.RECEIPT_PRINTED']],
  ],
])('prints a bill %s', async (_, mayPrint, desk, said) => {
  can.mockReturnValue(mayPrint);
  server.getBill.mockResolvedValue(desk);
  await queue.printBill(queue.orders()[0]);
  expect([error.mock.calls[0], success.mock.calls[0]]).toEqual(said);
  expect(queue.printingId()).toBe('');
});
