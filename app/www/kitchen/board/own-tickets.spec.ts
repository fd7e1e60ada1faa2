/*
 * Runs `OwnTickets` against fake timers and stubbed services, with one subject per socket event to
 * play the server. The tests open the board, send events or let time pass, and then compare which
 * readings were made. `read` empties the record of room calls as it reports them, so each
 * comparison covers only what happened since the last one, and the order of these calls matters.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { readSaloonWithDesks } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { PrepOrderService } from '../prep/prep-order.service';
import { OwnTickets } from './own-tickets';

let events: Record<string, Subject<unknown>>;
const isDirectSale = signal(false);
const error = vi.fn();
const peekSaloon = vi.fn();
const listPrepOrders = vi.fn();

const room = (_id: string) =>
  readSaloonWithDesks({
    _id,
    desks: [{ _id: `${_id}1`, status: 2, adisyon: { items: [{ _id: 'p' }], number: `${_id}1` } }],
  });
/**
 * Even 0 ms is of use: it lets the waiting promises of a reading settle.
 */
const flow = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const read = () => peekSaloon.mock.calls.splice(0).map(([id]) => id);

beforeEach(() => {
  vi.useFakeTimers();
  events = {};
  isDirectSale.set(false);
  vi.clearAllMocks();
  peekSaloon.mockImplementation(async (id: string) => room(id));
  listPrepOrders.mockResolvedValue({ orders: [], autoClearMin: 3 });
  // Makes the subject when the service first asks for it, so a test can send an event only after
  // `open`.
  const fromEvent = (event: string) => (events[event] ??= new Subject());
  const settings = {
    isDogrudanSatisEnabled: isDirectSale,
    // The repeated a must not lead to a second reading: the first test expects a and b once each.
    getOrderScreenConfig: () => ({ saloonIds: ['a', 'b', 'a'] }),
  };
  TestBed.configureTestingModule({
    providers: [
      OwnTickets,
      { provide: PrimarySocketService, useValue: { fromEvent } },
      { provide: GlobalSocketHandler, useValue: { joinRestaurantRoom: () => undefined } },
      { provide: RestSettingsService, useValue: settings },
      { provide: SaloonService, useValue: { peekSaloon } },
      { provide: PrepOrderService, useValue: { listPrepOrders } },
      { provide: Toasts, useValue: { error } },
    ],
  });
});

async function open(): Promise<OwnTickets> {
  const board = TestBed.inject(OwnTickets);
  // Runs the effect that starts the first reading.
  TestBed.tick();
  await flow();
  return board;
}

it('reads the room that has changed, and all of them once the connection is back', async () => {
  const board = await open();
  expect([board.tickets().map(({ label }) => label), read()]).toEqual([
    ['a1', 'b1'],
    ['a', 'b'],
  ]);
  events['order_screen_update'].next({ saloon_id: 'b' });
  await flow();
  expect(read()).toEqual(['b']);
  events['connect'].next(null);
  await flow();
  expect(read()).toEqual(['a', 'b']);
  // No timer runs in room mode without a failure, so a minute brings no reading.
  await flow(60_000);
  expect(read()).toEqual([]);
});

it('keeps what it shows when a reading fails, and tries again by itself', async () => {
  const board = await open();
  read();
  peekSaloon.mockRejectedValueOnce(new Error('offline'));
  events['order_screen_update'].next({ saloon_id: 'b' });
  await flow();
  // Both tickets stay, and no toast appears, as the first reading is over.
  expect([board.tickets().length, error.mock.calls]).toEqual([2, []]);
  await flow(15_000);
  expect(read()).toEqual(['b', 'b']);
});

it('follows the queue of the kitchen with direct sale, until it is closed', async () => {
  isDirectSale.set(true);
  await open();
  events['desk_update'].next({});
  await flow(30_000);
  // One reading at opening, then one at 15 s and one at 30 s; `desk_update` adds none with direct
  // sale.
  expect(listPrepOrders).toHaveBeenCalledTimes(3);
  // Destroys the service, which clears its timer, so the count stays at 3.
  TestBed.resetTestingModule();
  await flow(60_000);
  expect([listPrepOrders.mock.calls.length, read()]).toEqual([3, []]);
});
