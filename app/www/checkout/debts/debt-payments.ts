import { GelirPay } from '../../customer-book/customer-gelir';
import { PaysList, PaysMap } from '../payment';

/** The same payments as the books of debts take them. */
export const paymentsOf = (pays: PaysMap | PaysList): GelirPay[] =>
  [...(Array.isArray(pays) ? (pays as PaysList) : Object.entries(pays as PaysMap))].map(
    ([index, amount]) => ({
      method_index: Number(index),
      amount,
    }),
  );
