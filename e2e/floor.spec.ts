/*
 * Works the tables on the drawn floor plan instead of the tiles: opening, locks, menus, payment, a
 * colleague's changes and a pinch on a phone. Each test starts with `openPlan` and finds its
 * tables by name through the shared `table`. A second till, held-back requests or direct calls to
 * the server play the part of everyone else. The phone test opens a browser context of its own and
 * has to close it.
 */
import type { Page } from '@playwright/test';
import { expect, longPress, pins, signIn, table, tap, test, unlock } from './fixtures.ts';

test('whatever a tile does, its table on the plan does too', async ({ page, other }) => {
  await openPlan(page);
  await signIn(other);
  await unlock(other, pins.waiter);

  // A free table asks for its guests, by mouse and by keyboard.
  await table(page, 'Masa 2').click();
  await tap(page, 'one more', 'OK');
  await expect(page.getByRole('heading', { name: 'Masa 2' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  // Going back without an order has left the table free, so the guests are asked for again, this
  // time by keyboard.
  await table(page, 'Masa 2').press('Enter');
  await tap(page, 'Close');

  // A colleague's table is left alone, until its lock is reset.
  await table(other, 'Masa 1').click();
  await expect(other.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
  // Waits until the lock has reached this till; a click before that could still open the table.
  await expect(table(page, 'Masa 1')).toContainText('in use');
  await table(page, 'Masa 1').click();
  await expect(page.getByText('Someone else is working on this table')).toBeVisible();
  await table(page, 'Masa 6').click({ button: 'right' });
  await tap(page, 'Reset Lock');
  await expect(table(page, 'Masa 6')).toContainText('Active check');

  await longPress(page, table(page, 'Masa 4'));
  await tap(page, 'Cash');
  // The tile passes through 'Closed' on its way to 'Empty', so the two must be checked in this
  // order.
  await expect(table(page, 'Masa 4')).toContainText('Closed');
  await expect(table(page, 'Masa 4')).toContainText('Empty');

  // What is made for the moment stands beside the plan.
  await page.getByRole('button', { name: 'Add Table' }).click();
  await tap(page, 'Save');
  const chip = page
    .getByRole('group', { name: 'Not on the plan' })
    .getByRole('button', { name: /^Table 11/ });
  await chip.click({ button: 'right' });
  await tap(page, 'Delete Table');
  await expect(chip).toHaveCount(0);
});

test('a menu goes with the tables when another one opens behind it', async ({ page, backend }) => {
  await openPlan(page);
  const { promise: slowServer, resolve: answer } = Promise.withResolvers<void>();
  // Set up only after `openPlan`, whose own requests would otherwise hang. Every request to the
  // server now waits until `answer` is called.
  await page.route(`${backend.url}/**`, async (route) => {
    await slowServer;
    await route.continue();
  });
  await table(page, 'Masa 3').click();
  // Masa 3 is still waiting for the server, so the plan stays in front and a menu can open on it.
  await table(page, 'Masa 4').click({ button: 'right' });
  await expect(page.getByRole('dialog', { name: 'Masa 4' })).toBeVisible();
  answer();
  await expect(page.getByRole('heading', { name: 'Masa 3' })).toBeVisible();
  // The menu of Masa 4 must not stay open over Masa 3.
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a plan that a colleague changes is there at once', async ({ page, backend }) => {
  await openPlan(page);
  await page.evaluate(async (url) => {
    const { rest_id } = JSON.parse(localStorage.getItem('user')!);
    const headers = {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${localStorage.getItem('access_token')}`,
    };
    const get = (path: string) => fetch(`${url}${path}`, { headers }).then((answer) => answer.json());
    const rooms = await get(`/saloon/get_saloons?rest_id=${rest_id}`);
    // The first room is the one that the plan shows after unlocking.
    const saloon_id = rooms.data[0]._id;
    const { data } = await get(`/floor_plan/get?saloon_id=${saloon_id}&rest_id=${rest_id}`);
    // The current version goes along as the base, and all tables are taken off the plan.
    const body = JSON.stringify({
      rest_id,
      saloon_id,
      base_version: data.version,
      plan: { ...data, tables: [] },
    });
    await fetch(`${url}/floor_plan/save`, { method: 'POST', headers, body });
  }, backend.url);
  await expect(table(page, 'Masa 1')).toBeVisible();
  // Nothing was reloaded: the change came by itself, and a table without a place moves to this
  // group instead of vanishing.
  await expect(page.getByRole('group', { name: 'Not on the plan' })).toContainText('Masa 1');
});

test('fingers find their table on a phone', async ({ browser, baseURL }) => {
  const viewport = { width: 360, height: 740 };
  // Touch can only be switched on when a context is created, so the usual `page` will not do.
  const context = await browser.newContext({ baseURL, viewport, hasTouch: true });
  const page = await context.newPage();
  await openPlan(page);
  const before = (await table(page, 'Masa 5').boundingBox())!;
  const session = await context.newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart = 0) => {
    const [x, y] = [before.x + before.width / 2, before.y + before.height / 2];
    // Two fingers lie left and right of the table's middle, and their ids tell them apart from
    // event to event. With 0 there are none, as the end of a touch needs.
    const touchPoints = apart ? [-apart, apart].map((aside, id) => ({ x: x + aside, y, id })) : [];
    return session.send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  await touch('touchStart', 30);
  // The fingers go from 60 to 120 pixels apart, twice the distance, hence the 200 %.
  for (const apart of [40, 50, 60]) await touch('touchMove', apart);
  await touch('touchEnd');
  await expect(page.getByText('200%')).toBeVisible();
  // A little less than double is accepted for the width.
  expect((await table(page, 'Masa 5').boundingBox())!.width).toBeGreaterThan(1.8 * before.width);
  await table(page, 'Masa 5').tap();
  await tap(page, 'one more', 'OK');
  await page.getByRole('button', { name: 'Back' }).tap();
  // The zoom has survived going into the table and back.
  await expect(page.getByText('200%')).toBeVisible();
  await context.close();
});

async function openPlan(page: Page): Promise<void> {
  await signIn(page);
  await unlock(page);
  await page.getByRole('button', { name: 'Floor plan', exact: true }).click();
  // Tests measure and click at once, so the plan has to be visible first.
  await expect(page.getByRole('group', { name: 'Floor plan' })).toBeVisible();
}
