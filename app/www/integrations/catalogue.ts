import { Type } from '@angular/core';
import { OrderPlatform, PLATFORMS } from '../checks/platforms/platforms';
import { readFlag } from '../core/settings/setting-values';
import { RestSettings } from '../core/session/session-records';

export type IntegrationGroup = 'orders' | 'payment' | 'accounting' | 'menu';

/** An outside service that a business can connect. */
export interface IntegrationCatalogueEntry {
  /** The last part of the address of its settings page. */
  readonly key: string;
  readonly title: string;
  readonly group: IntegrationGroup;
  /** The setting that switches it on. */
  readonly settingKey: string;
  /** Its settings page, fetched when somebody opens it. */
  readonly page: () => Promise<Type<unknown>>;
  readonly platform?: OrderPlatform;
  /** Only those who sell food need it. */
  readonly restaurantOnly?: boolean;
}

/** The delivery platforms as lists of them show them. */
export const LISTED_PLATFORMS: readonly OrderPlatform[] = [
  'deliveryhero',
  'trendyol',
  'migrosyemek',
  'fuudy',
  'reztoran',
];

export const INTEGRATION_CATALOGUE: readonly IntegrationCatalogueEntry[] = [
  ofPlatform('deliveryhero'),
  ofPlatform('fuudy'),
  ofPlatform('trendyol'),
  ofPlatform('migrosyemek'),
  {
    key: 'trendyol_eticaret',
    title: 'Trendyol E-Ticaret',
    group: 'orders',
    settingKey: 'trendyol_eticaret',
    page: async () =>
      (await import('./services/marketplace/trendyol-eticaret-page.component')).TrendyolEticaretPageComponent,
  },
  {
    key: 'qapera',
    title: 'Qapera',
    group: 'menu',
    settingKey: 'qapera_entegrasyon',
    page: async () => (await import('./services/qapera/qapera-page.component')).QaperaPageComponent,
    restaurantOnly: true,
  },
  {
    ...ofPlatform('reztoran'),
    page: async () => (await import('./services/reztoran/reztoran-page.component')).ReztoranPageComponent,
  },
  {
    key: 'pavo',
    title: 'Pavo',
    group: 'payment',
    settingKey: 'pavo',
    page: async () => (await import('./services/pavo/pavo-page.component')).PavoPageComponent,
  },
  {
    key: 'ingenico',
    title: 'Ingenico',
    group: 'payment',
    settingKey: 'ingenico',
    page: async () => (await import('./services/ingenico/ingenico-page.component')).IngenicoPageComponent,
  },
  {
    key: 'ticari_one',
    title: 'Ticari1',
    group: 'accounting',
    settingKey: 'ticari_one_entegrasyon',
    page: async () => (await import('./services/ticari/ticari-one-page.component')).TicariOnePageComponent,
  },
];

/** The delivery platforms share a page, which looks at the address itself. */
function ofPlatform(platform: OrderPlatform): IntegrationCatalogueEntry {
  const { detailRoute, label, settings } = PLATFORMS[platform];
  return {
    key: detailRoute,
    title: label,
    group: 'orders',
    settingKey: settings.enabled,
    page: async () => (await import('./platforms/platform-page.component')).PlatformPageComponent,
    platform,
    restaurantOnly: true,
  };
}

/** More forgiving than the tills' own switches: the word "true" counts too. */
export const isSettingOn = (value: unknown): boolean => value === 'true' || readFlag(value, false);

export const isIntegrationOn = (settings: RestSettings, entry: IntegrationCatalogueEntry): boolean =>
  isSettingOn(settings[entry.settingKey]);
