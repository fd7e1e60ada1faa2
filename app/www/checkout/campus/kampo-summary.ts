import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { CheckIdentity, openedAt, sameCheck } from '../../checks/check-identity';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { isKampoDiscountReason, savedDiscount } from '../../checks/discount';
import { getItemKeyCandidates } from '../../checks/line-flags';
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, amountOf, listOf, recordOf, textOf } from '../../core/records/server-record';
import { KampoCheck, KampoIdentity, KampoMode, KampoRight } from './kampo-records';

/** A line as the campus service is told of it. */
export interface KampoLine extends ServerRecord {
  key: string;
  name: string;
  price: number;
  count: number;
  /** In how many containers the campus serves it; null for what it does not pay. */
  kampo_kap: number | null;
}

/** What the campus dialog has to know of a desk, from the reading right before. */
export interface KampoDeskSummary extends KampoCheck {
  /** Rights take something off the check, or each pays one meal. */
  mod: Exclude<KampoMode, 'bakiye'>;
  deskId: string;
  deskName: string;
  total: number;
  /** What is still to be paid. */
  remaining: number;
  lines: readonly KampoLine[];
  /** The rights that are on the check already. */
  rights: readonly KampoRight[];
  /** Another discount: none, one that somebody has given, or a campus discount of before people were written down. */
  otherDiscount: 'none' | 'given' | 'campus';
  /** Guests may pay from a balance. */
  allowsBalanceCode: boolean;
}

export function kampoSummary(
  desk: Desk,
  { isDirect, allowsBalanceCode }: { isDirect: boolean; allowsBalanceCode: boolean },
): KampoDeskSummary {
  const { _id, name, adisyon } = desk;
  const { basketTotal, remainingTotal } = checkTotals(adisyon);
  const rights = kampoRights({ adisyon });
  const discount = savedDiscount(adisyon);
  const isCampus = isKampoDiscountReason(textOf(adisyon.discount?.['why']));
  const otherDiscount = isCampus ? (rights.length ? 'none' : 'campus') : discount.value ? 'given' : 'none';
  return {
    mod: isDirect ? 'kapli' : 'indirim',
    deskId: _id,
    deskName: name.trim(),
    ...kampoCheckOf(desk),
    total: basketTotal,
    remaining: remainingTotal,
    lines: adisyon.items.filter(isActive).map(lineOf),
    rights,
    otherDiscount,
    allowsBalanceCode,
  };
}

export const kampoCheckOf = (desk: Desk): KampoCheck => ({
  adisyon_no: textOf(desk.adisyon['number']) || textOf(desk.adisyon['order_number']),
  adisyon_acilis: openedAt(desk) || 0,
});

/** As the log and the books know it; null where nobody has written it down. */
export function identityOf({ adisyon_no, adisyon_acilis = 0 }: Partial<KampoCheck>): CheckIdentity | null {
  const number = Number(adisyon_no);
  return number ? { number, openedAt: adisyon_acilis } : null;
}

export const isSameAdisyon = (one: Partial<KampoCheck>, other: KampoCheck): boolean =>
  sameCheck(identityOf(one), identityOf(other));

/** Whether something was taken for an earlier check of the desk. */
export const isOfEarlierCheck = (taken: Partial<KampoCheck>, now: KampoCheck): boolean =>
  !!taken.adisyon_no && !!now.adisyon_no && !isSameAdisyon(taken, now);

export function kampoRights({ adisyon: { discount } }: Pick<Desk, 'adisyon'>): KampoRight[] {
  if (!isKampoDiscountReason(textOf(discount?.['why']))) return [];
  return listOf(discount?.['kampo'])
    .map(recordOf)
    .filter((right): right is KampoRight => !!textOf(right?.['request_id']))
    .map((right) => ({ ...right, tutar: amountOf(right.tutar) }));
}

/** "none", 0 and whatever else is no whole number mean that the campus does not pay the line. */
export function resolveKampoKap(line: ServerRecord): number | null {
  const count = Number(textOf(line['kampo_kap']));
  return Number.isInteger(count) && count > 0 ? count : null;
}

function lineOf(item: AdisyonItem): KampoLine {
  return {
    key: getItemKeyCandidates(item)[0] ?? '',
    name: item.name || 'Ürün',
    // Nobody pays for a treat.
    price: item.ikram ? 0 : item.price,
    count: item.count,
    kampo_kap: resolveKampoKap(item),
  };
}

/** Less than a cent is nothing. */
export const isCovered = (amount: number): boolean => amount <= 0.009;

/** What the rights of these people would take off, in their order, as far as something is left to pay. */
export function candidateAmounts(
  candidates: readonly Pick<KampoIdentity, 'indirimTutari'>[],
  remaining: number,
): number[] {
  let left = remaining;
  return candidates.map(({ indirimTutari }) => {
    const amount = Math.max(0, roundMoney(Math.min(indirimTutari ?? 0, left)));
    left = roundMoney(left - amount);
    return amount;
  });
}

/** What the service is asked to take, beside who pays. */
export function mealPayBody(summary: KampoDeskSummary, mod: KampoMode): ServerRecord {
  const { lines, deskId: order_number, total, remaining, rights } = summary;
  const basket = { sepet: lines, order_number };
  if (mod === 'indirim')
    return { ...basket, mod, sepet_toplam: total, kalan_tutar: remaining, hak_sirasi: rights.length + 1 };
  const fromBalance = mod === 'bakiye' && { kismi_bakiye: true, burs_kullanma: true };
  return { ...basket, sepet_toplam: remaining, ...fromBalance };
}
