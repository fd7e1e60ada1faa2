/*
 * Checks date formatting by locale and kind, the kinds of input it accepts, and the empty text
 * given for what cannot be read.
 */
import { expect, it } from 'vitest';
import { DateKind, formatAppDate } from './app-date';

/**
 * Month 2 is March. Built from local parts, so the expected hours hold in whatever time zone the
 * tests run.
 */
const afternoon = new Date(2025, 2, 7, 14, 5);

// German has no patterns of its own: it takes the Turkish shape but keeps German month names.
it.each([
  ['tr-TR', 'datetime', '07.03.2025 14:05'],
  ['tr-TR', 'longDateTime', '7 Mart 2025, 14:05'],
  ['en-US', 'datetime', '03/07/2025, 2:05 PM'],
  ['en-US', 'longDateTime', 'March 7, 2025, 2:05 PM'],
  ['fr-FR', 'date', '07/03/2025'],
  ['fr-FR', 'longDateTime', '7 mars 2025, 14:05'],
  ['de-DE', 'longDateTime', '7 März 2025, 14:05'],
] as const)('writes dates as %s does: %s', (locale, kind, expected) =>
  expect(formatAppDate(afternoon, kind, locale)).toBe(expected),
);

// 0 is a real date, not an empty value; its expected text is computed because the local hour
// depends on the time zone.
it.each([
  ['milliseconds', afternoon.getTime(), '07.03.2025 14:05'],
  ['an ISO text in another time zone', afternoon.toISOString(), '07.03.2025 14:05'],
  ['a day without a time is that day here', '2025-03-07', '07.03.2025 00:00'],
  ['midnight of 1970', 0, formatAppDate(new Date(0))],
  ['no date at all', 'yesterday', ''],
  ['nothing', null, ''],
  ['an empty text', '', ''],
])('reads %s', (_, value, expected) => expect(formatAppDate(value)).toBe(expected));

it('knows noon and midnight on a 12-hour clock', () => {
  expect(formatAppDate(new Date(2025, 0, 1, 0, 30), 'time', 'en-US')).toBe('12:30 AM');
  expect(formatAppDate(new Date(2025, 0, 1, 12, 30), 'time', 'en-US')).toBe('12:30 PM');
});

it('gives nothing for a shape that it does not know', () =>
  expect(formatAppDate(afternoon, 'week' as DateKind)).toBe(''));
