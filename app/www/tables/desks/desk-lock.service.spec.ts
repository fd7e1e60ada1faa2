/*
 * Checks that a desk ends up with the right status on the server, on this till and on the others,
 * whatever gets lost, comes late or happens meanwhile. A simulated server keeps one record, lists
 * in asked what it was told to write, and can be spoiled so that chosen requests fail or lag; its
 * till lists in told the notices, messages and navigations. The tests open or leave the desk,
 * change the record or let another till speak in between, and move time on with server.wait, in
 * seconds. Who holds a desk is known by a name that several tills may share, so many cases turn on
 * telling them apart.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DeskStatus } from '../../checks/desk';
import { Duties } from '../../core/duties/duties';
import { storedDuties } from '../../core/duties/duty-shelf';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonService } from '../saloons/saloon.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { thisWindow } from '../../core/session/window-life';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TablesSync } from '../tables-sync';
import { DeskServer } from '../testing/desk-server';
import { DeskActionsService } from './desk-actions.service';
import { Leaving } from './desk-farewell';
import { DeskLockService } from './desk-lock.service';
import { DeskLeavingService } from './desk-leaving.service';
import { TableService } from './table.service';

/**
 * With this line on its check a desk is not free when it is left: it gets 2, or the higher status
 * that it had before.
 */
const tea = { items: [{ _id: 'tea', name: 'Çay', price: 25 }] };
const BUSY = 'TABLE_SKETCH.TOAST_TABLE_BUSY';

beforeEach(() => {
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
});

/**
 * A check without items but with a note of the staff counts as reserved. The fields of the case
 * come last, so they can turn the note into one of a guest or into a deleted one.
 */
const noted = (more: object) => ({ items: [], notes: [{ type: 'manual', text: 'Rezerve 20:00', ...more }] });

/** The next looks at the desk itself fail, while its room can be read. */
const loseLooks = (server: DeskServer, times = 2) =>
  server.spoil(...Array<Spoilt[0]>(times).fill(['table/get', 'down']));

/**
 * Shows the record as it is at this moment, as a reading of the whole room does, without a look at
 * the desk itself. Failing looks therefore do not stop it.
 */
const readRoom = (server: DeskServer) => {
  const live = TestBed.inject(LiveDesks);
  live.show([server.desk()], live.ask());
};

/**
 * Without a how, undefined is passed on and leave takes 'back'. The promise is not awaited, so
 * that a test can interfere while the desk is being left.
 */
function leave(server: DeskServer, how?: Leaving): void {
  void TestBed.inject(DeskLeavingService).leave(server.shown(), how);
}

// The last column is what the server is asked to write: a bare number is a status, with 0 free, 1
// held, 2 ordered and 3 printed. A desk with tea that was 3 before its visit goes back to max(3,
// 2) = 3. The reserved one without lines gets 2 on 'back' but 0 once it is paid, because only
// 'back' and 'ordered' wait for lines.
it.each([
  ['with an order, it gets its status back', { status: 3, adisyon: tea }, 'back', ['3']],
  ['without one, it is emptied', {}, 'back', ['table/clear']],
  ['an online order without lines', { notification_id: 'n' }, 'back', ['0']],
  ['made for the moment, it goes', { temp: true }, 'back', ['table/remove']],
  ['reserved by the staff', { adisyon: noted({}) }, 'back', ['2']],
  ['made for an order by phone', { temp: true, adisyon: noted({}) }, 'back', ['2']],
  ['its note was deleted', { status: 2, adisyon: noted({ deleted: true }) }, 'back', ['table/clear']],
  ['a guest has written', { adisyon: noted({ type: 'customer_request' }) }, 'back', ['table/clear']],
  ['its guests have paid', { adisyon: noted({}) }, 'paid', ['d/note', '0']],
  ['its order is on the way', {}, 'ordered', ['2']],
  ['its check was printed', { status: 2, adisyon: tea }, 'printed', ['3']],
] as [string, object, Leaving, string[]][])('a desk is left: %s', async (_, fields, how, asked) => {
  const server = new DeskServer(fields);
  await server.open();
  leave(server, how);
  await server.wait(2);
  // The hold from the opening is not in this list. Where a hold arrives only after the desk has
  // been opened, as in later tests, it shows up as '1 Ayşe'.
  expect(server.asked).toEqual(asked);
});

