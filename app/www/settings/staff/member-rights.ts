import { holdsPermission } from '../../core/permissions/permission.service';
import {
  AnyPermission,
  KEPT_PERMISSIONS,
  PERMISSION_GROUPS,
  Permission,
  PermissionGroup,
} from '../../core/permissions/permissions';
import { ServerRecord } from '../../core/records/server-record';
import { Personnel } from '../../core/session/session-records';

/** Those that can be chosen. */
export const VISIBLE_KEYS: readonly Permission[] = PERMISSION_GROUPS.flatMap(({ keys }) => keys);
export const PERMISSION_KEYS = [...VISIBLE_KEYS, ...KEPT_PERMISSIONS];

export type Role = keyof typeof ROLE_PRESETS;

/** What most people in a role need, in the order in which the roles are offered. */
export const ROLE_PRESETS = {
  garson: ['siparis_girme', 'adisyon_cikarma', 'onden', 'mars', 'bekle', 'tasima', 'yeni_masa'],
  kasa: [
    ...(['siparis_girme', 'adisyon_cikarma', 'urun_ikram', 'onden', 'mars', 'bekle', 'tasima'] as const),
    ...(['tasima_urun', 'masa_kapama', 'masa_duzenle', 'yeni_masa', 'iskonto', 'kasa_aktarma'] as const),
    ...(['gunsonu_al', 'musteri_listesi'] as const),
  ],
  yonetici: VISIBLE_KEYS,
} satisfies Record<string, readonly Permission[]>;

export const ROLES = Object.keys(ROLE_PRESETS) as Role[];

export const ROLE_NAMES: Readonly<Record<Role, string>> = {
  garson: 'SETTINGS.RESTAURANT_PAGE.ROLE_GARSON',
  kasa: 'SETTINGS.RESTAURANT_PAGE.ROLE_KASA',
  yonetici: 'SETTINGS.RESTAURANT_PAGE.ROLE_YONETICI',
};

export const countOn = (record: ServerRecord, keys: readonly AnyPermission[] = VISIBLE_KEYS): number =>
  keys.filter((key) => holdsPermission(record, key)).length;

/** Whoever may change how the business works. */
export const isAdmin = (record: ServerRecord): boolean =>
  holdsPermission(record, 'ayarlara_gir') || holdsPermission(record, 'genel_ayarlar');

export function applyPreset<T extends ServerRecord>(record: T, role: Role): T {
  const keys: readonly Permission[] = ROLE_PRESETS[role];
  return { ...record, ...Object.fromEntries(VISIBLE_KEYS.map((key) => [key, keys.includes(key)])) };
}

export function matchPreset(record: ServerRecord): Role | null {
  const isRole = (role: Role) => {
    const keys: readonly Permission[] = ROLE_PRESETS[role];
    return VISIBLE_KEYS.every((key) => holdsPermission(record, key) === keys.includes(key));
  };
  return ROLES.find(isRole) ?? null;
}

/** All permissions of a group, or none when it has them all. */
export function toggleGroup<T extends ServerRecord>(record: T, { keys }: PermissionGroup): T {
  const on = countOn(record, keys) < keys.length;
  return { ...record, ...Object.fromEntries(keys.map((key) => [key, on])) };
}

/** The whole record of a member, who may do nothing that it does not say. */
export function mergeWithDefaults(record: Partial<Personnel>): Personnel {
  const permissions = PERMISSION_KEYS.map((key) => [key, holdsPermission(record, key)]);
  return { email: '', ...Object.fromEntries(permissions), ...record };
}
