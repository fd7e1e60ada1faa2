/*
 * Follows one table on two tills: the first attaches a loyalty customer and asks a manager for a
 * lower total, while the second must show the new price before payment and an empty table after
 * it.
 */
import { button, changeSettings, expect, keys, pins, signIn, table, tap, test, unlock } from './fixtures.ts';

test('a guest with a card gets a discount that a manager allows, and pays what everybody sees', async ({
  page,
  other,
  backend,
}) => {
  await signIn(other);
  await unlock(other, pins.cashier);
  await signIn(page);
  await unlock(page);
  await changeSettings(page, backend, { cancel_send_notice: true });
  // The answer is laid ready before the request is sent, so the manager agrees as soon as it
  // arrives.
  await backend.control('manager', { answer: 'yes' });
  await table(page, 'Masa 4').click();

  await button(page, 'Customer').click();
  await tap(page, ...keys('5325550130'), 'Attach to table', 'OK');
  await expect(page.getByRole('button', { name: 'Loyalty Customer Nazlı Y.' })).toBeVisible();

  await button(page, 'Apply Discount').click();
  await page.getByRole('tab', { name: 'New total' }).click();
  // The till works out the discount from the new total: 2,170.00 less 2,000.00 gives the 170.00 on
  // the button.
  await tap(page, ...keys('2000'), 'Memnuniyetsizlik', 'Apply ₺170.00 discount');
  await tap(page, 'Send notification');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.locator('app-basket-summary')).toContainText('₺2,000.00');
  await page.goBack();
  await expect(table(other, 'Masa 4')).toContainText('2,000');

  await table(page, 'Masa 4').click();
  await button(page, 'Cash').click();
  await expect(table(other, 'Masa 4')).toContainText('Empty');
  const { bookings } = await backend.control<{ bookings: { total_price: number }[] }>('ledger');
  // The last booking is the one just paid, and it carries the reduced total.
  expect(bookings.at(-1)?.total_price).toBe(2000);
});
