import { OnlineOrder, OrderStep, stepOf } from '../../checks/platforms/online-order';
import type { OrderPlatform } from '../../checks/platforms/platforms';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { businessDayStart } from '../business-day';

export const LANES = ['new', 'kitchen', 'road', 'done'] as const;
export type Lane = (typeof LANES)[number];

export interface BoardFilter {
  /** As the person typed it. */
  readonly search: string;
  /** Empty for all. */
  readonly platform: OrderPlatform | '';
  /** The name of a branch; empty for all. */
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

/** What waits longest comes first; of the orders that are over, the last one, and none of the day before. */
export function lanesOf(
  orders: readonly OnlineOrder[],
  now: number,
): Readonly<Record<Lane, readonly OnlineOrder[]>> {
  const lanes: Record<Lane, OnlineOrder[]> = { new: [], kitchen: [], road: [], done: [] };
  const dayStart = businessDayStart(now);
  for (const order of orders) {
    const lane = LANE_OF[stepOf(order, now)];
    if (lane !== 'done' || createdAt(order) >= dayStart) lanes[lane].push(order);
  }
  for (const lane of LANES) lanes[lane].sort((a, b) => createdAt(a) - createdAt(b));
  lanes.done.reverse();
  return lanes;
}

/** The filter without one of its parts tells what that part could choose. */
export function filterOrders(
  orders: readonly OnlineOrder[],
  { search, platform, branch }: BoardFilter,
): readonly OnlineOrder[] {
  const term = foldTurkish(search);
  return orders.filter(
    (order) =>
      (!platform || order.platform === platform) &&
      (!branch || order.restName === branch) &&
      (!term || searchText(order).includes(term)),
  );
}

const createdAt = (order: OnlineOrder): number => Date.parse(order.createdAt) || 0;

const texts = new WeakMap<OnlineOrder, string>();

/** Made once for each order, not with every letter. */
function searchText(order: OnlineOrder): string {
  let text = texts.get(order);
  if (text === undefined) {
    const { notificationId, code, restName, customer, items } = order;
    const words = [notificationId, code, customer.name, restName, ...items.map(({ name }) => name)];
    text = words.filter(Boolean).map(foldTurkish).join(' ');
    texts.set(order, text);
  }
  return text;
}
