/*
 * Checks the rules by which tills share a table, first as pure transitions and then as a
 * simulation. Small events are folded in order over an empty lock, and the result is asked what to
 * do about a desk as the server shows it. The same locks also go through their stored form, to see
 * what a later window would know. The last test lets three model tills act at random on one shared
 * table and judges only where they end up once the network is calm.
 */
import { expect, it, vi } from 'vitest';
import { readDesk } from '../../checks/desk';
import { ModelTill, SharedTable } from '../testing/table-walk';
import { dutyOf, lockOf, readDeskDuty } from './desk-duties';
import { Leaving } from './desk-farewell';
import {
  NO_LOCK,
  Step,
  TableLock,
  agreed,
  beingPaid,
  doubted,
  givenBack,
  heard,
  heldAnew,
  inherited,
  isLost,
  left,
  looked,
  nextStep,
  notAlone,
  opened,
  resetting,
  withoutDoubt,
} from './table-lock';

type Event = (lock: TableLock) => TableLock;

/**
 * One moment in both units: `since` is in seconds and is compared between tills, `now` is in
 * milliseconds and dates what may still arrive.
 */
const at = (seconds: number) => ({ since: seconds, now: seconds * 1000 });
/**
 * The moment 10 is what other tills are measured against: a rival since 5 came first, one since 15
 * came last.
 */
const open: Event = (lock) => opened(lock, { by: 'Ayşe', before: 0, since: 10 });
const leave =
  (how: Leaving = 'back'): Event =>
  (lock) =>
    left(lock, how, at(20));
/**
 * Another till speaks. A status of 1 makes it the rival, while 0 from a till not heard before
 * counts as a reset if the table is held here.
 */
const say =
  (status: number, locked_by = '', since = 5): Event =>
  (lock) =>
    heard(lock, { status, locked_by }, { till: 'other', since });
const holdInDoubt: Event = (lock) => ({ ...lock, doubt: doubted(lock.doubt, 'hold', 60_000, 0) });
/**
 * Replaces the whole doubt, so no deadline is known. Only `inherited` turns this into a hold that
 * may still come.
 */
const holdUnderWay: Event = (lock) => ({ ...lock, doubt: { underWay: 'hold' } });
/**
 * Builds the lost window's lock from nothing with its own events, then hands it to this one. That
 * also leaves an `unknown` doubt, which limits a farewell to the status until `withoutDoubt`,
 * unless this window holds the table.
 */
const inherit =
  (...theirs: Event[]): Event =>
  (lock) =>
    inherited(lock, after(theirs), 0);
const reset: Event = (lock) => resetting(lock, 'Can', at(20));

const unheard: Event = (lock) => notAlone(lock, 0);

const after = (events: Event[]): TableLock => events.reduce((lock, event) => event(lock), NO_LOCK);

const desk = (text: string, more: object = {}) => {
  const [status, locked_by] = text.split(' ');
  return readDesk({ _id: 'd', room_id: 'a', status: Number(status), locked_by, ...more })!;
};
/**
 * Forgets the own hold only if the desk is not held and this window no longer wants to hold it.
 */
const seen =
  (text: string): Event =>
  (lock) =>
    looked(lock, desk(text));
const tea = { adisyon: { items: [{ _id: 'tea', name: 'Çay', price: 25 }] } };
const temp = { temp: true };

