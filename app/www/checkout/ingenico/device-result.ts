import { ServerRecord, numberOf, recordOf } from '../../core/records/server-record';

/** How a device ended a payment or took back a receipt, in its own words: the server gets all of it. */
export interface IngenicoDeviceResult extends ServerRecord {
  /** Done. */
  status: boolean;
  /** 0 for none. */
  errcode: number;
  /** Somebody stopped it on the device. */
  cancelled: boolean;
  err_desc?: unknown;
  /** Of the receipt: the number of its day, and its own. */
  zno?: unknown;
  fno?: unknown;
  /** Set once the receipt is complete and printed. */
  receipt?: unknown;
}

/** Fails for what says neither yes nor no: it proves nothing about the money. */
export function readDeviceResult(answer: unknown): IngenicoDeviceResult {
  const result = recordOf(answer);
  const status = result?.['status'];
  if (typeof status !== 'boolean') throw new Error('The device has not said how it ended');
  return {
    ...result,
    status,
    errcode: numberOf(result?.['errcode']) ?? 0,
    cancelled: result?.['cancelled'] === true,
  };
}

/** The receipt is paid and printed. */
export const isCompleted = ({ status, receipt }: IngenicoDeviceResult): boolean => status && !!receipt;
