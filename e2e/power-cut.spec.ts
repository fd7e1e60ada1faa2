import { chromium, type Page } from '@playwright/test';
import { findChromium } from '../tools/browsers.ts';
import { expect, pins, signIn, table, test as base, unlock } from './fixtures.ts';

const inTime = { timeout: 30_000 };

/** A browser with a profile of its own, where the next one finds what this one has brought to the disk. */
class KilledTill {
  private readonly profile: string;
  private readonly baseURL: string;
  private process = 0;

  constructor(profile: string, baseURL: string) {
    this.profile = profile;
    this.baseURL = baseURL;
  }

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

  /** As in a power cut, it has no time to write anything down. */
  kill(): void {
    if (this.process) process.kill(this.process, 'SIGKILL');
    this.process = 0;
  }
}

/**
 * A browser brings `localStorage` to the disk some seconds after its first change, then about once a minute, and whenever
 * its last page of a site closes.
 */
async function closeOnDisk(page: Page): Promise<Page> {
  const next = await page.context().newPage();
  await page.close();
  return next;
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
  test.slow();
  const device = (how: object) => backend.control<{ asks: object | null }>('devices/pavo-terminal', how);
  const order = () => backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  const takeCard = async (page: Page) => {
    await table(page, 'Masa 2').filter({ hasText: '590' }).click();
    await page.getByRole('button', { name: 'Credit Card' }).click();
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
  page = await closeOnDisk(page);
  await page.goto('/');
  await unlock(page, pins.cashier);
  await takeCard(page);
  till.kill();
  await device({ guest: 'pays', once: true });

  page = await till.start();
  await unlock(page, pins.cashier);
  await expect(table(page, 'Masa 2')).toContainText('Empty', inTime);
  expect(await booked()).toEqual([1, 1]);

  await order();
  await takeCard(page);
  page = await closeOnDisk(page);
  await device({ guest: 'pays', once: true });
  await page.goto('/');
  await unlock(page, pins.cashier);
  await expect(table(page, 'Masa 2')).toContainText('Empty', inTime);
  till.kill();

  const asked = async () =>
    (await backend.requests()).filter(({ path }) => path.endsWith('/GetSaleResult')).length;
  const before = await asked();
  page = await till.start();
  await unlock(page, pins.cashier);
  await order();
  await expect(table(page, 'Masa 2')).toContainText('590');
  // Nothing is left to find out.
  expect(await asked()).toBe(before);
  expect(await booked()).toEqual([2, 2]);
});
