/*
 * Two tills share one local server: each takes the orders of one room and then the money of the
 * other, after which the bookings, the printed bills, the drawer and the reports must agree.
 * `rooms` drives all of it, since it holds what to order, how to pay and which sums to expect, and
 * the steps walk through the same tables. Those sums hold only for the prices and VAT rates that
 * `setUp` writes into the menu's answer. A second test makes three sales in a row at one table
 * with `market` switched on.
 */
import type { Page } from '@playwright/test';
import { Backend, changeSettings, expect, keys, pins, signIn, tap, test, unlock } from './fixtures.ts';
import { agreeWithLedger } from './reports-agree.ts';

/** How many of each dish. */
type Order = Record<string, number>;

interface Table {
  name: string;
  order: Order;
  /** Takes the money; the table stands on the screen. */
  pay(till: Page, name: string): Promise<void>;
  /** On the bill. */
  total: number;
  /**
   * Contained in the total, not added to it: 590.35 at 20 % holds 590.35 × 20 / 120 = 98.39.
   */
  vat: number;
  /** In the books, payment by payment. */
  booked: Record<string, number>[];
}

/**
 * The sums rest on 190.35 for Kazandibi, 220.35 for Trileçe, 240.35 for Şişe Bira and 590.35 for
 * Negroni. Half a cent goes up: Masa 2 comes to 190.35 + 0.5 × 240.35 = 310.525 and is expected as
 * 310.53. Whoever changes a dish or a count has to work out `total`, `vat` and `booked` again.
 */
const rooms: Record<'Salon' | 'Bahçe', Table[]> = {
  Salon: [
    {
      name: 'Masa 2',
      order: { Kazandibi: 1, 'Şişe Bira': 0.5 },
      total: 310.53,
      vat: 34.13,
      // Cash is booked under key 0; a credit card, as at Masa 5, under key 1.
      pay: (till, name) => payAtOnce(till, name, 'Cash'),
      booked: [{ 0: 310.53 }],
    },
    {
      name: 'Masa 5',
      order: { Negroni: 1 },
      total: 590.35,
      vat: 98.39,
      pay: (till, name) => payAtOnce(till, name, 'Credit Card'),
      booked: [{ 1: 590.35 }],
    },
    {
      name: 'Masa 7',
      order: { Kazandibi: 1, Negroni: 1 },
      total: 780.7,
      vat: 112.49,
      pay: async (till, name) => {
        await payInWindow(till, name);
        // Three people share 780.70, which is 260.2333 each: the first two pay 260.23 and the last
        // one added takes 260.24, so that no cent is lost.
        await tap(till, 'Split by people', 'One more', /^Card/, /^Add/, /^Cash/, /^Add/);
        await tap(till, /^Meal card/, /^Multinet$/, /^Add/, 'Complete payment');
      },
      booked: [{ 0: 260.23, 1: 260.23, 4: 260.24 }],
    },
    {
      name: 'Masa 8',
      order: { Trileçe: 2, Negroni: 1 },
      total: 1031.05,
      // What was paid first had 114.71, the rest 16.32.
      vat: 131.03,
      pay: async (till, name) => {
        await payInWindow(till, name);
        // One Trileçe and the Negroni make 810.70, and the second Trileçe stays open. VAT on the
        // undivided bill would be 131.036, so 131.04; rounded payment by payment it is 114.71 +
        // 16.32 = 131.03.
        await tap(till, 'Pick items', /^Trileçe/, /^Negroni/, /^How is it paid/, /^Card/, /^Take/);
        await expect(till.locator('app-basket-summary')).toContainText('Remaining ₺220.35');
        // `tap` searches dialogs only; this button is looked for on the whole page. It pays the
        // rest as a second booking.
        await till.getByRole('button', { name: 'Cash', exact: true }).click();
      },
      booked: [{ 1: 810.7 }, { 0: 220.35 }],
    },
    {
      name: 'Masa 10',
      order: { 'Şişe Bira': 3 },
      total: 721.05,
      vat: 120.18,
      pay: async (till, name) => {
        await payInWindow(till, name);
        // The amount typed goes to the bank transfer and the remaining 721.05 − 100.07 = 620.98 to
        // cash. Both are completed together, hence one booking with two keys.
        await tap(
          till,
          'Enter amount',
          ...keys('100.07'),
          /^Bank transfer/,
          /^Add/,
          'All remaining',
          /^Cash/,
          /^Add/,
          'Complete payment',
        );
      },
      booked: [{ 0: 620.98, 16: 100.07 }],
    },
  ],
  Bahçe: [
    {
      name: 'Bahçe 1',
      order: { Trileçe: 1 },
      total: 220.35,
      vat: 16.32,
      pay: async (till, name) => {
        await payInWindow(till, name);
        await tap(till, /^Account/);
        await till.getByRole('dialog').getByRole('searchbox').fill('ayşe');
        // The search has to settle on a customer before anything can be charged to an account.
        await expect(till.getByRole('dialog')).toContainText(/Selected Customer\s*Ayşe Yılmaz/);
        await tap(till, 'Charge to account');
      },
      booked: [{ 99: 220.35 }],
    },
    {
      name: 'Bahçe 3',
      order: { Kazandibi: 2.5 },
      total: 475.88,
      vat: 35.25,
      pay: (till, name) => payFromTile(till, name, 'Cash'),
      booked: [{ 0: 475.88 }],
    },
    {
      name: 'Bahçe 4',
      order: { Negroni: 2 },
      total: 1180.7,
      vat: 196.78,
      pay: async (till, name) => {
        await payInWindow(till, name);
        await tap(till, /^Cash/, ...keys('2000'));
        // 2000 − 1180.70 = 819.30. The books get the price, not the money handed over.
        await expect(till.getByRole('dialog')).toContainText('Change ₺819.30');
        await till.keyboard.press('Enter');
      },
      booked: [{ 0: 1180.7 }],
    },
    {
      name: 'Bahçe 6',
      order: { 'Şişe Bira': 1, Kazandibi: 1 },
      total: 430.7,
      vat: 54.16,
      pay: (till, name) => payFromTile(till, name, 'Credit Card'),
      booked: [{ 1: 430.7 }],
    },
    {
      name: 'Bahçe 8',
      order: { 'Şişe Bira': 1.5 },
      total: 360.53,
      vat: 60.09,
      pay: (till, name) => payAtOnce(till, name, 'Cash'),
      booked: [{ 0: 360.53 }],
    },
  ],
};
type Room = keyof typeof rooms;

