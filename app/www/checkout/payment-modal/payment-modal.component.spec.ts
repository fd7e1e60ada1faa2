/*
 * Drives the rendered payment window with clicks and key presses and looks at two things: the
 * payments it hands to the mocked `pay`, and whether it emits `closed`. Before each test a test
 * server gets one order of two portions at 50, so 100 is owed by three guests, and its desk is
 * opened before the window is built. `tap` and `type` wait until the view has settled, so the next
 * step meets the buttons the last one led to. The last three tests leave the window aside and work
 * on a `PaymentDraft` of their own for the same desk.
 */
import { inputBinding, outputBinding } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TableService } from '../../tables/desks/table.service';
import { Payment } from '../payment';
import { PaidDesks } from '../stored-payments/paid-desks';
import { PaymentProgress } from '../stored-payments/payment-progress';
import { PendingPayments } from '../stored-payments/pending-payments';
import { PaymentDraft } from './payment-draft';
import { PaymentModalComponent } from './payment-modal.component';

let bed: ServerBed;
let tables: TableService;
let desk: Desk;
let modal: ComponentFixture<PaymentModalComponent>;
const pay = vi.fn<(payment: Payment) => Promise<boolean>>();
const closed = vi.fn();

beforeEach(async () => {
  vi.resetAllMocks();
  // A no by default: after it the window stays open with its draft, so a test can look on or press
  // again. Where the window is to close by itself, the test says yes.
  pay.mockResolvedValue(false);
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = [{ _id: 'pide', name: 'Pide', price: 50, kdv: 10, count: 2, unique_id: 'a' }];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 3 });
  // The desk has to be open before the window is created, because its sums are those of the open
  // desk.
  desk = (await tables.setSelectedTable(_id))!;
  // `inputBinding` wants a getter, so the arrow returns the mock and does not call it.
  modal = TestBed.createComponent(PaymentModalComponent, {
    bindings: [inputBinding('pay', () => pay), outputBinding('closed', closed)],
  });
  await modal.whenStable();
});

/**
 * Text of neighbouring elements is joined without a space, and runs of white space become one.
 * Expected strings have to be written that way.
 */
const text = () => document.querySelector('.app-window')!.textContent.replace(/\s+/g, ' ');
const primary = () => document.querySelector<HTMLButtonElement>('footer .btn-primary')!;

/**
 * Takes the first button whose text or aria-label contains the name, so a part of a translation
 * key is enough. Without such a button it throws.
 */
async function tap(name: string): Promise<void> {
  const buttons = [...document.querySelectorAll<HTMLElement>('.app-window button')];
  buttons.find(({ textContent, ariaLabel }) => `${textContent}${ariaLabel}`.includes(name))!.click();
  await modal.whenStable();
}

/**
 * Keys are sent from the body, as if no field or button had the focus: the window ignores an Enter
 * that comes from an input or a button.
 */
async function type(...keys: string[]): Promise<void> {
  for (const key of keys) {
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    await modal.whenStable();
  }
}

