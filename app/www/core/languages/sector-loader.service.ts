import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DirectHttpClient } from '../requests/direct-http-client';
import { TokenStorageService } from '../session/token-storage.service';
import { Language } from './languages';
import { BusinessSector, DEFAULT_SECTOR, SECTOR_SETTING_KEY, normalizeSector } from './sectors';
import { Dictionary } from './translations';

/** Loads the dictionary of a language in the vocabulary of a trade: a hair salon has chairs, not tables. */
@Injectable({ providedIn: 'root' })
export class SectorLoaderService {
  private readonly http = inject(HttpClient);
  /** An overlay that is not there is nobody's concern. */
  private readonly quietHttp = inject(DirectHttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly underWay = new Map<string, Promise<Dictionary>>();

  private requestedSector: BusinessSector | null = DEFAULT_SECTOR;

  /** The sector whose words the interface asked for last; null when they did not arrive. */
  get loadedSector(): BusinessSector | null {
    return this.requestedSector;
  }

  currentSector(): BusinessSector {
    return normalizeSector(this.storage.getRest()?.settings?.[SECTOR_SETTING_KEY]);
  }

  /** The dictionary for the interface. */
  async getTranslation(language: Language): Promise<Dictionary> {
    const sector = this.currentSector();
    this.requestedSector = sector;
    try {
      return await this.fetchDictionary(language, sector);
    } catch (error) {
      this.requestedSector = null;
      throw error;
    }
  }

  /** The interface and the receipts often want the same dictionary at the same moment: it is loaded once. */
  fetchDictionary(language: Language, sector = this.currentSector()): Promise<Dictionary> {
    const name = `${sector}.${language}`;
    const running = this.underWay.get(name);
    if (running) return running;
    const load = this.load(language, sector).finally(() => this.underWay.delete(name));
    this.underWay.set(name, load);
    return load;
  }

  private async load(language: Language, sector: BusinessSector): Promise<Dictionary> {
    const params = { v: Date.now() };
    const base = firstValueFrom(this.http.get<Dictionary>(`assets/i18n/${language}.json`, { params }));
    if (sector === DEFAULT_SECTOR) return base;
    const overlay = firstValueFrom(
      this.quietHttp.get<Dictionary>(`assets/i18n/sector/${sector}.${language}.json`, { params }),
    ).catch(() => ({}));
    return mergeDictionaries(await base, await overlay);
  }
}

/** The overlay's texts win; groups that both have are merged. */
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
