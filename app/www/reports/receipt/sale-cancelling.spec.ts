/*
 * Runs whole cancellations against a test server and a simulated terminal, with lost answers,
 * refusals, page reloads and campus purses. Each test starts from a sale of 100 that was really
 * paid through `Checkout`. `truth` then compares three places that can disagree: the guest's
 * money, the server's books and the payments still stored in the till. Waiting is done in sped-up
 * time, and after a reload `minutesLater` starts the session that takes up stored work.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { Checkout } from '../../checkout/checkout';
import { KampoRefunds } from '../../checkout/campus/kampo-refunds';
import { KampoService } from '../../checkout/campus/kampo.service';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { startSession } from '../../checkout/testing/paying-table';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { ManagerApproval } from '../../discounts/manager-approval';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TableService } from '../../tables/desks/table.service';
import { ReportReceipt } from '../report-receipt';
import { ReportsService } from '../reports.service';
import { SaleCancelling } from './sale-cancelling';

let bed: ServerBed;

beforeEach(async () => {
  // Failures are provoked on purpose here, so their log lines are kept out of the test output.
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  const desks = await bed.control<Desk[]>('desks');
  const { _id } = desks.find(({ status }) => status === 0)!;
  const line = { _id: 'pide', unique_id: 'a', name: 'Pide', price: 100, kdv: 10, count: 1 };
  await bed.ask('/order/create', { desk_id: _id, items: [line], kuver: 0 });
  const desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  // Without a purse, `canCancel` needs `market` to be on; the tests about purses switch it off
  // again.
  bed.set({ ...(await terminal({ on: true, guest: 'pays' })), market: true });
  const payment = { from: 'quick', part: null, accountId: '', pays: { 1: 100 }, sum: 100 } as const;
  await whileTimeFlies(() => TestBed.inject(Checkout).pay(desk, payment));
  // Says yes for the person at the till, so `cancel` gets past its question unless a manager has
  // to be asked.
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
});

/**
 * Changes how the terminal behaves and returns the settings that go with it; only the setup has to
 * store those.
 */
const terminal = async (change: object) =>
  (await bed.control<{ settings: RestSettings }>('devices/pavo-terminal', change)).settings;

/**
 * Fetched anew on each call, so `pavo_canceled` is what the server says now. A receipt taken
 * earlier keeps its old value.
 */
async function receipt(): Promise<ReportReceipt> {
  const { rows } = await TestBed.inject(ReportsService).fetchReceipts({ from: '2000', to: '3000' });
  return rows[0];
}

/**
 * Looked up on each call, so no test holds on to an instance from before `bed.reload()`.
 */
const cancelling = () => TestBed.inject(SaleCancelling);

/** What the guest has paid, what the books say of it, and what the till still has to tell the server. */
async function truth() {
  // The ledger's charges are added up: 100 while the sale stands, 0 once it is given back, and
  // less than that if it were given back twice.
  const { charges } = await bed.control<{ charges: { amount: number }[] }>('ledger');
  return {
    paid: charges.reduce((sum, { amount }) => sum + amount, 0),
    isCancelled: (await receipt()).pavo_canceled,
    untold: TestBed.inject(PendingPayments).list().length,
  };
}

const givenBack = { paid: 0, isCancelled: true, untold: 0 };
const kept = { paid: 100, isCancelled: false, untold: 0 };

async function minutesLater(minutes: number): Promise<void> {
  // For 1 minute the timer takes 60,000 ms and the limit is 61, just past the 60 seconds, so the
  // timer can end first.
  await whileTimeFlies(
    () => {
      startSession();
      return new Promise((done) => setTimeout(done, minutes * 60_000));
    },
    minutes * 60 + 1,
  );
}

it('gives the money back, once, and says so everywhere', async () => {
  const sale = await receipt();
  expect(cancelling().canCancel(sale)).toBe(true);
  // The first call sets `running` before it awaits anything, so the second finds it and returns
  // without asking the terminal.
  await Promise.all([cancelling().cancel(sale), cancelling().cancel(sale)]);
  expect(await truth()).toEqual(givenBack);
  expect([...cancelling().cancelled()]).toEqual([sale.gelir_id]);
  // The receipt has to be fetched again: `sale` still says that it was not cancelled.
  expect(cancelling().canCancel(await receipt())).toBe(false);
});

