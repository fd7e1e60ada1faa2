/*
 * Follows orders from delivery platforms: the toast that announces them, the board that leads them
 * to the guest, and the ways to put them aside or refuse them. Each test switches a platform on
 * and signs in before it lets an order arrive, so the toast or card comes up on a screen that is
 * already open. Much of it is about gestures, and there the distance, the duration and the moment
 * decide what happens.
 */
import { expect, pins, signIn, test, unlock } from './fixtures.ts';

test('an order is heard of, accepted, and led to the guest on the board', async ({ page, backend }) => {
  await backend.control('platforms/deliveryhero', { on: true });
  await signIn(page);
  await unlock(page, pins.manager);
  const order = { guest: 'Ayşe Demir', method: 0 };
  await backend.control('platforms/deliveryhero/order', order);

  const toast = page.locator('app-order-toast');
  await expect(toast).toContainText('Ayşe Demir');
  await toast.getByRole('button', { name: 'Accept' }).click();
  await expect(toast).toContainText('accepted');

  await page.getByRole('link', { name: 'Orders' }).click();
  // The card is measured further down, so whatever may move the board has to have come in first.
  await expect(page.getByText('Calling a waiter')).toBeVisible();
  const kitchen = page.getByRole('region', { name: 'In the kitchen' });
  await kitchen.getByRole('button', { name: 'Ready' }).click();
  const road = page.getByRole('region', { name: 'Ready · On the way' });
  const card = road.locator('app-order-card');
  await expect(card.getByRole('button', { name: 'On the Way' })).toBeEnabled();

  // A short pull does nothing; one across the card takes the next step.
  const box = (await card.boundingBox())!;
  // On a card 400 px wide the pulls are 120 and 240 px. After the first the button still reads "On
  // the Way"; after the second the order is one step on and it reads "Deliver". The 0.4 below just
  // tells the two rounds apart.
  for (const share of [0.3, 0.6]) {
    await page.mouse.move(box.x + 20, box.y + 20);
    await page.mouse.down();
    await page.mouse.move(box.x + 20 + box.width * share, box.y + 24, { steps: 5 });
    await page.mouse.up();
    // Waits until the card lies in its place again, because the next pull starts from the same
    // measured box.
    await expect(card.getByRole('article')).toHaveCSS('translate', 'none');
    await expect(card.getByRole('button', { name: share < 0.4 ? 'On the Way' : 'Deliver' })).toBeVisible();
  }
  // Letting go of the card must not count as a click that opens its details.
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // Its table opens as any other, and Back leads to the board again.
  await card.getByRole('button', { name: 'Order Details' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Go to table' }).click();
  await expect(page).toHaveURL(/create2/);
  await page.getByRole('button', { name: 'Back' }).first().click();
  await expect(page).toHaveURL(/\/orders$/);

  await card.getByRole('button', { name: 'Deliver' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Deliver' }).click();
  await expect(page.getByRole('region', { name: 'Done' })).toContainText('Ayşe Demir');
});

test('a finger puts an order aside that covers the screen of a phone', async ({ page, backend }) => {
  await backend.control('platforms/trendyol', { on: true });
  await page.setViewportSize({ width: 360, height: 740 });
  await signIn(page);
  await unlock(page, pins.waiter);
  await backend.control('platforms/trendyol/order', { guest: 'Can Öztürk' });
  const toast = page.locator('app-order-toast');
  // It takes no swipe while it comes in.
  await toast.getByRole('button', { name: 'Accept' }).hover();

  // Touches are sent through the DevTools protocol, which ties this test to Chromium; `page.mouse`
  // would not produce touch events.
  const session = await page.context().newCDPSession(page);
  // Each `y` becomes one finger at x = 150. With none the list is empty, which is how `touchEnd`
  // says that the finger has left.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...y: number[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: y.map((y) => ({ x: 150, y })) });
  await touch('touchStart', 150);
  // Ten moves, from 140 up to 50, so the finger travels 100 px from where it was set down.
  for (let y = 140; y > 40; y -= 10) await touch('touchMove', y);
  await touch('touchEnd');
  await expect(toast).toHaveCount(0);
});

test('an order is rejected only by a long press, with a reason', async ({ page, backend }) => {
  await backend.control('platforms/trendyol', { on: true });
  await signIn(page);
  await unlock(page, pins.manager);
  await backend.control('platforms/trendyol/order', { guest: 'Can Öztürk' });
  await page.getByRole('link', { name: 'Orders' }).click();
  // What guests ask for stands above the orders, and moves them when it comes.
  await expect(page.getByText('Calling a waiter')).toBeVisible();
  const reject = page.locator('app-order-card').getByRole('button', { name: 'Reject' });
  // A short click rejects nothing and just brings up the hint in place of the button's word.
  await reject.click();
  await expect(page.locator('app-order-card').getByRole('button', { name: 'Press and hold' })).toBeVisible();
  // The hint is wider than the button's own word.
  await expect(reject).toBeVisible();
  // Holds the button down for 2.5 seconds. The press has to wait for the word "Reject" to be back,
  // as the locator finds the button by that name.
  await reject.click({ delay: 2500 });
  const window = page.getByRole('dialog');
  // A reason is chosen before the order is rejected; the long press alone has only opened this
  // window.
  await window.getByRole('radio').first().click();
  await window.getByRole('button', { name: 'Reject order' }).click();
  await expect(page.getByRole('region', { name: 'Done' })).toContainText('Cancelled');
});
