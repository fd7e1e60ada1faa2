/*
 * Plays out what happens when two tills believe that they have the same desk. The till under test
 * works as Ayşe, while the other one exists only as notices passed to `TablesSync` and as changes
 * to the server's record. The outcome is read from the toasts and navigations, from whether a desk
 * is still selected, and from the name in the record. Times matter throughout, since how long a
 * till has been at work decides whether it leaves.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { OPEN_BASKET_LINES } from '../../core/menus/open-basket-lines';
import { TablesSync } from '../tables-sync';
import { DeskServer } from '../testing/desk-server';
import { DeskContests } from './desk-contests';
import { DeskLockService } from './desk-lock.service';
import { TableService } from './table.service';

/**
 * The toast and then the way back to the tables. A case that expects the first entry alone is told
 * of the contest but keeps its desk.
 */
const LEFT = ['TABLE_SKETCH.TOAST_TABLE_BUSY', 'go /orders/table'];

/** A question names no till. */
const isByTill = (notice: unknown) => !!(notice as { till?: string }).till;

interface Contest {
  /** How long the desk has been open here. */
  seconds?: number;
  /** The name of the other till, and how long it has been there: of two in one name, the one that came last stays. */
  by?: string;
  thereFor?: number;
  /** The other one has reset the lock first. */
  reset?: boolean;
  /** Whom the server names. */
  server?: string;
}

// The name on the server decides between different names. Between two of the same name it cannot,
// and the time of arrival does. A minute of work turns leaving into a mere warning, unless the
// lock was reset before.
it.each<[string, Contest, string[]]>([
  ['leaves when the server names Can', { server: 'Can' }, LEFT],
  ['stays when the server names Ayşe', {}, []],
  ['is only told when it has been at work for long', { server: 'Can', seconds: 60 }, LEFT.slice(0, 1)],
  ['leaves to another Ayşe', { by: 'Ayşe' }, LEFT],
  ['stays against another Ayşe, who leaves', { by: 'Ayşe', thereFor: 60 }, []],
  ['leaves after long work when Can has reset the lock', { server: 'Can', seconds: 60, reset: true }, LEFT],
  ['leaves after long work when another Ayşe has reset it', { by: 'Ayşe', seconds: 60, reset: true }, LEFT],
])('of two tills on one desk, the one of Ayşe %s', async (_, contest, told) => {
  const { seconds = 1, by = 'Can', thereFor = 0, reset, server: named = 'Ayşe' } = contest;
  const server = new DeskServer();
  await server.open();
  await server.wait(seconds);
  const sync = TestBed.inject(TablesSync);
  // Must come before the other till's hold, as it would when somebody resets the lock and then
  // opens the desk.
  if (reset) void sync.deskStatusChanged({ desk_id: 'd', status: 0, till: 'other' });
  server.record['locked_by'] = named;
  // With `thereFor` at 60 the other till came a minute ago and this one a second ago, so this one
  // is the later and stays. At 0 the other is the later, and this one leaves.
  const since = Date.now() - thereFor * 1000;
  const say = () =>
    void sync.deskStatusChanged({ desk_id: 'd', status: 1, locked_by: by, till: 'other', since });
  say();
  // Whoever is still there says it once more when somebody asks.
  const questions = () =>
    server.till.told.filter((each) => (each as { status?: number }).status === 1 && !isByTill(each)).length;
  // Ten seconds in steps of half a second, so that a question is answered soon after it was asked.
  for (let heard = 0, seconds = 0; seconds < 10; seconds += 0.5) {
    await server.wait(0.5);
    // Answers only when the count has risen since the last step, and keeps silent in the case that
    // expects the toast alone.
    if (questions() > heard && told.length !== 1) say();
    heard = questions();
  }
  expect(server.till.told.filter((each) => typeof each === 'string')).toEqual(told);
  expect(!!TestBed.inject(TableService).selectedTable()).toBe(!told.includes(LEFT[1]));
  // Nobody frees the desk under the other, and whoever stays has said so.
  expect(server.record).toMatchObject({ status: 1, locked_by: named });
  // Notices that name a till are this till's own claims. They are expected only where it stays
  // without a word, and neither after a mere warning nor after leaving.
  expect(server.till.told.some(isByTill)).toBe(!told.length);
});

it('stays when its own slow hold comes last', async () => {
  const server = new DeskServer();
  // The hold takes four seconds to be saved, so it is written over the name that is put into the
  // record meanwhile. The ten seconds below outlast it.
  server.spoil(['table/save', { slowMs: 4000 }]);
  await server.open();
  Object.assign(server.record, { status: 1, locked_by: 'Can' });
  void TestBed.inject(TablesSync).deskStatusChanged({ desk_id: 'd', status: 1, locked_by: 'Can', till: 'x' });
  await server.wait(10);
  expect(server.record['locked_by']).toBe('Ayşe');
  expect(TestBed.inject(TableService).selectedTable()?._id).toBe('d');
});

