import { newId } from './ids.ts';
import type { Check, Discount, Exemption, Line } from './records.ts';
import { Refusal } from './refusal.ts';

/** Brings the sums of a check up to date; every change of its lines, discounts or payments ends here. */
export function sumUp(check: Check): void {
  const total = { list: 0, vat: 0 };
  for (const line of check.items) {
    const untaxed = exempt(line, check.diplomatik_discount) * line.count;
    const cost = lineCost(line, check);
    line.total_price = cents(cost);
    line.god_price = cents((line.price_orj ?? line.price) * line.count);
    if (!isActive(line) || isTreat(line)) continue;
    total.list += line.god_price;
    total.vat += vatIn(cost + untaxed, line) - untaxed;
  }
  const cost = openCost(check);
  const discounted = afterDiscount(check);
  check['god_price'] = cents(total.list);
  check.total_price = Math.max(0, balanceOf(check));
  check['god_kdv'] = cents(total.vat);
  check['total_kdv'] = cost > 0 ? cents((total.vat * discounted) / cost) : 0;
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

/** A few cents are only another way of rounding. */
const ROUNDING = 0.05;

/** A count of 2.5 is two units: they share the line. */
type Units = Map<Line, number>;

/**
 * Marks what a part payment pays for. What is left of its lines stays open, and the paid part of a line gets one of
 * its own. `due` is what had to be paid; an extra discount takes the place of the check's.
 */
export function payUnits(
  check: Check,
  keys: string[],
  paid: number,
  extraDiscount: number,
): { items: Line[]; due: number } {
  const units = unitsPaid(check, keys, paid, extraDiscount);
  const before = netOf(check);
  const takenOff = openCost(check) - before;
  const undiscounted = costOf(check, units, true);
  const share = costOf(check, units);
  // No guest's phone has paid a few cents.
  const byPhone = share - paid > ROUNDING ? Math.min(share - paid, paidByPhone(check)) : 0;
  // A price has fallen since the discount was given: whoever paid too much gets it back, and the others have no part in it.
  const goesBack = before < (check.discount?.t ?? 0) && paid - share > ROUNDING;
  const left = before - (extraDiscount || goesBack ? share : paid + byPhone);
  const items = [...units].map(([line, count]) => {
    if (count === unitsOf(line)) return Object.assign(line, { is_paid: true });
    const part = (line.count * count) / unitsOf(line);
    const own = { ...line, unique_id: newId(), count: part, is_paid: true };
    line.count -= part;
    check.items.push(own);
    return own;
  });
  sumUp(check);
  // Those who paid had their share of the discount; the others keep theirs.
  const { discount } = check;
  if (discount && discount.type !== 'percent') {
    const { t, given = 0 } = discount;
    discount.amount = cents(Math.max(0, openCost(check) - left));
    // One of which nothing is left keeps no total either.
    if (t) discount.t = discount.amount && cents(t - before + left);
    if (given)
      discount.given = Math.min(discount.amount, cents((given * discount.amount) / (takenOff || given)));
    sumUp(check);
  }
  const cost = cents(extraDiscount ? undiscounted - extraDiscount : before - netOf(check));
  return { items, due: cents(cost - takeFromPhones(check, cost - paid)) };
}

/** What guests have paid by phone for these lines is used up with them. Answers how much that was. */
function takeFromPhones(check: Check, missing: number): number {
  let left = Math.max(0, cents(missing));
  for (const pay of check.online_pays) {
    const part = Math.min(pay.amount, left);
    pay.amount = cents(pay.amount - part);
    left = cents(left - part);
  }
  sumUp(check);
  return Math.max(0, cents(missing)) - left;
}

/**
 * `keys` names a line once for each of its units; but when the whole check is chosen, each line comes once, and only
 * the sum tells.
 */
function unitsPaid(check: Check, keys: string[], paid: number, extraDiscount: number): Units {
  const units: Units = new Map();
  for (const key of keys) {
    const line = check.items.find(
      (one) => isActive(one) && hasKey(check, one, key) && (units.get(one) ?? 0) < unitsOf(one),
    );
    if (!line) throw new Refusal('selected items not found');
    units.set(line, (units.get(line) ?? 0) + 1);
  }
  const open = check.items.filter(isActive);
  if (open.some((line) => units.get(line) !== 1)) return units;
  const all: Units = new Map(open.map((line) => [line, unitsOf(line)]));
  const distance = (some: Units) => Math.abs(costOf(check, some, extraDiscount > 0) - extraDiscount - paid);
  return distance(all) < distance(units) ? all : units;
}

export function unitsOf(line: Line): number {
  return Math.max(1, Math.floor(line.count));
}

/** With their share of the check's discount, or without any. */
function costOf(check: Check, units: Units, isUndiscounted = false): number {
  const total = openTotal(check);
  const share = isUndiscounted || !total ? 1 : netOf(check) / total;
  return sum([...units].map(([line, count]) => (share * line.total_price! * count) / unitsOf(line)));
}

/** What is still owed; below 0 where guests have paid more by phone than their check costs by now. */
export function balanceOf(check: Check): number {
  return cents(netOf(check) - paidByPhone(check));
}

function paidByPhone({ online_pays }: Check): number {
  return sum(online_pays.map(({ amount }) => amount));
}

/** What the open lines cost with the discount. */
export function netOf(check: Check): number {
  return cents(afterDiscount(check));
}

/** What the open lines cost before a discount. */
export function openTotal({ items }: Check): number {
  return cents(sum(items.filter(isActive).map((line) => line.total_price!)));
}

export function cents(amount: number): number {
  // In binary half a cent may be a little less, and would be lost.
  return Math.round(Number((amount * 100).toPrecision(15))) / 100;
}

function isTreat(line: Line): boolean {
  return Boolean(line.ikram || line['is_ikram']);
}

/** Takes the VAT out of a line's price, or puts it back, and answers how much of a unit's price that is. */
function exempt(line: Line, exemption: Exemption | null): number {
  const price = line.taxed_price ?? line.price;
  // Whoever has paid for it already gets nothing back, and owes nothing more.
  if (line['is_paid']) return price - line.price;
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

/** What a line costs, once `exempt` has taken the VAT out of its price that nobody owes. */
function lineCost(line: Line, { diplomatik_discount }: Check): number {
  const exact = isTreat(line) ? 0 : line.price * line.count;
  // VAT does not come off in whole cents: an exempt check is rounded once, at its end.
  return diplomatik_discount ? exact : cents(exact);
}

/** Before a discount, in money that is not rounded yet. */
function openCost(check: Check, isCounted: (line: Line) => boolean = isActive): number {
  return sum(
    check.items.filter((line) => isActive(line) && isCounted(line)).map((line) => lineCost(line, check)),
  );
}

function afterDiscount(check: Check): number {
  const { discount } = check;
  const total = openCost(check);
  if (!discount) return total;
  const { type, amount, t, given = 0 } = discount;
  if (type === 'percent')
    return total - (openCost(check, (line) => !line.not_discount) * Math.min(amount, 100)) / 100;
  if (check.platform_discount !== undefined) {
    // What the platform has sold keeps its price.
    const added = openCost(check, (line) => !isSoldByPlatform(line));
    return Math.max(0, total - Math.min(amount, check.platform_discount + added));
  }
  // What was given as an amount comes off whatever is taken off the check.
  return Math.max(0, t && !keepsItsAmount(discount) ? Math.min(t, total - given) : total - amount);
}

const isSoldByPlatform = (line: Line): boolean =>
  Object.keys(line).some((field) => field.endsWith('_product') && line[field] === true);

/** Gifts are worth their amount, whatever is ordered after them; any other amount keeps the check from costing more. */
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

export function sum(amounts: number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}
