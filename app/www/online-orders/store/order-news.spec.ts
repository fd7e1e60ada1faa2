/*
 * Plays platform orders through a server bed and checks what a cancellation does to tables,
 * toasts, printed papers and requests. The setup connects the socket's order events to their
 * handlers, switches one platform on and takes the order store. Most tests then start from one
 * accepted order with an open table, cancel it from the platform's side or at this till, and wait
 * for the effects, since the handlers run unawaited. The bed and the store are assigned anew
 * before each test, and the helpers read them when called.
 */
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { Duties } from '../../core/duties/duties';
import { storedDuties } from '../../core/duties/duty-shelf';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { OrderSending } from '../../sending/order-sending';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { Cancellations } from '../automations/cancellations';
import { OrderTickets } from '../automations/order-tickets';
import { DeskCancel } from './desk-cancel';
import { OnlineOrdersService } from './online-orders.service';
import { orderEvents } from './order-events';
import { OrderNews } from './order-news';

let bed: ServerBed;
let store: OnlineOrdersService;
beforeEach(async () => {
  bed = await serverBed();
  // Tests that check wording need these texts. A text that is not given here shows up as its bare
  // key, as ORDERS_V2.ALERTS.TICKETS_FAILED does further down.
  TestBed.inject(Translations).use('en', {
    ORDERS_V2: {
      ONLINE_DESK_CANCEL: {
        ADD_TO_INVENTORY: 'Add',
        WRITE_OFF: 'Waste',
        PAID_BEFORE: 'PAID_BEFORE {{number}}',
        RECEIPT_PRINTED: '{{code}} {{amount}} {{terminal}}',
      },
    },
    NOTIFICATIONS: { GLOBAL_SOCKET: { ORDER_CANCELLED_CODE: '{{code}} cancelled' } },
  });
  // Nobody awaits the handler's promise, so a test has to wait for the effect of an event and
  // cannot expect it right after the control call.
  for (const event of Object.keys(orderEvents))
    TestBed.inject(PrimarySocketService)
      .fromEvent(event)
      .subscribe((payload) => void orderEvents[event]!(payload, TestBed.inject(Injector)));
  bed.set(await bed.control('platforms/trendyol', { on: true }));
  store = TestBed.inject(OnlineOrdersService);
});

/**
 * Each pair is a count and a dish: [1, 'Ayran'] later appears on paper as "1x Ayran".
 */
const send = (dish: string) =>
  bed.control<{ id: string; number: string }>('platforms/trendyol/order', { order: [[1, dish]] });
/**
 * Ordinary tables such as "Masa 5" stay out, so an empty list means that the order's own table is
 * gone.
 */
const tables = async () =>
  (await bed.control<Desk[]>('desks')).filter((desk) => desk['online_platform'] === 'trendyol');
const sentTo = async (wanted: string) =>
  (await bed.control<{ path: string; body: { envanter?: boolean } }[]>('requests'))
    .filter(({ path }) => path === wanted)
    .map(({ body }) => body);
/**
 * One entry for each desk-cancel request: undefined is a request sent before anybody has chosen,
 * false the one that follows a tap on "Waste". An empty list means that the server was not even
 * asked.
 */
const answers = async () => (await sentTo('/online-orders/desk-cancel')).map(({ envanter }) => envanter);
/**
 * Expects a store without orders, as it waits for exactly one. The order is read from the store
 * again for each step, because accepting it may have put another object there.
 */
async function accepted(dish: string) {
  const { id, number } = await send(dish);
  await vi.waitFor(() => expect(store.orders()).toHaveLength(1));
  await store.accept(store.orders()[0]!);
  await store.openDesk(store.orders()[0]!);
  expect(await tables()).toHaveLength(1);
  return { id, number };
}
const tap = (label: string) =>
  vi.waitFor(() => {
    // While the button is missing, click() is called on undefined and throws, which makes
    // vi.waitFor try again. The label has to equal the whole trimmed text of the button.
    const buttons = [...document.querySelectorAll<HTMLElement>('.app-window button')];
    buttons.find(({ textContent }) => textContent?.trim() === label)!.click();
  });

