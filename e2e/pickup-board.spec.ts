/*
 * Tests the board that shows guests whose order is being prepared and whose is ready, on a linked
 * television and on a till. Orders are sent straight to the server with the till's token, so the
 * boards learn of them from the server alone. The television runs on a clock that the test moves,
 * which lets hours go by in moments. The helpers stop and restart cut the server off and bring it
 * back, and a board must then catch up without help.
 */
import type { Locator, Page } from '@playwright/test';
import type { Desk } from '../local-server/records.ts';
import {
  type Backend,
  test as base,
  changeSettings,
  expect,
  follow,
  pins,
  signIn,
  tap,
  unlock,
} from './fixtures.ts';

/** A till that is signed in, and a television that nobody signs in to. */
const test = base.extend<{ till: Page; television: Page }>({
  till: async ({ page }, use) => {
    await signIn(page);
    await unlock(page);
    await use(page);
  },
  television: async ({ browser, baseURL }, use) => {
    // A context of its own means that the television has none of the till's sign-in; it gets its
    // orders only after link has joined the two.
    const context = await browser.newContext({ baseURL, reducedMotion: 'reduce' });
    const television = await context.newPage();
    // The clock is installed before the page loads, so that the timers the page starts are already
    // under the test's control.
    await television.clock.install();
    await television.goto('/screen');
    await use(television);
    await context.close();
  },
});

/** A tap on an order that has only just come to its place goes nowhere. */
const SEEN_AFTER_MS = 500;

/**
 * Shared by the tests that link a television, so that orders sold at the tables below appear on
 * its board.
 */
const directSale = { siparis_ekrani: true, order_screen: { dogrudan_satis: true, auto_clear_min: 5 } };

test('an order goes from the till over the kitchen to the television, also when the channel is cut', async ({
  till,
  television,
  backend,
  browser,
  baseURL,
}) => {
  test.setTimeout(90_000);
  await changeSettings(till, backend, directSale);
  // Linking opens the settings at the till, which is why the till is led back to its tables before
  // the first order.
  await link(television, till);

  const context = await browser.newContext({ baseURL });
  const kitchen = await context.newPage();
  await signIn(kitchen);
  await unlock(kitchen, pins.cashier);
  await kitchen.getByRole('link', { name: 'Prep' }).click();
  await expect(kitchen.getByText('No orders being prepared').first()).toBeVisible();

  await follow(till, '/orders/table');
  const number = await order(till, backend, 'Masa 2');
  const card = kitchen.getByRole('listitem').filter({ hasText: 'Masa 2' });
  // One second is meant to be short: the kitchen has to hear of the order at once.
  await expect(card).toContainText('Ayran', { timeout: 1000 });
  await expect(preparing(television)).toContainText(number);
  await pressReady(card);
  await expect(television.getByRole('status')).toHaveText(`Your order is ready ${number}`);
  // A tap right after the order has moved would be ignored, so the same pause is kept here as in
  // pressReady.
  await kitchen.waitForTimeout(SEEN_AFTER_MS);
  await kitchen.getByRole('button', { name: 'Remove' }).click();
  await expect(television.getByText(number)).toBeHidden();

  // The order is made while the channel is down. Neither screen can be told of it, and both must
  // fetch it after the channel is back.
  await backend.control('channel', { up: false });
  const next = await order(till, backend, 'Masa 5');
  // The television notices the silence by its own clock, which is moved on by a minute; the
  // kitchen's page runs in real time.
  await pass(television, 60);
  for (const page of [television, kitchen])
    await expect(page.getByText('No connection · reconnecting')).toBeVisible();
  await backend.control('channel', { up: true });
  await expect(kitchen.getByRole('listitem').filter({ hasText: 'Masa 5' })).toBeVisible({ timeout: 15_000 });
  // The whole page will do here: Masa 2 was removed above, so a single Ready button is left.
  await pressReady(kitchen);
  await pass(television, 20);
  await expect(television.getByText('No connection · reconnecting')).toBeHidden();
  await expect(television.getByRole('status')).toHaveText(`Your order is ready ${next}`);
  await context.close();
});

