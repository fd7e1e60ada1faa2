import { CheckIdentity } from '../../checks/check-identity';
import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord, amountOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { keepOnDevice, keysOnDevice, readFromDevice } from '../../core/storage/device-storage';

/** A payment of which this till has heard and which is not in the books yet, as far as it knows. */
export interface TsmPayment extends Duty {
  deskId: string;
  deskName: string;
  /** The one that was paid: guests who come later have another. Unknown until the desk was read. */
  check?: CheckIdentity;
  /** The one that this till showed when it heard of the payment; it may have missed something. */
  shownCheck?: CheckIdentity;
  heardAt: number;
  /** The terminal's receipt says so; 0 until it was read. */
  amount: number;
  /** People have to deal with it, and the message stays until somebody has read it. */
  isTold?: boolean;
}

export const readTsmPayment = (stored: ServerRecord): TsmPayment => ({
  id: textOf(stored['id']),
  window: textOf(stored['window']),
  rest: textOf(stored['rest']),
  deskId: textOf(stored['deskId']),
  deskName: textOf(stored['deskName']),
  check: readIdentity(stored['check']),
  shownCheck: readIdentity(stored['shownCheck']),
  heardAt: amountOf(stored['heardAt']),
  amount: amountOf(stored['amount']),
  isTold: stored['isTold'] === true,
});

/** Earlier versions wrote the number alone. */
function readIdentity(stored: unknown): CheckIdentity | undefined {
  const check = recordOf(stored);
  const number = numberOf(check ? check['number'] : stored);
  return number ? { number, openedAt: amountOf(check?.['openedAt']) } : undefined;
}

const DONE = 'secondary-socket:tsm-payment-processed:';
/** The server knows each payment for good; here it only saves the question. */
const REMEMBER_MS = 7 * 24 * 3600_000;

/** Payments that are in the books: the windows of one browser share it. */
export const settledTsmPayments = {
  has: (id: string): boolean => readFromDevice(DONE + id) !== null,

  add(id: string): void {
    keepOnDevice(DONE + id, String(Date.now()));
    // Each leaves a mark, and the device's storage would be full one day.
    for (const key of keysOnDevice(DONE))
      if (Date.now() - Number(readFromDevice(key)) > REMEMBER_MS) keepOnDevice(key, null);
  },
};
