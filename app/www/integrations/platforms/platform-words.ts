import { Injectable, inject } from '@angular/core';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { TextParams, Translations } from '../../core/languages/translations';
import type { MenuPlatform } from '../jobs/menu-roads';
import { PLATFORM_PAGES } from './platform-pages';

/** Where there is little room: "Uber Eats" in place of "Uber Eats Trendyol Go". */
export const shortLabel = (platform: OrderPlatform): string =>
  PLATFORMS[platform].label.replace(' Trendyol Go', '');

/** Texts about a platform, in its own words where it has some. */
@Injectable({ providedIn: 'root' })
export class PlatformWords {
  private readonly translations = inject(Translations);

  /** `{{platform}}` and `{{short}}` stand for its name. */
  say(platform: MenuPlatform, key: string, params?: TextParams): string {
    const own = PLATFORM_PAGES[platform].texts + key;
    const shared = `SETTINGS.PLATFORM_PAGE.${key}`;
    const names = { platform: PLATFORMS[platform].label, short: shortLabel(platform) };
    return this.translations.text(this.translations.has(own) ? own : shared, { ...names, ...params });
  }
}
