/*
 * Draws a room in the floor editor by mouse, touch and keyboard, and makes sure that undo, redo
 * and saving give back exactly what was drawn. A second test keeps one unsaved table alive through
 * a lost network, a colleague's save and a reload. Gestures pass through `pull` and `drag`, which
 * work with any `Hand`, so mouse and finger share one path. Places are pixels of the visible page
 * and hold only until something scrolls or moves.
 */
import type { Locator, Page } from '@playwright/test';
import { type Backend, test, expect, signIn, tap, unlock } from './fixtures.ts';

/**
 * Pixels of the page, except where `placeOn` takes it as shares of the canvas from 0 to 1.
 */
type Place = readonly [across: number, down: number];

test('a room is drawn by mouse, finger and keyboard, taken back, and drawn again', async ({
  page,
  backend,
}) => {
  // Replaces the small data that the `backend` fixture has just loaded, so it must come before the
  // till signs in.
  await backend.control('reset', { size: 'large' });
  await openEditor(page);
  const canvas = page.locator('app-floor-canvas');
  const things = canvas.locator('[data-key]');

  await page.getByRole('button', { name: 'Reset floor plan' }).click();
  await tap(page, 'Reset floor plan');
  await expect(page.getByText('New floor plan')).toBeVisible();
  await expect(things).toHaveCount(0);

  // Everything that stood there, and one table more.
  await page.getByLabel('Room size').selectOption('Wide (1600×900)');
  await page.getByRole('button', { name: 'Arrange automatically' }).click();
  // The later counts build on this one: 39 + 1 table + 2 walls + 1 bar + 2 plants = 45.
  await expect(things).toHaveCount(39);
  await canvas.click({ position: { x: 400, y: 500 } });
  // The key puts down a new table, which is selected from the start.
  await page.keyboard.press('y');
  await expect(table(page, 'Table 1')).toHaveAttribute('aria-pressed', 'true');

  // Walls by mouse, the bar by finger, plants by keyboard.
  await pull(page, item(page, 'Wall'), await placeOn(canvas, [0.2, 0.8]));
  await pull(page, item(page, 'Wall'), await placeOn(canvas, [0.5, 0.8]));
  const finger = await fingerOn(page);
  await pull(page, item(page, 'Bar counter'), await placeOn(canvas, [0.8, 0.8]), finger);
  await item(page, 'Plant').press('Enter');
  await item(page, 'Plant').press('Enter');
  await expect(things).toHaveCount(45);

  // A finger moves the bar, a mouse moves two tables that it has framed and turns one of them.
  const bar = canvas.getByRole('button', { name: 'Bar counter' });
  const before = (await bar.boundingBox())!;
  await pull(page, bar, middleOf(before, 0, -40), finger);
  // Pulled up by 40 pixels; 30 are enough to pass, so the bar need not land on the exact pixel.
  expect((await bar.boundingBox())!.y).toBeLessThan(before.y - 30);
  const second = table(page, 'Masa 2');
  // The drag starts in the corner, on no table, and so draws a frame instead of moving something.
  await drag(page, await placeOn(canvas, [0.01, 0.01]), middleOf((await second.boundingBox())!));
  await expect(canvas.locator('[aria-pressed="true"]')).toHaveCount(2);
  await pull(page, second, middleOf((await second.boundingBox())!, 0, 200));

  // Tab walks through everything, Space selects, the arrows move.
  await table(page, 'Masa 39').focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await expect(table(page, 'Masa 40')).toHaveAttribute('aria-pressed', 'true');
  // Selecting by keyboard replaces the two tables framed before.
  await expect(canvas.locator('[aria-pressed="true"]')).toHaveCount(1);
  const { y } = (await table(page, 'Masa 40').boundingBox())!;
  await page.keyboard.press('Shift+ArrowDown');
  const howFar = async () => (await table(page, 'Masa 40').boundingBox())!.y - y;
  // Asked repeatedly, because the table may be drawn in its new place a moment after the key.
  await expect.poll(howFar).toBeGreaterThan(4);

  const places = () => things.evaluateAll(placesOf);
  const drawn = await places();
  // More presses than there were changes since the reset; the surplus does nothing. If the test
  // gets many more steps, this number and the one for redo must grow with them.
  for (let i = 0; i < 15; i++) await page.keyboard.press('Control+z');
  await expect(things).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Undo' })).toBeDisabled();
  for (let i = 0; i < 15; i++) await page.keyboard.press('Control+Shift+Z');
  // Compares every key, position and size exactly, so nothing between the two looks may scroll or
  // zoom the canvas.
  await expect.poll(places).toEqual(drawn);

  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Floor plan saved (version 1).')).toBeVisible();
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await expect.poll(places).toEqual(drawn);
});

