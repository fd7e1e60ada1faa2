import { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { LiveDesks } from '../saloons/live-desks';
import { quickTime, settle, tablesBed } from '../testing/tables-bed';
import { Desk, readDesk } from '../../checks/desk';
import { DeskLockService } from './desk-lock.service';
import { DeskStatusWrites } from './desk-status-writes';
import { TableService } from './table.service';

const saved = { items: [{ _id: 'tea', price: 10 }] };
const gone = { items: [{ canceled: true }, { paid: true }, { cizgi: true }] };

let bed: ReturnType<typeof tablesBed>;
let locks: DeskLockService;
let live: LiveDesks;
beforeEach(() => {
  bed = tablesBed();
  locks = TestBed.inject(DeskLockService);
  live = TestBed.inject(LiveDesks);
  vi.spyOn(console, 'warn').mockReturnValue();
});

/** A desk on this till's screen. */
function desk(status: number, adisyon?: object): Desk {
  const record = readDesk({ _id: 'd', name: 'Masa 4', room_id: 'a', status, adisyon }) as Desk;
  live.show([record], live.ask());
  return record;
}

/** The writes that have left for the server. */
async function writes(): Promise<TestRequest[]> {
  await settle();
  return bed.server.match(({ url }) => url.endsWith('/table/save'));
}

async function taken(): Promise<unknown[]> {
  const requests = await writes();
  for (const request of requests) request.flush({ status: true });
  await settle();
  return requests.map(({ request }) => request.body.table.status);
}

it('holds a desk, and tells the others once the server knows', async () => {
  locks.markDeskAsActiveForSession(desk(2));
  expect(live.find('d')).toMatchObject({ status: 1, locked_by: 'Ayşe' });
  const [write] = await writes();
  expect(write.request.body).toEqual({
    rest_id: 'r1',
    saloon_id: 'a',
    table: {
      _id: 'd',
      name: 'Masa 4',
      status: 1,
      rest: 'r1',
      rest_id: 'r1',
      room_id: 'a',
      temp: false,
      locked_by: 'Ayşe',
    },
  });
  expect(bed.told).toEqual([]);
  write.flush({ status: true });
  await settle();
  expect(bed.told).toEqual([{ desk_id: 'd', saloon_id: 'a', status: 1, locked_by: 'Ayşe' }]);
});

it.each([
  ['a desk with sent lines', 2, saved, 2],
  ['a printed check', 3, saved, 3],
  ['a free desk', 0, undefined, 0],
  ['a free desk that got lines meanwhile', 0, saved, 2],
])('gives back as it was: %s', async (_, status, check, left) => {
  locks.markDeskAsActiveForSession(desk(status));
  live.patch('d', { adisyon: desk(1, check).adisyon });
  locks.restoreDeskStatusAfterSession('d');
  locks.restoreDeskStatusAfterSession('d');
  expect(live.find('d')).toMatchObject({ status: left, locked_by: '' });
  expect([...(await taken()), ...(await taken())]).toEqual([1, left]);
});

it('keeps the name that a desk got while it was open', async () => {
  locks.markDeskAsActiveForSession(desk(2, saved));
  await taken();
  live.patch('d', { name: 'Bahçe 1' });
  locks.restoreDeskStatusAfterSession('d');
  expect((await writes())[0].request.body.table).toMatchObject({ name: 'Bahçe 1', status: 2 });
});

it('has nothing to give back of a desk that was held, or is done with', async () => {
  locks.markDeskAsActiveForSession(desk(1));
  locks.restoreDeskStatusAfterSession('d');
  locks.markDeskAsActiveForSession(desk(2));
  locks.completeSession();
  locks.restoreDeskStatusAfterSession('d');
  expect([...(await taken()), ...(await taken())]).toEqual([1]);
});

it.each([
  ['sent lines', saved, false, 2],
  ['lines that nobody owes', gone, false, 0],
  ['a check paid in full', saved, true, 0],
])('lets go of a desk with %s', async (_, check, forceClose, status) => {
  const four = desk(0, check);
  locks.markDeskAsActiveForSession(four);
  locks.releaseSessionLock(four, { forceClose });
  expect([...(await taken()), ...(await taken())]).toEqual([1, status]);
});

it.each([
  ['took it over', { status: 1, locked_by: 'Can', adisyon: saved }, []],
  ['closed it, or moved its check', { status: 0 }, []],
  ['reset its lock', { status: 2, adisyon: saved }, [3]],
  ['did nothing, and an old event came late', { status: 1, locked_by: 'Ayşe', adisyon: saved }, [3]],
])('leaves a desk after others %s', async (_, now, written) => {
  locks.markDeskAsActiveForSession(desk(3, saved));
  expect(await taken()).toEqual([1]);
  live.setStatus('d', 2, '');
  locks.restoreDeskStatusAfterSession('d');
  await bed.answer('/table/get', { _id: 'd', ...now });
  expect(await taken()).toEqual(written);
});

it.each([
  ['holds the desk that is open here', 'open', { status: 2 }, [1]],
  ['leaves that to Can, who opened it meanwhile', 'open', { status: 1, locked_by: 'Can' }, []],
  ['holds no desk that nobody has open any more', 'closed', { status: 2 }, []],
  ['gives back the desk that was left', 'left', { status: 1, locked_by: 'Ayşe' }, [2]],
  ['leaves that to Can, who reset its lock', 'left', { status: 1, locked_by: 'Can' }, []],
])('once the server is back, %s', async (_, state, now, written) => {
  const four = { _id: 'd', name: 'Masa 4', room_id: 'a', adisyon: saved };
  void TestBed.inject(TableService).setSelectedTable('d');
  await bed.answer('/table/get', four);
  locks.markDeskAsActiveForSession(desk(2, saved));
  if (state === 'left') {
    await taken();
    locks.restoreDeskStatusAfterSession('d');
  }
  for (const write of await writes()) write.error(new ProgressEvent('error'));
  await settle();
  if (state !== 'open') TestBed.inject(TableService).clearSelectedTable();
  void TestBed.inject(DeskStatusWrites).catchUp();
  await bed.answer('/table/get', { ...four, ...now });
  expect(await taken()).toEqual(written);
});

it('writes one after another, however slow or failing the server is', async () => {
  quickTime();
  const four = desk(2, saved);
  locks.markDeskAsActiveForSession(four);
  locks.releaseSessionLock(four);
  locks.markDeskAsActiveForSession(live.find('d') as Desk);
  const [first, ...others] = await writes();
  expect(others).toEqual([]);

  await vi.advanceTimersByTimeAsync(10_000);
  expect(first.cancelled).toBe(true);
  const [second] = await writes();
  expect(second.request.body.table.status).toBe(2);
  second.flush({ status: false });
  expect(await taken()).toEqual([1]);
  expect(bed.told).toEqual([
    'ERRORS.NETWORK',
    { desk_id: 'd', saloon_id: 'a', status: 1, locked_by: 'Ayşe' },
  ]);
});

it('frees a desk that another till went away with', async () => {
  void locks.resetDeskLock(desk(1, saved));
  expect(await taken()).toEqual([2]);
  void locks.resetDeskLock(desk(1));
  (await writes())[0].flush({ status: false });
  await settle();
  expect(bed.told).toEqual([
    { desk_id: 'd', saloon_id: 'a', status: 2, locked_by: null },
    'TABLE.TABLE_SERVICE.DESK_LOCK_RESET',
    'TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED',
  ]);
});

it('tells the others after a drop-out what a desk is by then', async () => {
  bed.connected.set(false);
  locks.markDeskAsActiveForSession(desk(2));
  locks.restoreDeskStatusAfterSession('d');
  await taken();
  await taken();
  expect(bed.told).toEqual([]);
  bed.connected.set(true);
  void TestBed.inject(DeskStatusWrites).catchUp();
  await bed.answer('/table/get', { _id: 'd', room_id: 'a', status: 1, locked_by: 'Can' });
  expect(bed.told).toEqual([{ desk_id: 'd', saloon_id: 'a', status: 1, locked_by: 'Can' }]);
});
