import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { AdisyonDiscount, ExemptionType, savedDiscount } from '../../checks/discount';
import { roundMoney } from '../../core/formats/round-money';
import { amountOf } from '../../core/records/server-record';

/** A check as it stands in the books. */
export interface ClosedCheck {
  /** In however many parts. */
  taken: number;
  /** By which the cloud of a card terminal knows the payment; '' for another one. */
  link: string;
  discount: AdisyonDiscount | null;
  exemption: ExemptionType | null;
  /** Without those that were taken off. */
  lines: readonly ClosedLine[];
}

export interface ClosedLine {
  name: string;
  /** Of one unit. */
  price: number;
  count: number;
  isTreat: boolean;
}

/** What other tills may have done while the money was on its way. */
export interface ChangesSince {
  /** Lines have gone, or have another price. */
  hasOtherLines: boolean;
  /** Some lines were paid alone. */
  hasParts: boolean;
  /** What was ordered then, and went with the check. */
  ordered: readonly ClosedLine[];
}

/**
 * What was taken and what was owed for a check as it was read right before its payment, by what the books show since. Null when
 * that reading shows all of it already; "uncertain" when nobody can reckon it.
 */
export function sumsAtEnd(
  before: Adisyon,
  paid: { sum: number; byPhone: number },
  closed: ClosedCheck,
  { hasOtherLines, hasParts, ordered }: ChangesSince,
): { taken: number; owed: number } | 'uncertain' | null {
  const items = hasOtherLines ? linesAtEnd(before.items, closed.lines, ordered) : before.items;
  const parts = hasParts ? paidSince(before, closed.taken - paid.sum - paid.byPhone) : 0;
  const was = savedDiscount(before);
  const now = savedDiscount({ ...before, discount: closed.discount });
  const isDiscounted = (['type', 'value', 'fixedTotal', 'given'] as const).some(
    (field) => was[field] !== now[field],
  );
  const isExempted = (before.diplomatik_discount?.type ?? null) !== closed.exemption;
  if (items === before.items && parts === 0 && !isDiscounted && !isExempted) return null;
  // A new total may hold what was ordered since, and who knows whether those who paid a part had the discount.
  const isShared = isDiscounted && (parts !== 0 || (now.type === 'amount' && ordered.length > 0));
  const isKnown = Math.abs(netOf(before) - netOf({ ...before, total_price: 0 })) < ROUNDING;
  if (!items || parts === null || isExempted || isShared || !isKnown) return 'uncertain';
  const discount = isDiscounted ? closed.discount : before.discount;
  const owed = netOf({ ...before, items, discount, total_price: 0 });
  const paidBefore = checkTotals(before).qrOnlinePaid;
  return { taken: roundMoney(paid.sum + parts + paidBefore), owed: roundMoney(owed) };
}

/** Shares of a line may differ by some cents from what they were. */
export const ROUNDING = 0.05;

/** What a platform has paid of it is booked with it. */
const netOf = (check: Adisyon): number => checkTotals(check).netTotal;

/** What others have paid for lines that were still open; null when earlier ones had paid, for who knows how much less. */
function paidSince(before: Adisyon, allParts: number): number | null {
  const { paidTotal } = checkTotals(before);
  if (allParts < paidTotal + ROUNDING) return 0;
  return paidTotal ? null : roundMoney(allParts);
}

/** The books know lines by their names and prices alone. Null when they don't tell what became of each. */
function linesAtEnd(
  before: readonly AdisyonItem[],
  closed: readonly ClosedLine[],
  ordered: readonly ClosedLine[],
): readonly AdisyonItem[] | null {
  const left = closed.map((line) => ({ ...line }));
  /** How many of `count` units the books have, and takes them from there. */
  const take = (count: number, isWanted: (line: ClosedLine) => boolean): number => {
    let open = count;
    for (const line of left.filter(isWanted)) {
      const some = Math.min(line.count, open);
      line.count -= some;
      open -= some;
    }
    return count - open;
  };
  for (const line of ordered) take(line.count, isLike(line));

  const counted = before
    .filter((item) => !item.canceled && !item.deleted && !item.cizgi)
    .sort((a, b) => Number(!!b.is_paid) - Number(!!a.is_paid));
  const found = counted.map((item) => take(item.count, isLike(closedLine(item))));
  // Others may have joined with their check, and nobody has paid for them.
  const hasMore = () => left.some(({ price, count }) => price > 0 && !isNone(count));
  if (counted.every((item, i) => isNone(item.count - found[i]))) return hasMore() ? null : before;
  const changed: AdisyonItem[] = [];
  for (const [i, item] of counted.entries()) {
    const missing = item.count - found[i];
    if (found[i]) changed.push(someOf(item, found[i]));
    if (isNone(missing)) continue;
    const other = left.find(({ name, count }) => name === item.name && count > missing - 0.001);
    // Nothing that is paid changes, and books may keep what a dish costs on the menu.
    if (item.is_paid || item.multiple_item || (other && isPrice(other.price, amountOf(item['price_orj']))))
      return null;
    if (!other) continue;
    other.count -= missing;
    changed.push(withPrice(someOf(item, missing), other));
  }
  const hasGone = sumOfCounts(changed) < sumOfCounts(counted) - 0.001;
  return hasGone && hasMore() ? null : changed;
}

export const closedLine = ({ name, price, count, ikram }: AdisyonItem): ClosedLine => ({
  name,
  price,
  count,
  isTreat: !!ikram,
});

const isLike =
  ({ name, price, isTreat }: ClosedLine) =>
  (other: ClosedLine): boolean =>
    name === other.name && isPrice(price, other.price) && isTreat === other.isTreat;

/** Without the line's id: of two with the same one only the last counts. */
const someOf = (item: AdisyonItem, count: number): AdisyonItem => ({
  ...item,
  unique_id: '',
  count,
  total_price: (item.total_price * count) / item.count,
});

const withPrice = (item: AdisyonItem, { price, isTreat }: ClosedLine): AdisyonItem => ({
  ...item,
  price,
  total_price: price * item.count,
  ikram: isTreat,
  is_ikram: isTreat,
});

const isPrice = (price: number, other: number): boolean => Math.abs(price - other) < 0.005;
const isNone = (count: number): boolean => Math.abs(count) < 0.001;
export const sumOfCounts = (list: readonly { count: number }[]): number =>
  list.reduce((sum, { count }) => sum + count, 0);