it('keeps what was typed until the money is booked, and closes then', async () => {
  // An Enter that comes before any tap was meant for something else.
  await type('Enter');
  expect(pay).not.toHaveBeenCalled();
  await tap('WHAT.SPLIT');
  // The digits are there before the next frame is.
  void tap('TILE.CASH');
  // The tap above is not awaited. Its click handler renders at once, so the keypad of the cash
  // step already gets these digits.
  await type('5', '0');
  // A third of 100 is 33.33, and 50 given for it leaves 16.67.
  expect(text()).toContain('CHANGE ₺16,67');
  // Once for each of three guests: the cash, a card and cash again.
  await type('Enter');
  // "Everything" would take the first one's money twice.
  expect(text()).not.toContain('WHAT.ALL');
  await tap('TILE.CARD');
  await type('Enter');
  await tap('TILE.CASH');
  // The first Enter adds the third share. That makes 100, so the button now completes, and the
  // second Enter hands all three over in one call.
  await type('Enter', 'Enter');
  const paysList = [
    [0, 33.33],
    [1, 33.33],
    [0, 33.34],
  ];
  // `pays` adds up by method, 33.33 + 33.34 = 66.67 for method 0, while `paysList` keeps the order
  // in which the guests gave.
  const shares = { pays: { 0: 66.67, 1: 33.33 }, paysList, sum: 100, part: null, accountId: '' };
  expect(pay.mock.calls).toMatchObject([[{ from: 'dialog', ...shares }]]);
  expect(closed).not.toHaveBeenCalled();
  const confirm = TestBed.inject(ConfirmService);
  // Both ways out have to ask first, since three guests have given money that is not booked. A no
  // to the question keeps the window open.
  for (const exit of ['COMMON.CANCEL', 'COMMON.CLOSE']) {
    await tap(exit);
    expect(confirm.question()?.title).toContain('LEAVE_TITLE');
    confirm.answer(false);
  }
  expect(closed).not.toHaveBeenCalled();
  pay.mockResolvedValue(true);
  await type('Enter');
  // After the refusal a single Enter sends the very same payment again: no share was lost or
  // added.
  expect(pay.mock.calls[1]).toEqual(pay.mock.calls[0]);
  expect(closed).toHaveBeenCalledOnce();
});

it('follows what a guest pays by phone, and takes no tap that was meant for the sum before', async () => {
  // Only the timeouts are faked, and they also move on with real time, so whatever waits on one
  // while the server answers does not hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  await tables.refreshSelectedTable();
  await modal.whenStable();
  // The guest's 30 comes off the 100, and the choice of single items is gone with it.
  expect(text()).toContain('SUMMARY_REMAINING ₺70,00');
  expect(text()).toContain('PAYMENT_MODAL.CHANGED');
  expect(text()).not.toContain('WHAT.ITEMS');
  await tap('TILE.CARD');
  await type('Enter');
  expect(pay).not.toHaveBeenCalled();
  // The Enter before came too soon after the sum had changed. A second later the same key pays the
  // 70.
  await vi.advanceTimersByTimeAsync(1000);
  await modal.whenStable();
  await type('Enter');
  expect(pay.mock.lastCall![0]).toMatchObject({ pays: { 1: 70 }, sum: 70 });
});

it('goes back a step before it closes, and closes on nobody while the money is under way', async () => {
  await tap('TILE.CASH');
  await type('Escape');
  expect(closed).not.toHaveBeenCalled();
  // The second click of a double tap on what opened the window.
  primary().dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true }));
  expect(pay).not.toHaveBeenCalled();
  const { promise, resolve } = Promise.withResolvers<boolean>();
  // The promise stays open, so the window is still paying when the second Enter comes, and that
  // must not charge again.
  pay.mockReturnValue(promise);
  await type('Enter', 'Enter');
  expect(pay).toHaveBeenCalledOnce();
  resolve(false);
  // The answer arrives outside `tap` and `type`, which would have waited for the view, so the
  // button is polled until it is no longer busy.
  await vi.waitFor(() => expect(primary().ariaBusy).toBe('false'));
  await type('Escape');
  expect(closed).toHaveBeenCalledOnce();
});

it('asks for nothing while the books may have the money already, and closes once they say so', async () => {
  const payment = { from: 'dialog', pays: { 1: 100 }, sum: 100, part: null, accountId: '' } as const;
  const pending = TestBed.inject(PendingPayments);
  // This payment is stored without the window: its own `pay` is never called here, and still it
  // has to close in the end.
  const sale = (await pending.add(desk, payment, { kind: 'pavo', terminal: {} }))!;
  TestBed.inject(PaymentProgress).happened(sale.orderNo, 'taken');
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: 100 } });
  await tables.refreshSelectedTable();
  await modal.whenStable();
  // The server has booked the 100 by now, yet the window goes on showing it as owed and is inert,
  // so nobody can pay it twice.
  expect(text()).toContain('SUMMARY_REMAINING ₺100,00');
  expect(document.querySelector<HTMLElement>('.work')!.inert).toBe(true);
  expect(closed).not.toHaveBeenCalled();
  // Freeing the desk is what closes the window, through the effect that watches `PaidDesks`.
  await TestBed.inject(PaidDesks).free(sale);
  await modal.whenStable();
  expect(closed).toHaveBeenCalledOnce();
});

