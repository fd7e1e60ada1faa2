import { Desk } from '../../checks/desk';
import { utcTime } from '../../checks/platforms/order-record';
import { recordOf, textOf } from '../../core/records/server-record';

/** Since how many minutes the check is open; null when the server does not say. */
export function minutesOpen(desk: Desk, now: number): number | null {
  const { adisyon } = desk;
  const times = [
    timeOf(desk['utc_opened_at'], utcTime),
    timeOf(desk['opened_at']),
    timeOf(adisyon['utc_date'], utcTime),
    timeOf(adisyon['date']),
  ];
  const opened = times.find((time) => !Number.isNaN(time));
  return opened === undefined ? null : Math.max(0, Math.floor((now - opened) / 60_000));
}

/** A text, a time, or what the server's database makes of one. NaN for anything else. */
function timeOf(value: unknown, read = textOf): number {
  const record = recordOf(value);
  const time = record ? (record['$date'] ?? record['date']) : value;
  if (typeof time === 'number') return time;
  // Some parts of the server count in millionths of a second, which not every browser reads.
  return Date.parse(read(time).replace(/(\.\d{3})\d+/, '$1'));
}

/** Of whoever serves the desk: "EA" for "Elif Aksoy" and for "elif.aksoy@…"; '' when nobody is named. */
export function waiterInitials({ user, luser }: Desk): string {
  const name =
    [recordOf(user)?.['name'], recordOf(user)?.['email'], recordOf(luser)?.['name'], user]
      .map((each) => textOf(each ?? ''))
      .find(Boolean) ?? '';
  const words = name
    .split('@')[0]
    .split(/[\s._-]+/)
    .filter(Boolean);
  return words
    .slice(0, 2)
    .map((word) => [...word][0].toLocaleUpperCase('tr'))
    .join('');
}
