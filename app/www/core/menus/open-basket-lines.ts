import { InjectionToken, WritableSignal, signal } from '@angular/core';

/**
 * How many lines of the order being taken on this till the server does not have yet; menus do not change under the waiter's
 * fingers. The basket writes it.
 */
export const OPEN_BASKET_LINES = new InjectionToken<WritableSignal<number>>('open basket lines', {
  factory: () => signal(0),
});
