/** The types of the saloons and orders that stand for an online platform. */
export const ONLINE_PLATFORM_TYPES: ReadonlySet<string> = new Set([
  'yemeksepeti',
  'deliveryhero',
  'getir',
  'getir_carsi',
  'trendyol',
  'migrosyemek',
  'fuudy',
  'fuudy_market',
  'gofody',
  'duzeradi',
  'ubereats',
  'wix',
  'oplatform',
  'passo',
  'reztoran',
]);

/** What marks a desk or an order as one of a platform. */
export const PLATFORM_FLAG_FIELDS = [
  'is_trendyol',
  'is_getir',
  'is_migrosyemek',
  'is_fuudy',
  'is_deliveryhero',
  'is_yemeksepeti',
] as const;

export function isOnlinePlatformType(record: { type?: unknown } | null | undefined): boolean {
  return ONLINE_PLATFORM_TYPES.has(String(record?.type ?? '').trim());
}

export function hasPlatformFlag(
  record: { [flag in (typeof PLATFORM_FLAG_FIELDS)[number]]?: unknown } | null | undefined,
): boolean {
  return PLATFORM_FLAG_FIELDS.some((flag) => record?.[flag] === true);
}
