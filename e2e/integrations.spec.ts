/*
 * Plays an owner who connects delivery platforms, closes branches and sends working hours. The
 * first test goes through the pages by hand: each entry of `platforms` is typed in with one wrong
 * value, has to show its complaint, is mended, and must then take orders. The other two have
 * `backend.control` switch the platforms on beforehand and go straight to the page they are about.
 * `switchOn` and `retype` wait until a change has gone through, which lets the steps follow one
 * another without pauses.
 */
import type { Page } from '@playwright/test';
import { expect, follow, pins, signIn, test, unlock } from './fixtures.ts';

const key = 'demo-key-12345678';

/** What the owner types in first, what the page says to it, and what mends it. */
const platforms: {
  /**
   * The name under which `backend.control` knows the platform. It is not the constant `key` above,
   * which the entries below use as a field value.
   */
  key: string;
  title: string;
  /**
   * Field label to text. One value in each entry is wrong, and `mended` names that same label
   * again.
   */
  typed: Record<string, string>;
  /**
   * Differs with the kind of mistake: an unknown branch code gives "No status yet", a wrong API or
   * App key "Status unavailable".
   */
  answer: string;
  mended: Record<string, string>;
}[] = [
  {
    key: 'deliveryhero',
    title: 'Yemeksepeti',
    typed: { 'Branch name': 'Galata', 'Chain code': 'ys-lale', 'Branch code': 'ys-nowhere' },
    answer: 'No status yet',
    mended: { 'Branch code': 'ys-galata' },
  },
  {
    key: 'trendyol',
    title: 'Uber Eats Trendyol Go',
    typed: { 'Branch name': 'Galata', 'Store code': '4021', 'API key': 'wrong', 'API secret': key },
    answer: 'Status unavailable',
    mended: { 'API key': key },
  },
  {
    key: 'migrosyemek',
    title: 'Migros Yemek',
    typed: { 'Branch name': 'Galata', 'Store code': '1905', 'API key': key, 'App key': 'wrong' },
    answer: 'Status unavailable',
    mended: { 'App key': key },
  },
];

test('an owner connects every delivery platform, and its orders arrive', async ({ page, backend }) => {
  // Four platforms are connected one after the other in a single test, which takes far longer than
  // one short walk through a screen.
  test.setTimeout(150_000);
  await signIn(page);
  await unlock(page, pins.manager);
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('link', { name: 'Integrations' }).click();

  for (const { title, typed, answer, mended } of platforms) {
    // The name of the link includes the state, so this also proves that the platform was off
    // before.
    await page.getByRole('link', { name: `${title} Off` }).click();
    await switchOn(page);
    await page.getByRole('button', { name: 'Add branch' }).click();
    for (const [label, text] of Object.entries(typed))
      await page.getByLabel(label, { exact: true }).fill(text);
    await page.getByRole('dialog').getByRole('button', { name: 'Add', exact: true }).click();

    const branch = page.getByRole('button', { name: /^Galata/ });
    await expect(branch).toContainText(answer);
    await branch.click();
    await retype(page, mended);
    await expect(page.getByRole('switch', { name: 'Galata takes orders' })).toBeChecked();
    // Two steps up: this button leaves the branch for its platform, and the link of the same name
    // further down leads on to the list of platforms.
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(branch).toContainText('Taking orders');
    await page.getByRole('link', { name: 'Back' }).click();
    await expect(page.getByRole('link', { name: title })).toContainText(
      /Connected · Lale Bistro .+ taking orders/,
    );
  }

  await page.getByRole('link', { name: 'Fuudy Off' }).click();
  await switchOn(page);
  // No branch is added here, since the keys belong to the restaurant itself. The wrong App key
  // goes in first, so that the connection problem shows before it is put right.
  await retype(page, { 'App key': 'wrong', 'Restaurant key': key });
  await expect(page.getByText('Connection problem with Fuudy')).toBeVisible();
  await retype(page, { 'App key': key });
  await expect(page.getByRole('switch', { name: 'Lale Bistro takes orders' })).toBeChecked();

  await page.getByRole('link', { name: 'Orders' }).click();
  // Sends one order per platform, after all four are connected. The guest carries the platform's
  // name, as in "Guest of trendyol", so that no card can be taken for another's.
  for (const platform of [...platforms.map(({ key }) => key), 'fuudy']) {
    const guest = `Guest of ${platform}`;
    await backend.control(`platforms/${platform}/order`, { guest });
    await expect(page.locator('app-order-card', { hasText: guest })).toBeVisible();
  }
});

