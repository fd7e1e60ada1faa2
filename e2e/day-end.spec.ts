/*
 * Ends a day with two tills and expects a single receipt on paper, even when the answer to a
 * decisive request is lost. Each case says which tills have a printer and which request loses its
 * answer. Printers are connected before the tills sign in, and the tables are closed before the
 * day is ended.
 */
import { idOf } from '../local-server/ids.ts';
import type { Desk } from '../local-server/records.ts';
import { type Backend, connectPrinters, expect, owner, pins, signIn, test, unlock } from './fixtures.ts';

for (const { evening, withPrinter, lost } of [
  {
    evening: 'one till has no printer, and does not hear that it has ended the day',
    withPrinter: [1],
    lost: '/rest/end_day',
  },
  {
    evening: 'both tills want to print, and one does not hear that it may',
    withPrinter: [0, 1],
    lost: '/reports/gunsonu_mark_printed',
  },
])
  test(`a day has one receipt: ${evening}`, async ({ page, browser, baseURL, backend }) => {
    const context = await browser.newContext({ baseURL });
    const tills = [page, await context.newPage()];
    // The numbers are places in tills: with [1], the till that ends the day has no printer, and
    // the other has to print.
    for (const index of withPrinter) await connectPrinters(tills[index]!, backend);
    await Promise.all(tills.map((till) => signIn(till).then(() => unlock(till, pins.manager))));
    await closeTables(backend);
    // Set last, so that the lost answer meets the end of the day and none of the preparations.
    await backend.control('faults', { method: 'POST', path: lost, kind: 'lose-answer' });

    await page.getByRole('link', { name: 'Settings' }).click();
    await page.getByRole('button', { name: 'End Day' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'End Day' }).click();

    await expect(page.getByText('End of Day completed.')).toBeVisible();

    // Reduces each print job to the heading of the day's receipt and drops jobs without it, so
    // other tickets do not count.
    const receipts = async () =>
      (await backend.control<{ text: string }[]>('print-jobs'))
        .map(({ text }) => /GUNSONU RAPORU/.exec(text)?.[0])
        .filter(Boolean);
    await expect.poll(receipts).toHaveLength(1);
    // The poll stops at the first receipt. A second one could still follow, so the count is taken
    // again a second later.
    await page.waitForTimeout(1_000);
    expect(await receipts()).toHaveLength(1);
    await context.close();
  });

/** Everybody goes home: no day ends over an open table. */
async function closeTables(backend: Backend): Promise<void> {
  const ask = async (path: string, body: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const answer = await fetch(backend.url + path, { method: 'POST', headers, body: JSON.stringify(body) });
    return ((await answer.json()) as { data: { access_token: string } }).data;
  };
  const { access_token } = await ask('/auth/login', owner);
  // Goes through each desk the backend lists, one after another, and charges it to the account of
  // one and the same customer.
  for (const { _id } of await backend.control<Desk[]>('desks'))
    await ask('/table/pay_cari', { desk_id: _id, cari_user_id: idOf('customer', 10) }, access_token);
}
