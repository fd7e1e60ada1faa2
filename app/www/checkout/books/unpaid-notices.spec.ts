import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { readDesk } from '../../checks/desk';
import { pauseFor } from '../../core/requests/pause-for';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { bed, desk, inCash, openPayingTable, pay, startSession, tables } from '../testing/paying-table';

beforeEach(openPayingTable);

/** Its room is there without it. */
async function tableGoes(): Promise<void> {
  const { desks } = await bed.ask<{ desks: unknown[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  const others = desks.map((one) => readDesk(one)!).filter(({ _id }) => _id !== desk._id);
  const live = TestBed.inject(LiveDesks);
  live.show(others, live.ask());
  tables().clearSelectedTable();
}

it.each([
  ['here', () => pay(inCash)],
  ['at another till', () => bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100.1 } })],
  ['there, and its temporary table has gone with the check', tableGoes],
])('says that money can be taken again until it is taken %s', async (_, payAgain) => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  expect(await whileTimeFlies(() => pay(inCash), 150)).toBe(false);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  await bed.control('faults', undefined, 'DELETE');
  await payAgain();
  await tables().refreshSelectedTable();
  // This till may just have been giving the table back, and has called it taken once more.
  await vi.waitFor(() => {
    TestBed.tick();
    expect(bed.lastingToasts()).toEqual([]);
  });
});

it('takes that back with the temporary table also where another page has found it out', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  await whileTimeFlies(() => Promise.race([pay(inCash), pauseFor(3_000)]));
  bed.reload();
  await whileTimeFlies(async () => {
    startSession();
    await pauseFor(70_000);
  });
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  await tableGoes();
  TestBed.tick();
  expect(bed.lastingToasts()).toEqual([]);
});
