import { RestSettings } from '../session/session-records';
import { Language, RECEIPT_LANGUAGE_KEY } from './languages';

export type CountryCode = 'TR' | 'FR' | 'GB';

interface Country {
  /** The name by which the business settings know the country. */
  ulke: string;
  language: Language;
  currency: string;
}

export const COUNTRIES: Readonly<Record<CountryCode, Country>> = {
  TR: { ulke: 'Türkiye', language: 'tr', currency: '₺' },
  FR: { ulke: 'Fransa', language: 'fr', currency: '€' },
  GB: { ulke: 'İngiltere', language: 'en', currency: '£' },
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

/** What changes in the business settings when its country is chosen. */
export function countrySettingsPatch(code: CountryCode): RestSettings {
  const { ulke, language, currency } = COUNTRIES[code];
  return { ulke, [RECEIPT_LANGUAGE_KEY]: language, para_birimi: currency };
}
