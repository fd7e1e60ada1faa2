import type { Browser, BrowserContext, Page, Request, WebSocket } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { FOR_ALL, inShort, type Diary } from './diary.ts';
import type { PrintClaims } from './guests.ts';
import { Hands, type Team } from './hands.ts';
import { owedBy, type Owed } from './owed.ts';
import type { PaymentDevice } from './payment-device.ts';
import type { Printers } from './printers.ts';
import { Weather, randomFrom, type Random } from './weather.ts';
import { button, says } from './words.ts';

/** What a till shows, as a person reads it. */
export interface Sight {
  screen: string;
  /** The name of the table that is open, else ''. */
  open: string;
  tiles: { name: string; look: string; price: string }[];
  /** "Salon 3/12". */
  rooms: string[];
  owed: Owed;
}

/** Where the tills are at work. */
export interface Place {
  browser: Browser;
  pagesUrl: string;
  apiUrl: string;
  printers: Printers;
  device: PaymentDevice;
  claims: PrintClaims;
  diary: Diary;
  team: Team;
  expireTokens(): void;
}

interface Person {
  /** Who works at the till. */
  staff: string;
  pin: string;
  /** What is held in one hand has a small screen. */
  isPhone?: boolean;
}

/** Something that a till has shown. */
export interface Told {
  at: number;
  text: string;
}

/** Five tills that begin at once on a busy machine. */
const SLOW = { timeout: 120_000 };
const LEAST_TAPS = 30;
const PATIENT = { timeout: 10_000 };
/** Whoever can't leave a table for longer is locked in. */
const LOCKED_IN_MS = 60_000;
/** Nobody opens a window again in the moment in which it closes. */
const LONGEST_ABSENCE_MS = 12_000;

/** A till in a browser, at which somebody taps without thinking. */
export class Till {
  readonly name: string;
  readonly person: Person;
  weather!: Weather;
  private readonly seed: number;
  /** The same for the same tap, however the ones before went. */
  private random: Random;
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
  /** Every message that it has shown. */
  readonly told: Told[] = [];
  /** Somebody else has the table that is open here, and the person knows. */
  isToldBusy = false;

  constructor(name: string, person: Person, seed: number, beside?: Till) {
    this.name = name;
    this.person = person;
    this.seed = seed;
    this.random = randomFrom(seed);
    this.beside = beside;
  }

  async start(place: Place): Promise<void> {
    this.place = place;
    this.context = this.beside?.context ?? (await this.newComputer(place));
    this.weather = this.beside?.weather ?? this.weather;
    await this.openWindow();
    if (this.beside) return;
    await this.page.waitForURL(/login/, SLOW);
    await this.unlock(SLOW);
  }

  /** Ends when the weather is fair, the last delayed request has come through, and the channel is up again. */
  async recover(): Promise<void> {
    await this.weather.turnWell();
    const end = Date.now() + LOCKED_IN_MS;
    while (!this.channels.size && Date.now() < end) {
      // Nobody hears anything who is not signed in.
      await this.unlock().catch(() => undefined);
      await wait(50);
    }
    if (!this.channels.size) this.note(`${FOR_ALL}The channel stays down`);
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
    this.weather = new Weather(this.seed + 1, (text, request) => {
      const name = (request && windows.get(request.frame().page())) ?? this.name;
      this.place.diary.note(name, text);
    });
    await this.weather.reign(context, apiUrl);
    await printers.connect(context, () => this.weather.isBad);
    await context.addInitScript(letClockMove);
    await context.addInitScript(readOutMessages);
    return context;
  }

  private async openWindow(): Promise<void> {
    this.page = await this.context.newPage();
    windows.set(this.page, this.name);
    const { device, team } = this.place;
    this.hands = new Hands(
      this.page,
      device,
      team,
      (text) => this.note(text),
      () => this.random(),
    );
    this.takeNotes();
    this.place.claims.watch(this.page);
    await this.page.goto('/', SLOW);
  }

  /** The window goes without a farewell. */
  private async crash(): Promise<void> {
    this.note(`${FOR_ALL}The window crashes`);
    const devTools = await this.context.newCDPSession(this.page);
    const end = this.page.waitForEvent('crash', PATIENT);
    // No answer comes. Closed as usual, the browser would send once more what the weather holds back.
    devTools.send('Page.crash').catch(() => undefined);
    await end;
  }

  private async closeTab(): Promise<void> {
    this.note(`${FOR_ALL}The window closes`);
    await this.page.goto('about:blank');
  }

  private async comeBack(): Promise<void> {
    await this.page.close();
    this.forgetChannels();
    await wait(this.random() * LONGEST_ABSENCE_MS);
    await this.openWindow();
    this.note(`${FOR_ALL}The window is there again`);
  }

  /** On a slow machine it takes longer until enough has happened, up to twice the time. */
  async tapUntil(end: number, round: number): Promise<void> {
    const last = end + (end - Date.now());
    for (let taps = 0; (taps < LEAST_TAPS && Date.now() < last) || Date.now() < end; taps++) {
      this.random = randomFrom(this.seed + round * 7919 + taps * 104_729);
      // A button that has just gone, or is covered: people tap there too.
      await this.act().catch(() => undefined);
      await wait(100 + this.random() * 900);
    }
  }