test('the board of a till hears of tables that were ready while it was cut off', async ({
  till,
  backend,
}) => {
  const desks = await backend.control<Desk[]>('desks');
  const desk = desks.find(({ name }) => name === 'Masa 1')!;
  // This board follows the tables of a room rather than direct sales, and Masa 1 already has a
  // check whose number can be looked for.
  const board = { siparis_ekrani: true, order_screen: { saloon_ids: [desk.room_id] } };
  await changeSettings(till, backend, board);
  await follow(till, '/order-screen');
  const number = String(desk.adisyon!.number);
  await expect(preparing(till)).toContainText(number);

  await backend.control('channel', { up: false });
  await expect(till.getByText('No connection · reconnecting')).toBeVisible();
  // The mark is sent by a plain request and not over the channel, so it arrives at the server
  // while the board is cut off. The board can learn of it only after the connection returns.
  await markReady(till, backend, desk);
  await backend.control('channel', { up: true });
  await expect(till.getByRole('status')).toHaveText(`Your order is ready ${number}`, { timeout: 15_000 });
  // Whoever stands before it, a guest perhaps, comes back to a locked till.
  await till.getByRole('button', { name: 'Settings' }).click();
  await expect(till).toHaveURL(/login\/personel/);
});

test('a television that is left alone for a day is right by itself, and holds no more than at the start', async ({
  till,
  television,
  backend,
}) => {
  test.setTimeout(180_000);
  await changeSettings(till, backend, directSale);
  await link(television, till);
  const tables = ['Masa 2', 'Masa 5', 'Masa 7'];
  await order(till, backend, tables[0]!);

  /** The clock jumps from one reading to another; each jump is also a connection that went silent. */
  const wait = async (hours: number) => {
    // 30 jumps of 120 seconds make an hour. A jump fires a due timer at most once, and the wait
    // for a frame lets the page draw before the next one.
    for (let jump = 0; jump < hours * 30; jump++) {
      await television.clock.fastForward(120_000);
      await television.evaluate(() => new Promise((done) => requestAnimationFrame(done)));
    }
  };
  // The first hour passes before measuring, so that what the page loads and keeps once does not
  // count as growth.
  await wait(1);
  const start = await heldBy(television);
  for (let hour = 1; hour < 24; hour++) {
    // True in the hours 3, 9, 15 and 21, so the server is gone for an hour four times in the day.
    const isDown = hour % 6 === 3;
    if (isDown) await stop(backend);
    await wait(1);
    if (isDown) await restart(backend);
  }
  const end = await heldBy(television);
  // About 100 kB is allowed for chance. Something kept at each jump or reconnection would add up
  // over 23 hours and go beyond it.
  expect(end).toBeLessThan(start + 100_000);

  // The order still goes through, because stop spoils only the public paths that the television
  // asks.
  await stop(backend);
  const number = await order(till, backend, tables[1]!);
  await wait(1);
  await expect(television.getByText(number)).toBeHidden();
  await restart(backend);
  await pass(television, 20);
  await expect(preparing(television)).toContainText(number);
  await expect(television.getByText('No connection · reconnecting')).toBeHidden();
});

test('a television that was on before the network gets its pages by itself', async ({ television }) => {
  // Scripts outside the assets folder fail, so the page itself arrives but the app cannot start
  // and its root stays empty.
  await television.route('**/*.js', (script) =>
    script.request().url().includes('/assets/') ? script.continue() : script.abort(),
  );
  await television.reload();
  await expect(television.locator('app-root')).toBeEmpty();
  await television.unroute('**/*.js');
  // Nobody reloads the page once the scripts can be had again; within 20 seconds of its clock it
  // must try by itself.
  await television.clock.runFor(20_000);
  await expect(television.getByRole('heading', { name: 'Link this screen' })).toBeVisible();
});

