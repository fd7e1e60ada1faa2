/*
 * Plays payments by link through the real `Checkout` against a local server whose terminal is
 * steered by `devices/pavo-cloud`. Each test starts with an order at "Masa 2" and that table
 * selected. Most start a payment without awaiting it, wait until the terminal asks for money, let
 * the guest pay or somebody cancel, and only then await the end. Faults that lose or delay an
 * answer bring about the moments in which till, server and guest know different things.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { idOf } from '../../../../local-server/ids';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { pauseFor } from '../../core/requests/pause-for';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { BillPrinting } from '../bills/bill-printing';
import { Checkout } from '../checkout';
import { DeviceToasts } from '../stored-payments/device-toast';
import { PendingPayments } from '../stored-payments/pending-payments';
import { PavoLinkNews } from './pavo-link-news';

let bed: ServerBed;
let desk: Desk;
/**
 * Holds the handling of the latest confirmation. Tests await it before they count toasts, as the
 * event itself does not wait for its handler.
 */
let isHeard: Promise<void>;

beforeEach(async () => {
  bed = await serverBed();
  const { settings } = await change({ on: true });
  bed.set({ ...settings, kuver_sor: false });
  await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Adana Kebap']] });
  const [{ _id }] = (await bed.control<Desk[]>('desks')).filter(({ name }) => name === 'Masa 2');
  desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  TestBed.inject(PrimarySocketService)
    .fromEvent('pavo_payment_confirmed')
    .subscribe((notice) => (isHeard = TestBed.inject(PavoLinkNews).confirmed(notice)));
});

/**
 * Changes the terminal and returns its present state, so an empty object just reads it.
 */
const change = (how: object) =>
  bed.control<{ settings: RestSettings; asks: object | null }>('devices/pavo-cloud', how);
/**
 * The payment must have reached the terminal before the guest can pay it or order something during
 * it.
 */
const isAsking = () => vi.waitUntil(async () => (await change({})).asks);
const payByCard = () => TestBed.inject(Checkout).payByMethod(1);
const pays = () => change({ guest: 'pays' });

it.each([
  ['', 'none'],
  [', also when neither the answer nor the news of the payment arrived', 'charges without an answer'],
])('names what was ordered while the guest paid, and went with the table%s', async (_, trouble) => {
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  await change({ trouble });
  const path = '/pavo/payment_link_request';
  // In the second case the answer with the reference is lost too, so `payByCard` ends early and
  // the sale is left to the stored payments.
  if (trouble !== 'none') await bed.control('faults', { method: 'POST', path, kind: 'lose-answer' });
  const isPaid = payByCard();
  await isAsking();
  // Ordered after the request went out, so it is not part of the sum that gets paid.
  await bed.control('guests/order', { desk: 'Masa 2', order: [[2, 'Ayran']] });
  await pays();
  await isPaid;
  // Brings the stored payments back to work and gives them 20 seconds, in which several rounds of
  // asking fit, without the test taking that long.
  await whileTimeFlies(async () => {
    TestBed.inject(PendingPayments).backOnline();
    await pauseFor(20_000);
  });
  // Names just the late order, two at 75 each, and not the kebap that was paid.
  expect(warning.mock.lastCall?.[1]).toEqual({ desk: 'Masa 2', items: '2× Ayran', amount: '₺150,00' });
});

// The last value lists the expected calls of `leave` without their first argument: one call with
// 'paid', or none at all.
it.each([
  ['leaves a table', 0, [['paid']]],
  ['stays at a table for which somebody is ordering', 1, []],
])('%s that was paid at the terminal with the check that was sent there', async (_, unsent, left) => {
  const leave = vi.spyOn(TestBed.inject(DeskLeavingService), 'leave').mockResolvedValue();
  const basket = TestBed.inject(BasketService);
  basket.addToBasket({ _id: 'cay', name: 'Çay', price: 20 });
  expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
  // This second tea is still in the basket when the payment arrives, and that alone must keep the
  // person at the table.
  if (unsent) basket.addToBasket({ _id: 'cay', name: 'Çay', price: 20 });
  // Repeated until the answer carries no message, as the terminal may not be ready to act at the
  // first try.
  await vi.waitUntil(async () => !(await bed.control('devices/pavo-cloud/act', {}))['message']);
  const { bookings } = await bed.control<{ bookings: { total_price: number }[] }>('ledger');
  // The 590 of the table and the tea of 20 that went along with the check; the unsent tea is not
  // in it.
  expect(bookings.map(({ total_price }) => total_price)).toEqual([610]);
  await isHeard;
  expect(leave.mock.calls.map(([, how]) => [how])).toEqual(left);
});

