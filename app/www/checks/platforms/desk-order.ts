import { OnlineOrder, OnlineOrderStatus, moneyOf } from './online-order';
import type { OrderMoney } from './order-money';
import type { OnlinePlatform } from './platform-desk';

/** What a platform tells of the order on a table. The table's own record may say less, or say it late. */
export interface DeskOrder extends OrderMoney {
  readonly platform: OnlinePlatform;
  /** Nobody eats or pays its dishes. */
  readonly isCancelled: boolean;
  readonly methodIndex: number | null;
  /** What the platform has taken off. */
  readonly discount: number;
}

export const deskOrder = (order: OnlineOrder): DeskOrder =>
  order.status === OnlineOrderStatus.cancelled
    ? cancelledOrder(order.platform)
    : {
        ...moneyOf(order),
        platform: order.platform,
        isCancelled: false,
        methodIndex: order.payment.methodIndex,
        discount: Math.max(0, order.discount),
      };

/** Its guest has the money back: what else stands on the table is paid here. */
export const cancelledOrder = (platform: OnlinePlatform): DeskOrder => ({
  platform,
  isCancelled: true,
  methodIndex: null,
  discount: 0,
  isPaidOnline: false,
  isPlatformCourier: false,
  total: null,
  toCollect: null,
  deliveryFee: 0,
});