test('what is set here stands beside what the office sets, and can be taken back', async ({
  till,
  backend,
}) => {
  await changeSettings(till, backend, { siparis_ekrani: true, order_screen: {} });
  await follow(till, '/settings/order-screen');
  const note = till.getByRole('switch', { name: 'Note for customers' });
  await expect(note).toBeChecked();
  // The office changes the theme while the settings are open. The note is switched off afterwards,
  // and the stored settings must then contain both.
  await changeSettings(till, backend, { order_screen: { theme: 'kontrast-koyu' } });
  await expect(till.getByText('Dark contrast')).toBeVisible();
  await note.click();
  await expect(till.getByText('Note for customers: Off')).toBeVisible();
  expect(await boardSettings(till)).toMatchObject({ theme: 'kontrast-koyu', customer_note: false });
  await till.getByRole('button', { name: 'Undo' }).click();
  await expect(till.getByText('Previous setting restored')).toBeVisible();
  await expect(note).toBeChecked();

  // Two requests are made to fail, so that one repetition by the page would not hide the error.
  // The size must then show its old value again.
  await backend.control('faults', { method: 'POST', path: '/rest/update_settings', times: 2 });
  await till.getByRole('button', { name: 'Extra large' }).click();
  await expect(till.getByText('Could not save order screen settings.')).toBeVisible();
  await expect(till.getByRole('button', { name: 'Large', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  );
});

test('numbers and headings can be read from six metres, upright and across', async ({ till, backend }) => {
  const rooms = (await backend.control<Desk[]>('desks')).map(({ room_id }) => room_id);
  for (const size of ['normal', 'buyuk', 'cok_buyuk'])
    for (const [width, height] of [
      [1920, 1080],
      [1080, 1920],
    ] as const) {
      await till.setViewportSize({ width, height });
      const board = { siparis_ekrani: true, order_screen: { saloon_ids: [rooms[0]], size } };
      await changeSettings(till, backend, board);
      await follow(till, '/order-screen');
      // The numbers must be there before anything is measured, or only the headings would be.
      await expect(preparing(till)).toContainText(/\d/);
      // Capital letters and digits are taken to be 0.7 of the font size. One pixel of overhang is
      // allowed for rounding, and inline elements are passed over because their client width is 0.
      const letters = await till.evaluate(() =>
        [...document.querySelectorAll('h2, .tile span')].map((text) => ({
          height: parseFloat(getComputedStyle(text).fontSize) * 0.7,
          isCut: text.scrollWidth > text.clientWidth + 1 && text.clientWidth > 0,
        })),
      );
      // On a television of 43 inches. Whoever needs glasses but may drive without them reads 17.5 mm from there.
      const millimetres = 952 / 1920;
      // A pixel is about 0.496 mm wide, upright or across. At 50 pixels a letter is 35 pixels or
      // 17.4 mm high and fails; at 51 it is 17.7 mm and passes.
      expect(Math.min(...letters.map((letter) => letter.height * millimetres))).toBeGreaterThan(17.5);
      expect(letters.filter(({ isCut }) => isCut)).toEqual([]);
      // Leaving the board makes the next round open it afresh with its own size and settings.
      await follow(till, '/orders/table');
    }
});

/** Types the television's code at the till. */
async function link(television: Page, till: Page): Promise<void> {
  // The code is drawn as an image, and its six digits are read from the label.
  const code = television.getByRole('img', { name: /^\d{6}$/ });
  await expect(code).toBeVisible();
  await follow(till, '/settings/order-screen');
  await till.getByRole('button', { name: 'Add screen' }).first().click();
  await till.getByLabel('Code on the screen').fill((await code.getAttribute('aria-label'))!);
  await tap(till, 'Link');
  await expect(till.getByText('Screen linked', { exact: true })).toBeVisible();
  // The heading shows that the television has switched to its board, so a caller may order
  // straight away.
  await expect(television.getByRole('heading', { name: 'Preparing' })).toBeVisible();
}

/**
 * The section is found by the word within it, so a number in another section, such as the ready
 * ones, does not match.
 */
const preparing = (board: Page) => board.locator('section', { has: board.getByText('Preparing') });

/** Another till sells a drink; the answer is the number of the check. */
async function order(page: Page, backend: Backend, table: string): Promise<string> {
  // The tables are read anew at each call, since a check comes and goes with its orders. A name
  // that does not exist makes the call fail.
  const desk = (await backend.control<Desk[]>('desks')).find(({ name }) => name === table)!;
  const items = [{ _id: 'ayran', unique_id: `ayran ${table}`, name: 'Ayran', count: 1, price: 75 }];
  const { data } = await ask<Desk>(page, backend, 'POST', '/order/items', { desk_id: desk._id, items });
  return String(data.adisyon!.number);
}

async function pressReady(card: Page | Locator): Promise<void> {
  const button = card.getByRole('button', { name: 'Ready' });
  // The pause has to start once the button is there. Waiting first and looking for it afterwards
  // could still press too early.
  await button.waitFor();
  await new Promise((resolve) => setTimeout(resolve, SEEN_AFTER_MS));
  await button.click();
}

const markReady = (page: Page, backend: Backend, { _id }: Desk) =>
  ask(page, backend, 'PATCH', `/order/desks/${_id}/siparis_ekrani`, { hazirlandi: true });

async function ask<T>(page: Page, backend: Backend, method: string, path: string, body: object) {
  // The request is sent by the test and not by the page, but with the token of whoever is signed
  // in there, so the server takes it as coming from that till.
  const token = await page.evaluate(() => localStorage.getItem('access_token'));
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
  const answer = await fetch(backend.url + path, { method, headers, body: JSON.stringify(body) });
  return (await answer.json()) as { data: T };
}

const boardSettings = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('rest')!).settings.order_screen as object);

