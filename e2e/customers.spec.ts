/*
 * Checks the customer book from two sides: two tills that create, change and delete the same
 * customer, and a check charged to a firm that is added during payment. The first test interleaves
 * its steps so that each till works with data the other has just changed. The second makes one
 * answer of the server incomplete before it lets a firm be added properly, and then compares the
 * booking with the debt shown in the book.
 */
import type { Page } from '@playwright/test';
import { type Backend, expect, pins, signIn, tap, test, unlock } from './fixtures.ts';

async function openBook(page: Page): Promise<void> {
  await signIn(page);
  await unlock(page, pins.manager);
  await page.getByRole('link', { name: 'Customers' }).click();
}

const search = (page: Page, text: string) => page.getByRole('searchbox').fill(text);
/**
 * The last dialog is the topmost when one opens over another, as the form for a new firm does over
 * the payment.
 */
const dialog = (page: Page) => page.getByRole('dialog').last();

test('two tills keep one customer in the book, from the first call to the last', async ({ page, other }) => {
  test.slow(); // Two tills sign in.
  for (const till of [page, other]) await openBook(till);

  await page.getByRole('button', { name: 'Add Customer' }).click();
  await dialog(page).getByLabel('First Name').fill('Leyla');
  await dialog(page).getByLabel('Phone').fill('5301112233');
  await dialog(page).getByLabel('Full Address').fill('Bankalar Cad. 7');
  await tap(page, 'Save');
  await expect(page.locator('aside')).toContainText(/Leyla\s*5301112233\s*Bankalar Cad\. 7/);

  await search(other, 'leyla');
  await expect(other.locator('aside')).toContainText('Leyla');
  await other.getByRole('link', { name: 'View Details' }).click();

  // Both change her at once, each another thing.
  await page.locator('aside').getByRole('button', { name: 'Edit' }).click();
  // This form does not let the phone be changed, so the two tills edit different fields: the last
  // name here, the phone on the page with the details.
  await expect(dialog(page).getByLabel('Phone')).toBeDisabled();
  await dialog(page).getByLabel('Last Name').fill('Aksu');
  await other.getByRole('button', { name: 'Edit Basic Customer Info' }).click();
  await other.getByLabel('Phone').fill('5304445566');
  await other.getByRole('button', { name: 'Save' }).click();
  // The other till's change has to be saved first. The form here was opened before it and still
  // holds the old phone, which its own save must not bring back.
  await expect(other.locator('app-customer-card')).toContainText('5304445566');
  await tap(page, 'Save');
  await expect(page.locator('aside')).toContainText(/Leyla Aksu\s*5304445566/);

  await other.getByRole('button', { name: 'Edit Addresses' }).click();
  await other.getByLabel('Full Address').fill('Yeni Çarşı Cad. 12');
  await other.getByRole('button', { name: 'Save' }).click();
  await expect(other.locator('app-customer-card')).toContainText(
    /Leyla Aksu\s*5304445566\s*Yeni Çarşı Cad\. 12/,
  );

  await other.getByRole('button', { name: 'Delete' }).click();
  await tap(other, 'Delete');
  await expect(other).toHaveURL(/\/customers$/);
  await search(other, 'leyla');
  await expect(other.getByText('No customers found')).toBeVisible();
  // This till still shows the customer the other one has deleted; trying to edit her has to end in
  // a message.
  await page.locator('aside').getByRole('button', { name: 'Edit' }).click();
  await expect(page.getByText('Customer could not be found.')).toBeVisible();
});

/** Fills in a firm that shall pay at the end of the month. */
async function addFirm(page: Page, name: string): Promise<void> {
  await tap(page, /^New$/);
  const form = dialog(page);
  await form.getByRole('button', { name: 'Legal Entity' }).click();
  for (const [label, text] of Object.entries({
    Company: name,
    'Tax ID': '0012345678',
    'Tax Office': 'Beyoğlu',
    City: 'İstanbul',
    District: 'Şişli',
  }))
    await form.getByLabel(label).fill(text);
  await tap(page, 'Save');
  // One dialog is left: the form has closed, and the payment beneath it is still open.
  await expect(page.getByRole('dialog')).toHaveCount(1);
}

const bookings = async (backend: Backend) =>
  (await backend.control<{ bookings: { customer_id?: string; total_price: number }[] }>('ledger')).bookings;

test('a new firm owes the check for which it was written into the book, and nobody else does', async ({
  page,
  backend,
}) => {
  await signIn(page);
  await unlock(page, pins.manager);
  await page.getByRole('button', { name: /^Masa 1\b/ }).click();
  await page.getByRole('button', { name: 'Other', exact: true }).click();
  await tap(page, /^Account/);
  const charge = page.getByRole('button', { name: 'Charge to account' });

  // The server says yes, but not whom it has added.
  await backend.control('faults', {
    method: 'POST',
    path: '/customer/new',
    status: 200,
    body: { status: true },
  });
  await addFirm(page, 'Boğaz Yapı A.Ş.');
  // As long as it is not known who owes the money, the check cannot be charged to anyone.
  await expect(charge).toBeDisabled();

  await addFirm(page, 'Pera Sanat Ltd. Şti.');
  await expect(page.getByRole('dialog')).toContainText(/Selected Customer\s*Pera Sanat Ltd\. Şti\./);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/orders\/table/);
  // The array has to match in length too, so there is exactly one booking, for the full 1,845.50
  // and with a customer.
  expect(await bookings(backend)).toMatchObject([{ customer_id: expect.any(String), total_price: 1845.5 }]);

  await page.getByRole('link', { name: 'Customers' }).click();
  await page.getByRole('button', { name: /^Account \(/ }).click();
  await search(page, 'pera');
  // The s flag lets the dot cross line breaks between the name and the debt, which equals the one
  // booking.
  await expect(page.locator('aside')).toContainText(/Pera Sanat.*Total Debt\s*₺1,845\.50/s);
});
