import { OnlineOrder, OnlineOrderStatus, isTerminalStatus } from '../../checks/platforms/online-order';
import { OrderAdvance } from './adapters/platform-adapter';

export type OrderMove = OrderAdvance | 'reject';

const { cancelled, accepted, dispatched, completed } = OnlineOrderStatus;

/** Whether the order has taken the step, or has gone beyond it. */
export function hasTaken({ status, isReady }: OnlineOrder, step: OrderMove): boolean {
  switch (step) {
    case 'accept':
      return status >= accepted;
    case 'prepare':
      return status > accepted || (status === accepted && isReady);
    case 'dispatch':
      return status >= dispatched;
    case 'complete':
      return status === completed;
    case 'reject':
      return status === cancelled;
  }
}

/** The order as it stands after the step. Nothing brings back what is over. */
export function afterStep(order: OnlineOrder, step: OrderMove): OnlineOrder {
  if (hasTaken(order, step) || isTerminalStatus(order.status)) return order;
  const status = {
    accept: accepted,
    prepare: accepted,
    dispatch: dispatched,
    complete: completed,
    reject: cancelled,
  }[step];
  return { ...order, status, isReady: order.isReady || step === 'prepare' };
}
