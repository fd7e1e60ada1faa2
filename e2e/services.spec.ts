import type { Page } from '@playwright/test';
import { rightKey } from '../local-server/outside-services.ts';
import { Backend, expect, follow, signIn, test, unlock } from './fixtures.ts';

test('a Pavo terminal is added, paired with its code, and takes a payment', async ({ page, backend }) => {
  test.slow();
  await backend.control('devices/pavo-cloud', { on: true, trouble: 'not paired' });
  // Starts without any terminal, so the payment at the end can only go through the one added here.
  await backend.control('settings', { pavo: false, pavo_terminals: [] });
  await open(page, 'pavo');
  await page.getByRole('switch', { name: 'Pavo' }).click();
  await replaceKey(page, 'wrong');
  await add(page, { 'Device name': 'Kasa', 'Registry number': 'PAV0000457' });

  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect(page.getByRole('alert')).toHaveText('Pavo API anahtarını tanımıyor.');
  await replaceKey(page, rightKey);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect(page.getByText(/^\d{6}$/)).toBeVisible();
  const complete = page.getByRole('button', { name: 'Complete pairing' });
  // Pressed too early on purpose: the code is shown, but the device has not confirmed it yet. The
  // next call to the backend does that, and the same button then succeeds.
  await complete.click();
  await expect(page.getByRole('alert')).toContainText("isn't confirmed yet");
  await backend.control('devices/pavo-cloud/act', {});
  await complete.click();
  await expect(page.getByText('Registered')).toBeVisible();

  // The guest pays from now on, which `payByCard()` relies on.
  await backend.control('devices/pavo-cloud', { guest: 'pays' });
  await payByCard(page, backend);
});

test('an Ingenico device is found behind its bridge, answers, and prints the receipt of a payment', async ({
  page,
  backend,
}) => {
  test.slow();
  // The answer tells where the bridge listens, as `host:port`. The form takes only the host, so
  // the part from the colon on is cut off below.
  const { settings } = await backend.control<{ settings: { ingenico_terminals: { ip: string }[] } }>(
    'devices/ingenico',
    { on: true, guest: 'pays' },
  );
  await backend.control('settings', { ingenico: false, ingenico_terminals: [] });
  await open(page, 'ingenico');
  await page.getByRole('switch', { name: 'Ingenico' }).click();
  await add(page, { 'Device name': 'Kasa', 'IP address': settings.ingenico_terminals[0]!.ip.split(':')[0]! });
  await expect(page.getByText('Device connected. 3 departments (VAT) defined.')).toBeVisible();
  await payByCard(page, backend);
});

test('Reztoran lets the business in with the right password, and sends its orders', async ({
  page,
  backend,
}) => {
  await open(page, 'reztoran');
  await signInThere(page, 'Reztoran e-posta veya şifreyi tanımıyor.');
  // An order sent only after the sign-in shows that the connection works, and not just that the
  // password was accepted.
  await backend.control('platforms/reztoran/order', { guest: 'Ayşe Demir' });
  await expect(page.locator('app-order-toast')).toContainText('Ayşe Demir');
});

test('Qapera gets all products while somebody works elsewhere', async ({ page }) => {
  await open(page, 'qapera');
  await page.getByRole('switch', { name: 'Qapera' }).click();
  await page.getByLabel('Location API').fill('7');
  await signInThere(page, 'Qapera authentication failed.');
  await page.getByRole('button', { name: 'Send all' }).click();
  // Leaves the page while the products are still being sent. The card with the progress has to
  // stay in view on the other screen and reach the end there.
  await follow(page, '/settings');
  const card = page.getByRole('region').filter({ hasText: 'Qapera sync center' });
  await expect(card).toContainText('Completed');
  await expect(card).toContainText('0 items pending');
  await card.getByRole('button', { name: 'Close' }).click();
  await expect(card).toHaveCount(0);
});

