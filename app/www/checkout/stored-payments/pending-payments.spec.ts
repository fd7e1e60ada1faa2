/*
 * Plays whole payments at a table against a test server with a simulated card terminal, and checks
 * that what the terminal charged and what the books hold agree in the end. A fresh table with a
 * check of 100.10 is set up before each test. A test then bends the terminal, the guest or one
 * server address, starts a payment through `Checkout`, and often gives the page up halfway. After
 * a reload `afterwards` starts a session and lets minutes fly by, so that `PendingPayments`
 * settles what is stored. `ledgers` and the list of stored sales tell how it ended.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { getPartialPayableUnitItems } from '../../checks/payable-units';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { CashDrawerService } from '../../devices/drawer/cash-drawer.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { Checkout } from '../checkout';
import { ArmedInvoice } from '../invoice/armed-invoice';
import { Payment } from '../payment';
import { endSession, startSession } from '../testing/paying-table';
import { DeviceToasts } from './device-toast';
import { PendingPayments } from './pending-payments';

let bed: ServerBed;
/**
 * Tests assign it anew after a booking or a move: `pay`, `onePortion` and `ledgers` read it at the
 * moment they are called.
 */
let desk: Desk;
/** The button on the toast of the payment. */
let stop: (() => void) | undefined;

const line = { name: 'Pide', price: 33.35, kdv: 10, count: 1, _id: 'pide' };
const text = (key: string) => `ORDERS_V2.CREATE_PAGE_HC.${key}`;
const told = (key: string) => `ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`;

beforeEach(async () => {
  // The passes over stored sales write to the console by design, failures included, which would
  // drown the test output.
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  // Status 0 is a table without guests. Starting from one keeps the sums exact, since nothing else
  // is on its check.
  const { _id } = desks.find(({ status }) => status === 0)!;
  // Three portions at 33.35 make 100.05, and the 0.05 brings the check to 100.10, the sum in
  // `all`. Whoever changes a price here has to change the sums throughout the tests.
  const items = [
    { ...line, unique_id: 'a', count: 3 },
    { ...line, unique_id: 'b', price: 0.05 },
  ];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 0 });
  // Read back after the order, because a payment needs the check with the number and the items
  // that the server gave it.
  desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  bed.set((await terminal({ on: true, guest: 'pays' })).settings);
  watchToasts();
});

/**
 * Changes how the terminal and its guest behave and returns its state. With an empty change it
 * serves as a plain reading, as in `isAsking`.
 */
const terminal = (change: object) =>
  bed.control<{ settings: RestSettings; asks: object | null }>('devices/pavo-terminal', change);
/**
 * Resolves once the terminal has a request for money in front of the guest. What a test does after
 * it happens in the middle of a sale, not before it.
 */
const isAsking = () => vi.waitUntil(async () => (await terminal({})).asks, { interval: 1 });
/**
 * Looked up at each call and not kept in a variable, so that after `bed.reload()` a test reads the
 * service of the page that runs then.
 */
const sales = () => TestBed.inject(PendingPayments);

function watchToasts(): void {
  // The original `open` is bound before the spy replaces it; otherwise the replacement would call
  // itself without end.
  const toasts = TestBed.inject(DeviceToasts);
  const open = toasts.open.bind(toasts);
  vi.spyOn(toasts, 'open').mockImplementation((about) => ({
    ...open(about),
    // Each step of the toast overwrites `stop`, also with undefined when it offers no button. A
    // test therefore presses what the person would see last.
    show: (_state, _text, step) => void (stop = step?.action?.run),
  }));
}

/**
 * The whole check on one card: `pays` holds the amount under 1 for the card, while the cash
 * payments below use 0. A null `part` means that nothing is split off.
 */
const all = { from: 'quick', part: null, accountId: '', pays: { 1: 100.1 }, sum: 100.1 } as const;
const pay = (payment: Payment = all) => TestBed.inject(Checkout).pay(desk, payment);
/**
 * Resolves to null, so that in a race against `pay` it stands for a page that stopped waiting.
 * Within `whileTimeFlies` these seconds pass quickly; elsewhere they are real.
 */
const seconds = (count: number) => new Promise<null>((done) => setTimeout(() => done(null), count * 1000));

