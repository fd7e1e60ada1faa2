/*
 * Tests the reports screen as a whole, against a test server whose answers can be delayed, refused
 * or replaced. Before each test the date is set and a month of checks is put on the server; then
 * `open` signs somebody in with the given rights and creates the screen. The tests press buttons
 * by their text and wait until the page shows what is expected. They cover which tabs and sums a
 * right opens, late and failed answers, a clock that has jumped, and printing.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { NoAnswer } from '../core/requests/server-failures';
import { AuthRefreshService } from '../core/session/auth-refresh.service';
import { TokenStorageService } from '../core/session/token-storage.service';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { Dialogs } from '../shell/window/dialogs';
import { ReportsComponent } from './reports.component';

let bed: ServerBed;

beforeEach(async () => {
  // Fakes the date alone. Timers keep running, which vi.waitFor, the delayed answers and the pause
  // of 500 ms below depend on. With 20 March as today, the month so far has 20 days.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-20T15:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  bed = await serverBed();
  await bed.control('past-month', { count: 300 });
});

/**
 * The rights have to be stored before the component is created, because its constructor starts
 * loading at once. `texts` and `press` search the page anew at each call, so they see what is
 * shown at that moment. `press` takes the first button that contains the text and throws if there
 * is none, which lets vi.waitFor repeat it until the button appears.
 */
function open(...rights: string[]) {
  const permissions = Object.fromEntries(rights.map((right) => [right, true]));
  TestBed.inject(TokenStorageService).setPersonnel({ email: 'elif', permissions });
  const screen = TestBed.createComponent(ReportsComponent);
  const page = screen.nativeElement as HTMLElement;
  const texts = (what: string) => [...page.querySelectorAll(what)].map((one) => one.textContent!.trim());
  const press = (text: string) =>
    [...page.querySelectorAll('button')].find((one) => one.textContent!.includes(text))!.click();
  return { page, texts, press };
}

/**
 * The page shows the translation keys themselves in these tests, so tabs are compared and pressed
 * by key.
 */
const daily = 'REPORTS.PAGE.TAB_DAILY';
const receipts = 'REPORTS.PAGE.TAB_RECEIPTS';
const expenses = 'REPORTS.PAGE.TAB_EXPENSES';
const payments = 'REPORTS.PAGE.TAB_PAYMENTS';
const products = 'REPORTS.PAGE.TAB_PRODUCTS';

// Each row: what somebody may do, the tabs, and how many sums stand above them; the first tab is open.
it.each([
  [['rapor_kapanan_adisyonlar'], [receipts], 0],
  [['rapor_kapanan_adisyonlar', 'giderler'], [receipts, expenses], 0],
  [['giderler'], [expenses], 4],
  [['gelirler'], [daily, payments, products], 4],
])('who may %s sees %s', async (rights, tabs, sums) => {
  // The four sums belong either to the revenue or to the expenses tab. Somebody who may see
  // receipts but no revenue starts on the receipts tab and gets none, even with the right to
  // expenses.
  const { texts } = open(...rights);
  await vi.waitFor(() => expect(texts('.tabs .chip')).toEqual(tabs));
  await vi.waitFor(() => expect(texts('.sums dd')).toHaveLength(sums));
  expect(texts('.tabs [aria-pressed=true]')).toEqual([tabs[0]]);
});

it('shows nothing of the days of before under new ones, in whatever order the answers come', async () => {
  const { texts, press } = open('gelirler');
  await vi.waitFor(() => expect(texts('button.day')).toHaveLength(1));
  // Both presses below happen before either delayed answer can arrive, so two requests are under
  // way at once.
  await bed.control('faults', { path: '/reports/summary', kind: 'delay', delayMs: 300 });
  press('PRESET_YESTERDAY');
  press('PRESET_MONTH');
  await vi.waitFor(() => expect(texts('button.day')).toHaveLength(20));
  // Waits longer than the delay of 300 ms, so that a late answer for yesterday would have arrived
  // by now and replaced the 20 days with its own.
  await new Promise((done) => setTimeout(done, 500));
  expect(texts('button.day')).toHaveLength(20);
  await bed.control('faults', { path: '/reports/summary', kind: 'refuse', times: 9 });
  press('PRESET_YESTERDAY');
  await vi.waitFor(() => expect(texts('app-list-state')).toEqual([expect.stringContaining('LOAD_ERROR')]));
  // The sums of the month must go when yesterday can't be read, or they would stand under the
  // wrong date.
  expect(texts('.sums dd')).toEqual([]);
});

