/*
 * Tests ReportsService and the list of expenses against a test server that can lose or refuse
 * answers. Most tests first write something through the service or straight to the server, then
 * set a fault, and check that the result is the same as if the answer had come. Several run with a
 * business day that has been open for weeks, since records are then filed under a day long past.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { whileTimeFlies } from '../core/testing/fast-time';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { Expenses } from './expenses';
import { ReportsService } from './reports.service';

let bed: ServerBed;
let reports: ReportsService;
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  reports = TestBed.inject(ReportsService);
});

it.each<[string, object | null, string[], string[]]>([
  ['is gone although the answer got lost', { kind: 'lose-answer' }, [], []],
  ['is gone when another till was faster', null, [], []],
  ['stays when the server refuses', { status: 200, body: { status: false } }, ['Buz'], ['ERRORS.GENERIC']],
])('a deleted expense %s', async (_, fault, left, said) => {
  const ice = await reports.addGider('', 'Buz', 10);
  // Built by hand in an injection context, as no component provides it here.
  const expenses = TestBed.runInInjectionContext(() => new Expenses());
  await expenses.load({ from: '2000-01-01', to: '2100-01-01' });
  const path = `/reports/giders/${ice._id}`;
  // Without a fault the expense is deleted directly on the server first, as another till would do,
  // so the delete below finds nothing.
  if (fault) await bed.control('faults', { method: 'DELETE', path, ...fault });
  else await bed.ask(path, {}, 'DELETE');
  await expenses.delete(ice);
  expect([expenses.rows().map(({ aciklama }) => aciklama), bed.toasts]).toEqual([left, said]);
});

/** The business day began that long ago, and nobody has ended it since. */
async function openFor(days: number): Promise<void> {
  const now = Date.now();
  // For 2 days, an expense is written 7 days ago and that day is ended; the next one, 2 days ago,
  // falls into a new business day that stays open. Then the clock returns to now.
  for (const daysAgo of [days + 5, days]) {
    vi.setSystemTime(now - daysAgo * 86_400_000);
    await bed.ask('/reports/giders', { aciklama: 'Ekmek', fiyat: 20 });
    if (daysAgo > days) await bed.ask('/rest/end_day', {});
  }
  vi.setSystemTime(now);
}

it.each([0, 8, 28, 45])('finds a closed check whose business day has been open for %i days', async (days) => {
  await openFor(days);
  const [desk] = await bed.control<{ _id: string }[]>('desks');
  await bed.ask('/table/pay_all', { desk_id: desk!._id, pays: { 0: 10 } });
  const { rows } = await reports.fetchReceipts({ from: '2000-01-01', to: '2100-01-01' });
  // The single receipt must equal its row in the list, however long ago its business day began.
  expect(await reports.fetchReceipt(rows[0]!)).toEqual(rows[0]);
});

it.each([2, 45])(
  'writes an expense down once, and deletes it, where the day has been open for %i days',
  async (days) => {
    await openFor(days);
    await bed.control('faults', { method: 'POST', path: '/reports/giders', kind: 'lose-answer' });
    // The answer to the first attempt is lost, and time is sped up so that the test needn't sit
    // through the waiting.
    const ice = await whileTimeFlies(() => reports.addGider('', 'Buz', 10));
    expect(ice).toMatchObject({ aciklama: 'Buz' });
    await bed.control('faults', { method: 'DELETE', path: '/reports/giders/*', kind: 'refuse' });
    // A refusal has to reach the caller as an error, unlike an expense that is already gone.
    await expect(reports.deleteGider(ice)).rejects.toThrow();
  },
);

it('corrects how a check was paid although the answer got lost', async () => {
  await bed.control('past-month', { count: 1 });
  const { rows } = await reports.fetchReceipts({ from: '2000-01-01', to: '2100-01-01' });
  await bed.control('faults', { method: 'PATCH', path: '/reports/receipts/*', kind: 'lose-answer' });
  const pays = [{ index: 4, label: 'Havale', amount: rows[0]!.total_price }];
  // The server answers with method numbers alone, so the label "Havale" in the result comes from
  // the lines that were sent.
  expect(await reports.updateReceiptPays(rows[0]!.gelir_id, pays)).toMatchObject({ pays });
});
