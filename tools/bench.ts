/*
 * Drives the built pages in Chromium against a local server and prints how long screens, frames
 * and searches take, and how much memory stays in use. The top level chooses the parts, builds the
 * pages if need be, starts server, page host and browser, and runs the parts one after another,
 * each on data that was just reset. Most parts sign in through `openTill`, run functions of
 * `in-the-page.ts` inside the page and hand their numbers to `report`. They read `server` and
 * `pages` from the module, so none may run before both have started.
 */
import { chromium, type Browser, type Page } from '@playwright/test';
import { tmpdir } from 'node:os';
import { parseArgs } from 'node:util';
import { runProgram } from '../app/main/computer.ts';
import { printReceipt } from '../app/main/printing/print-request.ts';
import { idOf } from '../local-server/ids.ts';
import { startPrinters } from '../local-server/printers/printers.ts';
import { startLocalServer } from '../local-server/start.ts';
import {
  openTable,
  payInCash,
  prepareForOrders,
  tap,
  tapUntil,
  typeIntoSearch,
  watchFrames,
  watchTables,
} from './bench/in-the-page.ts';
import { ensureChromium, findChromium } from './browsers.ts';
import { runCommand } from './run-command.ts';
import { servePages } from './serve-pages.ts';

/** What is measured, each with the size of the business that it needs. */
const parts: Record<string, ['demo' | 'large', (browser: Browser) => Promise<void>]> = {
  'sign-in': ['demo', signInScreen],
  events: ['demo', serverEvents],
  drawer: ['demo', drawerKick],
  unlocking: ['large', unlocking],
  changes: ['large', tableChanges],
  tables: ['large', tables],
  products: ['large', products],
  plan: ['large', floorPlan],
  editor: ['large', floorEditor],
  orders: ['large', manyOrders],
  checks: ['large', closedChecks],
  customers: ['large', customerBook],
  board: ['large', orderBoard],
  tickets: ['demo', tickets],
};

/**
 * Builds the pages, measures them and prints one `name: value` a line. It judges nothing. Parts can be named, such as
 * `npm run bench -- tables products`; with `--built` the pages are taken as they are.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { built: { type: 'boolean' } },
});
/**
 * Names are checked before anything is built or started: `tables foo` prints only `foo` as
 * unknown, lists the parts there are and ends with code 1.
 */
const unknown = positionals.filter((name) => !(name in parts));
if (unknown.length) {
  console.error(`No such part: ${unknown.join(', ')}. There are ${Object.keys(parts).join(', ')}.`);
  process.exit(1);
}
if (!(await ensureChromium())) process.exit(1);
if (!values.built) {
  // The output of the build is shown only if it fails, so that a good run prints nothing but
  // measurements.
  const build = await runCommand('node', ['node_modules/@angular/cli/bin/ng.js', 'build']);
  if (!build.ok) {
    console.error(build.output);
    process.exit(1);
  }
}

/**
 * Two neighbouring ports are taken, by default 4050 for the pages and 4051 for the server. The
 * server starts first because the pages need its address.
 */
const port = Number(process.env['KAVRO_TEST_PORTS'] ?? 4050);
const server = await startLocalServer({ port: port + 1, quiet: true });
const pages = await servePages({ port, apiUrl: server.url });
const browser = await chromium.launch({ executablePath: findChromium() });

// Without names the parts run in the order of the record. They take turns, as two at once would
// compete for the processor, and the reset before each clears away what the last one left, such as
// a month of checks.
for (const name of positionals.length ? positionals : Object.keys(parts)) {
  const [size, measure] = parts[name]!;
  await control('reset', { size });
  await measure(browser);
}

await browser.close();
await pages.close();
await server.close();

function report(name: string, value: number, unit: string): void {
  console.log(`${name}: ${Math.round(value)} ${unit}`);
}

