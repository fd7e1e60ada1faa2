import { ServerRecord, isSet, recordOf, textOf } from './server-record';

/** The time in a field, in milliseconds; NaN for none. */
export function timeIn(record: ServerRecord, field: string): number {
  const value = record[field];
  // Older records wrap their times.
  const wrapped = recordOf(value);
  const time = wrapped ? (wrapped['$date'] ?? wrapped['date']) : value;
  if (!isSet(time)) return NaN;
  if (typeof time === 'number') return time;
  return readTime(field.startsWith('utc') ? utcTime(time) : time);
}

/** Some parts of the server count in millionths of a second, which not every browser reads. */
export const readTime = (time: unknown): number => Date.parse(textOf(time).replace(/(\.\d{3})\d+/, '$1'));

/** Some of the server's times are in UTC without saying so. */
export function utcTime(value: unknown): string {
  const text = textOf(value);
  const isBare = /^\d{4}-\d\d-\d\d[ T]\d\d:\d\d/.test(text) && !/(Z|[+-]\d\d:?\d\d)$/.test(text);
  return isBare ? `${text.replace(' ', 'T')}Z` : text;
}