test('the marketplace is tried before it is linked, and the list says so', async ({ page }) => {
  await open(page, 'trendyol_eticaret');
  // Puts the same text in both fields, so a wrong try has both wrong and the next has both right.
  const type = async (key: string) => {
    for (const field of ['API Key', 'API Secret']) await page.getByLabel(field).fill(key);
  };
  await page.getByLabel('Seller ID').fill('1234');
  await type('wrong');
  // Tried before anything is saved, so the refusal is about what stands in the fields.
  await page.getByRole('button', { name: 'Test connection' }).click();
  await expect(page.getByText('Trendyol API bilgilerini kabul etmedi.')).toBeVisible();
  await type(rightKey);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Trendyol E-Ticaret settings saved.')).toBeVisible();
  await expect(page.getByLabel('API Key')).toHaveValue('');
  await follow(page, '/settings/integrations');
  await expect(page.getByRole('link', { name: /Trendyol E-Ticaret/ })).toContainText('Connected');
});

test('the keys of Ticari1 reach the server, and stay on no till', async ({ page, backend }) => {
  await open(page, 'ticari_one');
  await page.getByRole('switch', { name: 'Ticari1 integration' }).click();
  await replaceKey(page, rightKey);
  await page.getByRole('button', { name: /^Customer ID/ }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('88');
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: /^Customer ID/ })).toContainText('88');
  // Earlier changes on this page may have been saved by requests of their own, so the last one
  // counts. `toMatchObject` lets it carry other settings as well.
  const saves = (await backend.requests()).filter(({ path }) => path === '/rest/update_settings');
  expect(saves.at(-1)!.body).toMatchObject({
    settings: { ticari_one_entegrasyon_login: { api_key: rightKey, customer_id: '88' } },
  });
  // Looks through the whole storage as one text, so the key would be found under whatever name it
  // was kept.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain(rightKey);
});

/**
 * The till has to be signed in and unlocked before the settings can be reached.
 */
async function open(page: Page, service: string): Promise<void> {
  await signIn(page);
  await unlock(page);
  await follow(page, `/settings/integrations/${service}`);
}

/**
 * Returns only when the dialog has closed, so the next step does not press a button behind it.
 * `window` is the dialog here, not the browser's global.
 */
async function replaceKey(page: Page, key: string): Promise<void> {
  const window = page.getByRole('dialog', { name: 'API Key' });
  await page.getByRole('button', { name: /^API Key/ }).click();
  await window.getByLabel('API Key').fill(key);
  await window.getByRole('button', { name: 'Save' }).click();
  await expect(window).toHaveCount(0);
}

/** Adds a terminal with these fields. */
async function add(page: Page, fields: Record<string, string>): Promise<void> {
  const window = page.getByRole('dialog', { name: 'Add device' });
  await page.getByRole('button', { name: 'Add device' }).click();
  // The names are the labels in the dialog, so a misspelt one waits until the test runs out of
  // time.
  for (const [name, text] of Object.entries(fields)) await window.getByLabel(name).fill(text);
  await window.getByRole('button', { name: 'Save' }).click();
  await expect(window).toHaveCount(0);
}

/** With a wrong password first, to which the service says what is expected. */
async function signInThere(page: Page, refusal: string): Promise<void> {
  const connect = page.getByRole('button', { name: 'Sign in and connect' });
  // The address stays in its field after the refusal; only the password is typed again.
  await page.getByLabel('Email').fill('lale@demo.test');
  await page.getByLabel('Password', { exact: true }).fill('wrong');
  await connect.click();
  await expect(page.getByRole('alert')).toHaveText(refusal);
  await page.getByLabel('Password', { exact: true }).fill(rightKey);
  await connect.click();
  await expect(page.getByText('Connection active')).toBeVisible();
}

/**
 * Needs a device whose guest pays, and a ledger without charges: the last line expects this 590 to
 * be the only one.
 */
async function payByCard(page: Page, backend: Backend): Promise<void> {
  const table = page.getByRole('button', { name: /^Masa 2\b/ });
  await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  await follow(page, '/orders/table');
  // Waits for the order's 590 to reach the table, as the order comes from the backend and not from
  // this page.
  await table.filter({ hasText: '590' }).click();
  await page.getByRole('button', { name: 'Credit Card' }).click();
  // The device prints, and the server books it: that takes a busy machine its time.
  await expect(table).toContainText('Empty', { timeout: 25_000 });
  const { charges } = await backend.control<{ charges: { amount: number }[] }>('ledger');
  expect(charges.map(({ amount }) => amount)).toEqual([590]);
}
