/*
 * Sends the same order under different kinds of trouble and compares the result at the server, on
 * both tills and on paper. The tills fixture prepares two unlocked tills; a test then seats two
 * guests at Masa 2, fills the basket with choose, and sends it. The entries of ways differ just in
 * what goes wrong meanwhile. expectOnce closes the tests that place an order: it polls until the
 * server has the dishes, then compares totals and printed tickets, so that a doubled or lost order
 * shows.
 */
import type { Locator, Page } from '@playwright/test';
import type { Desk } from '../local-server/records.ts';
import { type Backend, test as base, connectPrinters, expect, pins, signIn, unlock } from './fixtures.ts';

/*
 * One order at a table, and everything that can come between: in the end the server's check, both tills and the kitchens'
 * paper say the same.
 */

/** Two tills with the business's printers, whose kitchens read English. */
const test = base.extend<{ tills: [Page, Page] }>({
  // The receipt language is set before either till starts. The second till gets a browser context
  // of its own, so the two share no storage, and the fixture closes it after the test.
  tills: async ({ page, browser, baseURL, backend }, use) => {
    await backend.control('settings', { receipt_language: 'en' });
    const context = await browser.newContext({ baseURL });
    const other = await context.newPage();
    const start = async (till: Page, pin: string) => {
      // Printers are connected before the sign-in, so that they are there when the till starts.
      await connectPrinters(till, backend);
      await signIn(till);
      await unlock(till, pin);
    };
    await Promise.all([start(page, pins.manager), start(other, pins.waiter)]);
    await use([page, other]);
    await context.close();
  },
});

const PIZZA = 465 + 48 + 7.5; // Büyük, Parmesan, Kutuda; the first extra is free.
const AYRAN = 75;

interface Order {
  page: Page;
  backend: Backend;
  /** Breaks the order's own request. */
  fault(fault: object): Promise<unknown>;
}

/** What happens between the tap on "Send Order" and its end. */
const ways: Record<string, (order: Order) => Promise<void>> = {
  'without trouble': async ({ page }) => {
    await send(page);
  },
  'the answer gets lost': async ({ page, fault }) => {
    await fault({ kind: 'lose-answer' });
    // Sent once and not touched again: the till has to settle the unknown outcome without ordering
    // twice.
    await send(page);
  },
  'the server refuses at first': async ({ page, fault }) => {
    await fault({ status: 200, body: { status: false, message: 'The kitchen is closed' } });
    await send(page);
    await expect(page.getByText('The kitchen is closed')).toBeVisible();
    // The second tap works only if the refused order is still in the basket.
    await send(page);
  },
  'the request takes 20 seconds': async ({ page, backend, fault }) => {
    // The page's clock is taken over before the order is sent, so that its timers can be run
    // forward: 6 and 14 seconds make up the 20 of the title without the test waiting that long.
    await page.clock.install();
    await fault({ kind: 'delay' });
    await send(page);
    await page.clock.runFor(6_000);
    // Nobody has to wait for it.
    await expect(page.getByText("We don't know yet whether the order arrived").first()).toBeVisible();
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page).toHaveURL(/orders\/table/);
    await page.clock.runFor(14_000);
    await backend.control('faults', undefined, 'DELETE');
  },
  'the pages are loaded anew meanwhile': async ({ page, backend, fault }) => {
    await fault({ kind: 'late-answer' });
    await send(page);
    // The reload has to come after the server took both dishes but before the till knows;
    // reloading earlier could cut off the request itself.
    await expect.poll(async () => (await dishes(backend)).length).toBe(2);
    await page.reload();
    await unlock(page, pins.manager);
  },
};

for (const [trouble, way] of Object.entries(ways))
  test(`an order reaches check, kitchens and tills once: ${trouble}`, async ({ tills, backend }) => {
    const [page] = tills;
    await seat(page);
    await choose(page);
    // Method and path are fixed here, so a way states just how the request goes wrong.
    const fault = (fault: object) =>
      backend.control('faults', { method: 'POST', path: '/order/create', ...fault });
    await way({ page, backend, fault });
    await expectOnce(backend, tills, { Ayran: AYRAN, 'Karışık Pizza': PIZZA });
  });

test('a guest orders by phone while the waiter chooses', async ({ tills, backend }) => {
  const [page] = tills;
  await seat(page);
  await choose(page);
  // The guest's tea reaches the check after the waiter has filled the basket and before it is
  // sent, so the waiter's order must add to the check and not replace it.
  await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Çay']] });
  await send(page);
  await expectOnce(backend, tills, { Ayran: AYRAN, 'Karışık Pizza': PIZZA, Çay: 45 });
  // expectOnce leaves tea tickets out of its count, so the single one is checked here.
  await expect.poll(async () => (await papersOf(backend)).filter(isTea)).toHaveLength(1);
});

test('two tills open a table at once, and one orders', async ({ tills, backend }) => {
  await Promise.all(tills.map(seat));
  // Either till may be the one refused, so the first message to appear settles it. The till still
  // on the order page then sends.
  await Promise.any(tills.map((till) => till.getByText('Someone else is working on this table').waitFor()));
  const at = (screen: string) => tills.filter((till) => till.url().endsWith(screen));
  await expect.poll(() => at('/orders/table').length).toBe(1);
  await choose(at('/orders/create2')[0]!);
  await send(at('/orders/create2')[0]!);
  await expectOnce(backend, tills, { Ayran: AYRAN, 'Karışık Pizza': PIZZA });
});

