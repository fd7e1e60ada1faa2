/*
 * Sends orders from the basket to a test server and looks at where each one ends up: on the check,
 * on kitchen paper or still in the basket. Faults of the server lose answers, refuse requests or
 * end the session, and the tests then expect one ticket per dish, no dish lost in silence and no
 * call to order twice. Each test starts with a fresh bed and a free table that is selected;
 * services are fetched anew whenever the page is reloaded. Long waits run under whileTimeFlies,
 * and printing is awaited separately, since send() may answer before the paper is out.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { BasketService } from '../basket/basket.service';
import { Desk } from '../checks/desk';
import { Duties } from '../core/duties/duties';
import { EventsApiService } from '../core/events/events-api.service';
import { MenuProduct } from '../core/menus/menu';
import { MenuService } from '../core/menus/menu.service';
import { pauseFor } from '../core/requests/pause-for';
import { WordlessRefusals } from '../core/requests/wordless-refusals';
import { SessionTerminationService } from '../core/session/session-termination.service';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { whileTimeFlies } from '../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../core/testing/server-bed';
import { ConfirmService } from '../shell/window/confirm.service';
import { DeskLeavingService } from '../tables/desks/desk-leaving.service';
import { TableService } from '../tables/desks/table.service';
import { KitchenTickets } from './kitchen-tickets';
import { OrderSending } from './order-sending';
import { collectPrintableOrderItems } from './printable-item';

let bed: ServerBed;
let tables: TableService;
let basket: BasketService;
let sending: OrderSending;
/**
 * Empty until beforeEach has read the menu, so neither may be used outside a hook or a test body;
 * tables of cases may only hold functions that read them later.
 */
let [soup, beer] = [{}, {}] as MenuProduct[];
let desk: Desk;

/**
 * To be called again after bed.reload(): otherwise these variables would still hold the services
 * of the page before.
 */
function startPage(): void {
  tables = TestBed.inject(TableService);
  basket = TestBed.inject(BasketService);
  sending = TestBed.inject(OrderSending);
}

/**
 * Ends the session for the sender and the duties but leaves the page and its services in place,
 * unlike bed.reload().
 */
const signOut = () => [sending, TestBed.inject(Duties)].forEach((store) => void store.sessionEnded());
const signIn = () => TestBed.inject(Duties).sessionStarted();

beforeEach(async () => {
  // Resolved through the injector that is handed in, so that a page loaded anew gets its own
  // OrderSending and not the one of the page before.
  heirs['ticket'] = { load: async (injector) => injector.get(OrderSending) };
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  // The bed has to stand before startPage() takes services from TestBed, and the services before a
  // table can be selected.
  bed = await serverBed();
  startPage();
  const menus = await bed.ask<{ sub_categories: { products: MenuProduct[] }[] }[]>('/menu/get');
  const products = menus.flatMap((menu) => menu.sub_categories.flatMap((category) => category.products));
  soup = products.find(({ name }) => name === 'Mercimek Çorbası')!;
  beer = products.find((product) => product['printer'] === 'Bar')!;
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  // A desk with status 0 is free, so the first order of a test opens a check unless the test has
  // put something there itself.
  desk = (await tables.setSelectedTable(desks.find(({ status }) => status === 0)!._id))!;
});

// What still waits for its turn would print what the next test sends.
afterEach(() => sending.sessionEnded());

/** The ways in which one order ends up: on the check, on paper, in the basket. */
async function traces() {
  // While an order is on its way its lines may be both on the check and in the basket. Reading
  // waits until sending is over.
  await vi.waitFor(() => expect(sending.isSending()).toBe(false));
  // Asks the server directly instead of TableService, so what this till has merely noted for
  // itself does not count as being on the check.
  const { adisyon } = await bed.ask<{ adisyon?: { items: { name: string }[] } }>(
    `/table/get?desk_id=${desk._id}`,
  );
  return {
    check: adisyon?.items.map(({ name }) => name) ?? [],
    paper: (await bed.papers()).map(({ printer }) => printer).sort(),
    unsent: basket.unsentItems().map(({ name }) => name),
  };
}

