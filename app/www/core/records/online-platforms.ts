/** The types of the saloons and orders that stand for an online platform. */
const ONLINE_PLATFORM_TYPES: ReadonlySet<string> = new Set([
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

export function isOnlinePlatformType(record: { type?: unknown } | null | undefined): boolean {
  return ONLINE_PLATFORM_TYPES.has(String(record?.type ?? '').trim());
}
