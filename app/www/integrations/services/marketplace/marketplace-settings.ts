import { ServerRecord, listOf, recordOf, textOf } from '../../../core/records/server-record';

/** What the owner decides about the marketplace, each a switch. */
export const MARKETPLACE_SWITCHES = ['aktif', 'sadece_izle', 'stok_dus', 'adisyon_aktif'] as const;
export type MarketplaceSwitch = (typeof MARKETPLACE_SWITCHES)[number];
export type MarketplaceSwitches = Readonly<Record<MarketplaceSwitch, boolean>>;

/** The business's account at the marketplace, as the server keeps it. */
export interface MarketplaceSettings {
  readonly sellerId: string;
  /** For the next save only: no screen shows it. */
  readonly apiKey: string;
  readonly hasSecret: boolean;
  /** The marketplace's live system, or the one for trying. */
  readonly environment: 'prod' | 'stage';
  readonly storeFront: string;
  readonly switches: MarketplaceSwitches;
  readonly isLinked: boolean;
  readonly lastSync: Date | null;
  readonly lastError: string;
  /** Other businesses with the same account. */
  readonly others: readonly { name: string; opensChecks: boolean }[];
}

export function readMarketplaceSettings(data: unknown): MarketplaceSettings {
  const record = recordOf(data) ?? {};
  return {
    sellerId: textOf(record['seller_id']),
    apiKey: textOf(record['api_key']),
    hasSecret: record['api_secret_var'] === true,
    environment: record['ortam'] === 'stage' ? 'stage' : 'prod',
    storeFront: textOf(record['store_front_code']) || 'TR',
    switches: {
      aktif: record['aktif'] !== false,
      sadece_izle: !!record['sadece_izle'],
      stok_dus: record['stok_dus'] !== false,
      adisyon_aktif: !!record['adisyon_aktif'],
    },
    isLinked: record['tanimli'] === true,
    lastSync: readTime(record['son_senkron']),
    lastError: textOf(record['son_senkron_hata']),
    others: listOf(record['diger_restoranlar']).map((other) => {
      const { ad, adisyon_aktif } = recordOf(other) ?? {};
      return { name: textOf(ad), opensChecks: adisyon_aktif === true };
    }),
  };
}

/** A date, or a record that holds one. */
function readTime(value: unknown): Date | null {
  const time = recordOf(value)?.['$date'] ?? value;
  if (typeof time !== 'string' && typeof time !== 'number') return null;
  const date = new Date(time);
  return isNaN(date.getTime()) ? null : date;
}

/** An empty secret lets the server keep the one that it has. */
export function marketplaceBody(
  { environment, storeFront }: MarketplaceSettings,
  typed: { sellerId: string; apiKey: string; apiSecret: string; switches: MarketplaceSwitches },
): ServerRecord {
  return {
    seller_id: typed.sellerId,
    api_key: typed.apiKey,
    api_secret: typed.apiSecret,
    ortam: environment,
    store_front_code: storeFront,
    ...typed.switches,
  };
}
