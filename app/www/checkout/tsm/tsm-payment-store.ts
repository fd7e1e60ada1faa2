import { CheckIdentity } from '../../checks/check-identity';
import { amountOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import {
  keepOnDevice,
  keysOnDevice,
  readFromDevice,
  readJsonFromDevice,
} from '../../core/storage/device-storage';

/** A payment of which this till has heard and which is not in the books yet, as far as it knows. */
export interface TsmPayment {
  id: string;
  /** The business. */
  rest: string;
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

const OPEN = 'secondary-socket:tsm-payment-pending:';
const DONE = 'secondary-socket:tsm-payment-processed:';
/** The server knows each payment for good; here it only saves the question. */
const REMEMBER_MS = 7 * 24 * 3600_000;

/** The windows of one browser share it. */
export const tsmPaymentStore = {
  keep(payment: TsmPayment): void {
    keepOnDevice(OPEN + payment.id, JSON.stringify(payment));
  },

  find(id: string): TsmPayment | null {
    return readPayment(id);
  },

  all(): TsmPayment[] {
    return keysOnDevice(OPEN)
      .map((key) => readPayment(key.slice(OPEN.length)))
      .filter((payment) => payment !== null);
  },

  remove(id: string): void {
    keepOnDevice(OPEN + id, null);
  },

  isDone(id: string): boolean {
    return readFromDevice(DONE + id) !== null;
  },

  done(id: string): void {
    keepOnDevice(DONE + id, String(Date.now()));
    keepOnDevice(OPEN + id, null);
  },

  /** Each payment leaves a mark, and the device's storage would be full one day. */
  forgetOld(): void {
    for (const key of keysOnDevice(DONE))
      if (Date.now() - Number(readFromDevice(key)) > REMEMBER_MS) keepOnDevice(key, null);
  },
};

function readPayment(id: string): TsmPayment | null {
  const stored = recordOf(readJsonFromDevice(OPEN + id));
  return (
    stored && {
      id,
      rest: textOf(stored['rest']),
      deskId: textOf(stored['deskId']),
      deskName: textOf(stored['deskName']),
      check: readIdentity(stored['check']),
      shownCheck: readIdentity(stored['shownCheck']),
      heardAt: amountOf(stored['heardAt']),
      amount: amountOf(stored['amount']),
      isTold: stored['isTold'] === true,
    }
  );
}

/** Earlier versions wrote the number alone. */
function readIdentity(stored: unknown): CheckIdentity | undefined {
  const check = recordOf(stored);
  const number = numberOf(check ? check['number'] : stored);
  return number ? { number, openedAt: amountOf(check?.['openedAt']) } : undefined;
}
