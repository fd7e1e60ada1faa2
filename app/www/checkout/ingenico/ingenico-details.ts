import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, listOf, textOf } from '../../core/records/server-record';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { StoredPayment, DeviceWord } from '../stored-payments/stored-payment';
import { PaysList, PaysMap } from '../payment';
import { terminalKey } from './bridge-address';
import { IngenicoDeviceResult } from './device-result';
import { IngenicoOpenReceipt, isOfTotal, isOpen } from './open-receipt';

/** What stands written down with a sale on an Ingenico device. */
export interface IngenicoDetails extends ServerRecord {
  /** Of the receipt. */
  total: number;
  /** A receipt that meal cards pay alone is one of its own kind. */
  ticket: 'sale' | 'food';
  /** The payments in the order in which the device takes them. */
  split: PaysList;
  /** What else the server is told with the confirmation. */
  extras: ServerRecord;
}

export const detailsOf = ({ details }: StoredPayment): IngenicoDetails => details as IngenicoDetails;

export const terminalOf = ({ terminal }: StoredPayment): IngenicoTerminal => ({
  name: textOf(terminal['name']),
  ip: textOf(terminal['ip']),
  device: textOf(terminal['device']),
});

/** The message that a device still holds a receipt, which the next payment there brings to its end. */
export const openReceiptToast = (terminal: IngenicoTerminal): string =>
  `open-receipt-${terminalKey(terminal)}`;

/** The device still holds the receipt of this sale; another sum is somebody else's. */
export const isReceiptOf = (sale: StoredPayment, receipt: IngenicoOpenReceipt): boolean =>
  isOpen(receipt) && isOfTotal(receipt, detailsOf(sale).total);

/** Which payments an amount stands for that a device has taken: it takes them in their order. */
export function allocate(amount: number, split: PaysList): PaysList {
  const taken: [number, number][] = [];
  let left = roundMoney(amount);
  for (const [index, wanted] of split) {
    if (left <= 0.004) break;
    const part = roundMoney(Math.min(wanted, left));
    taken.push([index, part]);
    left = roundMoney(left - part);
  }
  return taken;
}

/** Several payments of one method are one to the books. */
export function paysListToMap(split: PaysList): PaysMap {
  const pays: Record<string, number> = {};
  for (const [index, amount] of split) pays[index] = roundMoney((pays[index] ?? 0) + amount);
  return pays;
}

export const paysOf = ({ pays, paysList }: { pays: PaysMap; paysList?: PaysList }): PaysList =>
  paysList ?? Object.entries(pays).map(([index, amount]) => [Number(index), Number(amount)]);

/** An index and an amount, as the server lists them. */
export const readPaysList = (list: unknown): PaysList =>
  listOf(list).map((pay) => [Number(listOf(pay)[0]), Number(listOf(pay)[1])]);

/** The device has the money. Where its answer never came, the numbers of the receipt stand in for it. */
export function takenWord(
  split: PaysList,
  result: IngenicoDeviceResult | null,
  receipt?: IngenicoOpenReceipt,
): Extract<DeviceWord, { is: 'taken' }> {
  const silent = { status: false, errcode: 0, cancelled: false, error_step: '', err_desc: '' };
  const numbers = { zno: receipt?.ZNo ?? 0, fno: receipt?.FNo ?? 0, eno: 0 };
  return {
    is: 'taken',
    confirmPayload: { pays: paysListToMap(split), result: result ?? { ...silent, ...numbers } },
  };
}
