import type { Customer, Desk, Fields, Line, Receipt } from '../../local-server/records.ts';
import { cents, sum } from '../../local-server/checks.ts';
import { GUEST } from './guests.ts';
import { takenOf, type Charge } from './payment-device.ts';

/** As long as a till waits for an answer, and the network holds a request back. */
const UNDER_WAY_MS = 30_000;

interface Books {
  receipts: readonly Receipt[];
  customers: readonly Customer[];
  /** By the payment devices. */
  charges: readonly Charge[];
}

interface AtTills {
  /** One may still find out about a sale on the device. */
  isSettling: boolean;
  /** People know that so much was charged, and is not in the books. */
  isToldOf(amount: number): boolean;
  /** People know what the guests of this table have ordered or paid by phone while they paid at the till. */
  isToldOfGuests(deskName: string): boolean;
}

/** Where the books contradict themselves, the customers' accounts or the payment devices, in words. */
export function bookErrors(
  { receipts, customers, charges }: Books,
  debtBefore: number,
  { isSettling, isToldOf, isToldOfGuests }: AtTills,
): string[] {
  const found: string[] = [];
  for (const receipt of receipts) {
    const { number, due, total_price } = receipt;
    const desk = String(receipt['desk_name']);
    const isPaid = Math.abs(total_price - due) < 0.005;
    const isByGuests =
      total_price > due - orderedMeanwhile(receipt) - 0.005 &&
      total_price < due + paidMeanwhile(receipt, receipts) + 0.005;
    if (!isPaid && !(isByGuests && isToldOfGuests(desk)))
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

/**
 * What guests have ordered by phone while the payment was on its way. The server closes the check with it and says
 * nothing, so the till has to look.
 */
function orderedMeanwhile({ items, ...receipt }: Receipt): number {
  const isLate = (line: Line) =>
    (line['user'] as Fields | undefined)?.['name'] === GUEST &&
    isJustBefore(line['_created_at'], receipt['closed_at']);
  return sum(items.filter(isLate).map((line) => line.total_price ?? 0));
}

/** The same for what they have paid. */
function paidMeanwhile(receipt: Receipt, all: readonly Receipt[]): number {
  const isLate = ({ kind, number, ...other }: Receipt) =>
    kind === 'online' && number === receipt.number && isJustBefore(other['closed_at'], receipt['closed_at']);
  return sum(all.filter(isLate).map(({ total_price }) => total_price));
}

function isJustBefore(one: unknown, other: unknown): boolean {
  const ms = Date.parse(String(other)) - Date.parse(String(one));
  return ms >= 0 && ms < UNDER_WAY_MS;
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
