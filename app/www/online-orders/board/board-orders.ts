import { OnlineOrder, OrderStep, stepOf } from '../../checks/platforms/online-order';
import type { OrderPlatform } from '../../checks/platforms/platforms';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { businessDayStart } from '../business-day';
import { GuestOrder } from '../store/guest-order';

export const LANES = ['new', 'kitchen', 'road', 'done'] as const;
export type Lane = (typeof LANES)[number];

export type BoardOrder = OnlineOrder | GuestOrder;

/** Where an order came from: a platform, or the phones of guests and waiters. */
export type BoardSource = OrderPlatform | 'phones';

export interface BoardFilter {
  /** As the person typed it. */
  readonly search: string;
  /** Empty for all. */
  readonly source: BoardSource | '';
  /** The name of a branch, or of the room of a guest's order; empty for all. */
  readonly branch: string;
}

const LANE_OF: Readonly<Record<OrderStep, Lane>> = {
  new: 'new',
  preparing: 'kitchen',
  ready: 'road',
  onTheWay: 'road',
  done: 'done',
  cancelled: 'done',
  expired: 'done',
};

export const isGuestOrder = (order: BoardOrder): order is GuestOrder => !('platform' in order);

export const sourceOf = (order: BoardOrder): BoardSource => (isGuestOrder(order) ? 'phones' : order.platform);

/** What waits longest comes first; of the orders that are over, the last one, and none of the day before. */
export function lanesOf(
  orders: readonly BoardOrder[],
  now: number,
): Readonly<Record<Lane, readonly BoardOrder[]>> {
  const lanes: Record<Lane, BoardOrder[]> = { new: [], kitchen: [], road: [], done: [] };
  const dayStart = businessDayStart(now);
  for (const order of orders) {
    const lane = LANE_OF[isGuestOrder(order) ? order.step : stepOf(order, now)];
    if (lane !== 'done' || createdAt(order) >= dayStart) lanes[lane].push(order);
  }
  for (const lane of LANES) lanes[lane].sort((a, b) => createdAt(a) - createdAt(b));
  lanes.done.reverse();
  return lanes;
}

/** The filter without one of its parts tells what that part could choose. */
export function filterOrders(
  orders: readonly BoardOrder[],
  { search, source, branch }: BoardFilter,
): readonly BoardOrder[] {
  const term = foldTurkish(search);
  return orders.filter(
    (order) =>
      (!source || sourceOf(order) === source) &&
      (!branch || branchOf(order) === branch) &&
      (!term || searchText(order).includes(term)),
  );
}

export const branchOf = (order: BoardOrder): string => (isGuestOrder(order) ? order.room : order.restName);

/** Platforms write their times in different ways: texts of two of them don't compare. */
export const createdAt = (order: Pick<BoardOrder, 'createdAt'>): number => Date.parse(order.createdAt) || 0;

const texts = new WeakMap<BoardOrder, string>();

/** Made once for each order, not with every letter. */
export function searchText(order: BoardOrder): string {
  let text = texts.get(order);
  if (text === undefined) {
    const about = isGuestOrder(order)
      ? [order.id, order.code, order.desk, order.room, order.by]
      : [order.notificationId, order.code, order.customer.name, order.restName];
    const words = [...about, ...order.items.map(({ name }) => name)];
    text = words.filter(Boolean).map(foldTurkish).join(' ');
    texts.set(order, text);
  }
  return text;
}