// Each row gives the events, the desk at the server, the expected step and further fields of the
// desk. A number as the step is the status with which the table is given back: a `temp` desk gets
// 0 instead of 'remove' while only its status may change.
it.each<[string, Event[], string, Step, object?]>([
  ['open, and nobody holds it', [open], '0', 'hold'],
  ['open, and held here', [open], '1 Ayşe', 'tell'],
  ['open, and Can holds it', [open], '1 Can', 'leave it to others'],
  ['open, and so it is for another Ayşe', [open, say(1, 'Ayşe')], '1 Ayşe', 'leave it to others'],
  ['the other Ayşe has gone', [open, say(1, 'Ayşe'), say(0)], '1 Ayşe', 'tell'],
  ['kept for a payment, and left', [open, beingPaid, leave()], '0', 'hold'],
  ['the same, and Can has given it back', [open, beingPaid, leave(), say(1, 'Can'), say(0)], '0', 'hold'],
  ['left empty', [open, leave()], '1 Ayşe', 'clear'],
  ['left with an order', [open, leave()], '1 Ayşe', 2, tea],
  ['left, and removed', [open, leave()], '1 Ayşe', 'remove', temp],
  ['left with an order on its way', [open, leave('ordered')], '1 Ayşe', 2],
  ['that order never came', [open, leave('ordered'), withoutDoubt], '2', 'clear'],
  ['given back, and the next Ayşe has it', [open, leave(), givenBack], '1 Ayşe', 'leave it to others'],
  ['seen free, and the next Ayşe has it', [open, leave(), seen('0')], '1 Ayşe', 'leave it to others'],
  ['given back, and the late hold has come', [open, holdInDoubt, leave(), givenBack], '1 Ayşe', 'clear'],
  ['seen free, and the late hold has come', [open, holdInDoubt, leave(), seen('0')], '1 Ayşe', 'clear'],
  ['left, while Can works there under a late hold', [open, leave(), say(1, 'Can')], '1 Ayşe', 0, temp],
  ['of a window that is gone', [inherit(open)], '1 Ayşe', 0, temp],
  ['the same, when nothing of it can arrive', [inherit(open), withoutDoubt], '0', 'remove', temp],
  ['the same, opened here and left', [inherit(open), open, leave()], '1 Ayşe', 'remove', temp],
  ['open here, and a closed window had left it', [open, inherit(open, leave())], '2', 'hold'],
  ['its hold was on its way', [inherit(open, holdUnderWay), seen('0')], '1 Ayşe', 0, temp],
  ['of a window with a payment', [inherit(open, beingPaid)], '0', 'hold'],
  ['left, and another Ayşe came first', [open, leave(), say(1, 'Ayşe', 5)], '1 Ayşe', 'have the last word'],
  ['having said so', [open, leave(), say(1, 'Ayşe', 5), heldAnew], '1 Ayşe', 2, tea],
  [
    'the other one has held it anew',
    [open, holdInDoubt, leave(), say(1, 'Ayşe', 5), givenBack, say(1, 'Ayşe', 5)],
    '1 Ayşe',
    'ask who has it',
  ],
  ['left, and another Ayşe came last', [open, leave(), say(1, 'Ayşe', 15)], '1 Ayşe', 'ask who has it'],
  ['kept for a payment, and its lock was reset', [open, beingPaid, leave(), say(0)], '2', 'tell', tea],
  ['the same, left when its lock had been reset', [open, beingPaid, say(0), leave()], '2', 'tell', tea],
  ['nobody could be asked before it is removed', [open, leave(), unheard], '1 Ayşe', 0, temp],
  ['the same a minute later', [open, leave(), unheard, withoutDoubt], '0', 'remove', temp],
  [
    'freed here, and its payment looked for again',
    [open, beingPaid, leave(), reset, beingPaid],
    '2',
    'tell',
    tea,
  ],
  ['its lock is reset under Can', [say(1, 'Can'), reset], '1 Can', 0, temp],
])('%s', (_, events, text, step, more) => {
  expect(nextStep(after(events), desk(text, more), 'name')).toBe(step);
  // The next window reads the same from the device, but for what others have said.
  const lock = after(events);
  // JSON drops fields that are undefined, so the comparison covers what would survive being
  // stored.
  const stored = JSON.parse(JSON.stringify({ ...dutyOf('id', 'd', lock), window: 'w', rest: 'r' }));
  const { wish, seen: known } = lockOf(readDeskDuty(stored)!);
  // With a hold in doubt, the name must outlast `givenBack`: `own` is null by then, but the next
  // window still has to recognise a late hold by 'Ayşe' as its own.
  const own = lock.seen.own ?? (lock.doubt.hold ? lock.wish?.name : null);
  expect([wish, known.own]).toEqual([
    { ...lock.wish, name: lock.wish?.name ?? own, hasLastWord: false },
    own,
  ]);
});

