import { PAYMENT_METHODS, PaymentMethod, methodCalled } from '../../checks/payment-methods';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  amountOf,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';
import { PaysMap } from '../payment';

/** What a card terminal wrote down about a payment that it took by itself. Its sums are in cents. */
export interface TsmReceipt {
  /** '' where only the news of it names the desk. */
  deskId: string;
  /** In currency units. */
  amount: number;
  record: ServerRecord;
}

export function readTsmReceipt(data: unknown): TsmReceipt {
  const record = recordOf(data) ?? {};
  const sum = entriesOf(record).reduce((total, entry) => total + amountOf(entry['PaymentAmount']), 0);
  return {
    deskId: textOf(record['desk_id']) || textOf(record['deskId']),
    amount: roundMoney((amountOf(record['PaidAmount']) || sum) / 100),
    record,
  };
}

/** The methods that the receipt names, for what the desk is closed with. Empty when it names none that is known. */
export function paysOfReceipt({ record }: TsmReceipt, amount: number): PaysMap {
  const pays: Record<string, number> = {};
  for (const entry of entriesOf(record)) {
    const index = methodCalled('tsmType', typeOf(entry))?.index;
    const paid = amountOf(entry['PaymentAmount']) / 100;
    if (index === undefined) console.warn('[TSM PAYMENT] Bilinmeyen PaymentType:', typeOf(entry));
    else if (paid) pays[index] = roundMoney((pays[index] ?? 0) + paid);
  }
  if (Object.keys(pays).length) return scalePays(pays, amount);
  const index = methodOfRecord(record);
  return index === undefined || amount <= 0 ? {} : { [index]: roundMoney(amount) };
}

/** Spreads another sum over the methods as they share the first one; the largest share takes the odd cents. */
function scalePays(pays: PaysMap, amount: number): PaysMap {
  const entries = Object.entries(pays).filter(([, paid]) => paid > 0);
  const target = roundMoney(amount);
  if (!entries.length || target <= 0) return {};
  if (entries.length === 1) return { [entries[0][0]]: target };
  const sum = sumOf(entries);
  if (Math.abs(sum - target) <= 0.009) return Object.fromEntries(entries);
  const scaled = entries.map(([index, paid]): Share => [index, roundMoney((paid * target) / sum)]);
  const largest = scaled.reduce((most, share) => (share[1] > most[1] ? share : most));
  largest[1] = roundMoney(largest[1] + target - sumOf(scaled));
  return Object.fromEntries(scaled.filter(([, paid]) => paid > 0));
}

type Share = [index: string, paid: number];

const sumOf = (shares: readonly Share[]): number => shares.reduce((total, [, paid]) => total + paid, 0);

const NAMES_IN_ENTRY = [
  'PaymentDesc',
  'PaymentTypeDesc',
  'PaymentTypeName',
  'PaymentMethod',
  'PaymentMethodName',
  'Method',
  'MethodName',
];
const NAMES_IN_RECORD = [
  'payment_desc',
  'payment_type_desc',
  'payment_method',
  'payment_method_name',
  'method_name',
  'method',
];

/** One method for all of it, where no entry says what was paid with it. */
function methodOfRecord(record: ServerRecord): number | undefined {
  const entries = entriesOf(record);
  const texts = [
    ...entries.flatMap((entry) => NAMES_IN_ENTRY.map((name) => entry[name])),
    ...NAMES_IN_RECORD.map((name) => record[name]),
    ...entries.map((entry) => entry['PaymentType']),
    record['payment_type'],
  ];
  const named = texts.map(methodNamed).find((index) => index !== undefined);
  if (named !== undefined) return named;
  // The terminal's number for cash is the till's number for cards.
  const byType = entries.map(
    (entry) => methodCalled('tsmType', typeOf(entry))?.index ?? methodNumbered(entry['PaymentType']),
  );
  return [...byType, methodNumbered(record['payment_type'])].find((index) => index !== undefined);
}

function methodNamed(text: unknown): number | undefined {
  const words = typeof text === 'string' && wordsOf(text);
  if (!words) return undefined;
  const isNamedSo = ({ key, label }: PaymentMethod) => [key, label].some((name) => wordsOf(name) === words);
  return (methodCalled('tsmWord', words) ?? PAYMENT_METHODS.find(isNamedSo))?.index;
}

const methodNumbered = (value: unknown): number | undefined =>
  PAYMENT_METHODS.find(({ index }) => index === numberOf(value))?.index;

const wordsOf = (text: string): string =>
  foldTurkish(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

/** Some of these numbers are too large to be written as JavaScript writes numbers. */
function typeOf({ PaymentType: own, PaymentTypeEx: other }: ServerRecord): string {
  const type = own === false || !textOf(own) ? other : own;
  return typeof type === 'number' && Number.isInteger(type) ? String(BigInt(type)) : textOf(type);
}

const entriesOf = (record: ServerRecord): ServerRecord[] => recordsOf(record['PaymentList']);
