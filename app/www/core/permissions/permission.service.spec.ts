import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { AuthService } from '../session/auth.service';
import { sessionBed } from '../session/testing/session-bed';
import { PermissionService, holdsPermission } from './permission.service';

it.each([
  ['nobody signed in', null, true],
  ['the own field', { iskonto: true }, true],
  ['nothing', {}, false],
  ['the own field over the map', { iskonto: false, permissions: { iskonto: true } }, false],
  ['the map when the field is no boolean', { iskonto: 'true', permissions: { iskonto: true } }, true],
  ['a field that is no boolean', { iskonto: 'true' }, false],
])('%s', (_, member, allowed) =>
  expect(holdsPermission(member && { email: 'a', ...member }, 'iskonto')).toBe(allowed),
);

it('follows who is at the till', () => {
  sessionBed();
  const auth = TestBed.inject(AuthService);
  const mayDiscount = TestBed.inject(PermissionService).can$('iskonto');
  expect(mayDiscount()).toBe(true);
  auth.unlockFor({ email: 'Can' }, '1');
  expect(mayDiscount()).toBe(false);
  auth.clearCurrentPersonnel();
  expect(mayDiscount()).toBe(true);
});
