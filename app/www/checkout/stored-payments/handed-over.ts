import type { StoredPayment } from './stored-payment';

/** What people read of a payment that they have to deal with, and whether a tap on the message records it. */
interface Reason {
  text: string;
  /** The same where some lines were sold alone. */
  textOfPart?: string;
  canBeRecorded: boolean;
}

/** Why people have to deal with a payment. */
const reasons = {
  TAKEN_MANUAL: {
    text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.TAKEN_MANUAL',
    textOfPart: 'ORDERS_PAVO.PENDING_SALE_SERVICE.TAKEN_MANUAL_PARTIAL',
    canBeRecorded: true,
  },
  /** The money is in the books, and the table stays open for what was ordered since: the tap closes it. */
  TAKEN_NOT_CLOSED: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.TAKEN_NOT_CLOSED', canBeRecorded: true },
  SAVE_FAILED: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.SAVE_FAILED', canBeRecorded: false },
  NOT_VERIFIED: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.NOT_VERIFIED', canBeRecorded: false },
  /** Another payment has ended the check, and the device may ask for the money still. */
  STILL_ASKED: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.STILL_ASKED', canBeRecorded: false },
  /** Another payment has ended the check. */
  ADISYON_CHANGED: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED', canBeRecorded: false },
  /** The server has closed the next guests' check with it. */
  PAID_FOR_OTHERS: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.PAID_FOR_OTHERS', canBeRecorded: false },
  /** It is in the books for the table that the guests have left, and their check is open at another one. */
  PAID_BEFORE_MOVE: { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.PAID_BEFORE_MOVE', canBeRecorded: false },
} satisfies Record<string, Reason>;

export type HandedOver = keyof typeof reasons;

/** What belongs to no table is money that was to go back. */
const REFUND: Reason = { text: 'ORDERS_PAVO.PENDING_SALE_SERVICE.CANCEL_NOT_SAVED', canBeRecorded: false };

export function reasonOf({ deskId, partial, state }: StoredPayment): {
  text: string;
  canBeRecorded: boolean;
} {
  if (!deskId) return REFUND;
  const { text, textOfPart, canBeRecorded }: Reason = reasons[state.why ?? 'NOT_VERIFIED'];
  return { text: (partial && textOfPart) || text, canBeRecorded };
}

/** Versions of before have written other words. */
export const readReason = (why: string): HandedOver | undefined =>
  why in reasons ? (why as HandedOver) : why ? 'NOT_VERIFIED' : undefined;