it('clears the table of an order that the guest has cancelled, once somebody knows about its ingredients', async () => {
  const { id, number } = await accepted('İskender');
  const storage = TestBed.inject(TokenStorageService);
  const person = storage.getPersonnel();
  // Without personnel isSeen is false, so OrderNews keeps both the toast and the question about
  // the ingredients in its untold list.
  storage.clearPersonnel();
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  // Once the status is -1 the notice has been handled, so the empty lists below show that things
  // are held back, not merely late.
  await vi.waitFor(() => expect(store.orders()).toMatchObject([{ status: -1 }]));
  expect([await answers(), bed.toasts]).toEqual([[], []]);
  // This makes isSeen true again, and the effect in OrderNews then runs what has waited.
  storage.setPersonnel(person);
  await tap('Waste');
  await vi.waitFor(async () => expect(await tables()).toEqual([]));
  expect([await answers(), bed.toasts]).toEqual([[undefined, false], [`${number} cancelled`]]);
});

it.each([
  ['by the platform', (id: string) => bed.control(`platform-orders/${id}`, { step: 'reject' })],
  ['here', () => store.reject(store.orders()[0]!, { id: '621', text: 'Ürün yok' })],
])('names the sale in the books of an order that is cancelled %s after it was paid', async (_, cancel) => {
  // Nothing is called on it here. Injecting creates the service, which has to exist before the
  // order comes in.
  TestBed.inject(OrderTickets);
  const { id } = await accepted('Ayran');
  const [{ _id, adisyon }] = await tables();
  // Yesterday's guests had a table of this name.
  const paid = { action: 'desk.pay_all', user: 'Can', desk_id: _id };
  // Check 4711 was paid at the same desk but before the order was accepted, so tellOfSale has to
  // pass it over by its time and not take the first payment it finds.
  await bed.ask('/events', { ...paid, adisyon_number: 4711, date: '2026-01-01T10:00:00.000Z' });
  await bed.ask('/table/pay_all', { desk_id: _id, pays: { 26: 75 } });
  // In UTC, without saying so.
  const date = new Date().toISOString().slice(0, -1);
  // The payment that has to be found. Its date has lost the final Z: read as local time three
  // hours ahead of UTC, it would lie three hours before the order and be skipped like the older
  // one.
  await bed.ask('/events', { ...paid, adisyon_number: adisyon['number'], date });
  await cancel(id);
  const named = `PAID_BEFORE ${adisyon['number']}`;
  await vi.waitFor(() => expect(bed.toasts.at(-1)).toBe(named));
});

/** A terminal has done so by itself, for another till. */
async function printReceipt(desk_id: string): Promise<void> {
  // The serial number "3" links the receipt below to this terminal, whose name "Salon" then
  // appears in the toast.
  bed.set({ pavo: true, pavo_terminals: [{ sicil_name: 'Salon', sicil_no: '3', gmp_id: '127.0.2.1' }] });
  await bed.ask('/pavo/gmp_save_receipt', { desk_id, order_no: 'r', pays: { 0: 75 }, sicil_no: '3' });
}

it.each([
  ['by the platform', (id: string) => bed.control(`platform-orders/${id}`, { step: 'reject' })],
  ['here', () => store.reject(store.orders()[0]!, { id: '621', text: 'Ürün yok' })],
])('names the fiscal receipt of an order that is cancelled %s, though its table goes', async (_, cancel) => {
  TestBed.inject(OrderTickets);
  const { id, number } = await accepted('Ayran');
  await printReceipt((await tables())[0]._id);
  await cancel(id);
  // The table goes first, so the receipt has to be found and named although its desk no longer
  // exists.
  await vi.waitFor(async () => expect(await tables()).toEqual([]));
  // Built from code, amount and terminal: the 75 paid on the receipt reads ₺75,00.
  const said = expect.stringMatching(`${number}.* ₺75,00 Salon`);
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([said]));
});

// The last column is the action that the log gets for the way the order left its table. The paid
// case ignores the second desk it is handed.
it.each([
  ['was paid', (desk_id: string) => bed.ask('/table/pay_all', { desk_id, pays: { 0: 75 } }), 'desk.pay_all'],
  [
    'stands on another table',
    (source_desk: string, target_desk: string) =>
      bed.ask('/table/move', { source_desk, target_desk, allitems: true, kuver: 1 }),
    'desk.move',
  ],
])('names the fiscal receipt of a cancelled order that %s', async (_, leave, action) => {
  TestBed.inject(OrderTickets);
  const { id, number } = await accepted('Ayran');
  const [{ _id: desk_id, adisyon }] = await tables();
  const target = (await bed.control<Desk[]>('desks')).find(({ name }) => name === 'Masa 5')!;
  await printReceipt(desk_id);
  await leave(desk_id, target._id);
  const [data, date] = [{ target: { _id: target._id } }, new Date().toISOString()];
  // The log entry carries the old desk, the check number and the target, which is what connects
  // the receipt to the table where the dishes went.
  await bed.ask('/events', { action, desk_id, adisyon_number: adisyon['number'], date, data });
  await bed.control(`platform-orders/${id}`, { step: 'reject' });
  const said = expect.stringMatching(`${number}.* ₺75,00 Salon`);
  // Other lasting toasts may stand beside it, such as the one about the payment in the first case,
  // so the list is not compared as a whole.
  await vi.waitFor(() => expect(bed.lastingToasts()).toContainEqual(said));
});

