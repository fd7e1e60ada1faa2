import { InjectionToken, Signal, Type } from '@angular/core';

/** What waits for somebody: the navigation counts it, and opens the list beside itself. */
export interface OrderInbox {
  readonly counts: Signal<{ readonly unread: number; readonly pending: number }>;
  readonly isOpen: Signal<boolean>;
  /** Null until it is first needed. */
  readonly panel: Signal<Type<unknown> | null>;
  toggle(): void;
  close(): void;
}

export const ORDER_INBOX = new InjectionToken<OrderInbox | null>('order inbox', { factory: () => null });