describe('a guest orders by phone after the check was printed', () => {
  // What is on paper is compared by unique_id, so each line here needs one.
  const line = (unique_id: string, fields = {}) => ({ _id: unique_id, unique_id, price: 25, ...fields });
  const [before, since] = [line('tea'), line('cake')];
  // Replaces the whole check, with the tea as its first line. Called without further lines it
  // gives the check as it was printed.
  const orderMore = ({ record }: DeskServer, ...lines: object[]) =>
    void (record['adisyon'] = { items: [before, ...lines] });
  const locks = () => TestBed.inject(DeskLockService);

  // The cake is not among the lines on paper, so the desk becomes 2 although it was 3 or its bill
  // has just come out: the bill must be printed anew. A voided cake does not count as active, and
  // max(3, 2) leaves the 3.
  it.each<[string, number, Leaving, object[], string]>([
    ['while somebody looks at the table', 3, 'back', [since], '2'],
    ['while its bill is brought', 2, 'printed', [since], '2'],
    ['and a waiter voids that', 3, 'back', [line('cake', { canceled: true })], '3'],
  ])('%s', async (_, status, how, lines, after) => {
    const server = new DeskServer({ status });
    orderMore(server);
    await server.open();
    // The bill has to be noted while the tea stands alone on the check. Noted after the next line,
    // it would name the cake as well, and the desk would stay printed.
    if (how === 'printed') locks().billPrinted(server.desk());
    orderMore(server, ...lines);
    leave(server, how);
    await server.wait(2);
    expect(server.asked).toEqual([after]);
    // From then on others know what is on paper.
    await server.wait(90);
    // The desk may get a new status from others after it was given back. A second entry here would
    // mean that this till still judges it by its own paper.
    expect(server.asked).toEqual([after]);
  });

  // The bill names only the tea, and the next guests have only a cake. Were that paper still
  // remembered, the cake would count as ordered since and the status would be 2; without it,
  // max(3, 2) gives 3.
  it('goes by no bill that came out after the table was left: by now others sit there', async () => {
    const server = new DeskServer({ status: 2 });
    orderMore(server);
    await server.open();
    const first = server.desk();
    leave(server);
    // The desk is passed as it was before it was left, and the call comes after leave: the visit
    // to which this bill belongs is already over.
    locks().billPrinted(first);
    await server.wait(2);
    Object.assign(server.record, { status: 3, adisyon: { items: [since] } });
    await server.open();
    leave(server);
    await server.wait(2);
    expect(server.asked).toEqual(['3']);
  });

  // The desk is not open here, so the till corrects the status from outside. A printed desk goes
  // from 3 to 2, but one that Can holds is left alone: he will give it a status when he leaves.
  it.each([
    ['that nobody has open', { status: 3 }, ['2']],
    ['that Can has opened since', { status: 1, locked_by: 'Can' }, []],
  ])('at a table %s', async (_, now, asked) => {
    const server = new DeskServer({ status: 3 });
    orderMore(server, since);
    // Taken before the record changes, so in the second case the till still passes on the desk as
    // it was before Can opened it.
    const printed = server.desk();
    Object.assign(server.record, now);
    locks().orderedSincePrinted(printed, ['cake']);
    await server.wait(2);
    expect(server.asked).toEqual(asked);
  });
});

// A desk that LiveDesks does not show cannot be counted there from its own change, so the rooms
// have to be read again.
it('has the rooms counted anew when it gives back a desk of one that is not shown', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  const refresh = vi.spyOn(TestBed.inject(SaloonService), 'refreshSaloonsSilently').mockResolvedValue();
  leave(server);
  // Cleared after the leaving has begun and before the server has answered, so the desk is out of
  // sight when its new status is known.
  TestBed.inject(LiveDesks).clear();
  await server.wait();
  expect(refresh).toHaveBeenCalled();
});

/**
 * A guest's order changes the check and not the status: the record stays held until the till that
 * leaves it looks at the lines.
 */
const order = ({ record }: DeskServer) => void (record['adisyon'] = tea);
const take = ({ record }: DeskServer) => void Object.assign(record, { status: 1, locked_by: 'Can' });
/**
 * The server refuses from the call on and recovers after 10 s, well within the 90 s for which the
 * test waits. The argument says whether the server itself or its proxy gives the refusals.
 */
const startAnew = (refuses: DeskServer['isStarting']) => (server: DeskServer) => {
  server.isStarting = refuses;
  setTimeout(() => (server.isStarting = ''), 10_000);
};
const showNothing = () => TestBed.inject(LiveDesks).clear();

type Spoilt = Parameters<DeskServer['spoil']>;
/**
 * One course of events in the order in which the test runs it: opening spoils the requests while
 * the desk is opened, open acts once it is, leaving spoils the requests after that, and left acts
 * 0.1 s after the desk was left.
 */
interface Trouble {
  how?: Leaving;
  opening?: Spoilt;
  open?: (server: DeskServer) => void;
  leaving?: Spoilt;
  left?: (server: DeskServer) => void;
}

// The number is the status on which all must agree at the end, which need not be the first one
// written. An order that never arrives first gives 2, as its lines may still be on their way; when
// none come, the desk has to end as 0. With tea on the check the end is 2, and a desk that Can has
// taken stays 1.
it.each<[string, Trouble, number]>([
  ['a guest orders by phone', { open: order }, 2],
  ['a guest orders after the last look', { leaving: [['table/clear', { slowMs: 500 }]], left: order }, 2],
  ['a guest orders right after the payment', { how: 'paid', open: order }, 2],
  ['an order never arrives', { how: 'ordered' }, 0],
  [
    'two requests in a row get lost',
    {
      leaving: [
        ['table/get', 'down'],
        ['table/get', 'down'],
      ],
    },
    0,
  ],
  ['every answer gets lost', { opening: [['table/save', 'lost']], leaving: [['table/clear', 'lost']] }, 0],
  ['the hold arrives after all', { opening: [['table/save', 'late']] }, 0],
  [
    'the release arrives after a guest has ordered',
    { how: 'paid', leaving: [['table/save', 'late']], left: order },
    2,
  ],
  [
    'the server is in trouble',
    { opening: [['table/save', 'broken']], leaving: [['table/get', 'broken']] },
    0,
  ],
  ['the server starts anew', { left: startAnew('server') }, 0],
  ['the server starts anew behind its proxy', { open: order, left: startAnew('proxy') }, 2],
  ['the server refuses to empty the desk', { leaving: [['table/clear', 'refused']] }, 0],
  ['it refuses the status many times', { open: order, leaving: Array(6).fill(['table/save', 'refused']) }, 2],
  ['somebody else has the desk by then', { open: take }, 1],
  ['another room is shown', { leaving: [['table/clear', 'down']], left: showNothing }, 0],
])('in the end all agree when %s', async (_, { how, opening = [], open, leaving = [], left }, status) => {
  const server = new DeskServer();
  server.spoil(...opening);
  await server.open();
  open?.(server);
  server.spoil(...leaving);
  leave(server, how);
  // Time enough for the last look, but not for a clear that takes 500 ms: what left does to the
  // record falls between the two.
  await server.wait(0.1);
  left?.(server);
  await server.wait(90);
  const { told } = server.till;
  // Navigations and messages are strings, notices to the other tills are objects. Only the last
  // notice counts, since an earlier one may have been overtaken. Where none was sent, nobody was
  // told anything wrong, and the expected status stands in.
  const lastWord = told.findLast((each) => typeof each === 'object') as { status: number } | undefined;
  expect([server.record['status'], lastWord?.status ?? status]).toEqual([status, status]);
  // The tile on this till has to agree as well, except where another room is shown and there is no
  // such tile.
  expect(TestBed.inject(LiveDesks).find('d')?.status ?? status).toBe(status);
  // One navigation and no other string: whoever left the desk is not bothered with messages about
  // the trouble behind it.
  expect(told.filter((each) => typeof each === 'string')).toEqual(['go /orders/table']);
});

