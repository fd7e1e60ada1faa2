/*
 * Checks that a typed PIN finds its staff member and unlocks the till, or is refused, with the
 * session bed's `told` showing what the user and the stores get to hear.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { StaffLoginService } from './staff-login.service';
import { owner, rest, sessionBed } from './testing/session-bed';

it('unlocks the till for the member whose PIN it is, and remembers the PIN in memory only', async () => {
  const { auth, store, told } = sessionBed(owner);
  const member = await TestBed.inject(StaffLoginService).personnelLogin('1234', { silent: true });
  expect([member.email, auth.currentPersonnel()?.pass]).toEqual(['Ayşe', '1234']);
  // The order counts: what the previous person had open is forgotten before the tables screen
  // opens.
  expect(told).toEqual(['forget', 'unlocked', 'go /orders/table']);
  expect(store.getPersonnel()?.email).toBe('Ayşe');
  expect(JSON.stringify({ ...localStorage })).not.toContain('1234');
});

it('refuses a PIN that nobody has', async () => {
  const { store, told } = sessionBed(owner);
  const staff = TestBed.inject(StaffLoginService);
  // PINs are compared as text of equal length, so a leading zero makes another PIN.
  await expect(staff.personnelLogin('01234')).rejects.toThrow('Invalid PIN');
  store.setRest({ ...rest, personels: undefined });
  await expect(staff.personnelLogin('1234', { silent: true })).rejects.toThrow('Invalid PIN');
  // Two refusals but one toast, as the second call was silent.
  expect(told).toEqual(['AUTH.INVALID_PIN']);
});

it('gives a shared PIN to the first in the list', () => {
  const { store } = sessionBed(owner);
  store.setRest({
    ...rest,
    personels: [{ email: 'no pin' }, { email: 'first', pass: '7' }, { email: 'second', pass: '7' }],
  });
  expect(TestBed.inject(StaffLoginService).findPersonnelByPin('7')?.email).toBe('first');
});
