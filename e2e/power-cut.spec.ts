/*
 * Kills a real browser process and starts another on the same profile, to see what a till still
 * knows of a card payment from its disk alone. The class owns the profile's path and the id of the
 * running process, and the fixture makes one for a test and ends its process afterwards. Control
 * goes from `start()` to `kill()` and back to `start()`; `closeOnDisk()` in between decides which
 * state the next browser surely finds. The charges and bookings of the backend's ledger tell
 * whether money was taken or booked twice.
 */
import { chromium, type Page } from '@playwright/test';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findChromium } from '../tools/browsers.ts';
import { expect, pins, signIn, table, test as base, unlock } from './fixtures.ts';

const inTime = { timeout: 30_000 };

/** A browser with a profile of its own, where the next one finds what this one has brought to the disk. */
class KilledTill {
  private readonly profile: string;
  private readonly baseURL: string;
  /**
   * 0 while no process is known, which makes `kill()` do nothing.
   */
  private process = 0;

  constructor(profile: string, baseURL: string) {
    this.profile = profile;
    this.baseURL = baseURL;
  }

  /**
   * Asks the browser itself over CDP for its processes and keeps the id of the one of type
   * `browser`, which `kill()` needs.
   */
  async start(): Promise<Page> {
    const executablePath = findChromium();
    const options = { executablePath, baseURL: this.baseURL, locale: 'en-GB', timezoneId: 'Europe/Istanbul' };
    const context = await chromium.launchPersistentContext(this.profile, options);
    const session = await context.browser()!.newBrowserCDPSession();
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    this.process = processInfo.find(({ type }) => type === 'browser')!.id;
    const [page] = context.pages();
    await page.goto('/');
    return page;
  }

  /**
   * A browser brings `localStorage` to the disk some seconds after its first change, then about once a minute, and mostly
   * when its last page of a site closes. Whatever stood there by now is on the disk once the mark is.
   */
  async closeOnDisk(page: Page): Promise<Page> {
    const mark = `mark ${Math.random()}`;
    await page.evaluate((text) => localStorage.setItem('mark', text), mark);
    // Opened before the other closes, so the browser is not left without a page. It is blank until
    // the caller navigates, so it does not count as a page of the site.
    const next = await page.context().newPage();
    await page.close();
    await expect.poll(() => this.hasOnDisk(mark), { timeout: 90_000 }).toBe(true);
    return next;
  }

  private async hasOnDisk(text: string): Promise<boolean> {
    const folder = join(this.profile, 'Default', 'Local Storage', 'leveldb');
    // A file that is gone between listing and reading counts as empty, and a missing folder as one
    // without files, so the poll goes on instead of failing.
    const read = async (name: string) => (await readFile(join(folder, name)).catch(() => '')).includes(text);
    return (await Promise.all((await readdir(folder).catch(() => [])).map(read))).includes(true);
  }

  /** As in a power cut, it has no time to write anything down. */
  kill(): void {
    // Without the check, a 0 would go to Node's `process.kill`, which on POSIX signals the whole
    // process group, the test runner with it.
    if (this.process) process.kill(this.process, 'SIGKILL');
    this.process = 0;
  }
}

const test = base.extend<{ till: KilledTill }>({
  till: async ({ baseURL }, use, info) => {
    const till = new KilledTill(info.outputPath('profile'), baseURL!);
    await use(till);
    till.kill();
  },
});

test('a till whose power was cut knows of the card that it was charging, and not of the one before', async ({
  till,
  backend,
}) => {
  // Makes 60 s into 180 s: `closeOnDisk()` is called twice and may wait up to 90 s each time.
  test.slow();
  const device = (how: object) => backend.control<{ asks: object | null }>('devices/pavo-terminal', how);
  const order = () => backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  const takeCard = async (page: Page) => {
    await table(page, 'Masa 2').filter({ hasText: '590' }).click();
    await page.getByRole('button', { name: 'Credit Card' }).click();
    // An empty change only reads the device. Once it asks for 590, the card is being charged.
    await expect.poll(() => device({})).toMatchObject({ asks: { amount: 590 } });
  };
  const booked = async () => {
    const { charges, bookings } = await backend.control<Record<'charges' | 'bookings', object[]>>('ledger');
    return [charges.length, bookings.length];
  };

  await device({ on: true });
  await order();
  let page = await till.start();
  await signIn(page);
  page = await till.closeOnDisk(page);
  await page.goto('/');
  await unlock(page, pins.cashier);
  await takeCard(page);
  // The guest pays only after the kill, so this browser cannot have seen the answer. The next one
  // has to find it out.
  till.kill();
  await device({ guest: 'pays', once: true });

  page = await till.start();
  await unlock(page, pins.cashier);
  await expect(table(page, 'Masa 2')).toContainText('Empty', inTime);
  expect(await booked()).toEqual([1, 1]);

  await order();
  await takeCard(page);
  // Here the state during the charge is brought to the disk on purpose. The kill below comes soon
  // after the payment, so the disk may still hold that older state.
  page = await till.closeOnDisk(page);
  await device({ guest: 'pays', once: true });
  await page.goto('/');
  await unlock(page, pins.cashier);
  await expect(table(page, 'Masa 2')).toContainText('Empty', inTime);
  till.kill();

  const asked = async () =>
    (await backend.requests()).filter(({ path }) => path.endsWith('/GetSaleResult')).length;
  // Counted while no browser runs, so a question from the restarted till would raise it.
  const before = await asked();
  page = await till.start();
  await unlock(page, pins.cashier);
  // The same table and the same 590 as the paid order: were the old charge taken for this one, the
  // table would become empty and the bookings would not stay at 2.
  await order();
  await expect(table(page, 'Masa 2')).toContainText('590');
  // Nothing is left to find out.
  expect(await asked()).toBe(before);
  expect(await booked()).toEqual([2, 2]);
});
