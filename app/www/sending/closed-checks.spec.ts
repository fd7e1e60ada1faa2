/*
 * Orders two dishes of 30 at a free desk of a test server, pays for them across different days and
 * expects ClosedChecks to find the right number of records. The desk and the check are shared
 * between the helpers, so order() has to run before either payment. Moving the clock and ending
 * days decides in which books the payments stand.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CheckIdentity, checkIdentity } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { SERVER_CLOCK } from '../core/session/server-clock';
import { keepOnDevice } from '../core/storage/device-storage';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { ClosedChecks } from './closed-checks';

const DAY_MS = 86_400_000;

let bed: ServerBed;
let desk: Desk;
let check: CheckIdentity;

beforeEach(async () => {
  bed = await serverBed();
});

const daysPass = (days: number) => vi.setSystemTime(Date.now() + days * DAY_MS);

async function order(): Promise<void> {
  const desks = await bed.control<Desk[]>('desks');
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = ['a', 'b'].map((unique_id) => ({
    unique_id,
    _id: 'pide',
    name: 'Pide',
    price: 30,
    count: 1,
  }));
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 2 });
  // Read again after the order, because the desk fetched before it was still free.
  desk = (await bed.control<Desk[]>('desks')).find((one) => one._id === _id)!;
  check = checkIdentity(desk)!;
}

const payPart = () =>
  bed.ask('/table/pay_partial', {
    desk_id: desk._id,
    pays: { 0: 30 },
    selectedPartialPaymentItemKeys: ['a'],
  });
const payRest = () => bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 30 } });
const endDay = () => bed.ask('/rest/end_day', {});

it.each<[string, () => Promise<unknown>, number]>([
  [
    'in a day that has ended since',
    async () => {
      daysPass(-2);
      await order();
      await payPart();
      await payRest();
      await endDay();
      // Two days back and two forward: the search starts from the present, while the check lies in
      // the ended day.
      daysPass(2);
    },
    1,
  ],
  [
    'on both sides of the end of a day',
    async () => {
      await order();
      await payPart();
      // The day ends between the two payments of 30, hence two records where the first case has
      // one.
      await endDay();
      await payRest();
    },
    2,
  ],
  [
    'in a day that has been open for 45 days',
    async () => {
      daysPass(-50);
      await bed.ask('/reports/giders', { aciklama: 'Ekmek', fiyat: 20 });
      await endDay();
      daysPass(5);
      await bed.ask('/reports/giders', { aciklama: 'Ekmek', fiyat: 20 });
      // -50 + 5 + 45 brings the clock back to where it began, with no end of day since the second
      // expense.
      daysPass(45);
      await order();
      await payRest();
    },
    1,
  ],
  [
    'though this till takes today for a day of last week',
    async () => {
      await order();
      await payRest();
      keepOnDevice(SERVER_CLOCK, String(-6 * 86_400));
    },
    1,
  ],
])('finds all records of a check that was paid %s', async (_, pay, count) => {
  await pay();
  const books = TestBed.inject(ClosedChecks);
  const records = await books.findAll(check);
  expect(records).toHaveLength(count);
  // Where there are two records, the single answer must be the one that findAll puts first.
  expect(await books.find(check)).toEqual(records[0]);
});

it('reads no older books than it was asked for, and none once nobody waits', async () => {
  await order();
  // Clears the log, so that only the two searches below are counted.
  await bed.control('requests', undefined, 'DELETE');
  const books = TestBed.inject(ClosedChecks);
  expect(await books.find(check, { lastDaysOnly: true })).toBeNull();
  // An aborted signal throws before a page is requested, so the one report request counted below
  // belongs to the search before.
  await expect(books.find(check, { signal: AbortSignal.abort() })).rejects.toThrow();
  const asked = await bed.control<{ path: string }[]>('requests');
  expect(asked.filter(({ path }) => path.startsWith('/reports/'))).toHaveLength(1);
});
