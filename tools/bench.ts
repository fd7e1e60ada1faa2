import { chromium, type Browser, type Page } from '@playwright/test';
import { tmpdir } from 'node:os';
import { runProgram } from '../app/main/computer.ts';
import { printReceipt } from '../app/main/printing/print-request.ts';
import { idOf } from '../local-server/ids.ts';
import { startPrinters } from '../local-server/printers/printers.ts';
import { startLocalServer } from '../local-server/start.ts';
import { ensureChromium, findChromium } from './chromium.ts';
import { runCommand } from './run-command.ts';
import { servePages } from './serve-pages.ts';

/** Builds the pages, measures them and prints one `name: value` a line. It judges nothing. */
if (!(await ensureChromium())) process.exit(1);
const build = await runCommand('node', ['node_modules/@angular/cli/bin/ng.js', 'build']);
if (!build.ok) {
  console.error(build.output);
  process.exit(1);
}

const port = Number(process.env['KAVRO_TEST_PORTS'] ?? 4050);
const server = await startLocalServer({ port: port + 1, quiet: true });
const pages = await servePages({ port, apiUrl: server.url });
const browser = await chromium.launch({ executablePath: findChromium() });

await signInScreen(browser);
await serverEvents(browser);
await drawerKick(browser);
await control('reset', { size: 'large' });
await unlocking(browser);
await tableChanges(browser);
await slowestFrames(browser);
await floorPlan(browser);
await orderScreen(browser);
await closedChecks(browser);
await customerBook(browser);
await orderBoard(browser);

await browser.close();
await pages.close();
await server.close();
await tickets();

function report(name: string, value: number, unit: string): void {
  console.log(`${name}: ${Math.round(value)} ${unit}`);
}

async function signInScreen(browser: Browser): Promise<void> {
  const page = await browser.newPage();
  const session = await page.context().newCDPSession(page);
  let bytes = 0;
  await session.send('Network.enable');
  session.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength));
  await openSignIn(page);
  report('sign-in screen, transferred', bytes / 1024, 'kB');
  await page.close();

  const slow = await browser.newPage();
  const slowSession = await slow.context().newCDPSession(slow);
  await slowSession.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const from = performance.now();
  await openSignIn(slow);
  report('sign-in screen, on a processor slowed down four times', performance.now() - from, 'ms');
  await slow.close();
}

async function openSignIn(page: Page): Promise<void> {
  await page.goto(`${pages.url}/login`);
  await page.locator('input[type=password]').waitFor();
}

async function serverEvents(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const session = await page.context().newCDPSession(page);
  const before = await heap(session);
  for (let sent = 0; sent < 10_000; sent += 500) {
    await Promise.all(
      Array.from({ length: 500 }, (_, i) =>
        emit('desk_status_changed', { desk_id: `none-${i}`, status: i % 4 }),
      ),
    );
  }
  await page.waitForTimeout(500);
  report('memory after 10,000 server events, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

async function openTill(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ locale: 'en-GB' });
  await openSignIn(page);
  await page.getByLabel('Email', { exact: true }).fill('owner@demo.test');
  await page.locator('input[type=password]').fill('demo1234');
  await page.keyboard.press('Enter');
  await unlock(page);
  return page;
}

async function unlock(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Unlock', exact: true }).waitFor();
  await page.keyboard.type('1234');
  await page.waitForURL(/orders\/table/);
}

/** From the tap on "Cash" until the kick leaves the pages, less the time in which the server was asked. */
async function drawerKick(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.evaluate(() =>
    localStorage.setItem('kavro.cash_drawer', JSON.stringify({ enabled: true, printer: 'Bar' })),
  );
  const times: number[] = [];
  for (let i = 0; i < 11; i++) {
    await control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
    await page.getByRole('button', { name: /^Masa 2 .*590/ }).click();
    const cash = page.locator('app-payment-buttons button:enabled').first();
    await cash.waitFor();
    times.push(await cash.evaluate(payInCash));
    await page.getByRole('button', { name: /^Masa 2 .*Empty/ }).waitFor();
  }
  report(
    'from "Cash" to the drawer’s kick, beyond the server’s answers',
    times.sort((a, b) => a - b)[5],
    'ms',
  );
  await page.close();
}

