import { Desk } from '../../checks/desk';
import { recordOf, textOf } from '../../core/records/server-record';
import { timeIn } from '../../core/records/server-time';

/** Since how many minutes the check is open; null when the server does not say. */
export function minutesOpen(desk: Desk, now: number): number | null {
  const { adisyon } = desk;
  const times = [
    ...['utc_opened_at', 'opened_at'].map((field) => timeIn(desk, field)),
    ...['utc_date', 'date'].map((field) => timeIn(adisyon, field)),
  ];
  const opened = times.find((time) => !Number.isNaN(time));
  return opened === undefined ? null : Math.max(0, Math.floor((now - opened) / 60_000));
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
