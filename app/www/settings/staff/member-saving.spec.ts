/*
 * Runs MemberSaving against a test server that can refuse writes or lose answers, and compares
 * what the server holds with what the till believes. The staff start as Deniz, Murat and Elif, in
 * that order, with Deniz at the till. Many tests read a member from the till first and then change
 * the same one on the server, as another till would, so that the save starts from an old copy. A
 * change of name takes two writes, one for the new name and one that removes the old, and several
 * tests break off between them.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { AuthService } from '../../core/session/auth.service';
import { Personnel, Rest } from '../../core/session/session-records';
import { StaffLoginService } from '../../core/session/staff-login.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { MemberSaving } from './member-saving';
import { MemberWindowComponent } from './member-window.component';
import { memberInitials } from './staff-rules';

let bed: ServerBed;
let saving: MemberSaving;

/**
 * Asks the server itself, past whatever the till has stored.
 */
const onServer = async () => (await bed.ask<{ rest: Rest }>('/auth/me')).rest.personels!;
const names = async () => (await onServer()).map(({ email }) => email);
/**
 * The till's own copy, which may be older than the server's. The name must be on the list, for the
 * `!` hides a miss from the compiler.
 */
const listed = (name: string) =>
  TestBed.inject(AuthService)
    .currentUser()!
    .rest!.personels!.find(({ email }) => email === name)!;
/**
 * Looks the PIN up at the till, so it also shows that the till has taken over the new staff list.
 */
const whoHas = (pin: string) => TestBed.inject(StaffLoginService).findPersonnelByPin(pin)?.email;

beforeEach(async () => {
  bed = await serverBed();
  // `inject` works only in such a context. Each test gets a new instance, so nothing that a failed
  // save left behind reaches the next; within a test the same instance serves the second try.
  saving = TestBed.runInInjectionContext(() => new MemberSaving());
});

it('sends what was changed alone, over what another till has changed, and never a digest of a PIN', async () => {
  // Read before the other till writes, so this copy knows neither the new PIN nor `mars`. Both
  // must still be on the server after `bekle` has been saved.
  const elif = listed('Elif');
  await bed.ask('/rest/save_personnel', {
    personnel: { ...(await onServer())[2], mars: true, pass: '9999' },
  });
  expect(await saving.save(elif, { bekle: true })).toBe(true);
  const saved = (await onServer())[2];
  expect(saved).toMatchObject({ email: 'Elif', pass: '9999', mars: true, bekle: true, siparis_girme: true });
  expect(Object.keys(saved).filter((field) => field.startsWith('pin_'))).toEqual([]);
  expect(whoHas('9999')).toBe('Elif');
});

it('leaves the rights alone that nobody touched in the window', async () => {
  const elif = listed('Elif');
  const window = TestBed.createComponent(MemberWindowComponent, {
    bindings: [inputBinding('member', () => elif)],
  });
  await window.whenStable();
  // Both rights are turned round, one by another till and one in the window. If the window sent
  // all its rights, `mars` would fall back to its old value.
  const [mars, bekle] = [!elif['mars'], !elif['bekle']];
  await bed.ask('/rest/save_personnel', { personnel: { ...(await onServer())[2], mars } });
  // Brackets reach members that the class does not make public.
  window.componentInstance['set']('bekle', bekle);
  await window.componentInstance['save'](new Event('submit'));
  expect((await onServer())[2]).toMatchObject({ mars, bekle, pass: '3456' });
});

// Each row has the fault, the member who is opened or null for a new one, the changes, and the
// message. ' murat ' clashes with Murat, so blanks at the ends and capitals make no other name.
it.each<[string, string | null, Partial<Personnel>, string]>([
  ['no name', null, { email: ' ', pass: '7' }, 'SETTINGS.PERSONNEL.MODAL.EMAIL_REQUIRED'],
  ['no PIN', null, { email: 'Ali' }, 'SETTINGS.PERSONNEL.MODAL.PIN_REQUIRED'],
  [
    'the PIN of somebody else',
    null,
    { email: 'Ali', pass: '2345' },
    'SETTINGS.PERSONNEL.MODAL.PIN_DUPLICATE',
  ],
  ['the same to a member', 'Elif', { pass: '2345' }, 'SETTINGS.PERSONNEL.MODAL.PIN_DUPLICATE'],
  ['the name of somebody else', 'Elif', { email: ' murat ' }, 'SETTINGS.ORDER_RECEIPT_PAGE.DUPLICATE_NAME'],
])('refuses %s', async (_, opened, changes, told) => {
  expect(await saving.save(opened ? listed(opened) : null, changes)).toBe(false);
  expect([bed.toasts, await names()]).toEqual([[told], ['Deniz', 'Murat', 'Elif']]);
});

