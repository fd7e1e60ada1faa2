import { roundMoney } from '../core/formats/round-money';
import { amountOf, firstPresent, numberOf, recordOf, recordsOf, textOf } from '../core/records/server-record';
import type { Adisyon, DeliveryPlatform } from './adisyon';

/** A discount on the whole check as the server keeps it. Its further fields stay as they came. */
export interface AdisyonDiscount {
  /** "percent", or any other kind for an amount. */
  type: string;
  amount: number;
  /** The new total that an amount discount has set; 0 for none. */
  t: number;
  /** What of it somebody gave as an amount; 0 where they named the new total. */
  given: number;
  [field: string]: unknown;
}

/** The discount in force. */
export interface DiscountState {
  type: 'percentage' | 'amount';
  /** Percent or money as entered; 0 for no discount. */
  value: number;
  /** The new total that an amount discount keeps, whatever is ordered after it. */
  fixedTotal: number | null;
  /** What comes off at least, whatever is taken off the check: what people gave as an amount. */
  given: number;
  reason: string;
}

/** Takes VAT out of the prices: all of it for diplomats, half where the buyer withholds it. */
export type ExemptionType = 'diplomatik' | 'tevkifat';

export interface Exemption {
  type: ExemptionType;
  reason: string;
  /** What the check came to before. */
  total_orj: number;
  total: number;
  price: number;
}

/** A discount to be applied, approved or saved. */
export interface DiscountIntent {
  category: 'normal' | ExemptionType;
  type: DiscountState['type'];
  value: number;
  /** What it takes off in money. */
  amount: number;
  reason: string | null;
  fixedTotal?: number;
  /** Beside a new total; an amount without one was given as it is. */
  given?: number;
}

export const NO_DISCOUNT: DiscountState = {
  type: 'percentage',
  value: 0,
  fixedTotal: null,
  given: 0,
  reason: '',
};

/** The loyalty service's gift to a new guest. */
const WELCOME_DISCOUNT_REASON = 'Hoşgeldin';
/** A student's or employee's meal right, spent on this check. */
export const KAMPO_DISCOUNT_REASON = 'Kampo ödemesi';

const isReason = (wanted: string) => (reason: string) =>
  reason.trim().toLocaleLowerCase('tr') === wanted.toLocaleLowerCase('tr');

export const isWelcomeDiscountReason = isReason(WELCOME_DISCOUNT_REASON);
export const isKampoDiscountReason = isReason(KAMPO_DISCOUNT_REASON);

/** A gift and a meal right are worth their amount, whatever is ordered after them. */
const keepsItsAmount = (reason: string): boolean =>
  isWelcomeDiscountReason(reason) || isKampoDiscountReason(reason);

/** Null for what is no discount. One without a kind is an amount. */
export function readDiscount(value: unknown): AdisyonDiscount | null {
  const record = recordOf(value);
  const kind = kindOf(value);
  if (!record || isExemption(kind)) return null;
  const type = kind === '%' ? 'percent' : kind || 'amount';
  // Beside its percent a discount may say what it took off.
  const names =
    type === 'percent'
      ? ['yuzde', 'tutar', 'amount', 'discount', 'value']
      : ['amount', 'tutar', 'discount', 'value', 'yuzde'];
  const amount = amountOf(numberOf(firstPresent(record, ...names)));
  return kind || amount
    ? { ...record, type, amount, t: amountOf(record['t']), given: amountOf(record['given']) }
    : null;
}

/** The first of these records that is an exemption: older checks keep it among the discounts. */
export function readExemption(...values: unknown[]): Exemption | null {
  const value = values.find((one) => isExemption(kindOf(one)));
  const record = recordOf(value);
  return (
    record && {
      type: kindOf(value) as ExemptionType,
      reason: discountReason(record),
      total_orj: amountOf(record['total_orj']),
      total: amountOf(record['total']),
      price: amountOf(record['price']),
    }
  );
}

export const isExempt = (check: Adisyon): boolean =>
  check.diplomatik_discounted || !!check.diplomatik_discount;

/** The saved discount as it is in force. */
export function savedDiscount(check: Adisyon): DiscountState {
  const { discount } = check;
  if (!discount?.amount || standsForExemption(discount, check)) return NO_DISCOUNT;
  const { type, amount: value, t, given } = discount;
  const reason = discountReason(discount);
  if (type === 'percent') return { ...NO_DISCOUNT, value, reason };
  const keepsTotal = t > 0 && !keepsItsAmount(reason) && !check.delivery_platform;
  return keepsTotal
    ? { type: 'amount', value, fixedTotal: t, given, reason }
    : { type: 'amount', value, fixedTotal: null, given: value, reason };
}

/** What of a discount was given here, on what was added to a delivery platform's order. */
export function discountGivenHere({ type, value }: DiscountState, platform: DeliveryPlatform): number {
  if (type !== 'amount' || platform.discount === null) return 0;
  return Math.max(0, roundMoney(value - platform.discount));
}

