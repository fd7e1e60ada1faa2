/*
 * Checks that a table is held by one till at a time, and that the other till sees so. The tills
 * are page, which beforeEach unlocks as the cashier, and other, which a test signs in itself when
 * it needs a second one. One till opens, leaves or loses a table, and the test reads the effect on
 * the other: "in use", "Active check" or "Empty" on the table, or a refusal. The last tests need
 * just one till and cover temporary tables, failed loading, keyboard focus and leaving on a slow
 * network.
 */
import type { Page, WebSocketRoute } from '@playwright/test';
import { expect, longPress, pins, signIn, table, test, unlock } from './fixtures.ts';

test.beforeEach(async ({ page }) => {
  await signIn(page);
  await unlock(page, pins.cashier);
});

test('no two tills work on one table', async ({ page, other }) => {
  await signIn(other);
  await unlock(other, pins.waiter);

  await table(other, 'Masa 1').click();
  await expect(other.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
  await expect(other.getByText('Mercimek Çorbası')).toBeVisible();
  await expect(table(page, 'Masa 1')).toContainText('in use');
  await table(page, 'Masa 1').click();
  await expect(page.getByText('Someone else is working on this table (Elif)')).toBeVisible();
  await expect(page).toHaveURL(/orders\/table/);

  await other.getByRole('button', { name: 'Back' }).click();
  // Masa 1 had an order before, so it goes back to its active check and not to empty.
  await expect(table(page, 'Masa 1')).toContainText('Active check');

  // A table that is left without an order is free again, whichever way it is left.
  for (const leave of [() => other.getByRole('button', { name: 'Back' }).click(), () => other.goBack()]) {
    // The second way is the browser's own back, which does not pass through the app's button, yet
    // has to release the table too.
    await seat(other, 'Masa 2');
    await expect(table(page, 'Masa 2')).toContainText('in use');
    await leave();
    await expect(table(page, 'Masa 2')).toContainText('Empty');
  }
});

test('of two tills that tap a table at once, one gets it', async ({ page, other }) => {
  await signIn(other);
  await unlock(other, pins.waiter);
  const tills = [page, other];
  await Promise.all(tills.map((till) => table(till, 'Masa 1').click()));
  // It is not known which till wins, so the counts are sorted: one refusal gives [0, 1] whichever
  // till shows it, and two give [1, 1].
  const refused = async () => {
    const toasts = tills.map((till) => till.getByText('Someone else is working on this table').count());
    return (await Promise.all(toasts)).sort();
  };
  await expect.poll(refused).toEqual([0, 1]);
  await expect.poll(() => tills.filter((till) => till.url().endsWith('/orders/table'))).toHaveLength(1);
});

test('a table that was left without a network is given back once it is there again', async ({
  page,
  other,
}) => {
  await signIn(other);
  await unlock(other, pins.waiter);
  await table(other, 'Masa 1').click();
  await expect(other.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
  await expect(table(page, 'Masa 1')).toContainText('in use');
  await other.context().setOffline(true);
  await other.getByRole('button', { name: 'Back' }).click();
  // The till without a network shows its own table as left at once. The other till can learn of it
  // only after the connection is back.
  await expect(table(other, 'Masa 1')).toContainText('Active check');
  await other.context().setOffline(false);
  await expect(table(page, 'Masa 1')).toContainText('Active check');
});

test('a till that lost its channel is right again by itself', async ({ page, other }) => {
  const channels: WebSocketRoute[] = [];
  let isDown = false;
  // Set before signIn, since a socket that is already open is not routed. While isDown holds, new
  // attempts are closed as well, so the till cannot simply reconnect.
  await other.routeWebSocket(/socket\.io/, (channel) => {
    if (isDown) return void channel.close();
    channel.connectToServer();
    channels.push(channel);
  });
  await signIn(other);
  await unlock(other, pins.waiter);
  await expect(table(other, 'Masa 1')).toBeVisible();

  isDown = true;
  // Closing the open channels after isDown is set leaves no moment in which a reconnect could slip
  // through.
  await Promise.all(channels.map((channel) => channel.close()));
  await table(page, 'Masa 1').click();
  await expect(page.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
  // It has not heard of this, and is told when it asks for the table.
  await expect(table(other, 'Masa 1')).toContainText('Active check');
  await table(other, 'Masa 1').click();
  await expect(other.getByText('Someone else is working on this table')).toBeVisible();

  await page.getByRole('button', { name: 'Back' }).click();
  // With the channel still down, the other till has missed two changes: Masa 1 was released and
  // Masa 4 taken. Both have to be right after the reconnect, for which 20 seconds are allowed.
  await table(page, 'Masa 4').click();
  isDown = false;
  await expect(table(other, 'Masa 4')).toContainText('in use', { timeout: 20_000 });
  await expect(table(other, 'Masa 1')).toContainText('Active check');
});

test('a table whose till went away stays held until its lock is reset', async ({ page, other }) => {
  await signIn(other);
  await unlock(other, pins.waiter);
  await table(other, 'Masa 4').click();
  await expect(table(page, 'Masa 4')).toContainText('in use');
  // The till vanishes without pressing Back, so nothing releases its table; a reload of the other
  // till must not do so either.
  await other.context().close();

  await page.reload();
  await unlock(page);
  await expect(table(page, 'Masa 4')).toContainText('in use');
  await longPress(page, table(page, 'Masa 4'));
  await expect(page.getByRole('dialog')).toContainText('Handled by: Elif');
  await page.getByRole('button', { name: 'Reset Lock' }).click();
  await expect(page.getByText('Table lock reset')).toBeVisible();
  await table(page, 'Masa 4').click();
  await expect(page.getByRole('heading', { name: 'Masa 4' })).toBeVisible();
});

test('of two tills of one person, the one whose lock was reset leaves', async ({ page, other }) => {
  await signIn(other);
  // Same PIN as the first till: a lock belongs to the till, not to the person, so one's own table
  // shows as in use elsewhere.
  await unlock(other, pins.cashier);
  await table(page, 'Masa 1').click();
  await expect(table(other, 'Masa 1')).toContainText('in use');
  await longPress(other, table(other, 'Masa 1'));
  await other.getByRole('button', { name: 'Reset Lock' }).click();
  await table(other, 'Masa 1').click();
  // The first till is not touched after its lock was reset; it has to leave the table by itself.
  await expect(page).toHaveURL(/orders\/table/);
  await expect(table(page, 'Masa 1')).toContainText('in use');
  await expect(other.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
});

test('whoever was reset may stay with unsent products, takes no money, and leaves without them', async ({
  page,
  other,
  backend,
}) => {
  await signIn(other);
  await unlock(other, pins.waiter);
  await table(page, 'Masa 1').click();
  await page.getByRole('searchbox').fill('ayran');
  await page.getByRole('searchbox').press('Enter');
  await longPress(other, table(other, 'Masa 1'));
  await other.getByRole('button', { name: 'Reset Lock' }).click();
  await expect(other.getByText('Table lock reset')).toBeVisible();
  await table(other, 'Masa 1').click();
  // The basket holds an unsent ayran, so the till that lost the table asks before leaving instead
  // of dropping it.
  await expect(page.getByRole('dialog')).toContainText('Leave without it?');
  await page.getByRole('button', { name: 'Stay' }).click();
  await page.getByRole('button', { name: /^Cash/ }).first().click();
  await expect(page.getByText('Someone else is working on this table').first()).toBeVisible();
  // Taking away the one unsent product removes the reason to stay, and the till leaves without
  // another click.
  await page.getByRole('button', { name: 'Ayran: one less' }).last().click();
  await expect(page).toHaveURL(/orders\/table/);
  // A message on the screen would not prove that no money was booked; the backend's list of
  // requests does.
  expect((await backend.requests()).filter(({ path }) => path === '/table/pay_all')).toEqual([]);
  await expect(other.getByRole('heading', { name: 'Masa 1' })).toBeVisible();
});

test('a table for the moment comes and goes', async ({ page }) => {
  await page.getByRole('button', { name: /^Bahçe/ }).click();
  await expect(table(page, 'Bahçe 8')).toBeVisible();
  await page.getByRole('button', { name: 'Add Table' }).click();
  await expect(page.getByRole('textbox', { name: 'Table name' })).toHaveValue('Table 11');
  await page.keyboard.press('Enter');
  await table(page, 'Table 11').click({ button: 'right' });
  await page.getByRole('button', { name: 'Delete Table' }).click();
  await expect(table(page, 'Table 11')).toHaveCount(0);
});

test('a room that does not load says so and can be asked for again', async ({ page, backend }) => {
  // One failure is enough: the room's first request fails, and the one sent by Refresh gets
  // through.
  await backend.control('faults', { method: 'GET', path: '/saloon/get', times: 1 });
  await page.getByRole('button', { name: /^Teras/ }).click();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(table(page, 'Teras 6')).toBeVisible();

  // Here the room loads but opening the table fails, so the table must be given back and the till
  // stay on the list.
  await backend.control('faults', { method: 'GET', path: '/table/get', times: 1 });
  await seat(page, 'Teras 6');
  await expect(table(page, 'Teras 6')).toContainText('Empty');
  await expect(page).toHaveURL(/orders\/table/);
});

test('the keyboard finds its way from room to table and back', async ({ page }) => {
  const room = page.getByRole('button', { name: /^Bahçe .*busy/ });
  await room.press('Enter');
  await expect(table(page, 'Bahçe 2')).toBeVisible();
  await expect(room).toBeFocused();

  // Closing the dialog has to return the focus to the table, because the Enter that follows goes
  // to whatever has it.
  await longPress(page, table(page, 'Bahçe 2'));
  await page.keyboard.press('Escape');
  await expect(table(page, 'Bahçe 2')).toBeFocused();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Back' }).press('Enter');
  await expect(table(page, 'Bahçe 2')).toBeFocused();
});

test('whoever leaves a table does not wait for a network that is gone', async ({ page, backend }) => {
  await seat(page, 'Masa 2');
  await expect(page.getByRole('heading', { name: 'Masa 2' })).toBeVisible();
  // The answer takes 4000 ms but the list has to appear within 3500 ms, so a till that waits for
  // it fails.
  await backend.control('faults', { method: 'GET', path: '/table/get', kind: 'delay', delayMs: 4000 });
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/orders\/table/, { timeout: 3500 });
  await expect(table(page, 'Masa 2')).toContainText('Empty');
});

/** Opens a free table for one guest. Wet fingers tap twice. */
async function seat(till: Page, name: string): Promise<void> {
  await table(till, name).click();
  // The mouse still rests where the table was clicked, so this second tap hits whatever has opened
  // there and must neither close it nor change the number of guests.
  await till.mouse.down({ clickCount: 2 });
  await till.mouse.up({ clickCount: 2 });
  await till.getByRole('button', { name: 'one more' }).click();
  await till.getByRole('button', { name: 'OK' }).click();
}
