/*
 * Two browser tests send a table's order from a waiter's phone and watch what becomes of it. A
 * fixture signs the phone in and unlocks it before the test body begins, in a context of its own,
 * so that phone and till share no storage. The first test reads the result at the till; the second
 * slows the request down and steps back while it is out.
 */
import type { Page } from '@playwright/test';
import { test as base, expect, pins, signIn, unlock } from './fixtures.ts';

const phone = { viewport: { width: 360, height: 740 }, isMobile: true, hasTouch: true };

/** A waiter's phone beside the till. */
const test = base.extend<{ waiter: Page }>({
  waiter: async ({ browser, baseURL }, use) => {
    const context = await browser.newContext({ baseURL, ...phone });
    const page = await context.newPage();
    await signIn(page);
    await unlock(page, pins.waiter);
    // The test body runs inside this call, so the context may close only after it returns.
    await use(page);
    await context.close();
  },
});

test('a waiter orders on a phone with one thumb, and the till sees the amount', async ({ page, waiter }) => {
  await signIn(page);
  await unlock(page, pins.cashier);
  await waiter.getByRole('button', { name: /^Masa 2\b/ }).tap();
  await waiter.getByRole('button', { name: 'one more' }).tap();
  await waiter.getByRole('button', { name: 'OK' }).tap();
  await waiter.getByRole('tab', { name: 'Tatlı' }).tap();
  // A locator is looked up anew at each use. Once the basket is open more than one button may
  // match, and last() then picks one, since a tap on several matches fails.
  const send = waiter.getByRole('button', { name: 'Send Order' });
  for (const dessert of ['Kazandibi', 'Tavukgöğsü', 'Kazandibi'])
    await waiter.locator('app-menu-product-card').filter({ hasText: dessert }).tap();
  // Kazandibi twice and Tavukgöğsü once make 3: the button counts pieces, not kinds.
  await expect(send).toContainText('3');

  // One of them was a mistake.
  await waiter.getByRole('button', { name: 'Open Basket' }).tap();
  await waiter.getByRole('button', { name: 'Tavukgöğsü: one less' }).tap();
  await expect(waiter.locator('app-basket-item-row')).toHaveCount(2);
  await send.last().tap();
  // Nobody touches or reloads the till here, so the amount has to reach it by itself, and within
  // two seconds.
  await expect(page.getByRole('button', { name: /^Masa 2\b/ })).toContainText('₺380.00', { timeout: 2000 });
  await expect(waiter).toHaveURL(/orders\/table/);
});

test('whoever steps back while an order leaves stays until it has arrived', async ({ waiter, backend }) => {
  await waiter.getByRole('button', { name: /^Masa 1\b/ }).tap();
  await waiter.getByRole('tab', { name: 'Tatlı' }).tap();
  await waiter.locator('app-menu-product-card').filter({ hasText: 'Kazandibi' }).tap();
  // The delay has to be in place before the order is sent. It holds the request for 1.5 seconds,
  // and the step back falls into that time.
  await backend.control('faults', { method: 'POST', path: '/order/items', kind: 'delay', delayMs: 1500 });
  await waiter.getByRole('button', { name: 'Send Order' }).tap();
  await waiter.goBack();
  await expect(waiter.getByText('The order is being sent')).toBeVisible();
  // These two lines belong in this order: first the step back has not left the order screen, then
  // the page moves on to the tables without another tap.
  await expect(waiter).toHaveURL(/orders\/create2/);
  await expect(waiter).toHaveURL(/orders\/table/);

  // The browser's own way back leaves a table as well as the screen's.
  await waiter.getByRole('button', { name: /^Masa 1\b/ }).tap();
  await expect(waiter.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
  await waiter.goBack();
  await expect(waiter.getByRole('button', { name: /^Masa 1\b/ })).toContainText('Active check');
});
