import { methodOf } from '../../checks/payment-methods';

/**
 * What goes into the drawer of a payment. Callers hold payments as a map from method to amount, as pairs of the two, or as
 * records.
 */
export function sumCashAmount(payments: unknown): number {
  return methodsAndAmounts(payments)
    .filter(([method]) => method != null && method !== '' && methodOf(method)?.opensDrawer)
    .map(([, amount]) => Number(amount))
    .reduce((sum, amount) => (Number.isFinite(amount) && amount > 0 ? sum + amount : sum), 0);
}

function methodsAndAmounts(payments: unknown): [method: unknown, amount: unknown][] {
  if (!payments || typeof payments !== 'object') return [];
  if (!Array.isArray(payments)) return Object.entries(payments);
  return payments.map((each) =>
    Array.isArray(each) ? [each[0], each[1]] : [each?.method_index ?? each?.index ?? each?.idx, each?.amount],
  );
}
