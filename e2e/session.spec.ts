/*
 * Drives a till in the browser through the life of a session: sign-in, PIN, reload, expiry,
 * sign-out and forced logout, while the backend or the network misbehaves. A test first signs the
 * owner in and unlocks with a PIN, then has backend.control make the server fail or send an event,
 * or uses Playwright routes to change what the browser receives. What matters is the state
 * afterwards: which page is open, who is signed in, what is still on the screen. Routes and faults
 * are set before the step they should disturb, and lifted before the till is expected to recover.
 */
import type { Page, Route } from '@playwright/test';
import { changeSettings, expect, follow, owner, pins, signIn, test, unlock } from './fixtures.ts';

test('a signed-in till opens again after a reload, also while the server is gone', async ({
  page,
  backend,
}) => {
  await signIn(page);
  await unlock(page);
  await page.reload();
  await expect(page).toHaveURL(/\/login\/personel/);

  // Refusing /auth/me means the reload has to reach the PIN screen from what the till kept,
  // without the server confirming the session.
  await backend.control('faults', { method: 'GET', path: '/auth/me', times: 50, kind: 'refuse' });
  await page.reload();
  await expect(page).toHaveURL(/\/login\/personel/);
  await unlock(page, pins.waiter);
});

test('a till opens while the server hangs, and each window belongs to who unlocked it', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page);
  await unlock(page, pins.manager);
  const initials = (window: Page) => window.locator('.initials').first().innerText();
  const manager = await initials(page);

  // The answers are held back for 20 seconds, so the second window should open from what the first
  // one left in the shared browser context.
  for (const path of ['/auth/me', '/menu/get', '/menu/version'])
    await backend.control('faults', { method: 'GET', path, times: 9, kind: 'delay', delayMs: 20_000 });
  const second = await context.newPage();
  await second.goto('/');
  for (const digit of pins.waiter) await second.getByRole('button', { name: digit, exact: true }).click();
  await expect(second).toHaveURL(/\/orders\/table/);
  // Both windows share one storage, yet the waiter's PIN in the second must not change whose
  // initials the first one shows.
  expect(await initials(second)).not.toBe(manager);
  expect(await initials(page)).toBe(manager);

  await backend.control('reset', { size: 'demo' });
  await page
    .getByRole('button', { name: /account/i })
    .first()
    .click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  // Nobody touches the second window here; signing out in the first has to reach it.
  await expect(second).toHaveURL(/\/login$/);
});

test('a sign-in page of the network in place of every answer leaves the till signed in', async ({
  page,
  backend,
}) => {
  await signIn(page);
  await unlock(page);
  // Status 200 makes this look like success, so the till can tell it from a real answer only by
  // its content.
  await page.route(`${backend.url}/**`, (route) =>
    route.fulfill({ status: 200, contentType: 'text/html', body: '<h1>Your session expired. Sign in.</h1>' }),
  );
  await page.reload();
  await unlock(page, pins.waiter);
  await page.unroute(`${backend.url}/**`);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.getByRole('button', { name: /Masa 1/ }).first()).toBeVisible();
});

test('an expired token is renewed unnoticed', async ({ page, backend }) => {
  await signIn(page);
  // The token expires between sign-in and unlock, so the requests after the PIN are the first to
  // meet it.
  await backend.control('tokens', { expireNow: true });
  await unlock(page);
  await expect
    .poll(async () => (await backend.requests()).some((request) => request.path === '/auth/refresh'))
    .toBe(true);
  await expect(page.getByText('went wrong')).toHaveCount(0);
  await expect(page).toHaveURL(/\/orders\/table/);
});

test('a forced logout says why and asks for the owner again', async ({ page, backend }) => {
  await signIn(page);
  await unlock(page);
  await backend.control('emit', { event: 'force_logout', payload: { reason: 'closed by admin' } });
  await expect(page.getByText('Your session was closed by an administrator')).toBeVisible();
  await expect(page).toHaveURL(/\/login$/);
  // This reads the storage once, without retrying, so it comes after the checks that wait for the
  // logout to finish.
  expect(await page.evaluate(() => localStorage.getItem('access_token'))).toBeNull();
});

