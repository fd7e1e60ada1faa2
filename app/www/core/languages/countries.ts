import { RestSettings } from '../session/session-records';
import { textOf } from '../records/server-record';
import { USUAL_ZONE } from '../settings/setting-choices';
import { Language, RECEIPT_LANGUAGE_KEY } from './languages';

export type CountryCode = 'TR' | 'FR' | 'GB';

interface Country {
  /** The name by which the business settings know the country. */
  ulke: string;
  language: Language;
  currency: string;
  timeZone: string;
}

export const COUNTRIES: Readonly<Record<CountryCode, Country>> = {
  TR: { ulke: 'Türkiye', language: 'tr', currency: '₺', timeZone: USUAL_ZONE },
  FR: { ulke: 'Fransa', language: 'fr', currency: '€', timeZone: 'Europe/Paris' },
  GB: { ulke: 'İngiltere', language: 'en', currency: '£', timeZone: 'Europe/London' },
};

/** The country of a business; older records name none, and their currency tells it. */
export function countryCodeOf(settings: RestSettings | null | undefined): CountryCode {
  const name = String(settings?.['ulke'] ?? '').trim();
  const named = (Object.keys(COUNTRIES) as CountryCode[]).find((code) => COUNTRIES[code].ulke === name);
  if (named) return named;
  const currency = String(settings?.['para_birimi'] ?? '')
    .trim()
    .toUpperCase();
  if (currency === '£' || currency === 'GBP') return 'GB';
  return currency === '€' || currency === 'EUR' ? 'FR' : 'TR';
}

/** What changes in the business settings when its country is chosen. A time zone that somebody else chose stays. */
export function countrySettingsPatch(code: CountryCode, settings: RestSettings): RestSettings {
  const { ulke, language, currency, timeZone } = COUNTRIES[code];
  const stored = textOf(settings['gunsonu_timezone']);
  const isOwn = stored !== '' && stored !== COUNTRIES[countryCodeOf(settings)].timeZone;
  return {
    ulke,
    [RECEIPT_LANGUAGE_KEY]: language,
    para_birimi: currency,
    ...(!isOwn && { gunsonu_timezone: timeZone }),
  };
}
