import { Duty, storedDuties } from '../../core/duties/duty-shelf';
import { ServerRecord, recordOf, textOf } from '../../core/records/server-record';
import { GmpReceiptRequest, GmpTerminal } from './pavo.service';

/** A receipt that a terminal was told to print and that does not stand on its table yet; the terminal knows it by the id. */
export interface AutoReceipt extends Duty {
  deskId: string;
  /** How people call the order. */
  label: string;
  terminal: GmpTerminal;
  payIndex: number;
  amount: number;
  /** It is printed; this is what the server is told about it. */
  payload?: GmpReceiptRequest;
  /** Rounds of trying in the background. */
  passes?: number;
  /** How often in a row the terminal did not know it. */
  notFoundCount?: number;
}

export const readAutoReceipt = (stored: ServerRecord): AutoReceipt | null =>
  textOf(stored['deskId']) && recordOf(stored['terminal']) ? (stored as unknown as AutoReceipt) : null;

/** Its table is not paid on a terminal meanwhile: that would print a second receipt. */
export const hasPendingReceipt = (deskId: string): boolean => !!pendingReceipt(deskId);

export const pendingReceipt = (deskId: string): ServerRecord | undefined =>
  storedDuties('receipt').find((receipt) => receipt['deskId'] === deskId);
