/*
 * Checks the editing of rooms and desks against the test server bed, above all the cases where
 * another till acts at the same time. Each test starts with rooms fetched, the desks of the chosen
 * room present and a confirmation that says yes. Other tills are played by direct requests, by the
 * bed's controls or by mocked socket calls. Results are read from the saloon service, the toasts
 * and, once, the recorded requests.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk, DeskStatus, readDesk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskNews } from '../../tables/desks/desk-news';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { RoomEditing } from './room-editing';
import { hasCheck, isOccupied } from './room-rules';

let bed: ServerBed;
let editing: RoomEditing;
let saloons: SaloonService;
const names = () => saloons.saloons().map(({ name }) => name);
const desks = () => saloons.desks().map(({ now }) => now());
const deskNamed = (wanted: string) => desks().find(({ name }) => name === wanted)!;
/**
 * Takes off both forms of the settings prefix. Keys that begin with TABLES keep theirs, which is
 * why some tests read `bed.toasts` directly.
 */
const told = () => bed.toasts.map((text) => text.replace(/^SETTINGS\.TABLE_SALOON(_PAGE)?\./, ''));

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  saloons = TestBed.inject(SaloonService);
  editing = TestBed.runInInjectionContext(() => new RoomEditing());
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  await saloons.fetchSaloons();
  // The desks may come later than the rooms, and the tests need them from their first line on.
  await vi.waitFor(() => expect(desks().length).toBeGreaterThan(0));
});

const line = { _id: 'cay', name: 'Çay', price: 20, total_price: 20 };
// The two booleans are what `hasCheck` and `isOccupied` must give, the latter for a platform's
// room. They part ways for a desk merely opened or with all lines cancelled: no check would be
// lost, yet the desk is occupied. A record without its lines counts as having a check, even with a
// total of 0.
it.each<[string, object, boolean, boolean]>([
  ['free', { status: 0 }, false, false],
  ['merely opened', { status: 1, adisyon: { items: [] } }, false, true],
  ['owes money', { status: 2, adisyon: { items: [line] } }, true, true],
  ['has only tea on the house', { status: 2, adisyon: { items: [{ ...line, ikram: true }] } }, true, true],
  ['was paid in parts', { status: 3, adisyon: { items: [{ ...line, is_paid: true }] } }, true, true],
  ['had all of it cancelled', { status: 2, adisyon: { items: [{ ...line, canceled: true }] } }, false, true],
  ['came without its lines', { status: 2, adisyon: { total_price: 0 } }, true, true],
])('a desk that is %s', (_, record, loses, isBusyOnline) => {
  const desk = readDesk({ _id: 'd', ...record })!;
  expect(hasCheck(desk)).toBe(loses);
  expect(isOccupied(desk, { type: 'getir' })).toBe(isBusyOnline);
});

it('makes and renames rooms and desks, and shows a new room at once', async () => {
  const [room] = saloons.saloons();
  await bed.control('faults', { kind: 'lose-answer', method: 'POST', path: '/saloon/save' });
  // The answer to this save gets lost, yet the room must be found, reported as saved and selected.
  expect(await editing.saveSaloon(null, 'Balkon')).toBe(true);
  expect(saloons.selectedSaloon()?.name).toBe('Balkon');
  // Back to the first room, because `deskNamed` looks among the desks of the selected one.
  saloons.selectSaloon(room);
  expect(await editing.saveSaloon(room, 'Bahçe 2')).toBe(true);
  expect(names()[0]).toBe('Bahçe 2');
  expect(await editing.saveDesk(null, room._id, 'A 1')).toBe(true);
  expect(await editing.saveDesk(deskNamed('A 1'), room._id, 'A 2')).toBe(true);
  expect(deskNamed('A 2')).toBeDefined();
  expect(await editing.saveDesk(null, room._id, '')).toBe(false);
  expect(told().at(-1)).toBe('DESK_NAME_REQUIRED');
});

