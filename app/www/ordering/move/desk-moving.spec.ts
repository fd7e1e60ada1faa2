/*
 * Moves guests between tables of a test server and checks what both tables, the till and the
 * toasts show afterwards. Before each test the till opens and holds Masa 3, which is the source
 * unless a test opens another table. Most tests then set a fault at the server, call moveTo and
 * read the tables afresh, since the list loaded at the start does not follow changes. The faults
 * lose, delay or refuse answers at chosen requests, so the order in which the till asks matters.
 * Some tests check the pure rules for menus and totals instead.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { linesAfterReading } from '../../basket/saved-lines';
import { Desk, readDesk } from '../../checks/desk';
import { Checkout } from '../../checkout/checkout';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { familyOf, movableItems, totalAfterMove } from './desk-move';
import { DeskMoving } from './desk-moving';

let bed: ServerBed;
let tables: TableService;
let desks: Desk[];
let source: Desk;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  ({ desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`));
  source = (await tables.setSelectedTable(named('Masa 3')._id))!;
  // Opening a table does not yet make it this till's own in these tests; the mark does, and
  // expectHeld later checks that it has gone from here.
  TestBed.inject(DeskLockService).markDeskAsActiveForSession(source);
});

/**
 * Good for ids, names and rooms, which stay the same; status, lock and check have to come from
 * now().
 */
const named = (name: string) => desks.find((desk) => desk.name === name)!;
const now = (name: string) => bed.ask<Desk>(`/table/get?desk_id=${named(name)._id}`);
/**
 * Without names the whole check goes with all its covers; with names, the sent lines that bear
 * them go with one cover. This calls move() directly, so what deskToMove() and obstacleAt() would
 * object to beforehand is not asked here.
 */
const moveTo = (name: string, names?: string[]) =>
  TestBed.inject(DeskMoving).move({
    source,
    target: named(name),
    password: '',
    all: !names,
    items: movableItems(TestBed.inject(BasketService).basketItems()).filter(
      (line) => names?.includes(line.name) ?? true,
    ),
    advances: [],
    kuver: names ? 1 : source.adisyon.kuver,
  });

/** Held by this till, and nobody holds the other. */
async function expectHeld(target: string): Promise<void> {
  expect(tables.getSelectedTable()?.name).toBe(target);
  // The lock may reach the server after move() has returned, so both tables are asked until they
  // agree.
  await vi.waitFor(async () => expect(await now(target)).toMatchObject({ status: 1, locked_by: 'Deniz' }));
  await vi.waitFor(async () => expect((await now('Masa 3')).locked_by).toBeNull());
}

const exemption = { path: '/order/tevkifat_diplomatik', body: { discount_type: 'diplomatik' } };
const tenPercent = { path: '/order/iskonto_yap', body: { discount_type: 'percent', discount: 10 } };

const moveRequests = async () =>
  (await bed.control<{ path: string }[]>('requests')).filter(({ path }) => path === '/table/move').length;

// With after: 1 the first matching request passes unharmed, and as the move is sent once, that row
// is the ordinary case. In the other two the till has to find the lines at the new table by
// looking.
it.each([
  ['the server answers', { after: 1 }],
  ['the answer is lost', { kind: 'lose-answer' }],
  ['the answer comes late', { kind: 'late-answer', delayMs: 60_000 }],
])('holds the new table and lets go of the other when %s', async (_, fault) => {
  const { remaining_total, note } = source.adisyon;
  await bed.control('faults', { method: 'POST', path: '/table/move', ...fault });
  expect(await whileTimeFlies(() => moveTo('Masa 2'))).toBe(true);
  await expectHeld('Masa 2');
  expect((await now('Masa 3')).status).toBe(0);
  expect(tables.getSelectedTable()?.adisyon).toMatchObject({ remaining_total, note, kuver: 4 });
  // A lost or late answer must lead to a look at the tables, not to a second request that would
  // move whatever stands there by then.
  expect(await moveRequests()).toBe(1);
});

