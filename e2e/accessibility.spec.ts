/*
 * Walks through the running app in a browser and checks that its screens can be used without good
 * sight, a pointer or the usual colours. The first tests collect complaints as plain strings
 * through barriers, which joins the findings of axe with untranslated keys, and expect an empty
 * list. One of them finds its screens by following links, the next goes through an order up to
 * payment. The last ones compare computed colours under forced colours, and try whether dishes can
 * be clicked when the letters are large.
 */
import { readFileSync } from 'node:fs';
import type { AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';
import { findChromium } from '../tools/browsers.ts';
import { expect, follow, signIn, table, tap, test, unlock } from './fixtures.ts';

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

/** What stands in the way of people who can't see well, hear what a screen says, or use no pointer. */
async function barriers(page: Page): Promise<string[]> {
  // Puts axe into the page as a global. A full page load throws it away, so it is put there again
  // for each check.
  await page.evaluate(axe);
  const found = await page.evaluate(async () => {
    // What is fading in still has no colour that could be judged.
    const passing = document
      .getAnimations()
      .filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
    // An animation that is cancelled rejects its promise, and that must not end the check. Endless
    // ones were left out above, because their promise would never settle.
    await Promise.allSettled(passing.map(({ finished }) => finished));
    const { axe } = window as unknown as { axe: { run(...options: unknown[]): Promise<AxeResults> } };
    // Pictures of other screens are drawn too small to be read.
    return (await axe.run({ exclude: ['[aria-hidden="true"]', '[inert]'] })).violations;
  });
  return [
    ...found.flatMap(({ help, nodes }) => nodes.map(({ html }) => `${help}: ${html.slice(0, 200)}`)),
    ...(await missingTexts(page)),
  ];
}

/** What the dictionaries lack is shown by its key. */
function missingTexts(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const names = ['aria-label', 'placeholder', 'title'];
    const named = [...document.querySelectorAll(names.map((name) => `[${name}]`).join())];
    const said = named.flatMap((element) => names.map((name) => element.getAttribute(name) ?? ''));
    // A key has capitals at both ends and a dot between: ORDERS.TABLE_NAME and ORDERS.list.EMPTY
    // are found, while OK, which has no dot, is not. With no match the result is null, hence the
    // empty list.
    return (
      [document.body.innerText, ...said].join('\n').match(/\b[A-Z][A-Z_]+(\.\w+)*\.[A-Z][A-Z_]+\b/g) ?? []
    );
  });
}

for (const [theme, viewport] of [
  ['mv', { width: 1366, height: 768 }],
  ['dark', { width: 390, height: 844 }],
] as const)
  test(`every screen that a link leads to is open to everybody (${theme}, ${viewport.width} wide)`, async ({
    page,
  }) => {
    test.setTimeout(180_000);
    await page.setViewportSize(viewport);
    await page.emulateMedia({ reducedMotion: 'reduce' });
    // Runs before the page's own scripts on every load, so the sign-in screen already finds the
    // theme.
    await page.addInitScript((theme) => localStorage.setItem('theme', theme), theme);
    await page.goto('/login');
    await expect(page.getByLabel('Email', { exact: true })).toBeVisible();
    // A soft expectation marks the test as failed but lets it go on, so one run reports the
    // barriers of all screens it reaches.
    expect.soft(await barriers(page), 'sign-in').toEqual([]);
    await signIn(page);
    expect.soft(await barriers(page), 'lock').toEqual([]);
    await unlock(page);

    const seen = new Set<string>();
    const ahead = ['/orders/table', '/settings'];
    for (let address = ahead.shift(); address; address = ahead.shift()) {
      // Of the pages of single records, one is enough.
      const kind = address.replace(/\/[0-9a-f]{12,}.*/, '/…');
      // Pages link to each other, and without this the walk would not end. Two addresses such as
      // /orders/0123456789ab and /orders/ba9876543210/edit both become /orders/… and count as one.
      if (seen.has(kind)) continue;
      seen.add(kind);
      await follow(page, address);
      await page.waitForTimeout(300);
      await expect(page.locator('.spinner')).toHaveCount(0);
      expect.soft(await barriers(page), address).toEqual([]);
      const links = await page
        .locator('a[href^="/"]')
        .evaluateAll((all) => all.map((link) => link.getAttribute('href')!.split('?')[0]));
      ahead.push(...links.filter((link) => !/^\/(login|order-screen|customer-display)/.test(link)));
    }
    // This address is not among the two the walk starts from, so it is here only if links were
    // really followed. Without it, a walk that found no links would pass.
    expect([...seen]).toContain('/settings/preferences');
  });

