import { WritableSignal, effect, linkedSignal, signal, untracked } from '@angular/core';
import { PrepOrder } from './prep-order';

const FORGOTTEN_AFTER_MS = 10_000;

/** What somebody looks for among the orders, and how this screen tells that somebody is at work on it. */
export interface OrderSearch {
  readonly query: WritableSignal<string>;
  touched(): void;
}

/**
 * A forgotten search would hide every new order from the kitchen: it ends with the first one, as soon as nobody has touched the
 * screen for a while. `orders` gives null as long as none are known. To be called where services are injected.
 */
export function orderSearch(orders: () => readonly PrepOrder[] | null): OrderSearch {
  const query = signal('');
  const touchedAt = signal(-Infinity);
  /** Since this search began. */
  const isNewsHere = linkedSignal({ source: () => !!query(), computation: () => false });

  let known: ReadonlySet<string> | null = null;
  effect(() => {
    const ids = orders()?.map(({ _id }) => _id);
    if (!ids) return;
    if (known && ids.some((id) => !known!.has(id)) && untracked(query)) isNewsHere.set(true);
    known = new Set(ids);
  });
  effect((onCleanup) => {
    if (!isNewsHere()) return;
    const rest = touchedAt() + FORGOTTEN_AFTER_MS - performance.now();
    const timer = setTimeout(() => query.set(''), Math.max(0, rest));
    onCleanup(() => clearTimeout(timer));
  });

  return { query, touched: () => touchedAt.set(performance.now()) };
}
