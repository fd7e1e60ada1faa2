import type { Page } from '@playwright/test';
import { cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildDesktop } from '../../tools/build-desktop.ts';
import { test as base, button, expect, follow, owner, tap, unlock } from '../fixtures.ts';
import { serveGuest } from '../guest-visit.ts';
import { counter, Desktop, guestMonitor } from './desktop.ts';

const folder = 'dist/desktop-test-display';

/** The installed application on a computer with two monitors, beside its server. */
const test = base.extend<{ desktop: Desktop }>({
  desktop: async ({ serverUrl }, use, testInfo) => {
    const pages = `${folder}-pages`;
    // The server's address is written into a copy, so dist/test-pages stays as it was built.
    cpSync('dist/test-pages', pages, { recursive: true });
    for (const name of readdirSync(pages).filter((name) => name.endsWith('.js'))) {
      const file = join(pages, name);
      writeFileSync(file, readFileSync(file, 'utf8').replaceAll('http://localhost:4041', serverUrl));
    }
    const shell = await buildDesktop({ folder, standIn: 'e2e/desktop/electron.ts', pages });
    const userData = testInfo.outputPath('data');
    const desktop = await Desktop.start(shell, { userData, monitors: [counter, guestMonitor] });
    await use(desktop);
    await desktop.end();
    for (const place of [folder, pages]) rmSync(place, { recursive: true, force: true, maxRetries: 5 });
  },
});

test('a guest follows her visit on the second monitor of the till', async ({
  desktop,
  serverUrl,
  backend,
}) => {
  test.setTimeout(120_000);
  const till = await desktop.page('Online Platform');
  // Has to come before signing in, which is the first thing here that needs the server's answers.
  await letTalk(till, serverUrl);
  await till.getByLabel('Email', { exact: true }).fill(owner.email);
  await till.getByLabel('Password', { exact: true }).fill(owner.password);
  await button(till, 'Sign in').click();
  await unlock(till);

  await follow(till, '/settings/customer-display');
  await button(till, /^Screen/).click();
  await till.getByRole('radio', { name: 'Monitör 2' }).click();
  // Choosing the monitor is enough to open the display: its window is awaited before OK is tapped.
  const display = await desktop.page('Müşteri Ekranı');
  await expect(display.getByText('Welcome')).toBeVisible();
  await tap(till, 'OK');
  await serveGuest(till, display, backend, { canType: false });
});

/** The stand-in's pages have a web address, which the server does not know as one of its own. */
async function letTalk(page: Page, serverUrl: string): Promise<void> {
  // Set on the context and not on the page, so windows that open later in the same context are
  // covered too.
  await page.context().route(`${serverUrl}/**`, async (route) => {
    const answer = await route.fetch();
    // Stands after the spread to replace an origin header the server may have sent itself.
    const headers = { ...answer.headers(), 'access-control-allow-origin': '*' };
    await route.fulfill({ response: answer, headers });
  });
}
