import { ServerRecord, isSet, textOf } from '../../core/records/server-record';
import type { DeskOrder } from './desk-order';

/** Whose order a desk holds, in the order in which a desk's marks are believed. */
export const ONLINE_PLATFORMS = [
  'deliveryhero',
  'trendyol',
  'getir',
  'migrosyemek',
  'fuudy',
  'reztoran',
] as const;
export type OnlinePlatform = (typeof ONLINE_PLATFORMS)[number];

/** Other names under which they stand in settings and on desks. */
const ALIASES: Readonly<Record<string, OnlinePlatform>> = {
  yemeksepeti: 'deliveryhero',
  trendyolyemek: 'trendyol',
  reztoranentegrasyon: 'reztoran',
};

/** The marks of a desk, and whose order each means. */
const MARKS: readonly (readonly [field: string, platform: OnlinePlatform])[] = [
  ...ONLINE_PLATFORMS.map((platform) => [`is_${platform}`, platform] as const),
  ['is_yemeksepeti', 'deliveryhero'],
];

const LABELS: Readonly<Record<OnlinePlatform, string>> = {
  deliveryhero: 'Yemeksepeti',
  trendyol: 'Uber Eats Trendyol Go',
  getir: 'Getir',
  migrosyemek: 'Migros Yemek',
  fuudy: 'Fuudy',
  reztoran: 'Reztoran',
};

export const deskPlatformLabel = (platform: OnlinePlatform): string => LABELS[platform];

export function platformKeyOf(name: unknown): OnlinePlatform | null {
  const key = textOf(name)
    .toLowerCase()
    .replace(/[\s_-]/g, '');
  return ONLINE_PLATFORMS.find((platform) => platform === key) ?? ALIASES[key] ?? null;
}

/** Ordered from outside, by a platform or by a guest's phone. */
export const isOnlineOrderDesk = (desk: ServerRecord): boolean =>
  ['notification_id', 'is_online', 'online_platform', ...MARKS.map(([field]) => field)].some((field) =>
    isSet(desk[field]),
  );

/** Under this name a desk has the order that its platform tells of, once the till knows it. */
export const DESK_ORDER = 'known_order';

export const orderOn = (desk: ServerRecord): DeskOrder | null =>
  (desk[DESK_ORDER] as DeskOrder | undefined) ?? null;

export const deskOnlinePlatform = (desk: ServerRecord): OnlinePlatform | null =>
  orderOn(desk)?.platform ??
  platformKeyOf(desk['online_platform']) ??
  MARKS.find(([field]) => isSet(desk[field]))?.[1] ??
  null;

/** Food that a platform has sold. Reservations come with a platform too, but their guests order here. */
export function isPlatformOrderDesk(desk: ServerRecord): boolean {
  const platform = deskOnlinePlatform(desk);
  return platform !== null && platform !== 'reztoran';
}

/** Whoever has ordered from a platform eats at home. */
export const isEatenElsewhere = (desk: ServerRecord): boolean => !!orderOn(desk) || isPlatformOrderDesk(desk);

/** The platform sold the line, so only the platform can change it. */
export const isLockedPlatformItem = (desk: ServerRecord, line: ServerRecord): boolean =>
  isPlatformOrderDesk(desk) && isPlatformProduct(line);

export const isPlatformProduct = (line: ServerRecord): boolean =>
  ONLINE_PLATFORMS.some((platform) => isSet(line[`${platform}_product`]));
