import { roundMoney } from '../../core/formats/round-money';

/** What a platform tells of the money for its order. */
export interface OrderMoney {
  /** The guest has paid all of it there. */
  readonly isPaidOnline: boolean;
  /** The platform's own courier brings the food, and all that is left to pay to the platform. */
  readonly isPlatformCourier: boolean;
  /** What the guest pays for the food; null where nobody says it. */
  readonly total: number | null;
  /** The sum for the door, with the delivery fee, where the platform names it: a part may be paid already. */
  readonly toCollect: number | null;
  readonly deliveryFee: number;
}

/** Who has paid what: `toCollect` is what is owed, less `paidBefore`, with the `deliveryFee` that no check holds. */
export interface OrderSums {
  /** What the guest has paid online of an order of which something is left to pay. */
  paidBefore: number;
  deliveryFee: number;
  /** What whoever brings the food takes at the door. */
  toCollect: number;
}

/**
 * The one place that tells what is collected, and what was paid before. `sold` is what the platform has sold of the check,
 * `owed` what is open on it, with all that was added here.
 */
export function orderSums(money: OrderMoney, sold: number, owed: number): OrderSums {
  const { isPaidOnline, deliveryFee, total } = money;
  if (isPaidOnline) {
    const added = roundMoney(owed - sold);
    return added > 0
      ? { paidBefore: Math.max(0, roundMoney(sold)), deliveryFee: 0, toCollect: Math.min(added, owed) }
      : { paidBefore: 0, deliveryFee: 0, toCollect: 0 };
  }
  const ordered = total ?? sold;
  const named = money.toCollect ?? ordered + deliveryFee;
  const paidBefore = Math.max(0, roundMoney(Math.min(ordered - named, owed)));
  const fee = Math.max(0, roundMoney(named - ordered));
  return { paidBefore, deliveryFee: fee, toCollect: roundMoney(owed - paidBefore + fee) };
}

/** What the platform has of a check, or gets, while the rest is paid here; 0 when it gets the whole. */
export const platformPart = (money: OrderMoney, sold: number, owed: number): number =>
  orderSums({ ...money, isPaidOnline: money.isPaidOnline || money.isPlatformCourier }, sold, owed).paidBefore;
