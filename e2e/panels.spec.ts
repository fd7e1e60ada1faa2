/*
 * Tests of what surrounds an order at the till: the note, the move to another table, the history,
 * and the options of a dish. Two of the three follow a change into the table history. The first
 * also keeps a second till open on its tables, and loses answers on purpose to see that the
 * screens still end up agreeing.
 */
import { button, expect, follow, pins, signIn, table, test, unlock } from './fixtures.ts';

test('guests change tables though the answer gets lost, and both tills and the log agree', async ({
  page,
  other,
  backend,
}) => {
  // The other till is ready before anything changes, so what it shows later has come to it while
  // it stood open.
  await signIn(other);
  await unlock(other, pins.cashier);
  await signIn(page);
  await unlock(page);
  await table(page, 'Masa 3').click();
  await button(page, 'Note +').click();
  await button(page, 'Acelesi var').click();
  // The fault is set just before the click that meets it. The note counts as saved even though the
  // first till gets no answer to its request.
  await backend.control('faults', { method: 'PATCH', path: '*/note', kind: 'lose-answer' });
  await button(page, 'Add note').click();
  await expect(page.getByText('Receipt note saved')).toBeVisible();

  await button(page, 'Move').click();
  await button(page, 'Continue').click();
  await table(page, 'Masa 2').click();
  await backend.control('faults', { method: 'POST', path: '/table/move', kind: 'lose-answer' });
  // The button that began the move has the same name as the one that confirms it, so the last
  // match is taken.
  await button(page, 'Move').last().click();
  await expect(page.getByRole('heading', { name: 'Masa 2' })).toBeVisible();
  // The first till still has Masa 2 open, hence in use; after it goes back, the same table shows
  // its active check.
  await expect(table(other, 'Masa 2')).toContainText('in use');
  await expect(table(other, 'Masa 3')).toContainText('Empty');

  await button(page, 'History').click();
  const history = page.getByRole('dialog', { name: 'Table history' });
  await expect(history.getByText('Masa 3 → Masa 2, whole receipt')).toBeVisible();
  await expect(history.getByText('Table opened')).toBeVisible();
  await page.keyboard.press('Escape');
  await page.goBack();
  await expect(table(other, 'Masa 2')).toContainText('Active check');
});

test('the history begins with whoever has opened the table', async ({ page }) => {
  await signIn(page);
  await unlock(page);
  await table(page, 'Masa 5').click();
  await page.getByRole('button', { name: 'one more' }).click();
  await button(page, 'OK').click();
  await page.getByRole('tab', { name: 'Tatlı' }).click();
  await page.locator('app-menu-product-card').filter({ hasText: 'Kazandibi' }).click();
  await page.getByRole('button', { name: 'Send Order' }).click();
  await table(page, 'Masa 5').click();
  // There is no printer here, and that notice stays until it was read.
  await button(page, 'Close').click();
  await button(page, 'History').click();
  const visit = page.getByRole('region', { name: 'Deniz Aksoy' });
  // Opening the table and ordering the dish belong to one person's visit, so they must share a
  // single region and not make two.
  await expect(visit).toHaveCount(1);
  await expect(visit).toContainText('Kazandibi ×1');
  await expect(visit).toContainText('1 min');
});

test('one guest’s choices do not stay in the menu of the older order screen', async ({ page }) => {
  await signIn(page);
  await unlock(page);
  await follow(page, '/orders/create');
  await page.getByRole('button', { name: 'Pide & Lahmacun' }).click();
  const dish = page.getByRole('listitem').filter({ hasText: 'Lahmacun' }).getByRole('button').first();
  await dish.click();
  const options = page.getByRole('dialog');
  const hot = options.getByRole('radio', { name: 'Acılı' });
  await hot.click();
  await options.getByRole('textbox').fill('az pişmiş');
  await options.getByRole('button', { name: 'Add to Basket' }).click();
  // The same dish is opened a second time. Both hot and options are locators and now find the new
  // dialog, whose radio and text must not carry over what the first one was given.
  await dish.click();
  await expect(hot).toHaveAttribute('aria-checked', 'false');
  await expect(options.getByRole('textbox')).toHaveValue('');
});
