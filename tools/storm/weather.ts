import type { BrowserContext, Request, Route, WebSocketRoute } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import type { Fields } from '../../local-server/records.ts';
import { FOR_ALL, inShort } from './diary.ts';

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

/** Paths of which no table depends. */
const UNTOLD =
  /^\/(menu|auth|reports|floor_plan|qr_menu|tablino|socket\.io|rest|events|mvoss|qapera|sync|online-orders\/notifications)\b/;

/** The network of one till. While it is bad, requests are delayed, lost and refused, and the channel is cut. */
export class Weather {
  isBad = false;
  private isCut = false;
  private isRestarting = false;
  private readonly channels = new Set<WebSocketRoute>();
  private underWay = 0;
  /** By what is asked: how often it was asked before. */
  private readonly asked = new Map<string, number>();

  private readonly seed: number;
  private readonly tell: (text: string, request?: Request) => void;

  constructor(seed: number, tell: (text: string, request?: Request) => void) {
    this.seed = seed;
    this.tell = tell;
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
    this.tell(`${FOR_ALL}The network is down for ${Math.round(ms)} ms`);
    for (const channel of this.channels) await channel.close().catch(() => undefined);
    this.channels.clear();
    await wait(ms);
    this.isCut = false;
  }

  /** For a while nothing can be read, though all that is written arrives. */
  async restart(ms: number): Promise<void> {
    if (!this.isBad || this.isRestarting) return;
    this.isRestarting = true;
    this.tell(`${FOR_ALL}The server can't be read for ${Math.round(ms)} ms`);
    await wait(ms);
    this.isRestarting = false;
  }

  private async carry(route: Route): Promise<void> {
    this.underWay++;
    const request = route.request();
    const { pathname, searchParams } = new URL(request.url());
    const content = (contentOf(request) ?? Object.fromEntries(searchParams)) as Fields;
    const desk = content['desk_id'] ?? (content['table'] as Fields | undefined)?.['_id'];
    const name = `${request.method()} ${pathname}`;
    const named = desk ? `${name} for ${desk}` : name;
    const say = (text: string) => UNTOLD.test(pathname) || this.tell(text, request);
    say(`→ ${named} ${inShort(content)}`);
    // The page may have hung up or gone meanwhile.
    await this.carryThrough(route, this.luckOf(name), (sign, what) => say(`${sign} ${named}${what}`)).catch(
      () => say(`✗ ${named}: the page has gone`),
    );
    this.underWay--;
  }

  private async carryThrough(
    route: Route,
    random: Random,
    say: (sign: string, what: string) => void,
  ): Promise<void> {
    const luck = this.isBad ? random() : 1;
    const isRefused = this.isBad && (this.isRestarting || random() < 0.04);
    const headers = { 'Access-Control-Allow-Origin': '*' };
    if (isRefused && isReading(route)) {
      say('✗', ': refused without words');
      return route.fulfill({ ...oneOf(NO_ANSWERS, random), headers });
    }
    if (this.isCut || luck < 0.06) {
      say('✗', ': never arrives');
      return route.abort();
    }
    if (luck < 0.09) {
      say('✗', ': 503, never arrives');
      return route.fulfill({ status: 503, headers });
    }
    const delay = luck < 0.11 ? TOO_LATE_MS + random() * 3000 : luck < 0.3 ? random() * 3000 : 0;
    if (delay) await wait(delay);
    const answer = await route.fetch();
    const isLost = luck < 0.11 || (luck > 0.3 && luck < 0.36);
    const text = inShort(await answer.json().catch(() => answer.status()));
    const late = delay ? ` after ${Math.round(delay)} ms` : '';
    say(isLost ? '✗' : '←', `${late}${isLost ? ', its answer gets lost' : ''}: ${text}`);
    return isLost ? route.abort() : route.fulfill({ response: answer });
  }

  /** The same request meets the same fate in every storm of a seed, whatever else is asked meanwhile. */
  private luckOf(name: string): Random {
    const times = (this.asked.get(name) ?? 0) + 1;
    this.asked.set(name, times);
    let mixed = this.seed;
    for (const letter of `${name} ${times}`) mixed = (Math.imul(mixed, 31) + letter.charCodeAt(0)) >>> 0;
    return randomFrom(mixed);
  }
}

function contentOf(request: Request): unknown {
  try {
    return request.postDataJSON();
  } catch {
    return request.postData();
  }
}

/** Payment devices on the shop's own network have no such server before them. */
function isReading(route: Route): boolean {
  const request = route.request();
  return request.method() === 'GET' && !request.url().includes('//127.0.2.');
}