async function signInScreen(browser: Browser): Promise<void> {
  const page = await browser.newPage();
  const session = await page.context().newCDPSession(page);
  let bytes = 0;
  // Events only come once the domain is enabled, so this precedes the navigation. The lengths are
  // those on the wire, after compression, and the sum is read when the password field shows: what
  // loads later is not in it.
  await session.send('Network.enable');
  session.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength));
  await openSignIn(page);
  report('sign-in screen, transferred', bytes / 1024, 'kB');
  await page.close();

  // `browser.newPage` opens a context of its own, so this page finds nothing in its cache from the
  // one before and loads everything anew.
  const slow = await browser.newPage();
  const slowSession = await slow.context().newCDPSession(slow);
  await slowSession.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const from = performance.now();
  await openSignIn(slow);
  report('sign-in screen, on a processor slowed down four times', performance.now() - from, 'ms');
  await slow.getByRole('button', { name: 'Sign up' }).click();
  const country = slow.locator('app-phone-input button');
  await country.waitFor();
  await slowestFrame(slow, 'while the list of countries opens', () => country.evaluate(tap));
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
  // Twenty rounds of 500 make the 10,000. Waiting for each round bounds the number of open
  // requests. The tables `none-0` to `none-499` are made up, so the events name no table of the
  // demo.
  for (let sent = 0; sent < 10_000; sent += 500) {
    await Promise.all(
      Array.from({ length: 500 }, (_, i) =>
        emit('desk_status_changed', { desk_id: `none-${i}`, status: i % 4 }),
      ),
    );
  }
  // The requests are over when the server has answered, which says nothing about the page: it gets
  // half a second to deal with the last events.
  await page.waitForTimeout(500);
  report('memory after 10,000 server events, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

/**
 * Signs the demo's owner in and unlocks the till, so that a part begins at the tables. The locale
 * matters, since buttons and numbers are later looked up by their English text, such as "Unlock"
 * or "10,000".
 */
async function openTill(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ locale: 'en-GB' });
  await openSignIn(page);
  await page.getByLabel('Email', { exact: true }).fill('owner@demo.test');
  await page.locator('input[type=password]').fill('demo1234');
  await page.keyboard.press('Enter');
  await unlock(page);
  return page;
}

/**
 * Serves both the first sign-in and a till that was locked again. The code is typed on the
 * keyboard, so the lock screen has to be there first; the address of the tables tells that it is
 * gone.
 */
async function unlock(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Unlock', exact: true }).waitFor();
  await page.keyboard.type('1234');
  await page.waitForURL(/orders\/table/);
}

/** From the tap on "Cash" until the kick leaves the pages, less the time in which the server was asked. */
async function drawerKick(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  // `payInCash` finishes only when the page calls `print`, so a drawer has to be switched on for
  // this till.
  await page.evaluate(() =>
    localStorage.setItem('kavro.cash_drawer', JSON.stringify({ enabled: true, printer: 'Bar' })),
  );
  const times: number[] = [];
  // Each round puts one order on the same table, waits for its 590 to show, pays and waits until
  // the table is empty again. Without that last wait the next order could meet a check that is
  // still open.
  for (let i = 0; i < 11; i++) {
    await control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
    await page.getByRole('button', { name: /^Masa 2 .*590/ }).click();
    const cash = page.locator('app-payment-buttons button:enabled').first();
    await cash.waitFor();
    times.push(await cash.evaluate(payInCash));
    await page.getByRole('button', { name: /^Masa 2 .*Empty/ }).waitFor();
  }
  // Index 5 of eleven sorted times is the median, so a slow first round does not sway the result.
  report(
    'from "Cash" to the drawer’s kick, beyond the server’s answers',
    times.sort((a, b) => a - b)[5],
    'ms',
  );
  await page.close();
}

