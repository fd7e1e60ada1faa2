/** "3 hours ago" or "in 2 days", in seconds from now; a month counts 30 days. */
export function relativeTime(seconds: number, locale: string): string {
  let count = Math.round(seconds);
  let unit: Intl.RelativeTimeFormatUnit = 'second';
  for (const [larger, size] of steps) {
    if (Math.abs(count) < size) break;
    count = Math.round(count / size);
    unit = larger;
  }
  // This very moment is 0 seconds ago, not in 0 seconds.
  return new Intl.RelativeTimeFormat(locale).format(count || -0, unit);
}

/** How many of the unit before make one of this. */
const steps: readonly [Intl.RelativeTimeFormatUnit, number][] = [
  ['minute', 60],
  ['hour', 60],
  ['day', 24],
  ['month', 30],
  ['year', 12],
];