it('knows that guests have moved whose table was made for the moment and went with them', async () => {
  const body = { status: false, message: 'desk not found' };
  const having = { desk_id: source._id };
  await bed.control('faults', { method: 'POST', path: '/table/move', kind: 'lose-answer' });
  // Each look at the source now finds no desk, so the lines' own ids at the target have to prove
  // the move. The condition on desk_id keeps the target readable, and the high count outlasts
  // repeated looks.
  await bed.control('faults', { path: '/table/get', having, times: 99, status: 200, body });
  expect(await whileTimeFlies(() => moveTo('Masa 2'))).toBe(true);
  expect(tables.getSelectedTable()?.name).toBe('Masa 2');
});

// After a yes the Ayran is owed again at the new table, 75 in all. After a no, move() returns
// before anything is sent, and the free table may have no check at all, hence the fallback to 0.
it.each([
  ['with a yes, as it has to be paid once more', true, 75],
  ['not at all', false, 0],
])('moves an order that its platform was paid for %s', async (_, isSure, owed) => {
  const { _id } = await bed.control<Desk>('platforms/order', { order: [[1, 'Ayran']] });
  source = (await tables.setSelectedTable(_id))!;
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(isSure);
  expect(await moveTo('Masa 2')).toBe(isSure);
  expect(ask).toHaveBeenCalledOnce();
  expect((await now('Masa 2')).adisyon?.total_price ?? 0).toBe(owed);
});

it('leaves nothing behind when guests join others: payments, covers, notes and what both owe', async () => {
  await bed.control('guests/pay', { desk: 'Masa 3', amount: 450 });
  // The payment was made behind the till's back. Without this the source would still show the sum
  // from before the 450, and the expected total would be wrong.
  source = (await tables.refreshSelectedTable())!;
  const joined = await now('Masa 9');
  expect(await moveTo('Masa 9')).toBe(true);
  await expectHeld('Masa 9');
  const { adisyon, _id } = tables.getSelectedTable()!;
  // The joined table brings its full total, the guests only what they still owe after their 450.
  expect(adisyon.remaining_total).toBeCloseTo(joined.adisyon.total_price + source.adisyon.remaining_total);
  expect(adisyon).toMatchObject({ kuver: joined.adisyon.kuver + 4, note: source.adisyon.note });
  const { totals } = await bed.ask<{ totals: object }>(`/table/payments?desk_id=${_id}`);
  expect(totals).toMatchObject({ count: 1, paid_total: 450 });

  // Both checks tell of it.
  await vi.waitFor(async () => {
    // Events are sent without anybody waiting for them, so the list is asked for until both are
    // there: first the table that was left, then the one joined.
    const requests =
      await bed.control<{ path: string; body: { action: string; desk_id: string } }[]>('requests');
    const moves = requests.filter(({ path, body }) => path === '/events' && body.action === 'desk.move');
    expect(moves.map(({ body }) => body.desk_id)).toEqual([source._id, _id]);
  });
});

// 'one' moves the first dish, 'all' the whole check, and 'each' names all the dishes while the
// flag for the whole check stays false. The last two differ at a free table: a check that goes as
// a whole keeps its exemption, while dishes chosen singly can get their VAT back.
it.each([
  ['a dish has joined their discount', 'Masa 9', 'one', null],
  ['a dish has left a check without VAT', 'Masa 2', 'one', exemption],
  ['everybody has left a check without VAT for another', 'Masa 1', 'all', exemption],
  ['they take their check along to a free table', 'Masa 2', 'all', exemption],
  ['every single dish has joined their discount', 'Masa 9', 'each', null],
  ['every single dish has left a discount', 'Masa 1', 'each', tenPercent],
  ['every single dish has left a discount for a free table', 'Masa 2', 'each', tenPercent],
  ['every single dish has left a check without VAT', 'Masa 2', 'each', exemption],
])('foretells what guests owe once %s', async (_, name, what, before) => {
  if (before) await bed.ask(before.path, { desk_id: source._id, ...before.body });
  source = (await tables.refreshSelectedTable())!;
  const target = readDesk(await now(name))!;
  const items = movableItems(TestBed.inject(BasketService).basketItems()).slice(
    0,
    what === 'one' ? 1 : undefined,
  );
  const all = what === 'all';
  // Has to be worked out before the move, from both checks as they stand. The server's own sum is
  // then compared exactly, so a rounding that differs by a cent fails too.
  const foretold = totalAfterMove({ source, target, all, items });
  expect(await moveTo(name, all ? undefined : items.map((line) => line.name))).toBe(true);
  expect(tables.getSelectedTable()?.adisyon.remaining_total).toBe(foretold);
});