test('a branch closes for an hour, opens again by Undo, and all of a platform close at once', async ({
  page,
  backend,
}) => {
  for (const platform of ['deliveryhero', 'trendyol'])
    await backend.control(`platforms/${platform}`, { on: true });
  await signIn(page);
  await unlock(page, pins.manager);
  await follow(page, '/settings/integrations/restaurants');
  // Each of the two platforms brings one branch, so the first and the last switch are one of each.
  // The locators look again at each use and keep working when the page is redrawn.
  const [first, second] = [page.getByRole('switch').first(), page.getByRole('switch').last()];
  await first.click();
  await page.getByRole('radio', { name: '1 hour' }).click();
  // "Close" matches any name that contains it, so `last` picks one button where several may
  // answer.
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();
  await expect(page.getByText(/^Closed · opens/)).toBeVisible();
  await expect(first).not.toBeChecked();
  // Undo has to open the branch at once, although the hour it was closed for has hardly begun.
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(first).toBeChecked();

  await page.getByRole('button', { name: 'Uber Eats Trendyol Go actions' }).click();
  await page.getByRole('button', { name: 'Close all (1)' }).click();
  // Without `exact`, "Close all (1)" would match as well.
  await page.getByRole('button', { name: 'Close all', exact: true }).click();
  await expect(second).not.toBeChecked();
  await follow(page, '/settings/integrations');
  await expect(page.getByText('Closed: Lale Bistro Galata')).toBeVisible();
});

test('the hours of an Uber Eats branch go there as its other days stand there', async ({ page, backend }) => {
  await backend.control('platforms/trendyol', { on: true });
  await signIn(page);
  await unlock(page, pins.manager);
  await follow(page, '/settings/integrations/trendyol?sube=4021&saat=1');
  // Before the platform has told its hours, the page can only suppose some.
  await page.getByRole('button', { name: 'Friday' }).click();
  // Four steps on the last stepper carry the closing time past midnight to 01:00, and the page has
  // to say that this falls on the next day.
  for (let i = 0; i < 4; i++)
    await page.getByRole('dialog').getByRole('button', { name: 'Increase' }).last().click();
  await expect(page.getByText('Closes the next day at 01:00')).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'Send to Uber Eats' }).click();
  await expect(page.getByText('Working hours sent')).toBeVisible();
  // A link led here: Back leads up, not out.
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('heading', { name: 'Branch', exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('heading', { name: 'Uber Eats Trendyol Go', level: 1 })).toBeVisible();
});

/** It shows the change when the server has it. */
async function switchOn(page: Page): Promise<void> {
  const receive = page.getByRole('switch', { name: /^Receive/ });
  // The click asks for the change and the expectation waits for it, so callers go on with a
  // platform that is really on.
  await receive.click();
  await expect(receive).toBeChecked();
}

async function retype(page: Page, fields: Record<string, string>): Promise<void> {
  // Fields are saved one by one, in the order given. The button is found by how its name begins,
  // so what follows the label does not matter. The label becomes part of a pattern, so one with a
  // bracket or a plus sign would have to be escaped.
  for (const [label, text] of Object.entries(fields)) {
    await page.getByRole('button', { name: new RegExp(`^${label}`) }).click();
    await page.getByRole('dialog').getByLabel(label, { exact: true }).fill(text);
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
    // The next round looks for "the dialog" again, and a window still closing would be taken for
    // the new one.
    await expect(page.getByRole('dialog')).toHaveCount(0);
  }
}
