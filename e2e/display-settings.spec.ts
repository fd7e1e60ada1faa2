/*
 * Drives the settings page of the customer display: saving beside changes from elsewhere, filling
 * and ordering the slides, and pairing a tablet. The fixture hands each test a till that is
 * unlocked, has slides a and b and already shows the page. What counts is mostly read from the
 * list of slides, and once from the settings the till keeps in its local storage.
 */
import type { Page } from '@playwright/test';
import { test as base, changeSettings, expect, follow, signIn, tap, unlock } from './fixtures.ts';

const test = base.extend<{ till: Page }>({
  till: async ({ page, backend }, use) => {
    await signIn(page);
    await unlock(page);
    // Set before the page is opened, so it starts out with these two slides.
    await changeSettings(page, backend, { customer_display: { items: [slide('a'), slide('b')] } });
    await follow(page, '/settings/customer-display');
    await use(page);
  },
});

const slide = (title: string) => ({ type: 'video', url: `https://house.test/${title}.mp4`, title });

test('a change on the till leaves alone what the office has changed meanwhile', async ({ till, backend }) => {
  // The preview has headings too.
  await expect(till).toHaveTitle('Customer Display · Kavro');
  const office = { motion: true, fontHeading: 'lora', items: [slide('a'), slide('b'), slide('c')] };
  // The channel is silent: the till still knows two slides.
  await backend.control('channel', { up: false });
  await changeSettings(till, backend, { customer_display: office });
  // Makes sure the till is still behind; had it heard of slide c, the change below would prove
  // nothing.
  await expect(slides(till)).toHaveText(['a', 'b']);
  await till.getByRole('switch', { name: 'Motion' }).click();
  await expect(till.getByText('Motion: Off')).toBeVisible();
  // Saving the one switch brings in the office's third slide instead of writing the till's old
  // list over it.
  await expect(slides(till)).toHaveText(['a', 'b', 'c']);
  // motion comes from the till and overrides the office's true, while the font the office chose is
  // kept.
  expect(await stored(till)).toMatchObject({ motion: false, fontHeading: 'lora' });

  // Two saves are made to fail, so a single repeated attempt would not get through either.
  await backend.control('faults', { method: 'POST', path: '/rest/update_settings', times: 2 });
  await till.getByRole('button', { name: /^a / }).click();
  await tap(till, 'Delete');
  await expect(till.getByText('Could not save order screen settings.')).toBeVisible();
  // The deletion is taken back when saving fails, and the slide returns to its old place.
  await expect(slides(till)).toHaveText(['a', 'b', 'c']);
});

test('slides come from the device, the gallery and a link, and can be written on, moved and removed', async ({
  till,
}) => {
  const add = till.getByRole('button', { name: 'Add slide' });
  await add.click();
  // Both uploads have the same type and content, so the ending of the name alone decides: gif is
  // refused, and PNG passes in capitals.
  const file = { mimeType: 'image/png', buffer: Buffer.from('x') };
  const chooser = till.locator('input[type=file]');
  await chooser.setInputFiles({ ...file, name: 'menu.gif' });
  await expect(till.getByText('Only webp, png and jpg images can be uploaded.')).toBeVisible();
  await chooser.setInputFiles({ ...file, name: 'menu.PNG' });
  await expect(till.getByText('Image added')).toBeVisible();
  await expect(slides(till)).toHaveText(['a', 'b', 'Untitled']);

  await add.click();
  await till.getByRole('tab', { name: 'Gallery' }).click();
  await tap(till, 'The first coffee of the day');
  await expect(slides(till)).toHaveText(['a', 'b', 'Untitled', 'The first coffee of the day']);

  await add.click();
  await till.getByRole('tab', { name: 'Gallery' }).click();
  // A gallery picture that is already among the slides is marked and cannot be added twice.
  await expect(till.getByRole('button', { name: 'The first coffee of the day — Added' })).toBeDisabled();
  await till.getByRole('tab', { name: 'Video' }).click();
  await till.getByLabel('Video link').fill('https://youtu.be/abcdef');
  await expect(till.getByRole('button', { name: 'Add', exact: true })).toBeEnabled();
  await till.keyboard.press('Enter');
  await expect(till.getByText('Video added')).toBeVisible();

  await till.getByRole('button', { name: /YouTube/ }).click();
  await till.getByRole('textbox', { name: 'Title' }).fill('  Our kitchen ');
  // The video was added last, in fifth place; two moves up bring it to third, behind a and b.
  await tap(till, 'Move up', 'Move up', 'OK');
  await expect(slides(till)).toHaveText(['a', 'b', 'Our kitchen', 'Untitled', 'The first coffee of the day']);
  await till.getByRole('button', { name: /^Our kitchen/ }).click();
  await tap(till, 'Delete');
  await expect(slides(till)).toHaveCount(4);
  await till.getByRole('button', { name: 'Undo' }).click();
  await expect(till.getByText('Previous setting restored')).toBeVisible();
  // Undo puts the slide back in third place, not at the end of the list.
  await expect(slides(till).nth(2)).toHaveText('Our kitchen');
});

test('a tablet is paired by its code and removed again', async ({ till, backend }) => {
  // The test plays the tablet itself: it starts the pairing at the server and gets the code a
  // screen would show.
  const answer = await fetch(`${backend.url}/public/customer_display/pair/start`, { method: 'POST' });
  const { data } = (await answer.json()) as { data: { code: string } };
  await till.getByRole('button', { name: /^Screen/ }).click();
  await tap(till, 'Add wireless screen');
  const code = till.getByLabel('Code on the screen');
  // The wrong code is chosen by looking at the right one, so the two can never happen to be equal.
  await code.fill(data.code === '000000' ? '111111' : '000000');
  await tap(till, 'Pair');
  await expect(till.getByRole('alert')).toHaveText(/The code didn’t match/);
  // With the code 123456 this types 123-456 7; the dash, the space and the extra digit must not
  // keep it from matching.
  await code.fill(`${data.code.slice(0, 3)}-${data.code.slice(3)} 7`);
  await till.getByLabel('Screen name').fill('Counter');
  await tap(till, 'Pair');
  await expect(till.getByText('Screen added')).toBeVisible();
  // The new screen is chosen as soon as it is paired, without a further tap.
  await expect(till.getByRole('radio', { name: 'Counter' })).toBeChecked();
  await tap(till, 'OK');
  await expect(till.getByText('Wireless · Counter')).toBeVisible();
  await expect(till.getByRole('switch', { name: 'Customer display on this device' })).toBeChecked();

  await till.getByRole('button', { name: /^Screen/ }).click();
  await tap(till, 'Remove screen');
  await expect(till.getByText('Screen removed')).toBeVisible();
  await tap(till, 'OK');
  await expect(till.getByText('Wireless · Counter')).toBeHidden();
});

/**
 * Reads the titles from the buttons in the slides group, in the order shown, and so leaves out the
 * texts of the preview.
 */
const slides = (page: Page) => page.locator('app-slides-group button[aria-haspopup] span.truncate');

/**
 * Reads the till's own copy in the browser, not the server's, so it shows what the till has taken
 * over.
 */
const stored = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('rest')!).settings.customer_display as object);
