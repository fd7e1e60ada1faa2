import { FeedItem, FeedKind } from './feed-item';

/** What the list can be narrowed to. */
export const inboxTiles = [
  { key: 'new', icon: 'bell', kinds: [] },
  { key: 'pending', icon: 'clock', kinds: [] },
  { key: 'online', icon: 'bag', kinds: ['order'] },
  { key: 'qr', icon: 'qr', kinds: ['qr_order'], isForTables: true },
  { key: 'waiter', icon: 'users', kinds: ['waiter'], isForTables: true },
  { key: 'bill', icon: 'receipt', kinds: ['bill', 'payment'], isForTables: true },
] as const satisfies { key: string; icon: string; kinds: FeedKind[]; isForTables?: true }[];

export type InboxTile = (typeof inboxTiles)[number]['key'];

/** The items behind a tile; all of them without one. */
export function itemsBehind(
  tile: InboxTile | null,
  items: readonly FeedItem[],
  isUnread: (item: FeedItem) => boolean,
): readonly FeedItem[] {
  if (!tile) return items;
  if (tile === 'new') return items.filter(isUnread);
  const kinds: readonly FeedKind[] = inboxTiles.find(({ key }) => key === tile)!.kinds;
  return items.filter(({ kind }) => kinds.includes(kind));
}

/**
 * The list with a page that was asked for from `skip` on. Somebody may have asked for older ones while the newest were read
 * anew: those stay.
 */
export function withPage(
  listed: readonly FeedItem[],
  page: readonly FeedItem[],
  skip: number,
  limit: number,
): readonly FeedItem[] {
  if (skip) return [...listed, ...without(page, listed)];
  const last = listed.findIndex(({ id }) => id === page.at(-1)?.id);
  return listed.length > limit ? [...page, ...without(listed.slice(last + 1), page)] : page;
}

function without(items: readonly FeedItem[], others: readonly FeedItem[]): FeedItem[] {
  const known = new Set(others.map(({ id }) => id));
  return items.filter(({ id }) => !known.has(id));
}

/** The pill of an order; '' for what has none. */
export function stateOfItem({ kind, state, isPaid }: FeedItem): string {
  if (kind !== 'order' && kind !== 'qr_order') return '';
  if (isPaid && state !== 'cancelled') return 'delivered';
  return kind === 'qr_order' && state === 'pending' ? '' : state;
}
