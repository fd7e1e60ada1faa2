import { roundMoney } from '../../core/formats/round-money';
import { PaysMap } from '../payment';

/** One of several payments that pay a check together; all of them are booked at once, at the end. */
export interface Share {
  /** Only where the till keeps it until it is booked. */
  id?: string;
  /** The payment method. */
  method: number;
  amount: number;
  /** A campus has taken it from somebody's balance: it can't be taken back here. */
  isLocked?: boolean;
  /** A connected device charges it once the check is complete. */
  isAhead?: boolean;
}

export const idsOf = (shares: readonly Share[]): string[] => shares.flatMap(({ id }) => id ?? []);

export const MOST_PEOPLE = 30;

export const sharesTotal = (shares: readonly Share[]): number =>
  roundMoney(shares.reduce((sum, { amount }) => sum + amount, 0));

/**
 * What guests have handed over, and get back from whoever gives up. `charged` is what a device has taken of these payments
 * already: it takes them in their order.
 */
export function givenByHand(shares: readonly Share[], charged = 0): number {
  let given = 0;
  let onReceipt = charged;
  for (const { amount, isLocked, isAhead } of shares) {
    const covered = Math.min(amount, onReceipt);
    onReceipt -= covered;
    if (!isLocked && !isAhead) given += amount - covered;
  }
  return roundMoney(given);
}

/** Everybody pays the same, and the last one what is left, odd cents included. */
export function nextShare(owed: number, people: number, shares: readonly Share[]): number {
  const left = Math.max(0, roundMoney(owed - sharesTotal(shares)));
  const waiting = Math.max(1, people - shares.length);
  if (waiting === 1) return left;
  const even = roundMoney(owed / people);
  // The sum or the number of people may have changed since the first one paid: whoever still waits shares the rest.
  const isEven = Math.abs(left - even * waiting) < people * 0.005 + 0.001;
  return Math.min(left, isEven ? even : roundMoney(left / waiting));
}

/** Somebody still has to pay after those who have. */
export const leastPeople = (shares: readonly Share[]): number => Math.max(2, shares.length + 1);

export const splitAmong = (people: number, shares: readonly Share[]): number =>
  Math.min(MOST_PEOPLE, Math.max(leastPeople(shares), people));

export function paysOf(shares: readonly Share[]): PaysMap {
  const pays: Record<string, number> = {};
  for (const { method, amount } of shares) pays[method] = roundMoney((pays[method] ?? 0) + amount);
  return pays;
}