// The name of the other till makes no difference here: its notice that the desk is free is enough,
// and one second later the desk is held again.
it.each(['Ayşe', 'Can'])('holds its desk anew at once when another till has left it, of %s', async (by) => {
  const server = new DeskServer();
  await server.open();
  await server.wait(60);
  const sync = TestBed.inject(TablesSync);
  const other = { desk_id: 'd', till: 'other' };
  server.record['locked_by'] = by;
  void sync.deskStatusChanged({ ...other, status: 1, locked_by: by, since: Date.now() });
  await server.wait(5);
  // The record is freed before the notice goes out, so whoever reads the server on hearing it
  // finds the desk free.
  Object.assign(server.record, { status: 0, locked_by: null });
  void sync.deskStatusChanged({ ...other, status: 0 });
  await server.wait(1);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

// This notice names no till, so somebody may still be about to open the desk. The hold comes back
// between the 14th and the 16th second, and not at once as after another till's own leaving.
it('holds its desk anew when somebody has reset the lock and nobody has come', async () => {
  const server = new DeskServer();
  await server.open();
  Object.assign(server.record, { status: 0, locked_by: null });
  void TestBed.inject(TablesSync).deskStatusChanged({ desk_id: 'd', status: 0 });
  await server.wait(14);
  expect(server.record['status']).toBe(0);
  await server.wait(2);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it('leaves a desk whose lock was reset unheard to the till that answers for it, and has it again when that one goes', async () => {
  const server = new DeskServer();
  await server.open();
  await server.wait(60);
  // A refused navigation keeps the till on its desk although it has lost it, which is the state
  // that `leavesLater` and `isLost` report below.
  server.till.router.navigateByUrl = async () => false; // Something is not sent yet.
  const sync = TestBed.inject(TablesSync);
  const contests = TestBed.inject(DeskContests);
  const other = { desk_id: 'd', till: 'other' };
  Object.assign(server.record, { status: 1, locked_by: 'Can' });
  // Coming back to the channel is the only hint here: no notice of the reset was ever passed on.
  // The other till's answer follows a moment later.
  void sync.connected();
  await server.wait(0.3);
  void sync.deskStatusChanged({ ...other, status: 1, locked_by: 'Can' });
  await server.wait(2);
  expect(contests.leavesLater()).toBe(true);
  expect(TestBed.inject(DeskLockService).isLost(server.shown())).toBe(true);

  // Once the other till has gone, the wish to leave is dropped and the desk is held under the old
  // name again.
  Object.assign(server.record, { status: 0, locked_by: null });
  void sync.deskStatusChanged({ ...other, status: 0 });
  await server.wait(1);
  expect(contests.leavesLater()).toBe(false);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it.each([
  ['stays with products that are not sent', 2, ['TABLE.TABLE_SERVICE.DESK_GONE']],
  ['leaves', 0, ['api.error.table_not_found', 'go /orders/table']],
])('is told that the open desk was deleted elsewhere, and %s', async (_, unsent, told) => {
  const server = new DeskServer({ temp: true });
  await server.open();
  // Set after the desk was opened and before the news of the deletion, since the number of unsent
  // lines decides between staying and leaving.
  TestBed.inject(OPEN_BASKET_LINES).set(unsent);
  server.record['isGone'] = true;
  void TestBed.inject(TablesSync).deskUpdated({ desk_id: 'd', saloon_id: 'a' });
  await server.wait(5);
  expect(server.till.told.filter((each) => typeof each === 'string')).toEqual(told);
  expect(!!TestBed.inject(TableService).selectedTable()).toBe(unsent > 0);
});

it('finds out by itself, while no channel tells of anything, how the tables are and who has the open one', async () => {
  const server = new DeskServer();
  TestBed.inject(TablesSync).unlocked();
  // From here on no notice can bring news, so whatever the till learns it has to fetch from the
  // server by itself, within the 20 seconds given each time.
  server.till.connected.set(false);
  await server.wait();
  server.record['name'] = 'Masa 5';
  await server.wait(20);
  expect(server.shown().name).toBe('Masa 5');

  await server.open();
  await server.wait(60);
  expect(server.asked).toEqual([]);
  Object.assign(server.record, { status: 1, locked_by: 'Can' });
  await server.wait(20);
  // Only the toast: the desk has been open for more than a minute, so the till warns and stays, as
  // it does when a notice tells of the other one.
  expect(server.till.told).toEqual(LEFT.slice(0, 1));
});