async function ledgers(): Promise<{ charged: number[]; booked: number[] }> {
  const { charges, bookings } = await bed.control<{
    charges: { amount: number }[];
    bookings: { desk_id: string; total_price: number }[];
  }>('ledger');
  // Charges count for the whole terminal and bookings just for the current `desk`. Money given
  // back appears as a negative charge, as in 60 and -60.
  return {
    charged: charges.map(({ amount }) => amount),
    booked: bookings.filter(({ desk_id }) => desk_id === desk._id).map(({ total_price }) => total_price),
  };
}

const asked = async (address: string) =>
  (await bed.control<{ path: string; body: { Sale: { OrderNo: string } } }[]>('requests')).filter(
    ({ path }) => path === address,
  );

/** The page, perhaps a new one, looks after what is left for some minutes. */
async function afterwards(minutes = 2): Promise<void> {
  // Two minutes give the 30-second timer of `PendingPayments` about four turns. The limit lies one
  // second above the wait, 121 for 120, so that the wait can end first.
  await whileTimeFlies(
    () => {
      // Starting the session is what sets the timer going and takes over what an earlier page has
      // left.
      startSession();
      return seconds(minutes * 60);
    },
    minutes * 60 + 1,
  );
}

/**
 * Takes the first portion that is still open on `desk`, which comes to 33.35 here. It is a
 * function because the open portions change with every booked part.
 */
const onePortion = (): Payment => {
  const [{ selectionKey, amount }] = getPartialPayableUnitItems(desk.adisyon);
  const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
  return { ...all, pays: { 1: amount }, sum: amount, part };
};

it('leaves open what a guest orders while the card is charged', async () => {
  await terminal({ guest: 'thinks' });
  const isPaid = pay();
  await isAsking();
  // The order lands between the request for money and the charge, so the payment was made for
  // 100.10 while the check has grown. The added item has to stay unpaid.
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  await terminal({ guest: 'pays' });
  expect(await isPaid).toBe(true);
  const now = await TestBed.inject(TableService).getTable(desk._id);
  const open = now!.adisyon.items.filter((item) => !item.is_paid).map(({ name }) => name);
  expect([open, await ledgers()]).toEqual([['Ayran'], { charged: [100.1], booked: [100.1] }]);
});

it.each([
  ['says so when a guest pays more by phone than a part on the card leaves open', 100.1, true],
  ['says nothing of a guest who pays the rest by phone meanwhile', 30, false],
])('%s', async (_, amount, isTold) => {
  await terminal({ guest: 'thinks' });
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  await bed.control('guests/start-paying', { desk: desk._id, amount });
  // The card takes 33.35 and leaves 66.75 open. A guest's 100.10 by phone exceeds that and is
  // reported; 30 fits and stays silent.
  const isPaid = pay(onePortion());
  await isAsking();
  await bed.control('guests/pay', { desk: desk._id });
  await terminal({ guest: 'pays' });
  expect(await isPaid).toBe(true);
  // In the silent case there is no toast to wait for. The test waits for a request that comes late
  // in the payment, then a moment longer, so that an unwanted toast would have had time to appear.
  await vi.waitUntil(async () => (await asked(`/events/adisyons/${desk.adisyon['number']}`)).length);
  await seconds(0.1);
  expect(bed.toasts).toEqual(isTold ? ['PAY_TOAST.PAID_MEANWHILE'] : []);
});

it('books a part once when the answer gets lost, also when the page is gone by then', async () => {
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'lose-answer' });
  expect(await whileTimeFlies(() => pay(onePortion()))).toBe(true);
  // The first portion is booked now. Without a new reading `onePortion` would pick the same
  // portion again.
  desk = (await TestBed.inject(TableService).setSelectedTable(desk._id))!;
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'late-answer' });
  // The page is given up after 20 seconds, while the answer to the booking is still out.
  await whileTimeFlies(() => Promise.race([pay(onePortion()), seconds(20)]));
  bed.reload();
  await afterwards();
  expect([await ledgers(), sales().list()]).toEqual([
    { charged: [33.35, 33.35], booked: [33.35, 33.35] },
    [],
  ]);
});

it('settles the payment of a window that has crashed and seemed to live on', async () => {
  await bed.control('faults', { method: 'POST', path: '/CompleteSale', kind: 'late-answer' });
  await whileTimeFlies(() => Promise.race([pay(), seconds(20)]));
  const key = Object.keys(localStorage).find((one) => one.startsWith('kavro_duty_payment_'))!;
  // The stored sale is put under the name of another window, and that window gets a fresh sign of
  // life. It looks owned at first, and can be taken over once the sign has grown old, hence three
  // minutes and not two.
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage[key]), window: 'crashed' }));
  localStorage.setItem('kavro-window-crashed', String(Date.now()));
  bed.reload();
  await afterwards(3);
  expect([await ledgers(), sales().list()]).toEqual([{ charged: [100.1], booked: [100.1] }, []]);
});

