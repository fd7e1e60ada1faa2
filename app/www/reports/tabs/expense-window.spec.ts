/*
 * Runs the expense window, the service behind it and the expenses tab against a test server whose
 * faults can be set. The tests compare what the user is told with what the server's ledger really
 * holds, under lost, late and refused answers. Faults are set just before the click, so that
 * earlier steps run undisturbed. Time is sped up where the code under test waits.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { Expenses } from '../expenses';
import { ReportFigures } from '../report-figures';
import { ReportsService } from '../reports.service';
import { ExpenseWindowComponent } from './expense-window.component';
import { ExpensesTabComponent } from './expenses-tab.component';

let bed: ServerBed;

beforeEach(async () => {
  // Silences the errors that the provoked faults may log.
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: [Expenses, ReportFigures] });
  bed = await serverBed();
});

const frame = () => document.querySelector<HTMLElement>('.window-frame')!;
const submit = () => frame().querySelector<HTMLButtonElement>('app-busy-button button')!;

function fill(description: string, amount: string): void {
  // The fields come in document order: description, name, amount. The gap skips the optional name.
  const [text, , money] = frame().querySelectorAll<HTMLInputElement>('textarea, input');
  for (const [field, value] of [
    [text, description],
    [money, amount],
  ] as const) {
    field.value = value;
    // Setting `value` from code fires no event, and the component reads the field in its input
    // handler.
    field.dispatchEvent(new Event('input'));
  }
}

/**
 * Asks the server's own ledger, not the screen, so an expense written twice cannot go unnoticed.
 */
const written = async () =>
  (await bed.control<{ expenses: { aciklama: string; fiyat: number }[] }>('ledger')).expenses.map(
    ({ aciklama, fiyat }) => [aciklama, fiyat],
  );

const write = { method: 'POST', path: '/reports/giders' };
const lost = { ...write, kind: 'lose-answer' };
/** Whoever reads the list before the expense is answered. */
const unread = { method: 'GET', path: '/reports/giders', after: 1, kind: 'refuse' };

it.each<[string, object[]]>([
  ['the answer gets lost', [lost]],
  ['nobody can say at first whether it arrived', [lost, unread]],
  ['the server takes its time to answer', [{ ...write, kind: 'late-answer', delayMs: 60_000 }]],
  ['it is long on its way', [{ ...write, kind: 'delay', delayMs: 15_000 }]],
])('writes an expense down once, also when %s', async (_, faults) => {
  const added = TestBed.inject(Dialogs).open(ExpenseWindowComponent, {});
  await vi.waitFor(() => expect(submit().disabled).toBe(true));
  // A blank description with a good amount: waiting for "10" to appear shows that the input has
  // been handled, so the button is then disabled for the description's sake.
  fill('  ', '10');
  await vi.waitFor(() => expect(frame().textContent).toContain('10'));
  expect(submit().disabled).toBe(true);
  fill(' Buz ', '12,5');
  await vi.waitFor(() => expect(submit().disabled).toBe(false));
  // Somebody has moved this device's clock.
  const now = Date.now;
  // Sets the clock back by 3,600,000 ms, one hour, to show that finding the expense doesn't depend
  // on this device's time.
  vi.spyOn(Date, 'now').mockImplementation(() => now() - 3_600_000);
  for (const fault of faults) await bed.control('faults', fault);
  submit().click();
  expect(await whileTimeFlies(() => added)).toMatchObject({ aciklama: 'Buz', fiyat: 12.5 });
  expect(await written()).toEqual([['Buz', 12.5]]);
});

// The last number counts ledger entries, including the equal expense written beforehand: a refused
// post leaves 1, while a post whose answer was lost did arrive and makes 2.
it.each<[string, object[], string, number]>([
  ['it did not arrive, also after the very same expense', [{ ...write, kind: 'refuse' }], 'ADD_FAILED', 1],
  ['nobody says what became of it', [lost, { ...unread, times: 99 }], 'ADD_UNKNOWN', 2],
])('keeps what was typed when %s', async (_, faults, told, count) => {
  // Gives the list an expense with the same content, which must not be mistaken for the new one.
  await TestBed.inject(ReportsService).addGider('', 'Buz', 10);
  void TestBed.inject(Dialogs).open(ExpenseWindowComponent, {});
  await vi.waitFor(() => expect(frame()).toBeTruthy());
  fill('Buz', '10');
  await vi.waitFor(() => expect(submit().disabled).toBe(false));
  for (const fault of faults) await bed.control('faults', fault);
  submit().click();
  await whileTimeFlies(() => vi.waitUntil(() => frame().textContent!.includes(told), 90_000), 95);
  expect(frame().querySelector('textarea')!.value).toBe('Buz');
  expect(await written()).toHaveLength(count);
});

it('takes an expense back once somebody is sure', async () => {
  const expense = (await TestBed.inject(ReportsService).addGider('', 'Buz', 10))!;
  const tab = TestBed.runInInjectionContext(() => new ExpensesTabComponent());
  for (const isSure of [false, true]) {
    // Brackets reach the protected method. It isn't awaited yet, since it waits for the answer
    // given on the next line.
    const deleted = tab['delete'](expense);
    TestBed.inject(ConfirmService).answer(isSure);
    await deleted;
    expect(await written()).toHaveLength(isSure ? 0 : 1);
  }
});
