import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

export interface CountryRecord {
  name: string;
  /** ISO 3166-1, such as "TR". */
  code: string;
  emoji: string;
  /** The code points of the emoji. */
  unicode: string;
  image: string;
  /** With its "+". */
  dial_code: string;
  /** Each "0" stands for a digit of the number, a blank parts its groups. */
  mask: string;
}

/** By language and code; the records themselves have the English names. */
export type CountryNames = Readonly<Record<string, Readonly<Record<string, string>>>>;

const countriesUrl = '/assets/countries/countries.json';
/** The browser knows these names too, but takes up to half a second to look for them. */
const namesUrl = '/assets/countries/names.json';

/** The countries of the world with their dial codes, by name. */
@Injectable({ providedIn: 'root' })
export class CountryService {
  private readonly http = inject(HttpClient);
  private countries: CountryRecord[] | null = null;
  private names: CountryNames | null = null;

  async getCountries(): Promise<CountryRecord[]> {
    if (this.countries) return this.countries;
    const countries = await firstValueFrom(this.http.get<CountryRecord[]>(countriesUrl));
    this.countries = countries.sort((a, b) => a.name.localeCompare(b.name, 'en', { sensitivity: 'base' }));
    return this.countries;
  }

  async getNames(): Promise<CountryNames> {
    return (this.names ??= await firstValueFrom(this.http.get<CountryNames>(namesUrl)));
  }
}
