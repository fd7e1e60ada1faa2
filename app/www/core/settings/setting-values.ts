import { textOf } from '../records/server-record';
import { USUAL_ZONE } from './setting-choices';

/** The rules by which a stored setting of any type becomes the value that the screens work with. */

/** On for true, 1 and "1"; a setting that was never made takes its default. */
export function readFlag(value: unknown, whenMissing: boolean): boolean {
  if (value === null || value === undefined) return whenMissing;
  return value === true || value === 1 || value === '1';
}

/** For records that say it in words too: of all texts only "true" is on. */
export function readWordedFlag(value: unknown): boolean {
  return typeof value === 'string' ? value.trim().toLowerCase() === 'true' : !!value;
}

/** The value when it is exactly one of the choices. */
export function readChoice<T extends string>(value: unknown, choices: readonly T[], otherwise: T): T {
  return choices.find((choice) => choice === value) ?? otherwise;
}

/** The rarer of two choices, however it is written, else the usual one. */
export function readEither<T extends string>(value: unknown, rare: T, usual: T): T {
  return textOf(value).toLowerCase() === rare ? rare : usual;
}

/** A whole number within its bounds; what is no number gives the default. */
export function readWholeNumber(value: unknown, least: number, most: number, otherwise: number): number {
  const number = value === undefined ? NaN : Number(value);
  return Number.isFinite(number) ? Math.min(most, Math.max(least, Math.floor(number))) : otherwise;
}

/** A zone that no clock here knows would keep a day's receipt from printing. */
export function readTimeZone(stored: unknown): string {
  const timeZone = textOf(stored) || USUAL_ZONE;
  try {
    new Intl.DateTimeFormat('en', { timeZone });
    return timeZone;
  } catch {
    return USUAL_ZONE;
  }
}