/** Whoever was told "unknown" hears later what became of the order. */
async function untilSettled(): Promise<void> {
  // Looks once a second, which takes real seconds unless the caller runs it under whileTimeFlies.
  while (sending.isInDoubt(desk._id)) await pauseFor(1000);
}

/**
 * Returns what send() said at first, not what came out later: an order may be called 'unknown'
 * here and still be found on the check once this is through.
 */
async function sendAndWait() {
  const outcome = await sending.send(desk);
  await untilSettled();
  return outcome;
}
const sendAndSettle = () => whileTimeFlies(sendAndWait);

it('opens a check with the first order and tells each kitchen once', async () => {
  // Set while there is no check yet. The first order has to take the number along, which the read
  // from the server further down confirms.
  tables.patchSelectedTableAdisyon({ kuver: 3 });
  basket.addToBasket(soup);
  basket.addToBasket(beer, 2);
  expect(await sending.send(desk)).toBe('sent');
  await vi.waitFor(async () =>
    expect(await traces()).toEqual({ check: [soup.name, beer.name], paper: ['Bar', 'Mutfak'], unsent: [] }),
  );
  expect((await tables.getTable(desk._id))?.adisyon.kuver).toBe(3);
  expect((await bed.papers())[0].text).toContain('Masa');

  // Added while the first order was on its way.
  basket.addToBasket(soup);
  // Two taps at once with a single soup in the basket: both are told 'sent', but just one more
  // kitchen ticket may come out, which makes 'Mutfak' twice in all and not three times.
  expect(await Promise.all([sending.send(desk), sending.send(desk)])).toEqual(['sent', 'sent']);
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Bar', 'Mutfak', 'Mutfak']));
  // What is written down for an order has to be cleared away again, or the storage would grow with
  // each one.
  expect(localStorage.length).toBeLessThan(8);
});

it('asks whether what was tapped for guests who have left is for those who sit there by now', async () => {
  basket.addToBasket(soup);
  await sending.send(desk);
  basket.addToBasket(beer);
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: soup['price'] } });
  // The same dish under another unique_id: the table shows a soup again, but on the check of other
  // guests. Dish and desk alone would not reveal the change.
  await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...soup, unique_id: 'next', count: 1 }] });
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  // A till that has slept has heard of nothing.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 120_000);
  // The array is filled from left to right, so the calls are counted after send() has ended. The
  // refusal leaves the beer in the basket for the second try, which asks again.
  expect([await sending.send(desk), ask.mock.calls.length]).toEqual(['kept', 1]);
  expect(await traces()).toMatchObject({ check: [soup.name], unsent: [beer.name] });
  ask.mockResolvedValue(true);
  expect([await sending.send(desk), ask.mock.calls.length]).toEqual(['sent', 2]);
  expect(await traces()).toMatchObject({ check: [soup.name, beer.name], unsent: [] });
});

it('asks once about the guests of a check on a till whose clock is late, and never about its own', async () => {
  localStorage.setItem('server_clock', String(-20 * 60));
  basket.addToBasket(soup);
  await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...beer, unique_id: 'phone', count: 1 }] });
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  expect([await sending.send(desk), ask.mock.calls.length]).toEqual(['sent', 1]);
  // Reads the check in, the till's own soup included. From then on its guests are known, so the
  // next order must leave the count of questions at one.
  await tables.refreshSelectedTable();
  basket.addToBasket(beer);
  expect([await sending.send(desk), ask.mock.calls.length]).toEqual(['sent', 1]);
  expect(await traces()).toMatchObject({ check: [beer.name, soup.name, beer.name], unsent: [] });
});

it('tells with the first order what it would have cost at list price', async () => {
  // List price 80, typed price 50, two pieces: total_price is 2 × 50 = 100 and god_price 2 × 80 =
  // 160. With one line on the order, line and whole order carry the same sums.
  const { cart_item_id } = basket.addToBasket({ ...soup, price_orj: 80 }, 2);
  basket.patchItem(cart_item_id, { price: 50 });
  expect(await sending.send(desk)).toBe('sent');
  const asked = await bed.control<{ path: string; body: object }[]>('requests');
  const costs = { total_price: 100, god_price: 160 };
  expect(asked.find(({ path }) => path === '/order/create')?.body).toMatchObject({
    ...costs,
    items: [costs],
  });
});