it('asks a manager where the business wants that, and does nothing after a no', async () => {
  bed.set({ pavo_cancel_send_notice: true });
  const ask = vi.spyOn(TestBed.inject(ManagerApproval), 'ask').mockResolvedValue(false);
  const sale = await receipt();
  await cancelling().cancel(sale);
  expect(ask.mock.calls[0][0]).toMatchObject({
    type: 'pavo_iptal',
    deskName: sale.desk_name,
    reason: expect.stringContaining(sale.pavo_payment!.order_no),
  });
  // A no comes before anything is written down, so nothing is left to tell, and the step goes back
  // to undefined rather than `failed`.
  expect([await truth(), cancelling().stateOf(sale.gelir_id).sale]).toEqual([kept, undefined]);
});

it('finds out what became of it when the terminal says nothing', async () => {
  await terminal({ trouble: 'charges without an answer' });
  const sale = await receipt();
  await whileTimeFlies(() => cancelling().cancel(sale), 200);
  expect(await truth()).toEqual(givenBack);
});

it('calls it no failure while the terminal says nothing, and gives nothing back twice after another try', async () => {
  await bed.control('faults', { method: 'POST', path: '/CancelSale', kind: 'lose-answer' });
  // Asking for the result fails as well, so there is no way to learn whether the sale was
  // cancelled.
  await bed.control('faults', { method: 'POST', path: '/GetSaleResult', kind: 'refuse', times: 99 });
  const sale = await receipt();
  await whileTimeFlies(() => cancelling().cancel(sale), 200);
  // The money is back but the books don't know. The stored record is kept, as removing it would
  // lose the only trace of the open question.
  expect(await truth()).toEqual({ paid: 0, isCancelled: false, untold: 1 });
  expect(cancelling().stateOf(sale.gelir_id).saleFailure).toContain('CANCEL_IN_DOUBT');
  await bed.control('faults', undefined, 'DELETE');
  // A step that has `failed` does not block another try. The sum stays 0 instead of falling to
  // -100, so the second try moved no money.
  await whileTimeFlies(() => cancelling().cancel(sale), 200);
  expect(await truth()).toEqual(givenBack);
});

it('says why the terminal refuses, and lets the person try again', async () => {
  const sale = await receipt();
  // Only the order number differs; the `gelir_id` is the same, so the failure is found under the
  // real sale.
  const unknown = { ...sale, pavo_payment: { ...sale.pavo_payment!, order_no: 'another' } };
  await cancelling().cancel(unknown);
  // The terminal's own words win over the translated text. The refusal is certain, so the stored
  // record is removed and `untold` is 0.
  expect(cancelling().stateOf(sale.gelir_id)).toEqual({ sale: 'failed', saleFailure: 'Satış bulunamadı' });
  expect(await truth()).toEqual(kept);
  await cancelling().cancel(sale);
  expect(await truth()).toEqual(givenBack);
});

it('gives a campus purse its part back with the rest, or when somebody tries again', async () => {
  // A purse counts only with a `request_id` and an amount above 0; here it has paid 40 of the 100.
  const kampo = { request_id: 'MV-1', bakiye_tutar: 40, ad: 'Deniz' };
  const sale = { ...(await receipt()), kampo };
  // Where tables are served, money goes back only when a purse has helped to pay.
  bed.set({ market: false });
  expect([await receipt(), sale].map((one) => cancelling().canCancel(one))).toEqual([false, true]);
  const refund = vi.spyOn(TestBed.inject(KampoService), 'iptal');
  refund
    .mockResolvedValueOnce({ sonuc: 'baglanti', mesaj: '' })
    .mockResolvedValue({ sonuc: 'tamam', mesaj: '' });
  await cancelling().cancel(sale);
  expect(cancelling().stateOf(sale.gelir_id)).toMatchObject({ sale: 'done', refund: 'failed' });
  // Whoever has closed the window by now reads it all the same.
  expect(bed.lastingToasts()).toEqual(['ORDERS_PAVO.KAMPO_YENI.IADE_KALDI']);
  // Only the purse is asked again; the sale is done and stays so.
  await cancelling().refund(sale);
  expect(bed.lastingToasts()).toEqual([]);
  expect(cancelling().stateOf(sale.gelir_id).refund).toBe('done');
  // Both tries carry the same request id, by which a repeated refund can be told from a new one.
  expect(refund.mock.calls.map(([requestId, , , gelirId]) => [requestId, gelirId])).toEqual([
    ['MV-1', sale.gelir_id],
    ['MV-1', sale.gelir_id],
  ]);
});

