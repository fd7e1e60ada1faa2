/*
 * Takes one table from its first item to the last payment on the till and compares the customer
 * display after each step. The steps build on one another: the discount, the part payment and the
 * bank transfer all act on the check that the steps before have left. `canType` decides whether
 * the guest enters a phone number on the display or whether the till must not offer that.
 * `expectSameTotal` compares the two pages after a change, and `delayOf` times how fast a new item
 * gets across.
 */
import type { Page } from '@playwright/test';
import { type Backend, button, changeSettings, expect, follow, tap } from './fixtures.ts';

/** From the first look at the display to the thanks: each state of the check stands there as it stands on the till. */
export async function serveGuest(
  till: Page,
  display: Page,
  backend: Backend,
  { canType }: { canType: boolean },
): Promise<void> {
  // Set before the table is opened, because the bank transfer near the end expects a QR picture on
  // the display.
  await changeSettings(till, backend, { havale_qr_url: '/assets/icon/favicon.png' });
  await follow(till, '/orders/table');
  await button(till, /^Masa 1\b/).click();
  await expect(display.getByText('Masa 1')).toBeVisible();
  await expectSameTotal(till, display);

  await till.getByRole('tab', { name: 'Tatlı' }).click();
  const delays = [];
  for (const dessert of ['Kazandibi', 'Tavukgöğsü', 'Trileçe']) {
    delays.push(await delayOf(till, display, dessert));
    await expectSameTotal(till, display);
  }
  // The quickest of three counts: 450, 180 and 300 ms would pass with 180. One slow moment of the
  // machine fails nothing, a display that is slow each time does.
  expect(Math.min(...delays)).toBeLessThan(200);

  await button(till, 'Customer').click();
  const ask = button(till, 'Let the customer enter it');
  if (canType) {
    await ask.click();
    for (const key of '5325550130') await button(display, key).click();
    await button(display, 'Confirm').click();
    await expect(display.getByText('Welcome back')).toBeVisible();
    await expect(till.getByRole('dialog')).toContainText('Nazlı');
    await tap(till, 'OK');
  } else {
    // Both branches end with the customer dialog dismissed, as the discount button is pressed
    // next.
    await expect(ask).toBeHidden();
    await tap(till, 'Cancel');
  }

  await button(till, 'Apply Discount').click();
  await tap(till, '10%', 'Gold kart', /^Apply/);
  await expect(display.locator('app-order-view')).toContainText('Discount');
  await expectSameTotal(till, display);

  await button(till, 'Other').click();
  // Pays for the Ayran alone, so the check stays open and the display has to show what remains.
  await tap(till, 'Pick items', /^Ayran/, /^How is it paid/, /^Card/, /^Take/, 'OK');
  await expect(display.locator('app-order-view')).toContainText('Remaining');
  await expectSameTotal(till, display);

  await button(till, 'Other').click();
  await tap(till, /^Bank transfer/, /^Take/);
  await expect(display.getByRole('img', { name: /scanning the QR code/ })).toBeVisible();
  await expect(till.getByText('The QR code is on the customer display')).toBeVisible();
  await tap(till, /received/i);
  await expect(display.getByText('Thank you')).toBeVisible();
  await expect(display.getByRole('main')).not.toContainText(/Masa 1|Ayran|Nazlı/);
  await expect(display.getByText('Welcome')).toBeVisible({ timeout: 12_000 });
  // Back at the welcome, no digit may be left, and so neither an amount nor a phone number of the
  // last guest.
  await expect(display.getByRole('main')).not.toContainText(/\d/);
}

/** How long it takes from a tap on the till until the guest reads it. */
async function delayOf(till: Page, display: Page, product: string): Promise<number> {
  // Started but not awaited: it ends with the change that the tap below causes, so waiting here
  // would never end. The product must be new to the check, since a name already on the display
  // would count at the first change of anything.
  const shown = display.evaluate(
    (product) =>
      new Promise<number>((resolve) => {
        const look = new MutationObserver(() => {
          if (document.querySelector('app-order-view')?.textContent.includes(product)) resolve(Date.now());
        });
        look.observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
    product,
  );
  const card = till.locator('app-menu-product-card').filter({ hasText: product });
  const tapped = await card.evaluate((card) => {
    const now = Date.now();
    // Clicked inside the page, right after the clock is read, so that the time Playwright takes to
    // find and examine a button is not counted. Both times are `Date.now()` and compare only while
    // the pages share one clock.
    card.querySelector('button')!.click();
    return now;
  });
  return (await shown) - tapped;
}

async function expectSameTotal(till: Page, display: Page): Promise<void> {
  // Keeps digits, points and commas, so "₺1,845.50" becomes "1,845.50" and a different currency
  // sign or spacing does not matter.
  const figures = async (page: Page, place: string) =>
    (await page.locator(place).innerText()).replace(/[^\d.,]/g, '');
  // The two pages change at different moments, so each try reads both again instead of holding one
  // to an old figure.
  await expect(async () =>
    expect(await figures(display, 'app-order-view .net app-price')).toBe(
      await figures(till, 'app-basket-summary .amount'),
    ),
  ).toPass({ timeout: 8000 });
}
