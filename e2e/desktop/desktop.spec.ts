import { expect, test as base } from '@playwright/test';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startPrinters } from '../../local-server/printers/printers.ts';
import { buildDesktop } from '../../tools/build-desktop.ts';
import { counter, Desktop, guestMonitor } from './desktop.ts';
import { startUpdateFeed } from './update-feed.ts';

/** The application itself, as `ng build` leaves it. */
const builtPages = 'dist/test-pages';

type Feed = Awaited<ReturnType<typeof startUpdateFeed>>;

/** Starts the shell with a fresh data folder, as often as the test wants. */
const test = base.extend<
  { start: (shell?: string) => Promise<Desktop>; installed: string },
  { feed: Feed; folder: string }
>({
  feed: [
    async ({}, use) => {
      const feed = await startUpdateFeed();
      await use(feed);
      feed.close();
    },
    { scope: 'worker' },
  ],
  folder: [
    async ({ feed }, use, { parallelIndex }) => {
      // Each parallel worker builds into a folder of its own, so that no build overwrites one in
      // use.
      const folder = await buildDesktop({
        folder: `dist/desktop-test-${parallelIndex}`,
        standIn: 'e2e/desktop/electron.ts',
        pages: 'e2e/desktop/pages',
        updateHost: feed.url.replace('http:', 'https:'),
      });
      writeFileSync(join(folder, 'app-update.yml'), 'updaterCacheDirName: kavro-updater\n');
      await use(folder);
    },
    { scope: 'worker' },
  ],
  installed: async ({}, use) => {
    const place = mkdtempSync(join(tmpdir(), 'kavro-'));
    await use(place);
    // The browser may still be writing its last files.
    rmSync(place, { recursive: true, force: true, maxRetries: 5 });
  },
  start: async ({ folder, installed }, use, testInfo) => {
    const started: Desktop[] = [];
    await use(async (shell = folder) => {
      // Written anew at each start, so a second start within a test finds the old version again,
      // while data and cache stay as the first run left them.
      writeFileSync(join(installed, 'Kavro.AppImage'), 'version 1.0.0');
      const desktop = await Desktop.start(
        shell,
        { userData: join(installed, 'data'), monitors: [counter, guestMonitor] },
        {
          APPIMAGE: join(installed, 'Kavro.AppImage'),
          XDG_CACHE_HOME: join(installed, 'cache'),
          KAVRO_INSTALLED: join(installed, 'new-version-runs'),
        },
      );
      started.push(desktop);
      return desktop;
    });
    // Shells are ended even after a failed test. The log is printed only if the result is not the
    // expected one, and after the end, so that it holds the last words too.
    for (const desktop of started) {
      await desktop.end();
      if (testInfo.status !== testInfo.expectedStatus) console.log(desktop.log);
    }
  },
});

/**
 * Window titles, by which desktop.page and desktop.window find the two windows.
 */
const till = 'Online Platform';
const splash = 'Kavro POS';

test('the splash window shows a download, and opens the till for who cannot wait', async ({
  start,
  feed,
}) => {
  // The feed outlives a single test, so the version is set before the shell starts. 1.1.0 is newer
  // than the running 1.0.0 and gets downloaded.
  feed.version = '1.1.0';
  // Keeps the download from finishing until release, so that the splash window stays long enough
  // to be looked at.
  feed.hold();
  const desktop = await start();
  const waiting = await desktop.page(splash);
  await expect(waiting.getByText('Yeni sürüm indiriliyor')).toBeVisible();
  await expect(waiting.getByText('1.0.0')).toBeVisible();
  const page = await desktop.page(till);
  // The till's page is already loaded behind the splash window, but its window must not be visible
  // yet.
  expect(desktop.window(till)?.visible).toBe(false);

  await waiting.getByRole('button', { name: "Beklemeden Kavro'u aç" }).click();
  await expect.poll(() => desktop.window(till)?.visible).toBe(true);
  // Not polled: once the till is visible, the splash window must already be gone.
  expect(desktop.window(splash)).toBeUndefined();
  feed.release();
  // Opening early does not give up the download; it finishes behind the till and is reported there
  // as ready.
  await expect.poll(() => page.evaluate(() => window.desktopApi!.updates.getReady())).toBe('1.1.0');
});

