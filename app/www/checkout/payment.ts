import { Desk } from '../checks/desk';
import { KuverDetail } from '../checks/kuver-detail';
import { DiscountIntent } from '../checks/discount';
import { indexesOf } from '../checks/payment-methods';
import { pickUnits, getPartialPayableUnitItems, partialDiscountPayload } from '../checks/payable-units';
import { ServerRecord } from '../core/records/server-record';
import type { KampoBalance } from './campus/kampo-records';

/** How much of a payment each method brings, by the method's index. */
export type PaysMap = Readonly<Record<string, number>>;

export const sumOf = (pays: PaysMap): number => Object.values(pays).reduce((sum, amount) => sum + amount, 0);

const TAKEN_HERE = indexesOf(({ online }) => !online);

/** What the guest gives at the till: what a platform was paid is not hers to give again. */
export const givenHere = (pays: PaysMap): number =>
  sumOf(Object.fromEntries(Object.entries(pays).filter(([index]) => TAKEN_HERE.has(Number(index)))));

/** Method and amount of one payment after the other. */
export type PaysList = readonly (readonly [index: number, amount: number])[];

/** Some lines of a check, paid before the rest. */
export interface PaymentPart {
  /** The keys of the payable units, as they were on the screen. */
  selectionKeys: readonly string[];
  /** Who stays; null where nobody counted. */
  remaining: { kuver: number; kuver_detay: KuverDetail } | null;
  /** On these lines alone, below their share in the check's own. */
  discount: DiscountIntent | null;
}

/** What a person at the till has confirmed. */
export interface Payment {
  /** Quick pay and the dialog treat some methods differently. A debt is of an earlier visit, and stands on no table. */
  from: 'quick' | 'dialog' | 'tile' | 'debt';
  pays: PaysMap;
  /** Where guests pay a check together: terminals charge two cards one by one. */
  paysList?: PaysList;
  /** What guests have given one after the other, by the ids of their shares: it ends once this payment is booked. */
  shares?: readonly string[];
  /** What the screen said was owed. */
  sum: number;
  part: PaymentPart | null;
  /** Goes onto the check before it is paid. */
  discount?: DiscountIntent;
  /** The customer whose account is charged; '' for money. */
  accountId: string;
  /** The campus has taken a part of it from somebody's balance already. */
  balance?: KampoBalance;
}

/** Nothing is left to pay after it, also where the last portions are paid one by one. */
export const isLastPayment = ({ part }: Payment, { adisyon }: Desk): boolean =>
  !part || part.selectionKeys.length >= getPartialPayableUnitItems(adisyon).length;

/** The discount on a part alone, as the server takes it; `desk` is as it was read right before. */
export function partialDiscount({ part }: Payment, { adisyon }: Desk, staff: string): ServerRecord | null {
  if (!part?.discount) return null;
  const units = pickUnits(getPartialPayableUnitItems(adisyon), part.selectionKeys);
  return partialDiscountPayload(part.discount, units, staff);
}

export type PaymentOutcome =
  /** The whole check is paid. */
  | 'paid'
  /** Some lines are paid, others are open still. */
  | 'part'
  /** No money was booked, and the person knows why. */
  | 'kept';

/** The campus has done its part, and the payment window asks for the rest. */
export interface RestOpen {
  /** What it has taken from somebody's balance. */
  balance: KampoBalance | null;
}