/** The server is gone for the television, in every way in which servers go. */
async function stop(backend: Backend): Promise<void> {
  await backend.control('channel', { up: false });
  // Only the paths under public are hit, so that tills can go on working while the television is
  // cut off.
  const fault = { path: '/public/*', method: '*', times: 20 };
  await backend.control('faults', { ...fault, kind: 'refuse' });
  await backend.control('faults', { ...fault, status: 503, body: { status: false } });
  await backend.control('faults', { ...fault, status: 200, body: { status: false, code: 'RATE_LIMITED' } });
  // A million times is more than the television can ask in the hours of a stop, so this fault
  // lasts until restart removes it.
  await backend.control('faults', { ...fault, times: 1e6, status: 404, body: 'no such host' });
}

async function restart(backend: Backend): Promise<void> {
  // All faults are cleared before the channel returns, so that a television that reconnects at
  // once gets proper answers.
  await backend.control('faults', undefined, 'DELETE');
  await backend.control('channel', { up: true });
}

/** Lets time go by so that the server can answer meanwhile. */
async function pass(page: Page, seconds: number): Promise<void> {
  // Moving the page's clock does not hurry the server. A real pause of 50 ms after each second
  // lets answers arrive, so 20 seconds take about one.
  for (let second = 0; second < seconds; second++) {
    await page.clock.runFor(1000);
    await page.waitForTimeout(50);
  }
}

/** The bytes of all that the page's scripts hold, without what the engine compiles and the test itself notes down. */
async function heldBy(page: Page): Promise<number> {
  // What is on its way takes room too.
  await pass(page, 20);
  // The session speaks to the browser's own debugger, as the page cannot measure its memory this
  // way.
  const session = await page.context().newCDPSession(page);
  const parts: string[] = [];
  // The snapshot comes in pieces as events while it is being taken, so the listener must be there
  // first; joined together they are one JSON text.
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => parts.push(chunk));
  // Garbage is collected first, or objects that nobody holds any more would count as growth.
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.takeHeapSnapshot', {});
  await session.detach();
  const { snapshot, nodes } = JSON.parse(parts.join('')) as {
    snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
    nodes: number[];
  };
  const { node_fields: fields, node_types } = snapshot.meta;
  // The positions of the fields are looked up by name, so that their order in the snapshot does
  // not matter.
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  // Types that are not in this list, compiled code among them, are left out of the sum.
  const held = ['object', 'closure', 'array', 'string', 'concatenated string'];
  let bytes = 0;
  // All nodes lie in one flat list of numbers. If a node had seven fields, the third would begin
  // at 14, with its type and size at their offsets from there. The type is itself an index into
  // the list of type names.
  for (let at = 0; at < nodes.length; at += fields.length)
    if (held.includes(node_types[0][nodes[at + type]!]!)) bytes += nodes[at + size]!;
  return bytes;
}