it('asks nobody where guests look for their orders', async () => {
  // The staff stays signed in here, so it is the address alone that keeps isSeen false.
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/order-screen');
  const { id } = await accepted('İskender');
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  await vi.waitFor(() => expect(store.orders()).toMatchObject([{ status: -1 }]));
  expect([await answers(), bed.toasts]).toEqual([[], []]);
});

it('writes off no ingredients while nobody has answered, and leaves the question to other tills', async () => {
  const { id } = await accepted('İskender');
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  await vi.waitFor(() => expect(document.querySelector('.app-window')).toBeTruthy());
  // Closes the window without a choice, while the screen below it stays the same.
  TestBed.inject(Dialogs).closeAll();
  const claim = { notification_id: id, action: 'cancel_items' };
  // The test claims the question as another till would. It is granted only after this till has
  // given its own claim back, hence the repeated tries.
  await vi.waitFor(async () =>
    expect(await bed.ask('/online-orders/action/claim', claim)).toEqual({ claimed: true }),
  );
  // One request without a choice went out and no second one followed, so the table still stands.
  expect([await answers(), (await tables()).length]).toEqual([[undefined], 1]);
});

it('asks about the ingredients once more when the window has gone with the screen below it', async () => {
  const { id } = await accepted('İskender');
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  await vi.waitFor(() => expect(document.querySelector('.app-window')).toBeTruthy());
  const dialogs = TestBed.inject(Dialogs);
  // Set only after the first window is up, so the single call counted below is the second
  // question, which is answered with "waste" at once.
  const again = vi.spyOn(dialogs, 'open').mockResolvedValue('waste' as never);
  // The address has to change before the windows close. Otherwise this would be the case above,
  // where somebody closes the window and the question goes to other tills.
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/orders/table');
  dialogs.closeAll();
  await vi.waitFor(() => expect(again).toHaveBeenCalledOnce());
  await vi.waitFor(async () => expect(await tables()).toEqual([]));
});

it.each([
  ['no longer lists what was cancelled', true],
  ['was switched off meanwhile', false],
])('tells the kitchen also where the platform %s', async (_, trendyol) => {
  TestBed.inject(OrderTickets);
  const { id } = await accepted('Ayran');
  bed.set({ trendyol });
  // The kitchen ticket has to be out before the cancellation, which is then the second paper, at
  // index 1.
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  const empty = { method: 'GET', path: '/trendyol/orders', status: 200, body: { status: true, data: [] } };
  // The platform's list now comes back empty, so the cancellation cannot be learned from it.
  await bed.control('faults', { ...empty, times: 9 });
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  // [^]* also runs across line breaks, and the paper writes "Vazgeçti" without its cedilla.
  await vi.waitFor(async () => expect((await bed.papers())[1]?.text).toMatch(/IPTAL[^]*Ayran[^]*Vazgecti/i));
});

it('tells the kitchen once the channel is back, also where the platform does not answer then', async () => {
  const tickets = TestBed.inject(OrderTickets);
  const { id } = await accepted('Ayran');
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  // The notice is swallowed as if the channel had been down, so the kitchen can hear of the
  // cancellation only through connected() below.
  vi.spyOn(TestBed.inject(OrderNews), 'cancelled').mockReturnValue();
  await bed.control('faults', { method: 'GET', path: '/trendyol/orders', status: 500, times: 99 });
  await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
  tickets.connected();
  await vi.waitFor(async () => expect((await bed.papers())[1]?.text).toMatch(/IPTAL[^]*Ayran/));
});