it('charges nobody whom a search has not found yet', async () => {
  await tap('WHAT.CARI');
  await vi.waitFor(() => expect(text()).toContain('Ayşe Yılmaz'));
  expect(primary().disabled).toBe(true);
  await tap('Ayşe Yılmaz');
  const search = document.querySelector<HTMLInputElement>('.app-window input')!;
  search.value = 'mehmet';
  search.dispatchEvent(new Event('input'));
  await modal.whenStable();
  // A new search drops the customer chosen before at once, so an Enter during the search cannot
  // put the debt on the wrong account.
  expect(primary().disabled).toBe(true);
  // Nobody taps the customer who is found: the result is chosen by itself, and that enables the
  // button again.
  await vi.waitFor(() => expect(primary().disabled).toBe(false));
  expect(text()).toContain('SELECTED_CUSTOMERMehmet Yılmaz');
  await type('Enter');
  expect(pay.mock.lastCall![0]).toMatchObject({ pays: {}, sum: 100, accountId: expect.any(String) });
});

it('looks for a bank transfer before it counts as paid', async () => {
  bed.set({ havale_qr_url: 'https://bank.test/qr.png' });
  await tap('TILE.BANK');
  // With a QR code set, Enter leads to the bank step and does not pay. Only the button there hands
  // the 100 over, as method 16.
  await type('Enter');
  expect(text()).toContain('BANK_CONFIRM_NOTE');
  expect(pay).not.toHaveBeenCalled();
  await tap('BANK_RECEIVED');
  expect(pay.mock.lastCall![0]).toMatchObject({ pays: { 16: 100 } });
});

it('gives the discount of some portions to no others', () => {
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  // A count of two gives two units with a key each. Each key is put in a list because units are
  // chosen and dropped by lists.
  const [first, second] = draft.units().map(({ selectionKey }) => [selectionKey]);
  draft.setWhat('items');
  draft.chooseUnits(first);
  draft.extraDiscount.set({ category: 'normal', type: 'amount', value: 20, amount: 20, reason: null });
  // One portion of 50 less 20. With the other portion chosen instead, the full 50 is due again.
  expect(draft.amount()).toBe(30);
  draft.dropUnits(first);
  draft.chooseUnits(second);
  expect(draft.amount()).toBe(50);
});

it('forgets the chosen items with a turn to the whole check, and lets nobody split what a campus has begun to pay', () => {
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  draft.setWhat('items');
  draft.chooseUnits([draft.units()[0].selectionKey]);
  draft.setWhat('split');
  expect(draft.chosenUnits()).toHaveLength(1);
  draft.setWhat('all');
  expect(draft.chosenUnits()).toEqual([]);
  // With 40 of 100 taken by the campus, 60 is left, and an amount is the only choice that remains.
  draft.beginWith({ tutar: 40, kisi: { request_id: 'MV-1' } });
  expect([draft.whats(), draft.amount()]).toEqual([['amount'], 60]);
});

it('splits a check among all who sit at the table, and whoever has given an amount before', () => {
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  draft.people.set(40);
  draft.setWhat('split');
  // A number of people set by hand is kept on the way to a split: 100 / 40 = 2.5.
  expect([draft.people(), draft.amount()]).toEqual([40, 2.5]);
  draft.people.set(2);
  draft.setWhat('amount');
  draft.shares.set([20, 20].map((amount) => ({ method: 0, amount })));
  draft.setWhat('split');
  // Two have paid 20 each, so two people would leave nobody for the remaining 60. A third is
  // counted, who owes all of it.
  expect([draft.people(), draft.amount()]).toEqual([3, 60]);
});
