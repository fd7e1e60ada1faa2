import type { Check, Discount, Exemption, Line } from './records.ts';

/** Brings the sums of a check up to date; every change of its lines, discounts or payments ends here. */
export function sumUp(check: Check): void {
  const sums = { list: 0, total: 0, discountable: 0, vat: 0 };
  for (const line of check.items) {
    const untaxed = exempt(line, check.diplomatik_discount);
    const withVat = cents((line.taxed_price ?? line.price) * line.count);
    const cost = isTreat(line) ? 0 : withVat - untaxed * line.count;
    line.total_price = cents(cost);
    line.god_price = cents((line.price_orj ?? line.price) * line.count);
    if (!isActive(line) || isTreat(line)) continue;
    sums.list += line.god_price;
    sums.total += cost;
    if (!line.not_discount) sums.discountable += cost;
    sums.vat += vatIn(withVat, line) - untaxed * line.count;
  }
  const discounted = afterDiscount(sums.total, sums.discountable, check.discount);
  const paidOnline = check.online_pays.reduce((sum, { amount }) => sum + amount, 0);
  check['god_price'] = cents(sums.list);
  check.total_price = cents(Math.max(0, discounted - paidOnline));
  check['god_kdv'] = cents(sums.vat);
  check['total_kdv'] = sums.total > 0 ? cents((sums.vat * discounted) / sums.total) : 0;
  check.merged_items = check.merged ? likeLinesAsOne(check.items) : [];
}

/** A line that still has to be paid: not a divider, not cancelled, deleted or paid. */
export function isActive(line: Line): boolean {
  return !['cizgi', 'canceled', 'deleted', 'paid', 'is_paid'].some((flag) => line[flag]);
}

/** Tills name a line by its id, by its place in the check, or by its product. */
export function hasKey(check: Check, line: Line, key: unknown): boolean {
  return [line.unique_id, `idx:${check.items.indexOf(line)}`, line._id].includes(String(key));
}

/** What the open lines cost before a discount. */
export function openTotal({ items }: Check): number {
  return cents(sum(items.filter(isActive).map((line) => line.total_price!)));
}

export function cents(amount: number): number {
  return Math.round((amount + Number.EPSILON) * 100) / 100;
}

function isTreat(line: Line): boolean {
  return Boolean(line.ikram || line['is_ikram']);
}

/** Takes the VAT out of a line's price, or puts it back, and answers how much of a unit's price that is. */
function exempt(line: Line, exemption: Exemption | null): number {
  const price = line.taxed_price ?? line.price;
  const isTaxed = !exemption || (exemption.type === 'diplomatik' && line.tip === 'Alkollü İçecek');
  const untaxed = isTaxed ? 0 : vatIn(price, line) * (exemption.type === 'tevkifat' ? 0.5 : 1);
  line.price = price - untaxed;
  if (untaxed) line.taxed_price = price;
  else delete line.taxed_price;
  return untaxed;
}

function vatIn(amount: number, { kdv = 0 }: Line): number {
  return (amount * kdv) / (100 + kdv);
}

function afterDiscount(total: number, discountable: number, discount: Discount | null): number {
  if (!discount) return total;
  if (discount.type === 'percent') return total - (discountable * Math.min(discount.amount, 100)) / 100;
  return discount.t && !keepsItsAmount(discount) ? Math.min(total, discount.t) : total - discount.amount;
}

/** Gifts are worth their amount, whatever is ordered after them; any other amount keeps the check at its new total. */
function keepsItsAmount({ why = '' }: Discount): boolean {
  return ['hoşgeldin', 'kampo ödemesi'].includes(why.trim().toLocaleLowerCase('tr'));
}

function likeLinesAsOne(lines: Line[]): Line[] {
  const alike = Map.groupBy(lines.filter(isActive), (line) =>
    [line._id, line.name, isTreat(line) ? line.price_orj : line.price, isTreat(line)].join(),
  );
  return [...alike.values()].map((group) => ({
    ...group[0]!,
    multiple_item: true,
    count: sum(group.map(({ count }) => count)),
    total_price: cents(sum(group.map((line) => line.total_price!))),
    god_price: cents(sum(group.map((line) => line.god_price!))),
    unique_ids: group.map((line) => line.unique_id),
    order_item_indices: group.map((line) => lines.indexOf(line)),
  }));
}

function sum(amounts: number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}
