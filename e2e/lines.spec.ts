/*
 * Changes dishes that are already on a table's check and watches the result on two tills. `page`
 * does the work as manager, while the tile of the same table on `other` shows whether the new
 * total arrives there. The manager's answer is set through `backend.control` before each request,
 * first a no and then a yes. The second half leaves the mouse aside to see where arrows, Enter and
 * Escape lead.
 */
import type { Page } from '@playwright/test';
import { changeSettings, expect, pins, signIn, table, test, unlock } from './fixtures.ts';

const row = (page: Page, dish: string) => page.locator('app-basket-item-row').filter({ hasText: dish });
/** In the window that lies on top. */
const press = (page: Page, name: string) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click();

test('what was ordered changes with the manager’s yes alone, and on every screen', async ({
  page,
  other,
  backend,
}) => {
  await signIn(page);
  await unlock(page, pins.manager);
  await changeSettings(page, backend, { cancel_send_notice: true });
  await signIn(other);
  await unlock(other, pins.cashier);
  const tile = table(other, 'Masa 1');

  await table(page, 'Masa 1').click();
  await page.getByRole('tab', { name: 'Tatlı' }).click();
  await page.locator('app-menu-product-card').filter({ hasText: 'Kazandibi' }).click();
  await expect(tile).toContainText('₺1,845.50');

  const remove = async (answer: string) => {
    // The answer has to be in place before the request goes out with the last press below.
    await backend.control('manager', { answer, message: 'Ask me first' });
    await row(page, 'Izgara Köfte').getByRole('button', { name: 'Izgara Köfte' }).click();
    await press(page, 'Delete');
    await press(page, 'Misafir vazgeçti');
    await press(page, 'Delete');
    await press(page, 'Send notification');
  };
  await remove('no');
  await expect(page.getByText('“Ask me first”')).toBeVisible();
  await page.keyboard.press('Escape');
  // Opens the same row again, which works only because the refusal has left the dish on the check.
  await remove('yes');
  await expect(row(page, 'Izgara Köfte')).toHaveCount(0);
  // ₺1,845.50 less ₺1,365.50 is ₺480.00, the köfte that was taken off.
  await expect(tile).toContainText('₺1,365.50');

  // By keyboard alone: the tea is on the house, and the kitchen hurries with the kebab.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await row(page, 'Ayran').getByRole('button', { name: 'Ayran' }).focus();
  // Rows are walked with the arrows: from Ayran one up is Adana Kebap, whose window Enter opens.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Adana Kebap' })).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(row(page, 'Adana Kebap')).toContainText('Hold');
  // One key leaves one thing.
  await press(page, 'Add note');
  // The note lies on top of the dish's window. The first Escape takes away the note, the second
  // the window, and focus returns to the row it came from.
  await expect(page.getByRole('dialog')).toHaveCount(2);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Adana Kebap' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(row(page, 'Adana Kebap').getByRole('button', { name: 'Adana Kebap' })).toBeFocused();
  await expect(row(page, 'Kazandibi')).toContainText('New');
});
