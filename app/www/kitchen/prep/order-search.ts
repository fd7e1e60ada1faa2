import { WritableSignal, effect, linkedSignal, signal, untracked } from '@angular/core';
import { PrepOrder } from './prep-order';

const FORGOTTEN_AFTER_MS = 10_000;

/** What somebody looks for among the orders, and how this screen tells that somebody is at work on it. */
export interface OrderSearch {
  readonly query: WritableSignal<string>;
  touched(): void;
}

/**
 * A forgotten search would hide every new dish from the kitchen: it ends with the first one, as soon as nobody has touched the
 * screen for a while. `orders` gives null as long as none are known. To be called where services are injected.
 */
export function orderSearch(orders: () => readonly PrepOrder[] | null): OrderSearch {
  const query = signal('');
  const touchedAt = signal(-Infinity);
  /** Since this search began. */
  const isNewsHere = linkedSignal({ source: () => !!query(), computation: () => false });

  let known: ReadonlyMap<string, number> | null = null;
  effect(() => {
    const all = orders();
    if (!all) return;
    const [before, now] = [known, dishesToMake(all)];
    const hasMore = !!before && [...now].some(([dish, count]) => count > (before.get(dish) ?? 0));
    if (hasMore && untracked(query)) isNewsHere.set(true);
    known = now;
  });
  effect((onCleanup) => {
    if (!isNewsHere()) return;
    const rest = touchedAt() + FORGOTTEN_AFTER_MS - performance.now();
    const timer = setTimeout(() => query.set(''), Math.max(0, rest));
    onCleanup(() => clearTimeout(timer));
  });

  return { query, touched: () => touchedAt.set(performance.now()) };
}

/** How many of each. An order that is ready has none, until somebody orders more or wants it made again. */
function dishesToMake(orders: readonly PrepOrder[]): ReadonlyMap<string, number> {
  const dishes = new Map<string, number>();
  for (const { _id, items } of orders.filter(({ ready }) => !ready))
    for (const { name, count } of items) {
      // By its name: guests who pay for some of their teas make two lines of one.
      const dish = [_id, name].join();
      dishes.set(dish, (dishes.get(dish) ?? 0) + count);
    }
  return dishes;
}