test('nothing that was drawn is lost without a question', async ({ page, backend }) => {
  await openEditor(page);
  const save = page.getByRole('button', { name: 'Save' });
  const unsaved = page.getByText('Unsaved changes', { exact: true });
  await page.keyboard.press('k');
  await expect(table(page, 'Table 1')).toBeVisible();

  // The network fails.
  await page.context().setOffline(true);
  // The save must fail without dropping the drawing: the note about unsaved changes is still there
  // afterwards.
  await save.click();
  await expect(page.getByText('The floor plan could not be saved.')).toBeVisible();
  await page.context().setOffline(false);
  await expect(unsaved).toBeVisible();

  // A colleague saves meanwhile.
  await saveElsewhere(page, backend);
  await expect(page.getByText('updated on another device')).toBeVisible();
  await save.click();
  // Cancel neither saves nor throws away the drawing.
  await tap(page, 'Cancel');
  await expect(table(page, 'Table 1')).toBeVisible();

  // Somebody goes away, or loads the page anew.
  await page.getByRole('link', { name: 'Back' }).click();
  await tap(page, 'Cancel');
  await expect(unsaved).toBeVisible();
  await page.reload();
  await unlock(page);
  // The link is there at once after the reload, without choosing 'Floor plan' again as
  // `openEditor` does.
  await page.getByRole('link', { name: 'Edit floor plan' }).click();
  await expect(page.getByText('Your unsaved changes are still here')).toBeVisible();
  await expect(table(page, 'Table 1')).toBeVisible();

  await save.click();
  // The conflict has outlived the reload, and this time the own drawing wins.
  await tap(page, 'Overwrite with mine');
  await expect(unsaved).toBeHidden();
  await expect(table(page, 'Table 1')).toBeVisible();
  // Everything is saved, so leaving asks nothing any more.
  await page.getByRole('link', { name: 'Back' }).click();
  await expect(page).toHaveURL(/orders\/table/);
});

async function openEditor(page: Page): Promise<void> {
  await signIn(page);
  await unlock(page);
  await page.getByRole('button', { name: 'Floor plan', exact: true }).click();
  await page.getByRole('link', { name: 'Edit floor plan' }).click();
  // Keys and drags need the drawn canvas, so callers get the page back only when something stands
  // on it.
  await expect(page.locator('app-editor-canvas [data-key]').first()).toBeVisible();
}

/** A colleague at another till draws one thing less. */
async function saveElsewhere(page: Page, backend: Backend): Promise<void> {
  await page.evaluate(async (url) => {
    const { rest_id } = JSON.parse(localStorage.getItem('user')!);
    // The room is the last part of the editor's address, so the editor must be open when this is
    // called.
    const saloon_id = location.pathname.split('/').at(-1);
    const Authorization = `Bearer ${localStorage.getItem('access_token')}`;
    const headers = { 'Content-Type': 'application/json', Authorization };
    const asked = await fetch(`${url}/floor_plan/get?saloon_id=${saloon_id}&rest_id=${rest_id}`, { headers });
    const { data } = await asked.json();
    const plan = { ...data, objects: data.objects.slice(1) };
    // Built on the version just fetched, so that this save goes through and the editor's own base
    // becomes the old one.
    const body = JSON.stringify({ rest_id, saloon_id, base_version: data.version, plan });
    await fetch(`${url}/floor_plan/save`, { method: 'POST', headers, body });
  }, backend.url);
}

/** A table says its name, which others may begin with. */
const table = (page: Page, name: string): Locator =>
  page.locator('app-floor-canvas').getByRole('button', { name, exact: true });

/**
 * Searched in the palette only, because a bar already drawn is a button of the same name on the
 * canvas.
 */
const item = (page: Page, name: string): Locator =>
  page.locator('app-element-palette').getByRole('button', { name, exact: true });

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * A box at 100, 200 of 60 × 40 with `dy` −40 gives 130, 180.
 */
const middleOf = ({ x, y, width, height }: Box, dx = 0, dy = 0): Place => [
  x + width / 2 + dx,
  y + height / 2 + dy,
];

/** By shares of its sides. */
async function placeOn(canvas: Locator, [across, down]: Place): Promise<Place> {
  // On a canvas of 1000 × 500 at 50, 100 the shares 0.2 and 0.8 give 250, 500.
  const { x, y, width, height } = (await canvas.boundingBox())!;
  return [x + width * across, y + height * down];
}

/**
 * One gesture is `down`, any number of `move`, then `up`; a missing `up` would leave the button or
 * finger pressed for the next one.
 */
interface Hand {
  down(place: Place): Promise<unknown>;
  move(place: Place): Promise<unknown>;
  up(): Promise<unknown>;
}

const mouseOf = ({ mouse }: Page): Hand => ({
  down: async ([x, y]) => {
    // The mouse presses wherever it happens to be, so it has to go there first.
    await mouse.move(x, y);
    await mouse.down();
  },
  // Steps in between make it a drag rather than a single jump.
  move: ([x, y]) => mouse.move(x, y, { steps: 3 }),
  up: () => mouse.up(),
});

async function fingerOn(page: Page): Promise<Hand> {
  // Raw touch events go through Chromium's DevTools protocol, so this works in no other browser.
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: Place[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: places.map(([x, y]) => ({ x, y })) });
  return {
    down: (place) => touch('touchStart', place),
    move: async ([x, y]) => {
      // A first move stops 20 pixels short on both axes, so the finger travels before it arrives.
      await touch('touchMove', [x - 20, y - 20]);
      await touch('touchMove', [x, y]);
    },
    // No places are passed: a touch that ends has no fingers left to report.
    up: () => touch('touchEnd'),
  };
}

async function drag(page: Page, from: Place, to: Place, hand = mouseOf(page)): Promise<void> {
  await hand.down(from);
  await hand.move(to);
  await hand.up();
}

async function pull(page: Page, thing: Locator, to: Place, hand?: Hand): Promise<void> {
  // Scrolled first, since the box is measured in the visible page. `to` was worked out by the
  // caller before that, so the scrolling must not shift the target.
  await thing.scrollIntoViewIfNeeded();
  await drag(page, middleOf((await thing.boundingBox())!), to, hand);
}

/** Runs in the page. */
function placesOf(things: Element[]): unknown[] {
  // Being sent to the browser, this function can use nothing else from here.
  return things.map((thing) => {
    const { x, y, width, height } = thing.getBoundingClientRect();
    return [thing.getAttribute('data-key'), x, y, width, height];
  });
}