/** What a platform has sold keeps its price: a discount of one's own takes off no more than the dishes that were `added`. */
export function limitedToAdded(
  discount: DiscountState,
  platform: DeliveryPlatform | null,
  added: number,
): DiscountState {
  if (!platform || platform.discount === null || discount.type !== 'amount') return discount;
  return { ...discount, value: Math.min(discount.value, roundMoney(platform.discount + added)) };
}

/** The same discount once an exemption has come or gone, and the check comes to `now` without a discount, not to `before`. */
export function underOtherExemption(
  discount: DiscountState,
  { before, now }: { before: number; now: number },
): DiscountState {
  const { value, fixedTotal, given } = discount;
  if (!fixedTotal || before === now) return discount;
  // What was ordered after the discount costs the guests nothing, so no VAT comes off for it.
  const known = ((fixedTotal + (given || value)) * now) / before;
  if (given) {
    const addedSince = (Math.max(0, value - given) * now) / before;
    // A total of 0 would stand for none.
    const total = Math.max(0.01, roundMoney(known - given));
    return { ...discount, value: roundMoney(given + addedSince), fixedTotal: total };
  }
  // The guests were told this total, unless they owe less by now.
  const off = roundMoney(known - fixedTotal);
  return fixedTotal < now ? { ...discount, value: off > 0 ? off : value } : NO_DISCOUNT;
}

/**
 * What a discount takes off `base`. A percent spares the lines that are excluded from discounts. Of an amount guests owe the
 * new total, or what stands there less what was given, whichever is less: so it outlives a dish that is taken off.
 */
export function getCalculatedDiscountAmount(
  { type, value, fixedTotal, given }: DiscountState,
  base: number,
  discountable = base,
): number {
  if (base <= 0 || value <= 0) return 0;
  if (type === 'percentage') return (discountable * Math.min(value, 100)) / 100;
  return Math.min(fixedTotal ? Math.max(given, base - fixedTotal) : value, base);
}

/** `amount` is what comes off by now. Null for none, also when the server takes something off without telling why. */
export function discountIntent(
  { type, value, fixedTotal, given, reason }: DiscountState,
  amount: number,
): DiscountIntent | null {
  if (value <= 0 || amount <= 0) return null;
  const intent = { category: 'normal', type, amount, reason: reason.trim() || null } as const;
  return fixedTotal ? { ...intent, value: amount, fixedTotal, given } : { ...intent, value };
}

/** Whether a check has the discount by now. */
export const isInForce = (intent: DiscountIntent, { type, value, reason }: DiscountState): boolean =>
  type === intent.type && value === intent.value && reason === (intent.reason ?? '');

/** A percentage that would pass for the exemption beside it is given as the money that it is. */
export function toldFromExemption(intent: DiscountIntent): DiscountIntent {
  const { category, type, value, amount } = intent;
  const passesForIt = category !== 'normal' && type === 'percentage' && isPercentOf(category, value);
  return passesForIt ? { ...intent, type: 'amount', value: amount } : intent;
}

/** What is in force once an intent is applied. */
export function discountState(intent: DiscountIntent): DiscountState {
  const { type, value, reason, fixedTotal = 0 } = intent;
  const keepsTotal = type === 'amount' && fixedTotal > 0 && !keepsItsAmount(reason ?? '');
  return {
    type,
    value,
    reason: reason ?? '',
    fixedTotal: keepsTotal ? fixedTotal : null,
    given: givenIn(intent),
  };
}

/** What of a discount was given as an amount. */
export const givenIn = ({ type, value, fixedTotal, given }: DiscountIntent): number =>
  type === 'amount' ? (given ?? (fixedTotal ? 0 : value)) : 0;

/** Who got how much off, for the rows below the discount; `staff` names a meal right without a name. */
export function discountBreakdown(
  discount: AdisyonDiscount | null,
  staff: string,
): { label: string; amount: number | null }[] {
  const rowsOf = (list: unknown) =>
    recordsOf(list).map((row) => ({ label: textOf(row['ad']), amount: numberOf(row['tutar']) }));
  const rights = rowsOf(discount?.['kampo']);
  if (rights.length) return rights.map((row) => ({ ...row, label: `${row.label || staff} · Kampo` }));
  const details = rowsOf(discount?.['detay']);
  if (details.length) return details.filter(({ label }) => label);
  const label = textOf(discount?.['why']);
  return label ? [{ label, amount: null }] : [];
}

const kindOf = (value: unknown): string => {
  const record = recordOf(value);
  return textOf(record?.['type']) || textOf(record?.['discount_type']);
};

const isExemption = (kind: string): boolean => kind === 'diplomatik' || kind === 'tevkifat';

const discountReason = (discount: Readonly<Record<string, unknown>>): string =>
  textOf(discount['why']) || textOf(discount['reason']) || textOf(discount['neden']);

/** On an exempt check all of the VAT, or half of it, may stand among the discounts once more. */
const standsForExemption = ({ type, amount }: AdisyonDiscount, check: Adisyon): boolean =>
  type === 'percent' && isExempt(check) && isPercentOf(check.diplomatik_discount?.type, amount);

const isPercentOf = (exemption: ExemptionType | undefined, percent: number): boolean =>
  (percent === 100 && exemption !== 'tevkifat') || (percent === 50 && exemption !== 'diplomatik');
