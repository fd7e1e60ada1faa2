import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { countOf, getItemKeyCandidates, getMergedUniqueIds } from '../../checks/line-flags';
import { getPartialPayableUnitItems } from '../../checks/payable-units';
import { roundMoney } from '../../core/formats/round-money';
import { withoutLateOrders } from './late-orders';
import type { StoredPayment } from './stored-payment';

/** What has to be known of a line to find it again, on its check and among the payments. */
export type SoldLine = Partial<AdisyonItem> &
  Pick<AdisyonItem, '_id' | 'unique_id' | '_order_item_index' | 'price' | 'count'>;

export const soldLine = (item: SoldLine): SoldLine => {
  const { _id, unique_id, _order_item_index, price, count } = item;
  const unique_ids = getMergedUniqueIds(item);
  return { _id, unique_id, _order_item_index, price, count, ...(unique_ids.length && { unique_ids }) };
};

/** The key of each open line, once for each of its units. What costs nothing is sold too. */
export function openUnits({ items }: { items: readonly SoldLine[] }): string[] {
  return items.filter(isActive).flatMap((item) => {
    const ids = getMergedUniqueIds(item);
    const units = Math.max(1, Math.floor(countOf(item)));
    // Lines that are shown as one: the server spreads the units over them.
    const keys = ids.length ? ids : getItemKeyCandidates(item).slice(0, 1);
    return Array.from({ length: Math.max(units, keys.length) }, (_, i) => keys[i % keys.length]);
  });
}

export interface SoldUnits {
  own: readonly string[];
  /** Anything else is open on the check. */
  hasOthers: boolean;
  /** What there is to pay now for `own`. */
  owed: number;
}

/** What a check has open of the units that were sold. */
export function soldAndOpen(
  {
    lines,
    partial,
    discount = 0,
    paidByPhone,
    reading,
  }: Partial<StoredPayment> & Pick<StoredPayment, 'lines'>,
  check: Adisyon,
): SoldUnits {
  const open = openUnits(check);
  const own = lines.filter((key) => take(open, (one) => one === key));
  const hasOthers = open.length > 0;
  const sold = withoutLateOrders(check, reading);
  const { remainingTotal, qrOnlinePaid } = checkTotals(sold);
  // What guests have paid by phone since is told as such.
  const left = remainingTotal + Math.max(0, qrOnlinePaid - (paidByPhone ?? qrOnlinePaid));
  if (!partial && (!hasOthers || sold !== check)) return { own, hasOthers, owed: left };
  const units = getPartialPayableUnitItems(sold);
  const sum = own
    .flatMap((key) => take(units, ({ sourceKey }) => sourceKey === key) ?? [])
    .reduce((total, { amount }) => total + amount, 0);
  return { own, hasOthers, owed: Math.max(0, roundMoney(Math.min(sum, left) - discount)) };
}

function take<T>(list: T[], isWanted: (one: T) => boolean): T | undefined {
  const at = list.findIndex(isWanted);
  return at < 0 ? undefined : list.splice(at, 1)[0];
}
