/*
 * Turns a fixed table of time zones into choices, grouped by part of the world and labelled with
 * the country's name in the wanted language. The order of the table is the order of the choices.
 */
import { RowChoice } from '../../shell/settings/choice-row.component';

/** By part of the world: the zones in which businesses are, each with its country. */
const zones: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'SETTINGS.COUNTRY_TR': { 'Europe/Istanbul': 'TR' },
  'SETTINGS.PREFERENCES_PAGE.TIMEZONES.GROUP_EUROPE': {
    'Europe/London': 'GB',
    'Europe/Berlin': 'DE',
    'Europe/Paris': 'FR',
    'Europe/Amsterdam': 'NL',
    'Europe/Brussels': 'BE',
    'Europe/Madrid': 'ES',
    'Europe/Rome': 'IT',
    'Europe/Vienna': 'AT',
    'Europe/Zurich': 'CH',
    'Europe/Stockholm': 'SE',
    'Europe/Oslo': 'NO',
    'Europe/Copenhagen': 'DK',
    'Europe/Helsinki': 'FI',
    'Europe/Athens': 'GR',
    'Europe/Warsaw': 'PL',
    'Europe/Prague': 'CZ',
    'Europe/Budapest': 'HU',
    'Europe/Bucharest': 'RO',
    'Europe/Sofia': 'BG',
    'Europe/Kiev': 'UA',
    'Europe/Moscow': 'RU',
  },
  'SETTINGS.PREFERENCES_PAGE.TIMEZONES.GROUP_MIDDLE_EAST_AFRICA': {
    'Asia/Dubai': 'AE',
    'Asia/Riyadh': 'SA',
    'Asia/Baghdad': 'IQ',
    'Asia/Tehran': 'IR',
    'Africa/Cairo': 'EG',
    'Africa/Casablanca': 'MA',
  },
  'SETTINGS.PREFERENCES_PAGE.TIMEZONES.GROUP_AMERICAS': {
    'America/New_York': 'US',
    'America/Chicago': 'US',
    'America/Denver': 'US',
    'America/Los_Angeles': 'US',
    'America/Toronto': 'CA',
    'America/Vancouver': 'CA',
  },
  'SETTINGS.PREFERENCES_PAGE.TIMEZONES.GROUP_ASIA_PACIFIC': {
    'Asia/Tokyo': 'JP',
    'Asia/Shanghai': 'CN',
    'Asia/Singapore': 'SG',
    'Australia/Sydney': 'AU',
  },
};

export function zoneChoices(language: string): readonly RowChoice<string>[] {
  // One instance serves all zones of a call. A malformed language tag makes this constructor throw
  // a RangeError.
  const countries = new Intl.DisplayNames(language, { type: 'region' });
  // Inside the callback, `zones` means the zones of one group and hides the whole table. In
  // English, 'Europe/Berlin' with DE becomes "Germany (Europe/Berlin)"; the zone in brackets tells
  // apart the four entries of the United States. `group` stays a text key, not yet translated.
  return Object.entries(zones).flatMap(([group, zones]) =>
    Object.entries(zones).map(([value, country]) => ({
      value,
      text: `${countries.of(country)} (${value})`,
      group,
    })),
  );
}
