import { amountOf, isSet, listOf, recordOf, textOf } from '../../core/records/server-record';

/** A guest with a card of the business. */
export interface LoyaltyCustomer {
  _id: string;
  /** Digits; '' when the guest gave the number without showing it to the staff. */
  tel: string;
  tel_hidden: boolean;
  name: string;
  first_name: string;
  last_name: string;
  /** Stamps on the current card, and how many fill it. */
  stamp: number;
  punch_count: number;
  punch_active: boolean;
  /** Rewards that were earned and not taken yet. */
  open_prizes: number;
  is_new: boolean;
  /** What became of the gift to a new guest; null when there was none. */
  welcome: WelcomeGift | null;
  /** A gift in money that waits until the check comes to more than it. */
  welcome_pending: number;
}

export interface WelcomeGift {
  applied: boolean;
  isPercent: boolean;
  amount: number;
  reason: string;
}

/** A full card: the guest chooses one of the gifts. */
export interface LoyaltyPrize {
  _id: string;
  /** The stamp that earned it. */
  count: number;
  gifts: readonly LoyaltyGift[];
}

export interface LoyaltyGift {
  item_id: string;
  item_name: string;
}

/** Null for what is no customer. A hidden number stays on the server. */
export function readLoyaltyCustomer(value: unknown): LoyaltyCustomer | null {
  const record = recordOf(value);
  const _id = textOf(record?.['_id']);
  if (!record || !_id) return null;
  const tel_hidden = isSet(record['tel_hidden']);
  const welcome = recordOf(record['welcome']);
  return {
    _id,
    tel: tel_hidden ? '' : textOf(record['tel']),
    tel_hidden,
    name: textOf(record['name']),
    first_name: textOf(record['first_name']),
    last_name: textOf(record['last_name']),
    stamp: amountOf(record['stamp']),
    punch_count: amountOf(record['punch_count']),
    punch_active: isSet(record['punch_active']),
    open_prizes: amountOf(record['open_prizes']),
    is_new: isSet(record['is_new']),
    welcome: welcome && {
      applied: isSet(welcome['applied']),
      isPercent: welcome['discount_type'] === 'percent',
      amount: amountOf(welcome['amount']),
      reason: textOf(welcome['reason']),
    },
    welcome_pending: amountOf(record['welcome_pending']),
  };
}

export const readLoyaltyPrizes = (value: unknown): LoyaltyPrize[] =>
  listOf(value).map((prize) => {
    const record = recordOf(prize);
    return {
      _id: textOf(record?.['_id']),
      count: amountOf(record?.['count']),
      gifts: listOf(record?.['gifts']).map((gift) => ({
        item_id: textOf(recordOf(gift)?.['item_id']),
        item_name: textOf(recordOf(gift)?.['item_name']),
      })),
    };
  });

/** As one reads a number of ten digits. */
export const displayTel = (tel: string): string =>
  /^\d{10}$/.test(tel) ? tel.replace(/(...)(...)(..)(..)/, '$1 $2 $3 $4') : tel;

/** Enough to greet the guest, and no more than others may read on the screen. */
export function shortName({ name, tel }: LoyaltyCustomer): string {
  const words = name.split(/\s+/).filter(Boolean);
  const last = words.length > 1 ? ` ${words.at(-1)!.charAt(0).toLocaleUpperCase('tr')}.` : '';
  return words.length ? words[0] + last : displayTel(tel);
}