it('tells the server until it has heard, also after a reload', async () => {
  await bed.control('faults', {
    method: 'POST',
    path: '/pavo/mark_sale_canceled',
    kind: 'refuse',
    times: 99,
  });
  const sale = await receipt();
  await whileTimeFlies(() => cancelling().cancel(sale), 100);
  // The terminal has given the money back, but the server refuses to hear it, so the confirmation
  // stays stored.
  expect(await truth()).toEqual({ paid: 0, isCancelled: false, untold: 1 });
  bed.reload();
  await minutesLater(1);
  // The progress kept in memory went with the page; the id now comes from the stored record, which
  // has its `confirmPayload`.
  expect([...cancelling().cancelled()]).toEqual([sale.gelir_id]);
  await bed.ask('/__local/faults', undefined, 'DELETE');
  await minutesLater(1);
  expect(await truth()).toEqual(givenBack);
  // The record is gone once the server has heard, yet the id stays, as `cancelled` adds to what it
  // held before.
  expect([...cancelling().cancelled()]).toEqual([sale.gelir_id]);
});

it('looks after a cancellation whose page has gone before the terminal answered', async () => {
  const refund = vi
    .spyOn(KampoService.prototype, 'iptal')
    .mockResolvedValue({ sonuc: 'baglanti', mesaj: '' });
  await bed.control('faults', { method: 'POST', path: '/CancelSale', kind: 'late-answer' });
  const sale = { ...(await receipt()), kampo: { request_id: 'MV-1', bakiye_tutar: 40, ad: 'Deniz' } };
  // Not awaited, because the page is to go while the terminal's answer is still on its way.
  void cancelling().cancel(sale);
  // The reload must wait until the terminal has given the money back; earlier, there would be no
  // finished cancellation to find.
  await vi.waitFor(async () => expect((await truth()).paid).toBe(0));
  bed.reload();
  await minutesLater(1);
  expect(await truth()).toEqual(givenBack);
  // A set, because the campus may be asked more than once; what counts is that it is the same
  // request each time.
  expect(new Set(refund.mock.calls.map(([requestId]) => requestId))).toEqual(new Set(['MV-1']));
  expect(bed.lastingToasts()).toEqual(['ORDERS_PAVO.KAMPO_YENI.IADE_KALDI']);
});

it.each([
  ['gives the purse its part back after a reload', { sonuc: 'tamam', mesaj: '' }, []],
  ['says why the campus refuses', { sonuc: 'red', mesaj: 'Dönem kapandı' }, ['IADE_RED']],
])('%s', async (_, answer, said) => {
  // Never settles, so the refund is still open when the page goes. `cancel` waits for it and would
  // never return either.
  const silent = new Promise<never>(() => undefined);
  const refund = vi.spyOn(KampoService.prototype, 'iptal').mockReturnValue(silent);
  const kampo = { request_id: 'MV-1', bakiye_tutar: 40, ad: 'Deniz' };
  void cancelling().cancel({ ...(await receipt()), kampo });
  // The server is told alongside the refund, not after it, so the sale is settled although the
  // campus is silent.
  await vi.waitFor(async () => expect(await truth()).toEqual(givenBack));
  bed.reload();
  // Forgets the call from before the reload. The first answer says that it is still being worked
  // on, so a second call has to fetch the final one.
  refund.mockClear().mockResolvedValueOnce({ sonuc: 'isleniyor', mesaj: '' }).mockResolvedValue(answer);
  // Names `KampoRefunds` as what is loaded for `refund`, so that the page after the reload can go
  // on with it.
  heirs['refund'] = { load: async (injector) => injector.get(KampoRefunds) };
  await minutesLater(1);
  // Two calls for one request: the one still in progress and the one that ends it, with no third
  // after a final answer.
  expect(refund.mock.calls.map(([id]) => id)).toEqual(['MV-1', 'MV-1']);
  expect(bed.lastingToasts()).toEqual(said.map((key) => `ORDERS_PAVO.KAMPO_YENI.${key}`));
});
