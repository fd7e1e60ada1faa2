/*
 * Drives the printer settings through a page that believes it runs in the desktop application.
 * `openAsDesktop()` has to come first in each test, since it plants the fake desktop interface
 * before the page loads and ends on a list of three printers. From there one test adds and renames
 * printers by hand, and the other changes the list from outside while a dialog is open.
 */
import type { Page } from '@playwright/test';
import { changeSettings, expect, follow, signIn, test, unlock } from './fixtures.ts';

test('a printer on a cable joins the list, and the drawer follows its printer', async ({ page }) => {
  await openAsDesktop(page);

  await page.getByRole('button', { name: 'Add printer' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  // What was wrong has the focus, also a name that another printer has.
  await page.keyboard.type('bar');
  // With an address filled in, only the name is still wrong: `bar` is refused beside the `Bar` in
  // the list, so case makes no difference.
  await dialog.getByRole('textbox').nth(1).fill('192.168.1.40');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  // The refused name has the focus again, and selecting it all lets `Pastry` replace it.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('Pastry');
  await dialog.getByRole('button', { name: 'USB' }).click();
  await dialog.getByRole('combobox').selectOption('Star TSP143');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Pastry USB · STAR' })).toBeVisible();

  await page.getByRole('switch').check();
  const drawer = page.getByRole('button', { name: /^Printer the drawer is connected to/ });
  await expect(drawer).toContainText('Adisyon');
  await page.getByRole('button', { name: /^Adisyon/ }).click();
  // Only the printer is renamed here. The drawer's row has to show the new name without being
  // touched.
  await dialog.getByRole('textbox').first().fill('Adisyon 2');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(drawer).toContainText('Adisyon 2');
  await expect(dialog).toHaveCount(0);
});

test('a printer that another till deletes is not saved over its neighbour', async ({ page, backend }) => {
  await openAsDesktop(page);
  await page.getByRole('button', { name: /^Bar/ }).click();

  const kitchen = { name: 'Mutfak', ip: '127.0.0.31' };
  await changeSettings(page, backend, { order_receipt_printers: [kitchen] });
  // Save must wait until the list has shrunk from 3 to 1. Before that the dialog's printer would
  // still exist, and saving it would prove nothing.
  await expect(page.getByText('1 printer')).toBeAttached();

  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('could not be saved')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Mutfak 127.0.0.31' })).toBeVisible();
});

/** Opens the screen as the pages of the desktop application, with one printer installed on the computer. */
async function openAsDesktop(page: Page): Promise<void> {
  // Runs before the page's own scripts at every load, so `cables` starts empty again after a
  // reload. The function is sent to the browser as text and can use nothing from around it.
  await page.addInitScript(() => {
    let cables: Record<string, string> = {};
    const printer = {
      listSystemPrinters: async () => ({
        printers: [{ name: 'STAR', displayName: 'Star TSP143', isDefault: true }],
      }),
      getCableMap: async () => cables,
      setCable: async (ip: string, name: string) => (cables = { ...cables, [ip]: name }),
    };
    Object.assign(window, { desktopApi: { printer } });
  });
  await signIn(page);
  await unlock(page);
  await follow(page, '/settings/printers');
  await expect(page.getByText('3 printers')).toBeVisible();
}