test('an evening at two tills agrees to the cent', async ({ page, other: garden, backend }) => {
  test.slow();
  const tills = [page, garden];
  // Signing in comes first, because `changeSettings` reads the user and the token from the page's
  // storage.
  await Promise.all(tills.map((till) => setUp(till, backend)));
  await changeSettings(page, backend, { kuver_sor: false, print_close: true });
  // Loading anew brings the lock screen that `unlock` waits for. The init script and the menu
  // route belong to the page and outlive this.
  await Promise.all(tills.map((till) => till.reload()));
  await unlock(page, pins.cashier);
  await unlock(garden, pins.manager);

  // The first room goes to `page`, the second to `garden`, and both work at the same time.
  const both = (task: (till: Page, room: Room) => Promise<void>, [first, second]: Room[]) =>
    Promise.all([task(page, first), task(garden, second)]);
  await test.step('each till takes the orders of its room', () => both(takeOrders, ['Salon', 'Bahçe']));
  await test.step('and the money of the other one', () => both(takeMoney, ['Bahçe', 'Salon']));
  await test.step('both see every table free', async () => {
    await both(seeFree, ['Bahçe', 'Salon']);
    // Rooms swapped, so that each till has looked at both.
    await both(seeFree, ['Salon', 'Bahçe']);
  });
  await test.step('the books, the bills and the drawer say the same', async () => {
    for (const { name, total, vat, booked } of Object.values(rooms).flat()) {
      // The name stands on both sides only so that a failure tells which table it was.
      expect([name, await paysOf(backend, name)]).toEqual([name, booked]);
      expect([name, await billsOf(backend, name)]).toEqual([name, [[vat, total]]]);
    }
    // One kick for each booking with cash in it: Masa 2, 7, 8 and 10, Bahçe 3, 4 and 8. Another
    // cash table in `rooms` raises the seven.
    const kicks = (await papersOf(backend, 'Bar')).filter((text) => text.includes('the drawer opens'));
    expect(kicks).toHaveLength(7);
  });
  await test.step('and so do the reports', async () => {
    await garden.getByRole('link', { name: 'Reports' }).click();
    await agreeWithLedger(garden, backend, 'Today');
  });
});

test('the next customer of a market puts goods down while this one pays', async ({ page, backend }) => {
  await setUp(page, backend);
  await changeSettings(page, backend, { kuver_sor: false, market: true });
  await page.reload();
  await unlock(page, pins.cashier);
  await tile(page, 'Bar 2').click();
  const basket = page.locator('app-basket-item-row');
  await put(page, { Kazandibi: 1 });
  await page.getByRole('button', { name: 'Cash', exact: true }).click();
  await expect(basket).toHaveCount(0);

  await put(page, { Negroni: 1 });
  // Holding the payment back for two seconds leaves time to put goods down while it is still
  // running.
  await backend.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 2000 });
  await page.getByRole('button', { name: 'Cash', exact: true }).click();
  // Without this wait the Trileçe could land in the basket before the payment has begun.
  await expect(page.locator('app-basket-panel [role=progressbar]')).toBeVisible();
  await put(page, { Trileçe: 1 });
  await expect(page.locator('app-next-sale-chip')).toContainText('Trileçe');

  // Once the payment is through, the waiting goods move from the chip into the basket.
  await expect(basket).toContainText(['Trileçe']);
  await page.getByRole('button', { name: 'Credit Card', exact: true }).click();
  await expect(basket).toHaveCount(0);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(tile(page, 'Bar 2')).toContainText('Empty');
  expect(await paysOf(backend, 'Bar 2')).toEqual([{ 0: 190.35 }, { 0: 590.35 }, { 1: 220.35 }]);
});