// `open` came at 10, so a rival since 5 loses and one since 15 wins. At equal times the greater
// till id wins: 'name' sorts before 'other', so the table is lost here. After a reset, having come
// last no longer counts.
it.each<[string, Event[], boolean]>([
  ['another Ayşe came first', [say(1, 'Ayşe', 5)], false],
  ['another Ayşe came last', [say(1, 'Ayşe', 15)], true],
  ['both in the same moment: their names decide', [say(1, 'Ayşe', 10)], true],
  ['somebody had reset the lock before she came', [say(0), say(1, 'Ayşe', 5)], true],
  ['she was told that it is held here', [say(1, 'Ayşe', 15), heldAnew], false],
])('of two tills in one name, the table is lost: %s', (_, events, expected) => {
  expect(isLost(after([open, ...events]), desk('1 Ayşe'), 'name')).toBe(expected);
});

// While the desk shows no lines the wish stays 'ordered', since they may yet arrive. Once tea is
// there it becomes 'back'.
it('leaves the table to others once the record is right, but not lines on their way', () => {
  const lock = after([open, leave('ordered')]);
  expect([agreed(lock, desk('2')).wish?.how, agreed(lock, desk('2', tea)).wish?.how]).toEqual([
    'ordered',
    'back',
  ]);
});

it('ends held by whoever works there, or by nobody, whatever three tills do on a bad network', async () => {
  vi.useFakeTimers();
  for (let seed = 1; seed <= 200; seed++) {
    // The table and the choices below draw from one generator, so a seed fixes the whole run, and
    // one extra draw changes everything after it.
    const roll = dice(seed);
    const table = new SharedTable(roll);
    // Two tills share a name but not an id, which is the case that the server's record alone can't
    // settle.
    const tills = ['Ayşe', 'Ayşe', 'Can'].map((name, i) => new ModelTill(`${name} ${i}`, name, table));
    for (let acts = 0; acts < 25; acts++) {
      const place = Math.floor(roll() * 3);
      // The reloaded till takes its place in the array before `till` is read, so the act below
      // falls on the new one.
      if (roll() < 0.1) tills[place] = tills[place].reload();
      const till = tills[place];
      const luck = roll();
      // Not awaited: the next act may come while this request is still on its way.
      if (luck < 0.5) void till.tap();
      else if (luck < 0.85) till.leave();
      else if (luck < 0.93) void till.resetLock();
      else till.isOnline = false;
      await vi.advanceTimersByTimeAsync(roll() * 4_000);
      // Reconnects after every tap and after leaves below 0.7. A till that went offline stays so
      // until a later act of its own brings it back, or the storm ends.
      if (luck < 0.7) till.connect();
    }
    table.isStormy = false;
    for (const till of tills) till.connect();
    // Tills may disagree during the storm. This calm gives late requests and repeated looks time
    // to settle before anything is expected.
    await vi.advanceTimersByTimeAsync(240_000);
    const there = tills.filter(({ isOpen }) => isOpen).map(({ name }) => name);
    const { status, locked_by } = table.now();
    // A held table needs exactly one open till, in the name at the server; any other status needs
    // none. The seed and the diary in the message let a failing run be repeated and read.
    expect(there, `${seed}: ${table.diary.join('\n')}`).toEqual(status === 1 ? [locked_by] : []);
  }
});

/** A number below one, the same in each run. */
function dice(seed: number): () => number {
  return () => {
    // The remainder stays below 2 ** 31, so the quotient stays below one: seed 1 becomes
    // 1103527590 and gives about 0.514. Larger products are rounded, but in the same way in each
    // run.
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31;
    return seed / 2 ** 31;
  };
}
