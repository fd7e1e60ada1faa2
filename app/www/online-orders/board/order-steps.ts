import { OrderStep } from '../../checks/platforms/online-order';

/** On the way to the guest, in order. */
export const STEPS: readonly OrderStep[] = ['preparing', 'ready', 'onTheWay', 'done'];

/** The keys of how each step is called. */
export const STEP_TEXTS: Readonly<Record<OrderStep, string>> = {
  new: 'ORDERS_PAGE.LANE.NEW',
  expired: 'ORDER_INBOX.STATE.EXPIRED',
  preparing: 'ORDER_DETAIL.STATUS.PREPARING',
  ready: 'ORDER_DETAIL.STATUS.READY',
  onTheWay: 'ORDER_DETAIL.STATUS.ON_THE_WAY',
  done: 'ORDER_DETAIL.STATUS.COMPLETED',
  cancelled: 'ORDER_DETAIL.STATUS.CANCELLED',
};