test('a new version is installed before the till opens; a failed installer does not keep it closed', async ({
  start,
  feed,
  installed,
}) => {
  feed.version = '1.1.0';
  const windowState = join(installed, 'data', 'window-state.json');
  // The shell has not run yet, so its data folder does not exist.
  mkdirSync(join(installed, 'data'));
  writeFileSync(windowState, '{"maximized":true}');
  const first = await start();
  // The shell ends by itself to make room for the new version; 0 means that it left in order and
  // was not killed.
  expect(await first.hasEnded).toBe(0);
  await expect.poll(() => existsSync(join(installed, 'new-version-runs'))).toBe(true);
  // The till was not opened in this run, so the saved state of its window has to survive
  // unchanged.
  expect(readFileSync(windowState, 'utf8')).toBe('{"maximized":true}');

  // The old version starts once more: whatever was installed did not last.
  const second = await start();
  const page = await second.page(till);
  // The update is still waiting, but the till has to open this time instead of ending for the
  // installer again; the version is then offered as ready.
  await expect.poll(() => second.window(till)?.visible).toBe(true);
  await expect.poll(() => page.evaluate(() => window.desktopApi!.updates.getReady())).toBe('1.1.0');
});

test('tickets come out in order on every printer, also when one is slow or drops out', async ({
  start,
  feed,
}) => {
  feed.version = '1.0.0';
  // The keys have to be the names of the printers, as onPaper adds to these lists and creates
  // none.
  const papers: Record<string, string[]> = { Mutfak: [], Bar: [], Adisyon: [] };
  const { printers, close } = await startPrinters({
    port: 0,
    onPaper: (printer, paper) => papers[printer].push(paper),
  });
  const [kitchen, bar] = printers;
  const page = await (await start()).page(till);
  // Hands over the jobs at once without waiting in between, so keeping them in order is up to the
  // shell. The results come back in the order of the jobs.
  const print = (jobs: { ip: string; port: number; dataBase64: string }[]) =>
    page.evaluate((all) => Promise.all(all.map((job) => window.desktopApi!.printer.print(job))), jobs);
  // Strings become one byte per character in latin1, lists of numbers become bytes as they are,
  // and the parts are joined into one job.
  const job = ({ address, port }: typeof kitchen, content: (string | number[])[]) => ({
    ip: address,
    port,
    dataBase64: Buffer.concat(content.map((part) => Buffer.from(part as string, 'latin1'))).toString(
      'base64',
    ),
  });

  // A Turkish ticket with a euro sign, and the kick for the drawer behind the bar's printer.
  const euro = [28, 46, 27, 116, 19, 213, 27, 116, 28];
  const ticket = [[27, 64, 27, 116, 28], 'Masa: 4  \xde\xfekembe 12.50 ', euro, [10, 29, 86, 0]];
  await kitchen.become('slow');
  // The kitchen is slow and the bar gets two jobs at once, yet each of the three has to be
  // reported as done.
  expect(await print([job(kitchen, ticket), job(bar, ticket), job(bar, [[27, 112, 0, 25, 250]])])).toEqual(
    Array(3).fill({ ok: true }),
  );
  await expect.poll(() => papers['Bar'].join('')).toContain('the drawer opens (pin 2');
  expect(papers['Bar'][0]).toContain('Masa: 4  Şşkembe 12.50 €');
  // The slow printer has to deliver the same paper as the bar, and just one of it.
  await expect.poll(() => papers['Mutfak']).toEqual([papers['Bar'][0]]);
  await kitchen.become('ready');

  const texts = Array.from({ length: 150 }, (_, i) => `ticket ${i}`);
  // Dealt out in turn: tickets 0, 3, 6 and so on go to the first printer, which makes 50 for each
  // of the three.
  const jobs = texts.map((text, i) => job(printers[i % 3], [text, [10]]));
  for (const papersOfOne of Object.values(papers)) papersOfOne.length = 0;
  const firstHalf = await print(jobs.slice(0, 75));
  // A third of the first 75. The bar's printer disappears only when these are out, so the break
  // falls between known tickets.
  await expect.poll(() => papers['Bar'].length).toBe(25);
  await bar.become('gone');
  // Not awaited, because the bar's jobs cannot finish before its printer is back.
  const secondHalf = print(jobs.slice(75));
  // Beyond the 25 of the first half, at least six more have to come out here while the bar is
  // away: one missing printer does not stop another.
  await expect.poll(() => papers['Mutfak'].length).toBeGreaterThan(30);
  await bar.become('one connection');
  // At least three tickets of the second half have to come out while the printer is in this state,
  // before it is fully ready again.
  await expect.poll(() => papers['Bar'].length).toBeGreaterThan(27);
  await bar.become('ready');

  expect([...firstHalf, ...(await secondHalf)].filter(({ ok }) => !ok)).toEqual([]);
  for (const [i, printer] of printers.entries()) {
    const printed = texts.filter((_, n) => n % 3 === i);
    // Compares the whole list, so a ticket that is lost, doubled or out of order fails. The first
    // printer, for example, must show ticket 0, ticket 3 and so on up to ticket 147.
    await expect.poll(() => papers[printer.name].map((paper) => paper.slice(1, 49).trim())).toEqual(printed);
  }
  await close();
});

