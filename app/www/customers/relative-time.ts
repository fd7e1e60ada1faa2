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

/** The moment itself, the same way round in every language: 05 March 2024 14:07. */
export function momentText(moment: number, locale: string): string {
  const format = new Intl.DateTimeFormat(locale, {
    day: '2-digit',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
  const parts = new Map(format.formatToParts(moment).map(({ type, value }) => [type, value]));
  const [day, month, year, hour, minute] = (['day', 'month', 'year', 'hour', 'minute'] as const).map((part) =>
    parts.get(part),
  );
  return `${day} ${month} ${year} ${hour}:${minute}`;
}

/** How many of the unit before make one of this. */
const steps: readonly [Intl.RelativeTimeFormatUnit, number][] = [
  ['minute', 60],
  ['hour', 60],
  ['day', 24],
  ['month', 30],
  ['year', 12],
];