it('gives the till a new member, also when the answer got lost', async () => {
  // The write is done but its answer never comes. The save must find that out for itself, answer
  // true and show no error.
  await bed.control('faults', { kind: 'lose-answer', method: 'POST', path: '/rest/save_personnel' });
  expect(await saving.save(null, { email: ' Ali ', pass: '4567', mars: true })).toBe(true);
  expect([await names(), whoHas('4567'), bed.toasts]).toEqual([['Deniz', 'Murat', 'Elif', 'Ali'], 'Ali', []]);
});

it.each<[string, string | null, Partial<Personnel>, string]>([
  ['a new member', null, { email: 'Ali', pass: '4567' }, 'Deniz, Murat, Elif, Veli, Ali'],
  ['one with a new name', 'Elif', { email: 'Elif Y.', pass: '4567' }, 'Deniz, Murat, Veli, Elif Y.'],
])('asks for another PIN when somebody was given the same elsewhere meanwhile: %s', async (...test) => {
  const [, name, changes, staff] = test;
  const opened = name ? listed(name) : null;
  const settings = TestBed.inject(RestSettingsService);
  // Bound before the spy takes its place, so that the mock can pass the call on to the real
  // method.
  const send = settings.savePersonnel.bind(settings);
  // Veli gets the PIN after the save has begun and just before its own write, where a check made
  // earlier could not have seen him.
  vi.spyOn(settings, 'savePersonnel').mockImplementationOnce(async (...record) => {
    await bed.ask('/rest/save_personnel', { personnel: { email: 'Veli', pass: '4567' } });
    return send(...record);
  });
  expect([await saving.save(opened, changes), saving.invalid()]).toEqual([false, 'pass']);
  // No other till steps in this time; the PIN is refused because Veli has it now. A free PIN then
  // goes through, and Veli keeps 4567.
  expect(await saving.save(opened, changes)).toBe(false);
  expect(await saving.save(opened, { ...changes, pass: '5678' })).toBe(true);
  expect([(await names()).join(', '), whoHas('4567'), whoHas('5678')]).toEqual([
    staff,
    'Veli',
    changes.email,
  ]);
});

it('gives a member another name, who goes on at the till under it', async () => {
  const { email } = TestBed.inject(AuthService).currentPersonnel()!;
  // The new name differs from the old in its capital alone, and that is no clash with oneself. The
  // member moves to the end of the list and must not be locked out by it.
  expect(await saving.save(listed(email), { email: 'deniz' })).toBe(true);
  expect(await names()).toEqual(['Murat', 'Elif', 'deniz']);
  expect(TestBed.inject(AuthService).currentPersonnel()?.email).toBe('deniz');
});

it('takes a right from whoever works here, also when another till has given the person a new name', async () => {
  const auth = TestBed.inject(AuthService);
  const [deniz] = await onServer();
  auth.unlockFor(deniz, String(deniz.pass));
  // The other till's change of name comes as a removal and a new record with the same PIN. The
  // refresh between them shows this till a list without Deniz, and the next one must find the
  // person again, without the right to discounts.
  await bed.ask('/rest/remove_personnel', { personnel_name: deniz.email });
  await auth.refreshCurrentUser();
  await bed.ask('/rest/save_personnel', { personnel: { ...deniz, email: 'Deniz A.', iskonto: false } });
  await auth.refreshCurrentUser();
  expect(auth.currentPersonnel()).toMatchObject({ email: 'Deniz A.', iskonto: false });
});

it('keeps a member under the old name until the new one stands there', async () => {
  const elif = listed('Elif');
  // The new name is written before the old is removed, so a refused removal leaves both. The
  // second save must finish the change without adding a third record.
  await bed.control('faults', { kind: 'refuse', method: 'POST', path: '/rest/remove_personnel' });
  expect(await saving.save(elif, { email: 'Elif Y.' })).toBe(false);
  expect(await names()).toEqual(['Deniz', 'Murat', 'Elif', 'Elif Y.']);
  expect(await saving.save(elif, { email: 'Elif Y.' })).toBe(true);
  expect(await names()).toEqual(['Deniz', 'Murat', 'Elif Y.']);
});

// Whoever is to remain needs `ayarlara_gir` and `calisan_ekle` together. Deniz is the one who has
// both, until Elif gets the second of them near the end.
it('lets nobody be the last who could give rights to others', async () => {
  const deniz = listed('Deniz');
  expect(await saving.save(deniz, { ayarlara_gir: false })).toBe(false);
  expect(await saving.save(deniz, { calisan_ekle: false })).toBe(false);
  // With Murat at the till, the refusal to delete Deniz cannot come from the rule that nobody
  // deletes themselves.
  TestBed.inject(AuthService).unlockFor(listed('Murat'), '2345');
  expect(await saving.delete(deniz)).toBe(false);
  // The rights of two people open the staff page to neither.
  expect(await saving.save(listed('Elif'), { ayarlara_gir: true })).toBe(true);
  expect(await saving.save(listed('Murat'), { calisan_ekle: true })).toBe(true);
  expect(await saving.save(deniz, { calisan_ekle: false })).toBe(false);
  expect(await saving.delete(deniz)).toBe(false);
  // Five refusals gave the same message, which the Set folds into one.
  expect([...new Set(bed.toasts)]).toEqual(['SETTINGS.PERSONNEL.LAST_WITH_RIGHTS']);
  expect(await saving.save(listed('Elif'), { calisan_ekle: true })).toBe(true);
  expect(await saving.delete(deniz)).toBe(true);
});

