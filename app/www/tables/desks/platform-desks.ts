import { InjectionToken } from '@angular/core';
import type { Desk } from '../../checks/desk';
import type { OnlineOrder } from '../../checks/platforms/online-order';
import type { QuickCloseResult } from './quick-close';

/** What tables need to know of the orders that platforms have put on them. */
export interface OrdersOnDesks {
  /** Null where nobody knows of one, or not yet. */
  orderOf(desk: Desk): OnlineOrder | null;
  /** The server says so of an order of which its platform tells no more. */
  wasCancelled(desk: Desk): boolean;
  /** Whether the order has come far enough for its table to be paid. Otherwise the person has been told. */
  mayClose(desk: Desk): Promise<boolean>;
  /** Delivers the order and pays its table. */
  close(order: OnlineOrder, methodIndex: number): Promise<QuickCloseResult>;
  /** The table is paid, so its guest has the food. */
  paid(desk: Desk): void;
}

export const PLATFORM_DESKS = new InjectionToken<OrdersOnDesks>('platform desks', {
  factory: () => ({
    orderOf: () => null,
    wasCancelled: () => false,
    mayClose: () => Promise.resolve(true),
    close: () => Promise.resolve({ ok: false, message: '' }),
    paid: () => undefined,
  }),
});
