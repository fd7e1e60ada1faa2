/*
 * Fills a till with a month of past sales and one card payment of today, and checks the reports
 * against the ledger. The later steps each change something, such as a refund, a corrected payment
 * or an expense, and compare today's figures again. They share one page and one ledger, so their
 * order matters: each starts on the range and with the bookings that the one before has left. The
 * last step holds the printed end-of-day report against the same sums.
 */
import { changeSettings, connectPrinters, expect, pins, signIn, tap, test, unlock } from './fixtures.ts';
import { agreeWithLedger, booksOf } from './reports-agree.ts';

test('every figure agrees with the ledger, also after corrections and after midnight', async ({
  page,
  backend,
}) => {
  test.slow();
  await connectPrinters(page, backend);
  // Booked before the sign-in, so the past sales are there when the till first loads.
  await backend.control('past-month', { count: 400 });
  await signIn(page);
  await backend.control('devices/pavo-terminal', { on: true, guest: 'pays' });
  await unlock(page, pins.manager);
  await backend.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  const table = page.getByRole('button', { name: /^Masa 2\b/ });
  await table.filter({ hasText: '590' }).click();
  await page.getByRole('button', { name: 'Credit Card' }).click();
  await expect(table).toContainText('Empty');
  await changeSettings(page, backend, { market: true });

  await page.getByRole('link', { name: 'Reports' }).click();
  // `Today` comes last because the steps after this work on today's receipts.
  for (const range of ['Yesterday', 'Last 7 Days', 'This Month', 'Today'] as const)
    await test.step(range, () => agreeWithLedger(page, backend, range));

  await test.step('a phone shows a week down to its total', async () => {
    // Kept to be put back at the end of the step, as the later steps use the wide screen.
    const till = page.viewportSize()!;
    await page.setViewportSize({ width: 360, height: 740 });
    await page.getByRole('button', { name: 'Last 7 Days' }).click();
    await page.getByRole('button', { name: 'Daily Revenue' }).click();
    await expect(page.locator('button.day')).toHaveCount(7);
    // The wheel scrolls whatever is under the pointer, so it first has to be inside the 360 × 740
    // window.
    await page.mouse.move(180, 400);
    await page.mouse.wheel(0, 5_000);
    await expect(page.getByText('Grand Total')).toBeInViewport();
    await page.setViewportSize(till);
    await page.getByRole('button', { name: 'Today' }).click();
  });

  await test.step('a guest gets the card’s money back', async () => {
    await page.getByRole('button', { name: 'Closed Receipts' }).click();
    // The first receipt has to be the card payment made above; the charges of 590 and −590 below
    // confirm it.
    await page
      .getByRole('button', { name: /^Receipt \d/ })
      .first()
      .click();
    await tap(page, 'Pavo Cancel');
    // The first tap only opens a second dialog over the receipt. The next tap has to wait until
    // both are there.
    await expect(page.getByRole('dialog')).toHaveCount(2);
    await tap(page, 'Pavo Cancel');
    await expect(page.getByRole('dialog')).toContainText('Canceled');
    const { charges } = await backend.control<{ charges: { amount: number }[] }>('ledger');
    expect(charges.map(({ amount }) => amount)).toEqual([590, -590]);
    await tap(page, 'Close');
    // The canceled sale still counts as a check, but its 590 must be gone from the revenue, the
    // payments and the rooms.
    await agreeWithLedger(page, backend, 'Today');
  });

  await test.step('cash was paid by card', async () => {
    await page.getByRole('button', { name: 'Closed Receipts' }).click();
    const row = page.locator('app-receipt-row').filter({ hasText: 'Cash' }).first();
    await row.getByRole('button').click();
    await tap(page, 'Edit', 'Delete Cash');
    const editor = page.getByRole('dialog').last();
    // With the cash deleted, nothing covers the receipt's amount, and it cannot be saved until
    // another payment is added.
    await expect(editor.getByRole('button', { name: 'Save' })).toBeDisabled();
    await editor.getByRole('combobox').selectOption({ label: 'Havale' });
    await tap(page, /^Add ₺/, 'Save');
    // The editor has closed and the receipt below it is left, so the next check reads the receipt
    // and not the editor.
    await expect(page.getByRole('dialog')).toHaveCount(1);
    await expect(page.getByRole('dialog')).toContainText('Havale');
    await tap(page, 'Close');
    // `booksOf()` now finds corrected payments on this receipt, so the amount has to move from one
    // method to the other while the revenue stays the same.
    await agreeWithLedger(page, backend, 'Today');
  });

  await test.step('ice was bought', async () => {
    await page.getByRole('button', { name: 'Add Expense' }).click();
    await page.getByLabel('Description').fill('Buz');
    // Written the Turkish way, with a dot for thousands and a comma before the cents: 1250.5.
    await page.getByLabel('Amount').fill('1.250,50');
    await tap(page, 'Add Expense');
    await expect(page.locator('app-expenses-tab .rows .row').first()).toContainText('Buz');
    await agreeWithLedger(page, backend, 'Today');
  });

  await test.step('the printed receipt of yesterday says the same', async () => {
    await page.getByRole('button', { name: 'Yesterday' }).click();
    await page.getByRole('button', { name: 'Daily Revenue' }).click();
    await page.locator('button.day').click();
    await page.getByRole('button', { name: 'Print End of Day' }).click();
    await expect(page.getByText('End-of-day report printed')).toBeVisible();
    const papers = await backend.control<{ text: string }[]>('print-jobs');
    const paper = papers.find(({ text }) => text.includes('GUNSONU RAPORU'))!.text;
    // Reads the number after a label and its spaces. A label that is not on the paper gives `NaN`,
    // which equals none of the expected sums.
    const printed = (label: string) => Number(RegExp(`${label} +([\\d.]+)`).exec(paper)?.[1]);
    const { taken, checks, pays } = await booksOf(backend, 'Yesterday');
    // Has to name the methods in the order of `pays`, by rising number. As `pays` leaves out sums
    // of 0, yesterday needs sales in all four.
    const methods = ['NAKIT', 'KREDI KARTI', 'PLUXEE', 'MULTINET'].map(printed);
    expect(['TOPLAM CIRO', 'TOPLAM TAHSILAT'].map(printed)).toEqual([taken, taken]);
    // The `\b` keeps a count of 4 from matching 40. With the paper in the same comparison, a
    // failure shows its whole text beside the figures.
    expect([paper, methods]).toEqual([expect.stringMatching(RegExp(`ADISYON SAYISI +${checks}\\b`)), pays]);
  });
});
