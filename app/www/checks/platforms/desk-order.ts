import { roundMoney } from '../../core/formats/round-money';
import { OnlineOrder, collectedAtDoor, orderNetTotal, paidBeforeDoor } from './online-order';
import type { OrderPlatform } from './platforms';

/** What a platform tells of the order on a table. The table's own record may say less, or say it late. */
export interface DeskOrder {
  readonly platform: OrderPlatform;
  readonly isPaidOnline: boolean;
  readonly methodIndex: number | null;
  /** What the platform has taken off. */
  readonly discount: number;
  readonly isPlatformCourier: boolean;
  /** What the platform has of an order whose rest the business takes. */
  readonly paidPart: number;
  /** What the business's courier collects beside the check, such as the delivery fee. */
  readonly besideCheck: number;
}

export function deskOrder(order: OnlineOrder): DeskOrder {
  const { platform, payment, discount, isPlatformCourier } = order;
  const besideCheck = Math.max(0, roundMoney(collectedAtDoor(order) - orderNetTotal(order)));
  return {
    platform,
    isPaidOnline: payment.isPaidOnline,
    methodIndex: payment.methodIndex,
    discount: Math.max(0, discount),
    isPlatformCourier,
    // The platform's own courier brings all of it there.
    paidPart: isPlatformCourier ? 0 : paidBeforeDoor(order),
    besideCheck: isPlatformCourier ? 0 : besideCheck,
  };
}
