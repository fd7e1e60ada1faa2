import { ServerRecord, listOf, recordOf, textOf } from '../../../core/records/server-record';

/** In the platform's words, and in the order of the week. */
export const WEEK_DAYS = [
  'MONDAY',
  'TUESDAY',
  'WEDNESDAY',
  'THURSDAY',
  'FRIDAY',
  'SATURDAY',
  'SUNDAY',
] as const;

/** Minutes after midnight; `to` is above a day's 1440 when it closes on the next one. */
export interface WorkingDay {
  readonly isOpen: boolean;
  readonly from: number;
  readonly to: number;
}

/** A day as the platform takes it. */
interface PlatformDay {
  readonly dayOfWeek: string;
  readonly openingTime: string;
  readonly closingTime: string;
}

export const HOURS_STEP_MINUTES = 30;
const LONGEST_DAY = 1200;
const DAY = 1440;
/** The platform writes midnight as the last minute of the day. */
const LAST_MINUTE = DAY - 1;
const usual: WorkingDay = { isOpen: false, from: 600, to: 1380 };

/** The branch's week, each day in one piece; null while the platform has told of none. */
export function readWeek(rest: ServerRecord): WorkingDay[] | null {
  const hours = listOf([rest['workingHours'], rest['_workingHours']].find(Array.isArray));
  if (!hours.length) return null;
  const days = WEEK_DAYS.map((day) => spansOf(day, hours));
  // What begins at midnight before the day's own hours is the rest of the night before.
  const nights = days.map((spans) => (spans.length > 1 && spans[0].from === 0 ? spans.shift()!.to : 0));
  return days.map((spans, place) => {
    const [first, last] = [spans.at(0), spans.at(-1)];
    if (!first || !last) return usual;
    // It may also tell a night in one piece, as it is sent.
    const closing = last.to >= LAST_MINUTE ? DAY : last.to + (last.to <= last.from ? DAY : 0);
    const night = nights[(place + 1) % nights.length];
    return { isOpen: true, from: first.from, to: closing === DAY ? DAY + night : closing };
  });
}

/** Shown while the platform has told nothing. */
export const usualWeek = (): WorkingDay[] => WEEK_DAYS.map(() => ({ ...usual, isOpen: true }));

/** Days that are closed are left out; one that ends after midnight closes before it opens. */
export function writeWeek(week: readonly WorkingDay[]): PlatformDay[] {
  return week.flatMap(({ isOpen, from, to }, place) => {
    const closing = to === DAY ? LAST_MINUTE : to;
    const times = { openingTime: `${clock(from)}:00`, closingTime: `${clock(closing)}:00` };
    return isOpen ? [{ dayOfWeek: WEEK_DAYS[place], ...times }] : [];
  });
}

/** The day with another opening or closing, as long as a day may be. */
export function moved(day: WorkingDay, end: 'from' | 'to', minutes: number): WorkingDay {
  const { from, to } = day;
  const [least, most] =
    end === 'from' ? [0, to - HOURS_STEP_MINUTES] : [from + HOURS_STEP_MINUTES, from + LONGEST_DAY];
  return { ...day, [end]: Math.min(most, Math.max(least, minutes)) };
}

export function clock(minutes: number): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${twoDigits(Math.floor(minutes / 60) % 24)}:${twoDigits(minutes % 60)}`;
}

function spansOf(day: string, hours: readonly unknown[]): { from: number; to: number }[] {
  return hours
    .map((entry) => recordOf(entry) ?? {})
    .filter((entry) => textOf(entry['dayOfWeek']).toUpperCase() === day)
    .map((entry) => ({ from: toMinutes(entry['openingTime']), to: toMinutes(entry['closingTime']) }))
    .filter(({ from, to }) => !Number.isNaN(from + to))
    .sort((a, b) => a.from - b.from);
}

function toMinutes(time: unknown): number {
  const [, hours, minutes] = /^(\d{1,2}):(\d\d)/.exec(textOf(time)) ?? [];
  return Number(hours) * 60 + Number(minutes);
}