/** Runs in the page. */
function payInCash(button: HTMLElement | SVGElement): Promise<number> {
  return new Promise((done) => {
    const print = async () => {
      const kicked = performance.now();
      setTimeout(() => {
        const asked = performance
          .getEntriesByType('resource')
          .filter(({ name, startTime }) => startTime >= tapped && /table\/(get|pay_all)/.test(name))
          .map((request) => Math.min(kicked, request.startTime + request.duration) - request.startTime);
        done(kicked - tapped - asked.reduce((sum, time) => sum + Math.max(0, time), 0));
      });
      return { ok: true };
    };
    Object.assign(window, { desktopApi: { printer: { print } } });
    performance.clearResourceTimings();
    const tapped = performance.now();
    (button as HTMLElement).click();
  });
}

/** From the moment that the staff member counts as signed in until a table can be tapped, after a locked till. */
async function unlocking(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const times: number[] = [];
  for (let i = 0; i < 5; i++) {
    await page.locator('app-table-button').first().waitFor();
    await page.getByRole('button', { name: 'Lock', exact: true }).click();
    const time = page.evaluate(
      () =>
        new Promise<number>((done) => {
          performance.clearResourceTimings();
          const look = () => {
            // Whoever has unlocked the till asks for its rooms first.
            const requests = performance.getEntriesByType('resource');
            const first = requests.find(({ name }) => name.includes('/saloon/get_saloons'));
            if (!first || !document.querySelector('app-table-button'))
              return void requestAnimationFrame(look);
            done(performance.now() - first.startTime);
          };
          look();
        }),
    );
    await unlock(page);
    times.push(await time);
  }
  report('from the end of the lock screen’s pause to the tables', times.sort((a, b) => a - b)[2], 'ms');
  await page.close();
}

/** A quarter of the tables on the screen keep changing; none of the others may be drawn anew. */
async function tableChanges(browser: Browser): Promise<void> {
  const changing = Array.from({ length: 10 }, (_, i) => idOf('large desk', 1, 4 * i + 2));
  const page = await openTill(browser);
  await page.locator('app-table-button').first().waitFor();
  const change = async (times: number) => {
    for (let sent = 0; sent < times; sent++) {
      const event = Math.floor(sent / 10) % 2 ? 'desk_update' : 'desk_status_changed';
      void emit(event, { desk_id: changing[sent % 10], status: 1 + (sent % 3) });
      await page.waitForTimeout(9);
    }
    await page.waitForTimeout(1000);
  };
  await change(200); // What is needed once is in memory now.
  const session = await page.context().newCDPSession(page);
  const before = await heap(session);
  await page.evaluate(watchFrames);
  await page.evaluate(watchTables);
  await change(1000);
  report(
    'slowest frame while 1,000 table changes arrive',
    await page.evaluate<number>('slowestFrame()'),
    'ms',
  );
  report('tables drawn anew while ten change', await page.evaluate<number>('tablesDrawn()'), 'tables');
  report('memory after 1,000 table changes, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

/** Runs in the page. */
function watchTables(): void {
  const drawn = new Set<Element | null | undefined>();
  const watched = { subtree: true, childList: true, attributes: true, characterData: true };
  new MutationObserver((changes) => {
    for (const { target } of changes)
      drawn.add((target instanceof Element ? target : target.parentElement)?.closest('app-table-button'));
  }).observe(document.querySelector('app-table-grid-list')!, watched);
  Object.assign(globalThis, { tablesDrawn: () => drawn.size });
}

/** Where a page has most to do at once, on a processor slowed down four times. */
async function slowestFrames(browser: Browser): Promise<void> {
  const signIn = await browser.newPage({ locale: 'en-GB' });
  await openSignIn(signIn);
  await signIn.getByRole('button', { name: 'Sign up' }).click();
  const country = signIn.locator('app-phone-input button');
  await country.waitFor();
  await slowestFrame(signIn, 'while the list of countries opens', () => country.click());
  await signIn.close();

  const till = await openTill(browser);
  await till.locator('app-table-button').first().waitFor();
  await slowestFrame(till, 'while 20,000 products arrive', async () => {
    const menus = till.waitForResponse(/\/menu\/get/);
    await emit('menu_updated', { version: 'bench' });
    await menus;
  });
  const rooms = till.locator('app-saloon-slider button.saloon');
  await slowestFrame(till, 'on the way to another room of 40 tables', () => rooms.nth(1).click());
  await slowestFrame(till, 'on the way back', () => rooms.first().click());
  await till.locator('app-table-button .desk-open').first().click();
  const back = till.getByRole('button', { name: 'Go back' });
  await back.waitFor();
  await till.waitForTimeout(1000);
  await slowestFrame(till, 'on the way from a table to the others', () => back.click());
  await till.close();
}

/** A plan of 40 tables under the hands of somebody who looks for one. */
async function floorPlan(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.getByRole('button', { name: 'Floor plan', exact: true }).click();
  const plan = page.locator('app-floor-canvas');
  await plan.getByRole('button', { name: /^Masa 40 / }).waitFor();
  await page.waitForTimeout(1000);
  const { x, y, width, height } = (await plan.boundingBox())!;
  const [across, down] = [x + width / 2, y + height / 2];
  const steps = async (step: (i: number) => Promise<unknown>) => {
    for (let i = 0; i < 60; i++) {
      await step(i);
      await page.waitForTimeout(8);
    }
  };
  await slowestFrame(page, 'while a plan of 40 tables is zoomed with the wheel', async () => {
    await page.mouse.move(across, down);
    await steps(() => page.mouse.wheel(0, -12));
  });
  await slowestFrame(page, 'while it is dragged', async () => {
    await page.mouse.down();
    await steps((i) => page.mouse.move(across - 5 * i, down - 2 * i));
    await page.mouse.up();
  });
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart = 0) => {
    const fingers = [-apart, apart].map((aside, id) => ({ x: across + aside, y: down, id }));
    return session.send('Input.dispatchTouchEvent', { type, touchPoints: apart ? fingers : [] });
  };
  await slowestFrame(page, 'while it is pinched', async () => {
    await touch('touchStart', 300);
    await steps((i) => touch('touchMove', 300 - 4 * i));
    await touch('touchEnd');
  });

  await page.getByRole('link', { name: 'Edit floor plan' }).click();
  const table = page.locator('[data-key^="t:"]').nth(20);
  await table.click();
  await page.keyboard.press('Control+a');
  await page.waitForTimeout(1000);
  await slowestFrame(page, 'while all 40 tables are moved in the editor', async () => {
    await table.hover();
    await page.mouse.down();
    await steps((i) => page.mouse.move(across + i, down + i));
    await page.mouse.up();
  });
  await page.close();
}

async function slowestFrame(page: Page, when: string, action: () => Promise<unknown>): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.evaluate(watchFrames);
  await action();
  await page.waitForTimeout(2000);
  report(`slowest frame ${when}`, await page.evaluate<number>('slowestFrame()'), 'ms');
  await session.detach();
}

