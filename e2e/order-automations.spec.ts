import type { Page } from '@playwright/test';
import { type Backend, connectPrinters, expect, pins, signIn, test, unlock } from './fixtures.ts';

const platforms = ['deliveryhero', 'trendyol', 'fuudy', 'migrosyemek', 'reztoran'];

/** What becomes of the word that an order is accepted. */
const troubles: Record<string, object> = {
  trendyol: { kind: 'lose-answer' },
  fuudy: { kind: 'late-answer', delayMs: 3000 },
  migrosyemek: { status: 200, body: { status: false, message: 'The platform is busy' } },
};

/*
 * Three tills see every order: a tablet without a printer, one with the business's printers, and one like it that has
 * fallen asleep. In the end each order has one table and one ticket, and a receipt when nobody stood by.
 */
for (const isAutomatic of [false, true])
  test(`three tills, one asleep, ${isAutomatic ? 'accept' : 'are told to accept'} each order once`, async ({
    page: tablet,
    browser,
    baseURL,
    backend,
  }) => {
    test.setTimeout(150_000);
    const contexts = await Promise.all([1, 2].map(() => browser.newContext({ baseURL })));
    const [awake, asleep] = await Promise.all(contexts.map((context) => context.newPage()));
    for (const till of [awake!, asleep!]) await connectPrinters(till, backend);
    for (const platform of platforms) {
      await backend.control(`platforms/${platform}`, { on: true });
      await backend.control('settings', { [`${platform}_otomatik_onay`]: isAutomatic });
    }
    for (const till of [tablet, awake!, asleep!]) {
      await signIn(till);
      await unlock(till, pins.manager);
    }
    await fallAsleep(asleep!);

    for (const [platform, trouble] of Object.entries(troubles))
      await backend.control('faults', { method: 'PUT', path: `/${platform}/order/accept`, ...trouble });
    const orders: Order[] = [];
    for (const platform of platforms)
      orders.push(
        await backend.control(`platforms/${platform}/order`, { guest: platform, order: [[1, 'Ayran']] }),
      );
    if (!isAutomatic) await acceptAll(tablet);

    const wanted = orders.map(() => (isAutomatic ? ['Adisyon', 'Bar'] : ['Bar']));
    await expect.poll(() => papersOf(backend, orders), { timeout: 60_000 }).toEqual(wanted);
    // Whoever asks ten seconds later finds everything done.
    await new Promise((done) => setTimeout(done, 11_000));
    expect(await papersOf(backend, orders)).toEqual(wanted);
    const desks = await backend.control<{ notification_id?: string }[]>('desks');
    const desksOf = ({ id }: Order) => desks.filter(({ notification_id }) => notification_id === id).length;
    expect(orders.map(desksOf)).toEqual(orders.map(() => 1));
    await Promise.all(contexts.map((context) => context.close()));
  });

interface Order {
  id: string;
  number: string;
}

/** The printers that each order came out of. */
async function papersOf(backend: Backend, orders: Order[]): Promise<string[][]> {
  const papers = await backend.control<{ printer: string; text: string }[]>('print-jobs');
  return orders.map(({ number }) =>
    papers
      .filter(({ text }) => text.includes(number))
      .map(({ printer }) => printer)
      .sort(),
  );
}

/** On the board; what a platform refuses, once more. */
async function acceptAll(till: Page): Promise<void> {
  await till.getByRole('link', { name: 'Orders' }).click();
  const card = (guest: string) => till.locator('app-order-card').filter({ hasText: guest });
  for (const guest of platforms) await card(guest).getByRole('button', { name: 'Accept' }).click();
  await expect(till.getByText('The platform is busy')).toBeVisible();
  await card('migrosyemek').getByRole('button', { name: 'Accept' }).click();
}

/** As a tablet does whose screen went dark: nothing runs in its page any more. */
async function fallAsleep(till: Page): Promise<void> {
  const session = await till.context().newCDPSession(till);
  await session.send('Debugger.enable');
  await session.send('Debugger.pause');
}
