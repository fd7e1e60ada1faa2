/*
 * Checks the readers of business fields as plain functions, then `BusinessEditing` and `BankQr`
 * against a test server. Each test gets a new bed and a new `BusinessEditing`, made in an
 * injection context because its fields call `inject`. `bed.ask` sends a request past the object
 * under test, as another owner would, and `bed.control` plants faults or reads the log of
 * requests.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { Rest } from '../../core/session/session-records';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { BankQr } from './bank-qr';
import { BusinessEditing } from './business-editing';
import {
  deskLimitFrom,
  locationFrom,
  moved,
  readContacts,
  readDeskLimit,
  readLocation,
} from './business-fields';

const business = (fields: object) => ({ _id: 'r1', ...fields }) as Rest;

// The text splits into three parts, of which the blank middle one is dropped; a missing field
// gives an empty list, not null.
it('reads the entries of a list, whatever stands between them', () => {
  const rest = business({ manager_email: ' a@k.test,, b@k.test ' });
  expect([readContacts(rest, 'manager_email'), readContacts(rest, 'telephone')]).toEqual([
    ['a@k.test', 'b@k.test'],
    [],
  ]);
});

// An entry named as `before` that is not in the list counts like none at all: the moved one goes
// to the end.
it.each([
  ['c', 'a', 'c,a,b'],
  ['a', undefined, 'b,c,a'],
  ['a', 'gone', 'b,c,a'],
])('puts %s before %s', (entry, before, list) =>
  expect(moved(['a', 'b', 'c'], entry, before).join()).toBe(list),
);

// The limits themselves, -90 and 180, are still places. An empty longitude is refused rather than
// read as 0.
it.each([
  ['41,5', '29', [41.5, 29]],
  ['-90', '180', [-90, 180]],
  ['91', '29', null],
  ['41', '-181', null],
  ['41', '', null],
  ['Kadıköy', '29', null],
])('a place at "%s", "%s"', (lat, lng, place) => expect(locationFrom(lat, lng)).toEqual(place));

// One part other than zero is enough, so a place on the equator or the prime meridian counts.
// Numbers and texts both come back as text.
it('knows no place of a business that never said where it is', () => {
  expect([[0, 0], [41.04], ['41.04', 0]].map((location) => readLocation(business({ location })))).toEqual([
    null,
    null,
    ['41.04', '0'],
  ]);
});

// The fallbacks differ: unreadable typing becomes 1, while a missing or zero stored limit becomes
// 25.
it('takes any number of tables for at least one', () => {
  expect(['0', '', '3.6', 'x', '-4'].map(deskLimitFrom)).toEqual([1, 1, 4, 1, 1]);
  const stored = [undefined, 0, '7', 12.4].map((desk_count_of_room) => readDeskLimit({ desk_count_of_room }));
  expect(stored).toEqual([25, 25, 7, 12]);
});

let bed: ServerBed;
let editing: BusinessEditing;
const onServer = async () => (await bed.ask<{ rest: Rest }>('/auth/me')).rest;

beforeEach(async () => {
  bed = await serverBed();
  editing = TestBed.runInInjectionContext(() => new BusinessEditing());
});

it('adds to the list that another owner has changed meanwhile', async () => {
  await bed.ask('/rest/save_manager', { managers: 'a@k.test,b@k.test' });
  const add = (entry: string) => (list: readonly string[]) => [...new Set([...list, entry])];
  expect(await editing.changeContacts('manager_email', add('c@k.test'))).toBe(true);
  // Empties the log, so that the check below sees only the requests of the second change, which
  // adds an entry already there.
  await bed.control('requests', undefined, 'DELETE');
  expect(await editing.changeContacts('manager_email', add('a@k.test'))).toBe(true);
  expect(
    (await bed.control<{ method: string }[]>('requests')).filter(({ method }) => method === 'POST'),
  ).toEqual([]);
  expect(editing.contacts.manager_email()).toEqual(['a@k.test', 'b@k.test', 'c@k.test']);
});

// With the answer lost, the server has the new list although the request failed, so the change
// must count as saved and raise no toast.
it.each([
  ['refused', { status: 200, body: { status: false } }, false],
  ['taken, and the answer got lost', { kind: 'lose-answer' }, true],
])('shows the list as the server has it when a change was %s', async (_, fault, isTaken) => {
  const before = editing.contacts.telephone();
  await bed.control('faults', { method: 'POST', path: '/rest/save_phone', ...fault });
  expect(await editing.changeContacts('telephone', () => ['0212'])).toBe(isTaken);
  expect(editing.contacts.telephone()).toEqual(isTaken ? ['0212'] : before);
  expect(bed.toasts).toEqual(isTaken ? [] : ['SETTINGS.PHONE.SAVE_FAILED']);
});

// The address is written past `editing`; it survives because `saveInfo` sends `unvan` alone.
it('changes one field and leaves the others to whoever changed them', async () => {
  await bed.ask('/rest/save_info', { address: 'Moda Cad. 1' });
  expect(await editing.saveInfo({ unvan: 'Lale Ltd. Şti.' })).toBe(true);
  expect(await onServer()).toMatchObject({ address: 'Moda Cad. 1', unvan: 'Lale Ltd. Şti.' });
  expect(editing.rest()).toMatchObject({ unvan: 'Lale Ltd. Şti.' });
});

it('brings the picture back by which guests pay into the bank account', async () => {
  const havale_qr_url = 'https://cdn.test/qr.png';
  await bed.control('settings', { havale_qr_url });
  bed.set({ havale_qr_url });
  const bank = TestBed.runInInjectionContext(() => new BankQr());
  await bank.remove();
  expect(bank.url()).toBeFalsy();
  bank['undo'].data()!.undo!();
  // The undo is not awaited, so the address is polled until it is back.
  await expect.poll(() => bank.url()).toBe(havale_qr_url);
});
