/*
 * Runs areOthers through a table of cases: the check known when products were tapped, the check
 * there now, and whether these are other guests. The tap is fixed at two hours, so only the two
 * checks vary.
 */
import { expect, it } from 'vitest';
import { CheckIdentity } from '../checks/check-identity';
import { areOthers } from './other-guests';

const hour = 3_600_000;
const check = (number: number, openedAt: number): CheckIdentity => ({ number, openedAt });

it.each<[string, CheckIdentity | null, CheckIdentity | null, boolean]>([
  ['the same guests', check(12, hour), check(12, hour), false],
  ['the same, and the time of their check was not known yet', check(12, 0), check(12, 2 * hour), false],
  ['tomorrow, when the numbers begin anew', check(12, hour), check(12, 25 * hour), true],
  ['the next guests', check(12, hour), check(15, 3 * hour), true],
  [
    'the same guests, on a till whose clock is two hours late',
    check(12, 4 * hour),
    check(12, 4 * hour),
    false,
  ],
  ['nobody: the table is free', check(12, hour), null, false],
  ['guests who ordered by phone while the waiter chose', null, check(12, 2 * hour + 60_000), false],
  ['guests who came long after a table was opened that was empty', null, check(12, 3 * hour), true],
])('knows who sits at the table by now: %s', (_, tapped, now, expected) => {
  // Without a tapped check the limit is 300,000 ms after the tap: a check opened 60,000 ms later
  // passes, one opened an hour later does not.
  expect(areOthers({ check: tapped, at: 2 * hour }, now)).toBe(expected);
});
