import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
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
  const expenses = TestBed.runInInjectionContext(() => new Expenses());
  await expenses.load({ from: '2000-01-01', to: '2100-01-01' });
  const path = `/reports/giders/${ice._id}`;
  if (fault) await bed.control('faults', { method: 'DELETE', path, ...fault });
  else await bed.ask(path, {}, 'DELETE');
  await expenses.delete(ice);
  expect([expenses.rows().map(({ aciklama }) => aciklama), bed.toasts]).toEqual([left, said]);
});

it.each([
  ['was ended in time', 0, true],
  ['nobody had ended for a week', 8, true],
  ['nobody had ended for four weeks', 28, true],
  ['is too far away', 40, false],
])('finds a closed check whose business day %s', async (_, days, isFound) => {
  await bed.control('past-month', { count: 1 });
  const { rows } = await reports.fetchReceipts({ from: '2000-01-01', to: '2100-01-01' });
  const closed_at = new Date(Date.parse(rows[0]!.closed_at) + days * 86_400_000).toISOString();
  expect(!!(await reports.fetchReceipt({ ...rows[0]!, closed_at }))).toBe(isFound);
});

it('corrects how a check was paid although the answer got lost', async () => {
  await bed.control('past-month', { count: 1 });
  const { rows } = await reports.fetchReceipts({ from: '2000-01-01', to: '2100-01-01' });
  await bed.control('faults', { method: 'PATCH', path: '/reports/receipts/*', kind: 'lose-answer' });
  const pays = [{ index: 4, label: 'Havale', amount: rows[0]!.total_price }];
  expect(await reports.updateReceiptPays(rows[0]!.gelir_id, pays)).toMatchObject({ pays });
});
