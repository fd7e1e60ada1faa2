import type { CountryRecord } from './country.service';

export interface NamedCountry {
  /** In the language of the page; the record has the English one. */
  name: string;
  record: CountryRecord;
}

export function nameCountries(records: readonly CountryRecord[], language: string): NamedCountry[] {
  const names = new Intl.DisplayNames(language, { type: 'region' });
  return records
    .map((record) => ({ name: names.of(record.code) ?? record.name, record }))
    .sort((a, b) => a.name.localeCompare(b.name, language));
}

/** By a part of the name, also of the English one and without accents, or of the dial code. */
export function findCountries(countries: readonly NamedCountry[], term: string): NamedCountry[] {
  const typed = plain(term);
  return countries.filter(({ name, record }) =>
    [name, record.name, record.dial_code].some((text) => plain(text).includes(typed)),
  );
}

const plain = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replaceAll('ı', 'i');