it('books a part with one tap when nobody was there to see how it ended', async () => {
  await bed.control('faults', { method: 'POST', path: '/CompleteSale', kind: 'late-answer' });
  await whileTimeFlies(() => Promise.race([pay(onePortion()), seconds(20)]));
  bed.reload();
  await afterwards();
  // The card was charged, yet `record` books no part by itself: with nobody at the till it ends as
  // "unattended" and leaves a message to tap.
  expect(await ledgers()).toEqual({ charged: [33.35], booked: [] });
  // An empty object matches whatever the entry holds, so `[{}]` says that exactly one sale is
  // still stored.
  expect([bed.toasts.at(-1), sales().list()]).toMatchObject([told('TAKEN_MANUAL_PARTIAL'), [{}]]);
  await TestBed.inject(SaloonService).fetchSaloon(desk.room_id);
  await whileTimeFlies(async () => {
    // The tap runs `recordNow`, which nobody can await from here. The 30 seconds give the booking
    // time to finish.
    bed.tapToast();
    await seconds(30);
  });
  // The table goes on, and shows what is left to pay.
  expect(TestBed.inject(LiveDesks).find(desk._id)?.adisyon.remaining_total).toBe(66.75);
  expect([await ledgers(), sales().list()]).toEqual([{ charged: [33.35], booked: [33.35] }, []]);
});

it('takes no cash for a part that a card has paid whose guests have moved since', async () => {
  await bed.control('faults', { method: 'POST', path: '/CompleteSale', kind: 'late-answer' });
  await whileTimeFlies(() => Promise.race([pay(onePortion()), seconds(20)]));
  bed.reload();
  await afterwards();
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  const target = desks.find(({ status }) => status === 0)!;
  await bed.moveGuests(desk, target._id);
  // From here on `pay` and `ledgers` look at the table where the guests sit now.
  desk = (await TestBed.inject(TableService).setSelectedTable(target._id))!;
  bed.set({ pavo: false });
  // The stored part of 33.35 is booked first, at the new table. That leaves 66.75, so 100.10 in
  // cash no longer fits and the payment stops before it takes money.
  expect(await whileTimeFlies(() => pay({ ...all, pays: { 0: 100.1 } }), 150)).toBe(false);
  expect([bed.toasts.at(-1), await ledgers()]).toEqual([
    'PAY_TOAST.SUM_CHANGED',
    { charged: [33.35], booked: [33.35] },
  ]);
});

it('looks whether a part was booked before it tries once more', async () => {
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'lose-answer' });
  // The booking has arrived but its answer is lost, and the readings that could show it are
  // refused. The question to the person is used as the moment when the server recovers; the yes
  // then leads to another look, which finds the part.
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async () => {
    await bed.ask('/__local/faults', undefined, 'DELETE');
    return true;
  });
  // The last of these readings comes right before the first try.
  await bed.control('faults', { path: '/table/payments', kind: 'refuse', after: 3, times: 99 });
  expect(await whileTimeFlies(() => pay(onePortion()), 200)).toBe(true);
  expect([confirm.mock.calls.length, await ledgers()]).toEqual([1, { charged: [33.35], booked: [33.35] }]);
});

it('takes nothing from the next guests when a booking was long on its way', async () => {
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'delay' });
  expect(await whileTimeFlies(() => pay())).toBe(true);
  await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...line, unique_id: 'c' }], kuver: 0 });
  // Lifting the fault lets the delayed booking arrive, when the old check is closed and new guests
  // have ordered for 33.35. Their sum must stay untouched.
  await bed.ask('/__local/faults', undefined, 'DELETE');
  await new Promise((done) => setTimeout(done, 50));
  const now = await TestBed.inject(TableService).getTable(desk._id);
  expect([now?.adisyon.remaining_total, await ledgers()]).toEqual([
    33.35,
    { charged: [100.1], booked: [100.1] },
  ]);
});

