import type { Browser, BrowserContext, Page, Request, WebSocket } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import type { PrintClaims } from './guests.ts';
import { Hands } from './hands.ts';
import { openSales, type OpenSale, type PaymentDevice } from './payment-device.ts';
import type { Printers } from './printers.ts';
import { Weather, randomFrom, type Random } from './weather.ts';

/** What a till shows, as a person reads it. */
export interface Sight {
  screen: string;
  /** The name of the table that is open, else ''. */
  open: string;
  tiles: { name: string; look: string; price: string }[];
  /** "Salon 3/12". */
  rooms: string[];
  /** What it still has to do, by its own notes. */
  duties: string;
  /** The lines for which it still wants tickets. */
  tickets: { desk: string; name: string }[];
  sales: OpenSale[];
  /** What a campus took, and this till still has to write down. */
  meals: string[];
}

/** Where the tills are at work. */
export interface Place {
  browser: Browser;
  pagesUrl: string;
  apiUrl: string;
  printers: Printers;
  device: PaymentDevice;
  claims: PrintClaims;
  expireTokens(): void;
}

interface Person {
  /** Who works at the till. */
  staff: string;
  pin: string;
  /** What is held in one hand has a small screen. */
  isPhone?: boolean;
}

/** Five tills that begin at once on a busy machine. */
const SLOW = { timeout: 120_000 };
const LEAST_TAPS = 30;
const PATIENT = { timeout: 10_000 };

/** A till in a browser, at which somebody taps without thinking. */
export class Till {
  readonly name: string;
  readonly person: Person;
  readonly weather: Weather;
  private readonly random: Random;
  /** The till whose second tab this is. */
  private readonly beside?: Till;
  private place!: Place;
  private context!: BrowserContext;
  private page!: Page;
  private hands!: Hands;
  /** Those that are up. */
  private readonly channels = new Set<WebSocket>();
  /** It would know of a payment that a card terminal takes by itself. */
  hearsTerminals = false;
  /** How many tables were opened. */
  visits = 0;
  /** The last that it asked, heard and said. */
  private readonly notes: string[] = [];
  /** Every message that it has shown. */
  readonly told: string[] = [];
  /** Somebody else has the table that is open here, and the person knows. */
  isToldBusy = false;

  constructor(name: string, person: Person, seed: number, beside?: Till) {
    this.name = name;
    this.person = person;
    this.beside = beside;
    this.random = randomFrom(seed);
    this.weather = beside?.weather ?? new Weather(randomFrom(seed + 1));
  }

  async start(place: Place): Promise<void> {
    this.place = place;
    this.context = this.beside?.context ?? (await this.newComputer(place));
    await this.openWindow();
    if (this.beside) return;
    await this.page.waitForURL(/login/, SLOW);
    await this.unlock(SLOW);
  }

  /** Ends when the weather is fair, the last delayed request has come through, and the channel is up again. */
  async recover(): Promise<void> {
    await this.weather.turnWell();
    const end = Date.now() + SLOW.timeout;
    while (!this.channels.size && Date.now() < end) {
      // Nobody hears anything who is not signed in.
      await this.unlock().catch(() => undefined);
      await wait(50);
    }
    if (!this.channels.size) this.note('The channel stays down');
  }

  private async newComputer({ browser, pagesUrl, apiUrl, printers }: Place): Promise<BrowserContext> {
    const viewport = this.person.isPhone ? { width: 360, height: 740 } : { width: 1366, height: 768 };
    const context = await browser.newContext({
      locale: 'en-GB',
      baseURL: pagesUrl,
      viewport,
      // Five tills draw on one processor.
      reducedMotion: 'reduce',
    });
    await this.weather.reign(context, apiUrl);
    await printers.connect(context, () => this.weather.isBad);
    await context.addInitScript(letClockMove);
    await context.addInitScript(readOutMessages);
    return context;
  }

