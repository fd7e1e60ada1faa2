/*
 * Checks the translation between the platform's list of opening times and the app's week in
 * minutes, in both directions, and the limits on moving an end. Weeks are written as short texts,
 * which `told` turns into the platform's form and `shown` makes out of the result.
 */
import { expect, it } from 'vitest';
import { WEEK_DAYS, clock, moved, readWeek, writeWeek } from './working-week';

/** "MONDAY 11:00–23:59" and the like. */
const told = (...days: string[]) => ({
  workingHours: days.map((day) => {
    const [dayOfWeek, hours = ''] = day.split(' ');
    // Splits at the long dash; a plain hyphen would leave `closingTime` undefined.
    const [openingTime, closingTime] = hours.split('–');
    return { dayOfWeek, openingTime, closingTime };
  }),
});
/**
 * Closed days are dropped, and "next day" appears only above 1440, so closing exactly at midnight
 * reads 00:00 without it.
 */
const shown = (rest: object) =>
  (readWeek(rest as never) ?? []).flatMap(({ isOpen, from, to }, place) =>
    isOpen ? [`${WEEK_DAYS[place]} ${clock(from)}–${clock(to)}${to > 1440 ? ' next day' : ''}`] : [],
  );

// In the first case Monday's 23:59 counts as 1440, and Tuesday's piece from midnight adds 150,
// which makes 1590, or 02:30 on the next day.
it.each([
  [
    'a night belongs to the day on which it began',
    ['MONDAY 11:00–23:59', 'TUESDAY 00:00–02:30', 'TUESDAY 11:00:00–23:59:00'],
    ['MONDAY 11:00–02:30 next day', 'TUESDAY 11:00–00:00'],
  ],
  [
    'also from Sunday to Monday',
    ['MONDAY 10:00–22:00', 'MONDAY 00:00–02:00', 'SUNDAY 11:00–23:59'],
    ['MONDAY 10:00–22:00', 'SUNDAY 11:00–02:00 next day'],
  ],
  ['a night in one piece', ['FRIDAY 11:00–02:30'], ['FRIDAY 11:00–02:30 next day']],
  ['a day that begins at midnight is a day', ['FRIDAY 00:00–14:00'], ['FRIDAY 00:00–14:00']],
  ['a pause is not kept', ['FRIDAY 18:00–22:00', 'FRIDAY 11:00–14:00'], ['FRIDAY 11:00–22:00']],
  ['what can’t be read is left out', ['FRIDAY nine–22:00', 'SUNDAY 9:00–22:00'], ['SUNDAY 09:00–22:00']],
])('reads the week: %s', (_, days, expected) => expect(shown(told(...days))).toEqual(expected));

it('writes what is open, midnight as its last minute, and a night in one piece', () => {
  const closed = { isOpen: false, from: 600, to: 1380 };
  // 1590 is written as 02:30 and 1440 as 23:59.
  const week = [{ isOpen: true, from: 660, to: 1590 }, { isOpen: true, from: 600, to: 1440 }, closed];
  expect(writeWeek(week)).toEqual([
    { dayOfWeek: 'MONDAY', openingTime: '11:00:00', closingTime: '02:30:00' },
    { dayOfWeek: 'TUESDAY', openingTime: '10:00:00', closingTime: '23:59:00' },
  ]);
});

it('keeps a day between half an hour and twenty', () => {
  const day = { isOpen: true, from: 600, to: 660 };
  // Each call asks for more than is allowed: the opening stops at 0 and at 660 less 30, the
  // closing at 600 plus 30 and at 600 plus 1200.
  expect([moved(day, 'from', -30).from, moved(day, 'from', 660).from]).toEqual([0, 630]);
  expect([moved(day, 'to', 600).to, moved(day, 'to', 3000).to]).toEqual([630, 1800]);
});
