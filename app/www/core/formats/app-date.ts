/*
 * Writes a date by filling in a pattern chosen by locale and kind. The value is first turned into
 * a Date, then each run of letters in the pattern is replaced by what the function of that name in
 * the fields table returns. Month names come from Intl and are kept per locale.
 */
import { getCurrentLocale } from '../languages/current-locale';

export type DateKind = 'date' | 'datetime' | 'time' | 'dayMonthTime' | 'longDateTime';

/** The shapes of dates by locale, in the letters of Unicode's date patterns. */
const DATE_FORMATS: Readonly<Record<string, Readonly<Record<DateKind, string>>>> = {
  'tr-TR': {
    date: 'dd.MM.yyyy',
    datetime: 'dd.MM.yyyy HH:mm',
    time: 'HH:mm',
    dayMonthTime: 'dd.MM HH:mm',
    longDateTime: 'd MMMM y, HH:mm',
  },
  'en-US': {
    date: 'MM/dd/yyyy',
    datetime: 'MM/dd/yyyy, h:mm a',
    time: 'h:mm a',
    dayMonthTime: 'MM/dd, h:mm a',
    longDateTime: 'MMMM d, y, h:mm a',
  },
  'fr-FR': {
    date: 'dd/MM/yyyy',
    datetime: 'dd/MM/yyyy HH:mm',
    time: 'HH:mm',
    dayMonthTime: 'dd/MM HH:mm',
    longDateTime: 'd MMMM y, HH:mm',
  },
};

/** A date, a number of milliseconds or an ISO text in this device's time zone; nothing readable gives ''. */
export function formatAppDate(
  value: unknown,
  kind: DateKind = 'datetime',
  locale = getCurrentLocale(),
): string {
  const date = toDate(value);
  // A locale without patterns borrows the Turkish ones; a kind that is not in the table leaves no
  // pattern and gives ''.
  const pattern = (DATE_FORMATS[locale] ?? DATE_FORMATS['tr-TR'])[kind];
  if (!date || !pattern) return '';
  // Whole runs are looked up, so 'd' and 'dd' differ. In 'h:mm a', 14:05 becomes '2:05 PM'.
  // Letters used in a pattern need an entry in fields, or the call throws.
  return pattern.replace(/[a-zA-Z]+/g, (field) => fields[field](date, locale));
}

function toDate(value: unknown): Date | null {
  if (value === '' || value === null || value === undefined) return null;
  // A day without a time means that day here, not the evening before it west of Greenwich.
  const day = typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value);
  const date = new Date(day ? `${value}T00:00` : (value as string | number | Date));
  return isNaN(date.getTime()) ? null : date;
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

const fields: Readonly<Record<string, (date: Date, locale: string) => string>> = {
  d: (date) => String(date.getDate()),
  dd: (date) => twoDigits(date.getDate()),
  MM: (date) => twoDigits(date.getMonth() + 1),
  MMMM: (date, locale) => monthNames(locale)[date.getMonth()],
  y: (date) => String(date.getFullYear()),
  yyyy: (date) => String(date.getFullYear()).padStart(4, '0'),
  HH: (date) => twoDigits(date.getHours()),
  // 0 and 12 both leave remainder 0 and are shown as 12; 14 gives 2.
  h: (date) => String(date.getHours() % 12 || 12),
  mm: (date) => twoDigits(date.getMinutes()),
  a: (date) => (date.getHours() < 12 ? 'AM' : 'PM'),
};

const monthsByLocale = new Map<string, string[]>();

function monthNames(locale: string): string[] {
  let names = monthsByLocale.get(locale);
  if (!names) {
    const format = new Intl.DateTimeFormat(locale, { month: 'long' });
    // The first of each month, in calendar order, so that getMonth() can serve as the index.
    names = Array.from({ length: 12 }, (_, month) => format.format(new Date(2025, month, 1)));
    monthsByLocale.set(locale, names);
  }
  return names;
}