  private async openWindow(): Promise<void> {
    this.channels.clear();
    this.hearsTerminals = false;
    this.page = await this.context.newPage();
    this.hands = new Hands(this.page, this.place.device, this.random);
    this.takeNotes();
    this.place.claims.watch(this.page);
    await this.page.goto('/', SLOW);
  }

  /** The window goes without a farewell, and comes again. */
  private async crash(): Promise<void> {
    this.note('The window crashes');
    await this.page.close();
    await this.openWindow();
  }

  /** On a slow machine it takes longer until enough has happened. */
  async tapUntil(end: number): Promise<void> {
    for (let taps = 0; taps < LEAST_TAPS || Date.now() < end; taps++) {
      // A button that has just gone, or is covered: people tap there too.
      await this.act().catch(() => undefined);
      await wait(100 + this.random() * 900);
    }
  }

  private async act(): Promise<void> {
    // Of two tabs a browser draws the one that somebody looks at.
    await this.page.bringToFront();
    const luck = this.random();
    if (luck < 0.01) return void (await this.page.reload());
    if (luck < 0.015) return this.crash();
    if (luck < 0.02) return this.moveClock();
    if (this.page.url().includes('/login')) return this.unlock();
    await this.hands.tap();
    // Of all moments the worst one.
    if (this.hands.isPaying && this.random() < 0.08) await this.crash();
  }

  /** As a computer does that has slept, or finds out that it was wrong: it learns the right time with its next token. */
  private async moveClock(): Promise<void> {
    const ms = Math.round((this.random() - 0.5) * 2 * 60 * 60_000);
    this.note(`The clock is ${ms} ms ahead`);
    await this.page.evaluate((ms) => localStorage.setItem('storm_clock', String(ms)), ms);
    this.place.expireTokens();
  }

  /** Leaves whatever is open, and goes back to the tables. */
  async goHome(): Promise<void> {
    const end = Date.now() + SLOW.timeout;
    while (this.page.url().includes('/orders/create2') && Date.now() < end) {
      await this.hands.leave().catch(() => undefined);
      await wait(200);
    }
  }

  /** Signs in before, where nobody is. */
  async unlock(patience = PATIENT): Promise<void> {
    if (!this.page.url().includes('/login')) return;
    if (!this.page.url().includes('/login/personel')) {
      await this.page.getByLabel('Email', { exact: true }).fill('owner@demo.test', patience);
      await this.page.getByLabel('Password', { exact: true }).fill('demo1234', patience);
      await this.page.getByRole('button', { name: 'Sign in', exact: true }).click(patience);
      await this.page.waitForURL(/personel/, patience);
    }
    await this.page.getByRole('button', { name: 'Unlock', exact: true }).waitFor(patience);
    await this.page.keyboard.type(this.person.pin);
    await this.page.waitForURL(/orders\/table/, patience);
  }

  /** Somebody who waits for nothing but messages. */
  async standBy(): Promise<void> {
    await this.unlock();
    await this.hands.dealsWithMessages();
  }

  recentNotes(): readonly string[] {
    return this.notes.slice(-300);
  }

  async look(): Promise<Sight> {
    const sales = await openSales(this.page);
    const sight = await this.page.evaluate(() => {
      const textOf = (element: Element | null | undefined) => element?.textContent?.trim() ?? '';
      const notes = (start: string) =>
        Object.keys(localStorage)
          .filter((key) => key.startsWith(start))
          .map((key) => localStorage.getItem(key) ?? '');
      return {
        screen: location.pathname,
        open: textOf(document.querySelector('app-orders-create-v2 h1')),
        tiles: [...document.querySelectorAll('app-table-button .tile')].map((tile) => ({
          name: textOf(tile.querySelector('.name')),
          look: [...tile.classList].find((name) => /^desk-(empty|locked|open|bill)$/.test(name)) ?? '',
          price: textOf(tile.querySelector('.price')),
        })),
        rooms: [...document.querySelectorAll('app-saloon-summary')].map(
          (room) => `${textOf(room.querySelector('.name'))} ${textOf(room.querySelector('.taken'))}`,
        ),
        duties: notes('kavro_desks_').join(' '),
        meals: notes('kampo_indirim_bekleyen').flatMap((note) =>
          Object.values(JSON.parse(note) as Record<string, { request_id: string }>).map(
            (one) => one.request_id,
          ),
        ),
        tickets: notes('kavro_unheard_order_').flatMap((note) => {
          const { desk_name: desk, items } = JSON.parse(note) as {
            desk_name: string;
            items: { name: string }[];
          };
          return items.map(({ name }) => ({ desk, name }));
        }),
      };
    });
    return { ...sight, sales };
  }

