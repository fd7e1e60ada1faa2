/*
 * Checks that the country's name decides before its currency does, and that a move replaces a time
 * zone only if it is missing or the former country's own.
 */
import { expect, it } from 'vitest';
import { countryCodeOf, countrySettingsPatch } from './countries';

it.each([
  [{ ulke: ' Fransa ', para_birimi: '£' }, 'FR'],
  [{ ulke: '', para_birimi: 'eur' }, 'FR'],
  [{ para_birimi: '£' }, 'GB'],
  [{ para_birimi: 'USD' }, 'TR'],
  [null, 'TR'],
])('a business with %j is in %s', (settings, code) => expect(countryCodeOf(settings)).toBe(code));

// The second business names no country, so £ makes it British and its London zone gives way.
it.each([
  ['none', {}, 'Europe/Paris'],
  ['that of the former country', { para_birimi: '£', gunsonu_timezone: 'Europe/London' }, 'Europe/Paris'],
  ['one of its own', { ulke: 'Türkiye', gunsonu_timezone: 'Europe/London' }, 'Europe/London'],
])('a business that moves to France and has %s counts its days there', (_, settings, zone) =>
  expect({ ...settings, ...countrySettingsPatch('FR', settings) }).toMatchObject({ gunsonu_timezone: zone }),
);