/** Runs in the page. */
function watchFrames(): void {
  let slowest = 0;
  let last = performance.now();
  const frame = (now: number) => {
    slowest = Math.max(slowest, now - last);
    last = now;
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  Object.assign(globalThis, { slowestFrame: () => slowest });
}

/** What a waiter feels, on a processor slowed down four times; then many orders at the same tables. */
async function orderScreen(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.evaluate(prepareForOrders);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const rooms = page.locator('app-saloon-slider button.saloon');
  const open = (i: number) =>
    page
      .locator('app-table-button .desk-open')
      .nth(i % 8)
      .evaluate(tapUntil, 'app-menu-product-card');
  const product = page.locator('app-menu-product-card button');

  const opened: number[] = [];
  for (let i = 0; i < 11; i++) {
    opened.push(await open(i));
    await page.waitForTimeout(500);
    if (i < 10) await page.getByRole('button', { name: 'Go back' }).click();
  }
  report('from the tap on a table to its order screen', middle(opened), 'ms');
  await product.first().hover();
  await slowestFrame(page, 'while 200 products scroll by', async () => {
    for (let i = 0; i < 60; i++) {
      await page.mouse.wheel(0, 120);
      await page.waitForTimeout(16);
    }
  });
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const added: number[] = [];
  for (let i = 0; i < 60; i++)
    added.push(await product.nth(i % 12).evaluate(tapUntil, 'app-basket-item-row'));
  report('from the tap on a product to its line, with up to 60 of them', middle(added), 'ms');
  report('slowest letter of a search in 20,000 products', await slowestLetter(page, 'zeytin 101'), 'ms');
  await page.getByRole('button', { name: 'Go back' }).click();

  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const order = async (times: number) => {
    await rooms.last().click();
    await page.waitForTimeout(500);
    for (let i = 0; i < times; i++) {
      await open(i);
      await product.first().evaluate(tapUntil, 'app-send-order-button button:enabled');
      await page.locator('app-send-order-button button').evaluate(tapUntil, 'app-table-button');
    }
    await rooms.first().click();
    await page.waitForTimeout(5000);
  };
  await order(50);
  const before = await heap(session);
  await order(300);
  report('memory after 300 orders, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

/** A month of 10,000 checks, on a processor slowed down four times. */
async function closedChecks(browser: Browser): Promise<void> {
  await control('past-month', { count: 10_000 });
  const page = await openTill(browser);
  await page.getByRole('link', { name: 'Reports' }).first().click();
  await page.getByRole('button', { name: 'Closed Receipts' }).click();
  const row = page.locator('app-receipt-row').first();
  await row.waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const tapped = performance.now();
  await page.getByRole('button', { name: 'This Month' }).click();
  await page.getByText('10,000', { exact: true }).waitFor();
  await row.waitFor();
  report('from the tap on a month of 10,000 checks to their list', performance.now() - tapped, 'ms');
  await row.hover();
  await slowestFrame(page, 'while its checks scroll by', async () => {
    for (let i = 0; i < 120; i++) {
      await page.mouse.wheel(0, 200);
      await page.waitForTimeout(16);
    }
  });
  await page.close();
}

/** 20,000 customers; their search on a processor slowed down four times. */
async function customerBook(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const tapped = performance.now();
  await page.getByRole('link', { name: 'Customers' }).first().click();
  await page.locator('app-customer-row').first().waitFor();
  report('from the tap on a book of 20,000 customers to its first page', performance.now() - tapped, 'ms');
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  report('slowest letter of a search there', await slowestLetter(page, 'ayşe yıl'), 'ms');
  await page.close();
}

/** 300 orders from outside that wait at once, on a processor slowed down four times. */
async function orderBoard(browser: Browser): Promise<void> {
  await control('platforms/deliveryhero', { on: true });
  for (let i = 0; i < 300; i++)
    await control('platforms/deliveryhero/order', { guest: `Guest ${i}`, expiresInSeconds: 3600 });
  const page = await openTill(browser);
  await page.getByRole('link', { name: 'Orders' }).first().click();
  const card = page.locator('app-order-card').first();
  await card.waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  report('slowest letter of a search on a board of 300 orders', await slowestLetter(page, 'guest 12'), 'ms');
  await page.getByRole('searchbox').fill('');
  await card.hover();
  await slowestFrame(page, 'while they scroll by', async () => {
    for (let i = 0; i < 60; i++) {
      await page.mouse.wheel(0, 200);
      await page.waitForTimeout(16);
    }
  });
  await page.close();
}

/** Runs in the page. Whatever is logged there stays in memory as long as somebody watches. */
function prepareForOrders(): void {
  Object.assign(window, { desktopApi: { printer: { print: async () => ({ ok: true }) } } });
  console.info = () => undefined;
}

/** Runs in the page: how long it takes until one more of what is wanted is on the screen. */
function tapUntil(button: HTMLElement | SVGElement, wanted: string): Promise<number> {
  return new Promise((done) => {
    const count = () => document.querySelectorAll(wanted).length;
    const before = count();
    const tapped = performance.now();
    (button as HTMLElement).click();
    const look = () =>
      count() > before ? setTimeout(() => done(performance.now() - tapped)) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  });
}

/** Runs in the page: how long it takes until the answer is on the screen. */
function typeIntoSearch(field: HTMLElement | SVGElement, text: string): Promise<number> {
  return new Promise((done) => {
    const typed = performance.now();
    (field as HTMLInputElement).value = text;
    field.dispatchEvent(new Event('input'));
    requestAnimationFrame(() => setTimeout(() => done(performance.now() - typed)));
  });
}

async function slowestLetter(page: Page, text: string): Promise<number> {
  const typed: number[] = [];
  for (let length = 1; length <= text.length; length++)
    typed.push(await page.getByRole('searchbox').evaluate(typeIntoSearch, text.slice(0, length)));
  return Math.max(...typed);
}

function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1];
}

function emit(event: string, payload: unknown): Promise<Response> {
  return control('emit', { event, payload });
}

function control(path: string, body: unknown): Promise<Response> {
  return fetch(`${server.url}/__local/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
}

async function heap(
  session: Awaited<ReturnType<ReturnType<Page['context']>['newCDPSession']>>,
): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize;
}

/** From the request to the desktop shell until the printer holds the whole ticket. */
async function tickets(): Promise<void> {
  let arrived = () => {};
  const { printers, close } = await startPrinters({ port: 0, onPaper: () => arrived() });
  const [{ address: ip, port }] = printers;
  const computer = { platform: process.platform, dataFolder: tmpdir(), run: runProgram };
  const dataBase64 = Buffer.alloc(4000, 'Adana Kebap\n').toString('base64');
  const times: number[] = [];
  for (let i = 0; i < 51; i++) {
    const from = performance.now();
    const printed = new Promise<void>((resolve) => (arrived = resolve));
    await printReceipt({ ip, port, dataBase64 }, computer);
    await printed;
    times.push(performance.now() - from);
  }
  report('a ticket on its way to the printer', times.sort((a, b) => a - b)[25], 'ms');
  await close();
}
