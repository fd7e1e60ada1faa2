import type { Browser, Locator, Page, Request } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { Weather, oneOf, randomFrom, type Random } from './weather.ts';

const SOON = { timeout: 1000 };

/** What a till shows, as a person reads it. */
export interface Sight {
  screen: string;
  /** The name of the table that is open, else ''. */
  open: string;
  room: string;
  tiles: { name: string; look: string; price: string }[];
  /** "Salon 3/12". */
  rooms: string[];
  /** What it still has to do, by its own notes. */
  duties: string;
}

/** A till in a browser, at which somebody taps without thinking. */
export class Till {
  readonly name: string;
  /** Who works at it. */
  readonly staff: string;
  readonly weather: Weather;
  private readonly pin: string;
  private readonly random: Random;
  private page!: Page;
  /** How many tables were opened. */
  visits = 0;
  /** The last that it asked, heard and said. */
  private readonly notes: string[] = [];

  constructor(name: string, staff: string, pin: string, seed: number) {
    this.name = name;
    this.staff = staff;
    this.pin = pin;
    this.random = randomFrom(seed);
    this.weather = new Weather(randomFrom(seed + 1));
  }

  async start(browser: Browser, pagesUrl: string, apiUrl: string): Promise<void> {
    const context = await browser.newContext({ locale: 'en-GB', baseURL: pagesUrl });
    await this.weather.reign(context, apiUrl);
    this.page = await context.newPage();
    this.takeNotes();
    await this.page.goto('/login');
    await this.page.getByLabel('Email', { exact: true }).fill('owner@demo.test');
    await this.page.getByLabel('Password', { exact: true }).fill('demo1234');
    await this.page.getByRole('button', { name: 'Sign in', exact: true }).click();
    await this.page.waitForURL(/personel/);
    await this.unlock();
  }

  async tapUntil(end: number): Promise<void> {
    while (Date.now() < end) {
      // A button that has just gone, or is covered: people tap there too.
      await this.tap().catch(() => undefined);
      await wait(100 + this.random() * 900);
    }
  }

  /** Leaves whatever is open, and goes back to the tables. */
  async goHome(): Promise<void> {
    const end = Date.now() + 10_000;
    while (this.page.url().includes('/orders/create2') && Date.now() < end) {
      const isAsked = await this.window().isVisible();
      await (isAsked ? this.answer(0.5) : this.goBack()).catch(() => undefined);
      await wait(200);
    }
  }

  async unlock(): Promise<void> {
    if (!this.page.url().includes('/login/personel')) return;
    await this.page.getByRole('button', { name: 'Unlock', exact: true }).waitFor({ timeout: 10_000 });
    await this.page.keyboard.type(this.pin);
    await this.page.waitForURL(/orders\/table/, { timeout: 10_000 });
  }

  recentNotes(): readonly string[] {
    return this.notes.slice(-150);
  }

  look(): Promise<Sight> {
    return this.page.evaluate(() => {
      const textOf = (element: Element | null | undefined) => element?.textContent?.trim() ?? '';
      const notes = Object.keys(localStorage).filter((key) => key.startsWith('kavro_desks_'));
      return {
        screen: location.pathname,
        open: textOf(document.querySelector('app-orders-create-v2 h1')),
        room: textOf(document.querySelector('app-saloon-slider [aria-pressed="true"] .name')),
        tiles: [...document.querySelectorAll('app-table-button .tile')].map((tile) => ({
          name: textOf(tile.querySelector('.name')),
          look: [...tile.classList].find((name) => /^desk-(empty|locked|open|bill)$/.test(name)) ?? '',
          price: textOf(tile.querySelector('.price')),
        })),
        rooms: [...document.querySelectorAll('app-saloon-summary')].map(
          (room) => `${textOf(room.querySelector('.name'))} ${textOf(room.querySelector('.taken'))}`,
        ),
        duties: notes.map((key) => localStorage.getItem(key)).join(' '),
      };
    });
  }

  private takeNotes(): void {
    const note = (text: string) => {
      this.notes.push(`${new Date().toISOString().slice(11, 23)} ${text.slice(0, 300)}`);
      if (this.notes.length > 1000) this.notes.splice(0, 500);
    };
    const addressOf = (request: Request) => request.url().replace(/^\w+:\/\/[^/]+/, '');
    const isAsked = (request: Request) => /^\/(table|saloon|order)\/[^?]*(\?|$)/.test(addressOf(request));
    this.page.on('framenavigated', (frame) => {
      if (frame.url().includes('/orders/create2')) this.visits++;
    });
    this.page.on('console', (message) => note(message.text()));
    this.page.on('request', (request) => {
      if (isAsked(request)) note(`→ ${addressOf(request)} ${request.postData() ?? ''}`);
    });
    this.page.on('requestfailed', (request) => isAsked(request) && note(`✗ ${addressOf(request)}`));
    this.page.on('response', (response) => {
      const say = (text: string) => note(`← ${addressOf(response.request())} ${text}`);
      if (isAsked(response.request())) void response.text().then(say, () => say(String(response.status())));
    });
    this.page.on('websocket', (channel) => {
      note('The channel opens');
      channel.on('close', () => note('The channel closes'));
      channel.on('framereceived', ({ payload }) => String(payload).includes('"desk') && note(`⇐ ${payload}`));
      channel.on('framesent', ({ payload }) => String(payload).includes('"desk') && note(`⇒ ${payload}`));
    });
  }

  private async tap(): Promise<void> {
    const { page, random } = this;
    const luck = random();
    if (luck < 0.01) return void (await page.reload());
    if (page.url().includes('/login/personel')) return this.unlock();
    if (await this.window().isVisible()) return this.answer(luck);
    if (page.url().includes('/orders/create2')) return this.serve(luck);
    if (luck < 0.05) return page.getByRole('button', { name: 'Lock', exact: true }).click(SOON);
    if (luck < 0.12) return oneOf(await page.locator('button.saloon').all(), random).click(SOON);
    if (luck < 0.15) return page.getByRole('button', { name: 'Add Table' }).click(SOON);
    // Few tables, so that the tills meet.
    const tiles = (await page.locator('app-table-button .tile').all()).slice(0, 4);
    await oneOf(tiles, random).click({ ...SOON, button: luck < 0.22 ? 'right' : 'left' });
  }

  private async serve(luck: number): Promise<void> {
    const { page, random } = this;
    if (luck < 0.2) return; // Busy with the guests.
    if (luck < 0.4)
      return oneOf(await page.locator('app-menu-product-card button').all(), random).click(SOON);
    if (luck < 0.7) return page.getByRole('button', { name: 'Send Order' }).click(SOON);
    if (luck < 0.75) return void (await page.goBack(SOON));
    await this.goBack();
  }

  private goBack(): Promise<void> {
    return this.page.getByRole('button', { name: 'Go back' }).click(SOON);
  }

  private window(): Locator {
    return this.page.locator('.app-window, [role=dialog]').last();
  }

  /** Guests to be counted, a question or a menu: any button is an answer. */
  private async answer(luck: number): Promise<void> {
    const buttons = await this.window().locator('button:enabled').all();
    if (luck < 0.2 || !buttons.length) return this.page.keyboard.press('Escape');
    // The last one mostly agrees.
    await (luck < 0.8 ? buttons[buttons.length - 1] : oneOf(buttons, this.random)).click(SOON);
  }
}
