import type { CountryNames, CountryRecord } from './country.service';

export interface NamedCountry {
  /** In the language of the page; the record has the English one. */
  name: string;
  record: CountryRecord;
}

export function nameCountries(
  records: readonly CountryRecord[],
  names: CountryNames,
  language: string,
): NamedCountry[] {
  const { compare } = new Intl.Collator(language);
  return records
    .map((record) => ({ name: names[language]?.[record.code] ?? record.name, record }))
    .sort((a, b) => compare(a.name, b.name));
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
