/*
 * Takes two tills of one new business through the settings: a change made on the first has to
 * appear on the second, which has the same page open. openBusiness creates the business over HTTP,
 * signIn and unlock bring both tills to their tables, and open moves both to the next settings
 * page. The order matters, since the person added at the start unlocks the second till at the end.
 */
import type { Page } from '@playwright/test';
import { type Backend, expect, follow, tap, test } from './fixtures.ts';

const account = { email: 'zoe@bar.test', password: 'secret1', first_name: 'Zoe', kvkk_accepted: true };

test('a new owner arranges everything, and the second till follows', async ({ page, other, backend }) => {
  await openBusiness(backend);
  for (const till of [page, other]) {
    await signIn(till);
    await unlock(till, '2468');
  }
  const open = async (name: string | RegExp) => {
    await page.getByRole('link', { name: 'Settings' }).click();
    await page.getByRole('link', { name }).click();
    // A click returns before the page has changed, so the address is read only once it lies below
    // /settings/; the second till is sent to that same path.
    await expect(page).toHaveURL(/\/settings\/.+/);
    await follow(other, new URL(page.url()).pathname);
  };

  await open(/^Restaurant/);
  await page.getByRole('button', { name: 'Add Staff' }).click();
  // A locator looks the dialog up anew at each use, so this one also serves the dialogs of the
  // later pages.
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Name or username').fill('Alex');
  // Typed with a space and a letter; unlocking with 1357 at the end works only if the field keeps
  // just the digits.
  await dialog.getByLabel('PIN').fill('13 57a');
  await tap(page, 'Waiter', 'Add Staff');
  await expect(other.getByRole('button', { name: /Alex 7 \/ 27/ })).toBeVisible();
  await page.getByRole('button', { name: /Alex/ }).click();
  await dialog.getByLabel('Name or username').fill('Alexandra');
  await tap(page, 'Save');
  await expect(other.getByRole('button', { name: /Alexandra 7 \/ 27/ })).toBeVisible();

  await open(/^Saloon & Tables/);
  await page.getByRole('button', { name: 'New Saloon' }).click();
  await dialog.getByLabel('Room name').fill('Terrace');
  await page.keyboard.press('Enter');
  // The click waits for the new room to arrive and also chooses it here, before its table is
  // looked for on this till.
  await other.getByRole('button', { name: 'Terrace' }).click();
  await page.getByRole('button', { name: 'Terrace' }).click();
  await page.getByRole('button', { name: 'New Desk' }).click();
  await dialog.getByLabel('Table name').fill('T 1');
  await page.keyboard.press('Enter');
  await expect(other.getByRole('cell', { name: 'T 1', exact: true })).toBeVisible();

  await open(/^Payment methods/);
  await page.getByRole('button', { name: /Button 2/ }).click();
  await tap(page, 'Havale');
  await expect(other.getByRole('button', { name: /Button 2 Havale/ })).toBeVisible();
  await page.getByRole('switch', { name: 'Havale' }).click();
  await expect(other.getByText('the button is hidden in the cart')).toBeVisible();

  await open(/^Printers/);
  await page.getByRole('button', { name: 'Add printer' }).click();
  await dialog.getByLabel('Printer name').fill('Kitchen');
  await dialog.getByLabel('IP').fill('192.168.1.40');
  await tap(page, 'Add');
  await expect(other.getByRole('button', { name: 'Kitchen 192.168.1.40' })).toBeVisible();

  await open(/^Reasons & notes/);
  await page.getByRole('button', { name: /^Comp / }).click();
  await page.getByRole('button', { name: 'Add reason' }).click();
  await dialog.getByLabel('Reason').fill('Birthday');
  await page.keyboard.press('Enter');
  await other.getByRole('button', { name: /^Comp / }).click();
  await expect(other.getByRole('button', { name: /^Birthday/ })).toBeVisible();

  await open(/^Preferences/);
  await page.getByRole('switch', { name: /^Ask for cover/ }).click();
  // One click has to turn the question off, so the test relies on a new business starting with it
  // on.
  await expect(other.getByRole('switch', { name: /^Ask for cover/ })).not.toBeChecked();

  // Whoever was added a moment ago unlocks the other till, under the PIN of before the new name.
  await other.getByRole('button', { name: 'Lock' }).click();
  await unlock(other, '1357');
  await expect(other.getByRole('button', { name: 'Terrace' }).first()).toBeVisible();
});

/**
 * Has to run before the tills sign in with this account. Registering leaves a code, confirming the
 * email with it gives the access token, and that token creates the business. The PIN set here is
 * the one both tills type first.
 */
async function openBusiness(backend: Backend): Promise<void> {
  const ask = async (path: string, body: object, token = '') => {
    const headers = {
      'Content-Type': 'application/json',
      'Accept-Language': 'en',
      Authorization: `Bearer ${token}`,
    };
    const answer = await fetch(backend.url + path, { method: 'POST', headers, body: JSON.stringify(body) });
    return ((await answer.json()) as { data: { access_token: string } }).data;
  };
  await ask('/auth/register', account);
  // The code comes from the backend's control interface instead of a mailbox; the last entry is
  // taken as that of the registration just made.
  const { code } = (await backend.control<{ code: string }[]>('codes')).at(-1)!;
  const { access_token } = await ask('/auth/verify-email', { email: account.email, code });
  const business = { name: 'Zoe Bar', sector: 'kafe', desk_count: 4, pin: '2468', personnel_name: 'Zoe' };
  await ask('/rest/create', business, access_token);
}

async function signIn(page: Page): Promise<void> {
  await page.goto('/login');
  await page.getByLabel('Email', { exact: true }).fill(account.email);
  await page.getByLabel('Password', { exact: true }).fill(account.password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await expect(page).toHaveURL(/\/login\/personel/);
}

/** A new business has its staff confirm the PIN. */
async function unlock(page: Page, pin: string): Promise<void> {
  await expect(page.getByRole('button', { name: 'Unlock', exact: true })).toBeVisible();
  // The keys go to the page and not to a named field, so the wait for the Unlock button keeps them
  // from being typed too early.
  await page.keyboard.type(pin);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/orders\/table/);
}
