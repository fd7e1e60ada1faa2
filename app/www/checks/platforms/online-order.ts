import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord } from '../../core/records/server-record';
import { atLeastNow } from '../../core/session/server-clock';
import { OrderMoney, OrderSums, orderSums } from './order-money';
import type { OrderPlatform } from './platforms';

/** How far an order has come; the numbers are the server's, and only grow. */
export const OnlineOrderStatus = {
  cancelled: -1,
  pending: 0,
  accepted: 1,
  dispatched: 2,
  completed: 3,
} as const;
export type OnlineOrderStatus = (typeof OnlineOrderStatus)[keyof typeof OnlineOrderStatus];

/** An order of any delivery platform. Texts are empty when nobody knows them. */
export interface OnlineOrder {
  readonly platform: OrderPlatform;
  /** The server's id of the order: it is one and the same everywhere. */
  readonly notificationId: string;
  /** Shown to staff and printed. */
  readonly code: string;
  readonly restId: string;
  /** The branch on the platform. */
  readonly restName: string;
  readonly status: OnlineOrderStatus;
  /** The platform's own word for it. */
  readonly rawStatus: string;
  readonly isReady: boolean;
  readonly createdAt: string;
  readonly acceptedAt: string;
  /** After it a pending order can't be accepted any more. */
  readonly expiresAt: string;
  readonly customer: { readonly id: string; readonly name: string; readonly phone: string };
  /** The service within the platform through which it came. */
  readonly channel?: OnlineOrderChannel;
  readonly items: readonly OnlineOrderItem[];
  /** The guest's. */
  readonly note: string;
  /** What the platform tells the restaurant about this order. */
  readonly restNote: string;
  readonly isPreOrder: boolean;
  /** When a pre-order is wanted. */
  readonly scheduledAt: string;
  /** When the platform expects it at the door. */
  readonly expectedAt: string;
  readonly addressLines: readonly string[];
  /** The platform's own courier brings it. */
  readonly isPlatformCourier: boolean;
  readonly total: number;
  /** What the business bears of the guest's discount. */
  readonly discount: number;
  readonly taxTotal: number;
  readonly deliveryFee: number;
  /** How the platform calls the order and the branch. */
  readonly ref: {
    readonly orderId: string;
    readonly token: string;
    readonly chainId: string;
    readonly remoteId: string;
  };
  readonly payment: {
    readonly label: string;
    readonly methodIndex: number | null;
    /** There is nothing to collect. */
    readonly isPaidOnline: boolean;
    /** The sum for the door where the platform names it: a part may be paid already. */
    readonly toCollect?: number | null;
  };
  /** The desk that the server has opened for it. */
  readonly deskId: string;
  readonly cancelReason: string;
  readonly isRead: boolean;
  /** As the server sent it: parts of it go back when the desk is opened. */
  readonly raw: ServerRecord;
}

export interface OnlineOrderItem {
  readonly id: string;
  readonly name: string;
  readonly count: number;
  readonly price: number;
  readonly lineTotal: number;
  /** The printer of its ticket; empty for the usual one. */
  readonly printer: string;
  readonly note: string;
  /** Where a guest pays for some dishes online, and for the others at the door. */
  readonly isPaid?: boolean;
  readonly options: readonly OnlineOrderOption[];
}

/** Stands in the note of a dish that is paid, for the courier's paper. On screens people read it in their language. */
export const PAID_NOTE = 'Online ödendi';

/** What the guest has written about a dish. */
export const guestNote = ({ note }: Pick<OnlineOrderItem, 'note'>): string =>
  note
    .split(' · ')
    .filter((part) => part !== PAID_NOTE)
    .join(' · ');

export interface OnlineOrderOption {
  readonly name: string;
  readonly count: number;
  readonly price: number;
}

export interface OnlineOrderChannel {
  readonly key: string;
  readonly label: string;
  readonly brandColor: string;
  readonly ticketTitle: string;
}

/** A branch of the business on a platform. */
export interface PlatformRestaurant {
  readonly platform: OrderPlatform;
  readonly id: string;
  readonly name: string;
  readonly remoteId: string;
  readonly chainId: string;
  /** What opening and closing it needs. */
  readonly platformRestaurantId: string;
  readonly isOpen: boolean;
  /** In capitals; "UNKNOWN" when the platform says nothing. */
  readonly availabilityState: string;
  /** Until a short closing ends. */
  readonly closingMinutes: number | null;
  readonly workingHours: { readonly start: string; readonly end: string } | null;
  readonly raw: ServerRecord;
}

export interface CancelReason {
  readonly id: string;
  readonly text: string;
}

/** What staff owe an order next, and where the board shows it. */
export type OrderStep = 'new' | 'expired' | 'preparing' | 'ready' | 'onTheWay' | 'done' | 'cancelled';

export function stepOf(order: OnlineOrder, now = atLeastNow()): OrderStep {
  switch (order.status) {
    case OnlineOrderStatus.cancelled:
      return 'cancelled';
    case OnlineOrderStatus.pending:
      return isOrderExpired(order, now) ? 'expired' : 'new';
    case OnlineOrderStatus.accepted:
      return order.isReady ? 'ready' : 'preparing';
    case OnlineOrderStatus.dispatched:
      return 'onTheWay';
    case OnlineOrderStatus.completed:
      return 'done';
  }
}

export const isOrderExpired = ({ status, expiresAt }: OnlineOrder, now = atLeastNow()): boolean =>
  status === OnlineOrderStatus.pending && Date.parse(expiresAt) < now;

/** From when on an order grows old: a pre-order only once it is wanted. NaN where nobody knows. */
export function ageCountsFrom({
  acceptedAt,
  createdAt,
  scheduledAt,
}: Pick<OnlineOrder, 'acceptedAt' | 'createdAt' | 'scheduledAt'>): number {
  const since = Date.parse(acceptedAt || createdAt);
  const wantedAt = Date.parse(scheduledAt);
  return wantedAt > since ? wantedAt : since;
}

export const isTerminalStatus = (status: OnlineOrderStatus): boolean =>
  status === OnlineOrderStatus.cancelled || status === OnlineOrderStatus.completed;

/** What the guest pays for the food. */
export const orderNetTotal = ({ total, discount }: OnlineOrder): number =>
  Math.max(0, roundMoney(total - discount));

/** Where the platform does not tell it: food carries 10 %. */
export const orderTax = (order: OnlineOrder): number =>
  order.taxTotal || roundMoney((orderNetTotal(order) * 10) / 110);

/** The platform gets the money: its guest has paid there, or pays its own courier. */
export const isPaidThere = ({ payment, isPlatformCourier }: OnlineOrder): boolean =>
  payment.isPaidOnline || isPlatformCourier;

/** As tables and checks know it. */
export const moneyOf = (order: OnlineOrder): OrderMoney => ({
  isPaidOnline: order.payment.isPaidOnline,
  isPlatformCourier: order.isPlatformCourier,
  total: orderNetTotal(order),
  toCollect: order.payment.toCollect ?? null,
  deliveryFee: order.deliveryFee,
});

/** Who pays what for the order alone, whatever was added to it here. */
export function sumsOf(order: OnlineOrder): OrderSums {
  const total = orderNetTotal(order);
  return orderSums(moneyOf(order), total, total);
}