it('keeps what a guest has written by phone before the first order', async () => {
  const notes = [{ id: 'a', type: 'customer_request', text: 'Fıstık alerjisi' }];
  // The note is stored on a desk that has no check yet. The order that opens one must not replace
  // it with an empty list.
  await bed.ask(`/order/desks/${desk._id}/note`, { note: notes[0].text, notes }, 'PATCH');
  basket.addToBasket(soup);
  expect(await sending.send(desk)).toBe('sent');
  expect((await tables.getTable(desk._id))?.adisyon.notes).toMatchObject(notes);
});

it.each([
  ['unseen', false],
  ['and the till shows it', true],
])('adds to what a guest has ordered by phone meanwhile, %s', async (_, isSeen) => {
  tables.patchSelectedTableAdisyon({ kuver: 2 });
  basket.addToBasket(soup);
  // Now the desk has a check that this till did not open. Unseen, the till still takes its own
  // order for the first one; seen, it knows better. Both ways have to end with the phone's beer
  // first and the soup added behind it.
  await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...beer, unique_id: 'phone', count: 1 }] });
  if (isSeen) await tables.refreshSelectedTable();
  expect(await sending.send(desk)).toBe('sent');
  expect((await traces()).check).toEqual([beer.name, soup.name]);
  // Awaited on its own, because the number of guests may reach the server later than the lines do.
  await vi.waitFor(async () => expect((await tables.getTable(desk._id))?.adisyon.kuver).toBe(2));
});

it('adds to the check of a platform, which is there before its first line', async () => {
  // The desk carries a platform but no lines. Having no lines must not be taken for having no
  // check: the expected request is /order/items alone, with no /order/create.
  const body = { status: true, data: { ...desk, online_platform: 'fuudy' } };
  await bed.control('faults', { method: 'GET', path: '/table/get', status: 200, body });
  basket.addToBasket(soup);
  expect(await sending.send(desk)).toBe('sent');
  const asked = await bed.control<{ path: string }[]>('requests');
  expect(asked.map(({ path }) => path).filter((path) => path.startsWith('/order/'))).toEqual([
    '/order/items',
  ]);
});

