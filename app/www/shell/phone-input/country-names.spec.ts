/*
 * Checks the search for countries by translated name, English name and dial code. Each row must
 * find exactly one of the two countries.
 */
import { expect, it } from 'vitest';
import { findCountries, nameCountries } from './country-names';
import type { CountryRecord } from './country.service';

const country = (code: string, name: string, dial_code: string) =>
  ({ code, name, dial_code }) as CountryRecord;
/**
 * There is no entry for English and none for GB, so those cases fall back to the record's own
 * name.
 */
const names = { tr: { SE: 'İsveç' }, fr: { SE: 'Suède' } };
const records = [country('GB', 'United Kingdom', '+44'), country('SE', 'Sweden', '+46')];

it.each([
  ['tr', 'isvec', 'İsveç'],
  ['tr', 'İSV', 'İsveç'],
  ['tr', 'sweden', 'İsveç'],
  ['fr', 'suede', 'Suède'],
  ['en', '+44', 'United Kingdom'],
  ['en', '44', 'United Kingdom'],
])('in %s, "%s" finds %s', (language, term, name) =>
  expect(findCountries(nameCountries(records, names, language), term).map((each) => each.name)).toEqual([
    name,
  ]),
);
