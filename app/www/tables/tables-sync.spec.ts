/*
 * Feeds notices about desks and connections into TablesSync, answers the requests that follow, and
 * checks what the live desks and the list of saloons hold afterwards. Each test starts from saloon
 * a with four desks of status 0, and gets its own bed, sync and live. Where timers are advanced,
 * the steps show how long a request is held back. A call of verify fails on any request still
 * unanswered, and so proves that nothing more was asked for.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TableService } from './desks/table.service';
import { LiveDesks } from './saloons/live-desks';
import { SaloonService } from './saloons/saloon.service';
import { TablesSync } from './tables-sync';
import { quickTime, settle, tablesBed } from './testing/tables-bed';

let bed: ReturnType<typeof tablesBed>;
let sync: TablesSync;
let live: LiveDesks;
beforeEach(async () => {
  bed = tablesBed();
  sync = TestBed.inject(TablesSync);
  live = TestBed.inject(LiveDesks);
  sync.unlocked();
  await refresh(0);
});

/**
 * Answers a full reading in the order of its requests: first the list, then saloon a with its four
 * desks, all in the given status.
 */
async function refresh(status: number): Promise<void> {
  await bed.answer('/saloon/get_saloons', [{ _id: 'a' }]);
  const desks = ['d', 'e', 'f', 'g'].map((_id) => ({ _id, status }));
  await bed.answer('/saloon/get', { _id: 'a', desks });
}

// The id ' d ' is trimmed, the text '2' becomes the number 2, and a null status counts as 0. A
// notice without a holder leaves locked_by empty.
it.each([
  ['held by Can', { desk_id: 'd', status: 1, locked_by: 'Can' }, 1, 'Can'],
  ['an id under an older name, a status as text', { deskId: ' d ', status: '2' }, 2, ''],
  ['no status', { desk_id: 'd', status: null }, 0, ''],
])('another till changes a desk: %s', (_, notice, status, locked_by) => {
  sync.deskStatusChanged(notice);
  expect(live.find('d')).toMatchObject({ status, locked_by });
});

it('reads a changed desk alone, many at once with their saloon, and of others only the list of saloons', async () => {
  quickTime();
  void sync.deskUpdated('d');
  // The first attempt fails, and a second later the desk is asked for again without a new notice.
  bed.server.expectOne(({ url }) => url.endsWith('/table/get')).error(new ProgressEvent('error'));
  await vi.advanceTimersByTimeAsync(1000);
  await bed.answer('/table/get', { _id: 'd', status: 2 });
  expect(live.find('d')?.status).toBe(2);
  // The index runs through d, e, f and g, so each desk is named 25 times. One reading of the list
  // and the saloon takes the place of a hundred single ones.
  for (let i = 0; i < 100; i++) void sync.deskUpdated({ desk_id: 'defg'[i % 4] });
  await vi.advanceTimersByTimeAsync(250);
  await refresh(3);
  expect(live.all().map(({ now }) => now().status)).toEqual([3, 3, 3, 3]);
  await vi.advanceTimersByTimeAsync(250);
  void sync.deskUpdated({ desk_id: 'new', saloon_id: 'a' });
  // Its tables don't wait for the list, which comes once a second.
  await bed.answer('/saloon/get', { _id: 'a', desks: [{ _id: 'new', status: 2 }] });
  expect(live.find('new')?.status).toBe(2);
  await vi.advanceTimersByTimeAsync(250);
  // Saloon b is not the one on the screen, so nothing goes out at once. The list follows after 500
  // ms, a full second after its last reading, and b's desks are not asked for.
  void sync.deskStatusChanged({ desk_id: 'far', saloon_id: 'b', status: 1 });
  await settle();
  bed.server.verify();
  await vi.advanceTimersByTimeAsync(500);
  await bed.answer('/saloon/get_saloons', [{ _id: 'a', desk_count: 1 }]);
  bed.server.verify();
});

