import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { checkTotals, orderedAfterDiscount } from '../../checks/check-totals';
import { savedDiscount } from '../../checks/discount';
import { roundMoney } from '../../core/formats/round-money';
import { CheckReading, checkOf } from '../books/check-reading';

/**
 * The check without what was ordered since its payment began. An amount off belongs to what stood there when it was given, also
 * where another till has given it since.
 */
export function withoutLateOrders(check: Adisyon, reading?: CheckReading): Adisyon {
  const isKnown = (item: AdisyonItem) =>
    !isActive(item) || !item.unique_id || !!reading?.lineIds.includes(item.unique_id);
  if (!reading || check.items.every(isKnown)) return check;
  const before = checkOf(reading);
  const amountBefore = checkTotals(before).discountOnCheck;
  const [was, now] = [savedDiscount(before), savedDiscount(check)];
  const isSame = now.value === amountBefore || (now.value === was.value && now.fixedTotal === was.fixedTotal);
  const isNew = now.type === 'amount' && now.value > 0 && !isSame;
  if (isNew && !discountWithLateOrders(check, reading)) return check;
  const amount = isNew ? now.value : amountBefore;
  const discount =
    now.type === 'amount' && check.discount ? { ...check.discount, amount, t: 0 } : check.discount;
  return { ...check, items: check.items.filter(isKnown), discount, total_price: 0 };
}

/**
 * An amount off keeps a check at its new total. What it takes off, and the total with what was ordered since its payment began;
 * null where that costs its price already.
 */
export function discountWithLateOrders(
  check: Adisyon,
  reading?: CheckReading,
): { amount: number; total: number } | null {
  const { value, fixedTotal } = savedDiscount(check);
  const before = reading ? orderedAfterDiscount(checkOf(reading)) : 0;
  const late = orderedAfterDiscount(check) - before;
  if (!reading || !fixedTotal || late < 0.01) return null;
  return { amount: roundMoney(value + before), total: roundMoney(fixedTotal + late) };
}
