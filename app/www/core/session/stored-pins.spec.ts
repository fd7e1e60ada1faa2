/*
 * Checks what staff records keep in place of a PIN: a salted digest, the PIN's length and a mark
 * where it begins a longer one.
 */
import { expect, it } from 'vitest';
import { Personnel } from './session-records';
import { pinMatches, protectPin, protectStaffPins } from './stored-pins';

const flags = (staff: Personnel[]) => staff.map((member) => member.pin_begins_longer);

it('keeps no PIN, and still knows it', () => {
  const staff = [{ email: 'ayşe', pass: 1234, iskonto: true }, { email: 'can' }];
  const [ayse, can] = protectStaffPins(staff);

  expect(ayse).toMatchObject({ email: 'ayşe', iskonto: true, pin_length: 4 });
  expect(ayse).not.toHaveProperty('pass');
  expect(can).toEqual({ email: 'can' });
  // The caller's records stay as they were; only the copies lose the PIN.
  expect(staff[0].pass).toBe(1234);
  expect(['1234', '01234', '1235', ''].map((pin) => pinMatches(ayse, pin))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(pinMatches(can, '')).toBe(false);
  // Each call draws a new salt, so the same PIN gets another digest.
  expect(protectStaffPins(staff)[0].pin_digest).not.toBe(ayse.pin_digest);
});

it('marks a PIN with which a longer one begins, also when records are stored again', () => {
  const stored = protectStaffPins([
    { email: 'a', pass: '12' },
    { email: 'b', pass: '1234' },
    { email: 'c', pass: '34' },
  ]);
  expect(flags(stored)).toEqual([true, false, false]);
  // Stored records have no `pass` to compare, so the earlier marks must carry over.
  expect(protectStaffPins(stored)).toEqual(stored);
  expect(protectPin(stored[0])).toEqual(stored[0]);

  const [a, b, c] = stored;
  expect(flags(protectStaffPins([a, c]))).toEqual([false, false]);
  // The new '345' begins with '34', which the stored digest confirms. Whether the stored
  // four-digit PIN begins with '345' no digest tells, so the new member is marked to be on the
  // careful side.
  expect(flags(protectStaffPins([a, b, c, { email: 'd', pass: '345' }]))).toEqual([true, false, true, true]);
});

// Holds the rounds and the encoding in place: with either changed, PINs already on devices would
// match no longer.
it('knows the PINs that earlier versions have stored', () => {
  const pin_digest = 'Dfgnh4z/REC34+Yqleh1kzXA3ZmW+zxItXfJ9NvXltE=';
  const member = { email: 'ayşe', pin_salt: 'c2FsdA==', pin_length: 4, pin_digest };
  expect([pinMatches(member, '1234'), pinMatches(member, '4321')]).toEqual([true, false]);
});