// With a note and no dishes there are no line ids to look for. Once the answer is lost, hasMoved()
// can only tell by the source's check no longer being the same one.
it('takes a note along that was written before the first order', async () => {
  const desk_id = named('Masa 2')._id;
  await bed.ask(`/order/desks/${desk_id}/note`, { notes: [{ id: 'a', text: 'Fıstık alerjisi' }] }, 'PATCH');
  source = (await tables.setSelectedTable(desk_id))!;
  await bed.control('faults', { method: 'POST', path: '/table/move', kind: 'lose-answer' });
  expect(await whileTimeFlies(() => moveTo('Masa 7'))).toBe(true);
  expect(tables.getSelectedTable()).toMatchObject({ name: 'Masa 7', adisyon: { note: 'Fıstık alerjisi' } });
});

it('takes what the kitchen does not know yet along with its lines', async () => {
  const tickets = TestBed.inject(KitchenTickets);
  const [one, two] = source.adisyon.items;
  // Two tickets wait at the source: one with both lines, one with the second line alone. When the
  // first line moves, the shared ticket is split: the source keeps two tickets, each with the
  // second line, and Masa 2 gets one.
  for (const lines of [[one, two], [two]])
    await tickets.arrived(tickets.writeDown(source, lines, { untilPaid: true }), source);
  expect(await moveTo('Masa 2', [one.name])).toBe(true);
  await expectHeld('Masa 2');
  // The second line is still there, so the table is let go of but does not become free.
  expect((await now('Masa 3')).status).toBe(2);
  expect([...tickets.waitingByDesk()]).toEqual([
    [source._id, 2],
    [named('Masa 2')._id, 1],
  ]);
});

// The last column counts the move requests. It is 0 where the look at the target already stops the
// move, and 1 where the server had to be asked. The second row replaces method and path, so that
// its fault strikes that look instead of the move.
it.each([
  ['somebody has the other table open', 'Masa 6', {}, 'TABLE_SKETCH.TOAST_TABLE_BUSY', 0],
  [
    'the other table was deleted',
    'Masa 2',
    { method: 'GET', path: '/table/get', status: 200, body: { status: true, data: null } },
    'api.error.table_not_found',
    0,
  ],
  [
    'the server refuses',
    'Masa 2',
    { status: 200, body: { status: false } },
    'TABLE.TABLE_SERVICE.MOVE_DESK_FAILED',
    1,
  ],
  ['the request is lost', 'Masa 2', { kind: 'refuse' }, 'TABLE.TABLE_SERVICE.MOVE_DESK_FAILED', 1],
])('stays when %s', async (_, target, fault, told, requests) => {
  await bed.control('faults', { method: 'POST', path: '/table/move', ...fault });
  expect(await whileTimeFlies(() => moveTo(target))).toBe(false);
  expect(bed.toasts.at(-1)).toBe(told);
  expect(await moveRequests()).toBe(requests);
  expect(tables.getSelectedTable()?._id).toBe(source._id);
  expect((await now('Masa 3')).adisyon.items).toHaveLength(source.adisyon.items.length);
});

it('stays with what somebody has typed while nobody knew of the move', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/move', kind: 'delay' });
  const isMoved = whileTimeFlies(() => moveTo('Masa 2'), 150);
  await vi.waitUntil(() => bed.toasts.includes('ORDERS_V2.ALERTS.MOVE_IN_DOUBT'), { interval: 1 });
  const basket = TestBed.inject(BasketService);
  // An unsent line makes the till stay: follow() changes tables only while nothing waits in the
  // basket, or the line would be lost to whoever typed it.
  basket.addToBasket({ _id: 'cay', name: 'Çay', price: 20 });
  // Clearing the faults lets the move come to its end, so the doubt is over after the line was
  // typed and not before.
  await bed.control('faults', undefined, 'DELETE');
  expect(await isMoved).toBe(true);
  expect(tables.getSelectedTable()?.name).toBe('Masa 3');
  expect(basket.unsentItems()).toHaveLength(1);
  await vi.waitFor(() => expect(basket.basketItems()).toHaveLength(1));
});

