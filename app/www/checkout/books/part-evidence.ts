import type { Adisyon } from '../../checks/adisyon';
import { countOf, getItemKeyCandidates } from '../../checks/line-flags';
import type { PaymentEntry } from '../../checks/payments-record';
import { roundMoney } from '../../core/formats/round-money';
import { isSet } from '../../core/records/server-record';
import { SoldLine, openUnits } from '../stored-payments/sold-units';
import { PaymentTrace } from './check-history';
import { PaysMap, sumOf } from '../payment';

/** A payment of some lines as it left, and the check as it was right before. */
export interface SentPart extends PaymentTrace {
  check: { items: readonly SoldLine[] };
  /** Each line's, once for each unit. */
  keys: readonly string[];
  pays: PaysMap;
  /** Who took the money; '' where the server does not learn of it. */
  staff: string;
}

/** What the check shows of the lines since: they are paid, some are open still, or they have gone otherwise. */
export function linesSince({ check, keys }: SentPart, now: Pick<Adisyon, 'items'>): 'paid' | 'open' | 'gone' {
  const [before, after] = [openUnits(check), openUnits(now)];
  const count = (list: readonly string[], key: string) => list.filter((one) => one === key).length;
  const sold = [...new Set(keys)];
  if (sold.some((key) => count(before, key) - count(after, key) < count(keys, key))) return 'open';
  const isSold = (key: string) =>
    now.items.some((item) => hasKey(item, key) && !isSet(item.canceled) && !isSet(item.deleted));
  return sold.every(isSold) ? 'paid' : 'gone';
}

/** This payment's, or one of the same sum. */
export const isAlike = ({ pays }: SentPart, { total }: PaymentEntry): boolean =>
  Math.abs(total - sumOf(pays)) < 0.005;

/** The same products at the same prices, taken in the same way by the same person. */
export function isOwn({ check, keys, pays, staff }: SentPart, entry: PaymentEntry): boolean {
  const sold = keys.flatMap((key) => {
    const item = check.items.find((one) => hasKey(one, key));
    return item ? [{ ...item, count: item.count / Math.max(1, Math.floor(countOf(item))) }] : [];
  });
  const paid = entry.items.map(({ product_id: _id, price, count }) => ({ _id, price, count }));
  const methods = Object.keys(pays).filter((method) => pays[method] > 0);
  const others = entry.methods.map(({ idx }) => String(idx));
  const isSameWay = methods.sort().join() === others.sort().join() && (!staff || staff === entry.staff);
  return isSameWay && products(sold) === products(paid);
}

const hasKey = (item: SoldLine, key: string): boolean => getItemKeyCandidates(item).includes(key);

/** How much of each product, at which price. */
function products(items: readonly { _id: string; price: number; count: number }[]): string {
  const counts = new Map<string, number>();
  for (const { _id, price, count } of items) {
    const product = `${_id} ${roundMoney(price)}`;
    counts.set(product, (counts.get(product) ?? 0) + count);
  }
  return [...counts]
    .map(([product, count]) => `${product} ${count.toFixed(3)}`)
    .sort()
    .join();
}