it('cooks nothing that somebody else has taken off while the kitchen waited for the money', async () => {
  for (const product of [soup, beer]) basket.addToBasket(product);
  expect(await sending.send(desk, { untilPaid: true })).toBe('sent');
  const path = `/order/desks/${desk._id}/items/${beer._id}`;
  // Deleted at the server behind the back of this till. The ticket was written down with both
  // dishes, so release() has to go by the desk it is given, which is read afresh on the next line.
  await bed.ask(path, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');
  await TestBed.inject(KitchenTickets).release((await tables.getTable(desk._id))!);
  expect((await traces()).paper).toEqual(['Mutfak']);
});

it.each([
  ['with the order', {}],
  ['with an order whose answer got lost', { kind: 'lose-answer' }],
])('cooks no gift that the server has not taken %s', async (_, fault) => {
  basket.addToBasket(beer);
  // The gift is a line with a prize_id that the server is told to skip. The beer of the same order
  // is taken, so the order counts as sent while one of its lines is not on the check.
  basket.addToBasket({ ...soup, price: 0.01, prize_id: 'p' });
  await bed.control('prizes', { reason: 'PRIZE_SKIPPED' });
  // With the answer lost, nothing in it can tell which lines were taken; the check itself has to
  // be read before the kitchen hears of anything.
  if ('kind' in fault) await bed.control('faults', { method: 'POST', path: '/order/create', ...fault });
  expect(await sendAndSettle()).toBe('sent');
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Bar']));
  expect((await traces()).check).toEqual([beer.name]);
});

it('asks nobody about lines that no kitchen gets', async () => {
  const tickets = TestBed.inject(KitchenTickets);
  // A dividing line is not a dish. The second order is a real dish, but printing is switched off
  // by then. Neither may leave a ticket waiting for the money.
  basket.addToBasket({ ...soup, name: '---', cizgi: true });
  await sending.send(desk, { untilPaid: true });
  bed.set({ noprint: true });
  basket.addToBasket(soup);
  await sending.send(desk, { untilPaid: true });
  expect(tickets.waitingByDesk().size).toBe(0);
});

it('still cooks what waits for the money when somebody has to sign in again meanwhile', async () => {
  basket.addToBasket(soup);
  expect(await sending.send(desk, { untilPaid: true })).toBe('sent');
  const tickets = TestBed.inject(KitchenTickets);
  await vi.waitFor(() => expect(tickets.waitingByDesk().get(desk._id)).toBe(1));
  // Signing out must neither print nor drop the ticket that waits for the money. It has to be
  // counted again after the new session, and one release then brings exactly one paper.
  signOut();
  signIn();
  sending.connected();
  await vi.waitFor(() => expect(tickets.waitingByDesk().get(desk._id)).toBe(1));
  await tickets.release((await tables.getTable(desk._id))!);
  expect((await traces()).paper).toEqual(['Mutfak']);
});

it('keeps what the server refuses, and says why', async () => {
  basket.addToBasket(soup);
  // The HTTP status is 200, and the refusal stands in the body alone. As the server has answered,
  // there is no doubt: the outcome is 'kept', not 'unknown', and the message is shown as it came.
  await bed.control('faults', {
    method: 'POST',
    path: '/order/create',
    body: { status: false, message: 'Kasa kapalı' },
    status: 200,
  });
  expect(await sending.send(desk)).toBe('kept');
  expect(await traces()).toEqual({ check: [], paper: [], unsent: [soup.name] });
  expect(bed.toasts).toEqual(['Kasa kapalı']);
  // It can be changed and sent again.
  expect(basket.updateQuantity(basket.unsentItems()[0].cart_item_id, 2)).toBe(true);
  expect(await sending.send(desk)).toBe('sent');
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Mutfak']));
});

it('says of a sample table that nothing of it goes to the kitchen, and keeps the products', async () => {
  const sample = { ...desk, _id: 'demo-salon-1' };
  // The table is answered for here, so that send() gets as far as the sample id itself and does
  // not stop at a table that cannot be found.
  vi.spyOn(tables, 'getTable').mockResolvedValue(sample);
  await tables.setSelectedTable(sample._id);
  basket.addToBasket(soup);
  expect(await sending.send(sample)).toBe('kept');
  expect(bed.toasts).toEqual(['THEME_EDITOR.DEMO_BLOCKED']);
  expect(basket.unsentItems()).toHaveLength(1);
});

it('says that the table is gone, not only that nothing was saved', async () => {
  // Removed at the server while it is still selected here. The list of toasts is compared whole,
  // so a second, vaguer message beside this one would fail the test.
  await bed.ask('/table/remove', { saloon_id: desk.room_id, desk_id: desk._id });
  basket.addToBasket(soup);
  expect(await sending.send(desk)).toBe('kept');
  expect(bed.toasts).toEqual(['api.error.table_not_found']);
});

// In the first case the order is on the server and gets found there, so it counts as sent after
// all. In the second nothing arrived: the person hears 'unknown', and the line returns to the
// basket unprinted.
it.each([
  ['the answer got lost', 'lose-answer', 'sent', { check: 1, paper: 1, unsent: 0 }],
  ['the request never arrived', 'refuse', 'unknown', { check: 0, paper: 0, unsent: 1 }],
])('settles an order by itself: %s', async (_, kind, outcome, counts) => {
  basket.addToBasket(soup);
  await bed.control('faults', { method: 'POST', path: '/order/create', kind });
  expect(await sendAndSettle()).toBe(outcome);
  await vi.waitFor(async () => {
    const { check, paper, unsent } = await traces();
    expect({ check: check.length, paper: paper.length, unsent: unsent.length }).toEqual(counts);
  });
  // Both marks have to go once the matter is settled; a line still under way or a desk still in
  // doubt would hold up the next order.
  expect(basket.unsentItems().some((line) => line.is_under_way)).toBe(false);
  expect(sending.isInDoubt(desk._id)).toBe(false);
});

it('takes no restarting server for one that has no order, however long it takes', async () => {
  vi.spyOn(WordlessRefusals.prototype, 'meansNone').mockReturnValue(true);
  basket.addToBasket(soup);
  await bed.control('faults', { method: 'POST', path: '/order/create', kind: 'lose-answer' });
  // The order did arrive, but for a while the table answers with a bare 404. That must not be read
  // as proof that there is no order: the first word is 'unknown', and the ticket is printed once
  // the table can be read.
  await bed.control('faults', { path: '/table/get', after: 1, times: 6, status: 404, body: 'not found' });
  expect(await sendAndSettle()).toBe('unknown');
  await vi.waitFor(async () => expect(await traces()).toMatchObject({ paper: ['Mutfak'], unsent: [] }));
});

/** The person reads that the order has not reached the server. */
async function sendInVain(): Promise<object> {
  const { unique_id } = basket.addToBasket(soup);
  await bed.control('faults', { method: 'POST', path: '/order/*', kind: 'refuse' });
  await sendAndSettle();
  await vi.waitFor(() => expect(bed.toasts.at(-1)).toBe('ORDERS_V2.ALERTS.ORDER_NOT_ARRIVED'));
  // The same line with the same unique_id, so that a test can let it reach the server late and
  // have it recognised as the one given up.
  return { ...soup, unique_id, count: 1 };
}

it.each([
  ['the table is read', () => tables.refreshSelectedTable()],
  ['somebody sends it again', () => sending.send(desk)],
  [
    'the page is loaded anew, and somebody opens the table',
    async () => {
      // Nothing held in memory survives this, so what was given up has to be known from what was
      // written down. The services are fetched anew before the session starts.
      bed.reload();
      startPage();
      signIn();
      await tables.setSelectedTable(desk._id);
    },
  ],
])('cooks once what arrives after it was given up, when %s', async (_, next) => {
  const item = await sendInVain();
  const voided = { ...beer, unique_id: 'voided', count: 1 };
  // A second ticket is given up in the same way, but its line is voided before this till reads the
  // table. It still shows on the check, so the test tells whether voided lines are kept from the
  // kitchen.
  TestBed.inject(KitchenTickets).giveUp(TestBed.inject(KitchenTickets).writeDown(desk, [voided]));
  await bed.ask('/order/create', { desk_id: desk._id, items: [item, voided] });
  // Another till has read it first.
  await bed.ask(
    `/order/desks/${desk._id}/items/voided`,
    { reason: 'Yanlış', user: { name: 'Can' } },
    'DELETE',
  );
  await next();
  await vi.waitFor(async () =>
    expect(await traces()).toEqual({ check: [soup.name, beer.name], paper: ['Mutfak'], unsent: [] }),
  );
  // A further read sees the same lines again. The short pause gives a second ticket time to
  // appear, if one were printed by mistake.
  await tables.refreshSelectedTable();
  await pauseFor(50);
  expect(await bed.papers()).toHaveLength(1);
  // Nobody shall type it again.
  const found = bed.toasts.filter((text) => text === 'ORDERS_V2.ALERTS.ORDER_FOUND');
  expect(found).toHaveLength(1);
});

it('cooks once what had to be sent again', async () => {
  await sendInVain();
  // Sent again, the line is no longer one given up. The read of the table afterwards must not take
  // it for a late arrival and print it once more.
  expect(await sending.send(desk)).toBe('sent');
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Mutfak']));
  await tables.refreshSelectedTable();
  expect(await traces()).toEqual({ check: [soup.name], paper: ['Mutfak'], unsent: [] });
});

it.each([
  ['the first order of its guests', false],
  ['a later one', true],
])('sends nobody to order again when a colleague closes the check with it: %s', async (_, isLater) => {
  if (isLater) {
    basket.addToBasket(beer);
    await sending.send(desk);
  }
  basket.addToBasket(soup);
  // The order arrives, but its answer is lost, the table cannot be read for a time, and the log
  // gives nothing. By the time the table answers, the check has been paid and closed.
  await bed.control('faults', { method: 'POST', path: '/order/*', kind: 'lose-answer' });
  await bed.control('faults', { path: '/table/get', after: 1, times: 2, status: 404 });
  await bed.control('faults', { path: '/events/*', status: 404 });
  // Goes through the control of the bed, because /table/get is made to fail here and a read of it
  // would use up one of those faults.
  const linesThere = async () =>
    (await bed.control<Desk[]>('desks')).find(({ _id }) => _id === desk._id)!.adisyon?.items.length;
  const outcome = await whileTimeFlies(async () => {
    // Not awaited on purpose: the payment has to fall between the arrival of the order and the
    // till's search for it. With an earlier beer that is at two lines, otherwise at one.
    const sent = sendAndWait();
    while ((await linesThere()) !== (isLater ? 2 : 1)) await pauseFor(50);
    await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 1000 } });
    return sent;
  });
  expect(outcome).toBe('unknown');
  // The last message may not say that the order has not arrived, as that would send somebody to
  // type it again for guests who have paid.
  await vi.waitFor(() => expect(bed.toasts.at(-1)).toBe('ORDERS_V2.ALERTS.ORDER_UNKNOWN'));
});

