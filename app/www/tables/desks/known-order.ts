import { Desk, withOrder } from '../../checks/desk';
import { DeskOrder, cancelledOrder, deskOrder } from '../../checks/platforms/desk-order';
import { deskOnlinePlatform } from '../../checks/platforms/platform-desk';
import { OrdersOnDesks } from './platform-desks';

/** The desk with what its platform tells of the order on it: what is owed may be less than what stands there. */
export const withKnownOrder = (desk: Desk, platforms: OrdersOnDesks): Desk =>
  withOrder(desk, knownOrder(desk, platforms));

export function knownOrder(desk: Desk, platforms: OrdersOnDesks): DeskOrder | null {
  const order = platforms.orderOf(desk);
  if (order) return deskOrder(order);
  const platform = deskOnlinePlatform(desk);
  return platform && platforms.wasCancelled(desk) ? cancelledOrder(platform) : null;
}
