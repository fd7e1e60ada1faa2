/*
 * Tests the owner's name and initials, and then the page's two actions against a test server that
 * can be told to refuse or to lose an answer. The page class is created without its template, and
 * its protected members are reached by their names in brackets. `openPage` sets the fault first,
 * so it is in force before an action sends anything.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AuthService } from '../../core/session/auth.service';
import { serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { AccountSettingsComponent } from './account-settings.component';
import { firstInitials, ownerOf } from './owner';

// First and last name win over `full_name`, and a third word adds no initial. Turkish rules turn
// the 'i' of 'ikbal' into 'İ'.
it.each([
  [
    'first and last name',
    { first_name: ' Işıl ', last_name: 'Kaya', full_name: 'Kaya I.' },
    'Işıl Kaya',
    'IK',
  ],
  ['an older account', { full_name: 'ikbal su kaya' }, 'ikbal su kaya', 'İS'],
  ['no name at all', {}, '', ''],
])('the owner of %s', (_, account, name, initials) => {
  expect(ownerOf({ email: 'a@b.c', ...account })).toMatchObject({ name, phone: '', marketing: false });
  expect(firstInitials(name, 'tr')).toBe(initials);
});

/**
 * Arrives with HTTP status 200, so the refusal shows in the body alone.
 */
const refusal = { status: 200, body: { status: false, message: 'NO' } };

async function openPage(fault?: object) {
  const bed = await serverBed();
  if (fault) await bed.control('faults', { method: 'POST', path: '/auth/*', ...fault });
  return { bed, page: TestBed.runInInjectionContext(() => new AccountSettingsComponent()) };
}

it.each([
  ['taken', undefined, true],
  ['refused', refusal, false],
  ['taken, though its answer got lost', { kind: 'lose-answer' }, true],
  ['lost on its way', { kind: 'refuse' }, false],
])('a consent that was %s', async (_, fault, isSaved) => {
  const { bed, page } = await openPage(fault);
  const saving = page['setMarketing'](true);
  // Checked before the answer is in: the page must not claim a consent that nobody has saved yet.
  expect(page['owner']().marketing).toBe(false);
  await saving;
  expect(page['owner']().marketing).toBe(isSaved);
  // A failure leaves one toast here and a success none, as the saved message goes through the undo
  // toast.
  expect(bed.toasts).toHaveLength(isSaved ? 0 : 1);
});

it.each([
  ['ends the session once the server has agreed', undefined, true, false],
  ['leaves it after a refusal', refusal, true, true],
  ['asks nobody else while the owner is not sure', undefined, false, true],
])('asking for the end of the account %s', async (_, fault, isSure, isSignedIn) => {
  const { bed, page } = await openPage(fault);
  const logout = vi.spyOn(TestBed.inject(AuthService), 'logout').mockResolvedValue();
  const asking = page['deleteAccount']();
  // `deleteAccount` runs up to its question before it hands back the promise, so there is already
  // something to answer here.
  TestBed.inject(ConfirmService).answer(isSure);
  await asking;
  // Success and refusal both leave one toast; the calls of `logout` tell them apart.
  expect(bed.toasts).toHaveLength(isSure ? 1 : 0);
  expect(logout).toHaveBeenCalledTimes(isSignedIn ? 0 : 1);
});
