import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DirectHttpClient } from '../requests/direct-http-client';
import { TokenStorageService } from '../session/token-storage.service';
import { Language } from './languages';
import { BusinessSector, DEFAULT_SECTOR, SECTOR_SETTING_KEY, normalizeSector } from './sectors';
import { Dictionary, Translations } from './translations';

/** Loads the dictionary of a language in the vocabulary of a trade: a hair salon has chairs, not tables. */
@Injectable({ providedIn: 'root' })
export class SectorLoaderService {
  private readonly http = inject(HttpClient);
  private readonly quietHttp = inject(DirectHttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);
  private readonly underWay = new Map<string, Promise<Dictionary>>();

  private requestedSector: BusinessSector | null = DEFAULT_SECTOR;

  /** The sector whose words the interface asked for last; null when they did not arrive. */
  get loadedSector(): BusinessSector | null {
    return this.requestedSector;
  }

  currentSector(): BusinessSector {
    return normalizeSector(this.storage.getRest()?.settings?.[SECTOR_SETTING_KEY]);
  }

  /** The dictionary for the interface, or the part of it that the sign-in screens need. */
  async getTranslation(language: Language, isWhole = true): Promise<Dictionary> {
    const sector = this.currentSector();
    this.requestedSector = sector;
    try {
      return await this.fetchDictionary(language, sector, isWhole);
    } catch (error) {
      this.requestedSector = null;
      throw error;
    }
  }

  /** The interface and the receipts often want the same dictionary at the same moment: it is loaded once. */
  fetchDictionary(language: Language, sector = this.currentSector(), isWhole = true): Promise<Dictionary> {
    const name = `${sector}.${language}.${isWhole}`;
    const running = this.underWay.get(name);
    if (running) return running;
    const load = this.load(language, sector, isWhole).finally(() => this.underWay.delete(name));
    this.underWay.set(name, load);
    return load;
  }

  private async load(language: Language, sector: BusinessSector, isWhole: boolean): Promise<Dictionary> {
    const params = { v: Date.now() };
    const read = (http: HttpClient, file: string) =>
      firstValueFrom(http.get<Dictionary>(`assets/i18n/${file}.json`, { params }));
    // Without texts nobody can be told of a failure.
    const http = this.translations.isWhole() ? this.http : this.quietHttp;
    const parts = [read(http, `sign-in/${language}`)];
    if (isWhole) parts.push(read(http, language));
    // An overlay that is not there is nobody's concern.
    if (sector !== DEFAULT_SECTOR)
      parts.push(read(this.quietHttp, `sector/${sector}.${language}`).catch(() => ({})));
    return (await Promise.all(parts)).reduce(mergeDictionaries);
  }
}

/** The later texts win; groups that both have are merged. */
function mergeDictionaries(base: Dictionary, overlay: Dictionary): Dictionary {
  const merged: Record<string, string | Dictionary> = { ...base };
  for (const [key, value] of Object.entries(overlay)) {
    const below = merged[key];
    merged[key] = isGroup(below) && isGroup(value) ? mergeDictionaries(below, value) : value;
  }
  return merged;
}

const isGroup = (value: unknown): value is Dictionary =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