it('warns whoever wants to pay while nobody knows of the move, and no longer', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/move', kind: 'delay' });
  const isMoved = whileTimeFlies(() => moveTo('Masa 2'), 150);
  await vi.waitUntil(() => bed.toasts.includes('ORDERS_V2.ALERTS.MOVE_IN_DOUBT'), { interval: 1 });
  // The move runs inside the sale guard for this table, so a payment tried meanwhile has to run
  // into it.
  await TestBed.inject(Checkout).payByMethod(0);
  // A payment in doubt would be somebody else's, and nobody would ask these guests for money.
  expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.MOVE_IN_DOUBT']);
  await bed.control('faults', undefined, 'DELETE');
  expect([await isMoved, bed.lastingToasts()]).toEqual([true, []]);
});

// A drawn line is no dish to be ordered. If it counted as pending, follow() would leave the till
// at the old table.
it('goes along to the new table also when a line was drawn and never sent', async () => {
  TestBed.inject(BasketService).addToBasket({ _id: 'line', name: '---', cizgi: true });
  expect(await moveTo('Masa 2')).toBe(true);
  expect(tables.getSelectedTable()?.name).toBe('Masa 2');
});

it.each([
  ['isInDoubt', 'ORDER_IN_DOUBT'],
  ['isSending', 'ORDER_BEING_SENT'],
] as const)('lets nobody leave a table at which an order may still arrive: %s', (state, told) => {
  // One state is feigned at a time. deskToMove() stops at the first obstacle it meets, so exactly
  // one toast is told.
  vi.spyOn(TestBed.inject(OrderSending), state).mockReturnValue(true);
  expect(TestBed.inject(DeskMoving).deskToMove()).toBeNull();
  expect(bed.toasts).toEqual([`ORDERS_V2.ALERTS.${told}`]);
});

it('joins nobody whose payment may still close the table', async () => {
  const end = Promise.withResolvers<void>();
  // Keeps a sale open at the target until end is resolved. The refusal comes from the check right
  // before sending, hence no request.
  const paid = TestBed.inject(SaleGuard).run(named('Masa 9')._id, () => end.promise);
  expect(await moveTo('Masa 9')).toBe(false);
  expect([bed.toasts, await moveRequests()]).toEqual([['ORDERS_V2.ALERTS.PAYMENT_BEING_TAKEN'], 0]);
  end.resolve();
  // The guard lets go only when its run has ended; trying again before that could be refused once
  // more.
  await paid;
  expect(await moveTo('Masa 9')).toBe(true);
});

it('takes the dishes of a menu along with it, whichever of them is chosen', async () => {
  const order = [
    [1, 'Öğle Menüsü'],
    [1, 'Ayran'],
  ];
  await bed.control('guests/order', { desk: 'Masa 1', order });
  source = (await tables.setSelectedTable(named('Masa 1')._id))!;
  const lines = movableItems(TestBed.inject(BasketService).basketItems());
  const sizes = lines.map((line) => familyOf(line, lines, source.adisyon).length);
  // The order adds five lines at the end of the check: the menu with its three dishes, where any
  // of the four brings all four, and the Ayran ordered apart, which goes alone.
  expect(sizes.slice(-5)).toEqual([4, 4, 4, 4, 1]);
});