test('the display for the guests lives on the second monitor, as long as there is one', async ({
  start,
  feed,
}) => {
  feed.version = '1.0.0';
  const desktop = await start();
  const page = await desktop.page(till);
  // The text is pushed before the window is shown, so the display has to receive what was sent
  // before it existed. Changes of monitors are written into the page's title, where the test can
  // read them.
  const answer = await page.evaluate(() => {
    const display = window.desktopApi!.customerDisplay;
    display.onDisplaysChanged((change) => (document.title = JSON.stringify(change)));
    display.push({ text: 'Toplam 640,00 ₺' });
    return display.show();
  });
  expect(answer).toEqual({ ok: true, displayId: 2 });

  const guests = await desktop.page('Müşteri Ekranı');
  await expect(guests.getByText('Toplam 640,00 ₺')).toBeVisible();
  // The guests' page gets no access to the shell's functions, such as printing.
  expect(await guests.evaluate(() => 'desktopApi' in window)).toBe(false);
  expect(desktop.window('Müşteri Ekranı')).toMatchObject({ fullscreen: true, bounds: guestMonitor.bounds });

  // Replaces the list of monitors, so naming the counter alone unplugs the second one.
  desktop.plug(counter);
  await expect(page).toHaveTitle('{"available":false,"count":1}');
  expect(desktop.window('Müşteri Ekranı')).toBeUndefined();
});

test('an order prints as a receipt, and what belongs outside opens outside', async ({ start, feed }) => {
  feed.version = '1.0.0';
  const desktop = await start();
  const page = await desktop.page(till);
  await page.evaluate(async () => {
    const { sendPrintRequest, openExternal } = window.desktopApi!;
    sendPrintRequest({ order_id: 7, items: [{ quantity: 2, label: 'Çay', totalPrice: 30 }] }, 'tr');
    await openExternal('https://example.com/');
    // The refusal is caught so that the script can go on; the list of opened addresses below
    // proves that the file was not among them.
    await openExternal('file:///etc/passwd').catch(() => {});
  });
  expect(desktop.opened).toEqual(['https://example.com/']);
  await expect.poll(() => desktop.printed).toHaveLength(1);
  expect(desktop.printed[0]).toMatchObject({
    printer: 'adisyon',
    text: expect.stringMatching(/#7[^]*2x\s+Çay/),
  });
});

test('the application opens in the shell, and its safety rules leave it room', async ({ start, feed }) => {
  // A second shell, this time with the real application in it. Its pages have to be built
  // beforehand, as nothing here builds them.
  const shell = await buildDesktop({
    folder: 'dist/desktop-test-pages',
    standIn: 'e2e/desktop/electron.ts',
    pages: builtPages,
  });
  const desktop = await start(shell);
  const page = await desktop.page(till);
  const refused: string[] = [];
  page.on('console', (message) => {
    if (/Content Security Policy|permission/i.test(message.text())) refused.push(message.text());
  });
  // Loads the page again now that somebody listens, since messages from the first load may have
  // been missed.
  await page.reload();
  await expect.poll(() => desktop.window(till)?.visible).toBe(true);
  // Card terminals answer plain HTTP in the shop's own network.
  await page.evaluate((url) => fetch(url, { mode: 'no-cors' }), feed.url);
  expect(refused).toEqual([]);
});
