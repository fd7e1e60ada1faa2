import { InjectionToken, Signal, signal } from '@angular/core';

/** How many lines the order being taken on this till has; menus do not change under the waiter's fingers. */
export const OPEN_BASKET_LINES = new InjectionToken<Signal<number>>('open basket lines', {
  factory: () => signal(0),
});
