import { Desk, withOrder } from '../../checks/desk';
import { deskOrder } from '../../checks/platforms/desk-order';
import { OrdersOnDesks } from './platform-desks';

/** The desk with what its platform tells of the order on it: what is owed may be less than what stands there. */
export function withKnownOrder(desk: Desk, platforms: OrdersOnDesks): Desk {
  const order = platforms.orderOf(desk);
  return withOrder(desk, order && deskOrder(order));
}