/** No price divides evenly, food has 8 % VAT and alcohol 20 %. */
async function setUp(till: Page, { url }: Backend): Promise<void> {
  // Registered before `signIn` opens the first page, since such a script runs only on later loads.
  // It runs inside the page, so `url` has to be passed in.
  await till.addInitScript((url) => {
    const print = async (paper: object) =>
      (await fetch(`${url}/__local/print`, { method: 'POST', body: JSON.stringify(paper) })).json();
    Object.assign(window, { desktopApi: { printer: { print } } });
    localStorage.setItem('kavro.cash_drawer', JSON.stringify({ enabled: true, printer: 'Bar' }));
  }, url);
  // Only the answer on its way to this till changes, so each till needs the route. A whole price
  // of 190 becomes 190.35; one with decimals stays as it is.
  await till.route('**/menu/get*', async (route) => {
    const answer = await route.fetch();
    const body = (await answer.text())
      .replace(/"price":(\d+)(?=[,}])/g, '"price":$1.35')
      .replaceAll('"kdv":10', '"kdv":8');
    await route.fulfill({ response: answer, body });
  });
  await signIn(till);
}

/**
 * The space at the end keeps 'Masa 1' from matching 'Masa 10'.
 */
const tile = (till: Page, name: string) => till.getByRole('button', { name: new RegExp(`^${name} `) });
const enter = (till: Page, name: Room) =>
  till.getByRole('button', { name: new RegExp(`^${name}\\b.*busy`) }).click();

async function takeOrders(till: Page, name: Room): Promise<void> {
  await enter(till, name);
  for (const table of rooms[name]) {
    await tile(till, table.name).click();
    await put(till, table.order);
    await till.getByRole('button', { name: 'Send Order' }).click();
    // The tile shows the total only once the order has gone through, so the next table waits for
    // it.
    await expect(tile(till, table.name)).toContainText(money(table.total));
  }
}

async function put(till: Page, order: Order): Promise<void> {
  const search = till.getByRole('searchbox');
  for (const [dish, count] of Object.entries(order)) {
    await search.fill(dish);
    await search.press('Enter');
    // Enter has already put one piece down; any other count, 0.5 too, is typed on the row's
    // keypad.
    if (count === 1) continue;
    await till.locator('app-basket-item-row').filter({ hasText: dish }).locator('.count').click();
    await tap(till, ...keys(String(count)), 'OK');
  }
}

async function takeMoney(till: Page, name: Room): Promise<void> {
  await enter(till, name);
  for (const table of rooms[name]) {
    // The order came from the other till, so this also waits until it has arrived here.
    await expect(tile(till, table.name)).toContainText(money(table.total));
    await table.pay(till, table.name);
    await expect(tile(till, table.name)).toContainText('Empty');
  }
}

async function seeFree(till: Page, name: Room): Promise<void> {
  await enter(till, name);
  for (const table of rooms[name]) await expect(tile(till, table.name)).toContainText('Empty');
}

async function payAtOnce(till: Page, name: string, method: string): Promise<void> {
  await tile(till, name).click();
  await till.getByRole('button', { name: method, exact: true }).click();
}

const payInWindow = (till: Page, name: string) => payAtOnce(till, name, 'Other');

async function payFromTile(till: Page, name: string, method: string): Promise<void> {
  // The right button opens the tile's menu, and the table is paid without being entered.
  await tile(till, name).click({ button: 'right' });
  await tap(till, method);
}

/**
 * 1180.7 becomes ₺1,180.70, as the tiles write it.
 */
const money = (amount: number) => `₺${amount.toLocaleString('en-GB', { minimumFractionDigits: 2 })}`;

async function paysOf(backend: Backend, name: string): Promise<Record<string, number>[]> {
  const { bookings } = await backend.control<{
    bookings: { desk_name: string; pays: Record<string, number> }[];
  }>('ledger');
  // One entry for each booking, in the ledger's order: Masa 8 gives two.
  return bookings.filter(({ desk_name }) => desk_name === name).map(({ pays }) => pays);
}

/** VAT and total of each bill that was printed for the table. */
async function billsOf(backend: Backend, name: string): Promise<number[][]> {
  // The paper spells Bahçe with a plain c, and the bar after the name keeps 'Bahce 1' from
  // matching a longer number.
  const bills = (await papersOf(backend, 'Adisyon')).filter((text) =>
    text.includes(`MASA: ${name.replace('ç', 'c')}│`),
  );
  // The amounts come in the order in which they are printed, VAT before total.
  return bills.map((text) =>
    [...text.matchAll(/│(?:KDV|TOPLAM) +([\d.]+) TL/g)].map(([, amount]) => Number(amount)),
  );
}

async function papersOf(backend: Backend, printer: string): Promise<string[]> {
  const papers = await backend.control<{ printer: string; text: string }[]>('print-jobs');
  return papers.filter((paper) => paper.printer === printer).map(({ text }) => text);
}
