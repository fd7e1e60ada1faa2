/**
 * Lists the sectors a business can have and narrows an untyped setting to one of them; the match
 * is exact, so 'Retail' or a missing value gives 'restaurant'.
 */
export type BusinessSector = 'restaurant' | 'retail' | 'cosmetics_store' | 'beauty_salon';

export const BUSINESS_SECTORS: readonly BusinessSector[] = [
  'restaurant',
  'retail',
  'cosmetics_store',
  'beauty_salon',
];

export const DEFAULT_SECTOR: BusinessSector = 'restaurant';

/** The business setting that holds the sector. */
export const SECTOR_SETTING_KEY = 'ui_business_sector';

export function normalizeSector(value: unknown): BusinessSector {
  return BUSINESS_SECTORS.find((sector) => sector === value) ?? DEFAULT_SECTOR;
}