describe('while no page is open here', () => {
  const silent = { method: 'GET', status: 500, times: 99 };
  // The later status wins over the 500 spread in before it: the platform answers, but with an
  // empty list.
  const unlisted = { ...silent, path: '/trendyol/orders', status: 200, body: { status: true, data: [] } };
  const inbox = { ...silent, path: '/online-orders/notifications' };

  /** What the next page prints of an order whose dish was cooked here, and one that was added at its table. */
  async function reopenAfter(step: object, faults: object[]): Promise<string[]> {
    // Names Cancellations as the one who takes up the duties kept under "cooked" when the next
    // session starts.
    heirs['cooked'] = { load: async (injector) => injector.get(Cancellations) };
    TestBed.inject(OrderTickets);
    const { id } = await accepted('Ayran');
    const [{ _id }] = await tables();
    const desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
    // Çay is not part of the platform's order. It is sent from the table and gets its own paper,
    // which makes two before the reload.
    TestBed.inject(BasketService).addToBasket({ _id: 'cay', name: 'Çay', price: 20 });
    await TestBed.inject(OrderSending).send(desk);
    await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(2));
    const date = new Date().toISOString();
    // Payment and receipt are recorded while the old page still runs, so the next page has to find
    // both by itself.
    await bed.ask('/events', { action: 'desk.pay_all', desk_id: _id, adisyon_number: 12, date });
    await printReceipt(_id);
    // From here on a new page runs, and what it knows of the order has to come from storage or the
    // server. The faults are set before the order changes, so it never sees an unhindered answer.
    bed.reload();
    for (const fault of faults) await bed.control('faults', fault);
    await bed.control(`platform-orders/${id}`, step);
    TestBed.inject(OrderTickets);
    TestBed.inject(Duties).sessionStarted();
    await whileTimeFlies(() => new Promise((done) => setTimeout(done, 5_000)));
    // Drops the two papers of the old page and leaves what the new one has printed.
    return (await bed.papers()).slice(2).map(({ text }) => text);
  }

  const cancelled = { step: 'reject', reason: '621' };
  // The reason in words, for code 621, is expected only where the platform still lists the order.
  // The dish added at the table follows in both cases.
  it.each([
    ['and the platform still lists', [], /IPTAL[^]*Ayran[^]*Tedarik problemi[^]*IPTAL[^]*Cay/],
    ['and the platform lists no more', [unlisted], /IPTAL[^]*Ayran[^]*IPTAL[^]*Cay/],
  ])('tells the kitchen later of what was cancelled %s', async (_, faults, told) => {
    expect((await reopenAfter(cancelled, faults)).join()).toMatch(told);
    expect(bed.toasts).toContain('ORDERS_V2.ONLINE_DESK_CANCEL.PAID_BEFORE');
    expect(bed.toasts).toContain('ORDERS_V2.ONLINE_DESK_CANCEL.RECEIPT_PRINTED');
    // An empty shelf means that the duty is done, so a later session does not tell the kitchen
    // again.
    expect(storedDuties('cooked')).toEqual([]);
  });

  it('goes on asking what became of an order while nobody answers', async () => {
    // Spreading silent last brings the 500 back while the path stays, so neither the platform nor
    // the inbox answers, and nothing may be printed on a guess.
    expect(await reopenAfter(cancelled, [{ ...unlisted, ...silent }, inbox])).toEqual([]);
    // Takes the faults away. The duty must still be alive to print on a later try, without another
    // reload.
    await bed.control('faults', undefined, 'DELETE');
    await whileTimeFlies(() => new Promise((done) => setTimeout(done, 10_000)));
    await vi.waitFor(async () => expect((await bed.papers())[2]?.text).toMatch(/IPTAL[^]*Ayran/));
  });

  // A dispatched order ends the duty too, but without a paper.
  it('has nothing to say of food that is on its way', async () => {
    expect(await reopenAfter({ step: 'dispatch' }, [])).toEqual([]);
    expect(storedDuties('cooked')).toEqual([]);
  });
});

