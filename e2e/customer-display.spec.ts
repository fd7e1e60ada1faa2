/*
 * Checks what guests see on a customer display, either a second window of the till or a tablet
 * paired by a code. The till fixture is signed in and unlocked before a test starts; openDisplay
 * opens the second window from the settings, while the tablet gets a browser context of its own.
 * The visit itself is played by serveGuest, the same for both kinds of display.
 */
import type { Page } from '@playwright/test';
import { test as base, button, expect, follow, pins, signIn, tap, unlock } from './fixtures.ts';
import { serveGuest } from './guest-visit.ts';

/** A till that is signed in, and a tablet that nobody signs in to. */
const test = base.extend<{ till: Page; tablet: Page }>({
  till: async ({ page }, use) => {
    await signIn(page);
    await unlock(page);
    await use(page);
  },
  tablet: async ({ browser, baseURL }, use) => {
    // A separate context shares no cookies or storage with the till, so the tablet cannot learn
    // anything through the browser they both run in.
    const context = await browser.newContext({ baseURL, viewport: { width: 1180, height: 820 } });
    await use(await context.newPage());
    await context.close();
  },
});

test('a guest follows her visit in a second window', async ({ till, backend }) => {
  test.setTimeout(90_000);
  const display = await openDisplay(till);
  await serveGuest(till, display, backend, { canType: true });
});

test('a guest follows her visit on a paired tablet', async ({ till, tablet, backend }) => {
  test.setTimeout(90_000);
  await tablet.goto('/display');
  // The six digits are the accessible name of an image, so they are read from its aria-label when
  // the till asks for them.
  const code = tablet.getByRole('img', { name: /^\d{6}$/ });
  await follow(till, '/settings/customer-display');
  await button(till, /^Screen/).click();
  await tap(till, 'Add wireless screen');
  await till.getByLabel('Code on the screen').fill((await code.getAttribute('aria-label'))!);
  await tap(till, 'Pair');
  await expect(tablet.getByText('Welcome')).toBeVisible();
  await tap(till, 'OK');
  await serveGuest(till, tablet, backend, { canType: true });

  await follow(till, '/orders/table');
  await button(till, /^Masa 3\b/).click();
  await expect(tablet.getByText('Masa 3')).toBeVisible();
  // The order to log out comes from the server while a table is on display; the tablet has to drop
  // that table and greet again.
  await backend.control('emit', { event: 'force_logout', payload: { reason: 'closed by admin' } });
  await expect(tablet.getByText('Masa 3')).toBeHidden();
  await expect(tablet.getByText('Welcome')).toBeVisible();
});

test('a display that is busy does not hold up the till', async ({ till }) => {
  const display = await openDisplay(till);
  // Not awaited, so that the loop keeps the display's thread busy for three seconds while the till
  // is asked for the time. If both windows shared a thread, the till would answer only after the
  // loop, and its time would not be the earlier one.
  const busy = display.evaluate(() => {
    for (const end = Date.now() + 3000; Date.now() < end;);
    return Date.now();
  });
  // Gives the loop time to start; otherwise the till could answer before the display is busy at
  // all.
  await till.waitForTimeout(100);
  const answered = await till.evaluate(() => Date.now());
  expect(answered).toBeLessThan(await busy);
});

test('the display follows the window of the till in which somebody works', async ({ till }) => {
  const display = await openDisplay(till);
  await follow(till, '/orders/table');
  await button(till, /^Masa 1\b/).click();
  await expect(display.getByText('Masa 1')).toBeVisible();

  // A page in the same context shares the sign-in, so this second window needs only a PIN.
  const other = await till.context().newPage();
  await other.goto('/login');
  await unlock(other, pins.cashier);
  await expect(button(other, /^Masa 3\b/)).toBeVisible();
  // Opening and unlocking another window is not enough to take over the display; choosing a table
  // there is.
  await expect(display.getByText('Masa 1')).toBeVisible();
  await button(other, /^Masa 3\b/).click();
  await expect(display.getByText('Masa 3')).toBeVisible();
  // Lets the page run its handlers for leaving, as when a person closes the window. The display
  // then falls back to the table still open in the first one.
  await other.close({ runBeforeUnload: true });
  await expect(display.getByText('Masa 1')).toBeVisible();

  // The display window outlives the reload: it greets until the till is unlocked again, and then
  // follows the same till without being reopened.
  await till.reload();
  await expect(display.getByText('Welcome')).toBeVisible();
  await unlock(till);
  await button(till, /^Masa 4\b/).click();
  await expect(display.getByText('Masa 4')).toBeVisible();
  await follow(till, '/settings/customer-display');
  await till.getByRole('switch', { name: 'Customer display on this device' }).click();
  await expect.poll(() => display.isClosed()).toBe(true);
});

/** As people open it: by hand, from the settings. */
async function openDisplay(till: Page): Promise<Page> {
  await follow(till, '/settings/customer-display');
  await button(till, /^Screen/).click();
  // Waiting starts before the tap, or the window could open before anybody listens for it.
  const opening = till.waitForEvent('popup');
  await tap(till, 'Open window');
  const display = await opening;
  await expect(display.getByText('Welcome')).toBeVisible();
  await tap(till, 'OK');
  return display;
}
