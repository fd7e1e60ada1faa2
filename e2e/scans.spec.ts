/*
 * Scans goods into a sale in three situations: with nothing in the way, with a dialog open, and
 * while a card is at the terminal. The steps build on one basket, so the amounts of the later ones
 * follow from what the earlier ones left in it. Goods that cannot join the sale at once have to
 * show up in a message or wait for the next sale.
 */
import { changeSettings, expect, pins, scannerOf, signIn, table, tap, test, unlock } from './fixtures.ts';

const [water, bottle, soda] = ['8690001001018', '8690001001025', '8690001001032'];
const [CABLE, WIRELESS] = [10, 100];

test('goods that a scanner has read are paid, wait for the next sale, or are named', async ({
  page,
  backend,
}) => {
  const terminal = (how: object) => backend.control<{ asks: object | null }>('devices/pavo-cloud', how);
  const basket = page.locator('app-basket-item-row');
  const missed = page.getByText(/Not added: /);
  const next = page.locator('app-next-sale-chip');
  // Has to come before the page loads, so that its timers can be moved on by 40 s later without
  // waiting.
  await page.clock.install();
  await signIn(page);
  await changeSettings(page, backend, { market: true, kuver_sor: false });
  await terminal({ on: true });
  await page.reload();
  await unlock(page, pins.cashier);
  await table(page, 'Bar 2').click();
  await expect(page.getByRole('searchbox')).toBeVisible();
  const scan = await scannerOf(page);

  await test.step('without a window', async () => {
    await scan(water, CABLE);
    await scan(bottle, WIRELESS);
    // These are the last four digits of the water's code, and yet they bring Ayran: a code counts
    // as a whole. The next scan, the water's code without its first two digits, finds nothing.
    await scan('1018', CABLE);
    await expect(basket).toContainText([/^.*Su/, /Büyük Su/, /Ayran/]);
    await scan('90001001018', CABLE);
    await expect(missed).toContainText('Not added: 90001001018.');
  });

  await test.step('in a window, which stays as it was', async () => {
    await page.locator('app-add-to-basket-button .count').last().click();
    await expect(page.getByRole('dialog')).toBeVisible();
    await scan(soda, WIRELESS);
    await scan(soda, CABLE);
    await expect(missed).toContainText(`90001001018, 2× ${soda}`);
    // The window still takes its own 5 after two scans, so none of their digits went into it.
    await tap(page, /^5$/, 'OK');
    await expect(basket.last()).toContainText('₺375');
  });

  /** The guest at the terminal takes 40 s, and the next customer's goods are scanned before and after the screen gives up on him. */
  const payAtLast = async (amount: number, guest: string) => {
    await page.getByRole('button', { name: 'Credit Card', exact: true }).click();
    await expect.poll(() => terminal({})).toMatchObject({ asks: { amount } });
    await scan(soda, CABLE);
    await expect(next).toContainText('Gazoz');
    await page.clock.fastForward(40_000);
    await scan(soda, WIRELESS);
    await expect(next).toContainText('2× Gazoz');
    await terminal({ guest, once: true });
    await expect(next).toBeEmpty();
  };

  await test.step('while a card is declined', async () => {
    await payAtLast(495, 'refused');
    await expect(page.getByText('Added to this sale: 2× Gazoz')).toBeVisible();
  });
  await test.step('while a card is charged', async () => {
    // The declined sale went on with the two Gazoz added: 495 + 2 × 100 = 695.
    await payAtLast(695, 'pays');
    // Exactly two rows: the paid goods are gone, and those that waited have become the new sale.
    await expect(basket).toHaveText([/Gazoz/, /Gazoz/]);
  });
});