it('cooks and logs what an earlier page has sent without hearing of it', async () => {
  const line = { ...soup, unique_id: 'left over', count: 1 };
  // Stands for a page that wrote its ticket down, sent the order and ended before the answer came.
  // The order goes out past OrderSending, so this page learns of it only through the ticket.
  TestBed.inject(KitchenTickets).writeDown(desk, [line]);
  await bed.ask('/order/create', { desk_id: desk._id, items: [line] });
  signOut();
  signIn();
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Mutfak']));
  const log = TestBed.inject(EventsApiService);
  // The log entry is owed as well as the paper. It has to carry the number of the check, which was
  // not known when the ticket was written, since the order opened that check.
  const logged = { adisyon_number: expect.any(Number), data: { items: [{ name: soup.name }] } };
  await vi.waitFor(async () =>
    expect((await log.fetchByDesk(desk._id, { action: 'desk.add_item' })).items).toMatchObject([logged]),
  );
});

it('cooks what an earlier page has sent where its guests sit by now', async () => {
  basket.addToBasket(beer);
  await sending.send(desk);
  const before = (await tables.getTable(desk._id))!;
  const line = { ...soup, unique_id: 'left over', count: 1 };
  // Written for the check as it stood with the beer. The soup then arrives and moves away with the
  // guests, so the old desk shows neither of them when the session starts.
  TestBed.inject(KitchenTickets).writeDown(before, [line]);
  await bed.ask('/order/items', { desk_id: desk._id, items: [line] });
  const free = (await tables.everyDesk()).find(({ _id, status }) => status === 0 && _id !== desk._id)!;
  await bed.moveGuests(before, free._id);
  signOut();
  await whileTimeFlies(async () => {
    signIn();
    await pauseFor(90_000);
  }, 120);
  const papers = (await bed.papers()).map(({ text }) => text);
  // The first paper is the beer's from the start. The second is the soup's and has to name the
  // table where the guests sit now, not the one it was ordered at.
  expect(papers).toEqual([expect.anything(), expect.stringContaining(free.name)]);
  expect(bed.lastingToasts()).toEqual([]);
});

