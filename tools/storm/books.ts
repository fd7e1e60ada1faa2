import type { Customer, Desk, Fields, Receipt } from '../../local-server/records.ts';
import { cents, sum } from '../../local-server/checks.ts';
import { takenOf, type Charge } from './payment-device.ts';

interface Books {
  receipts: readonly Receipt[];
  customers: readonly Customer[];
  /** By the payment devices. */
  charges: readonly Charge[];
}

interface AtTills {
  /** One may still find out about a payment, or tell people of it. */
  isSettling: boolean;
  /** People know that so much was charged, and is not in the books. */
  isToldOf(amount: number): boolean;
  /** The differences of payments of this table that people were told to settle. */
  toldDifferences(deskName: string): readonly number[];
  /** People know that there may be one. */
  isToldToCompare(deskName: string): boolean;
}

/** Where the books contradict themselves, the customers' accounts or the payment devices, in words. */
export function bookErrors(
  { receipts, customers, charges }: Books,
  debtBefore: number,
  { isSettling, isToldOf, toldDifferences, isToldToCompare }: AtTills,
): string[] {
  const found: string[] = [];
  for (const receipt of receipts) {
    const { number, due, total_price } = receipt;
    const desk = String(receipt['desk_name']);
    const difference = cents(total_price - due);
    const isTold =
      isToldOf(total_price) || isSumOf(toldDifferences(desk), difference) || isToldToCompare(desk);
    if (difference && !isSettling && !isTold)
      found.push(`Check ${number} of ${desk} was booked with ${total_price} instead of ${due}`);
  }

  const onAccount = receipts.filter((receipt) => receipt['is_cari_order']);
  const booked = cents(sum(onAccount.map(({ total_price }) => total_price)));
  const owed = cents(sum(customers.map(({ total_debt }) => total_debt)) - debtBefore);
  if (booked !== owed) found.push(`${booked} was booked on account, and customers owe ${owed}`);

  const ofDevice = isSettling ? [] : charges.filter(({ device }) => device && device !== 'campus');
  for (const [reference, some] of Map.groupBy(ofDevice, (charge) => charge.reference)) {
    const taken = takenOf(some);
    const inBooks = receipts.filter((one) => [one['reference'], one['order_no']].includes(reference));
    const booked = inBooks.map(({ total_price }) => total_price).join(' and ');
    if (booked !== (taken ? String(taken) : '') && !isToldOf(taken))
      found.push(
        `${some[0].device} has charged ${taken} (${reference}), and ${booked || 'nothing'} is booked`,
      );
  }
  return found;
}

/** Several things may have happened to one payment: some made it more, some less. */
function isSumOf([first, ...others]: readonly number[], total: number): boolean {
  if (!cents(total)) return true;
  if (first === undefined) return false;
  return [0, first, -first].some((part) => isSumOf(others, total - part));
}

/** Meals and balances that the campus took, and no check has, nor a till that could still write them there. */
export function campusErrors(
  { receipts, charges }: Books,
  desks: readonly Desk[],
  notedOnTills: readonly string[],
): string[] {
  const rights = [...receipts, ...desks, ...desks.map(({ adisyon }) => adisyon)].flatMap(
    (one) => ((one?.['discount'] as Fields | null)?.['kampo'] ?? []) as Fields[],
  );
  const balances = receipts.map((receipt) => (receipt['kampo'] ?? {}) as Fields);
  const inBooks = [...rights, ...balances].map((one) => one['request_id']);
  const ofCampus = charges.filter(({ device }) => device === 'campus');
  return [...Map.groupBy(ofCampus, ({ reference = '' }) => reference)]
    .filter(([reference]) => !notedOnTills.includes(reference))
    .map(([reference, some]) => ({ reference, taken: cents(sum(some.map(({ amount = 0 }) => amount))) }))
    .filter(({ reference, taken }) => taken > 0 !== inBooks.includes(reference))
    .map(({ reference, taken }) => `The campus has taken ${taken} (${reference}), which the books deny`);
}