it('tells the others of a desk once the channel is up', async () => {
  const server = new DeskServer();
  server.till.connected.set(false);
  await server.open();
  leave(server);
  await server.wait();
  // Without the channel the desk is still given back and the screen still changes; only the notice
  // has to wait.
  expect(server.till.told).toEqual(['go /orders/table']);
  server.till.connected.set(true);
  void TestBed.inject(TablesSync).connected();
  await server.wait();
  // Exactly one notice follows, and it carries the room too, so that tills can place the desk.
  expect(server.till.told.slice(1)).toMatchObject([
    { desk_id: 'd', saloon_id: 'a', status: 0, locked_by: null },
  ]);
});

// A notice sent just before the connection was found dead may have reached nobody. Each call of
// connected therefore repeats it, as long as the desk is still as this till left it.
it('tells the others anew what a dead connection may have swallowed, unless somebody has the desk by now', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  leave(server);
  await server.wait();
  const news = () => server.till.told.filter((each) => typeof each === 'object');
  expect(news()).toMatchObject([{ status: 2 }]);
  void TestBed.inject(TablesSync).connected();
  await server.wait();
  expect(news()).toMatchObject([{ status: 2 }, { status: 2 }]);
  // Can has the desk now. To repeat the 2 would make the other tills show it as open to everybody.
  take(server);
  void TestBed.inject(TablesSync).connected();
  await server.wait();
  expect(news()).toHaveLength(2);
});

// The hold is still on its way when the desk is left, so the record already says 2 and nothing has
// to be written: the others hear 2. Then the hold arrives and makes it 1, the till writes 2 again,
// and has to repeat its notice.
it('tells the others again when a late hold has made them think otherwise', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  server.spoil(['table/save', 'late']);
  await server.open();
  leave(server);
  await server.wait(90);
  expect(server.asked).toEqual(['1 Ayşe', '2']);
  expect(server.till.told.filter((each) => typeof each === 'object')).toMatchObject([
    { status: 2 },
    { status: 2 },
  ]);
});

/** A question of who has a desk names no till. */
const isByTill = (notice: unknown) => !!(notice as { till?: string }).till;
/**
 * A notice with a till is that till's own word, one without is a question who has the desk. The
 * desk id is filled in, so that a test gives only what matters to it.
 */
const hear = (notice: object) => TestBed.inject(TablesSync).deskStatusChanged({ desk_id: 'd', ...notice });

it('gives back what a window has left behind that no longer lives, and nothing else', async () => {
  // A duty in the form of the version before, with restId instead of rest and without a window. A
  // how of null says that the desk was still open in that window.
  const duty = { deskId: 'd', restId: 'r1', by: 'Ayşe', how: null, before: 3, doubtUntil: 0 };
  const server = new DeskServer({ status: 1, locked_by: 'Ayşe', adisyon: tea });
  // The record names Ayşe, who is also signed in here. The same name is not enough to open the
  // desk: it is busy.
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait();
  expect(server.till.told).toEqual([BUSY]); // Another till has it, under the same name.

  const living = { ...duty, deskId: 'e' };
  // Without the browser's locks, the time stamp written next is what shows that the window called
  // living still lives. The one called gone has none.
  vi.stubGlobal('navigator', { ...navigator, locks: undefined });
  localStorage.setItem('kavro-window-living', String(Date.now()));
  localStorage.setItem('kavro_desks_living', JSON.stringify([living]));
  localStorage.setItem(
    'kavro_desks_gone',
    JSON.stringify([duty, { ...duty, deskId: 'f', restId: 'another' }]),
  );
  TestBed.inject(Duties).sessionStarted();
  await server.wait(5);
  // Only desk d of the window that is gone is given back, as max(3, 2) = 3 from its before. The
  // living window still owes its own desk, and its list is left untouched.
  expect(server.asked).toEqual(['3']);
  expect(JSON.parse(localStorage.getItem('kavro_desks_living')!)).toEqual([living]);
  await server.wait(60);
  // The desk of another restaurant cannot be given back in this session, so its duty is kept, now
  // in the new form: restId has become rest, and the window comes from the name of the list.
  expect(storedDuties('desk')).toMatchObject([{ deskId: 'f', rest: 'another', window: 'gone' }]);
});

it('gives back after the next sign-in what the end of a session has left open', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  const sync = TestBed.inject(TablesSync);
  sync.sessionEnded();
  TestBed.inject(Duties).sessionEnded();
  await server.wait(10);
  // For 10 s after the session has ended nothing is written. The duty stays on the device until
  // somebody signs in, and then leads to the 2 below.
  expect(server.asked).toEqual([]);
  TestBed.inject(Duties).sessionStarted();
  await server.wait(5);
  expect(server.asked).toEqual(['2']);
});