it('names what never arrived when its table was left long ago', async () => {
  basket.addToBasket(soup, 2);
  await bed.control('faults', { method: 'POST', path: '/order/create', kind: 'refuse' });
  await whileTimeFlies(async () => {
    expect(await sending.send(desk)).toBe('unknown');
    // Not awaited: the table is left while the order is still in doubt. From here on a message at
    // the table would reach nobody, so one that stays is expected.
    void TestBed.inject(DeskLeavingService).leave(desk, 'ordered');
    await untilSettled();
  });
  // Whoever has ordered may not stand here now.
  expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.ORDER_LOST']);
  const [{ items }] = TestBed.inject(KitchenTickets).lost();
  // Lets the lost lines arrive after all, with the unique_ids that were written down. Opening the
  // table then shows them, and the lasting message has to vanish by itself.
  await bed.ask('/order/create', { desk_id: desk._id, items });
  await tables.setSelectedTable(desk._id);
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
});

it.each([
  ['the order leaves', 'POST', '/order/create', 0],
  ['its table is read', 'GET', '/table/get', 0],
  ['its table is read for a long order', 'GET', '/table/get', 90_000],
])('names what never arrived when the session has ended while %s', async (_, method, path, ms) => {
  // Does what the end of a session does to this page: stores are told and the table is no longer
  // selected. The sender loses both in the midst of its own request.
  vi.spyOn(TestBed.inject(SessionTerminationService), 'request').mockImplementation(() => {
    signOut();
    tables.clearSelectedTable();
  });
  basket.addToBasket(soup);
  const body = { status: false, message: 'token revoked' };
  await bed.control('faults', { method, path, status: 401, body });
  await whileTimeFlies(async () => {
    // Lets the basket stand for 90 seconds in the third case before it is sent; in the other two
    // nothing is waited for.
    await pauseFor(ms);
    expect(await sending.send(desk)).toBe('unknown');
    signIn();
    // The search starts anew with the session and takes its time. The list is then compared whole,
    // so the loss is named once and not once per session.
    while (!bed.lastingToasts().length) await pauseFor(1_000);
  }, 300);
  expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.ORDER_LOST']);
});

