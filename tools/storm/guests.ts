import type { Desk } from '../../local-server/records.ts';
import { oneOf, type Random } from './weather.ts';

/** Who orders by phone. */
export const GUEST = 'Misafir';

/** A guest at one of these tables orders, or pays something, by phone. */
export async function guestActs(serverUrl: string, desks: readonly Desk[], random: Random): Promise<void> {
  const { _id: desk, adisyon } = oneOf(desks, random);
  const owed = adisyon?.total_price ?? 0;
  const act = (how: string, body: object) =>
    fetch(`${serverUrl}/__local/guests/${how}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ desk, guest: GUEST, ...body }),
    });
  if (owed && random() < 0.5) await act('pay', { amount: random() < 0.5 ? owed : 10.05 });
  else await act('order', { order: [[1, 'Çay']] });
}