it('shows the figures of no other day as those of today, on a till whose clock has jumped', async () => {
  let learns: PromiseWithResolvers<void>;
  // Each call makes a new promise and `learns` belongs to the latest one, so the test decides when
  // each attempt to learn the time ends and how.
  vi.spyOn(TestBed.inject(AuthRefreshService), 'learnTime').mockImplementation(
    () => (learns = Promise.withResolvers()).promise,
  );
  // Three days back, the till would take 17 March for today. Until the time is learned the screen
  // has to show neither days nor sums.
  vi.setSystemTime(Date.now() - 3 * 86_400_000);
  const { texts, press } = open('gelirler', 'giderler');
  const shown = () => [texts('app-list-state'), texts('.sums dd .figures'), texts('button.day').length];
  await vi.waitFor(() => expect(shown()).toEqual([[expect.stringContaining('LOADING')], [], 0]));
  learns!.reject(new NoAnswer());
  await vi.waitFor(() => expect(shown()).toEqual([[expect.stringContaining('LOAD_ERROR')], [], 0]));
  // The preset is still waiting for its date, so the retry asks for the time again instead of
  // reading the range chosen at the start.
  press('PAGE.RETRY');
  // The clock has to be right before the promise resolves, because the dates of "today" are worked
  // out after that.
  vi.setSystemTime(Date.now() + 3 * 86_400_000);
  learns!.resolve();
  await vi.waitFor(() => expect(shown()[2]).toBe(1));
  expect(texts('p.range')).toEqual(['20.03.2026']);
});

it('shows today in a session that can’t be renewed but still works, though its clock has jumped', async () => {
  // `isSpent` is a getter on the class, hence the spy on the prototype. It turns true while the
  // time is being asked for, so loadPreset has to check again after the failure to get on with the
  // clock it has.
  const isSpent = vi.spyOn(AuthRefreshService.prototype, 'isSpent', 'get');
  vi.spyOn(TestBed.inject(AuthRefreshService), 'learnTime').mockImplementation(async () => {
    isSpent.mockReturnValue(true);
    throw new NoAnswer();
  });
  // Ten minutes ahead is still 20 March, so the till's own clock gives the right day.
  vi.setSystemTime(Date.now() + 600_000);
  const { texts } = open('gelirler');
  await vi.waitFor(() => expect(texts('button.day')).toHaveLength(1));
  expect(texts('p.range')).toEqual(['20.03.2026']);
});

it.each([
  [['giderler'], [expenses], false],
  [['gelirler', 'giderler'], [daily, payments, products, expenses], true],
  [['gelirler'], [], true],
])('lets whoever may %s enter expenses before the first guest has paid', async (rights, tabs, isBare) => {
  // A summary with no checks is what makes the screen count as empty. Whoever may enter expenses
  // must still get the tabs, while revenue alone leaves none to show.
  const body = { status: true, data: { total_adisyon: 0 } };
  await bed.control('faults', { path: '/reports/summary', status: 200, body, times: 9 });
  const { texts, press } = open(...rights);
  const saysNothing = () => texts('app-list-state').some((text) => text.includes('NO_DATA'));
  await vi.waitFor(() => expect([texts('.tabs .chip'), saysNothing()]).toEqual([tabs, isBare]));
  if (!tabs.length) return;
  press(expenses);
  await vi.waitFor(() => expect([texts('app-expenses-tab').length, saysNothing()]).toEqual([1, false]));
});

it('counts what was taken in all rooms where nobody sees that some were chosen', async () => {
  const { texts, press } = open('gelirler');
  const revenue = () => texts('.sums dd')[0];
  await vi.waitFor(() => expect(texts('button.day')).toHaveLength(1));
  // Kept as the figure for all rooms. It has to change once a room is chosen, and to return on the
  // daily tab although the choice itself was not cleared.
  const all = revenue();
  press(payments);
  await vi.waitFor(() => expect(texts('app-payments-tab .chip').length).toBeGreaterThan(2));
  press(texts('app-payments-tab .chip')[1]);
  await vi.waitFor(() => expect(revenue()).not.toBe(all));
  press(daily);
  await vi.waitFor(() => expect(revenue()).toBe(all));
});

it('shows an expense that arrived late to whoever looks for it before adding it again', async () => {
  const { texts, press } = open('giderler');
  await vi.waitFor(() =>
    expect(texts('app-expenses-tab .foot, app-expenses-tab app-list-state')).toHaveLength(1),
  );
  // Stands for a window whose expense was saved without the till hearing of it: the server has it,
  // the window gives null. The screen then has to read the list again.
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(async () => {
    await bed.ask('/reports/giders', { aciklama: 'Buz', fiyat: 10 });
    return null;
  });
  press('ADD_EXPENSE');
  await vi.waitFor(() => expect(texts('app-expenses-tab .rows').join()).toContain('Buz'));
});

it('prints what was sold on the days that are shown', async () => {
  bed.set({ gunsonu_urun_satis_raporu: true });
  const { texts, press } = open('gelirler');
  await vi.waitFor(() => press('TAB_PRODUCTS'));
  await vi.waitFor(() => expect(texts('app-products-tab button')).toHaveLength(1));
  await bed.control('faults', { path: '/reports/product_sales', kind: 'delay', delayMs: 300 });
  press('PRESET_MONTH');
  // The button has to vanish while the new days load, or the sales of the days before could be
  // printed under the new range.
  await vi.waitFor(() => expect(texts('app-products-tab button')).toEqual([]));
  await vi.waitFor(() => expect(texts('app-products-tab .row').length).toBeGreaterThan(2));
  press('PRINT_PRODUCT_SALES');
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  const [{ text }] = await bed.papers();
  // The paper must name the month up to the faked today, not the single day that was shown first.
  expect(text).toContain('TARIH: 2026-03-01 - 2026-03-20');
  await vi.waitFor(() => expect(bed.toasts).toEqual(['REPORTS.PAGE.PRODUCT_SALES_PRINTED']));
});