test('the way back leads out of every step, and loses nothing that was sent', async ({ tills, backend }) => {
  const [page, other] = tills;
  const dialog = page.getByRole('dialog');
  // Waiting for the step to be visible first matters: going back too early would leave the page
  // before it and prove nothing.
  const goBackFrom = async (what: Locator) => {
    await expect(what).toBeVisible();
    await page.goBack();
    await expect(what).toBeHidden();
  };
  await table(page).click();
  await goBackFrom(dialog);
  await seat(page);
  await goBackFrom(page.getByRole('heading', { name: 'Masa 2' }));
  await seat(page);
  await search(page, 'karışık pizza');
  await goBackFrom(dialog);
  await search(page, 'ayran');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(dialog).toContainText('1 product is not ordered yet. Leave without it?');
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await expect(table(page)).toContainText('Empty');
  await expect(table(other)).toContainText('Empty');

  await seat(page);
  await choose(page);
  // The 1500 ms keep the request under way while the till goes back. Leaving then must neither ask
  // about the basket nor stop the order.
  const slow = { method: 'POST', path: '/order/create', kind: 'delay', delayMs: 1500 };
  await backend.control('faults', slow);
  await send(page);
  await page.goBack();
  await expect(page.getByText('The order is being sent')).toBeVisible();
  await expect(page).toHaveURL(/orders\/table/);
  await expectOnce(backend, tills, { Ayran: AYRAN, 'Karışık Pizza': PIZZA });
});

function table(till: Page): Locator {
  // The blank after the 2 keeps names such as Masa 20 out.
  return till.getByRole('button', { name: /^Masa 2 / });
}

/**
 * The number of guests starts at none, so two clicks make the two that expectOnce looks for as
 * kuver.
 */
async function seat(till: Page): Promise<void> {
  await table(till).click();
  await till.getByRole('button', { name: 'one more' }).click();
  await till.getByRole('button', { name: 'one more' }).click();
  await till.getByRole('button', { name: 'OK' }).click();
}

async function search(till: Page, dish: string): Promise<void> {
  await till.getByRole('searchbox').fill(dish);
  await till.getByRole('searchbox').press('Enter');
}

/** A pizza with a portion, extras and an ingredient less, and a drink. */
async function choose(till: Page): Promise<void> {
  await search(till, 'karışık pizza');
  const dialog = till.getByRole('dialog');
  // Büyük and Klasik are radio buttons, the others checkboxes. Soğan is part of the pizza, so
  // clicking it takes it off, which the kitchen's ticket later shows as WITHOUT: Sogan.
  for (const choice of ['Soğan', 'Büyük', 'Jalapeno', 'Parmesan', 'Klasik', 'Kutuda'])
    await dialog.getByRole(/Büyük|Klasik/.test(choice) ? 'radio' : 'checkbox', { name: choice }).click();
  await dialog.getByRole('button', { name: 'Add to Basket' }).click();
  await search(till, 'ayran');
  // Given a list, this check wants exactly these two rows in this order, so the order is not sent
  // with a half-filled basket.
  await expect(till.locator('app-basket-item-row')).toContainText([/Karışık Pizza/, /Ayran/]);
}

async function send(till: Page): Promise<void> {
  await till.getByRole('button', { name: 'Send Order' }).click();
}

async function desk(backend: Backend): Promise<Desk> {
  return (await backend.control<Desk[]>('desks')).find(({ name }) => name === 'Masa 2')!;
}

/**
 * A desk without a check gives an empty list instead of an error, so this can be polled before the
 * order has arrived. Sorting makes the order of arrival irrelevant.
 */
async function dishes(backend: Backend): Promise<string[]> {
  return ((await desk(backend)).adisyon?.items ?? []).map(({ name }) => name).sort();
}

interface Paper {
  printer: string;
  text: string;
}

const papersOf = (backend: Backend) => backend.control<Paper[]>('print-jobs');

/**
 * The printed text has no Turkish letters: Çay comes out as Cay, as Büyük does as Buyuk.
 */
const isTea = ({ text }: Paper): boolean => text.includes('Cay');

async function expectOnce(backend: Backend, tills: Page[], prices: Record<string, number>): Promise<void> {
  // Pizza and ayran make 520.5 + 75 = 595.5, which the tills show as ₺595.50; with the tea at 45
  // it is ₺640.50.
  const total = Object.values(prices).reduce((sum, price) => sum + price, 0);
  await expect.poll(() => dishes(backend)).toEqual(Object.keys(prices).sort());
  await expect
    .poll(async () => (await desk(backend)).adisyon)
    .toMatchObject({ total_price: total, kuver: 2 });
  for (const till of tills) await expect(table(till)).toContainText(`₺${total.toFixed(2)}`);
  await expect.poll(async () => (await desk(backend)).status).toBe(2);

  // What a guest orders by phone has a ticket of its own.
  const papers = async () => (await papersOf(backend)).filter((paper) => !isTea(paper));
  // The whole list is compared, so a ticket printed twice fails as [Bar, Bar, Mutfak].
  await expect
    .poll(async () => (await papers()).map(({ printer }) => printer).sort())
    .toEqual(['Bar', 'Mutfak']);
  // Sorted by printer name, Bar comes before Mutfak, which is what the two names on the left rely
  // on.
  const [bar, kitchen] = (await papers()).sort((a, b) => a.printer.localeCompare(b.printer));
  expect(bar!.text).toContain('Ayran');
  for (const word of ['Pizza', 'Buyuk', 'Parmesan', 'WITHOUT: Sogan']) expect(kitchen!.text).toContain(word);
}
