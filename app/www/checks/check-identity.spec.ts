/*
 * Compares one check with others read through the same desk reader, to pin when number and opening
 * time make them the same.
 */
import { expect, it } from 'vitest';
import { checkIdentity, sameCheck } from './check-identity';
import { readDesk } from './desk';

const check = (adisyon: object | null, desk = {}) =>
  checkIdentity(readDesk({ _id: 'd', status: 2, adisyon, ...desk }));
const today = check({ number: 7, utc_date: '2026-03-04T19:00:00.123456' });

// After the move the check's own date still comes before the desk's 21:00, and lies 0.123 seconds
// from today's, within the minute allowed.
it.each([
  [
    'after a move',
    check({ number: 7, date: '2026-03-04T19:00:00Z' }, { opened_at: '2026-03-04T21:00:00Z' }),
    true,
  ],
  ['in an answer without times', check({ number: '7' }), true],
  ['of yesterday', check({ number: 7, utc_date: '2026-03-03T19:00:00' }), false],
  ['of the next guests', check({ number: 8, utc_date: '2026-03-04T19:00:00' }), false],
  ['of nobody', check(null), false],
])('knows the check %s', (_, other, isSame) => expect(sameCheck(today, other)).toBe(isSame));