it('sends no second word of a payment while the first may still arrive, when a guest has ordered more', async () => {
  const path = '/pavo/gmp_confirm';
  await bed.control('faults', { method: 'POST', path, kind: 'delay' });
  // Not awaited here, so that the guest can order while the minute is running. The 50 seconds end
  // before the first request may be given up for lost.
  const minute = whileTimeFlies(() => Promise.race([pay(), seconds(50)]));
  await vi.waitUntil(async () => (await asked(path)).length, { interval: 1 });
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  await minute;
  expect(await asked(path)).toHaveLength(1);
  await bed.control('faults', undefined, 'DELETE');
});

it('opens the drawer once, however late a payment is recorded', async () => {
  const drawer = vi.spyOn(TestBed.inject(CashDrawerService), 'openIfCash');
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'refuse', times: 99 });
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  await bed.control('faults', undefined, 'DELETE');
  // The second `pay` finds the stored sale and books it without a new charge. The sale carries
  // `isKitchenTold` since the first attempt, which keeps `moneyTaken` from acting twice.
  expect(await whileTimeFlies(() => pay(), 300)).toBe(true);
  expect([drawer.mock.calls.length, await ledgers()]).toEqual([1, { charged: [100.1], booked: [100.1] }]);
});

it('names in the log whoever began the payment, also when the till is locked meanwhile', async () => {
  const storage = TestBed.inject(TokenStorageService);
  const user = storage.getStaffName();
  const isPaid = pay();
  // Runs before the payment has got any further than its first wait, so the name must have been
  // taken down at the very start.
  storage.clearPersonnel();
  expect(await isPaid).toBe(true);
  const isLogged = expect.objectContaining({ action: 'desk.pay_all', user }) as object;
  await vi.waitFor(async () =>
    expect((await asked('/events')).map(({ body }) => body)).toContainEqual(isLogged),
  );
});

it('sells under another number what a terminal has refused to sell with an e-invoice', async () => {
  const invoice = { unvan: 'Lale Gıda Ltd. Şti.', is_efatura_merchant: true };
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValueOnce({ invoice } as never);
  await TestBed.inject(ArmedInvoice).openInvoiceModal();
  await terminal({ trouble: 'no e-invoices' });
  expect(await whileTimeFlies(() => pay())).toBe(true);
  // One number for the refused sale and another for its repetition. The set proves that they
  // differ.
  const numbers = (await asked('/CompleteSale')).map(({ body }) => body.Sale.OrderNo);
  expect([numbers.length, new Set(numbers).size]).toEqual([2, 2]);
  expect(await ledgers()).toEqual({ charged: [100.1], booked: [100.1] });
});

it('gives the first card when the second is refused, or says that it may not have', async () => {
  const cards = { ...all, paysList: [[1, 60] as const, [1, 40.1] as const] };
  await terminal({ trouble: 'refuses the second card' });
  expect(await whileTimeFlies(() => pay(cards))).toBe(false);
  // 60 is taken and given back when the 40.10 is refused. Nothing is booked and no sale remains
  // stored, so the table can simply be paid again.
  expect(await ledgers()).toEqual({ charged: [60, -60], booked: [] });
  expect(sales().list()).toEqual([]);
});

it('says so when a terminal calls a check paid with less than it came to', async () => {
  const card = { StatusId: 2, PaymentMediatorId: 2, ConvertedTotal: 60 };
  const body = { HasError: false, Data: { StatusId: 6, AddedPayments: [card] } };
  // The terminal's answer is replaced by one that reports success with 60 for a check of 100.10.
  // The payment still counts as paid, and the person is told of the difference.
  await bed.control('faults', { method: 'POST', path: '/CompleteSale', status: 200, body });
  expect(await pay()).toBe(true);
  expect(bed.toasts).toEqual(['PAY_TOAST.TERMINAL_DIFFERS']);
});

it('stops at the terminal when somebody cancels, and asks about what does not stop', async () => {
  await terminal({ guest: 'thinks' });
  // Waits for the terminal to ask before it presses the button, because cancelling earlier would
  // not test the withdrawal at the device.
  const cancel = async () => {
    const isPaid = pay();
    await isAsking();
    stop?.();
    return isPaid;
  };
  expect(await whileTimeFlies(cancel, 150)).toBe(false);
  expect([await ledgers(), sales().list(), bed.toasts]).toEqual([
    { charged: [], booked: [] },
    [],
    [text('PAYMENT_CANCELLED_DESK_OPEN')],
  ]);

  await terminal({ trouble: 'goes on' });
  expect(await whileTimeFlies(cancel, 150)).toBe(false);
  // The terminal did not let go, so the card may still be charged. The sale has to stay stored, or
  // that money would be forgotten.
  expect([bed.toasts.at(-1), sales().list()]).toMatchObject([text('DEVICE_CANCEL_FAILED'), [{}]]);
  // The guest pays after all, and then the next one at the till wants to.
  await terminal({ guest: 'pays' });
  // Whoever pays next triggers a look at the stored sale first. It turns out to be charged, is
  // booked, and no second 100.10 is asked for.
  expect(await whileTimeFlies(() => pay())).toBe(true);
  expect([await ledgers(), sales().list()]).toEqual([{ charged: [100.1], booked: [100.1] }, []]);
});