  private async act(): Promise<void> {
    // Of two tabs a browser draws the one that somebody looks at.
    await this.page.bringToFront();
    const luck = this.random();
    if (luck < 0.01) return this.reload();
    if (luck < 0.015) return this.crash().finally(() => this.comeBack());
    if (luck < 0.02) return this.moveClock();
    if (this.beside && luck < 0.035) return this.closeTab().finally(() => this.comeBack());
    if (this.page.url().includes('/login')) return this.unlock();
    await this.hands.tap();
    if (!this.hands.isPaying) return;
    // Of all moments the worst one.
    const worst = this.random();
    if (worst < 0.08) await this.crash().finally(() => this.comeBack());
    else if (worst < 0.12) await this.reload();
    else if (this.beside && worst < 0.2) await this.closeTab().finally(() => this.comeBack());
  }

  private async reload(): Promise<void> {
    this.note(`${FOR_ALL}The page is loaded anew`);
    await this.page.reload(SLOW);
  }

  /** As that of a computer does that finds out that it was wrong. The till has to notice, and to get a token that tells the time. */
  async moveClock(ms = Math.round((this.random() - 0.5) * 2 * 60 * 60_000)): Promise<void> {
    this.note(`${FOR_ALL}The clock is ${ms} ms ahead`);
    await this.page.evaluate((ms) => localStorage.setItem('storm_clock', String(ms)), ms);
    this.place.expireTokens();
  }

  /** Leaves whatever is open, and goes back to the tables. Says what keeps it there, else ''. */
  async goHome(): Promise<string> {
    const end = Date.now() + LOCKED_IN_MS;
    for (let tries = 0; this.page.url().includes('/orders/create2'); tries++) {
      if (Date.now() > end) {
        const { open } = await this.look();
        const question = await this.hands.question().catch(() => '');
        return `${this.name} can't leave ${open}${question && `, where a window says "${question.slice(0, 200)}"`}`;
      }
      await this.hands.leave(tries).catch(() => undefined);
      await wait(300);
    }
    return '';
  }

  /** Signs in before, where nobody is. */
  async unlock(patience = PATIENT): Promise<void> {
    if (!this.page.url().includes('/login')) return;
    if (!this.page.url().includes('/login/personel')) {
      const field = (key: string) => this.page.getByLabel(button(key));
      await field('AUTH.EMAIL_LABEL').fill('owner@demo.test', patience);
      await field('AUTH.PASSWORD_LABEL').first().fill('demo1234', patience);
      await this.page
        .getByRole('button', { name: button('AUTH.LOGIN_BUTTON') })
        .first()
        .click(patience);
      await this.page.waitForURL(/personel/, patience);
    }
    await this.page.getByRole('button', { name: button('AUTH.UNLOCK_BUTTON') }).waitFor(patience);
    await this.page.keyboard.type(this.person.pin);
    await this.page.waitForURL(/orders\/table/, patience);
  }

  /** Somebody who waits for nothing but messages. */
  async standBy(): Promise<void> {
    await this.unlock();
    await this.hands.dealsWithMessages();
  }

  async look(): Promise<Sight> {
    const owed = await owedBy(this.page);
    const sight = await this.page.evaluate(() => {
      const textOf = (element: Element | null | undefined) => element?.textContent?.trim() ?? '';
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
      };
    });
    return { ...sight, owed };
  }

  async photograph(file: string): Promise<void> {
    await this.page.screenshot({ path: `${file} ${this.name}.png` }).catch(() => undefined);
  }

  private note(text: string): void {
    this.place.diary.note(this.name, text);
  }

  private forgetChannels(): void {
    this.channels.clear();
    this.hearsTerminals = false;
  }

  private takeNotes(): void {
    const { page } = this;
    page.on('request', (request: Request) => {
      // Nobody says of the channels of the page before that they have ended.
      if (request.isNavigationRequest() && request.frame() === page.mainFrame()) this.forgetChannels();
    });
    page.on('framenavigated', (frame) => {
      if (!frame.url().includes('/orders/create2')) return;
      this.visits++;
      this.isToldBusy = false;
    });
    page.on('console', (message) => {
      const text = message.text();
      if (text.startsWith(TOLD)) this.hear(text.slice(TOLD.length));
    });
    page.on('websocket', (channel) => {
      // The secondary one speaks an older revision.
      if (!channel.url().includes('EIO=4')) return this.followTerminals(channel);
      this.note('The channel opens');
      this.channels.add(channel);
      channel.on('close', () => {
        this.note('The channel closes');
        this.channels.delete(channel);
      });
      const read = (sign: string) => (frame: { payload: string | Buffer }) => {
        const [, event] = /^42\d*(\[.*)$/s.exec(String(frame.payload)) ?? [];
        if (event?.includes('"desk') && !event.startsWith('["order_screen_update'))
          this.note(`${sign} ${inShort(JSON.parse(event))}`);
      };
      channel.on('framereceived', read('⇐'));
      channel.on('framesent', read('⇒'));
    });
  }

  private hear(text: string): void {
    if (this.told.at(-1)?.text === text) return;
    this.told.push({ at: Date.now(), text });
    this.note(`${FOR_ALL}SAYS: ${text}`);
    this.isToldBusy ||= isBusy.test(text);
  }

  private followTerminals(channel: WebSocket): void {
    let hasAsked = false;
    channel.on('framesent', ({ payload }) => (hasAsked ||= String(payload).includes('join_room')));
    channel.on('framereceived', ({ payload }) => {
      if (hasAsked && /^43\d*\[\{"ok":true/.test(String(payload))) this.hearsTerminals = true;
    });
    channel.on('close', () => (this.hearsTerminals = false));
  }
}

/** Two may share one computer. */
const windows = new WeakMap<Page, string>();

const isBusy = says('TABLE_SKETCH.TOAST_TABLE_BUSY');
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
