import { amountOf, isSet, listOf, recordOf, textOf } from '../../core/records/server-record';

/** What the business promises its guests. */
export interface LoyaltyOffer {
  /** Stamps for a full card; 0 while there are no cards. */
  stamps: number;
  /** The names of all gifts, each once. */
  gifts: readonly string[];
  /** For a first order. */
  welcome: { isPercent: boolean; amount: number } | null;
}

export const NO_OFFER: LoyaltyOffer = { stamps: 0, gifts: [], welcome: null };

export function readLoyaltyOffer(settings: unknown): LoyaltyOffer {
  const [punch, welcome] = ['punch', 'welcome'].map((part) => recordOf(recordOf(settings)?.[part]));
  const gifts = listOf(punch?.['campaigns'])
    // Without a stamp nobody can earn it yet.
    .filter((campaign) => recordOf(campaign)?.['count'] !== 0)
    .flatMap((campaign) => listOf(recordOf(campaign)?.['gifts']))
    .map((gift) => textOf(recordOf(gift)?.['item_name']));
  const amount = amountOf(welcome?.['amount']);
  const isGiven = isSet(welcome?.['active']) && isSet(welcome?.['saved']) && amount > 0;
  return {
    stamps: isSet(punch?.['active']) ? amountOf(punch?.['count']) : 0,
    gifts: [...new Set(gifts.filter(Boolean))],
    welcome: isGiven ? { isPercent: welcome?.['discount_type'] === 'percent', amount } : null,
  };
}
