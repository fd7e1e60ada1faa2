import { CASH, PAYMENT_METHODS, indexesOf } from '../payment-methods';
import type { OnlinePlatform } from './platform-desk';

/** Under which name the payment methods know each platform. */
const FAMILIES: Readonly<Record<OnlinePlatform, string>> = {
  deliveryhero: 'yemeksepeti',
  trendyol: 'trendyol',
  getir: 'getir',
  fuudy: 'fuudy',
  migrosyemek: 'migrosyemek',
  reztoran: 'duzeradi_rckhub',
};

/** What a guest may have paid with on the platform. */
export const allowedIndexesFor = (platform: OnlinePlatform): Set<number> =>
  indexesOf((method) => method.online && !!method.allowed_for_platforms?.includes(FAMILIES[platform]));

/** What can be paid with at the door or at the till. */
export const onDeliveryAllowedIndexes = (): Set<number> => indexesOf(({ online }) => !online);

/** The platform's own payment. */
export const primaryIndexFor = (platform: OnlinePlatform): number =>
  PAYMENT_METHODS.findIndex(({ platform_group }) => platform_group === FAMILIES[platform]);

/** With what the guest pays at the door, who wants to pay with `index`, or nobody knows with what. */
export const doorIndex = (index: number | null): number =>
  index !== null && onDeliveryAllowedIndexes().has(index) ? index : CASH.index;

/** Under what the money of a guest is booked who has paid there with `index`, or with nobody knows what. */
export const resolveCloseIndex = (platform: OnlinePlatform, index: number | null): number =>
  index !== null && allowedIndexesFor(platform).has(index) ? index : primaryIndexFor(platform);
