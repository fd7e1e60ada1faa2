/*
 * Turns the time since a screen was last heard of into words, in the largest unit that fits.
 */
import { Translations } from '../../core/languages/translations';
import { momentOf } from '../../core/session/server-clock';
import { ScreenDevice } from '../../shell/pairing/public.service';

/** When a screen was heard of last, in words. */
export function lastSeen(
  { last_seen_at }: Pick<ScreenDevice, 'last_seen_at'>,
  translations: Pick<Translations, 'text'>,
  now = Date.now(),
): string {
  // A missing time ends up as NaN here, and one ahead of this clock as a negative number, which
  // counts as online.
  const minutes = Math.round((now - momentOf(last_seen_at)) / 60_000);
  if (Number.isNaN(minutes)) return translations.text('SETTINGS.ORDER_SCREEN.DEVICE_NEVER');
  if (minutes < 3) return translations.text('SETTINGS.ORDER_SCREEN.DEVICE_ONLINE');
  const [key, size] = units.find(([, size]) => minutes >= size)!;
  const v = translations.text(key, { n: Math.round(minutes / size) });
  return translations.text('SETTINGS.ORDER_SCREEN.DEVICE_LAST_SEEN', { v });
}

/**
 * Has to run from large to small, since the first fit wins: 90 minutes miss the day, fit the hour,
 * and 1.5 is rounded to 2. The last size of 1 makes sure that something is found.
 */
const units: readonly (readonly [key: string, minutes: number])[] = [
  ['SETTINGS.ORDER_SCREEN.AGO_DAY', 24 * 60],
  ['SETTINGS.ORDER_SCREEN.AGO_HOUR', 60],
  ['SETTINGS.ORDER_SCREEN.AGO_MIN', 1],
];
