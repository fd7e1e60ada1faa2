import type { BrowserContext, Route, WebSocketRoute } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';

export type Random = () => number;

/** The same row of numbers for the same seed. */
export function randomFrom(seed: number): Random {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

export function oneOf<T>(list: readonly T[], random: Random): T {
  return list[Math.floor(random() * list.length)];
}

/** The pages give up after ten seconds; what they sent may arrive all the same. */
const TOO_LATE_MS = 11_000;

/** What a restarting server, or the proxy before it, says to whoever wants to read something. */
const NO_ANSWERS = [
  { status: 200, contentType: 'application/json', body: '{"status":false}' },
  { status: 404, contentType: 'text/plain', body: '404 page not found' },
];

/** The network of one till. While it is bad, requests are delayed, lost and refused, and the channel is cut. */
export class Weather {
  isBad = false;
  private isCut = false;
  private isRestarting = false;
  private readonly channels = new Set<WebSocketRoute>();
  private underWay = 0;

  private readonly random: Random;

  constructor(random: Random) {
    this.random = random;
  }

  async reign(context: BrowserContext, apiUrl: string): Promise<void> {
    // The server, and the payment devices on the shop's own network.
    for (const url of [`${apiUrl}/**`, 'http://127.0.2.*:*/**'])
      await context.route(url, (route) => this.carry(route));
    await context.routeWebSocket(/socket\.io/, (channel) => {
      if (this.isCut) return void channel.close();
      channel.connectToServer();
      this.channels.add(channel);
    });
  }

  turnBad(): void {
    this.isBad = true;
  }

  /** Ends when the last delayed request has come through. */
  async turnWell(): Promise<void> {
    this.isBad = this.isCut = false;
    while (this.underWay) await wait(50);
  }

  /** For a while nobody is reached at all. */
  async cut(ms: number): Promise<void> {
    if (!this.isBad || this.isCut) return;
    this.isCut = true;
    for (const channel of this.channels) await channel.close().catch(() => undefined);
    this.channels.clear();
    await wait(ms);
    this.isCut = false;
  }

  /** For a while nothing can be read, though all that is written arrives. */
  async restart(ms: number): Promise<void> {
    if (!this.isBad || this.isRestarting) return;
    this.isRestarting = true;
    await wait(ms);
    this.isRestarting = false;
  }

  private async carry(route: Route): Promise<void> {
    this.underWay++;
    // The page may have hung up or gone meanwhile.
    await this.carryThrough(route).catch(() => undefined);
    this.underWay--;
  }

  private async carryThrough(route: Route): Promise<void> {
    const luck = this.isBad ? this.random() : 1;
    const isRefused = this.isBad && (this.isRestarting || this.random() < 0.04);
    if (isRefused && isReading(route))
      return route.fulfill({
        ...oneOf(NO_ANSWERS, this.random),
        headers: { 'Access-Control-Allow-Origin': '*' },
      });
    if (this.isCut || luck < 0.06) return route.abort();
    if (luck < 0.09) return route.fulfill({ status: 503, headers: { 'Access-Control-Allow-Origin': '*' } });
    if (luck < 0.11) await wait(TOO_LATE_MS + this.random() * 3000);
    else if (luck < 0.3) await wait(this.random() * 3000);
    const answer = await route.fetch();
    if (luck < 0.11 || (luck > 0.3 && luck < 0.36)) return route.abort();
    return route.fulfill({ response: answer });
  }
}

/** Payment devices on the shop's own network have no such server before them. */
function isReading(route: Route): boolean {
  const request = route.request();
  return request.method() === 'GET' && !request.url().includes('//127.0.2.');
}