it('names what never arrived also when the page is loaded anew while the log has yet to answer', async () => {
  TestBed.inject(KitchenTickets).writeDown(desk, [{ ...soup, unique_id: 'left over', count: 1 }]);
  await bed.control('faults', { path: '/events/*', kind: 'delay', times: 99 });
  // Recognises the moment at which the log was asked but, being delayed, has not answered. The
  // reload has to fall right there, when the ticket is neither found nor declared lost.
  const isAsked = async () => JSON.stringify(await bed.control('requests')).includes('/events/desks/');
  await whileTimeFlies(async () => {
    signOut();
    signIn();
    while (!(await isAsked())) await pauseFor(1_000);
  }, 150);
  bed.reload();
  startPage();
  // The new page finds a server that answers. It has to begin the search again from the ticket
  // written down, as the page that had started it is gone.
  await bed.control('faults', undefined, 'DELETE');
  await whileTimeFlies(async () => {
    signIn();
    await pauseFor(100_000);
  }, 150);
  expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.ORDER_LOST']);
});

it('prints on demand where the lines go now, when the printer that failed was replaced', async () => {
  bed.set({ fallback_printer: 'Bar' });
  const printer = window.desktopApi!.printer!;
  // Taken before the spy is set, as the replacement calls it for the kitchen's ticket and would
  // otherwise call itself.
  const { print: real } = printer;
  // The kitchen takes its own ticket, and the bar is off.
  const bar = TestBed.inject(RestSettingsService).getPrinterIpByName('Bar');
  const print = vi.spyOn(printer, 'print');
  print.mockImplementation(async (job) => (job.ip === bar ? { ok: false, message: '' } : real(job)));
  basket.addToBasket(soup);
  basket.addToBasket({ ...beer, printer: '' });
  await sending.send(desk);
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  print.mockRestore();
  // The failed ticket must not stick to the printer it was first meant for. Its target is worked
  // out again on the tap, so the beer now comes out at 'Mutfak' beside the soup's own ticket.
  bed.set({ fallback_printer: 'Mutfak' });
  bed.tapToast();
  await vi.waitFor(async () => expect((await traces()).paper).toEqual(['Mutfak', 'Mutfak']));
  await vi.waitFor(() => expect(TestBed.inject(KitchenTickets).waitingByDesk().size).toBe(0));
});