test('guests’ names leave the screens of an ended session, whatever is left of the sign-in page', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page);
  // Recognises the sign-in chunk by its content, because its file name does not tell: the one that
  // mentions app-login is cut off, the others pass unchanged.
  const isSignInPage = async (route: Route) => {
    const answer = await route.fetch();
    return (await answer.text()).includes('app-login') ? route.abort() : route.fulfill({ response: answer });
  };
  // One tab has the page already, the other one comes too late for it.
  const late = await context.newPage();
  await late.route(/chunk-/, isSignInPage);
  const tabs = [page, late];
  for (const tab of tabs) {
    await tab.goto('/');
    await unlock(tab);
    await follow(tab, '/customers');
    await expect(tab.getByRole('link', { name: 'View Details' }).first()).toBeVisible();
  }
  // What is fetched ahead gives way to the first screens for some seconds.
  await page.waitForTimeout(4500);
  // From here on this tab gets no further chunk, so its sign-in form has to come from what it has
  // already loaded.
  await page.route(/chunk-/, (route) => route.abort());
  const isPage = (url: URL) => url.pathname === '/';
  // Without its document the late tab cannot save itself by reloading either, yet the customers'
  // screen must go.
  await late.route(isPage, (route) => route.abort());

  await backend.control('emit', { event: 'force_logout', payload: { reason: 'closed by admin' } });
  await expect(page.getByLabel('Email', { exact: true })).toBeVisible();
  await expect(late.locator('.screen')).toHaveCount(0);
  await late.unrouteAll();
  await expect(late.getByLabel('Email', { exact: true })).toBeVisible();
});

test('a screen that did not arrive comes after a refresh, which waits for the network', async ({ page }) => {
  const settings = page.getByRole('link', { name: 'Settings' });
  const printers = page.locator('a[href="/settings/printers"]');
  await signIn(page);
  await unlock(page);
  await settings.click();
  await expect(printers).toBeVisible();

  const isCut = (url: URL) => url.pathname === '/' || url.pathname.includes('chunk-');
  await page.route(isCut, (route) => route.abort());
  await printers.click();
  await expect(page.getByText('Part of the app did not load.')).toBeVisible();
  const refresh = page.getByRole('button', { name: 'Refresh' });
  // The wait starts before the click, as a request that failed earlier would be missed.
  const asked = page.waitForEvent('requestfailed', (request) => new URL(request.url()).pathname === '/');
  await refresh.click();
  await asked;

  await page.unroute(isCut);
  await refresh.last().click();
  await unlock(page);
  await settings.click();
  await printers.click();
  await expect(page).toHaveURL(/\/settings\/printers$/);
});

test('a wrong password is refused and keeps what was typed', async ({ page }) => {
  await page.goto('/');
  // Typed key by key with a leading blank; the field must end up holding the address without it.
  await page.getByLabel('Email', { exact: true }).pressSequentially(` ${owner.email}`);
  await page.getByLabel('Password', { exact: true }).fill('wrong');
  await page.keyboard.press('Enter');
  await expect(page.getByText("Couldn't sign in.")).toBeVisible();
  await expect(page.getByLabel('Email', { exact: true })).toHaveValue(owner.email);
});

test('the words follow the trade of the business without a reload', async ({ page, backend }) => {
  await signIn(page);
  await unlock(page);
  const tables = page.getByRole('navigation').getByText('Tables');
  await expect(tables).toBeVisible();

  await changeSettings(page, backend, { ui_business_sector: 'beauty_salon' });

  await expect(page.getByRole('navigation').getByText('Chairs')).toBeVisible();
  await expect(tables).toHaveCount(0);
});
