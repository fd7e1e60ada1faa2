import { PAYMENT_METHODS, PaymentMethod, indexesOf, isOwed } from '../../checks/payment-methods';
import { roundMoney } from '../../core/formats/round-money';
import { typedAmount } from '../../core/formats/typed-amount';
import { PayLine } from '../report-receipt';

/** One way in which a closed check was paid, while it is corrected. */
export interface PayRow extends Omit<PayLine, 'amount'> {
  /** The amount as typed. */
  value: string;
}

/** What the business has decided. */
export interface PayRules {
  /** A check that was not paid online stays so. */
  keepsWalkinsOffline: boolean;
  keepsEdenredOnline: boolean;
  maySplitOnline: boolean;
}

/** Sums of a check may miss it by a cent or two; the largest payment takes them. */
const TOLERANCE = 0.02;

export const amountOf = ({ value }: PayRow): number => roundMoney(typedAmount(value) ?? 0);

export const typedTotal = (rows: readonly PayRow[]): number =>
  roundMoney(rows.reduce((sum, row) => sum + amountOf(row), 0));

/** All of the check is paid, and nobody pays less than nothing. */
export const paysAll = (rows: readonly PayRow[], total: number): boolean =>
  rows.every((row) => amountOf(row) >= 0) && roundMoney(Math.abs(typedTotal(rows) - total)) <= TOLERANCE;

/** The payments as they are booked: to the cent what the check cost. */
export function correctedPays(rows: readonly PayRow[], total: number): PayLine[] {
  const pays = rows
    .map((row) => ({ index: row.index, label: row.label, amount: amountOf(row) }))
    .filter(({ amount }) => amount > 0);
  const rest = roundMoney(total - typedTotal(rows));
  const [largest] = pays.filter((pay) => !isOwed(pay)).sort((one, other) => other.amount - one.amount);
  return pays.map((pay) => (pay === largest ? { ...pay, amount: roundMoney(pay.amount + rest) } : pay));
}

/** In the same ways and parts, whatever their order. */
export const isPaidAlike = (one: readonly PayLine[], other: readonly PayLine[]): boolean =>
  one.length === other.length &&
  one.every(({ index, amount }) => other.some((pay) => pay.index === index && pay.amount === amount));

/** With what else a check can have been paid whose first payment was `first`; null for anything. */
export function allowedMethods(
  first: number | undefined,
  { keepsWalkinsOffline, keepsEdenredOnline }: PayRules,
): ReadonlySet<number> | null {
  if (first === undefined) return null;
  const method = PAYMENT_METHODS[first] as PaymentMethod | undefined;
  if (!method?.online) return keepsWalkinsOffline ? indexesOf(({ online }) => !online) : null;
  if (method.canBeKept && keepsEdenredOnline) return new Set([first]);
  const group = method.platform_group;
  if (!group) return null;
  return indexesOf(
    (one) => one.online && (one.platform_group === group || !!one.allowed_for_platforms?.includes(group)),
  );
}

/** What the business does not want of these payments, with the key of its text; null when all is well. */
export function brokenRule(
  rows: readonly PayRow[],
  first: number | undefined,
  rules: PayRules,
): { text: string; row?: PayRow } | null {
  const allowed = allowedMethods(first, rules);
  if (!allowed) return null;
  const payments = rows.filter((pay) => !isOwed(pay));
  const stranger = payments.find(({ index }) => !allowed.has(index));
  if (stranger) return { text: 'REPORTS.RECEIPT_DETAIL.INVALID_PAY_METHOD', row: stranger };
  const isSplit = payments.filter((row) => amountOf(row) > 0).length > 1;
  const isOnline = !!PAYMENT_METHODS[first!]?.online;
  return isSplit && isOnline && !rules.maySplitOnline
    ? { text: 'REPORTS.RECEIPT_DETAIL.ONLINE_PARTIAL_DISABLED' }
    : null;
}

/** What can be added to these payments. */
export const addableMethods = (
  rows: readonly PayRow[],
  allowed: ReadonlySet<number> | null,
): readonly PaymentMethod[] =>
  PAYMENT_METHODS.filter(
    ({ index, isUnpaid }) =>
      !isUnpaid && !rows.some((row) => row.index === index) && (!allowed || allowed.has(index)),
  );
