import { isOwed } from '../checks/payment-methods';
import { roundMoney } from '../core/formats/round-money';
import { PaymentTotal, ReportsSummary } from './report-records';

/** How the guests of these rooms have paid, the most first; without any room, how all have, as the server says it. */
export function paymentTotalsOf(
  { payment_totals, room_breakdown }: ReportsSummary,
  rooms: ReadonlySet<string>,
): readonly PaymentTotal[] {
  if (!rooms.size) return payment_totals;
  const totals = new Map<number, PaymentTotal>();
  for (const room of room_breakdown.filter(({ room_name }) => rooms.has(room_name)))
    for (const payment of room.payment_totals) {
      const known = totals.get(payment.index);
      const total = known ? roundMoney(known.total + payment.total) : payment.total;
      totals.set(payment.index, { ...(known ?? payment), total });
    }
  return [...totals.values()].sort((a, b) => b.total - a.total);
}

/** What is owed was not taken. */
export const takenIn = (totals: readonly PaymentTotal[]): number =>
  roundMoney(totals.reduce((sum, payment) => (isOwed(payment) ? sum : sum + payment.total), 0));
