import { OrderPlatform } from '../checks/platforms/platforms';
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
  readonly platform?: OrderPlatform;
  /** Only those who sell food need it. */
  readonly restaurantOnly?: boolean;
}

export const INTEGRATION_CATALOGUE: readonly IntegrationCatalogueEntry[] = [
  forRestaurants('deliveryhero', 'Yemeksepeti', 'deliveryhero'),
  forRestaurants('fuudy', 'Fuudy', 'fuudy'),
  forRestaurants('trendyol', 'Uber Eats Trendyol Go', 'trendyol'),
  forRestaurants('migros_yemek', 'Migros Yemek', 'migrosyemek'),
  {
    key: 'trendyol_eticaret',
    title: 'Trendyol E-Ticaret',
    group: 'orders',
    settingKey: 'trendyol_eticaret',
  },
  {
    key: 'qapera',
    title: 'Qapera',
    group: 'menu',
    settingKey: 'qapera_entegrasyon',
    restaurantOnly: true,
  },
  forRestaurants('reztoran', 'Reztoran', 'reztoran', 'reztoran_entegrasyon'),
  { key: 'pavo', title: 'Pavo', group: 'payment', settingKey: 'pavo' },
  { key: 'ingenico', title: 'Ingenico', group: 'payment', settingKey: 'ingenico' },
  { key: 'ticari_one', title: 'Ticari1', group: 'accounting', settingKey: 'ticari_one_entegrasyon' },
];

function forRestaurants(
  key: string,
  title: string,
  platform: OrderPlatform,
  settingKey: string = platform,
): IntegrationCatalogueEntry {
  return { key, title, group: 'orders', settingKey, platform, restaurantOnly: true };
}

/** More forgiving than the tills' own switches: the word "true" counts too. */
export const isSettingOn = (value: unknown): boolean => value === 'true' || readFlag(value, false);

export const isIntegrationOn = (settings: RestSettings, entry: IntegrationCatalogueEntry): boolean =>
  isSettingOn(settings[entry.settingKey]);
