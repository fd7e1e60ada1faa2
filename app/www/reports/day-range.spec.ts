/*
 * Pins down the calendar arithmetic of the report ranges and the rounding of durations, with fixed
 * dates in place of the real clock.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { Preset, durationOf, presetRange, rangeLabel } from './day-range';

// Months count from 0, so 2 is March. A week is today and the six days before: from 5 March that
// reaches 27 February, or the 28th when February has 29 days.
it.each<[string, Preset, Date, string]>([
  ['a week begins in February', 'week', new Date(2026, 2, 5, 23, 59), '27.02.2026 – 05.03.2026'],
  ['which is longer in a leap year', 'week', new Date(2028, 2, 5), '28.02.2028 – 05.03.2028'],
  ['yesterday was last year', 'yesterday', new Date(2026, 0, 1), '31.12.2025'],
  ['a month begins today', 'month', new Date(2026, 2, 1), '01.03.2026'],
])('%s', (_, preset, now, label) => expect(rangeLabel(presetRange(preset, now))).toBe(label));

it('takes today from the server: a till whose clock runs wrong showed the figures of another day', () => {
  // Only Date is faked. presetRange gets no second argument below, so its default, the server's
  // time, is what is tested.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 12) });
  onTestFinished(() => void vi.useRealTimers());
  localStorage.setItem('server_clock', '86400');
  expect(rangeLabel(presetRange('today'))).toBe('06.03.2026');
});

// Seconds are cut off, so 59 of them give 0 minutes; 75 minutes across midnight give 1 and 15.
it.each([
  ['2026-03-05T10:00:00', '2026-03-05T10:00:59', 'MINUTES', 0, 0],
  ['2026-03-05T10:00:00', '2026-03-05T12:00:00', '_HOURS', 2, 0],
  ['2026-03-05T23:30:00', '2026-03-06T00:45:00', 'HOURS_MINUTES', 1, 15],
])('from %s to %s', (start, end, text, h, m) =>
  expect(durationOf(start, end)).toEqual({ text: expect.stringMatching(`${text}$`), h, m }),
);

// An unreadable time gives NaN, which fails the same >= 0 test as the -60 minutes of the second
// case.
it('says nothing of a time that nobody knows', () => {
  expect(durationOf('2026-03-05T10:00', '')).toBeNull();
  expect(durationOf('2026-03-05T10:00', '2026-03-05T09:00')).toBeNull();
});
