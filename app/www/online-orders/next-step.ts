import { OnlineOrder, OrderStep } from '../checks/platforms/online-order';

/** What staff do with an order next, by the key of the word on its button. */
export const NEXT_STEPS = {
  accept: 'ORDER_INBOX.ACCEPT',
  prepare: 'ORDER.READY',
  dispatch: 'ORDER.ON_THE_WAY',
  deliver: 'ORDER.DELIVER',
} as const;
export type NextStep = keyof typeof NEXT_STEPS;

/** Null when nobody here can move the order on: it is over, or the platform's own courier has the word. */
export function nextStepOf(
  { isPlatformCourier }: OnlineOrder,
  step: OrderStep,
  canPrepare: boolean,
): NextStep | null {
  if (step === 'new') return 'accept';
  if (step === 'preparing' && canPrepare) return 'prepare';
  if (isPlatformCourier) return null;
  // Where a platform knows no "ready", food goes from the kitchen on its way.
  if (step === 'preparing' || step === 'ready') return 'dispatch';
  return step === 'onTheWay' ? 'deliver' : null;
}

/** Until the guest has the food, the business can still say no. */
export const canReject = (step: OrderStep): boolean => step !== 'done' && step !== 'cancelled';