  private note(text: string): void {
    this.notes.push(`${new Date().toISOString().slice(11, 23)} ${text.slice(0, 300)}`);
    if (this.notes.length > 1000) this.notes.splice(0, 500);
  }

  private takeNotes(): void {
    const note = (text: string) => this.note(text);
    const addressOf = (request: Request) => request.url().replace(/^\w+:\/\/[^/]+/, '');
    const isAsked = (request: Request) => /^\/(table|saloon|order)\/[^?]*(\?|$)/.test(addressOf(request));
    this.page.on('framenavigated', (frame) => {
      if (!frame.url().includes('/orders/create2')) return;
      this.visits++;
      this.isToldBusy = false;
    });
    this.page.on('console', (message) => {
      note(message.text());
      if (!message.text().startsWith(TOLD)) return;
      this.told.push(message.text());
      this.isToldBusy ||= message.text().includes('Someone else is working on this table');
    });
    this.page.on('request', (request) => {
      if (isAsked(request)) note(`→ ${addressOf(request)} ${request.postData() ?? ''}`);
    });
    this.page.on('requestfailed', (request) => isAsked(request) && note(`✗ ${addressOf(request)}`));
    this.page.on('response', (response) => {
      const say = (text: string) => note(`← ${addressOf(response.request())} ${text}`);
      if (isAsked(response.request())) void response.text().then(say, () => say(String(response.status())));
    });
    this.page.on('websocket', (channel) => {
      // The secondary one speaks an older revision.
      if (!channel.url().includes('EIO=4')) {
        channel.on(
          'framesent',
          ({ payload }) => (this.hearsTerminals ||= String(payload).includes('join_room')),
        );
        channel.on('close', () => (this.hearsTerminals = false));
        return;
      }
      note('The channel opens');
      this.channels.add(channel);
      channel.on('close', () => {
        note('The channel closes');
        this.channels.delete(channel);
      });
      channel.on('framereceived', ({ payload }) => String(payload).includes('"desk') && note(`⇐ ${payload}`));
      channel.on('framesent', ({ payload }) => String(payload).includes('"desk') && note(`⇒ ${payload}`));
    });
  }
}

const TOLD = 'It says: ';

/** The computer's clock may be wrong, for all of its windows. */
function letClockMove(): void {
  const Right = Date;
  const now = () => Right.now() + Number(localStorage.getItem('storm_clock'));
  class Clock extends Right {
    constructor(...args: ConstructorParameters<typeof Date> | []) {
      if (args.length) super(...args);
      else super(now());
    }

    static override now(): number {
      return now();
    }
  }
  Object.assign(window, { Date: Clock });
}

/** Writes each message of the pages into their console, which they mute once they have begun. */
function readOutMessages(): void {
  const say = console.info.bind(console);
  const textOf = (node: Node | null) =>
    (node instanceof Element ? node : node?.parentElement)
      ?.closest('[data-sonner-toast]')
      ?.textContent?.trim();
  new MutationObserver((changes) => {
    const nodes = changes.flatMap(({ addedNodes, target }) => [...addedNodes, target]);
    for (const text of new Set(nodes.map(textOf))) if (text) say(`It says: ${text}`);
  }).observe(document, { childList: true, subtree: true, characterData: true });
}
