/*
 * Follows one debt from the table to its payment: an order of 590 is charged to a customer's
 * account, then paid from her page at a card terminal that charges but does not answer. The ledger
 * is read before and after the card payment, to prove that the money was taken once and the
 * booking is settled.
 */
import { changeSettings, expect, pins, signIn, tap, test, unlock } from './fixtures.ts';

interface Ledger {
  charges: { amount: number }[];
  bookings: { is_paid?: boolean }[];
}

test('a customer eats on account, and pays later at a terminal whose answer gets lost', async ({
  page,
  backend,
}) => {
  test.setTimeout(90_000);
  const table = page.getByRole('button', { name: /^Masa 2\b/ });
  const terminal = (how: object) => backend.control('devices/pavo-terminal', how);
  await signIn(page);
  await terminal({ on: true, guest: 'pays' });
  await changeSettings(page, backend, { pavo_cari_yonlendir: true });
  await unlock(page, pins.manager);

  await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  // Filtering by the amount makes the click wait until the guest's order has reached the table.
  await table.filter({ hasText: '590' }).click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Account/);
  await page.getByRole('dialog').getByRole('searchbox').fill('ayşe');
  await expect(page.getByRole('dialog')).toContainText(/Selected Customer\s*Ayşe Yılmaz/);
  await tap(page, 'Charge to account');
  await expect(table).toContainText('Empty');
  // Taken before the terminal is used for the debt, so that earlier charges can be cut off the
  // list at the end.
  const { charges: before } = await backend.control<Ledger>('ledger');

  await page.getByRole('link', { name: 'Customers' }).click();
  await page.getByRole('searchbox').fill('ayşe yılmaz');
  await page.locator('aside').filter({ hasText: 'Ayşe Yılmaz' }).getByRole('link').click();
  await page.getByRole('button', { name: 'Orders', exact: true }).click();
  await page.getByRole('button', { name: 'Pay ₺590.00' }).click();
  // The trouble starts only now, with the payment window open, so that it strikes this payment
  // alone.
  await terminal({ trouble: 'charges without an answer' });
  await tap(page, 'Credit Card', 'Complete Payment');

  const history = page.locator('app-customer-debts');
  await expect(history).toContainText('Paid', { timeout: 20_000 });
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.locator('dl', { hasText: 'Total Debt' }).first()).toContainText(/Total Debt\s*₺0\.00/);
  const { charges, bookings } = await backend.control<Ledger>('ledger');
  // Exactly one new charge may be left after the cut; a payment tried again after the lost answer
  // would add a second 590.
  expect(charges.slice(before.length)).toMatchObject([{ amount: 590 }]);
  expect(bookings).toMatchObject([{ is_paid: true }]);
});