it('takes somebody who stands under an old and a new name for one who may give rights', async () => {
  const deniz = listed('Deniz');
  await bed.control('faults', { kind: 'refuse', method: 'POST', path: '/rest/remove_personnel' });
  expect(await saving.save(deniz, { email: 'Deniz A.' })).toBe(false);
  // Deniz now stands on the list twice, each time with both rights. The old record must not pass
  // for a second person who could still give rights.
  expect(await saving.save(deniz, { email: 'Deniz A.', calisan_ekle: false })).toBe(false);
  expect(bed.toasts).toEqual(['SETTINGS.PERSONNEL.SAVE_FAILED', 'SETTINGS.PERSONNEL.LAST_WITH_RIGHTS']);
});

/**
 * The answer does arrive, with status 200, and the refusal is in its body. That is unlike a lost
 * answer, which leaves open whether the write was done.
 */
const refused = { method: 'POST', path: '/rest/save_personnel', body: { status: false }, status: 200 };

it('brings a member back whose new name was not taken', async () => {
  // Two writes are refused and the next gets through: it puts the old record back, equal to what
  // stood there before. With three refusals, as in the next test, that write fails too.
  await bed.control('faults', { ...refused, times: 2 });
  const before = (await onServer())[2];
  expect(await saving.save(listed('Elif'), { email: 'Elif Y.' })).toBe(false);
  expect([(await onServer())[2], bed.toasts]).toEqual([before, ['SETTINGS.PERSONNEL.SAVE_FAILED']]);
});

it('goes on with a new name where it stopped when neither name was taken', async () => {
  await bed.control('faults', { ...refused, times: 3 });
  const elif = listed('Elif');
  expect(await saving.save(elif, { email: 'Elif Y.' })).toBe(false);
  expect(await names()).toEqual(['Deniz', 'Murat']);
  // The member is on the server under neither name, yet this must not be taken for a removal by
  // another till. The same instance goes on, and the PIN 3456 comes along.
  expect(await saving.save(elif, { email: 'Elif Y.' })).toBe(true);
  expect((await onServer())[2]).toMatchObject({ email: 'Elif Y.', pass: '3456' });
});

it.each<[string, string, string | null, Partial<Personnel>, string]>([
  ['under the new name', 'save', 'Elif', { email: 'Elif Y.' }, 'Deniz, Murat, Elif Y.'],
  ['not under the old one', 'remove', 'Elif', { email: 'Elif Y.' }, 'Deniz, Murat, Elif Y.'],
  ['as a new one', 'save', null, { email: 'Ali', pass: '4567' }, 'Deniz, Murat, Elif, Ali'],
])('keeps a member once who stands there %s, though the list did not come either', async (...test) => {
  const [, write, name, changes, staff] = test;
  await bed.control('faults', { kind: 'lose-answer', method: 'POST', path: `/rest/${write}_personnel` });
  // The staff list fails as well, so the first save cannot learn whether its write was done and
  // answers false.
  await bed.control('faults', { path: '/auth/me', after: 1, status: 404 });
  const opened = name ? listed(name) : null;
  // The entries of the array are awaited in turn, so the second save starts after the first has
  // ended. It must find the member there and add no second copy.
  expect([await saving.save(opened, changes), await saving.save(opened, changes)]).toEqual([false, true]);
  expect((await names()).join(', ')).toBe(staff);
});

it('changes nobody when another till has removed the member, and removes nobody who is at the till', async () => {
  const elif = listed('Elif');
  expect(await saving.delete(listed('Deniz'))).toBe(false);
  await bed.ask('/rest/remove_personnel', { personnel_name: 'Elif' });
  // True means that the window has nothing left to do, not that something was written: the member
  // is gone, and a message says so. Deleting the same member again succeeds without one.
  expect(await saving.save(elif, { mars: true })).toBe(true);
  expect(await saving.delete(elif)).toBe(true);
  expect(await saving.delete(listed('Murat'))).toBe(true);
  expect(await names()).toEqual(['Deniz']);
  expect(bed.toasts).toEqual(['SETTINGS.PERSONNEL.CANNOT_DELETE_SELF', 'SETTINGS.PERSONNEL.GONE']);
});

it.each([
  ['ışık.yılmaz@k.test', 'IY'],
  ['ismail', 'İ'],
  ['', '?'],
])('the initials of "%s" are %s', (name, initials) => expect(memberInitials(name, 'tr')).toBe(initials));