test('ordering and paying are open to everybody', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signIn(page);
  await unlock(page);
  const check = async (what: string) => expect.soft(await barriers(page), what).toEqual([]);
  await page.getByRole('button', { name: /^Masa 2\b/ }).click();
  await check('covers');
  await page.getByRole('button', { name: 'one more' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('tab', { name: 'Tatlı' }).click();
  await page.locator('app-menu-product-card').filter({ hasText: 'Kazandibi' }).click();
  await check('order screen');
  await page.locator('app-basket-item-row').first().click();
  await check('a line');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await check('payment');
});

test('where the system replaces all colours, a mark tells what is chosen', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' });
  const groundOf = (name: string | RegExp, role: 'button' | 'tab' = 'button') =>
    page
      .getByRole(role, { name })
      .last()
      .evaluate((one) => getComputedStyle(one).backgroundColor);
  // The colours themselves are the system's choice, so the test asks only that the chosen one
  // differs from its neighbour.
  const isMarked = async (chosen: string | RegExp, other: string | RegExp, role?: 'tab') =>
    expect(await groundOf(chosen, role)).not.toBe(await groundOf(other, role));
  await signIn(page);
  await unlock(page);
  await isMarked(/^Salon/, /^Bahçe/);

  await table(page, 'Masa 2').click();
  await tap(page, 'one more', 'OK');
  await page.locator('app-menu-product-card').filter({ hasText: 'Adana Kebap' }).click();
  const ticks = page.locator('app-option-button').filter({ has: page.locator('.mark svg:visible') });
  await page.getByRole('dialog').getByText('Duble').click();
  await page.getByRole('dialog').getByText('Pilav').click();
  // A list of patterns must match in number and order, so a third tick would fail here too.
  await expect(ticks).toHaveText([/Duble/, /Pilav/]);
  await tap(page, 'Add to Basket');

  await page.getByRole('button', { name: 'Apply Discount' }).click();
  await tap(page, '20%');
  await isMarked('20%', '10%');
  await isMarked('Rate', 'Amount', 'tab');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Card/);
  await isMarked(/^Card/, /^Meal card/);
});

for (const [width, height, letters] of [
  [1024, 768, 20],
  [1366, 768, 24],
])
  test(`with the browser's letters at ${letters} px, nothing lies over the dishes (${width} wide)`, async ({
    playwright,
    baseURL,
  }) => {
    // The size of the letters is given when the browser starts, so each case needs a browser of
    // its own, closed at the end.
    const browser = await playwright.chromium.launch({
      executablePath: findChromium(),
      args: [`--blink-settings=defaultFontSize=${letters}`],
    });
    const page = await browser.newPage({ baseURL, locale: 'en-GB', viewport: { width, height } });
    await signIn(page);
    await unlock(page);
    await table(page, 'Masa 2').click();
    await tap(page, 'one more', 'OK');
    // Makes sure that the setting has reached the page; at the usual size the clicks below would
    // prove nothing.
    await expect(page.locator('html')).toHaveCSS('font-size', `${letters}px`);
    // A trial click does all the checks of a real one, also that nothing else would catch it at
    // that point, but does not press. So no dish is ordered and no dialog covers the next one.
    for (const dish of [0, 1, 2])
      await page.locator('app-menu-product-card .name').nth(dish).click({ trial: true });
    await browser.close();
  });
