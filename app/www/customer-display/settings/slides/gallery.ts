/*
 * Fetches a manifest of sample pictures and turns it into categories, preferring those tagged for
 * the sector of the stored restaurant. load() drives everything: it clears the signals, reads and
 * filters the answer, then publishes the categories and selects the first. Any error on the way
 * ends in the failed signal instead of a rejected promise. The selected category is derived from
 * its id, and names and texts are looked up in the current language on demand.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { BusinessSector, SECTOR_SETTING_KEY, normalizeSector } from '../../../core/languages/sectors';
import { Translations } from '../../../core/languages/translations';
import { listOf, recordOf, textOf } from '../../../core/records/server-record';
import { DirectHttpClient } from '../../../core/requests/direct-http-client';
import { deployment } from '../../../core/requests/environment';
import { TokenStorageService } from '../../../core/session/token-storage.service';

/** A value for each language; Turkish stands in for the others. */
type ByLanguage<T> = Readonly<Record<string, T | undefined>>;

export interface SamplePicture {
  url: string;
  texts: ByLanguage<{ title: string; subtitle: string }>;
}

export interface SampleCategory {
  id: string;
  names: ByLanguage<string>;
  sectors: readonly string[];
  pictures: readonly SamplePicture[];
}

/**
 * Ten seconds without an answer raise an error in the pipe, which load() treats like any other
 * failure.
 */
const WAIT_MS = 10_000;

/** What the sectors are called in the gallery. */
const sectorTags: Record<BusinessSector, string> = {
  restaurant: 'restoran',
  retail: 'magaza',
  cosmetics_store: 'kozmetik',
  beauty_salon: 'guzellik',
};

/** Pictures that the vendor offers as slides, for this kind of business first. */
@Injectable()
export class Gallery {
  private readonly direct = inject(DirectHttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);

  private readonly shown = signal<readonly SampleCategory[] | null>(null);
  private readonly failed = signal(false);
  /** Null until they are there. */
  readonly categories = this.shown.asReadonly();
  readonly hasFailed = this.failed.asReadonly();

  /**
   * Writable from outside. An id that no category has makes selected null.
   */
  readonly selectedId = signal('');
  readonly selected = computed(() => this.shown()?.find(({ id }) => id === this.selectedId()) ?? null);

  async load(): Promise<void> {
    // Both are reset so that another try shows neither the old failure nor old pictures. With no
    // categories, selected is null too, whatever id is still set.
    this.failed.set(false);
    this.shown.set(null);
    try {
      const manifest = this.direct.get(deployment.displaySamplesUrl).pipe(timeout(WAIT_MS));
      const all = readManifest(await firstValueFrom(manifest));
      const sector = normalizeSector(this.storage.getRest()?.settings?.[SECTOR_SETTING_KEY]);
      const fitting = all.filter(({ sectors }) => sectors.includes(sectorTags[sector]));
      // An empty match falls back to the whole gallery: for retail, categories tagged ['restoran']
      // and [] both miss 'magaza', so both are shown.
      const shown = fitting.length ? fitting : all;
      this.shown.set(shown);
      this.selectedId.set(shown[0]?.id ?? '');
    } catch {
      // The window says so, and offers to try again.
      this.failed.set(true);
    }
  }

  nameOf({ id, names }: SampleCategory): string {
    return this.inLanguage(names) || id;
  }

  textsOf({ texts }: SamplePicture): { title: string; subtitle: string } {
    return this.inLanguage(texts) ?? { title: '', subtitle: '' };
  }

  /**
   * An empty string counts as missing, so { en: '', tr: 'Merhaba' } gives 'Merhaba' in English. An
   * object is truthy even when its title and subtitle are empty, so such texts do not fall back to
   * Turkish.
   */
  private inLanguage<T>(values: ByLanguage<T>): T | undefined {
    return values[this.translations.language()] || values['tr'];
  }
}

/**
 * A manifest without categories gives an empty gallery, but one entry without a sector array
 * throws and fails the whole load. Pictures without an address are dropped, while their category
 * stays even if none are left.
 */
function readManifest(manifest: unknown): SampleCategory[] {
  return listOf(recordOf(manifest)?.['kategoriler']).map((value) => {
    const category = recordOf(value);
    const sectors = category?.['sektorler'];
    if (!category || !Array.isArray(sectors)) throw new Error('No gallery');
    return {
      id: textOf(category['id']),
      names: byLanguage(category['ad'], textOf),
      sectors: sectors.map(textOf),
      pictures: listOf(category['gorseller'])
        .map(readPicture)
        .filter(({ url }) => url),
    };
  });
}

function readPicture(value: unknown): SamplePicture {
  const picture = recordOf(value);
  const texts = byLanguage(picture?.['metin'], (text) => ({
    title: textOf(recordOf(text)?.['title']),
    subtitle: textOf(recordOf(text)?.['subtitle']),
  }));
  return { url: textOf(picture?.['url']), texts };
}

const byLanguage = <T>(value: unknown, read: (text: unknown) => T): ByLanguage<T> =>
  Object.fromEntries(Object.entries(recordOf(value) ?? {}).map(([language, text]) => [language, read(text)]));
