/** How big a number or a name stands on paper and on the pickup board. */
export const TEXT_SIZES = ['normal', 'buyuk', 'cok_buyuk'] as const;
export type TextSize = (typeof TEXT_SIZES)[number];

export const BACKGROUND_PATTERNS = ['off', 'general', 'restaurant', 'beauty', 'retail'] as const;
export type BackgroundPattern = (typeof BACKGROUND_PATTERNS)[number];

export const SALOON_OCCUPANCY_STYLES = ['off', 'line', 'dots'] as const;
export type SaloonOccupancyStyle = (typeof SALOON_OCCUPANCY_STYLES)[number];

/** Where a business counts its days, unless it says otherwise. */
export const USUAL_ZONE = 'Europe/Istanbul';

/** From this amount on, a sale on a payment terminal needs an invoice. */
export const DEFAULT_FATURA_LIMIT = 12_000;
