import { roundMoney } from '../core/formats/round-money';
import type { Adisyon } from './adisyon';
import { applyDiscount } from './adisyon-discount';
import { AdisyonItem, currentLineTotal } from './adisyon-item';

/**
 * What the guests still owe: the open lines, less the discount and what they paid online. A check that came
 * without its lines has its total from the server.
 */
export function calculateDeskRemainingTotal(adisyon: Adisyon, total = discountedTotal(adisyon)): number {
  const paidOnline = adisyon.online_pays.reduce((sum, { amount }) => sum + amount, 0);
  return Math.max(0, roundMoney(total - paidOnline));
}

function discountedTotal(adisyon: Adisyon): number {
  const { items, discount } = adisyon;
  const isExempt = adisyon.diplomatik_discounted || !!adisyon.diplomatik_discount;
  const lineTotal = isExempt ? exemptLineTotal : currentLineTotal;
  const sumOf = (lines: readonly AdisyonItem[]) => lines.reduce((sum, item) => sum + lineTotal(item), 0);
  const owed = owedItems(items);
  const total = sumOf(owed);
  // On an exempt check these two stand for the exemption itself.
  const isExemption = isExempt && discount?.type === 'percent' && [50, 100].includes(discount.amount);
  if (!discount || isExemption) return total;
  return applyDiscount(discount, total, sumOf(owed.filter((item) => !item.not_discount)));
}

/** A line that reached the server twice is owed once. */
function owedItems(items: readonly AdisyonItem[]): AdisyonItem[] {
  const seen = new Set<string>();
  return items.filter((item) => {
    if (item.canceled || item.deleted || item.is_paid || seen.has(item.unique_id)) return false;
    if (item.unique_id) seen.add(item.unique_id);
    return true;
  });
}

const exemptLineTotal = ({ ikram, multiple_item, price, count }: AdisyonItem): number =>
  ikram ? 0 : multiple_item ? price : price * count;
