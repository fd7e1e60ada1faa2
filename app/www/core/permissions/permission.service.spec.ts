/*
 * Checks how a staff record answers for a right, first on bare records, then through the service
 * as the person at the till changes. Signals made once must give new answers without being asked
 * for again.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { AuthService } from '../session/auth.service';
import { sessionBed } from '../session/testing/session-bed';
import { PermissionService, holdsPermission } from './permission.service';

it.each([
  ['the own field', { iskonto: true }, true],
  ['an older record, which says it with a number', { iskonto: 1 }, true],
  ['or with its text', { iskonto: '1' }, true],
  ['nothing', {}, false],
  ['the own field over the map', { iskonto: false, permissions: { iskonto: true } }, false],
  ['also where it says it with a number', { iskonto: 0, permissions: { iskonto: true } }, false],
  ['the map when the field says neither', { iskonto: 'true', permissions: { iskonto: 1 } }, true],
  ['a field that says neither', { iskonto: 'true' }, false],
])('%s', (_, member, allowed) => expect(holdsPermission(member, 'iskonto')).toBe(allowed));

it('follows who is at the till', () => {
  sessionBed();
  const auth = TestBed.inject(AuthService);
  const permissions = TestBed.inject(PermissionService);
  const mayDiscount = permissions.can$('iskonto');
  // The lenient answer first, the strict one second: with nobody signed in they differ, true and
  // false.
  const answers = () => [mayDiscount(), permissions.holds('iskonto')];
  expect(answers()).toEqual([true, false]);
  auth.unlockFor({ email: 'Can' }, '1');
  expect(answers()).toEqual([false, false]);
  auth.refreshCurrentPersonnelIfMatch({ email: 'Can', iskonto: 1 });
  expect(answers()).toEqual([true, true]);
  // This record has the right only in its map, which the strict question never reads. Its false
  // also needs the earlier `iskonto: 1` to be gone from the member.
  auth.refreshCurrentPersonnelIfMatch({ email: 'Can', permissions: { iskonto: true } });
  expect(answers()).toEqual([true, false]);
  auth.clearCurrentPersonnel();
  expect(answers()).toEqual([true, false]);
});
