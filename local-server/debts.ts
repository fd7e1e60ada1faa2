/*
 * Settles receipts that were written on a customer's account. `collectDebt` looks up the open
 * receipt through `debtOf`, compares the payments with its total, marks that same object as paid
 * and then moves the amount over on the customer's record. What cannot be found or does not match
 * ends in a thrown `Refusal`.
 */
import { openDay } from './business-days.ts';
import type { Business } from './business.ts';
import { cents, sum } from './checks.ts';
import type { Customer, Receipt } from './records.ts';
import { Refusal } from './refusal.ts';

/** What was written on a customer's account and not paid since. */
export function debtOf({ receipts }: Business, id: unknown): Receipt {
  const receipt = receipts.find(({ _id }) => _id === id);
  if (!receipt?.['is_cari_order']) throw new Refusal('gelir not found');
  if (receipt['is_paid']) throw new Refusal('gelir already paid');
  return receipt;
}

interface Collection {
  payments: unknown;
  closed_by: unknown;
  /** The terminal's own record, where one has taken the money. */
  device?: object;
}

/** Books the money for a debt. Gives the time at which that happened. */
export function collectDebt(
  business: Business,
  id: unknown,
  { payments, closed_by, device }: Collection,
): string {
  const debt = debtOf(business, id);
  const list = (payments ?? []) as { method_index: number; amount: number }[];
  // Tolerates less than 0.01, since sums of decimal fractions are seldom exact; 99.98 against a
  // debt of 100 is refused.
  if (Math.abs(sum(list.map(({ amount }) => Number(amount))) - debt.total_price) >= 0.01)
    throw new Refusal('payments do not match');
  const paid_at = new Date().toISOString();
  // The day that is open when the money comes, whichever day the receipt was written on.
  const collected_day_id = openDay(business)._id;
  Object.assign(debt, { is_paid: true, paid_at, payments: list, collected_by: closed_by, collected_day_id });
  if (device) debt['collected_on'] = device;
  const customer = customerOf(business, debt['customer_id']);
  // The debt stops at zero: 50 owed less a receipt of 80 gives 0, not -30, while the spending
  // still grows by the full 80.
  customer.total_debt = cents(Math.max(0, customer.total_debt - debt.total_price));
  customer.total_spend = cents(customer.total_spend + debt.total_price);
  return paid_at;
}

export function customerOf({ customers }: Business, id: unknown): Customer {
  const customer = customers.find(({ _id }) => _id === id);
  if (!customer) throw new Refusal('customer not found');
  return customer;
}
