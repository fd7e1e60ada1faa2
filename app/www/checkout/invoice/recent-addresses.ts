import { amountOf, recordOf, textOf } from '../../core/records/server-record';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';

export interface InvoiceAddress {
  il: string;
  ilce: string;
}

interface StoredAddress extends InvoiceAddress {
  /** Counts up: an object sorts tax numbers by their size, so their order says nothing. */
  turn: number;
}

const KEY = 'invoice_recent_address';
const MOST = 30;

/** Where the buyer with this tax number was invoiced last, as far as this till remembers. */
export function recentAddress(taxNumber: string): InvoiceAddress | null {
  return readAddresses().find(([number]) => number === taxNumber)?.[1] ?? null;
}

export function rememberAddress(taxNumber: string, { il, ilce }: InvoiceAddress): void {
  const addresses = readAddresses();
  const turn = 1 + (addresses[0]?.[1].turn ?? 0);
  const others = addresses.filter(([number]) => number !== taxNumber).slice(0, MOST - 1);
  keepOnDevice(KEY, JSON.stringify(Object.fromEntries([[taxNumber, { il, ilce, turn }], ...others])));
}

/** The newest first. */
function readAddresses(): [string, StoredAddress][] {
  return Object.entries(recordOf(readJsonFromDevice(KEY)) ?? {})
    .map(([number, value]): [string, StoredAddress] => {
      const { il, ilce, turn } = recordOf(value) ?? {};
      return [number, { il: textOf(il), ilce: textOf(ilce), turn: amountOf(turn) }];
    })
    .sort(([, a], [, b]) => b.turn - a.turn);
}
