import { formatAppDate } from '../core/formats/app-date';
import { serverNow } from '../core/session/server-clock';

/** Both days are included; each is a text such as "2026-03-31". */
export interface DayRange {
  from: string;
  to: string;
}

export type Preset = 'today' | 'yesterday' | 'week' | 'month';

/** The ranges that one tap chooses, with the keys of their texts. */
export const PRESETS: readonly { preset: Preset; text: string }[] = [
  { preset: 'today', text: 'REPORTS.PAGE.PRESET_TODAY' },
  { preset: 'yesterday', text: 'REPORTS.PAGE.PRESET_YESTERDAY' },
  { preset: 'week', text: 'REPORTS.PAGE.PRESET_WEEK' },
  { preset: 'month', text: 'REPORTS.PAGE.PRESET_MONTH' },
];

export function presetRange(preset: Preset, now = new Date(serverNow())): DayRange {
  const day = (daysAgo: number) =>
    dayText(new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo));
  if (preset === 'yesterday') return { from: day(1), to: day(1) };
  const from = {
    today: day(0),
    week: day(6),
    month: dayText(new Date(now.getFullYear(), now.getMonth(), 1)),
  };
  return { from: from[preset], to: day(0) };
}

export const isSameRange = (a: DayRange, b: DayRange): boolean => a.from === b.from && a.to === b.to;

/** A day, or two of them. */
export const rangeLabel = ({ from, to }: DayRange): string =>
  from === to ? formatAppDate(from, 'date') : `${formatAppDate(from, 'date')} – ${formatAppDate(to, 'date')}`;

/** How long a table was taken, with the key of its text; null when one end is unknown, or the end lies before the start. */
export function durationOf(start: string, end: string): { text: string; h: number; m: number } | null {
  const minutes = Math.floor((Date.parse(end) - Date.parse(start)) / 60_000);
  if (!(minutes >= 0)) return null;
  const [h, m] = [Math.floor(minutes / 60), minutes % 60];
  const units = h && m ? 'HOURS_MINUTES' : h ? 'HOURS' : 'MINUTES';
  return { text: `REPORTS.PAGE.DURATION_${units}`, h, m };
}

const dayText = (date: Date): string =>
  [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');

const twoDigits = (value: number): string => String(value).padStart(2, '0');