it('settles a payment whose answer got lost by its own news alone', async () => {
  // The request arrives but its answer does not, so the till has a record without a reference.
  await bed.control('faults', { method: 'POST', path: '/pavo/payment_link_request', kind: 'lose-answer' });
  await payByCard();
  expect(bed.toasts).toEqual(['ORDERS_V2.CREATE_PAGE_HC.PAVO_LINK_TIMEOUT']);
  const unsettled = () => TestBed.inject(PendingPayments).unsettled(desk._id).length;
  // The unsettled first payment makes the second attempt ask before it charges; the answer "no"
  // ends it there.
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  await payByCard();
  expect(ask).toHaveBeenCalledOnce();
  // News with another reference and another sum must leave the stored payment alone, even though
  // it names the same table.
  bed.tell('pavo_payment_confirmed', { payment_link_reference: 'other', desk_id: desk._id, pays: { 1: 5 } });
  await vi.waitFor(() => expect(bed.toasts).toHaveLength(1));
  expect(unsettled()).toBe(1);
  // The news has to find its record without a stored reference, since that was in the lost answer.
  await pays();
  await vi.waitFor(() => expect(unsettled()).toBe(0));
});

it('sends people to the terminal while nobody can ask what became of a payment', async () => {
  await bed.control('faults', { method: 'POST', path: '/pavo/payment_link_request', kind: 'lose-answer' });
  await payByCard();
  // There is no reference to ask by, so coming back online cannot settle the payment and a lasting
  // toast has to send somebody to look.
  TestBed.inject(PendingPayments).backOnline();
  await vi.waitFor(() =>
    expect(bed.lastingToasts()).toEqual(['ORDERS_PAVO.PENDING_SALE_SERVICE.MAY_HAVE_ARRIVED']),
  );
});

it.each([
  ['whose answer got lost', false],
  ['that nobody here waits for any more', true],
])('starts the kitchen with the news of a payment %s', async (_, isForgotten) => {
  const soup = { _id: 'corba', name: 'Corba', price: 20, printer: 'Mutfak' };
  TestBed.inject(BasketService).addToBasket(soup);
  await bed.control('faults', { method: 'POST', path: '/pavo/payment_link_request', kind: 'lose-answer' });
  await payByCard();
  // The soup must not be cooked while it is unknown whether it was paid.
  expect(await bed.papers()).toEqual([]);
  const pending = TestBed.inject(PendingPayments);
  // With its record gone, the payment is known to this till by the news alone, and the kitchen
  // must still get its paper.
  if (isForgotten) pending.remove(pending.list()[0].orderNo);
  TestBed.inject(TableService).clearSelectedTable();
  // The table is no longer selected and cannot be read twice in a row, so printing must not depend
  // on the first look at it.
  await bed.control('faults', { path: '/table/get', times: 2, status: 404 });
  await pays();
  await vi.waitFor(async () =>
    expect((await bed.papers()).map(({ printer }) => printer)).toEqual(['Mutfak']),
  );
});

it.each([
  ['lets go of a table', true, []],
  ['says who has paid twice', false, ['ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED']],
])('%s when the guest has paid just after the payment was taken back', async (_, desk_closed, said) => {
  const leave = vi.spyOn(TestBed.inject(DeskLeavingService), 'leave').mockResolvedValue();
  const next = vi.spyOn(TestBed.inject(PavoLinkNews), 'next');
  const toasts = TestBed.inject(DeviceToasts);
  const show = vi.fn();
  vi.spyOn(toasts, 'open').mockReturnValue({ show, done: vi.fn(), failed: vi.fn(), close: vi.fn() });
  const isPaid = payByCard();
  // `waitForEnd` shows the toast with its action before it calls `next`, so after this the last
  // `show` is sure to hold "Cancel".
  await vi.waitUntil(() => next.mock.lastCall);
  show.mock.lastCall?.[2].action.run();
  await isPaid;
  // Empties the list as well, so that the last check sees just what the late news has caused.
  expect(bed.toasts.splice(0)).toEqual(['ORDERS_V2.CREATE_PAGE_HC.PAYMENT_CANCELLED_DESK_OPEN']);
  // Books the guest's late payment at the server directly; the notice below then brings it under
  // the reference of the cancelled one.
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: 590 } });
  const [payment_link_reference] = next.mock.lastCall!;
  const notice = { payment_link_reference, desk_id: desk._id, pays: { 1: 590 }, desk_closed };
  bed.tell('pavo_payment_confirmed', notice);
  await isHeard;
  expect(bed.toasts).toEqual(said);
  expect(leave.mock.lastCall?.[1]).toBe(desk_closed ? 'paid' : undefined);
});

