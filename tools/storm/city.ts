import { setTimeout as wait } from 'node:timers/promises';
import type { Fields } from '../../local-server/records.ts';
import type { PlatformOrder } from '../../local-server/platforms/platform-order.ts';
import { platformNames, platformSettings } from '../../local-server/platforms/platforms.ts';
import type { LocalServer } from '../../local-server/server.ts';
import type { PrintClaims } from './guests.ts';
import { oneOf, type Random } from './weather.ts';

/** With the calm between the storms that makes forty in ten minutes. */
const ORDERS_A_STORM = 3;

/** What kitchens read above the orders of a platform. */
export const isOfCity = (ticket: string): boolean =>
  /(YEMEKSEPETI|TRENDYOL GO|FUUDY|MIGROS YEMEK|REZTORAN) SIPARISI/.test(ticket);

/** Orders from delivery platforms, which the tills accept, print and close without anybody. */
export class City {
  private readonly server: LocalServer;
  private readonly random: Random;

  constructor(server: LocalServer, random: Random) {
    this.server = server;
    this.random = random;
  }

  /** Without a room of their own, so that their tables stand beside the others. */
  begin(): void {
    for (const platform of platformNames)
      this.server.changeSettings(() => ({
        ...platformSettings(platform, true),
        [`${platform}_otomatik_onay`]: true,
      }));
  }

  async isHungry(until: number): Promise<void> {
    for (const order of this.orders) await this.deliver(order);
    for (let i = 0; i < ORDERS_A_STORM; i++) {
      const left = Math.max(0, until - Date.now());
      await wait((this.random() * left) / (ORDERS_A_STORM - i));
      const wishes = { order: [[1, 'Ayran']], courier: 'platform', expiresInSeconds: 3600 };
      await this.ask(`platforms/${oneOf(platformNames, this.random)}/order`, wishes);
    }
  }

  /** Where an order has no table, or not the one ticket, in words. What may still come is no error before closing time. */
  errors(tickets: readonly string[], claims: PrintClaims, isClosing: boolean): string[] {
    const desks = this.business.saloons.flatMap((room) => room.desks);
    return this.orders.flatMap(({ id, number, status, deskId }) => {
      const printed = tickets.filter((ticket) => isOfCity(ticket) && ticket.includes(number)).length;
      const tables = desks.filter((desk) => desk['notification_id'] === id).length;
      const found: string[] = [];
      if (printed > Math.max(1, claims.timesOf(id))) found.push(`Order ${number} has ${printed} tickets`);
      if (tables > 1) found.push(`Order ${number} stands on ${tables} tables`);
      if (isClosing && status === 0) found.push(`Order ${number} was accepted by nobody`);
      if (isClosing && status > 0 && !printed) found.push(`Order ${number} has no ticket`);
      if (isClosing && status > 0 && !deskId) found.push(`Order ${number} has no table`);
      return found;
    });
  }

  /** The platform's courier has it: a till closes the table. */
  private async deliver({ id, status, deskId }: PlatformOrder): Promise<void> {
    if (status !== 1 || !deskId) return;
    for (const step of ['dispatch', 'complete']) await this.ask(`platform-orders/${id}`, { step });
  }

  private async ask(path: string, body: Fields): Promise<void> {
    await fetch(`${this.server.url}/__local/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
  }

  private get business() {
    return this.server.state.businesses[0]!;
  }

  private get orders(): readonly PlatformOrder[] {
    return this.business.platformOrders;
  }
}
