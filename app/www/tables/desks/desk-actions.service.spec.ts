/*
 * Runs the desk actions against a simulated server and checks three things: what the till was
 * told, where it went and what the server's record holds afterwards. The fields given to
 * `DeskServer` shape that record, and a test may change it later to play another till. `till.told`
 * gathers toasts and navigations as strings next to notices as objects, which is why many checks
 * keep the strings alone. Actions are started without awaiting them, and `server.wait` then lets
 * time pass until they have settled.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { readDesk } from '../../checks/desk';
import { Duties } from '../../core/duties/duties';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { TablesSync } from '../tables-sync';
import { DeskServer } from '../testing/desk-server';
import { DeskActionsService } from './desk-actions.service';
import { DeskLockService } from './desk-lock.service';
import { TableService } from './table.service';

const BUSY = 'TABLE_SKETCH.TOAST_TABLE_BUSY';
const OPENS = 'go /orders/create2';

beforeEach(() => {
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
});

// Columns: the desk, whether the business asks for the guests, what is heard, and the id of the
// desk being opened. The reserved desk has the status of an ordered one but holds a note alone, so
// it is treated like a free one and the question comes first.
it.each([
  ['a free desk asks for the guests', { status: 0 }, true, 'asked', ''],
  ['a free desk where nobody counts guests', { status: 0 }, false, '', 'd'],
  ['a reserved desk', { status: 2, adisyon: { items: [], notes: [{ text: 'Rezerve' }] } }, true, 'asked', ''],
  ['a desk with sent lines', { status: 2 }, true, '', 'd'],
])('a tap: %s', (_, fields, kuver_sor, heard, opening) => {
  const { till, ...server } = new DeskServer(fields);
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: { kuver_sor } });
  const actions = TestBed.inject(DeskActionsService);
  actions.handleTap(readDesk(server.record)!, () => till.told.push('asked'));
  expect(till.told.join()).toBe(heard);
  // Can be read without waiting, because `open` sets the signal before its first await.
  expect(actions.opening()?.id ?? '').toBe(opening);
});

it.each([
  ['somebody', () => undefined, BUSY],
  ['this till: a device may have its money', () => TestBed.inject(DeskLockService).keepHeld('d'), OPENS],
  ['this till, before it was loaded anew', () => holdBefore(true), OPENS],
  ['a window that is gone', () => holdBefore(false), OPENS],
])('a tap on a desk that is held by %s', async (_, hold, heard) => {
  const adisyon = { items: [{ name: 'Çay', price: 25 }] };
  // The lock bears the name that this till works under as well, so the name alone does not settle
  // whose hold it is. The first case still expects the desk to be busy.
  const server = new DeskServer({ status: 1, locked_by: 'Ayşe', adisyon });
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1' });
  // Has to come before the session starts, so that a duty left in storage is already there to be
  // taken over.
  hold();
  TestBed.inject(Duties).sessionStarted();
  TestBed.inject(DeskActionsService).handleTap(server.shown(), () => undefined);
  await server.wait();
  expect(server.till.told.filter((one) => typeof one === 'string')).toEqual([heard]);
});

function holdBefore(isKept: boolean): void {
  // The two cases that use this differ in `isKept` alone, and both end with the desk open.
  const duty = { deskId: 'd', restId: 'r1', by: 'Ayşe', how: null, before: 2, isKept };
  localStorage.setItem('kavro_desks_before', JSON.stringify([duty]));
}

// The second call comes while the first is still under way, and `open` returns at once for it,
// whatever desk it names.
it('opens one desk at a time, with its guests', async () => {
  const server = new DeskServer();
  const actions = TestBed.inject(DeskActionsService);
  void actions.open(server.shown(), { kuver: 3, kuver_detay: { kadin: 1, erkek: 1, cocuk: 1 } });
  void actions.open({ ...server.shown(), _id: 'e' });
  expect(actions.opening()).toEqual({ id: 'd', status: 0 });
  await server.wait();
  expect(server.till.router.url).toBe('/orders/create2');
  expect(actions.opening()).toBeNull();
  expect(TestBed.inject(TableService).selectedTable()?.adisyon.kuver).toBe(3);
  // One hold, for the first desk. A second entry would mean that the other desk got through too.
  expect(server.asked).toEqual(['1 Ayşe']);
});

// Columns: what goes wrong, how it is brought about, the fields of the record, and the toasts
// expected. Where the till gets locked no toast is due. In the case on the way to the order screen
// the navigation even resolves to true, so only the router's address shows that the order screen
// was not reached.
it.each<[string, (server: DeskServer) => void, object, string[]]>([
  ['the server has no such desk', ({ record }) => (record['isGone'] = true), {}, ['ERRORS.GENERIC']],
  ['nobody answers', (server) => server.spoil(['table/get', 'down']), {}, ['ERRORS.NETWORK']],
  ['another till has it', ({ record }) => Object.assign(record, { status: 1, locked_by: 'Can' }), {}, [BUSY]],
  [
    'the till is locked before the answer comes',
    ({ till }) => setTimeout(() => (till.router.url = '/login/personel'), 10),
    {},
    [],
  ],
  [
    'the till is locked and unlocked before the answer comes',
    () => setTimeout(() => TestBed.inject(TablesSync).signingIn(), 10),
    {},
    [],
  ],
  [
    'the till is locked on the way to the order screen',
    ({ till }) => (till.router.navigateByUrl = async () => !!(till.router.url = '/login/personel')),
    { status: 3, adisyon: { items: [{ name: 'Çay', price: 25 }] } },
    [],
  ],
  [
    'the network goes before the order screen has come',
    ({ till }) => {
      till.router.url = '/orders/table';
      // An error that is neither a refusal nor a missing answer has not been told by the request,
      // so `open` has to say the generic text itself. The desk is left first, in the `finally`
      // around the navigation.
      till.router.navigateByUrl = () => Promise.reject(new TypeError('Failed to fetch the screen'));
    },
    { status: 3, adisyon: { items: [{ name: 'Çay', price: 25 }] } },
    ['ERRORS.GENERIC'],
  ],
])('opens no desk when %s, and leaves it as it was', async (_, spoil, fields, told) => {
  const server = new DeskServer(fields);
  spoil(server);
  // Read after `spoil`, since a case may itself give the desk to another till. The comparison
  // below is with that state and not with the one at the start.
  const { status, locked_by } = server.record;
  // The desk is handed over as free whatever the record says, like a tile that has not heard the
  // news.
  void TestBed.inject(DeskActionsService).open(readDesk({ ...server.desk(), status: 0 })!);
  await server.wait(12);
  expect(TestBed.inject(DeskActionsService).opening()).toBeNull();
  expect(TestBed.inject(TableService).selectedTable()).toBeNull();
  expect(server.record).toMatchObject({ status, locked_by });
  expect(server.till.told.filter((each) => typeof each === 'string')).toEqual(told);
});

it('deletes no table on which somebody has ordered meanwhile', async () => {
  const server = new DeskServer({ temp: true });
  // Changes the server's record alone. The desk on show still counts as empty, so the first check
  // lets it pass and the fresh copy from the server stops the deletion.
  server.record['adisyon'] = { items: [{ name: 'Çay', price: 25 }] };
  void TestBed.inject(DeskActionsService).deleteTemp(server.shown());
  await server.wait();
  expect(server.asked).toEqual([]);
  expect(server.till.told).toEqual([
    'SETTINGS.TABLE_SALOON.TOAST.TABLE_DELETE_FAILED: api.error.table_has_open_check',
  ]);
});

it('deletes no table that another till has open, or may have', async () => {
  const server = new DeskServer({ temp: true });
  void TestBed.inject(DeskActionsService).deleteTemp(server.shown());
  // Long enough for the deletion to be under way, short enough for the other till's word to arrive
  // before it is settled.
  await server.wait(0.2);
  const other = { desk_id: 'd', status: 1, locked_by: 'Can', till: 'other' };
  void TestBed.inject(TablesSync).deskStatusChanged(other);
  await server.wait(2);
  // Without the channel no other till can be asked. Silence then proves nothing, so the deletion
  // is refused with the network text instead of the busy one.
  server.till.connected.set(false);
  void TestBed.inject(DeskActionsService).deleteTemp(server.shown());
  await server.wait(2);
  const told = server.till.told.filter((each) => typeof each === 'string');
  expect([server.asked, told]).toEqual([[], [BUSY, 'ERRORS.NETWORK']]);
});

it('says of a table that it is deleted when only the answer got lost', async () => {
  const server = new DeskServer({ temp: true });
  // The removal is carried out but its answer never comes. Looking the desk up again finds none,
  // and that counts as success.
  server.spoil(['table/remove', 'lost']);
  void TestBed.inject(DeskActionsService).deleteTemp(server.shown());
  await server.wait(2);
  expect(server.till.told).toContain('SETTINGS.TABLE_SALOON.TOAST.TABLE_DELETE_SUCCESS');
});

// Cancelled and deleted lines do not count, whereas a paid one does. A total above zero is enough
// to refuse even without lines, and a desk without the mark of a temporary one is never deletable
// here.
it.each([
  ['nothing on it', { temp: true }, true],
  ['only cancelled lines', { is_temp: 1, adisyon: { items: [{ canceled: true }, { deleted: '1' }] } }, true],
  ['a line', { temp: true, adisyon: { items: [{ is_paid: true }] } }, false],
  ['a sum, in a room that brings no lines', { temp: true, adisyon: { total_price: 25 } }, false],
  ['a place in the room', {}, false],
])('lets a desk be deleted that has %s: %j', (_, fields, can) => {
  // Made only for what its constructor sets up; the desk under test is read from the fields of the
  // case.
  new DeskServer();
  expect(TestBed.inject(DeskActionsService).canDeleteTemp(readDesk({ _id: 'd', ...fields })!)).toBe(can);
});
