import { InjectionToken } from '@angular/core';
import { Desk, withOrder } from '../../checks/desk';
import { deskOrder } from '../../checks/platforms/desk-order';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { QuickCloseResult } from './quick-close';

/** What tables need to know of the orders that platforms have put on them. */
export interface OrdersOnDesks {
  /** Null where nobody knows of one, or not yet. */
  orderOf(desk: Desk): OnlineOrder | null;
  /** Whether the order has come far enough for its table to be paid. Otherwise the person has been told. */
  mayClose(desk: Desk): Promise<boolean>;
  /** Delivers the order and pays its table. */
  close(order: OnlineOrder, methodIndex: number): Promise<QuickCloseResult>;
  /** The table is paid, so its guest has the food. */
  paid(desk: Desk): void;
}

/** The desk with what its platform tells of the order on it: what is owed may be less than what stands there. */
export function withKnownOrder(desk: Desk, platforms: OrdersOnDesks): Desk {
  const order = platforms.orderOf(desk);
  return withOrder(desk, order && deskOrder(order));
}

export const PLATFORM_DESKS = new InjectionToken<OrdersOnDesks>('platform desks', {
  factory: () => ({
    orderOf: () => null,
    mayClose: () => Promise.resolve(true),
    close: () => Promise.resolve({ ok: false, message: '' }),
    paid: () => undefined,
  }),
});
