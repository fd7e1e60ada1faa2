/*
 * Plays several windows of one device inside a single one: records and signs of life of the others
 * are written straight into localStorage, and storage events are sent by hand. Starting a session
 * then makes Duties take over what is left, load the heir and tell it the ids. The tests look at
 * both sides, the calls to the heir and the window written in each record. Time is faked, so a
 * window can die within a test.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { missingParts } from '../loading/missing-parts';
import { ServerRecord, textOf } from '../records/server-record';
import { TokenStorageService } from '../session/token-storage.service';
import { thisWindow } from '../session/window-life';
import { Duties, DUTY_KINDS, DutyKind } from './duties';
import { Duty } from './duty-shelf';

interface Ticket extends Duty {
  dish: string;
}

const KEY = 'kavro_duty_ticket_';
const inherited = vi.fn();
/**
 * A record without a dish counts as damaged.
 */
const read = (stored: ServerRecord) => (textOf(stored['dish']) ? (stored as unknown as Ticket) : null);
const shelf = () => TestBed.inject(Duties).of<Ticket>('ticket', read);
/**
 * Goes past the shelf, as another window would.
 */
const write = (id: string, window: string, more: object = {}) =>
  localStorage.setItem(KEY + id, JSON.stringify({ id, window, rest: 'r1', dish: 'Pide', ...more }));
/**
 * A single sign of life that nobody renews, so the window counts as gone once enough time has
 * passed.
 */
const live = (window: string) => localStorage.setItem(`kavro-window-${window}`, String(Date.now()));
/**
 * Browsers send this event only to the other windows, not to the one that writes.
 */
const tellOf = (key: string) => dispatchEvent(new StorageEvent('storage', { key }));
const written = (id: string) => JSON.parse(localStorage.getItem(KEY + id) ?? 'null') as Ticket | null;

beforeEach(() => {
  vi.useFakeTimers();
  // Loading has to ask for the shelf: ids are picked up from the shelf of the kind, and without
  // one the heir would hear nothing.
  const ticket: DutyKind = {
    load: async () => (shelf(), { inherited }),
    earlier: {
      prefix: 'old_ticket_',
      // One old record may hold several dishes and becomes a duty for each: key end "1" with Pide
      // gives "1-Pide".
      read: ({ window, dishes }, id) =>
        (dishes as string[]).map((dish) => ({ id: `${id}-${dish}`, window, dish })),
    },
  };
  TestBed.configureTestingModule({ providers: [{ provide: DUTY_KINDS, useValue: { ticket } }] });
  // Without a business nothing is taken over.
  vi.spyOn(TestBed.inject(TokenStorageService), 'getRestId').mockReturnValue('r1');
});

afterEach(() => {
  // Destroys Duties, which ends its session and removes its storage listener before the next test.
  TestBed.resetTestingModule();
  localStorage.clear();
  inherited.mockReset();
  vi.useRealTimers();
});

/**
 * The takeover runs on by itself after the start, so time is moved on until it has settled.
 */
const start = async () => {
  TestBed.inject(Duties).sessionStarted();
  await vi.advanceTimersByTimeAsync(100);
};

it('takes over at the start what windows have left that are gone, and leaves the rest to whom it belongs', async () => {
  // Belongs to this window but is not on its shelf, as after a reload, and so is taken up like one
  // left behind.
  write('mine', thisWindow);
  write('left', 'gone');
  write('busy', 'other');
  write('foreign', 'gone', { rest: 'r2' });
  write('damaged', 'gone', { dish: '' });
  live('other');
  await start();
  expect(inherited).toHaveBeenCalledExactlyOnceWith(['mine', 'left']);
  expect(written('left')?.window).toBe(thisWindow);
  expect([written('busy')?.window, written('foreign')?.window]).toEqual(['other', 'gone']);
});

it('has the duties of a window that dies while this one works', async () => {
  await start();
  live('other');
  write('late', 'other');
  tellOf(`${KEY}late`);
  // The event leads to another look after a second, which finds the window alive and starts to
  // watch it.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(inherited).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(40_000);
  expect(inherited).toHaveBeenCalledExactlyOnceWith(['late']);
  expect(shelf().find('late')?.dish).toBe('Pide');
});

it('does not go on with a duty that another window has taken over or has done', async () => {
  for (const id of ['a', 'b', 'c']) shelf().keep({ id, dish: 'Pide' });
  // No event is sent for these two changes: the shelf has to notice them on the device itself.
  write('a', 'heir');
  localStorage.removeItem(`${KEY}b`);
  expect([shelf().change('a', { dish: 'Çay' }), shelf().find('b'), shelf().find('c')?.dish]).toEqual([
    undefined,
    undefined,
    'Pide',
  ]);
  // Ending a duty that has gone to another window must leave that window's record alone.
  shelf().end('a');
  expect(written('a')).toMatchObject({ window: 'heir', dish: 'Pide' });
  expect(shelf().own()).toHaveLength(1);
});

it('reads what the version before has written, once its window is gone', async () => {
  localStorage.setItem('old_ticket_1', JSON.stringify({ window: 'gone', dishes: ['Pide', 'Çay'] }));
  localStorage.setItem('old_ticket_2', JSON.stringify({ window: 'other', dishes: ['Ayran'] }));
  live('other');
  await start();
  // The old key is removed once its duties are written down anew. The second one stays, as its
  // window is alive and may still work with it.
  expect(inherited).toHaveBeenCalledExactlyOnceWith(['1-Pide', '1-Çay']);
  expect([localStorage.getItem('old_ticket_1'), localStorage.getItem('old_ticket_2')]).toEqual([
    null,
    expect.any(String),
  ]);
});

it('forgets in this session what waits for the next one, which may learn more of it', async () => {
  shelf().keep({ id: 'a', dish: 'Pide' });
  TestBed.inject(Duties).sessionEnded();
  expect(shelf().own()).toEqual([]);
  // The shelf is empty by now, so this reaches only the record on the device, where the next
  // session finds it.
  shelf().leave('a', { dish: 'Pide, paid' });
  await start();
  expect(inherited).toHaveBeenCalledExactlyOnceWith(['a']);
  expect(shelf().find('a')?.dish).toBe('Pide, paid');
});

it('tells people when nobody can carry out what a window has left, and leaves it to the next page', async () => {
  vi.spyOn(TestBed.inject(DUTY_KINDS)['ticket'], 'load').mockRejectedValue(new Error('no network'));
  vi.spyOn(console, 'error').mockReturnValue();
  write('left', 'gone');
  // The count is shared by the whole page, so only the difference is compared.
  const before = missingParts();
  await start();
  // The record was signed over before the load failed, so it stays with this window and is not
  // lost.
  expect([missingParts(), written('left')?.window]).toEqual([before + 1, thisWindow]);
});
