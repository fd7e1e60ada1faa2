import { RestSettings } from '../../core/session/session-records';

/** The delivery platforms whose orders reach the till, in the order in which they are shown. */
export const ORDER_PLATFORMS = ['deliveryhero', 'trendyol', 'fuudy', 'migrosyemek', 'reztoran'] as const;
export type OrderPlatform = (typeof ORDER_PLATFORMS)[number];

/** A platform and the settings that concern it; where a platform lacks a setting, its key is missing. */
export interface PlatformInfo {
  readonly key: OrderPlatform;
  /** Read by staff, and printed on receipts. */
  readonly label: string;
  readonly brandColor: string;
  /** Of its page below "/settings/integrations". */
  readonly detailRoute: string;
  /** On the tickets of the kitchen: what it is, and whose it is when nobody gave a name. */
  readonly ticketTitle: string;
  readonly fallbackDeskName: string;
  /** The branches of the business there, and the field of each that holds the platform's id. */
  readonly rests?: string;
  readonly restRemoteIdField: string;
  readonly settings: {
    readonly enabled: string;
    readonly print: string;
    readonly autoAccept: string;
    readonly autoPrepare?: string;
    readonly autoPrepareMinutes?: string;
    readonly autoOpen?: string;
    readonly forcePrinter?: string;
    readonly showPlatformOnReceipt: string;
    readonly soundAlert: string;
    readonly poller?: string;
    readonly pollerSeconds?: string;
    /** The server reads it: what comes with a dish stands on a line of its own. */
    readonly extrasAsLines?: string;
    readonly preparationMinutes?: string;
  };
}

export const PLATFORMS: Readonly<Record<OrderPlatform, PlatformInfo>> = {
  deliveryhero: {
    key: 'deliveryhero',
    label: 'Yemeksepeti',
    brandColor: '#ea004b',
    detailRoute: 'deliveryhero',
    ticketTitle: 'YEMEKSEPETI',
    fallbackDeskName: 'YEMEKSEPETI',
    rests: 'deliveryhero_rests',
    restRemoteIdField: 'remote_id',
    settings: {
      ...common('deliveryhero'),
      ...readying('deliveryhero'),
      ...branches('deliveryhero'),
    },
  },
  trendyol: {
    key: 'trendyol',
    label: 'Uber Eats Trendyol Go',
    brandColor: '#06c167',
    detailRoute: 'trendyol',
    ticketTitle: 'UBER EATS TRENDYOL GO',
    fallbackDeskName: 'UBER EATS TRENDYOL GO',
    rests: 'trendyol_rests',
    restRemoteIdField: 'trendyol_rest_id',
    settings: {
      ...common('trendyol'),
      ...readying('trendyol'),
      ...branches('trendyol'),
      ...polling('trendyol'),
      ...extras('trendyol'),
      ...preparing('trendyol'),
    },
  },
  fuudy: {
    key: 'fuudy',
    label: 'Fuudy',
    brandColor: '#c9a227',
    detailRoute: 'fuudy',
    ticketTitle: 'FUUDY',
    fallbackDeskName: 'FUUDY',
    rests: 'fuudy_rests',
    restRemoteIdField: 'remote_id',
    settings: {
      ...common('fuudy'),
      ...branches('fuudy'),
      ...polling('fuudy'),
      ...extras('fuudy'),
      ...preparing('fuudy'),
    },
  },
  migrosyemek: {
    key: 'migrosyemek',
    label: 'Migros Yemek',
    brandColor: '#f37021',
    detailRoute: 'migros_yemek',
    ticketTitle: 'MIGROS YEMEK',
    fallbackDeskName: 'MIGROS YEMEK',
    rests: 'migrosyemek_rests',
    restRemoteIdField: 'store_id',
    settings: {
      ...common('migrosyemek'),
      ...readying('migrosyemek'),
      ...branches('migrosyemek'),
      ...polling('migrosyemek'),
      ...extras('migrosyemek'),
    },
  },
  reztoran: {
    key: 'reztoran',
    label: 'Reztoran',
    brandColor: '#e53935',
    detailRoute: 'reztoran',
    ticketTitle: 'REZTORAN',
    fallbackDeskName: 'REZTORAN',
    restRemoteIdField: 'remote_id',
    settings: { ...common('reztoran'), enabled: 'reztoran_entegrasyon', ...polling('reztoran') },
  },
};

/**
 * Whether a platform's switch is on. Only a plain `true` counts: other devices and the server read these switches in the
 * same way.
 */
export const isPlatformSwitchOn = (
  settings: RestSettings,
  platform: OrderPlatform,
  name: keyof PlatformInfo['settings'],
): boolean => {
  const key = PLATFORMS[platform].settings[name];
  return key !== undefined && settings[key] === true;
};

function common(platform: string) {
  return {
    enabled: platform,
    print: `${platform}_print`,
    autoAccept: `${platform}_otomatik_onay`,
    showPlatformOnReceipt: `${platform}_adisyonda_belirt`,
    soundAlert: `${platform}_sesli_uyari`,
  };
}

function readying(platform: string) {
  return {
    autoPrepare: `${platform}_otomatik_hazir`,
    autoPrepareMinutes: `${platform}_otomatik_hazir_dakika`,
  };
}

function branches(platform: string) {
  return { autoOpen: `${platform}_otomatik_ac`, forcePrinter: `${platform}_force_printer` };
}

function polling(platform: string) {
  return { poller: `${platform}_poller`, pollerSeconds: `${platform}_poller_saniye` };
}

function extras(platform: string) {
  return { extrasAsLines: `${platform}_ilave_urunler_urun_olarak_gelsin` };
}

function preparing(platform: string) {
  return { preparationMinutes: `${platform}_hazirlanma_dakika` };
}
