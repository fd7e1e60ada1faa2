import { expect, test as base, type Locator, type Page } from '@playwright/test';
import { startLocalServer } from '../local-server/start.ts';
import { servePages } from '../tools/serve-pages.ts';

export { expect };

export const owner = { email: 'owner@demo.test', password: 'demo1234' };
export const pins = { manager: '1234', cashier: '2345', waiter: '3456' };

/** The local server of this test, with its control for breaking things on purpose. */
export class Backend {
  readonly url: string;

  constructor(url: string) {
    this.url = url;
  }

  async control<T = unknown>(path: string, body?: unknown, method = body ? 'POST' : 'GET'): Promise<T> {
    const answer = await fetch(`${this.url}/__local/${path}`, {
      method,
      headers: { 'Content-Type': 'application/json' },
      body: body ? JSON.stringify(body) : undefined,
    });
    return (await answer.json()) as T;
  }

  requests(): Promise<{ method: string; path: string; status: number; body: unknown }[]> {
    return this.control('requests');
  }
}

interface Ports {
  pages: number;
  server: number;
}

/** Every worker has pages and a local server of its own; every test starts with fresh data. */
export const test = base.extend<
  { backend: Backend; other: Page },
  { ports: Ports; pagesUrl: string; serverUrl: string }
>({
  ports: [
    async ({}, use, worker) => {
      const first = Number(process.env['KAVRO_TEST_PORTS'] ?? 4300) + worker.parallelIndex * 2;
      await use({ pages: first, server: first + 1 });
    },
    { scope: 'worker' },
  ],
  serverUrl: [
    async ({ ports }, use) => {
      const server = await startLocalServer({ port: ports.server, quiet: true });
      await use(server.url);
      await server.close();
    },
    { scope: 'worker' },
  ],
  pagesUrl: [
    async ({ ports, serverUrl }, use) => {
      const pages = await servePages({ port: ports.pages, apiUrl: serverUrl });
      await use(pages.url);
      await pages.close();
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ pagesUrl }, use) => use(pagesUrl),
  backend: [
    async ({ serverUrl }, use) => {
      const backend = new Backend(serverUrl);
      await backend.control('reset', { size: 'demo' });
      await use(backend);
    },
    { auto: true },
  ],
  /** A colleague's till, for tests that ask for one. */
  other: async ({ browser, baseURL }, use) => {
    const context = await browser.newContext({ baseURL });
    await use(await context.newPage());
    await context.close();
  },
});

/** Several tills that start at once on a busy machine take their time. */
const starting = { timeout: 20_000 };

/** The owner signs in by hand; the lock screen opens. */
export async function signIn(page: Page): Promise<void> {
  await page.goto('/login');
  await page.getByLabel('Email', { exact: true }).fill(owner.email);
  await page.getByLabel('Password', { exact: true }).fill(owner.password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await expect(page).toHaveURL(/\/login\/personel/, starting);
}

/** A staff member unlocks the till; the tables open. */
export async function unlock(page: Page, pin = pins.manager): Promise<void> {
  await expect(page.getByRole('button', { name: 'Unlock', exact: true })).toBeVisible(starting);
  await page.keyboard.type(pin);
  await expect(page).toHaveURL(/\/orders\/table/, starting);
}

/** Gives the till the business's printers, as the desktop application does; before it signs in. */
export async function connectPrinters(till: Page, { url }: Backend): Promise<void> {
  await till.addInitScript((url) => {
    const headers = { 'Content-Type': 'application/json' };
    const print = async (job: object) =>
      (await fetch(url, { method: 'POST', headers, body: JSON.stringify(job) })).json();
    Object.assign(window, { desktopApi: { printer: { print } } });
  }, `${url}/__local/print`);
}

/** Follows a link within the pages: loading the address anew would lock the till. */
export async function follow(page: Page, address: string): Promise<void> {
  await page.evaluate((address) => {
    // The pages count their steps in the history; an uncounted one could not be taken back.
    const step = (history.state as { ɵrouterPageId?: number } | null)?.ɵrouterPageId ?? 0;
    history.pushState({ ɵrouterPageId: step + 1 }, '', address);
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
  }, address);
}

export const button = (till: Page, name: string | RegExp): Locator =>
  till.getByRole('button', { name, exact: true });

/** A table's tile, or its place on the plan; either says its state too. */
export const table = (till: Page, name: string): Locator =>
  till.getByRole('button', { name: new RegExp(`^${name}\\b`) });

/** Holds a table until its menu opens. */
export async function longPress(till: Page, target: Locator): Promise<void> {
  await target.hover();
  await till.mouse.down();
  await expect(till.getByRole('dialog')).toBeVisible();
  await till.mouse.up();
}

/** Taps one button after the other, each in the window that is in front by then. */
export async function tap(page: Page, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) await page.getByRole('dialog').last().getByRole('button', { name }).click();
}

/** A scanner at this till. Its keys come so many milliseconds apart, however busy this machine is. */
export async function scannerOf(page: Page): Promise<(code: string, gapMs: number) => Promise<void>> {
  const keyboard = await page.context().newCDPSession(page);
  return async (code, gapMs) => {
    const presses = [...code, 'Enter'];
    const start = Date.now() - presses.length * gapMs;
    for (const [i, key] of presses.entries()) {
      const text = key === 'Enter' ? '\r' : key;
      const timestamp = (start + i * gapMs) / 1000;
      await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp });
    }
  };
}

/** What `tap` needs to type on a window's keypad: on a busy machine real keys may come before it does. */
export const keys = (text: string): RegExp[] => [...text].map((key) => new RegExp(`^[${key}]$`));

/** Another till changes what the business has decided. */
export async function changeSettings(page: Page, backend: Backend, settings: object): Promise<void> {
  await page.evaluate(
    async ([url, settings]) => {
      const { rest_id } = JSON.parse(localStorage.getItem('user')!);
      const Authorization = `Bearer ${localStorage.getItem('access_token')}`;
      const headers = { 'Content-Type': 'application/json', Authorization };
      const body = JSON.stringify({ rest_id, settings });
      await fetch(`${url}/rest/update_settings`, { method: 'POST', headers, body });
    },
    [backend.url, settings] as const,
  );
  await backend.control('emit', { event: 'rest_settings_updated', payload: {} });
}
