import { roundMoney } from '../core/formats/round-money';
import type { Adisyon } from './adisyon';
import { PayableLine, UnsavedFacts, payableLines } from './check-totals';
import type { DiscountIntent } from './discount';
import { persistedDeskDiscount } from './discount-requests';
import { countOf, getItemKeyCandidates } from './line-flags';
import { PricedLine, getItemLineTotal } from './line-totals';

/** One portion of a line, to be paid by itself. */
export interface PartialPayableUnit {
  selectionKey: string;
  /** The line, as the server knows it. */
  sourceKey: string;
  item: PricedLine;
  amount: number;
  /** Without any discount; a price that was typed for the line counts. */
  originalAmount: number;
}

const SEPARATOR = '__unit__';

/** All that is still open, portion by portion. Paying every one of them comes to the check's net. */
export const getPartialPayableUnitItems = (check: Adisyon, unsaved?: UnsavedFacts): PartialPayableUnit[] =>
  payableLines(check, unsaved)
    .flatMap(unitsOf)
    .filter(({ amount }) => amount > 0);

function unitsOf({ line, amount }: PayableLine): PartialPayableUnit[] {
  const [sourceKey] = getItemKeyCandidates(line);
  if (!sourceKey) return [];
  const units = Math.max(1, Math.floor(countOf(line)));
  const originals = splitEvenly(getItemLineTotal(line), units);
  return splitEvenly(amount, units).map((share, i) => ({
    selectionKey: `${sourceKey}${SEPARATOR}${i}`,
    sourceKey,
    item: line,
    amount: share,
    originalAmount: originals[i],
  }));
}

/**
 * What the chosen units come to on a check of which `owed` is left to pay, less a discount on them alone. Null when one of
 * them is not open any more.
 */
export function selectedUnitsTotal(
  units: readonly PartialPayableUnit[],
  selectionKeys: readonly string[],
  owed: number,
  discount: DiscountIntent | null,
): number | null {
  const chosen = pickUnits(units, selectionKeys);
  if (chosen.length < selectionKeys.length) return null;
  // Guests who pay by phone pay for no line in particular.
  const total = Math.min(sum(chosen, 'amount'), owed);
  return Math.max(0, roundMoney(total - (discount?.amount ?? 0)));
}

export const pickUnits = (units: readonly PartialPayableUnit[], selectionKeys: readonly string[]) =>
  units.filter(({ selectionKey }) => selectionKeys.includes(selectionKey));

export function getPartialSourceKeyFromSelectionKey(selectionKey: string): string {
  const end = selectionKey.lastIndexOf(SEPARATOR);
  return end < 0 ? selectionKey : selectionKey.slice(0, end);
}

/** Splits an amount into equal shares; the first ones carry the odd cents. */
function splitEvenly(total: number, parts: number): number[] {
  const cents = Math.max(0, Math.round(roundMoney(total) * 100));
  const odd = cents % parts;
  return Array.from({ length: parts }, (_, i) => (Math.floor(cents / parts) + (i < odd ? 1 : 0)) / 100);
}

/** An extra discount on chosen units, as it travels with their payment: together with their share in the check's own. */
export function partialDiscountPayload(
  discount: DiscountIntent,
  units: readonly PartialPayableUnit[],
  staff: string,
) {
  const { type, reason } = discount;
  const total = Math.max(0, roundMoney(sum(units, 'amount') - discount.amount));
  const amount = roundMoney(sum(units, 'originalAmount') - total);
  const value = type === 'percentage' && discount.value > 0 ? discount.value : amount;
  const fields = persistedDeskDiscount({ category: 'normal', type, value, amount, reason }, { staff, total });
  const { user, why, t, yuzde, urun_ikram_servis_ekle } = fields;
  return {
    ...fields,
    effective_amount: amount,
    requested_amount: amount,
    requested_value: discount.value > 0 ? discount.value : amount,
    requested_type: fields.type,
    discount_meta: { type: fields.type, user, amount: value, why, t, yuzde, urun_ikram_servis_ekle },
  };
}

const sum = (units: readonly PartialPayableUnit[], field: 'amount' | 'originalAmount'): number =>
  units.reduce((total, unit) => total + unit[field], 0);