it.each([
  ['without what was voided at its table', {}, ['1x Ayran', '1x Kunefe']],
  [
    'as it was ordered while nobody can read its table',
    { path: '/table/get' },
    ['1x Ayran', '1x Ayran', '1x Kunefe'],
  ],
])('prints an order on demand %s', async (_, fault, dishes) => {
  bed.set(await bed.control('platforms/reztoran', { on: true }));
  TestBed.inject(OrderTickets);
  const printer = vi.spyOn(window.desktopApi!.printer, 'print');
  // The first printing has to fail, as the toast about it is what offers to print on demand.
  printer.mockResolvedValue({ ok: false, message: 'paper' });
  // Ayran comes as two lines of one, so that one can be voided at the table while the other stays.
  const order = [
    [1, 'Ayran'],
    [1, 'Ayran'],
    [1, 'Künefe'],
  ];
  await bed.control('platforms/reztoran/order', { order });
  await vi.waitFor(() => expect(store.orders()).toHaveLength(1));
  await store.accept(store.orders()[0]!);
  const desk = (await store.openDesk(store.orders()[0]!))!;
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  const { adisyon } = (await TestBed.inject(TableService).getTable(desk))!;
  await bed.ask(`/order/desks/${desk}/items/${adisyon.items[0]!.unique_id}`, { reason: 'Bitti' }, 'DELETE');
  // With /table/get failing, the void just made cannot be seen, and both Ayran are printed as
  // ordered.
  await bed.control('faults', { ...fault, times: 9 });
  // The printer has to work again before the tap, or the second attempt would fail like the first.
  printer.mockRestore();
  bed.tapToast();
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(2));
  // The dishes are spread over two papers, so they are sorted before comparing and the order of
  // printing does not matter.
  expect((await bed.papers()).flatMap(({ text }) => text.match(/\dx \w+/g)).sort()).toEqual(dishes);
});

it('clears the table a minute later when nobody could see to it at first', async () => {
  TestBed.inject(OrderTickets);
  const { id } = await accepted('Ayran');
  await bed.control('faults', { method: 'POST', path: '/online-orders/action/claim' });
  await whileTimeFlies(async () => {
    await bed.control(`platform-orders/${id}`, { step: 'reject', reason: 'Vazgeçti' });
    // After 50 seconds the table must still stand. Another 40 make 90, well past the minute after
    // which it is tried again.
    await new Promise((done) => setTimeout(done, 50_000));
    expect(await tables()).toHaveLength(1);
    await new Promise((done) => setTimeout(done, 40_000));
  }, 120);
  await vi.waitFor(async () => expect(await tables()).toEqual([]));
});

// A setting that is absent counts as consent; the second case needs an explicit false.
it.each([
  ['clears what a cancelled order has left on its table', undefined, 1],
  ['leaves it to the staff where the business wants that', false, 0],
])('%s', async (_, entegrasyon_otomatik_iptal, times) => {
  bed.set({ entegrasyon_otomatik_iptal });
  await accepted('Ayran');
  const clear = vi.spyOn(TestBed.inject(DeskCancel), 'run').mockResolvedValue(true);
  // A failed read of the table must not end the matter: leftOnTable asks through untilAnswered and
  // still has to reach run() in the first case.
  await bed.control('faults', { path: '/table/get', status: 404 });
  await TestBed.inject(OrderNews).leftOnTable(store.orders()[0]!);
  // No waiting is needed, since with the staff present onceRead calls run() before leftOnTable
  // returns.
  expect(clear).toHaveBeenCalledTimes(times);
});

it('clears the table of an order that is rejected here, and leaves no other till to ask', async () => {
  const { id } = await accepted('Ayran');
  await store.reject(store.orders()[0]!, { id: '621', text: 'Ürün yok' });
  await vi.waitFor(async () => expect(await tables()).toEqual([]));
  // The reason id is text in the store's call and a number in the request.
  expect(await sentTo('/trendyol/order/reject')).toMatchObject([
    { reason_id: 621, item_id_list: [expect.any(String)] },
  ]);
  const claim = { notification_id: id, action: 'cancel_items' };
  // The claim is refused because this till has taken it, and there is no toast since whoever
  // rejected the order knows.
  expect([await bed.ask('/online-orders/action/claim', claim), bed.toasts]).toEqual([{ claimed: false }, []]);
});

it('gives the table back to the other tills when the platform does not let the order go', async () => {
  const { id } = await accepted('Ayran');
  const no = { status: false, message: 'Kurye yolda' };
  // The refusal lies in the body, under a status of 200, so a successful request alone does not
  // mean that the order was cancelled.
  await bed.control('faults', { method: 'PUT', path: '/trendyol/order/reject', status: 200, body: no });
  const result = await store.reject(store.orders()[0]!, { id: '621', text: 'Ürün yok' });
  expect(result).toMatchObject({ ok: false, message: 'Kurye yolda' });
  const claim = { notification_id: id, action: 'cancel_items' };
  // The claim may be given back only after reject() has answered, so it is tried until it is
  // granted.
  await vi.waitFor(async () =>
    expect(await bed.ask('/online-orders/action/claim', claim)).toEqual({ claimed: true }),
  );
  expect(await tables()).toHaveLength(1);
});
