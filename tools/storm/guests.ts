import type { Page, Request } from '@playwright/test';
import type { Desk } from '../../local-server/records.ts';
import { oneOf, type Random } from './weather.ts';

const GUEST = 'Misafir';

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

/**
 * How often the tills may print what was ordered by phone or at a platform: whoever gets the claim does, and so does whoever hears nothing,
 * since a ticket too many is better than a guest without food.
 */
export class PrintClaims {
  private readonly times = new Map<string, number>();

  watch(page: Page): void {
    const isClaim = (request: Request) =>
      request.method() === 'POST' && /\/(mark_printed|print\/claim)$/.test(request.url());
    page.on('requestfailed', (request) => isClaim(request) && this.count(request));
    page.on('response', (response) => {
      const request = response.request();
      if (!isClaim(request)) return;
      const isNo = () => response.text().then((text) => text.includes('"claimed":false'));
      // A window that has gone meanwhile prints nothing.
      void isNo().then(
        (no) => no || this.count(request),
        () => undefined,
      );
    });
  }

  timesOf(orderId: string): number {
    return this.times.get(orderId) ?? 0;
  }

  private count(request: Request): void {
    const { notification_id: id } = request.postDataJSON() as { notification_id: string };
    this.times.set(id, this.timesOf(id) + 1);
  }
}
