/*
 * Orders products at a table as a waiter, once by keyboard alone and once with the mouse held down
 * on a card. Both tests start from an open table with the search in view, and judge the outcome by
 * the basket rows marked as new.
 */
import { expect, pins, signIn, test, unlock } from './fixtures.ts';

test.beforeEach(async ({ page }) => {
  await signIn(page);
  await unlock(page, pins.waiter);
  // The `\b` keeps tables such as Masa 10 out.
  await page.getByRole('button', { name: /^Masa 1\b/ }).click();
  await expect(page.getByRole('searchbox')).toBeVisible();
});

test('a till without a mouse orders by typing', async ({ page }) => {
  const { keyboard } = page;
  const search = page.getByRole('searchbox');
  const lines = page.locator('app-basket-item-row').filter({ hasText: 'New' });

  await keyboard.type('mercimek');
  await keyboard.press('Enter');
  await keyboard.press('+');
  await expect(lines).toContainText(['Mercimek Çorbası']);
  await expect(lines).toContainText(['₺360.00']);

  // What is typed next takes the place of the last search. Coffee asks how much sugar.
  await keyboard.type('türk kahvesi');
  await keyboard.press('Enter');
  await expect(page.getByRole('radio', { name: 'Sade' })).toBeFocused();
  // Two steps to the right lead from `Sade` to `Orta`, and the two Enters finish the question.
  for (const key of ['ArrowRight', 'ArrowRight', 'Enter', 'Enter']) await keyboard.press(key);
  await expect(lines).toContainText(['Mercimek Çorbası', 'Şeker (Orta)']);

  // The arrows lead through the products, and back to the search.
  await expect(search).toBeFocused();
  await keyboard.press('Escape');
  const card = page.locator('app-menu-product-card').getByRole('button', { name: /^Tavuk Kanat/ });
  await expect(card).toBeVisible();
  // The path depends on how the cards are laid out: another menu order or window width puts a
  // different product under the focus.
  for (const key of ['ArrowDown', 'ArrowRight', 'ArrowDown']) await keyboard.press(key);
  await expect(card).toBeFocused();
  await keyboard.press('Enter');
  await expect(lines).toHaveCount(3);
  // Two steps up undo the two steps down; the step to the right needs no undoing.
  await keyboard.press('ArrowUp');
  await keyboard.press('ArrowUp');
  await expect(search).toBeFocused();
});

test('a product that is held tells about itself, and orders nothing by that', async ({ page }) => {
  const card = page.locator('app-menu-product-card').getByRole('button', { name: /^Tavuk Şiş/ });
  await card.hover();
  // The button stays down until the description has appeared, so the hold lasts as long as the
  // page needs.
  await page.mouse.down();
  const description = page.getByRole('dialog', { name: 'Tavuk Şiş' });
  await expect(description).toContainText('Yoğurtlu marine, pilav');
  await page.mouse.up();
  await description.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  // Checked after the release, which must not count as a click on the card.
  await expect(page.locator('app-basket-item-row').filter({ hasText: 'New' })).toHaveCount(0);
});
