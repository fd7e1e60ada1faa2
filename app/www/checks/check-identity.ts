import { adisyonNumbers } from '../core/events/desk-event';
import { timeIn } from '../core/records/server-time';
import type { Desk } from './desk';

/** Tells a check from all others, wherever its guests sit. Numbers begin anew each day: yesterday's had the same. */
export interface CheckIdentity {
  number: number;
  /** In milliseconds; 0 when the server does not say. */
  openedAt: number;
}

/** Null for a desk that has no check, and for one whose check has no number yet. */
export function checkIdentity(desk: Desk | null): CheckIdentity | null {
  const number = adisyonNumbers(desk).adisyonNumber;
  return desk && number ? { number, openedAt: openedAt(desk) || 0 } : null;
}

/** Two checks of one number are hours apart, while the records of one may differ in the second. */
const SAME_MOMENT_MS = 60_000;

/** No check is the same as none. */
export function sameCheck(a: CheckIdentity | null, b: CheckIdentity | null): boolean {
  if (!a || !b) return a === b;
  const isSameTime = !a.openedAt || !b.openedAt || Math.abs(a.openedAt - b.openedAt) < SAME_MOMENT_MS;
  return a.number === b.number && isSameTime;
}

/** When the check was opened, in milliseconds; NaN when the server does not say. */
export function openedAt(desk: Desk): number {
  const times = [
    ...['utc_date', 'date'].map((field) => timeIn(desk.adisyon, field)),
    ...['utc_date', 'date', 'utc_opened_at', 'opened_at'].map((field) => timeIn(desk, field)),
  ];
  return times.find((time) => !Number.isNaN(time)) ?? NaN;
}
