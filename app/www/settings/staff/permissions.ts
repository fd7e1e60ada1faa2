import { recordOf } from '../../core/records/server-record';
import { Personnel } from '../../core/session/session-records';

/**
 * What staff members may do. Each key is a field of the member's record, and its text stands under
 * `SETTINGS.PERSONNEL.PERMISSIONS.` The first ones are offered for choosing; the others are kept as they are: older tills
 * ask for them, or nobody yet.
 */
export interface PermissionGroup {
  labelKey: string;
  keys: readonly string[];
  /** From a key to one that means nothing without it. */
  childKeys?: Readonly<Record<string, string>>;
}

export const PERMISSION_GROUPS: readonly PermissionGroup[] = [
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.SIPARIS_ADISYON',
    keys: [
      'siparis_girme',
      'adisyon_cikarma',
      'urun_silme',
      'urun_ikram',
      'siparis_price_change',
      'ilaveler',
      'onden',
      'mars',
      'bekle',
      'tasima',
      'tasima_urun',
    ],
  },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.MASA_ODEME',
    keys: ['masa_kapama', 'masa_duzenle', 'yeni_masa', 'masa_gri_kalinca_duzelt'],
  },
  { labelKey: 'SETTINGS.PERSONNEL.GROUPS.ISKONTO_UCRETLER', keys: ['iskonto'] },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.RAPORLAR_KASA',
    keys: [
      'giderler',
      'kasa_aktarma',
      'gunsonu_al',
      'musteri_listesi',
      'gelirler',
      'rapor_kapanan_adisyonlar',
    ],
    childKeys: { rapor_kapanan_adisyonlar: 'odeme_bicimi_duzenleme' },
  },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.AYARLAR_YONETIM',
    keys: ['ayarlara_gir', 'menu_duzenle', 'kroki_duzenle'],
    childKeys: { ayarlara_gir: 'calisan_ekle' },
  },
];

const KEPT_KEYS: readonly string[] = [
  ...['masa_cari_kapama', 'iskonto_5', 'iskonto_10', 'iskonto_20', 'iskonto_diplomat'],
  ...['iskonto_fiyat', 'iskonto_yuzde', 'servis_ucreti_ekleme', 'servis_ucreti_silme', 'gunsonu_al_in'],
  ...['urun_maliyet', 'genel_ayarlar', 'yemeksepeti_ackapa', 'yemeksepeti_gelirleri'],
  ...['online_odeme_degistirme', 'telefon_gelirleri', 'kurye_duzenle', 'kurye_gelirleri'],
  ...['aciklamalar_izinler', 'cari', 'fatura_girisi', 'hizli_gozat', 'sadece_ozel_kart_ile_kapatma'],
  ...['stok_duzenle', 'stok_envanter', 'urun_ikram_servis_ekle'],
];

/** The keys of a group, each followed by the one that hangs on it. */
export const keysOf = ({ keys, childKeys = {} }: PermissionGroup): string[] =>
  keys.flatMap((key) => (key in childKeys ? [key, childKeys[key]] : [key]));

/** Those that can be chosen. */
export const VISIBLE_KEYS: readonly string[] = PERMISSION_GROUPS.flatMap(keysOf);
export const PERMISSION_KEYS: readonly string[] = [...VISIBLE_KEYS, ...KEPT_KEYS];

export type Role = keyof typeof ROLE_PRESETS;

/** What most people in a role need, in the order in which the roles are offered. */
export const ROLE_PRESETS = {
  garson: ['siparis_girme', 'adisyon_cikarma', 'onden', 'mars', 'bekle', 'tasima', 'yeni_masa'],
  kasa: [
    ...['siparis_girme', 'adisyon_cikarma', 'urun_ikram', 'onden', 'mars', 'bekle', 'tasima', 'tasima_urun'],
    ...['masa_kapama', 'masa_duzenle', 'yeni_masa', 'iskonto', 'kasa_aktarma', 'gunsonu_al'],
    'musteri_listesi',
  ],
  yonetici: VISIBLE_KEYS,
} satisfies Record<string, readonly string[]>;

export const ROLES = Object.keys(ROLE_PRESETS) as Role[];

export const ROLE_NAMES: Readonly<Record<Role, string>> = {
  garson: 'SETTINGS.RESTAURANT_PAGE.ROLE_GARSON',
  kasa: 'SETTINGS.RESTAURANT_PAGE.ROLE_KASA',
  yonetici: 'SETTINGS.RESTAURANT_PAGE.ROLE_YONETICI',
};

type Permissions = Readonly<Record<string, unknown>>;

/** Older records say 1 for yes, and some have their permissions in a map of their own. */
export const isOn = (record: Permissions, key: string): boolean => !!(record[key] ?? isMapped(record, key));

const isMapped = ({ permissions }: Permissions, key: string): boolean =>
  recordOf(permissions)?.[key] === true;

export const countOn = (record: Permissions, keys = VISIBLE_KEYS): number =>
  keys.filter((key) => isOn(record, key)).length;

/** Whoever may change how the business works. */
export const isAdmin = (record: Permissions): boolean =>
  isOn(record, 'ayarlara_gir') || isOn(record, 'genel_ayarlar');

export function applyPreset<T extends Permissions>(record: T, role: Role): T {
  const keys: readonly string[] = ROLE_PRESETS[role];
  return { ...record, ...Object.fromEntries(VISIBLE_KEYS.map((key) => [key, keys.includes(key)])) };
}

export function matchPreset(record: Permissions): Role | null {
  const isRole = (role: Role) => {
    const keys: readonly string[] = ROLE_PRESETS[role];
    return VISIBLE_KEYS.every((key) => isOn(record, key) === keys.includes(key));
  };
  return ROLES.find(isRole) ?? null;
}

/** All permissions of a group, or none when it has them all. */
export function toggleGroup<T extends Permissions>(record: T, group: PermissionGroup): T {
  const keys = keysOf(group);
  const on = countOn(record, keys) < keys.length;
  return { ...record, ...Object.fromEntries(keys.map((key) => [key, on])) };
}

/** The whole record of a member, who may do nothing that it does not say. */
export function mergeWithDefaults(record: Partial<Personnel>): Personnel {
  const permissions = PERMISSION_KEYS.map((key) => [key, isMapped(record, key)]);
  return { email: '', ...Object.fromEntries(permissions), ...record };
}
