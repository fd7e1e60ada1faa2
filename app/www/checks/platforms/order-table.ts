import { roundMoney } from '../../core/formats/round-money';
import { AdisyonItem, isActive } from '../adisyon-item';
import { checkTotals } from '../check-totals';
import { Desk, withOrder } from '../desk';
import { lineNoteOf } from '../line-flags';
import { deskOrder } from './desk-order';
import { OnlineOrder, OnlineOrderItem, OnlineOrderStatus, orderTax, sumsOf } from './online-order';
import type { OrderSums } from './order-money';
import { isOnlineOrderDesk, isPlatformProduct } from './platform-desk';

/**
 * The order's table, where the guest owes another sum than for the order alone: something was added here, or paid. Null where
 * the order itself says all.
 */
export function changedTable(order: OnlineOrder, desk: Desk | null): Desk | null {
  // By now others may sit there.
  if (!desk || !isOnlineOrderDesk(desk) || order.status === OnlineOrderStatus.cancelled) return null;
  const table = withOrder(desk, deskOrder(order));
  const { netTotal, collectedAtDoor } = checkTotals(table.adisyon);
  return netTotal > 0 && collectedAtDoor !== sumsOf(order).toCollect ? table : null;
}

/** Who pays what for the order, with what its table has changed. */
export function sumsWith(
  table: Desk | null,
  order: OnlineOrder,
): OrderSums & { subtotal: number; tax: number } {
  const sums = sumsOf(order);
  if (!table) return { ...sums, subtotal: order.total, tax: orderTax(order) };
  const {
    paidBeforeDoor: paidBefore,
    collectedAtDoor: toCollect,
    kdvTotal: tax,
  } = checkTotals(table.adisyon);
  // The rows below it lead from here to what is collected.
  const subtotal = roundMoney(toCollect + paidBefore + order.discount - sums.deliveryFee);
  return { ...sums, paidBefore, toCollect, subtotal, tax };
}

/**
 * What a platform has sold of a table's lines, also those that are voided by now. Some platforms mark none: there they are the
 * first that bear the names of what was `ordered`.
 */
export function soldLines({ adisyon }: Desk, ordered: readonly OnlineOrderItem[]): readonly AdisyonItem[] {
  if (adisyon.delivery_platform) return adisyon.items.filter(isPlatformProduct);
  const left = new Map<string, number>();
  for (const { name, count } of ordered) left.set(name, (left.get(name) ?? 0) + count);
  return adisyon.items.filter(({ name, count }) => {
    const isSold = (left.get(name) ?? 0) > 0;
    left.set(name, (left.get(name) ?? 0) - count);
    return isSold;
  });
}

/** What was ordered here on top of the order. */
export function addedItems(desk: Desk, ordered: readonly OnlineOrderItem[]): OnlineOrderItem[] {
  const sold = soldLines(desk, ordered);
  return desk.adisyon.items
    .filter((line) => isActive(line) && !sold.includes(line))
    .map((line) => ({
      id: line._id,
      name: line.name,
      count: line.count,
      price: line.price,
      lineTotal: line.total_price,
      printer: '',
      note: lineNoteOf(line),
      options: [],
    }));
}