it('speaks of no second payment when another till has freed the table before this one has looked', async () => {
  await change({ trouble: 'leaves the table open' });
  // Requested past the till's own sale, so nothing here waits for it and the news comes
  // unexpected.
  const { payment_reference: payment_link_reference } = await bed.ask<{ payment_reference: string }>(
    '/pavo/payment_link_request',
    { desk_id: desk._id, pays: { 1: 590 }, pay_amount: 590 },
  );
  // Slows the till's look at the table by 300 ms, so that the table is closed at the server before
  // the answer is there.
  await bed.control('faults', { path: '/table/get', kind: 'delay', delayMs: 300 });
  await pays();
  await bed.ask('/pavo/retry_link_close', { payment_link_reference });
  await isHeard;
  expect(bed.toasts).toEqual([]);
});

it('books what the guest pays just as somebody takes the payment back', async () => {
  const toast = { show: vi.fn(), done: vi.fn(), failed: vi.fn(), close: vi.fn() };
  vi.spyOn(TestBed.inject(DeviceToasts), 'open').mockReturnValue(toast);
  // The slow cancel opens a gap of 300 ms between the two looks of `takeBack`, in which the guest
  // pays.
  const slow = { method: 'POST', path: '/pavo/cancel_link_request', kind: 'delay', delayMs: 300 };
  await bed.control('faults', slow);
  const isPaid = payByCard();
  await vi.waitUntil(() => toast.show.mock.lastCall?.[2]);
  toast.show.mock.lastCall?.[2].action.run();
  const isLooking = ({ path }: { path: string }) => path === '/pavo/link_status';
  // The first look has to be out before the guest pays; otherwise the payment might be found
  // without any abort.
  await vi.waitUntil(async () => (await bed.control<{ path: string }[]>('requests')).some(isLooking));
  await pays();
  await isPaid;
  await vi.waitFor(() => expect(toast.done).toHaveBeenCalledWith({ isFoundOut: true }));
  // Neither a message about a cancelled payment nor a record may be left over once the payment is
  // booked.
  expect([bed.toasts, TestBed.inject(PendingPayments).list()]).toEqual([[], []]);
});

it('charges nothing twice at a table that stays open for what was ordered while the guest paid', async () => {
  await change({ trouble: 'leaves the table open' });
  const isPaid = payByCard();
  await isAsking();
  await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Ayran']] });
  await pays();
  await isPaid;
  // The table now holds the Ayran ordered meanwhile, so the second attempt starts from what is
  // really open there.
  await TestBed.inject(TableService).refreshSelectedTable();
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  await payByCard();
  expect(ask).toHaveBeenCalledOnce();
  const { charges } = await bed.control<{ charges: object[] }>('ledger');
  // One charge of 590 shows that the declined question kept the second payment from the terminal.
  expect(charges).toMatchObject([{ amount: 590 }]);
});

it('charges two cards one by one, and an account where the business wants the terminal to know of it', async () => {
  const sent = async () => {
    const requests = await bed.control<{ path: string; body: object }[]>('requests');
    // Takes the latest request, since this test sends two.
    return requests.findLast(({ path }) => path === '/pavo/payment_link_request')?.body;
  };
  const whole = { from: 'dialog', sum: 590, part: null, accountId: '' } as const;
  await change({ trouble: 'busy' });
  const paysList = [
    [1, 290],
    [1, 300],
  ] as const;
  // A busy terminal makes the payment fail, but the request is on record and shows both cards
  // apart, 290 and 300, with their sum of 590.
  expect(await TestBed.inject(Checkout).pay(desk, { ...whole, pays: { 1: 590 }, paysList })).toBe(false);
  expect(await sent()).toMatchObject({ pays: paysList, pay_amount: 590, cari_user_id: null });

  await change({ trouble: 'none', guest: 'pays' });
  bed.set({ pavo_cari_yonlendir: true });
  const accountId = idOf('customer', 0);
  // Nothing is given in `pays`, so the whole sum of 590 has to appear under 99, together with the
  // account.
  expect(await TestBed.inject(Checkout).pay(desk, { ...whole, pays: {}, accountId })).toBe(true);
  expect(await sent()).toMatchObject({ pays: { 99: 590 }, cari_user_id: accountId });
});
