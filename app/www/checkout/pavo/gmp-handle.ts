/** Binds a command to this business and this terminal. */
export interface GmpTransactionHandle {
  SerialNumber: string;
  /** Local, with seven digits after the seconds. */
  TransactionDate: string;
  TransactionSequence: number;
  Fingerprint: string;
}

export function transactionHandle(restId: string, serial: string, sequence: number): GmpTransactionHandle {
  return {
    SerialNumber: serial,
    TransactionDate: transactionDate(new Date()),
    TransactionSequence: sequence,
    // The terminal knows its tills by it: pairing and every later command have to carry the same.
    Fingerprint: `kavro-${restId}-${serial}`,
  };
}

export function transactionDate(now: Date): string {
  const two = (number: number) => String(number).padStart(2, '0');
  const day = [now.getFullYear(), two(now.getMonth() + 1), two(now.getDate())].join('-');
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(two).join(':');
  return `${day}T${time}.${String(now.getMilliseconds()).padStart(3, '0')}00`;
}

/** Rises with the clock, and by one for commands of the same second; the last one before a reload stays behind it. */
export const nextSequence = (last: number): number => Math.max(Math.floor(Date.now() / 1000), last + 1);