it('deletes no desk at which another till seats guests while the person thinks about it', async () => {
  const [room] = saloons.saloons();
  await editing.saveDesk(null, room._id, 'A 1');
  const desk = deskNamed('A 1');
  // The guests order while the question is still open. A check made only before asking would find
  // the desk free and let it be deleted.
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async () => {
    await bed.control<Desk>('guests/order', { desk: 'A 1', order: [[1, 'Ayran']] });
    return true;
  });
  await editing.removeDesk(desk);
  await editing.removeSaloon(room);
  // Fetched again, so that the next line speaks of the server's desks and not of an older copy.
  await saloons.fetchSaloon(room._id);
  expect(deskNamed('A 1')).toBeDefined();
  expect(told().slice(-2)).toEqual(['OCCUPIED_DESK_DELETE', 'SALOON_DELETE_NEEDS_EMPTY']);
});

it('sends nothing for what another till has deleted', async () => {
  const [room] = saloons.saloons();
  await editing.saveSaloon(null, 'Balkon');
  const balcony = saloons.saloons().find(({ name }) => name === 'Balkon') as Saloon;
  await editing.saveDesk(null, room._id, 'A 1');
  const desk = deskNamed('A 1');
  await bed.ask('/table/remove', { saloon_id: room._id, desk_id: desk._id });
  await bed.ask('/saloon/remove', { saloon_id: balcony._id });
  // Clears the recorded requests, so the POSTs that set the scene don't count below.
  await bed.control('requests', undefined, 'DELETE');
  // True although nothing was saved: the desk is gone, so the window has nothing left to do.
  expect(await editing.saveDesk(desk, room._id, 'A 2')).toBe(true);
  expect(await editing.saveSaloon(balcony, 'Balkon 2')).toBe(true);
  await editing.removeSaloon(balcony);
  const sent = await bed.control<{ method: string }[]>('requests');
  expect(sent.filter(({ method }) => method === 'POST')).toEqual([]);
  expect(told().slice(-3)).toEqual(['DESK_GONE', 'SALOON_GONE', 'SALOON_GONE']);
});

it('deletes no desk, and no room with it, at which a waiter takes the first order', async () => {
  await editing.saveSaloon(null, 'Balkon');
  const balcony = saloons.selectedSaloon()!;
  await editing.saveDesk(null, balcony._id, 'B 1');
  // Held by another person but without an order yet, so its status alone can't tell whether
  // somebody is still working there.
  const held = { ...deskNamed('B 1'), status: DeskStatus.held, locked_by: 'Can' };
  await bed.ask('/table/save', { saloon_id: balcony._id, table: held });
  // Plays the other till, which reports that it holds the desk as soon as anything is emitted.
  const answering = vi.spyOn(TestBed.inject(PrimarySocketService), 'emit').mockImplementation(() => {
    TestBed.inject(DeskNews).holderSaid(held._id, { till: 'other', since: 0 });
  });
  await editing.removeDesk(held);
  await editing.removeSaloon(balcony);
  expect(bed.toasts.slice(-2)).toEqual(['TABLES.DESKS_IN_USE', 'TABLES.DESKS_IN_USE']);
  expect(names()).toContain('Balkon');
  // Without a connection the other tills can't be asked. The desk must stay then too, with a
  // message of its own.
  const isConnected = vi.spyOn(TestBed.inject(PrimarySocketService), 'connected').mockReturnValue(false);
  await editing.removeDesk(held);
  expect(bed.toasts.at(-1)).toBe('TABLES.DESKS_UNHEARD');
  isConnected.mockRestore();
  // That till went away without giving it back.
  answering.mockReturnValue();
  // Now connected, but no till answers. The hold counts as abandoned, and both the desk and its
  // room can be deleted.
  await editing.removeDesk(held);
  await editing.removeSaloon(balcony);
  expect(names()).not.toContain('Balkon');
});

it('says that another room has a desk of the same name', async () => {
  const { name } = desks()[0];
  // A new room is selected at once, so the desk below is made there and not beside its namesake.
  await editing.saveSaloon(null, 'Balkon');
  await editing.saveDesk(null, saloons.selectedSaloonId(), name);
  // Waited for, since this message may come after the save has already answered. It is a notice
  // and no refusal: the desk exists all the same.
  await vi.waitFor(() => expect(bed.toasts).toContain('TABLES.NAME_ELSEWHERE'));
  expect(deskNamed(name)).toBeDefined();
});
