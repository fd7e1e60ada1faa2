import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, amountOf, isSet, listOf, recordOf, textOf } from '../../core/records/server-record';

/**
 * The receipt that a device holds open, in the device's own words: the server and its log know the fields by these
 * names. Amounts are in hundredths.
 */
export interface IngenicoOpenReceipt extends ServerRecord {
  /** Its number; 0 or '' when none is open. */
  FNo?: unknown;
  /** Of the device's day. */
  ZNo?: unknown;
  TotalReceiptAmount: number;
  TotalReceiptPayment: number;
  /** YYMMDD and HHMMSS. */
  szTicketDate?: unknown;
  szTicketTime?: unknown;
  totalNumberOfItems?: unknown;
  /** What was paid, and what a bank refused. */
  stPayment?: unknown;
}

/** The device has given an error in place of its receipt: that is no sign of one, nor of none. */
export class NoReading extends Error {
  constructor(readonly errcode: number) {
    super('The device has not shown its receipt');
  }
}

/** "No receipt was begun", as the device's own error. */
const NONE_BEGUN = 2358;

export function readOpenReceipt(answer: unknown): IngenicoOpenReceipt {
  const reading = recordOf(answer);
  const errcode = Number(reading?.['errcode'] ?? 0);
  const isError = !isSet(reading?.['FNo']) && errcode !== 0 && errcode !== NONE_BEGUN;
  if (!reading || isError) throw new NoReading(errcode);
  return {
    ...reading,
    TotalReceiptAmount: amountOf(reading['TotalReceiptAmount']),
    TotalReceiptPayment: amountOf(reading['TotalReceiptPayment']),
  };
}

export const isOpen = ({ FNo, TotalReceiptAmount }: IngenicoOpenReceipt): boolean =>
  isSet(FNo) && TotalReceiptAmount > 0;

export const isPaid = (receipt: IngenicoOpenReceipt): boolean => receipt.TotalReceiptPayment > 0;

export const isFullyPaid = (receipt: IngenicoOpenReceipt): boolean =>
  receipt.TotalReceiptPayment >= receipt.TotalReceiptAmount;

/** The same receipt, with the same money on it. */
export const isSameReading = (one: IngenicoOpenReceipt, other: IngenicoOpenReceipt): boolean =>
  (['ZNo', 'FNo', 'TotalReceiptAmount', 'TotalReceiptPayment'] as const).every(
    (field) => textOf(one[field]) === textOf(other[field]),
  );

/** Devices count in hundredths. */
const toMinor = (amount: number): number => Math.round(roundMoney(amount) * 100);
export const fromMinor = (minor: number): number => roundMoney(minor / 100);

/** Of another sum, it belongs to somebody else's sale. The device may round by a hundredth. */
export const isOfTotal = ({ TotalReceiptAmount }: IngenicoOpenReceipt, total: number): boolean =>
  Math.abs(TotalReceiptAmount - toMinor(total)) <= 1;

/** What the bank said to the cards that it refused; '' for nothing. */
export function bankRefusalText(reading: unknown): string {
  return listOf(recordOf(reading)?.['stPayment'])
    .map((payment) => recordOf(recordOf(recordOf(payment)?.['stBankPayment'])?.['stPaymentErrMessage']))
    .map((said) => {
      const code = plain(said?.['ErrorCode']) || plain(said?.['AppErrorCode']);
      const [line] = (plain(said?.['ErrorMsg']) || plain(said?.['AppErrorMsg'])).split(/[\r\n]/);
      const message = line.trim();
      return message || !/^0*$/.test(code) ? [code, message].filter(Boolean).join(' - ') : '';
    })
    .filter(Boolean)
    .join(' | ');
}

/** Devices fill their texts up with NULs. */
export const plain = (text: unknown): string => textOf(text).replaceAll('\0', '').trim();