it('reads the lines of a taken desk that seemed free a moment ago, and no others', async () => {
  quickTime();
  const taken = { _id: 'd', status: 2, adisyon: { items: [{ _id: 'tea', name: 'Çay', price: 25 }] } };
  // The step from 0 to 2 calls for a reading, because the notice carries no lines.
  for (const status of [0, 2]) void sync.deskStatusChanged({ desk_id: 'd', status });
  await bed.answer('/table/get', taken);
  await vi.advanceTimersByTimeAsync(250);
  // From 2 to 3 the desk was taken already: its known lines stay, and no request may go out.
  void sync.deskStatusChanged({ desk_id: 'd', status: 3 });
  await settle();
  bed.server.verify();
  expect(live.find('d')).toMatchObject({ status: 3, adisyon: { items: [{ name: 'Çay' }] } });
});

it('reads a desk that has gone from one till to another: it may have been emptied in between, unheard', async () => {
  const cancelled = { items: [{ _id: 'tea', name: 'Çay', price: 25, canceled: true }] };
  void sync.deskUpdated('d');
  await bed.answer('/table/get', { _id: 'd', status: 1, locked_by: 'Ayşe', adisyon: cancelled });
  // The status stays 1 and only the holder changes. That alone has to cause a second reading,
  // whose answer without lines clears the cancelled one.
  void sync.deskStatusChanged({ desk_id: 'd', status: 1, locked_by: 'Can', till: 'another' });
  // waitFor tries again until the request is there to be answered.
  await vi.waitFor(() => bed.answer('/table/get', { _id: 'd', status: 1, locked_by: 'Can' }));
  expect(live.find('d')?.adisyon.items).toEqual([]);
});

it('reads a saloon again when a desk has changed while it was opening', async () => {
  TestBed.inject(SaloonService).selectSaloon({ _id: 'b' });
  // Arrives while the first reading of b is still unanswered, so that answer may already be out of
  // date.
  void sync.deskUpdated({ desk_id: 'x' });
  await settle();
  const answers = bed.server.match(({ url }) => url.endsWith('/saloon/get'));
  // The first answer gives status 0 and the second 1 * 2 = 2, so the 2 expected below shows that
  // the saloon was asked for twice and that the later answer counts.
  for (const [i, answer] of answers.entries())
    answer.flush({ status: true, data: { _id: 'b', desks: [{ _id: 'x', status: i * 2 }] } });
  await settle();
  expect(live.find('x')?.status).toBe(2);
});

it('counts a desk that has changed while another saloon was chosen', async () => {
  void sync.deskUpdated({ desk_id: 'd' });
  // The saloon changes between the notice and the answer about d. Saloon a must still get its new
  // count, which comes with a fresh list.
  TestBed.inject(SaloonService).selectSaloon({ _id: 'b' });
  await bed.answer('/table/get', { _id: 'd', status: 2 });
  await bed.answer('/saloon/get_saloons', [{ _id: 'a', busy_desk_count: 1 }, { _id: 'b' }]);
  expect(TestBed.inject(SaloonService).saloons()[0].busy_desk_count).toBe(1);
});

it('counts a desk of another saloon also while it is open here', async () => {
  // The desk belongs to b while a is on the screen. It is read once for being opened and once for
  // the notice, and then the list brings the count of b.
  void TestBed.inject(TableService).setSelectedTable('far');
  await bed.answer('/table/get', { _id: 'far', room_id: 'b', status: 2 });
  void sync.deskUpdated({ desk_id: 'far' });
  await bed.answer('/table/get', { _id: 'far', room_id: 'b', status: 2 });
  await bed.answer('/saloon/get_saloons', [
    { _id: 'a', desk_count: 4 },
    { _id: 'b', busy_desk_count: 1 },
  ]);
  expect(TestBed.inject(SaloonService).saloons()[1].busy_desk_count).toBe(1);
});

it('catches up after a drop-out, but asks for nothing before anybody has come to the tables', async () => {
  quickTime();
  void sync.connected();
  await settle();
  // The failed list is asked for again after a second, and the saloon on the screen follows it.
  bed.server.expectOne(({ url }) => url.endsWith('/get_saloons')).error(new ProgressEvent('error'));
  await vi.advanceTimersByTimeAsync(1000);
  await refresh(2);
  expect(live.find('d')?.status).toBe(2);
  // From here on a new connection must stay silent, which the last verify confirms.
  sync.signingIn();
  await sync.connected();
  bed.server.verify();
});
