/*
 * Pays with codes held in front of the browser's camera: first a discount and a balance from Kampo
 * close a table together with cash, then a scanned code fills the field of a special discount.
 * showToCamera comes before the step that scans, so the right code is in the picture by then.
 */
import { cameraArgs, showToCamera } from '../tools/camera.ts';
import { expect, pins, signIn, tap, test, unlock } from './fixtures.ts';
import { findChromium } from '../tools/browsers.ts';

// The camera belongs to the way the browser is launched, so these arguments have to be set for the
// file and not within a test.
test.use({ launchOptions: { executablePath: findChromium(), args: cameraArgs } });

test('a colleague’s meal right, a student’s balance and cash pay a table together', async ({
  page,
  backend,
}) => {
  await backend.control('devices/campus', { on: true });
  await showToCamera('KAMPO-1');
  await signIn(page);
  await unlock(page, pins.cashier);
  await page.getByRole('button', { name: /^Masa 1\b/ }).click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Other/, /^Kampo$/, /^Take ₺1,845.50 by Kampo/);

  const campus = page.getByRole('dialog', { name: 'Kampo Discount' });
  await expect(campus).toContainText(/Deniz Arslan\s*Awaiting confirmation\s*₺35.00/);
  await tap(page, 'Confirm Kampo (1 person)');
  await expect(campus).toContainText(/Deniz Arslan\s*Discount applied/);
  await showToCamera('KAMPO-3');
  await tap(page, 'Scan another QR');

  const window = page.getByRole('dialog', { name: 'Take payment' });
  await expect(window).toContainText(/Kampo balance \(bank transfer\)\s*₺40.00/);
  // 1,845.50 less the discount of 35.00 and the 40.00 from the balance leaves 1,770.50 for cash.
  await tap(page, 'Add ₺1,770.50 by Cash', 'Complete payment');
  await expect(page.getByRole('button', { name: /^Masa 1\b/ })).toContainText('Empty');
  const { bookings } = await backend.control<{ bookings: { pays: object; reference: string }[] }>('ledger');
  // The discount is no payment: the single booking holds just the two amounts paid, and the 35.00
  // does not appear in it.
  expect(bookings.map(({ pays }) => pays)).toEqual([{ 0: 1770.5, 16: 40 }]);
});

test('the code of a guest’s card comes from the camera', async ({ page }) => {
  await showToCamera('GOLD-7');
  await signIn(page);
  await unlock(page);
  await page.getByRole('button', { name: /^Masa 1\b/ }).click();
  await page.getByRole('button', { name: 'Apply Discount' }).click();
  await tap(page, /^Special discount/, /^Reztoran/, 'Scan the code with QR');
  await expect(page.getByLabel('Reztoran code')).toHaveValue('GOLD-7');
});
