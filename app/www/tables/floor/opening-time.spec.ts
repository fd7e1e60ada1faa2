/*
 * Checks how long a check has been open and how its waiter is shortened, on desks built by the
 * real reader from raw server fields.
 */
import { expect, it } from 'vitest';
import { Desk, readDesk } from '../../checks/desk';
import { minutesOpen, waiterInitials } from './opening-time';

const desk = (fields: object) => readDesk({ _id: 'd', status: 2, ...fields }) as Desk;
const now = Date.parse('2026-03-04T20:00:00Z');

// Minutes are rounded down, so 90 seconds count as 1. An unreadable time on the desk gives way to
// that of the check, and a time still to come counts as 0.
it.each([
  ['in millionths of a second', { utc_opened_at: '2026-03-04T18:59:30.123456Z' }, 60],
  ['in UTC without saying so', { utc_opened_at: '2026-03-04 19:00:00' }, 60],
  ['as the database writes it', { opened_at: { $date: '2026-03-04T19:00:00Z' } }, 60],
  ['on the check alone', { utc_opened_at: '?', adisyon: { items: [], utc_date: now - 90_000 } }, 1],
  ['by a clock that is ahead', { opened_at: '2026-03-04T21:00:00Z' }, 0],
  ['nowhere', {}, null],
])('counts the minutes since an opening time that stands %s', (_, fields, minutes) =>
  expect(minutesOpen(desk(fields), now)).toBe(minutes),
);

// The user goes before the luser, two words at most are used, and capitals are Turkish: i becomes
// İ.
it.each([
  [{ user: { name: 'ilker şen güneş' } }, 'İŞ'],
  [{ user: { email: 'elif.aksoy@k.test' }, luser: { name: 'Murat' } }, 'EA'],
  [{ user: 'Deniz' }, 'D'],
  [{}, ''],
])('shortens the waiter of %o', (fields, initials) => expect(waiterInitials(desk(fields))).toBe(initials));