it('warns of a second payment that somebody wanted while the first was in doubt', async () => {
  await terminal({ trouble: 'charges without an answer' });
  await bed.control('faults', {
    method: 'POST',
    path: '/GetSaleResult',
    kind: 'refuse',
    after: 1,
    times: 99,
  });
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  confirm.mockResolvedValue(true);
  bed.set({ pavo: false });
  // The person says yes in spite of the doubt, and cash is booked. The guest has now paid twice:
  // the charge in the ledger is the card, the booking is the cash.
  expect(await whileTimeFlies(() => pay({ ...all, pays: { 0: 100.1 } }), 300)).toBe(true);
  expect(await ledgers()).toEqual({ charged: [100.1], booked: [100.1] });
  await bed.ask('/__local/faults', undefined, 'DELETE');
  await afterwards();
  expect([bed.toasts.at(-1), sales().list()]).toMatchObject([told('ADISYON_CHANGED'), [{}]]);
  // Within this test the name hides the helper `asked`. The card's money must not be sent to the
  // books, since the cash has closed the check.
  const asked = await bed.control<{ path: string }[]>('requests');
  expect(asked.filter(({ path }) => path === '/pavo/gmp_confirm')).toEqual([]);

  // Whoever comes by a locked till makes nobody forget it.
  const storage = TestBed.inject(TokenStorageService);
  const staff = storage.getPersonnel();
  storage.clearPersonnel();
  bed.tapToast();
  // Tapping this message would drop the stored sale, the last trace of the double payment. That
  // takes somebody who is signed in at the till.
  expect([bed.toasts.at(-1), sales().list()]).toMatchObject(['AUTH.PIN_EMPTY', [{}]]);
  storage.setPersonnel(staff);
  bed.tapToast();
  expect(sales().list()).toEqual([]);
});

it('waits for the next session, and for as many passes as it takes', async () => {
  await bed.control('faults', { method: 'POST', path: '/pavo/gmp_confirm', kind: 'refuse', times: 99 });
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  expect(confirm).toHaveBeenCalledOnce();
  const storage = TestBed.inject(TokenStorageService);
  const user = storage.getUser()!;
  const token = storage.getAccessToken()!;
  storage.clear();
  endSession();
  await bed.ask('/__local/faults', undefined, 'DELETE');
  // `afterwards` starts the timer here too, but without an access token `resolveAll` returns at
  // once. Five minutes pass and nothing is booked.
  await afterwards(5);
  expect(await ledgers()).toEqual({ charged: [100.1], booked: [] });
  storage.beginSession({ ...user, access_token: token });
  await afterwards();
  expect(await ledgers()).toEqual({ charged: [100.1], booked: [100.1] });
  expect(bed.toasts.at(-1)).toBe(told('SAVED_AND_CLOSED'));
});

it('leaves no toast of a payment behind when somebody signs out while the guest pays', async () => {
  await terminal({ guest: 'thinks' });
  const toast = { show: vi.fn(), done: vi.fn(), failed: vi.fn(), close: vi.fn() };
  vi.spyOn(TestBed.inject(DeviceToasts), 'open').mockReturnValue(toast);
  const isPaid = pay();
  await isAsking();
  TestBed.inject(TokenStorageService).clear();
  endSession();
  await terminal({ guest: 'pays' });
  // The session that stored the sale is over when the money comes, so the payment cannot be
  // reported as done even though the guest has paid.
  expect(await isPaid).toBe(false);
  expect(toast.close).toHaveBeenCalled();
});

