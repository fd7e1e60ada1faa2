/*
 * Drives the web till in a real WebKit engine, at tablet and phone sizes, against the test
 * backend. The `till` fixture gives a test its own browser session, and the tests steer it by the
 * visible names of buttons. One test follows orders and payments through to the backend's ledger;
 * the other follows the state of the page's audio context. Both poll, since page and backend
 * answer in their own time.
 */
import { hasWebKit } from '../tools/browsers.ts';
import { expect, keys, owner, pins, test as base } from './fixtures.ts';
import { WebKitTill } from './webkit.ts';

const test = base.extend<{ till: WebKitTill }>({
  // Asking for `backend` has it set up before the browser starts and torn down after it.
  till: async ({ backend: _fresh }, use, info) => {
    const till = new WebKitTill();
    try {
      await till.start(info.outputPath('config'));
      await use(till);
      // A failed test does not throw out of `use`, so its status is compared here, while the
      // session can still take a picture.
      if (info.status !== info.expectedStatus) await till.screenshot(info.outputPath('screen.png'));
    } finally {
      // Also reached when `start` fails halfway, so that programs already spawned do not outlive
      // the test.
      await till.close();
    }
  },
});

test.skip(!hasWebKit(), 'tills on iPads and iPhones, whose engine comes with webkit2gtk-driver and xvfb');

for (const [device, width, height] of [
  ['an iPad', 1180, 820],
  ['an iPhone', 390, 844],
] as const)
  test(`on ${device} a dish is picked, sent and paid, a bill is split, and the plan opens`, async ({
    till,
    backend,
    baseURL,
  }) => {
    test.slow();
    await till.open(`${baseURL}/login`, width, height);
    await till.fill('input[autocomplete=email]', owner.email);
    await till.fill('input[type=password]', owner.password);
    await till.tap(/^Sign in$/, ...keys(pins.manager));

    await till.tap(/^Masa 2\b/, /one more/, /^OK$/);
    await expect.poll(() => till.run(unreadableCards)).toEqual([]);
    await till.tap(/^Adana Kebap/, /^Duble/, /^Pilav/, /^Add to Basket/, /^Send Order/);
    // The amount is part of the button's name, so this tap waits until the order sent above has
    // reached the table.
    await till.tap(/^Masa 2\b.*1,191\.00/, /^Cash$/);
    await till.tap(/^Masa 1\b.*1,845\.50/, /^Other$/);
    await till.tap(/^Split by people/, /^Cash/, /^Add/, /^Card/, /^Add/, /^Complete payment/);
    await till.tap(/^Floor plan$/, /^(Masa )?9\b/, /^Cash$/);

    const paid = async () => {
      const { bookings } = await backend.control<{ bookings: { pays: object }[] }>('ledger');
      return bookings.map(({ pays }) => pays);
    };
    // Key 0 holds cash and 1 card: 1,845.50 split between two people is 922.75 each.
    await expect.poll(paid).toEqual([{ 0: 1191 }, { 0: 922.75, 1: 922.75 }, { 0: 5004 }]);
  });

test('an order can be heard at a till that somebody has touched before it came', async ({
  till,
  baseURL,
}) => {
  await till.open(`${baseURL}/login`, 1180, 820);
  // Must follow `open`, as loading a page discards it; contexts made from here on are reachable as
  // `window.sound`.
  await till.run(`
    window.AudioContext = class extends AudioContext {
      constructor() {
        super();
        window.sound = this;
      }
    };`);
  const state = () => till.run('return window.sound?.state ?? "none"');
  // Shows that the engine holds back sound without a tap; otherwise "running" below would prove
  // nothing.
  expect(await till.run('return new AudioContext().state')).toBe('suspended');
  await till.fill('input[autocomplete=email]', owner.email);
  await till.fill('input[type=password]', owner.password);
  await till.tap(/^Sign in$/);
  await expect.poll(state).toBe('running');
  // A locked screen stops it.
  await till.run('return window.sound.suspend()');
  await till.tap(/^1$/);
  await expect.poll(state).toBe('running');
});

/** The products whose name or price nobody sees who scrolls past all of them. */
const unreadableCards = `return (async () => {
  const cards = [...document.querySelectorAll('app-menu-product-card')].reverse();
  const unreadable = cards.length ? [] : ['There are no products'];
  for (const card of cards) {
    card.scrollIntoView({ block: 'center' });
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    const isSeen = (part) => {
      const { x, y, width, height } = card.querySelector(part).getBoundingClientRect();
      return card.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    };
    if (!['.name', '.price'].every(isSeen)) unreadable.push(card.textContent.trim());
  }
  return unreadable;
})()`;
