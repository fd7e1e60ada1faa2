import { recordOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { GmpReceiptRequest, GmpTerminal } from './pavo.service';

/** A receipt that a terminal was told to print and that does not stand on its table yet. */
export interface AutoReceipt {
  orderNo: string;
  deskId: string;
  /** How people call the order. */
  label: string;
  terminal: GmpTerminal;
  payIndex: number;
  amount: number;
  /** The window that looks after it, and its business. */
  window: string;
  rest: string;
  /** It is printed; this is what the server is told about it. */
  payload?: GmpReceiptRequest;
  /** Rounds of trying in the background. */
  passes?: number;
  /** How often in a row the terminal did not know it. */
  notFoundCount?: number;
}

const KEY = 'kavro_auto_receipt_';

/** Each under a key of its own, so that two windows never write over each other. */
export function keepReceipt(receipt: AutoReceipt): AutoReceipt {
  keepOnDevice(KEY + receipt.orderNo, JSON.stringify(receipt));
  return receipt;
}

/** For whichever window takes it over. False when the device had no room for it. */
export const leaveReceipt = (receipt: Omit<AutoReceipt, 'window'>): boolean =>
  keepOnDevice(KEY + receipt.orderNo, JSON.stringify({ ...receipt, window: '' }));

export function forgetReceipt({ orderNo }: AutoReceipt): void {
  keepOnDevice(KEY + orderNo, null);
}

/** Its table is not paid on a terminal meanwhile: that would print a second receipt. */
export const hasPendingReceipt = (deskId: string): boolean =>
  storedReceipts().some((receipt) => receipt.deskId === deskId);

/** Those of this window, and of windows that are gone. */
export const ownReceipts = (rest: string): Promise<AutoReceipt[]> =>
  oneWindowAtATime('auto-receipts', async () => {
    const own: AutoReceipt[] = [];
    for (const receipt of storedReceipts()) {
      if (receipt.rest !== rest) continue;
      if (receipt.window === thisWindow) own.push(receipt);
      else if (!(await isWindowAlive(receipt.window)))
        own.push(keepReceipt({ ...receipt, window: thisWindow }));
    }
    return own;
  });

function storedReceipts(): AutoReceipt[] {
  return keysOnDevice(KEY)
    .map(readReceipt)
    .filter((receipt) => receipt !== null);
}

function readReceipt(key: string): AutoReceipt | null {
  const receipt = recordOf(readJsonFromDevice(key));
  const isWhole = receipt && textOf(receipt['deskId']) && recordOf(receipt['terminal']);
  return isWhole ? (receipt as unknown as AutoReceipt) : null;
}
