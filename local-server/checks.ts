import type { Check, Line } from './records.ts';

/** Brings the sums of a check up to date: its lines, its totals before and after the discount, the VAT in them. */
export function sumUp(check: Check): void {
  let listTotal = 0;
  let total = 0;
  let discountable = 0;
  let vat = 0;
  for (const line of check.items) {
    const listPrice = Number(line['price_orj'] ?? line['old_price'] ?? line.price) || line.price;
    line['total_price'] = isFree(line) ? 0 : cents(line.price * line.count);
    line['god_price'] = cents(listPrice * line.count);
    if (!isActive(line) || isFree(line)) continue;
    const amount = line['total_price'] as number;
    listTotal += line['god_price'] as number;
    total += amount;
    if (line['not_discount'] !== true) discountable += amount;
    const rate = Number(line['kdv']) || 0;
    vat += (amount * rate) / (100 + rate);
  }
  const discounted = afterDiscount(total, discountable, check.discount);
  check['god_price'] = cents(listTotal);
  check['total_price'] = cents(discounted);
  check['god_kdv'] = cents(vat);
  check['total_kdv'] = total > 0 ? cents((vat * discounted) / total) : 0;
}

/** A line that still has to be paid: not a divider, not cancelled, deleted or paid. */
export function isActive(line: Line): boolean {
  return !['cizgi', 'canceled', 'deleted', 'paid', 'is_paid'].some((flag) => line[flag]);
}

export function cents(amount: number): number {
  return Math.round((amount + Number.EPSILON) * 100) / 100;
}

function isFree(line: Line): boolean {
  return Boolean(line['ikram'] || line['is_ikram']);
}

function afterDiscount(total: number, discountable: number, discount: Check['discount']): number {
  if (!discount) return total;
  if (discount.type === 'percent') return total - (discountable * Math.min(discount.amount, 100)) / 100;
  if (discount.t) return Math.min(total, discount.t);
  return Math.max(0, total - discount.amount);
}
