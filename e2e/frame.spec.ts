/*
 * Drives the frame around the screens: the account menu, the theme editor, the sheet on a phone
 * and the notices to the business. Signing in comes before unlocking in each test, and
 * `openScreen` adds the walk to the printer settings for those that need a plain screen to stand
 * on. `tabTo` and `pressByTab` reach a control through Tab presses, so a control that falls out of
 * the tab order fails the test instead of being focused by script. The theme test works with two
 * pages at once, and what is saved on `page` has to turn up on `other`.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, follow, pins, signIn, test, unlock } from './fixtures.ts';

test('the account menu is worked by the keyboard alone', async ({ page }) => {
  await openScreen(page);
  // Every screen is named, and begins where it is read from.
  await expect(page).toHaveTitle('Printers · Kavro');
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
  const account = page.getByRole('button', { name: /Account/ });
  await account.focus();
  await page.keyboard.press('Enter');
  const menu = page.getByRole('dialog'); // Its name changes with the language.
  await menu.getByRole('button', { name: 'Appearance' }).press('Enter');
  await menu.getByRole('button', { name: 'Dark' }).press('Enter');
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'dark');
  await menu.getByRole('button', { name: 'Language' }).press('Enter');
  // The arrow moves focus off "English", so the Enter after it goes to the page's keyboard; a
  // press on this locator would focus "English" again and undo the step.
  await menu.getByRole('radio', { name: 'English' }).press('ArrowDown');
  await page.keyboard.press('Enter');
  // From here on the names are French, and focus is back on the button that opened the list.
  await expect(menu.getByRole('button', { name: 'Langue' })).toBeFocused();

  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await expect(page.getByRole('button', { name: /Compte/ })).toBeFocused();

  await page.getByRole('button', { name: 'Verrouiller' }).press('Enter');
  await expect(page).toHaveURL(/\/login\/personel/);
});

test('a theme made by keyboard alone shows at once, and on the other till as soon as it is saved', async ({
  page,
  other,
}) => {
  // The other till is open and unlocked before the theme exists, and nothing here reloads it
  // later. That is what makes its last colour a proof that the saved theme travelled there.
  await signIn(other);
  await unlock(other, pins.cashier);
  await signIn(page);
  await unlock(page);

  await pressByTab(page.getByRole('button', { name: /Account/ }));
  await pressByTab(page.getByRole('button', { name: 'Appearance' }));
  await pressByTab(page.getByRole('button', { name: 'Edit theme' }));
  const studio = page.getByRole('region', { name: 'Theme editor' });
  await expect(studio).toBeFocused();
  await pressByTab(studio.getByRole('button', { name: 'Primary', exact: true }));
  const value = page.getByRole('textbox', { name: 'Color value' });
  await tabTo(value);
  // Selects the old value, so that typing replaces it rather than adding to it.
  await page.keyboard.press('Control+A');
  await page.keyboard.type('oklch(60% 0.2 10)');
  await page.keyboard.press('Enter');
  await pressByTab(page.getByRole('tab', { name: 'Picker' }));
  await tabTo(page.getByRole('slider', { name: 'Hue' }));
  // One arrow step moves the hue from the typed 10 to 10.1. The lightness typed as 60% reads 0.6
  // in the computed colour, hence the value of `pink`.
  await page.keyboard.press('ArrowRight');
  const pink = 'oklch(0.6 0.2 10.1)';
  // A brand mark that is in the document but hidden is left out, because the colour assertion
  // needs exactly one match.
  const brand = (till: Page) => till.locator('app-brand-mark:visible');
  await expect(brand(page)).toHaveCSS('background-color', pink);

  // Escape closes the colour window alone: the editor stays, with focus on the button that opened
  // it.
  await page.keyboard.press('Escape');
  await expect(studio.getByRole('button', { name: 'Primary', exact: true })).toBeFocused();
  // Whoever locks the till in the middle of it is asked, as for "Close".
  await page.getByRole('button', { name: 'Lock', exact: true }).click();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await pressByTab(studio.getByRole('button', { name: 'Save' }));
  await expect(page.getByText('Theme saved')).toBeVisible();
  await pressByTab(studio.getByRole('button', { name: 'Close' }));
  await expect(page.getByRole('button', { name: /Account/ })).toBeFocused();
  // While editing, the colour was a preview. Once the editor is closed this till wears its former
  // theme again, as saving does not choose the new one.
  await expect(brand(page)).not.toHaveCSS('background-color', pink);

  await other.getByRole('button', { name: /Account/ }).click();
  await other.getByRole('button', { name: 'Appearance' }).click();
  await other.getByRole('button', { name: 'MORLENT 2 copy' }).click();
  await expect(brand(other)).toHaveCSS('background-color', pink);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 } });

  test('a menu is a sheet that is pulled down, or left by the way back', async ({ page }) => {
    await openScreen(page);
    await page.getByRole('button', { name: 'Account' }).click();
    const sheet = page.getByRole('dialog', { name: 'Account' });
    // The sheet slides in, so its place is measured after its animations have finished; earlier
    // the bottom edge would not yet be at 740, the height of the viewport. `toJSON` turns the
    // rectangle into a plain object that can leave the page.
    const box = await sheet.evaluate(async (element) => {
      await Promise.all(element.getAnimations().map((each) => each.finished));
      return element.getBoundingClientRect().toJSON() as DOMRect;
    });
    expect(box.bottom).toBe(740);
    // Takes hold 8 px below the upper edge and pulls down to 200 px, which makes 192 px in five
    // moves. A single jump would give the sheet no movement to follow.
    await page.mouse.move(180, box.y + 8);
    await page.mouse.down();
    await page.mouse.move(180, box.y + 200, { steps: 5 });
    await page.mouse.up();
    await expect(sheet).toHaveCount(0);

    await page.getByRole('button', { name: 'Account' }).click();
    await expect(sheet).toBeVisible();
    // Going back takes the sheet away and nothing else: the address is still that of the printers.
    await page.evaluate(() => history.back());
    await expect(sheet).toHaveCount(0);
    await expect(page).toHaveURL(/\/settings\/printers/);
  });
});

test('a message to the business opens once, the lasting one stays above the screen', async ({ page }) => {
  // The backend gives the real answer and just the notice fields are written over it. The route
  // has to stand before `signIn`, or the first answers would pass without them; an answer without
  // `data.rest` goes on with its content unchanged.
  await page.route(/\/auth\/(login|me)/, async (route) => {
    const answer = await route.fetch();
    const account = (await answer.json()) as { data?: { rest?: object } };
    if (account.data?.rest)
      Object.assign(account.data.rest, {
        warn: true,
        warn_msg: 'We close at noon.\nSee you tomorrow.',
        warn2: true,
        warn_msg2: 'Your invoice is due.',
      });
    await route.fulfill({ response: answer, json: account });
  });
  await signIn(page);
  await unlock(page);
  const notice = page.getByRole('dialog', { name: 'Notice' });
  await expect(notice).toContainText('We close at noon.');
  await page.keyboard.press('Escape');
  // The first notice is gone by now, so "Details" opens the lasting one in a dialog of the same
  // name.
  await page.getByRole('button', { name: 'Details' }).click();
  await expect(notice).toContainText('Your invoice is due.');
  await notice.getByRole('button', { name: 'Got it' }).click();

  await page.getByRole('button', { name: 'Lock' }).click();
  await expect(page.getByRole('heading', { name: 'Enter your PIN' })).toBeVisible();
  await unlock(page);
  await showPrinters(page);
  await expect(page.getByText('Your invoice is due.')).toBeVisible();
  // Asked last on purpose: a count of zero is met at once, so it means something only after the
  // screen and the lasting message are there.
  await expect(notice).toHaveCount(0);
});

/** Goes there as people without a mouse do. */
async function tabTo(target: Locator): Promise<void> {
  await expect(target).toBeVisible();
  const isThere = () => target.evaluate((element) => element === document.activeElement);
  // Looks before each Tab, so a target that already has focus costs no key press. After 80 presses
  // without success the expectation fails, which keeps a lost control from looping until the test
  // times out.
  for (let steps = 0; !(await isThere()); steps++) {
    expect(steps, 'Tab leads there').toBeLessThan(80);
    await target.page().keyboard.press('Tab');
  }
}

async function pressByTab(target: Locator): Promise<void> {
  await tabTo(target);
  // The key goes to whatever has focus. `target.press` would focus the target by itself and hide a
  // broken tab order.
  await target.page().keyboard.press('Enter');
}

async function openScreen(page: Page): Promise<void> {
  await signIn(page);
  await unlock(page);
  await showPrinters(page);
}

async function showPrinters(page: Page): Promise<void> {
  await follow(page, '/settings/printers');
  // Being in the document is enough here, since the phone test comes this way too and a narrow
  // screen need not show the heading.
  await expect(page.getByRole('heading', { name: 'Printers', level: 1 })).toBeAttached();
}
