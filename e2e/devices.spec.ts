/*
 * Plays card payments against the backend's simulated devices and compares the devices' books with
 * the server's. Each test fills a table, asks for payment by card and waits until the device shows
 * the amount; then the till is reloaded or its window closed around the moment the guest pays. An
 * empty table and a single equal amount in both books show that the money was taken once and
 * booked once.
 */
import type { Page } from '@playwright/test';
import { Backend, connectPrinters, expect, pins, signIn, test, unlock } from './fixtures.ts';

interface Ledger {
  charges: { amount: number }[];
  bookings: { desk_name: string; total_price: number }[];
}

/**
 * The word boundary keeps tables such as Masa 20 out.
 */
const table = (page: Page) => page.getByRole('button', { name: /^Masa 2\b/ });

/** By the books of the terminals and by the server's. */
async function paid(backend: Backend): Promise<[charged: number[], booked: number[]]> {
  const { charges, bookings } = await backend.control<Ledger>('ledger');
  return [
    charges.map(({ amount }) => amount),
    bookings.filter(({ desk_name }) => desk_name === 'Masa 2').map(({ total_price }) => total_price),
  ];
}

for (const device of ['pavo-cloud', 'pavo-terminal'])
  test(`a guest pays by card: ${device}`, async ({ page, backend }) => {
    const guest = (does: string) => backend.control(`devices/${device}`, { guest: does, once: true });
    // Returns only when the device itself asks for 590, so what the guest does next meets a
    // request that has arrived. The empty command changes nothing and serves to read the device's
    // state.
    const takeCard = async () => {
      await table(page).filter({ hasText: '590' }).click();
      await page.getByRole('button', { name: 'Credit Card' }).click();
      await expect
        .poll(async () => (await backend.control(`devices/${device}`, {})) as object)
        .toMatchObject({
          asks: { amount: 590 },
        });
    };
    const waiting = page.getByRole('status').filter({ hasText: /₺590\.00\s*(Kasa|Salon)/ });

    await signIn(page);
    await backend.control(`devices/${device}`, { on: true });
    await unlock(page, pins.cashier);
    await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });

    await test.step('a refused card leaves the table as it was', async () => {
      await takeCard();
      await expect(waiting).toBeVisible();
      await page.goBack();
      await expect(page.getByText(/After half a minute you can go to another table/)).toBeVisible();
      // A call from another table has to come through while the till is waiting for the card.
      await backend.control('guests/ask', { desk: 'Masa 5' });
      await expect(page.getByText(/Masa 5: calling a waiter/)).toBeVisible();
      // A trial checks that the button could be clicked without clicking it, so the payment goes
      // on.
      await page.getByRole('button', { name: 'Cancel', exact: true }).click({ trial: true });
      await guest('refused');
      await expect(page.getByText(/not charged/i)).toBeVisible();
      await page.getByRole('button', { name: 'Back' }).click();
      // Both books are still empty, which also makes the 590 of the next step the only entry
      // there.
      expect(await paid(backend)).toEqual([[], []]);
    });

    await test.step('the till is loaded anew while the guest pays', async () => {
      await takeCard();
      // Reload and payment run side by side, so either may come first; the result must be the
      // same.
      await Promise.all([page.reload(), guest('pays')]);
      await unlock(page, pins.cashier);
      // A till asks again every half minute.
      await expect(table(page)).toContainText('Empty', { timeout: 35_000 });
      expect(await paid(backend)).toEqual([[590], [590]]);
    });
  });

test('a guest pays at a cash register, and the till is loaded anew before it answers', async ({
  page,
  backend,
}) => {
  // Sends a command and returns the device's state, so an empty object merely reads it.
  const control = (how: object) => backend.control<{ asks: object | null }>('devices/ingenico', how);
  const takeCard = async () => {
    await table(page).filter({ hasText: '590' }).click();
    await page.getByRole('button', { name: 'Credit Card' }).click();
    await page.getByRole('button', { name: /Bahçe/ }).click();
    await page.getByRole('button', { name: 'Select', exact: true }).click();
  };
  await control({ on: true });
  await signIn(page);
  await unlock(page, pins.cashier);
  await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  await takeCard();
  // The reload must not come before the register has the request, or there would be no payment to
  // lose sight of.
  await expect.poll(() => control({})).toMatchObject({ asks: { amount: 590 } });
  await page.reload();
  await control({ guest: 'pays' });
  await unlock(page, pins.cashier);

  // The register says nothing of a receipt that is printed; whoever pays this table next has it in the hand.
  const card = page.getByRole('button', { name: 'Credit Card' });
  // The table is opened for payment a second time, but the receipt settles it: the register's book
  // below still holds one charge of 590.
  await table(page).click();
  await card.click();
  await page.getByRole('button', { name: 'Receipt came out' }).click();
  await expect(table(page)).toContainText('Empty');
  expect(await paid(backend)).toEqual([[590], [590]]);
});

test('a dish is cooked and booked though the window that took the card was closed', async ({
  page,
  context,
  backend,
}) => {
  const device = (how: object) => backend.control<{ asks: object | null }>('devices/pavo-cloud', how);
  await connectPrinters(page, backend);
  await signIn(page);
  await device({ on: true });
  await unlock(page, pins.cashier);
  // The second window shares the first one's context and so its sign-in; it needs no more than a
  // pin.
  const closing = await context.newPage();
  await closing.goto('/');
  await unlock(closing, pins.manager);

  await table(closing).click();
  await closing.getByRole('button', { name: 'one more' }).click();
  await closing.getByRole('button', { name: 'OK' }).click();
  await closing.getByRole('searchbox').fill('ayran');
  await closing.getByRole('searchbox').press('Enter');
  await closing.getByRole('button', { name: 'Credit Card' }).click();
  // The ayran's order comes to 75, and the same number is expected in both books below.
  await expect.poll(() => device({})).toMatchObject({ asks: { amount: 75 } });
  // Closed between the request and the payment, so the answer finds no window that asked for it
  // and the other one has to finish the work.
  await closing.close();
  await device({ guest: 'pays', once: true });

  // The wait is longer than the half minute after which a till asks again.
  await expect(table(page)).toContainText('Empty', { timeout: 35_000 });
  expect(await paid(backend)).toEqual([[75], [75]]);
  // Polled because the print may follow the booking. The list must match in length too, so a dish
  // printed twice would fail.
  await expect
    .poll(() => backend.control<object[]>('print-jobs'))
    .toMatchObject([{ printer: 'Bar', text: expect.stringContaining('Ayran') }]);
});