/** From the moment that the staff member counts as signed in until a table can be tapped, after a locked till. */
async function unlocking(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const times: number[] = [];
  for (let i = 0; i < 5; i++) {
    await page.locator('app-table-button').first().waitFor();
    await page.getByRole('button', { name: 'Lock', exact: true }).click();
    // The promise is left open on purpose: the page has to be watching before the till is
    // unlocked, and the result is collected after `unlock`.
    const time = page.evaluate(
      () =>
        new Promise<number>((done) => {
          // Earlier requests for the rooms are forgotten here, or `find` would return one of those
          // and the time would come out far too long.
          performance.clearResourceTimings();
          const look = () => {
            // Whoever has unlocked the till asks for its rooms first.
            const requests = performance.getEntriesByType('resource');
            const first = requests.find(({ name }) => name.includes('/saloon/get_saloons'));
            if (!first || !document.querySelector('app-table-button'))
              return void requestAnimationFrame(look);
            // `startTime` and `performance.now()` share one clock: a request begun at 5,200 with
            // tables seen at 5,350 gives 150 ms.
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
  // Ten tables of one room, numbered 2, 6, 10 and so on up to 38.
  const changing = Array.from({ length: 10 }, (_, i) => idOf('large desk', 1, 4 * i + 2));
  const page = await openTill(browser);
  await page.locator('app-table-button').first().waitFor();
  const change = async (times: number) => {
    for (let sent = 0; sent < times; sent++) {
      // The kind of event changes after every ten, so each table gets both kinds in turn. Number
      // 13, for example, is a `desk_update` for the fourth table with status 2.
      const event = Math.floor(sent / 10) % 2 ? 'desk_update' : 'desk_status_changed';
      // The answer is not awaited: the pause of 9 ms sets the pace, whatever the server takes.
      void emit(event, { desk_id: changing[sent % 10], status: 1 + (sent % 3) });
      await page.waitForTimeout(9);
    }
    await page.waitForTimeout(1000);
  };
  await change(200); // What is needed once is in memory now.
  const session = await page.context().newCDPSession(page);
  const before = await heap(session);
  // Both watchers start after the warm-up, so that only the thousand changes that follow are
  // counted.
  await page.evaluate(watchFrames);
  await page.evaluate(watchTables);
  await change(1000);
  report(
    'slowest frame while 1,000 table changes arrive',
    await page.evaluate<number>('slowestFrame()'),
    'ms',
  );
  // A table counts once however often it changes, so about ten is what the ten changing tables
  // account for; a much higher number means that others were touched too.
  report('tables drawn anew while ten change', await page.evaluate<number>('tablesDrawn()'), 'tables');
  report('memory after 1,000 table changes, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

/** A plan of 40 tables under the hands of somebody who looks for one. */
async function floorPlan(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.getByRole('button', { name: 'Floor plan', exact: true }).click();
  const plan = page.locator('app-floor-canvas');
  await plan.getByRole('button', { name: /^Masa 40 / }).waitFor();
  await page.waitForTimeout(1000);
  // The middle of the canvas is where the mouse and the fingers start. The box exists because a
  // table of the plan was seen above.
  const { x, y, width, height } = (await plan.boundingBox())!;
  const [across, down] = [x + width / 2, y + height / 2];
  await slowestFrame(page, 'while a plan of 40 tables is zoomed with the wheel', async () => {
    await page.mouse.move(across, down);
    await inSteps(page, () => page.mouse.wheel(0, -12));
  });
  await slowestFrame(page, 'while it is dragged', async () => {
    await page.mouse.down();
    // Sixty steps take the mouse 295 pixels to the left and 118 up.
    await inSteps(page, (i) => page.mouse.move(across - 5 * i, down - 2 * i));
    await page.mouse.up();
  });
  const session = await page.context().newCDPSession(page);
  // Playwright's mouse cannot pinch, so touches go through the DevTools protocol. Two fingers lie
  // equally far to the left and right of the middle; `apart` 0 stands for no fingers, since
  // `touchEnd` has to come with an empty list.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart = 0) => {
    const fingers = [-apart, apart].map((aside, id) => ({ x: across + aside, y: down, id }));
    return session.send('Input.dispatchTouchEvent', { type, touchPoints: apart ? fingers : [] });
  };
  await slowestFrame(page, 'while it is pinched', async () => {
    await touch('touchStart', 300);
    // The fingers go from 300 to 64 pixels off the middle, so their distance shrinks from 600 to
    // 128.
    await inSteps(page, (i) => touch('touchMove', 300 - 4 * i));
    await touch('touchEnd');
  });
  await page.close();
}

/** The same 40 tables while their plan is drawn. */
async function floorEditor(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.getByRole('button', { name: 'Floor plan', exact: true }).click();
  await page.getByRole('link', { name: 'Edit floor plan' }).click();
  const table = page.locator('[data-key^="t:"]').nth(20);
  // The click puts the editor in focus before Control+A selects the tables, and the drag below
  // starts on this table to take the whole selection along.
  await table.click();
  await page.keyboard.press('Control+a');
  await page.waitForTimeout(1000);
  const { x, y, width, height } = (await table.boundingBox())!;
  const [across, down] = [x + width / 2, y + height / 2];
  await page.mouse.move(across, down);
  await slowestFrame(page, 'while all 40 tables are moved in the editor', async () => {
    await page.mouse.down();
    await inSteps(page, (i) => page.mouse.move(across + i, down + i));
    await page.mouse.up();
  });
  await page.close();
}

/**
 * Spreads a gesture over at least 480 ms, so that it spans many frames as a hand's would. `step`
 * gets 0 to 59 and is awaited before the pause.
 */
async function inSteps(page: Page, step: (i: number) => Promise<unknown>): Promise<void> {
  for (let i = 0; i < 60; i++) {
    await step(i);
    await page.waitForTimeout(8);
  }
}

/**
 * Runs an action on a processor slowed down four times and reports the longest gap between two
 * frames. Each call of `watchFrames` puts a new `slowestFrame()` in the page that starts from
 * zero, so earlier actions do not count.
 */
async function slowestFrame(page: Page, when: string, action: () => Promise<unknown>): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.evaluate(watchFrames);
  await action();
  // Work that the action sets off may come after it, such as drawing what a response brought; two
  // more seconds let those frames count.
  await page.waitForTimeout(2000);
  report(`slowest frame ${when}`, await page.evaluate<number>('slowestFrame()'), 'ms');
  // The slowdown ends with its session, which is why parts that go on measuring set it again
  // through one of their own.
  await session.detach();
}

/** From room to room, and from table to table, on a processor slowed down four times. */
async function tables(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const rooms = page.locator('app-saloon-slider button.saloon');
  const table = page.locator('app-table-button .desk-open');
  const back = page.locator('app-desk-name button');
  await table.first().waitFor();
  await slowestFrame(page, 'on the way to another room of 40 tables', () => rooms.nth(1).evaluate(tap));
  await slowestFrame(page, 'on the way back', () => rooms.first().evaluate(tap));

  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const [lines, screens, ways]: number[][] = [[], [], []];
  for (let i = 0; i < 11; i++) {
    // Takes the first eight open tables in turn: rounds 0 to 7, then the first three once more.
    const opened = await table.nth(i % 8).evaluate(openTable);
    lines.push(opened.lines);
    screens.push(opened.screen);
    // Lets the order screen come to rest before the frames are watched, or those of its opening
    // would count for the way back.
    await page.waitForTimeout(700);
    await page.evaluate(watchFrames);
    await back.evaluate(tap);
    await page.waitForTimeout(700);
    ways.push(await page.evaluate<number>('slowestFrame()'));
  }
  report('from the tap on a table to its order screen', middle(screens), 'ms');
  report('the same to its name and lines', middle(lines), 'ms');
  report('slowest frame on the way from a table to the others', middle(ways), 'ms');
  await page.close();
}

/** 20,000 products under the hands of a waiter, on a processor slowed down four times. */
async function products(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  await page.locator('app-table-button').first().waitFor();
  await slowestFrame(page, 'while 20,000 products arrive', async () => {
    // The wait is set up before the event goes out; otherwise a quick response could pass
    // unnoticed and the part would hang.
    const menus = page.waitForResponse(/\/menu\/get/);
    await emit('menu_updated', { version: 'bench' });
    await menus;
  });
  await page.locator('app-table-button .desk-open').first().click();
  const product = page.locator('app-menu-product-card button');
  // The wheel scrolls whatever lies under the mouse, so the mouse has to be over the products
  // first.
  await product.first().hover();
  await slowestFrame(page, 'while 200 products scroll by', async () => {
    for (let i = 0; i < 60; i++) {
      await page.mouse.wheel(0, 120);
      await page.waitForTimeout(16);
    }
  });
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const added: number[] = [];
  // `tapUntil` resolves only when there is one more row than before, so each tap has to add a line
  // of its own, even when the twelve products come round again.
  for (let i = 0; i < 60; i++)
    added.push(await product.nth(i % 12).evaluate(tapUntil, 'app-basket-item-row'));
  report('from the tap on a product to its line, with up to 60 of them', middle(added), 'ms');
  report('slowest letter of a search in 20,000 products', await slowestLetter(page, 'zeytin 101'), 'ms');
  await page.close();
}

/** Many orders at the same tables. */
async function manyOrders(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  // Goes in before the first order: it answers print requests in place of the desktop shell and
  // silences `console.info`, whose entries would otherwise be held in memory and counted as
  // growth.
  await page.evaluate(prepareForOrders);
  const rooms = page.locator('app-saloon-slider button.saloon');
  const table = page.locator('app-table-button .desk-open');
  const order = async (times: number) => {
    await rooms.last().click();
    await page.waitForTimeout(500);
    for (let i = 0; i < times; i++) {
      // Each step waits for what the next one needs: the products, then a send button that is
      // enabled, then the tables, to which the till returns by itself after sending.
      await table.nth(i % 8).evaluate(tapUntil, 'app-menu-product-card');
      await page
        .locator('app-menu-product-card button')
        .first()
        .evaluate(tapUntil, 'app-send-order-button button:enabled');
      await page.locator('app-send-order-button button').evaluate(tap);
      await table.first().waitFor();
    }
    // Both heap readings are taken in the first room after a rest, so that they compare the same
    // screen.
    await rooms.first().click();
    await page.waitForTimeout(5000);
  };
  // Fifty orders visit each of the eight tables at least six times, so what is loaded once is
  // already in the first reading.
  await order(50);
  const session = await page.context().newCDPSession(page);
  const before = await heap(session);
  await order(300);
  report('memory after 300 orders, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

/** A month of 10,000 checks, on a processor slowed down four times. */
async function closedChecks(browser: Browser): Promise<void> {
  // The checks have to be there before the till signs in and opens its report.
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
  // A row was on the screen before the tap, so waiting for a row alone could end at once. The
  // count of the whole month tells that the new data has come.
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
  // This clock runs outside the page, so the time includes Playwright's own checks before the
  // click. The processor is slowed down only afterwards, for the search.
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
  // Orders are placed one at a time and run out only after an hour, so that they are still waiting
  // when the board is measured.
  for (let i = 0; i < 300; i++)
    await control('platforms/deliveryhero/order', { guest: `Guest ${i}`, expiresInSeconds: 3600 });
  const page = await openTill(browser);
  await page.getByRole('link', { name: 'Orders' }).first().click();
  const card = page.locator('app-order-card').first();
  await card.waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  report('slowest letter of a search on a board of 300 orders', await slowestLetter(page, 'guest 12'), 'ms');
  // Empties the search, so that the scrolling meets the whole board and not just what "guest 12"
  // left of it.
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

/**
 * Sets the field to ever longer beginnings of the text, "g", "gu", "gue" and so on, and returns
 * the worst time, as one slow letter is what a user notices. The text may not be empty: the
 * maximum of nothing is minus infinity.
 */
async function slowestLetter(page: Page, text: string): Promise<number> {
  const typed: number[] = [];
  for (let length = 1; length <= text.length; length++)
    typed.push(await page.getByRole('searchbox').evaluate(typeIntoSearch, text.slice(0, length)));
  return Math.max(...typed);
}

/**
 * Sorts the caller's array in place and takes the median; of an even number it is the upper of the
 * two in the middle, such as index 30 of 60.
 */
function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1];
}

function emit(event: string, payload: unknown): Promise<Response> {
  return control('emit', { event, payload });
}

/**
 * Speaks to the local server's own routes for tests. It resolves with any answer, including a
 * refusal, and rejects only when none comes.
 */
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
  // Garbage is collected first, so that the bytes returned are close to what the page still holds
  // on to, and the difference of two readings shows what stayed.
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize;
}

/** From the request to the desktop shell until the printer holds the whole ticket. */
async function tickets(): Promise<void> {
  let arrived = () => {};
  // The callback looks `arrived` up anew for each ticket, as the loop replaces it; passing
  // `arrived` itself would keep calling the empty function.
  const { printers, close } = await startPrinters({ port: 0, onPaper: () => arrived() });
  const [{ address: ip, port }] = printers;
  const computer = { platform: process.platform, dataFolder: tmpdir(), run: runProgram };
  // 4,000 bytes of a repeated line stand for a ticket, in the encoding that the request carries.
  const dataBase64 = Buffer.alloc(4000, 'Adana Kebap\n').toString('base64');
  const times: number[] = [];
  for (let i = 0; i < 51; i++) {
    const from = performance.now();
    // The promise exists before printing starts, because the paper may be complete before
    // `printReceipt` returns. The time ends when both are done.
    const printed = new Promise<void>((resolve) => (arrived = resolve));
    await printReceipt({ ip, port, dataBase64 }, computer);
    await printed;
    times.push(performance.now() - from);
  }
  // Index 25 of 51 sorted times is the median.
  report('a ticket on its way to the printer', times.sort((a, b) => a - b)[25], 'ms');
  await close();
}