it('gives back after the next sign-in what was paid when the session had just ended', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  // Both are fetched before the session ends, because clearing the storage takes the user away who
  // has to be restored for the next sign-in.
  const [desk, user] = [server.shown(), localStorage.getItem('user')!];
  TestBed.inject(TablesSync).sessionEnded();
  TestBed.inject(Duties).sessionEnded();
  TestBed.inject(TokenStorageService).clear();
  void TestBed.inject(DeskLeavingService).leave(desk, 'paid');
  await server.wait(5);
  TestBed.inject(TokenStorageService).setUser(JSON.parse(user));
  TestBed.inject(Duties).sessionStarted();
  await server.wait(5);
  // The tea is still on the record, so even after 'paid' the desk becomes 2 and not free: what the
  // record holds goes before how the visit ended.
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
});

it('holds its open desk anew when another window has given it back while this one was frozen', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  // The other window took this one for dead, gave the desk back and removed its duty. Here the
  // desk is still open, so both the hold on the server and the duty on the device have to be made
  // again.
  localStorage.removeItem(`kavro_duty_desk_d ${thisWindow}`);
  Object.assign(server.record, { status: 2, locked_by: null });
  void TestBed.inject(TablesSync).connected();
  await server.wait(5);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
  expect(storedDuties('desk')).toMatchObject([{ deskId: 'd', window: thisWindow }]);
});

// A minute by the clock would be over long before the hold arrives after 150 s. Because the looks
// go unanswered, that time does not count, and the till is still there to undo the hold.
it('looks after a desk for a minute in which the server answers: a late hold follows a long silence', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  server.spoil(['table/save', { slowMs: 150_000 }]);
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait();
  // Each of these looks would take 200 s, longer than the hold itself, so the server is silent
  // about the desk for as long as the hold is on its way.
  server.spoil(...Array<Spoilt[0]>(7).fill(['table/get', { slowMs: 200_000 }]));
  leave(server);
  await server.wait(180);
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
});

it('frees a desk that another till went away with, or leaves it as it is', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Can', adisyon: tea });
  const reset = () => void TestBed.inject(DeskActionsService).resetLock(server.shown());
  server.spoil(['table/save', 'refused']);
  reset();
  await server.wait(2);
  // The first write is refused, so the tile must go on showing the desk as held: nothing has been
  // freed yet.
  expect(server.shown().status).toBe(DeskStatus.held);
  reset();
  await server.wait(2);
  expect(server.shown()).toMatchObject({ status: DeskStatus.ordered, locked_by: '' });
  // The others hear of it as soon as they can.
  take(server);
  server.till.connected.set(false);
  // With the channel down no other till can say whether it still works at the desk, so the person
  // is asked, and agrees here.
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  reset();
  await server.wait(2);
  expect(ask).toHaveBeenCalledOnce();
  server.till.connected.set(true);
  await server.wait(3);
  // Questions to the other tills are left out, as they name no till. In the first success the
  // notice comes before the message; in the second both messages are out before the channel is
  // back, and the notice comes last.
  const told = server.till.told.filter((each) => typeof each === 'string' || isByTill(each));
  expect(told).toMatchObject([
    'TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED',
    { status: DeskStatus.ordered },
    'TABLE.TABLE_SERVICE.DESK_LOCK_RESET',
    'TABLE.TABLE_SERVICE.DESK_LOCK_RESET',
    { status: DeskStatus.ordered },
  ]);
});

it('removes a desk made for the moment that is paid from its tile after its lock was reset', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Can', temp: true, adisyon: tea });
  void hear({ status: 1, locked_by: 'Can', till: 'another', since: 1 });
  void TestBed.inject(DeskActionsService).resetLock(server.shown());
  await server.wait(5);
  // The desk is not open here, so leave only releases it. After 'paid' a temporary desk is
  // removable whatever its check holds, where any other way of leaving would ask for an empty one.
  server.record['adisyon'] = null;
  leave(server, 'paid');
  await server.wait(2);
  // The reset writes 2 because of the tea, and only the payment removes the desk.
  expect(server.asked).toEqual(['2', 'table/remove']);
});

// A reset counts as done only when the server has confirmed it. A server that is starting and a
// desk that is gone both lead to the message of failure, and to no write at all.
it('says that no lock was reset while the server starts anew, or when the desk is gone', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Can', adisyon: tea });
  const reset = () => void TestBed.inject(DeskActionsService).resetLock(server.shown());
  server.isStarting = 'server';
  reset();
  await server.wait(2);
  server.isStarting = '';
  server.record['isGone'] = true;
  reset();
  await server.wait(2);
  const failed = 'TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED';
  expect(server.till.told.filter((each) => typeof each === 'string')).toEqual([failed, failed]);
  expect(server.asked).toEqual([]);
});

