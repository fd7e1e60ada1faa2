import type { Customer, Receipt } from '../../local-server/records.ts';
import { cents, sum } from '../../local-server/checks.ts';

interface Books {
  receipts: readonly Receipt[];
  customers: readonly Customer[];
  /** By the payment devices. */
  charges: readonly { device?: string; amount?: number; reference?: string }[];
}

/**
 * Where the books contradict themselves, the customers' accounts or the payment devices, in words. A till may still be
 * settling a sale with its device.
 */
export function bookErrors(
  { receipts, customers, charges }: Books,
  debtBefore: number,
  isSettling: boolean,
): string[] {
  const found: string[] = [];
  for (const { desk_name, number, due, total_price } of receipts)
    if (cents(due) !== cents(total_price))
      found.push(`Check ${number} of ${String(desk_name)} was booked with ${total_price} instead of ${due}`);

  const onAccount = receipts.filter((receipt) => receipt['is_cari_order']);
  const booked = cents(sum(onAccount.map(({ total_price }) => total_price)));
  const owed = cents(sum(customers.map(({ total_debt }) => total_debt)) - debtBefore);
  if (booked !== owed) found.push(`${booked} was booked on account, and customers owe ${owed}`);

  for (const { device, reference, amount } of charges) {
    if (!device || isSettling) continue;
    const times = receipts.filter((one) => [one['reference'], one['order_no']].includes(reference)).length;
    if (times !== 1)
      found.push(`${device} has charged ${amount} (${reference}), which is booked ${times} times`);
  }
  return found;
}
