import type { Page } from '@playwright/test';
import { connectPrinters, expect, pins, signIn, test, unlock } from './fixtures.ts';

const platforms = ['deliveryhero', 'trendyol', 'fuudy', 'migrosyemek', 'reztoran'];

/*
 * Three tills see every order: a tablet without a printer, and two with the business's printers. Nobody touches them.
 */
test('three tills accept every order once, open one table, and print one ticket and one receipt', async ({
  page,
  browser,
  baseURL,
  backend,
}) => {
  const contexts = await Promise.all([1, 2].map(() => browser.newContext({ baseURL })));
  const [first, second] = await Promise.all(contexts.map((context) => context.newPage()));
  for (const till of [first!, second!]) await connectPrinters(till, backend);
  for (const platform of platforms) {
    await backend.control(`platforms/${platform}`, { on: true });
    await backend.control('settings', { [`${platform}_otomatik_onay`]: true });
  }
  await Promise.all([page, first!, second!].map(start));

  await backend.control('faults', { method: 'PUT', path: '/trendyol/order/accept', kind: 'lose-answer' });
  const order = [[1, 'Ayran']];
  const placed: { id: string; number: string }[] = [];
  for (const platform of platforms)
    placed.push(await backend.control(`platforms/${platform}/order`, { order }));

  const papers = async () => {
    const all = await backend.control<{ printer: string; text: string }[]>('print-jobs');
    return placed.map(({ number }) => {
      const own = all.filter(({ text }) => text.includes(number));
      return own.map(({ printer }) => printer).sort();
    });
  };
  const each = placed.map(() => ['Adisyon', 'Bar']);
  await expect.poll(papers, { timeout: 35_000 }).toEqual(each);
  // Whoever asks ten seconds later finds everything done.
  await new Promise((done) => setTimeout(done, 11_000));
  expect(await papers()).toEqual(each);
  const desks = await backend.control<{ notification_id?: string }[]>('desks');
  expect(
    placed.map(({ id }) => desks.filter(({ notification_id }) => notification_id === id).length),
  ).toEqual(placed.map(() => 1));
  await Promise.all(contexts.map((context) => context.close()));
});

async function start(till: Page): Promise<void> {
  await signIn(till);
  await unlock(till, pins.manager);
}