// The server tells holders apart by name alone. Once this till has seen its lock gone, a later
// hold under its own name belongs to somebody else, and neither a second leave nor another reading
// may make it this till's again.
it.each([
  ['once', 1, 1],
  ['once, and whose room is read again', 1, 2],
  ['twice, as when its payment is known later', 2, 1],
])('does not free a desk under another till of the same name that was left %s', async (_, times, reads) => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  // Five failing looks delay the giving back, so that the reset and the other Ayşe come before
  // this till reaches the server.
  loseLooks(server, 5);
  leave(server);
  await server.wait(0.1);
  // The room is read meanwhile: somebody has reset the lock. Then the other Ayşe opens the desk.
  Object.assign(server.record, { status: 2, locked_by: null });
  // This reading shows status 2 and no holder. It is how the till learns that its claim has ended,
  // as its own looks fail.
  readRoom(server);
  if (times > 1) leave(server);
  Object.assign(server.record, { status: 1, locked_by: 'Ayşe' });
  if (reads > 1) readRoom(server);
  await server.wait(30);
  expect(server.asked).toEqual([]);
  expect(server.shown()).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

// While the channel is down the till keeps the desk in mind to tell of it later. That must not
// make it undo a hold that it finds under its own name.
it('leaves a desk to the next till of the same name, though nobody could be told of it', async () => {
  const server = new DeskServer();
  await server.open();
  server.till.connected.set(false);
  leave(server);
  // It was emptied a moment ago, and this till has not looked again.
  await server.wait(0.05);
  // The desk is already emptied at this point, so what follows is a new hold and not a remainder
  // of the old one.
  expect(server.record['status']).toBe(DeskStatus.free);
  Object.assign(server.record, { status: 1, locked_by: 'Ayşe' });
  // The room is read meanwhile.
  const live = TestBed.inject(LiveDesks);
  live.show([server.desk()], live.ask());
  await server.wait(30);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

// By 'ordered', an empty desk would get status 2, since its lines may still come. Here they came
// and were paid elsewhere, so applying that again to the empty record would block a free table.
it('leaves a desk free whose order has arrived and was paid elsewhere, though nobody could be told of the order', async () => {
  const server = new DeskServer();
  await server.open();
  server.till.connected.set(false);
  order(server);
  leave(server, 'ordered');
  await server.wait(10);
  expect(server.record['status']).toBe(DeskStatus.ordered);
  Object.assign(server.record, { status: 0, adisyon: undefined });
  await server.wait(10);
  expect(server.record['status']).toBe(DeskStatus.free);
});

it('frees a desk that was left before its hold arrived, while the other tills cannot be told', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  server.till.connected.set(false);
  // The hold takes 3 s and the desk is left after 0.5 s, so the record turns to held only after
  // this till has gone.
  server.spoil(['table/save', { slowMs: 3000 }]);
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait(0.5);
  leave(server);
  // The room is read before the hold has arrived, then another one.
  const live = TestBed.inject(LiveDesks);
  // This reading still shows 2 and nobody, which looks as if all were done. The till has to wait
  // for its hold all the same, also after the next reading no longer contains the desk.
  live.show([server.desk()], live.ask());
  live.show([], live.ask());
  await server.wait(30);
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
});

it('opens no desk again that somebody else has taken while it was still leaving', async () => {
  const server = new DeskServer();
  await server.open();
  server.till.connected.set(false);
  leave(server);
  await server.wait(0.5);
  // This till still has unfinished business with the desk, as it could tell nobody. That gives it
  // no claim: Can's hold stands, and the attempt to open ends with the busy message.
  take(server);
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait(0.5);
  expect(server.till.told).toEqual(['go /orders/table', BUSY]);
});

it('opens a desk again although a request about it hangs', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  // The look of the leaving hangs for 60 s, far longer than anybody waits at a table. Opening has
  // to go ahead of it and be done within 1.5 s.
  server.spoil(['table/get', { slowMs: 60_000 }]);
  leave(server);
  await server.wait(0.5);
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait(1.5);
  expect(TestBed.inject(TableService).selectedTable()?._id).toBe('d');
  await server.wait(60);
  // By now the hanging look has been answered. It belongs to the visit before, and must not free
  // the desk that is open again.
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it('opens a desk again that it is still leaving', async () => {
  const server = new DeskServer();
  await server.open();
  // The clear is on its way for 3 s while the desk is opened again. Whichever of the two arrives
  // last, the record must end as held by this till.
  server.spoil(['table/clear', { slowMs: 3000 }]);
  leave(server);
  await server.wait(0.1);
  void TestBed.inject(DeskActionsService).open(server.shown());
  await server.wait(5);
  expect(TestBed.inject(TableService).selectedTable()?._id).toBe('d');
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

describe('a window that is gone has left a desk held', () => {
  const adisyon = tea;
  // Writes down a duty as a window leaves it on the device and starts the session, which takes
  // over what dead windows owe. The id is the desk and the window, as in the key; the fields of
  // the case override the rest.
  const leaveBehind = (more: object = {}) => {
    const duty = {
      id: 'd gone',
      window: 'gone',
      rest: 'r1',
      deskId: 'd',
      by: 'Ayşe',
      how: null,
      before: 2,
      ...more,
    };
    localStorage.setItem('kavro_duty_desk_d gone', JSON.stringify(duty));
    TestBed.inject(Duties).sessionStarted();
  };

  it('leaves it to a colleague in the same name who works there, and says so himself when asked', async () => {
    const server = new DeskServer({ status: 1, locked_by: 'Ayşe', adisyon });
    leaveBehind();
    await server.wait();
    // Before it gives anything back the till asks, with a notice that names no till. The name on
    // the record could be that of a colleague who works there.
    expect(server.till.told).toMatchObject([{ desk_id: 'd', status: 1, locked_by: 'Ayşe' }]);
    expect(server.till.told.some(isByTill)).toBe(false);
    void hear({ status: 1, locked_by: 'Ayşe', till: 'another', since: 1 });
    await server.wait(90);
    // The answer shows that the desk is in use, so the duty of the dead window is dropped without
    // a write: the colleague gives the desk back himself.
    expect([server.asked, localStorage.getItem('kavro_duty_desk_d gone')]).toEqual([[], null]);
  });

  // Both duties belong to the very window that had told of the desk. Its word must not be taken
  // for that of a living colleague, or the desk would stay held for a window that is gone.
  it.each([
    ['was open there', { since: 5 }],
    ['was just being left there', { since: 9, how: 'back', underWay: 'write' }],
  ])('frees it where that window itself had told that it has the desk, which %s', async (_, duty) => {
    const server = new DeskServer({ status: 2, adisyon });
    await server.open();
    server.spoil(['table/save', 'lost']);
    leave(server);
    await server.wait(1);
    Object.assign(server.record, { status: 1, locked_by: 'Ayşe' });
    // The word carries the name of the dead window and the since of its visit. In the first case
    // that equals the since of the duty; in the second the duty is newer, and the desk was already
    // being left.
    void hear({ status: 1, locked_by: 'Ayşe', till: 'gone', since: 5 });
    leaveBehind(duty);
    await server.wait(90);
    expect(server.record).toMatchObject({ status: 2, locked_by: null });
  });

  // The empty desk is freed at once and removed about a minute later. The one being paid stays
  // held until letGo, and is then removed straight away because leftAs says 'paid'.
  it.each([
    ['left empty', {}, ['0', 'table/remove']],
    ['being paid', { isKept: true, leftAs: 'paid' }, ['table/remove']],
  ])('removes one made for the moment that had been told of and was %s', async (_, duty, asked) => {
    const server = new DeskServer({ status: 1, locked_by: 'Ayşe', temp: true });
    void hear({ status: 1, locked_by: 'Ayşe', till: 'gone', since: 5 });
    leaveBehind({ since: 5, before: 0, ...duty });
    await server.wait(70);
    // Ends the hold of the payment that isKept stands for. It matters only to the second case; in
    // the first the desk is gone by then.
    TestBed.inject(DeskLockService).letGo('d');
    await server.wait(5);
    expect(server.asked).toEqual(asked);
  });

  it('frees it also of the own hold, which comes after both windows had left it', async () => {
    const server = new DeskServer({ status: 2, adisyon });
    // This window's hold takes 45 s. By then the desk has been left here, a colleague in the same
    // name has come and gone, and the hold covers a record that everybody takes for free.
    server.spoil(['table/save', { slowMs: 45_000 }]);
    await server.open();
    leave(server);
    // The dead window was giving the desk back too, and names no holder. Taking over its duty must
    // not replace what this till knows of its own late hold.
    leaveBehind({ by: null, how: 'back', underWay: 'write' });
    await server.wait(0.5);
    // A colleague in the same name has it for a moment.
    void hear({ status: 1, locked_by: 'Ayşe', till: 'another', since: 1 });
    await server.wait(5);
    void hear({ status: 2, till: 'another' });
    await server.wait(120);
    expect(server.record).toMatchObject({ status: 2, locked_by: null });
  });

  it('removes nothing as long as a hold on its way may still arrive, and frees the desk after that', async () => {
    const server = new DeskServer({ status: 0, temp: true });
    // A duty with a hold under way tells that the desk may still become held, although the record
    // says 0. Removing it now would take it from under whoever that hold is for.
    leaveBehind({ underWay: 'hold', before: 0 });
    await server.wait(30);
    expect(server.asked).toEqual([]);
    Object.assign(server.record, { status: 1, locked_by: 'Ayşe' });
    await server.wait(20);
    // The hold has arrived and is undone at once. The removal waits for about another minute, in
    // case somebody else is at the desk.
    expect(server.asked).toEqual(['0']);
    await server.wait(60);
    expect(server.asked).toEqual(['0', 'table/remove']);
  });
});

// The request of the dead window to give the desk back cannot be recalled. When it arrives it
// frees a desk that is open here, and this till has to notice and hold it again.
it('holds its open desk anew when a closed window had asked to give it back, and that comes late', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  const duty = {
    id: 'd gone',
    window: 'gone',
    rest: 'r1',
    deskId: 'd',
    by: null,
    how: 'back',
    underWay: 'write',
  };
  localStorage.setItem('kavro_duty_desk_d gone', JSON.stringify(duty));
  TestBed.inject(Duties).sessionStarted();
  await server.wait(30);
  // Plays the late write of the closed window, 30 s after its duty was taken over.
  Object.assign(server.record, { status: 2, locked_by: null });
  await server.wait(10);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it('leaves its open desk to whoever has reset the lock, also while a late hold may still come', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  server.spoil(['table/save', 'lost']);
  await server.open();
  await server.wait(3);
  Object.assign(server.record, { status: 2, locked_by: null });
  // Another till has reset the lock and says so. Whoever did that gets up to 15 s to open the
  // desk, watched in glances of 500 ms.
  void hear({ status: 2, till: 'another' });
  await server.wait(12);
  // After 12 s of the 15 the desk must still be free, although the answer to this till's own hold
  // was lost and it might yet arrive. Ten seconds later nobody has taken it, and it is held anew.
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
  await server.wait(10);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it('tells whoever asks that the desk is open here, and whether its money is being taken', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  TestBed.inject(DeskLockService).notePaying('d', true);
  await hear({ status: 1, locked_by: 'Ayşe' });
  // The answer names this window as the till, unlike the question, and says that a payment is
  // going on. Nothing has to be written for it, as the desk stays as it is.
  expect(server.till.told).toMatchObject([{ desk_id: 'd', till: thisWindow, is_paying: true }]);
  expect(server.asked).toEqual([]);
});

it('lets the person decide about a desk whose money another till is taking', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Can', adisyon: tea });
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  void TestBed.inject(DeskActionsService).resetLock(server.shown());
  await server.wait(0.1);
  // The answer comes 0.1 s after the question, while the reset still waits for one. A payment
  // under way makes it a decision for the person, who says no here, so the lock stays.
  void hear({ status: 1, locked_by: 'Can', till: 'another', since: 1, is_paying: true });
  await server.wait(2);
  expect([ask.mock.calls.length, server.asked]).toEqual([1, []]);
  // Its own payments count as well.
  TestBed.inject(DeskLockService).notePaying('d', true);
  void TestBed.inject(DeskActionsService).resetLock(server.shown());
  await server.wait(2);
  // This time no other till answers: the payment noted on this till is enough to ask, and the
  // second no again leaves the server alone.
  expect([ask.mock.calls.length, server.asked]).toEqual([2, []]);
});

it('resets no lock under somebody who has opened the desk here meanwhile', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  // The reset is started first and is still asking when the desk is opened here. It must give up
  // then, or it would free the desk under its new visit.
  void TestBed.inject(DeskActionsService).resetLock(server.shown());
  await server.open();
  await server.wait(5);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
});

it('frees a desk whose lock was being reset when the pages were loaded anew', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Can', adisyon: tea });
  // The look takes 9 s and the pages are loaded anew after 3 s, so the reset is cut off halfway.
  // The duty on the device is what lets it be finished.
  server.spoil(['table/get', { slowMs: 9_000 }]);
  void TestBed.inject(DeskActionsService).resetLock(server.shown());
  await server.wait(3);
  reload();
  await server.wait(20);
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
});

/**
 * Goes through the end and the start of a session, so that what is owed has to come back from the
 * device. The record on the server is not touched.
 */
const reload = () => {
  TestBed.inject(TablesSync).sessionEnded();
  TestBed.inject(Duties).sessionEnded();
  TestBed.inject(Duties).sessionStarted();
};

// In each case something suggests that this till has nothing left to do, while its hold stands on
// the record or is still to come. Taking the hint at its word would leave the desk at 1 for
// everybody.
it.each<[string, Spoilt, (server: DeskServer) => Promise<void>]>([
  [
    'another till, which the server does not name, has answered for it after a reload',
    [],
    async (server) => {
      // The till learns after the reload that somebody else answers for the desk, while the record
      // still names Ayşe. That answer may not end the duty for a hold that is its own.
      reload();
      await server.wait(0.5);
      void hear({ status: 1, locked_by: 'Can', till: 'another', since: 1 });
    },
  ],
  [
    'a colleague in the same name has answered, and left before the hold came',
    [['table/save', { slowMs: 30_000 }]],
    async (server) => {
      // The hold lasts 30 s, longer than both words of the colleague. Neither his coming nor his
      // going settles what becomes of it.
      reload();
      await server.wait(0.5);
      void hear({ status: 1, locked_by: 'Ayşe', till: 'another', since: 1 });
      await server.wait(5);
      void hear({ status: 2, till: 'another' });
    },
  ],
  [
    'somebody has reset the lock of the next till',
    [['table/save', { slowMs: 30_000 }]],
    async (server) => {
      // Three things overlap: the own hold on its way for 30 s, Can's hold, and the reset of Can's
      // lock. The reset frees the desk, but the late hold can still take it again.
      leave(server);
      take(server);
      void hear({ status: 1, locked_by: 'Can', till: 'another', since: 1 });
      await server.wait(0.5);
      void TestBed.inject(DeskActionsService).resetLock(server.shown());
    },
  ],
  [
    'a later request has met a broken connection',
    [
      ['table/save', { slowMs: 45_000 }],
      ['table/save', 'down'],
    ],
    async (server) => {
      // The first hold is due after 45 s. That a later write fails at once proves nothing about
      // the earlier one, which is still on its way.
      await server.wait(15);
      leave(server);
    },
  ],
  [
    'another till says late that it has left it',
    [],
    async (server) => {
      // The word says 2 while the record still says 1 for this till. With both looks failing, the
      // till cannot find out at once that its lock was not reset.
      loseLooks(server);
      void hear({ status: 2, till: 'another' });
      await server.wait(0.5);
      leave(server);
      await server.wait(0.5);
      readRoom(server);
    },
  ],
  [
    'it is left once more before the first time has arrived',
    [],
    async (server) => {
      // The second leave comes while the first is still unfinished. It must keep the claim to the
      // hold, which the reading then shows as still standing.
      loseLooks(server);
      leave(server);
      await server.wait(0.5);
      leave(server);
      await server.wait(0.5);
      readRoom(server);
    },
  ],
  [
    'it is held anew after such a word, and left before the server has answered',
    [],
    async (server) => {
      // After 5 ms the till is holding the desk anew because of that word. The looks fail from
      // then on, so it is left without knowing whether its hold has arrived.
      void hear({ status: 2, till: 'another' });
      await server.wait(0.005);
      loseLooks(server, 4);
      await server.wait(0.1);
      readRoom(server);
      await server.wait(0.1);
      leave(server);
    },
  ],
  [
    'it is left twice while it is still being held anew, and the room is read in between',
    [],
    async (server) => {
      // The record is free and the new hold takes 3 s. Both leaves and both readings fall within
      // the first second, so each reading shows a desk that nobody has, before the hold makes it
      // 1.
      Object.assign(server.record, { status: 2, locked_by: null });
      server.spoil(['table/save', { slowMs: 3_000 }]);
      TestBed.inject(DeskLockService).holdAnew('d');
      await server.wait(0.5);
      leave(server);
      await server.wait(0.1);
      readRoom(server);
      leave(server);
      await server.wait(0.1);
      readRoom(server);
    },
  ],
  [
    'a guest orders after its printed check while it cannot be given back',
    [],
    async (server) => {
      // The giving back is still pending when the further line is reported. That adds to what is
      // owed and must not replace it, as the record is still held by this till.
      loseLooks(server);
      leave(server);
      await server.wait(0.5);
      TestBed.inject(DeskLockService).orderedSincePrinted(server.desk(), ['cake']);
    },
  ],
  [
    'its payment, whose hold somebody seemed to have reset, is known before it is given back',
    [],
    async (server) => {
      // The payment keeps the desk held, and the word of the other till makes it look as if that
      // hold were gone. When letGo ends the payment, the record still says 1 and has to be given
      // back.
      const locks = TestBed.inject(DeskLockService);
      locks.keepHeld('d');
      loseLooks(server, 3);
      void hear({ status: 2, till: 'another' });
      await server.wait(0.5);
      leave(server);
      await server.wait(0.5);
      locks.letGo('d');
    },
  ],
  [
    'the server names nobody',
    [],
    async (server) => {
      // A hold without a name cannot be recognised as the till's own by comparing names. It must
      // still be given back, since this till had the desk open.
      server.record['locked_by'] = null;
      readRoom(server);
      loseLooks(server);
      leave(server);
      await server.wait(0.5);
      readRoom(server);
    },
  ],
])('leaves no desk held for good when %s', async (_, opening, go) => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  server.spoil(...opening);
  await server.open();
  await go(server);
  // Long enough for the slowest hold, of 45 s, to arrive and be undone.
  await server.wait(100);
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
});

// This till's hold arrives after 12 s and puts Ayşe over Can's name. It is undone with a 0, but
// Can still works at the desk, so the removal that an empty temporary desk would get must not
// follow.
it('removes no desk made for the moment under another till, whose hold its own late one has covered', async () => {
  const server = new DeskServer({ temp: true });
  server.spoil(['table/save', { slowMs: 12_000 }]);
  await server.open();
  take(server);
  void hear({ status: 1, locked_by: 'Can', till: 'another', since: Date.now() });
  await server.wait(100);
  expect(server.asked).toEqual(['1 Ayşe', '0']);
});

it('gives its desks back before somebody signs out, except where money is in doubt', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  const locks = TestBed.inject(DeskLockService);
  // Marks the money of the desk as in doubt. Signing out then gives nothing back, because a free
  // desk would let somebody take the same payment again.
  locks.keepHeld('d');
  void locks.giveBackAll();
  await server.wait();
  expect(server.asked).toEqual([]);
  locks.letGo('d');
  void locks.giveBackAll();
  await server.wait();
  expect(server.asked).toEqual(['2']);
  // With the payment settled the desk is given back, and no duty stays behind for the next
  // session.
  expect(storedDuties('desk')).toEqual([]);
});

// The notice names no till, so the 1 in it is what the asker believes and not what is true. The
// tile has to stay free.
it('takes the question who has a desk for no news: whoever asks may not have heard that it is free', async () => {
  const server = new DeskServer();
  void hear({ status: 1, locked_by: 'Can' });
  await server.wait();
  expect(server.shown().status).toBe(DeskStatus.free);
});

// Either another till answers that it is at the desk, or nobody can be asked. In both cases the
// desk gets its 0 at once, which can be undone, while its removal, which cannot, is put off.
it.each<[string, number, (server: DeskServer) => void]>([
  [
    'another till has it open',
    0.05,
    () => void hear({ status: 1, locked_by: 'Can', till: 'other', since: 1 }),
  ],
  ['nobody can be asked', 0, ({ till }) => till.connected.set(false)],
])('removes a desk made for the moment later, when %s at first', async (_, seconds, spoil) => {
  const server = new DeskServer({ temp: true });
  await server.open();
  leave(server);
  await server.wait(seconds);
  spoil(server);
  await server.wait(10);
  expect([server.asked, server.record['status']]).toEqual([['0'], DeskStatus.free]);
  server.till.connected.set(true);
  await server.wait(70);
  // About a minute later, with the channel up and nobody speaking for the desk any more, the
  // removal follows.
  expect(server.asked).toEqual(['0', 'table/remove']);
});

it('gives back a desk that a colleague in the same name leaves to this till, which came last and goes at once', async () => {
  const server = new DeskServer({ status: 2, adisyon: tea });
  await server.open();
  leave(server);
  // The colleague's word comes just as this till leaves. Each could wait for the other to give the
  // desk back, so the one whose hold came last has to do it.
  void hear({ status: 1, locked_by: 'Ayşe', till: 'other', since: 1 });
  await server.wait();
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
  // Whoever still works there hears who it was, and that he has gone.
  expect(server.till.told.filter(isByTill)).toMatchObject([{ status: 1, locked_by: 'Ayşe' }, { status: 2 }]);
});

it('holds no desk again for a payment in doubt whose lock somebody has reset, nor after a reload', async () => {
  const server = new DeskServer({ status: 1, locked_by: 'Ayşe', adisyon: tea });
  const locks = TestBed.inject(DeskLockService);
  // A payment in doubt holds a desk that is not open here. The first reload shows that this hold
  // outlives the session, as the record still says 1.
  locks.keepHeld('d');
  await server.wait();
  reload();
  await server.wait(5);
  expect(server.record).toMatchObject({ status: 1, locked_by: 'Ayşe' });
  // Somebody frees the desk of the payment and says so. From then on this till must respect it,
  // although the money is still in doubt.
  Object.assign(server.record, { status: 2, locked_by: null });
  void hear({ status: 2, till: 'other' });
  await server.wait(100);
  reload();
  // The payment asks once more for its hold, after another reload. That the desk was freed is
  // written in the duty as isFreed and read back from it, so the desk stays free.
  locks.keepHeld('d');
  await server.wait(100);
  expect(server.record).toMatchObject({ status: 2, locked_by: null });
  // Once its money is known, nothing is left of that.
  locks.letGo('d');
  await server.wait();
  // The note that the desk was freed is needed only as long as the payment may ask for its hold
  // again. letGo ends that, and the duty goes with it.
  expect(storedDuties('desk')).toEqual([]);
});