it('takes menus along together that share a row of like dishes', () => {
  const dish = (_id: string, unique_id: string, parent?: string) => ({
    _id,
    name: _id,
    unique_id,
    parent,
    price: 9,
  });
  const items = [
    dish('lunch', 'a'),
    dish('ayran', 'a1', 'a'),
    dish('dinner', 'b'),
    dish('ayran', 'b1', 'b'),
    dish('soup', 'b2', 'b'),
    dish('breakfast', 'c'),
    dish('soup', 'c1', 'c'),
    dish('tea', 't'),
  ];
  // Merging turns the eight lines into six rows. The ayran row belongs to lunch and dinner, the
  // soup row to dinner and breakfast, so starting at lunch the family grows over ayran to dinner,
  // then over soup to breakfast. Tea shares nothing and stays alone.
  const { adisyon } = readDesk({ _id: 'd', adisyon: { items, merged: true } })!;
  const rows = linesAfterReading(adisyon, 0, []);
  const names = (row: BasketItem) => familyOf(row, rows, adisyon).map(({ name }) => name);
  const all = ['lunch', 'ayran', 'dinner', 'soup', 'breakfast'];
  expect(rows.map(names)).toEqual([...all.map(() => all), ['tea']]);
});

it('leaves what was not sent to whoever has typed it', () => {
  const basket = TestBed.inject(BasketService);
  basket.addToBasket({ _id: 'cay', name: 'Çay', price: 20 });
  expect(movableItems(basket.basketItems())).toHaveLength(source.adisyon.items.length);
});

it('goes back to the tables when the new one does not open, and moves nobody twice', async () => {
  const having = { desk_id: named('Masa 2')._id };
  // The first request for Masa 2 is the look before the move and passes; the second, which should
  // open the table, is refused. The move itself is done by then, so the result stays true.
  await bed.control('faults', { path: '/table/get', having, after: 1, kind: 'refuse' });
  expect(await moveTo('Masa 2')).toBe(true);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.TABLE_MOVE_SUCCESS']);
  expect(tables.getSelectedTable()).toBeNull();
  await vi.waitFor(async () => expect((await now('Masa 3')).status).toBe(0));
  // The guests sit there, but no till has the table open.
  expect((await now('Masa 2')).status).toBe(2);
});

it('keeps neither table when somebody leaves while the new one opens', async () => {
  const desk_id = named('Masa 2')._id;
  const late = { kind: 'late-answer', delayMs: 300, after: 1 };
  await bed.control('faults', { path: '/table/get', having: { desk_id }, ...late });
  const moved = moveTo('Masa 2');
  // Two requests for Masa 2 mean that the look is over and the opening is on its way. Leaving any
  // earlier would test another moment.
  await vi.waitFor(async () => {
    const requests = await bed.control<{ query: { desk_id?: string } }[]>('requests');
    expect(requests.filter(({ query }) => query.desk_id === desk_id)).toHaveLength(2);
  });
  await TestBed.inject(DeskLeavingService).leave(source);
  expect(await moved).toBe(true);
  // Waits until the locks have nothing more to write for this table, so that a lock taken too late
  // would show in the next line.
  await TestBed.inject(DeskLockService).idle(desk_id);
  expect(await now('Masa 2')).toMatchObject({ status: 2, locked_by: null });
  await vi.waitFor(async () => expect((await now('Masa 3')).status).toBe(0));
});

it('leaves the new table to a colleague who has opened it meanwhile', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/move', kind: 'late-answer', delayMs: 300 });
  const moved = moveTo('Masa 2');
  // The server moves the lines at once and holds back just its answer. When they show at Masa 2,
  // the colleague can take the table while this till still waits.
  await vi.waitFor(async () => expect((await now('Masa 2')).adisyon?.items).toBeTruthy());
  const { _id, name, room_id } = named('Masa 2');
  const table = { _id, name, status: 1, locked_by: 'Can' };
  await bed.ask('/table/save', { saloon_id: room_id, table });
  expect(await moved).toBe(true);
  // The busy table is told first, as follow() finds it out before move() reports success.
  expect(bed.toasts).toEqual(['TABLE_SKETCH.TOAST_TABLE_BUSY', 'ORDERS_V2.ALERTS.TABLE_MOVE_SUCCESS']);
  expect(tables.getSelectedTable()).toBeNull();
  await vi.waitFor(async () => expect((await now('Masa 3')).status).toBe(0));
  // Leaving must not wipe out the colleague's lock: this till never marked the table as its own.
  expect(await now('Masa 2')).toMatchObject({ status: 1, locked_by: 'Can' });
});
