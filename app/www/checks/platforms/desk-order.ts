import { OnlineOrder, moneyOf } from './online-order';
import type { OrderMoney } from './order-money';
import type { OrderPlatform } from './platforms';

/** What a platform tells of the order on a table. The table's own record may say less, or say it late. */
export interface DeskOrder extends OrderMoney {
  readonly platform: OrderPlatform;
  readonly methodIndex: number | null;
  /** What the platform has taken off. */
  readonly discount: number;
}

export const deskOrder = (order: OnlineOrder): DeskOrder => ({
  ...moneyOf(order),
  platform: order.platform,
  methodIndex: order.payment.methodIndex,
  discount: Math.max(0, order.discount),
});