it('hands a payment that the server refuses to people, after five times', async () => {
  const no = { status: false, message: 'no' };
  const path = '/pavo/gmp_confirm';
  // The server answers properly and says no, which differs from the kind "refuse" used elsewhere:
  // this is a decision on the payment and not a failed request.
  await bed.control('faults', { method: 'POST', path, status: 200, body: no, times: 99 });
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  // Four minutes hold about eight passes of 30 seconds, enough to use up the five attempts.
  await afterwards(4);
  expect([bed.toasts.at(-1), sales().list()]).toMatchObject([
    told('SAVE_FAILED'),
    [{ state: { why: 'SAVE_FAILED' } }],
  ]);
  // One that is settled after signing out is no news for whoever signs in next.
  const [{ orderNo }] = sales().list();
  const dismiss = vi.spyOn(TestBed.inject(OrderToasts), 'dismiss');
  endSession();
  // The message is taken back by `remove` even after the session has ended, so that it does not
  // greet the next person.
  sales().remove(orderNo);
  expect(dismiss).toHaveBeenCalledWith(`stored-payment-${orderNo}`);
});

it('keeps a table held until its payment is settled, also when it was left and the page reloaded', async () => {
  const status = async () => (await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`)).status;
  await terminal({ trouble: 'charges without an answer' });
  await bed.control('faults', {
    method: 'POST',
    path: '/GetSaleResult',
    kind: 'refuse',
    after: 1,
    times: 99,
  });
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  await TestBed.inject(DeskLeavingService).leave(desk);
  await afterwards(1);
  // Status 1 shows that the table is still held although somebody has left it. The sale in doubt
  // keeps it from being given to others.
  expect(await status()).toBe(1);
  bed.reload();
  const storage = TestBed.inject(TokenStorageService);
  const staff = storage.getPersonnel();
  // After the reload the till is locked as well. Holding the table must depend on the stored sale
  // and not on a person being signed in.
  storage.clearPersonnel();
  await afterwards(1);
  storage.setPersonnel(staff);
  expect(await status()).toBe(1);
  // Whoever unlocks the till in the same name can go on there.
  const now = await TestBed.inject(TableService).getTable(desk._id);
  expect(TestBed.inject(DeskLockService).isHeldElsewhere(now!)).toBe(false);
  await bed.ask('/__local/faults', undefined, 'DELETE');
  await afterwards();
  expect([await status(), await ledgers()]).toEqual([0, { charged: [100.1], booked: [100.1] }]);
});

it('asks before a table is paid again of whose payment another window has told people', async () => {
  const no = { status: false, message: 'no' };
  await bed.control('faults', {
    method: 'POST',
    path: '/pavo/gmp_confirm',
    status: 200,
    body: no,
    times: 99,
  });
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await whileTimeFlies(() => pay(), 300)).toBe(false);
  await afterwards(4);
  const key = Object.keys(localStorage).find((one) => one.startsWith('kavro_duty_payment_'))!;
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage[key]), window: 'other' }));
  // The sign of life lies ten minutes ahead, so the other window counts as alive for the rest of
  // the test and its sale is not taken over.
  localStorage.setItem('kavro-window-other', String(Date.now() + 600_000));
  // A browser sends storage events to other windows, not to the one that wrote. The test has to
  // raise it by hand for this page to notice the change.
  dispatchEvent(new StorageEvent('storage', { key }));
  bed.set({ pavo: false });
  // Forgets the questions of the card payment, so that the count of 1 below belongs to the cash
  // alone.
  confirm.mockClear();
  const cash = { ...all, pays: { 0: 100.1 } };
  expect([await pay(cash), confirm.mock.calls.length]).toEqual([false, 1]);
  confirm.mockResolvedValue(true);
  expect(await pay(cash)).toBe(true);
});

it('waits for a sale that was on its way to the terminal when its page ended', async () => {
  await bed.control('faults', { method: 'POST', path: '/CompleteSale', kind: 'delay' });
  await whileTimeFlies(() => Promise.race([pay(), seconds(3)]));
  bed.reload();
  await whileTimeFlies(async () => {
    startSession();
    await seconds(1);
    // Forces another pass while the sale is still on its way. The terminal does not know it yet,
    // and `ask` reads that as "not known" until the sale's arrival time is over.
    sales().backOnline();
    await seconds(1);
  });
  // Had "not found" been believed, the sale would be gone here, and the charge that follows when
  // the fault is lifted would reach no books.
  expect(sales().list()).toHaveLength(1);
  await bed.control('faults', undefined, 'DELETE');
  await afterwards();
  expect([await ledgers(), sales().list()]).toEqual([{ charged: [100.1], booked: [100.1] }, []]);
});
