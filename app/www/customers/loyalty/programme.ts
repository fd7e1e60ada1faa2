import { amountOf, isSet, listOf, recordOf, textOf } from '../../core/records/server-record';

/** What guests get for coming, as the owner sets it up. */
export interface LoyaltySettings {
  welcome: LoyaltyWelcome;
  punch: LoyaltyPunch;
}

export interface LoyaltyWelcome {
  active: boolean;
  /** Until an amount has been saved, nobody gets a discount. */
  saved: boolean;
  amount: number;
  discount_type: DiscountType;
}

export type DiscountType = 'percent' | 'price';

/** The stamp card. */
export interface LoyaltyPunch {
  active: boolean;
  /** Stamps that fill it; 0 until it is set. */
  count: number;
  /** Each of these brings a stamp. */
  items: readonly LoyaltyPunchItem[];
  campaigns: readonly LoyaltyCampaign[];
}

export interface LoyaltyPunchItem {
  _id: string;
  name: string;
}

export interface LoyaltyCampaign {
  _id: string;
  /** The stamp that earns one of the gifts; 0 until it is set. */
  count: number;
  gifts: readonly LoyaltyGift[];
}

export interface LoyaltyGift {
  _id: string;
  item_id: string;
  item_name: string;
}

/** One product, or all of a category or of a menu. */
export type LoyaltySource = 'item' | 'category' | 'menu';

export interface LoyaltyPick {
  source: LoyaltySource;
  id: string;
}

export const MOST_STAMPS = 999;
export const MOST_WELCOME = { percent: 100, price: 100_000 } as const;

export function readLoyaltySettings(data: unknown): LoyaltySettings {
  const [welcome, punch] = ['welcome', 'punch'].map((part) => recordOf(recordOf(data)?.[part]));
  return {
    welcome: {
      active: isSet(welcome?.['active']),
      saved: isSet(welcome?.['saved']),
      amount: amountOf(welcome?.['amount']),
      discount_type: welcome?.['discount_type'] === 'price' ? 'price' : 'percent',
    },
    punch: {
      active: isSet(punch?.['active']),
      count: amountOf(punch?.['count']),
      items: readItems(punch?.['items']),
      campaigns: inOrder(listOf(punch?.['campaigns']).map(readCampaign)),
    },
  };
}

export const readItems = (items: unknown): LoyaltyPunchItem[] =>
  listOf(items).map((item) => ({
    _id: textOf(recordOf(item)?.['_id']),
    name: textOf(recordOf(item)?.['name']),
  }));

export const readGifts = (gifts: unknown): LoyaltyGift[] =>
  listOf(gifts).map((gift) => ({
    _id: textOf(recordOf(gift)?.['_id']),
    item_id: textOf(recordOf(gift)?.['item_id']),
    item_name: textOf(recordOf(gift)?.['item_name']),
  }));

export const readCampaign = (campaign: unknown): LoyaltyCampaign => ({
  _id: textOf(recordOf(campaign)?.['_id']),
  count: amountOf(recordOf(campaign)?.['count']),
  gifts: readGifts(recordOf(campaign)?.['gifts']),
});

/** As a guest earns them; those without a stamp come last. */
export const inOrder = (campaigns: readonly LoyaltyCampaign[]): LoyaltyCampaign[] =>
  [...campaigns].sort((a, b) => (a.count || Infinity) - (b.count || Infinity) || 0);

/** What somebody typed or stepped to, as a whole number from 1. */
export const stampOf = (value: number): number => Math.max(1, Math.round(value || 1));

/** Why a gift can't wait at this stamp: the end of a text's key, or '' when it can. */
export function wrongStamp({ count, campaigns }: LoyaltyPunch, id: string, stamp: number): string {
  if (count < 1) return 'PUNCH_COUNT_REQUIRED';
  const isTaken = campaigns.some((other) => other._id !== id && other.count === stamp);
  return isTaken ? 'DUPLICATE_CAMPAIGN_COUNT' : '';
}
