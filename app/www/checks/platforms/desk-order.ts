import type { OnlineOrder } from './online-order';
import type { OrderPlatform } from './platforms';

/** What a platform tells of the order on a table. The table's own record may say less, or say it late. */
export interface DeskOrder {
  readonly platform: OrderPlatform;
  readonly isPaidOnline: boolean;
  readonly methodIndex: number | null;
  /** What the platform has taken off. */
  readonly discount: number;
  readonly isPlatformCourier: boolean;
}

export const deskOrder = ({ platform, payment, discount, isPlatformCourier }: OnlineOrder): DeskOrder => ({
  platform,
  isPaidOnline: payment.isPaidOnline,
  methodIndex: payment.methodIndex,
  discount: Math.max(0, discount),
  isPlatformCourier,
});