it('holds what goes to a printer that was renamed, and prints it there once its products name it', async () => {
  // The list no longer has the printer that the soup names. Its ticket cannot be placed and has to
  // stay waiting instead of being dropped.
  const printers = [{ name: 'Ocakbaşı', ip: '127.0.0.31' }];
  bed.set({ order_receipt_printers: printers });
  basket.addToBasket(soup);
  await sending.send(desk);
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  await vi.waitFor(() => expect(TestBed.inject(KitchenTickets).waitingByDesk().get(desk._id)).toBe(1));
  const renamed = { ...soup, printer: 'Ocakbaşı' };
  // From now on the menu names the new printer for the soup, while the line on the check still
  // holds the old name. The tap has to go by the menu.
  vi.spyOn(TestBed.inject(MenuService), 'findMenuProductById').mockReturnValue(renamed);
  bed.tapToast();
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  await vi.waitFor(() => expect(TestBed.inject(KitchenTickets).waitingByDesk().size).toBe(0));
});

it('holds only what a printer did not take, and prints nothing that was deleted since', async () => {
  const [printer, real] = [window.desktopApi!.printer!, window.desktopApi!.printer!.print];
  const barsAnswer = Promise.withResolvers<{ ok: boolean; message: string }>();
  const ips = new Set<string>();
  vi.spyOn(printer, 'print').mockImplementation((job) => {
    // Counts printers, not jobs: the first address prints for real, and as soon as a second one
    // turns up the call gets the answer that is held back. The soup's ticket comes first, so the
    // beer's is the one left hanging.
    ips.add(job.ip);
    return ips.size > 1 ? barsAnswer.promise : real(job);
  });
  for (const product of [soup, beer]) basket.addToBasket(product);
  await sending.send(desk);
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  // Somebody has to sign in again before the second printer gives up.
  signOut();
  // The failure arrives when nobody is signed in. The ticket still has to be kept, so that the
  // next session counts one waiting: the beer's, as the soup's was printed.
  barsAnswer.resolve({ ok: false, message: 'paper' });
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  signIn();
  const tickets = TestBed.inject(KitchenTickets);
  await vi.waitFor(() => expect(tickets.waitingByDesk().get(desk._id)).toBe(1));
  const path = `/order/desks/${desk._id}/items/${beer._id}`;
  // Deleted before the tap, so the retry has nothing left to print. The ticket has to leave the
  // waiting list all the same, or it would be offered again and again.
  await bed.ask(path, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');
  bed.tapToast();
  await vi.waitFor(() => expect(tickets.waitingByDesk().size).toBe(0));
  expect((await traces()).paper).toEqual(['Mutfak']);
});

it('prints late tickets with the number of their own check, and cancels late what was deleted', async () => {
  const tickets = TestBed.inject(KitchenTickets);
  const noPaper = () =>
    vi.spyOn(window.desktopApi!.printer!, 'print').mockResolvedValueOnce({ ok: false, message: '' });
  const numberNow = async () => (await tables.getTable(desk._id))!.adisyon.number;
  noPaper();
  basket.addToBasket(soup);
  await sending.send(desk);
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  // Kept before the payment, because the desk shows the number of the next guests' check
  // afterwards.
  const number = await numberNow();
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: soup['price'] } });
  await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...beer, unique_id: 'next', count: 1 }] });
  const next = (await tables.getTable(desk._id))!;
  // Guards the test itself: with equal numbers the look at the paper below would prove nothing.
  expect(next.adisyon.number).not.toBe(number);
  bed.tapToast();
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  expect((await bed.papers())[0].text).toContain(`No:${number}`);

  noPaper();
  const gone = collectPrintableOrderItems(next.adisyon.items);
  // The change is written down before it is reported, so that a cancellation the printer does not
  // take is still there to be printed later. The count of papers stays at one until the toast is
  // tapped.
  await tickets.changed(tickets.writeDownChange(next, gone, { word: 'cancel', reason: 'Soğuk' }), next, gone);
  expect(await bed.papers()).toHaveLength(1);
  bed.tapToast();
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(2));
  expect((await bed.papers())[1]).toMatchObject({ printer: 'Bar', text: expect.stringContaining('IPTAL') });
});
