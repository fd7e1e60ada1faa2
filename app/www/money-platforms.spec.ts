/*
 * Puts orders of delivery platforms through a controllable test server and checks what the till
 * books, charges and prints for them. An order is made there, accepted into the store and given a
 * table, then closed from the order board, the order screen or a tile, or by itself. The outcome
 * is mostly read back from the server's ledger, papers and requests, so a service that merely
 * reports success does not pass. The helpers near the top carry this flow: accepted comes first,
 * step moves the order on at its platform, and addHere changes the table behind the till's back.
 * The module variables are filled anew before each test, since orders and tables belong to one
 * bed.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { faults } from './checkout/testing/paying-table';
import { BasketService } from './basket/basket.service';
import { CheckTotals } from './basket/check-totals';
import { BillPrinting } from './checkout/bills/bill-printing';
import { isTakenElsewhere } from './checkout/methods/card-terminals';
import { hasPendingReceipt, readAutoReceipt } from './checkout/pavo/auto-receipt';
import { AutoReceipts } from './checkout/pavo/auto-receipts';
import { addressOf } from './checkout/pavo/pavo-local-check';
import { Checkout } from './checkout/checkout';
import { QuickCloseService } from './checkout/quick-close/quick-close.service';
import { Desk } from './checks/desk';
import { OnlineOrder, OnlineOrderStatus, orderNetTotal } from './checks/platforms/online-order';
import { addedItems, sumsWith } from './checks/platforms/order-table';
import { ORDER_PLATFORMS, OrderPlatform } from './checks/platforms/platforms';
import { Duties } from './core/duties/duties';
import { PermissionService } from './core/permissions/permission.service';
import { RestSettings } from './core/session/session-records';
import { RestSettingsService } from './core/settings/rest-settings.service';
import { whileTimeFlies } from './core/testing/fast-time';
import { ServerBed, serverBed } from './core/testing/server-bed';
import { CustomerDisplayService } from './customer-display/customer-display.service';
import { toReceiptAscii } from './devices/printing';
import { platformDesks } from './online-orders/desks/load-platform-desks';
import { PlatformDesks } from './online-orders/desks/platform-desks';
import { OrderTickets } from './online-orders/automations/order-tickets';
import { OrderActions } from './online-orders/order-actions';
import { OnlineOrdersService } from './online-orders/store/online-orders.service';
import { isDeletable } from './ordering/actions/item-actions';
import { LineActions } from './ordering/actions/line-actions';
import { showOrderToGuest } from './ordering/screen/guest-display';
import { OrderSending } from './sending/order-sending';
import { Dialogs } from './shell/window/dialogs';
import { PLATFORM_DESKS } from './tables/desks/platform-desks';
import { TableService } from './tables/desks/table.service';

/*
 * The tables of platforms: whoever closes one, and whatever gets lost on the way, the order is booked once, with the sum
 * that the platform or its guest pays, or people know that it is not.
 */

let bed: ServerBed;
let orders: OnlineOrdersService;
let desks: PlatformDesks;

// The provider has to be registered before anything is injected, because TestBed refuses further
// configuration once its injector exists. The console is silenced, as many tests provoke failures
// on purpose.
beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  TestBed.configureTestingModule({ providers: [{ provide: PLATFORM_DESKS, useFactory: platformDesks }] });
  bed = await serverBed();
  orders = TestBed.inject(OnlineOrdersService);
  desks = TestBed.inject(PlatformDesks);
});

/** An order that has been accepted and stands on its table. */
async function accepted(platform: OrderPlatform, wishes: object = {}): Promise<OnlineOrder> {
  // The server answers with the settings that now hold, and the till has to take them over before
  // it can deal with orders of this platform.
  bed.set(await bed.control<RestSettings>(`platforms/${platform}`, { on: true }));
  // The wishes are spread last, so a test can override the discount as well: with { discount: 0 },
  // two dishes at 75 come to 150 on any platform.
  const { id } = await bed.control<{ id: string }>(`platforms/${platform}/order`, {
    // The others tell of no discount.
    discount: ['fuudy', 'reztoran'].includes(platform) ? 0 : 10,
    ...wishes,
  });
  // Without this refresh the store would not hold the order yet, and now(id) would hand undefined
  // to accept. The order is looked up again for each step, so that the next one sees what the last
  // one changed.
  await orders.refreshNow();
  await orders.accept(now(id));
  await orders.openDesk(now(id));
  return now(id);
}
/**
 * The exclamation mark only quiets the compiler: once the store has dropped an order, this gives
 * undefined. Tests in which the platform stops listing its orders must go on with the object they
 * got before.
 */
const now = (id: string) => orders.orders().find(({ notificationId }) => notificationId === id)!;
/**
 * Sends the steps to the server one after the other and refreshes once at the end, so the till
 * sees the last state and none in between. The result is a fresh look at the order; callers that
 * ignore it go on with the order as it was before.
 */
const step = async ({ notificationId: id }: OnlineOrder, ...steps: string[]) => {
  for (const one of steps) await bed.control(`platform-orders/${id}`, { step: one });
  await orders.refreshNow();
  return now(id);
};
/**
 * Adds one tea at 20 straight on the server, so a table that the till has already read does not
 * show it until it is read again. What is passed as more replaces fields of the line: { count: 99
 * } makes it 1980.
 */
const addHere = ({ deskId }: OnlineOrder, more = {}) =>
  bed.ask('/order/items', {
    desk_id: deskId,
    items: [{ _id: 'cay', name: 'Çay', price: 20, count: 1, unique_id: 'a', ...more }],
  });

/**
 * Selects the table as the order screen would. The cast drops the empty result, so the table has
 * to exist.
 */
const openTable = ({ deskId }: OnlineOrder) =>
  TestBed.inject(TableService).setSelectedTable(deskId) as Promise<Desk>;
/**
 * Pays the whole rest with one method. The sum comes from the desk that is passed in, not from the
 * server, so a desk read earlier brings its earlier sum along, as it would on a till that has been
 * standing open.
 */
const pay = (desk: Desk, index: number) => {
  const sum = desk.adisyon.remaining_total;
  const payment = { from: 'quick', pays: { [index]: sum }, sum, part: null, accountId: '' } as const;
  return TestBed.inject(Checkout).pay(desk, payment);
};

/** Another till opens the table, or leaves it again. */
async function beAtTable({ deskId }: OnlineOrder, status = 1, locked_by: string | null = 'Can') {
  // The table is read first because saving sends its name and room along with the new state. The
  // defaults lock it for somebody else; status 2 without a holder gives it free again.
  const { _id, name, room_id } = (await TestBed.inject(TableService).getTable(deskId))!;
  await bed.ask('/table/save', { saloon_id: room_id, table: { _id, name, status, locked_by } });
}

/**
 * What the server has recorded, whatever the till believes. In pays, the key is the index of a
 * payment method and the value is the sum: { 1: 60, 11: 90 } is one booking of 150, split over two
 * methods.
 */
interface Ledger {
  bookings: { desk_id: string; pays: Record<string, number>; closed_by: string }[];
  charges: unknown[];
  fiscalReceipts: { desk_id: string; pays: Record<string, number> }[];
}
const ledger = () => bed.control<Ledger>('ledger');
/**
 * Gives one entry for each booking of this table, so an empty list means that nothing was booked,
 * and a second entry that the order was booked twice. That is why the tests compare the whole list
 * and not a sum.
 */
const booked = async ({ deskId }: OnlineOrder) =>
  (await ledger()).bookings.filter(({ desk_id }) => desk_id === deskId).map(({ pays }) => pays);

it.each(
  ORDER_PLATFORMS.flatMap(
    (platform) =>
      [
        [platform, 'there'],
        [platform, 'at the door'],
      ] as const,
  ),
)('books an order of %s that is paid %s', async (platform, where) => {
  // In these tests, method 0 or 1 in the wishes makes an order that is paid at the door; without
  // it, the guest has paid at the platform.
  const order = await accepted(platform, where === 'there' ? {} : { method: 0 });
  expect(desks.isPaymentLocked(order)).toBe(where === 'there');
  expect(await desks.changedTable(order)).toBeNull();
  // Read before closing, while the order is still open. For an order paid at the platform this
  // index has to win over the 1 that is passed below; at the door the 1 counts.
  const index = desks.suggestedMethodIndex(order);
  // Nobody here chooses how a guest has paid there.
  expect(await desks.deliverAndClose(order, 1)).toEqual({ ok: true });
  const pays = { [where === 'there' ? index : 1]: orderNetTotal(order) };
  // Booking and delivery are checked together, since closing from the board has to do both: one
  // booking with the net sum, and an order that is completed.
  expect([await booked(order), now(order.notificationId).status]).toEqual([
    [pays],
    OnlineOrderStatus.completed,
  ]);
});

it.each(ORDER_PLATFORMS)(
  'prints for whom the food of %s is, where it goes, and that it is paid',
  async (key) => {
    const order = await accepted(key);
    const desk = (await TestBed.inject(TableService).setSelectedTable(order.deskId))!;
    expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
    const [{ text }] = (await bed.papers()).filter(({ printer }) => printer === 'Adisyon');
    // The paper holds plain ASCII, so the name has to go through the same conversion before it can
    // be found there. This is also why the words in the patterns have no Turkish letters.
    const guest = toReceiptAscii(order.customer.name);
    // The pattern [^]* runs over line breaks too, so this checks that the three texts come in this
    // order, not that they are neighbours.
    expect(text).toMatch(new RegExp(`${guest}[^]*Ekrem Cad[^]*ODENDI`));
  },
);

it.each(['trendyol', 'reztoran'] as const)(
  'counts no guest where %s brings the food home',
  async (platform) => {
    const order = await accepted(platform);
    bed.set({ kuver_sor: false });
    await desks.deliverAndClose(order);
    // The ledger as typed here has no guest count, so it is read from the payment request itself.
    // Comparing with a list of one also shows that only one payment was sent.
    const requests = await bed.control<{ path: string; body: { kuver: number } }[]>('requests');
    const payments = requests.filter(({ path }) => path === '/table/pay_all');
    expect(payments.map(({ body }) => body.kuver)).toEqual([0]);
  },
);

it('closes a table in another way only with the sum that somebody has read', async () => {
  // An order paid at the door has to be on its way before its table can be paid.
  const order = await step(await accepted('trendyol', { method: 0 }), 'dispatch');
  await TestBed.inject(TableService).setSelectedTable(order.deskId);
  const checkout = TestBed.inject(Checkout);
  const open = vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue(1 as never);
  // Takes the place of the fixed answer for the first dialog only. While that dialog stands open,
  // a tea is added and the table is read again, so the choice of method 1 comes back for a sum
  // that is now 20 higher than the one that was shown.
  open.mockImplementationOnce(async () => {
    await addHere(order);
    return (await TestBed.inject(TableService).refreshSelectedTable()) && (1 as never);
  });
  await checkout.openOnlineCloseMethodModal();
  // The first choice books nothing and says why. The second dialog opens with the new sum, so the
  // same choice now books the net sum plus 20.
  expect([await booked(order), bed.toasts]).toEqual([[], ['PAY_TOAST.SUM_CHANGED']]);
  await checkout.openOnlineCloseMethodModal();
  expect(await booked(order)).toEqual([{ 1: orderNetTotal(order) + 20 }]);
});

/*
 * Two Ayran at 75, brought to somebody's door: what the courier reads and collects, what is left on the order screen and for a
 * terminal, and what stands in the books.
 */
describe('at the door', () => {
  const order = [[2, 'Ayran']];
  // In each row, paper is a pattern for the receipt, screen the rest shown on the order screen,
  // books the split booking, and terminal what is charged there, which is 0 where it is left out.
  // With 60 to collect from 150, the guest's 60 goes to method 1 and the other 90 to the method of
  // the platform. The delivery fee is added on paper only: 150 less 10 is 140 in the books, while
  // the courier collects 155. Money that the platform's own courier collects is booked on the
  // platform in full.
  const sums: [
    string,
    OrderPlatform,
    object,
    { paper: string; screen: number; books: object; terminal?: number },
  ][] = [
    [
      'the rest of what was paid online',
      'deliveryhero',
      { toCollect: 60 },
      { paper: 'KALAN +60.00 TL[^]*TAHSIL EDILECEK +60.00', screen: 60, books: { 1: 60, 11: 90 } },
    ],
    [
      'the rest, where dishes do not say who has sold them',
      'reztoran',
      { toCollect: 40 },
      { paper: 'KALAN +40.00 TL[^]*TAHSIL EDILECEK +40.00', screen: 40, books: { 1: 40, 14: 110 } },
    ],
    [
      'the delivery fee, which stands on no check',
      'deliveryhero',
      { deliveryFee: 15, discount: 10, toCollect: null },
      {
        paper: 'TOPLAM +140.00 TL[^]*TESLIMAT UCRETI +15.00[^]*TAHSIL EDILECEK +155.00',
        screen: 140,
        books: { 1: 140 },
        terminal: 140,
      },
    ],
    [
      'more than the check holds',
      'reztoran',
      { toCollect: 500 },
      { paper: 'TAHSIL EDILECEK +500.00', screen: 150, books: { 1: 150 }, terminal: 150 },
    ],
    [
      'nothing, as the platform says',
      'deliveryhero',
      { toCollect: 0 },
      { paper: 'TOPLAM +150.00 TL[^]*ODENDI', screen: 150, books: { 11: 150 } },
    ],
    [
      'by the platform’s own courier',
      'trendyol',
      { courier: 'platform' },
      { paper: 'TAHSIL EDILECEK +150.00', screen: 150, books: { 26: 150 } },
    ],
    [
      'the rest by the platform’s own courier',
      'deliveryhero',
      { courier: 'platform', toCollect: 60 },
      { paper: 'KALAN +60.00 TL[^]*TAHSIL EDILECEK +60.00', screen: 150, books: { 11: 150 } },
    ],
    [
      'the delivery fee by the platform’s own courier',
      'deliveryhero',
      { courier: 'platform', deliveryFee: 15, toCollect: null },
      { paper: 'TESLIMAT UCRETI +15.00[^]*TAHSIL EDILECEK +165.00', screen: 150, books: { 11: 150 } },
    ],
  ];

  it.each(sums)('collects %s', async (_, platform, wishes, { paper, screen, books, terminal = 0 }) => {
    // The row's wishes come last, so the one with a discount of 10 replaces the 0 given here.
    const onBoard = await accepted(platform, { order, method: 1, discount: 0, ...wishes });
    // The first pass closes the order from the board, with the receipt of the order itself. The
    // second pass below takes a new order through the order screen and has to print and book the
    // same.
    await TestBed.inject(OrderTickets).printReceipt(onBoard);
    expect((await bed.papers())[0].text).toMatch(new RegExp(paper));
    expect(await desks.deliverAndClose(onBoard)).toEqual({ ok: true });
    expect(await booked(onBoard)).toEqual([books]);

    // The terminal is switched on only for the second pass, and its settings have to reach the
    // till before the table is paid. The charges summed at the end therefore belong to the second
    // order.
    bed.set(
      (await bed.control<{ settings: RestSettings }>('devices/pavo-terminal', { on: true, guest: 'pays' }))
        .settings,
    );
    const onScreen = await accepted(platform, { order, method: 1, discount: 0, ...wishes });
    // Food that the restaurant brings has to be dispatched before its table can be paid. A
    // platform's own courier takes it later, so such a table is paid without this step.
    if (!onScreen.isPlatformCourier) await step(onScreen, 'dispatch');
    const desk = (await TestBed.inject(TableService).setSelectedTable(onScreen.deskId))!;
    expect(desk.adisyon.remaining_total).toBe(screen);
    expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
    expect((await bed.papers()).at(-1)!.text).toMatch(new RegExp(paper));
    // Pays with the method that the screen itself puts first, so the row also checks that this
    // proposal leads to the right booking.
    const { index } = TestBed.inject(Checkout).platformClosing()!.primary;
    // The terminal answers after waiting times that would be too long for a test, so they are made
    // to pass quickly.
    await whileTimeFlies(() => TestBed.inject(Checkout).payByMethod(index));
    expect(await booked(onScreen)).toEqual([books]);
    const { charges } = await bed.control<{ charges: { amount: number }[] }>('ledger');
    // Summed and not counted, so that 0 also covers a ledger without charges. Where a check is
    // split between guest and platform, nothing may reach the terminal.
    expect(charges.reduce((sum, { amount }) => sum + amount, 0)).toBe(terminal);
  });

  it('collects what was added to the order, too', async () => {
    const onTable = await accepted('reztoran', { order, method: 0, toCollect: 40 });
    const marks = { _id: onTable.deskId, is_online: true } as never;
    // The till learns in its own time which order stands on which table. Without waiting here, the
    // sum could be worked out before the order is known.
    await vi.waitFor(() => expect(TestBed.inject(PLATFORM_DESKS).orderOf(marks)).toBeTruthy());
    await addHere(onTable);
    const desk = (await TestBed.inject(TableService).setSelectedTable(onTable.deskId))!;
    // Of the 150 for the order, 40 is still to be collected; the tea adds its full 20, which makes
    // 60.
    expect(TestBed.inject(CheckTotals).collectedAtDoor()).toBe(60);
    expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
    expect((await bed.papers()).at(-1)!.text).toMatch(/TAHSIL EDILECEK +60\.00/);
  });

  // The last two numbers are what was paid before and what is left to collect. They make 170 in
  // each row, 150 for the order and 20 for the tea. With 40 still open on the order, 110 was paid
  // before, and 40 plus 20 is 60.
  it.each([
    ['marks what it sold', 'deliveryhero', {}, 150, 20],
    ['marks nothing', 'reztoran', {}, 150, 20],
    ['has no money', 'deliveryhero', { method: 0 }, 0, 170],
    ['has a part of the money', 'deliveryhero', { method: 0, toCollect: 40 }, 110, 60],
  ] as const)(
    'asks on the order’s own receipt and in its window for what was added, where the platform %s',
    async (_, platform, wishes, paidBefore, toCollect) => {
      const onBoard = await accepted(platform, { order, discount: 0, ...wishes });
      const actions = TestBed.inject(OrderActions);
      // Null stands for a table that still holds just what the platform sold. The same call gives
      // the table itself once something has been added.
      expect(await desks.changedTable(onBoard)).toBeNull();
      await addHere(onBoard);
      const table = (await desks.changedTable(onBoard))!;
      expect(sumsWith(table, onBoard)).toMatchObject({ subtotal: 170, paidBefore, toCollect });
      expect(addedItems(table, orders.linesAsSold(onBoard))).toMatchObject([{ name: 'Çay', lineTotal: 20 }]);

      // The order is passed on as ready, so the next step is sending it out. At that moment the
      // person at the till is told the sum that the courier has to bring back.
      expect(await actions.advance({ ...onBoard, isReady: true })).toBe(true);
      await vi.waitFor(() => expect(bed.toasts.at(-1)).toMatch(`ORDER_DETAIL.DUE: ₺${toCollect}`));
      await actions.print(onBoard);
      // The lookahead forbids the word for delivery between the total and the sum to collect, so
      // the 20 for the tea must not appear as a delivery fee.
      expect((await bed.papers()).at(-1)!.text).toMatch(
        new RegExp(`Ayran[^]*Cay[^]*TOPLAM +170.00 TL((?!TESLIMAT)[^])*TAHSIL EDILECEK +${toCollect}.00`),
      );
      // From here the table cannot be read in time. The receipt is still printed, but from the
      // order alone and so without the tea. The count of two papers shows that the late answer
      // does not print another one.
      await bed.control('faults', {
        path: '/table/get',
        ...faults['the answer comes after everybody gave up'],
      });
      await whileTimeFlies(() => actions.print(onBoard));
      const papers = await bed.papers();
      expect(papers).toHaveLength(2);
      expect(papers[1].text).not.toContain('Cay');
    },
  );

  // The second value is the method on which the platform's part is booked.
  it.each([
    ['reztoran', 14],
    ['deliveryhero', 11],
  ] as const)(
    'takes the rest and what was added where this till can’t read the orders of %s',
    async (platform, own) => {
      const onTable = await accepted(platform, { order, method: 0, discount: 0, toCollect: 40 });
      // Mocked only after the order has been accepted, so the table exists but the till finds no
      // order for it. The split has to come out right without it: 40 and the tea's 20 from the
      // guest, 110 on the platform.
      vi.spyOn(desks, 'orderOf').mockReturnValue(null);
      await addHere(onTable);
      const desk = (await TestBed.inject(TableService).setSelectedTable(onTable.deskId))!;
      expect(TestBed.inject(CheckTotals).collectedAtDoor()).toBe(60);
      expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
      expect((await bed.papers()).at(-1)!.text).toMatch(/KALAN +60\.00 TL/);
      expect(await TestBed.inject(QuickCloseService).close(desk, 0)).toMatchObject({ ok: true });
      expect(await booked(onTable)).toEqual([{ 0: 60, [own]: 110 }]);
    },
  );

  it('collects less once a dish was paid here', async () => {
    const onBoard = await accepted('deliveryhero', { order, method: 0, discount: 0 });
    const { deskId } = onBoard;
    const tables = TestBed.inject(TableService);
    const { unique_id } = (await tables.getTable(deskId))!.adisyon.items[0];
    // One of the two dishes at 75 is paid here, so 75 of the 150 is left for the courier.
    const part = { selectedPartialPaymentItemKeys: [unique_id], pays: { 0: 75 } };
    await bed.ask('/table/pay_partial', { desk_id: deskId, ...part });
    expect(await TestBed.inject(BillPrinting).printTest((await tables.setSelectedTable(deskId))!)).toBe(true);
    // The order object dates from before the part payment and still stands for 150. The receipt is
    // right only if the table is read again for printing.
    await TestBed.inject(OrderActions).print(onBoard);
    const papers = await bed.papers();
    expect(papers).toHaveLength(2);
    for (const { text } of papers) expect(text).toMatch(/KALAN +75\.00 TL[^]*TAHSIL EDILECEK +75\.00/);
  });

  it('books both parts of an order of which its platform tells no more once it is delivered', async () => {
    const onBoard = await accepted('reztoran', { order, method: 0, toCollect: 40 });
    // The platform's list is answered as empty several times over, so that more than one refresh
    // in a row finds nothing.
    const gone = { kind: 'answer', status: 200, body: { status: true, data: [] }, times: 9 };
    await bed.control('faults', { path: '/reztoran/orders', ...gone });
    // The real method has to be kept before it is spied on, or the replacement would call itself
    // without end.
    const complete = orders.complete.bind(orders);
    // Refreshes right after the delivery is reported, so the store loses the order before its
    // table is closed. The split into 40 and 110 must therefore be settled by what was known
    // earlier.
    vi.spyOn(orders, 'complete').mockImplementation((one) =>
      complete(one).finally(() => orders.refreshNow()),
    );
    expect(await desks.deliverAndClose(onBoard)).toEqual({ ok: true });
    expect(await booked(onBoard)).toEqual([{ 0: 40, 14: 110 }]);
  });
});

it.each(ORDER_PLATFORMS)(
  'takes the money for what is ordered once more where %s was paid',
  async (platform) => {
    const order = await accepted(platform, { order: [[2, 'Ayran']], discount: 0 });
    await step(order, 'dispatch');
    bed.set({ online_siparise_urun_ekle: true });
    const desk = (await TestBed.inject(TableService).setSelectedTable(order.deskId))!;
    // The spy has to be in place before the guest display starts, or the first order shown would
    // be missed.
    const shown = vi.spyOn(TestBed.inject(CustomerDisplayService), 'showOrder');
    // The function injects what it needs, which Angular allows only within an injection context.
    TestBed.runInInjectionContext(showOrderToGuest);
    await TestBed.inject(LineActions).runItemAction(
      'reorder',
      TestBed.inject(BasketService).basketItems()[0],
    );
    // The first basket row stands for both dishes, so ordering it once more doubles 150 to 300.
    // The platform has paid 150 of that, and the guest owes the other 150.
    const totals = { subtotal: 300, paid: 150, net: 150 };
    await vi.waitFor(() => expect(shown.mock.lastCall).toMatchObject([{ totals }]));
    expect(await TestBed.inject(BillPrinting).printTest(desk)).toBe(true);
    const bill = /TOPLAM +300\.00[^]*ONLINE +-150\.00[^]*KALAN +150\.00[^]*TAHSIL EDILECEK +150\.00/;
    expect((await bed.papers()).at(-1)!.text).toMatch(bill);
    // The board must not close the table, as somebody still has to take 150. It gives the table
    // along with its refusal, so that the caller knows where to go.
    expect(await desks.deliverAndClose(order)).toMatchObject({ ok: false, deskId: order.deskId });
    await TestBed.inject(Checkout).payByMethod(0);
    expect(await booked(order)).toEqual([{ 0: 150, [desks.suggestedMethodIndex(order)]: 150 }]);
  },
);

/**
 * The requests on which a close from the board depends: telling the platform, reading the table
 * and booking the sum. Each is combined with every kind of failure in the shared table, so a new
 * entry there adds three tests here.
 */
const requests = ['PUT /trendyol/order/delivered', 'GET /table/get', 'POST /table/pay_all'];
it.each(
  requests.flatMap((request) =>
    Object.entries(faults).map(([name, fault]) => [request, name, fault] as const),
  ),
)('books once, or says that it has not: %s, %s', async (request, _, fault) => {
  const order = await accepted('trendyol');
  const [method, path] = request.split(' ');
  await bed.control('faults', { method, path, ...fault });
  const result = await whileTimeFlies(() => desks.deliverAndClose(order), 150);
  // The answer and the books have to agree: success means exactly one booking, and a refusal means
  // none. A close that booked and then reports failure would be repeated by people and booked
  // twice.
  expect(await booked(order)).toHaveLength(result.ok ? 1 : 0);
  if (result.ok) return;
  expect(result.message).not.toBe('');
  // The failure is over by now, so a second attempt has to succeed with the order as the store now
  // holds it. It must also cope with an order that the first attempt already reported as
  // delivered.
  expect(await whileTimeFlies(() => desks.deliverAndClose(now(order.notificationId)), 150)).toEqual({
    ok: true,
  });
  expect(await booked(order)).toEqual([{ 26: orderNetTotal(order) }]);
});

// The last value says whether the table is opened for the person who tried. That is expected when
// a delivery is refused, but not when a cancellation is.
it.each([
  ['was cancelled', 'deliver', true],
  ['was delivered', 'cancel', false],
])(
  'leaves the table of an order as it is that %s, as its platform says to those who %s it, though it tells no more of it',
  async (word, tried, opens) => {
    const order = await accepted('trendyol', { method: 0 });
    const path = tried === 'deliver' ? '/trendyol/order/delivered' : '/trendyol/order/reject';
    const message = `The order ${word}`;
    // The platform refuses with status 200 and says so in the body alone, so looking at the HTTP
    // status would take this for a success.
    await bed.control('faults', { method: 'PUT', path, status: 200, body: { status: false, message } });
    const none = { status: 200, body: { status: true, data: [] }, times: 9 };
    await bed.control('faults', { path: '/trendyol/orders', ...none });
    const actions = TestBed.inject(OrderActions);
    // Replaced so that the test stays where it is and only records which table would have been
    // opened.
    const openDesk = vi.spyOn(actions, 'openDesk').mockResolvedValue(true);
    const reason = { id: '621', text: 'Ürün yok' };
    expect(await (tried === 'deliver' ? actions.deliver(order) : actions.reject(order, reason))).toBe(false);
    expect(bed.toasts).toEqual([opens ? 'NOTIFICATIONS.DELIVERYHERO_DELIVERY.REFUSED' : message]);
    // Its money may be there already: somebody looks.
    expect(openDesk.mock.calls).toEqual(opens ? [[order.deskId]] : []);
    expect(await booked(order)).toEqual([]);
    // Nothing may have been taken off the table either: the full net sum is still open on it.
    expect((await TestBed.inject(TableService).getTable(order.deskId))!.adisyon.remaining_total).toBe(
      orderNetTotal(order),
    );
  },
);

// The middle value is what happens between accepting and closing, and the last one is the refusal
// expected. Only added items bring a table along, because there somebody can go and take the
// money.
it.each<[string, (order: OnlineOrder) => unknown, object]>([
  [
    'who may not close tables',
    () => vi.spyOn(TestBed.inject(PermissionService), 'can').mockReturnValue(false),
    { message: 'COMMON.NO_PERMISSION' },
  ],
  [
    'while another till works on it',
    (order) => beAtTable(order),
    { message: 'TABLE_SKETCH.TOAST_TABLE_BUSY' },
  ],
  [
    'when something was added here',
    addHere,
    { message: 'NOTIFICATIONS.DELIVERYHERO_DELIVERY.EXTRA_ITEMS', deskId: expect.any(String) },
  ],
])('takes no money from people %s', async (_, happens, why) => {
  const order = await accepted('trendyol');
  // Comes after the order has been accepted, so that the missing permission or the lock hits the
  // closing and not the preparation.
  await happens(order);
  expect(await desks.deliverAndClose(order)).toEqual({ ok: false, ...why });
  expect(await booked(order)).toEqual([]);
});

describe('a table', () => {
  it('is paid on the order screen once its order is on the way, which is then delivered', async () => {
    const order = await accepted('migrosyemek', { method: 0 });
    const desk = await openTable(order);
    expect(await pay(desk, 0)).toBe(false);
    expect(bed.toasts).toContain('ORDERS_V2.CREATE_PAGE_HC.ORDER_NOT_DISPATCHED');
    await step(order, 'dispatch');
    expect(await pay(desk, 0)).toBe(true);
    // Paying the table does not wait for the delivery to be reported, so the status follows a
    // little later.
    await vi.waitFor(() => expect(now(order.notificationId).status).toBe(OnlineOrderStatus.completed));
    expect(await booked(order)).toEqual([{ 0: orderNetTotal(order) }]);
  });

  it('is paid before the platform’s own courier comes, who alone says when the guest has the food', async () => {
    // No dispatch is needed with a platform courier, neither on the order screen nor from the
    // board. In both cases the status stays at accepted after the payment.
    const wishes = { method: 0, courier: 'platform' };
    const here = await accepted('migrosyemek', wishes);
    expect(await pay(await openTable(here), 0)).toBe(true);
    const onBoard = await accepted('migrosyemek', wishes);
    expect(await desks.deliverAndClose(onBoard)).toEqual({ ok: true });
    const states = [here, onBoard].map(({ notificationId }) => now(notificationId).status);
    expect(states).toEqual([OnlineOrderStatus.accepted, OnlineOrderStatus.accepted]);
  });

  it.each([
    ['trendyol', 'still lists', false],
    ['trendyol', 'lists no more', true],
    ['reztoran', 'still lists', false],
  ] as const)(
    'whose order was cancelled, which %s %s, is paid once nothing of the order stands on it',
    async (platform, _, isGone) => {
      // With this setting off, the lines of a cancelled order are expected to stay on the table,
      // which leaves them for somebody to delete by hand.
      bed.set({ entegrasyon_otomatik_iptal: false });
      const order = await accepted(platform, { order: [[1, 'Ayran']], discount: 0 });
      await addHere(order);
      const none = { status: 200, body: { status: true, data: [] }, times: 99 };
      // Set before the cancellation, because step refreshes the store and that refresh must
      // already find the order gone.
      if (isGone) await bed.control('faults', { path: `/${platform}/orders`, ...none });
      await step(order, 'reject');
      await openTable(order);
      // Both are functions, since refreshing the selected table changes what they give. A desk
      // kept from before would still bring the old sum.
      const open = () => TestBed.inject(TableService).getSelectedTable()!;
      const rows = () => TestBed.inject(BasketService).basketItems();
      // The deletion is allowed only once the till has noticed that the order was cancelled, so
      // this also waits for that news.
      await vi.waitFor(() => expect(rows().map((row) => isDeletable(row, open()))).toEqual([true, true]));
      expect(await pay(open(), 0)).toBe(false);
      expect(bed.toasts.at(-1)).toMatch('ORDER_CANCELLED_CODE');
      // The first row is the dish of the order. Once it is gone, the tea is left, and its 20 can
      // be paid like on any table.
      const line = `/order/desks/${order.deskId}/items/${rows()[0].unique_id}`;
      await bed.ask(line, { reason: 'İptal' }, 'DELETE');
      await TestBed.inject(TableService).refreshSelectedTable();
      expect(await pay(open(), 0)).toBe(true);
      expect(await booked(order)).toEqual([{ 0: 20 }]);
    },
  );

  it('is known by the name of its order until the platform tells which table it is', async () => {
    await accepted('fuudy');
    // A second order of the same platform, so that a match by platform alone could pick the wrong
    // one.
    const { notificationId } = await accepted('fuudy');
    const orderAt = (notification_id: string) =>
      desks.orderOf({ _id: 'new', notification_id } as unknown as Desk)?.notificationId;
    expect(['', notificationId].map(orderAt)).toEqual([undefined, notificationId]);
  });

  it('is closed from its tile as its order says, and takes what was added to it with the rest', async () => {
    const order = await accepted('fuudy');
    await vi.waitFor(() =>
      expect(
        TestBed.inject(PLATFORM_DESKS).orderOf({ _id: order.deskId, is_online: true } as never),
      ).toBeTruthy(),
    );
    const quickClose = TestBed.inject(QuickCloseService);
    await addHere(order);
    const desk = await openTable(order);
    // The platform has paid for the order itself, so the plan names just the 20 for the tea, to be
    // taken with method 0.
    expect(quickClose.plan(desk)).toMatchObject({ amount: 20, isPaidOnline: false, primary: { index: 0 } });
    expect(await quickClose.close(desk, 0)).toMatchObject({ ok: false });
    // The sum passed is the 20 left open, yet the booking also has to carry the platform's part.
    // The single entry shows that the refused quick close booked nothing.
    expect(await pay(desk, 0)).toBe(true);
    expect(await booked(order)).toEqual([{ 0: 20, 28: orderNetTotal(order) }]);
  });

  it('closes by itself when the platform’s courier has delivered its order and nobody works on it', async () => {
    const order = await step(await accepted('fuudy', { courier: 'platform' }), 'dispatch', 'complete');
    // The order is delivered, but a table on which somebody works must be left alone.
    await beAtTable(order);
    expect(await desks.closeByItself(order)).toBe(false);
    await beAtTable(order, 2, null);
    // The table is free now, but a round of items may or may not have reached the server. Its sum
    // is uncertain, so it stays open; the mock says so once, and the next attempt goes through.
    vi.spyOn(TestBed.inject(OrderSending), 'isInDoubt').mockReturnValueOnce(true);
    expect(await desks.closeByItself(order)).toBe(false);
    const drawer = vi.spyOn(window.desktopApi!.printer, 'print');
    // Two triggers at the same moment must not book twice: the first one does the work, and the
    // second one gets false.
    expect(await Promise.all([1, 2].map(() => desks.closeByItself(order)))).toEqual([true, false]);
    expect(await booked(order)).toEqual([{ 28: orderNetTotal(order) }]);
    expect((await ledger()).bookings.at(-1)!.closed_by).toBe('Fuudy (otomatik)');
    // Nobody stands at the till, so nothing is printed and no message appears.
    expect([drawer.mock.calls, bed.toasts]).toEqual([[], []]);
  });
});

describe('a receipt without anybody at the till', () => {
  const change = (how: object) => bed.control<{ settings: RestSettings }>('devices/pavo-terminal', how);
  beforeEach(async () => {
    bed.set((await change({ on: true, guest: 'thinks' })).settings);
    bed.set({ online_otomatik_pavo_fis: true });
  });
  // What happens meanwhile is started inside the fast time, so that the timeouts it sets pass at
  // the same speed as the waiting for the terminal.
  const issue = (order: OnlineOrder, meanwhile?: () => unknown) =>
    whileTimeFlies(() => {
      meanwhile?.();
      return TestBed.inject(AutoReceipts).issue(order, order.deskId);
    }, 200);
  const receipts = async () => (await ledger()).fiscalReceipts.map(({ pays }) => pays);

  it.each<[string, { trouble?: string }]>([
    ['is printed', {}],
    ['waits for a terminal on which somebody pays', { trouble: 'busy' }],
    ['is found when the terminal does not answer', { trouble: 'charges without an answer' }],
    ['is printed by a terminal that has forgotten this till', { trouble: 'not paired' }],
  ])('%s', async (_, trouble) => {
    const order = await accepted('trendyol');
    await change(trouble);
    // The trouble ends after twelve seconds of fast time, while the receipt is still being tried.
    // For the row without trouble this changes nothing.
    const goesWell = () => setTimeout(() => void change({ trouble: 'none' }), 12_000);
    expect(await issue(order, goesWell)).toBe(true);
    // One receipt in every case: where the terminal charged without answering, trying again
    // blindly would have printed a second one.
    expect(await receipts()).toEqual([{ 26: orderNetTotal(order) }]);
    expect(bed.toasts).toEqual(['ORDERS_PAVO.AUTO_RECEIPT.DONE']);
  });

  // The last value counts charges on the terminal, and the automatic receipt is one of them. Cash
  // adds none to it, while a card still has to be charged and makes two.
  it.each([
    ['is the only one when the guest pays in cash, whatever a till has read before', 0, 1],
    ['is followed by another one for a card', 1, 2],
  ])('%s', async (_, method, count) => {
    const order = await accepted('trendyol', { method: 0 });
    // Opened before the receipt is issued, so the desk that is paid later knows nothing of it. The
    // payment has to find out by itself that a receipt exists.
    const desk = await openTable(order);
    await issue(order);
    await change({ guest: 'pays' });
    await step(order, 'dispatch');
    expect(await whileTimeFlies(() => pay(desk, method))).toBe(true);
    expect((await ledger()).charges).toHaveLength(count);
    expect(await booked(order)).toEqual([{ [method]: orderNetTotal(order) }]);
  });

  it.each<[string, object, number]>([
    ['needs no second receipt for the order, wherever its guest sits down', {}, 1],
    ['gets one where most of what is paid was ordered there', { count: 99 }, 2],
  ])('%s', async (_, more, count) => {
    const order = await accepted('trendyol', { method: 0 });
    await issue(order);
    await change({ guest: 'pays' });
    const free = (await bed.control<Desk[]>('desks')).find(({ name }) => name === 'Masa 5')!;
    // Moves all lines to an ordinary table, and the receipt already issued has to count there as
    // well.
    const going = { source_desk: order.deskId, target_desk: free._id, allitems: true, kuver: 1 };
    await bed.ask('/table/move', going);
    // The helpers go by the deskId, so a copy with the new table sends the tea and the payment to
    // the right place.
    const moved = { ...order, deskId: free._id };
    // One tea at 20 is little beside the order and needs no further receipt. With 99 of them, 1980
    // is ordered at the table, more than the order itself, and a second charge is expected.
    await addHere(moved, more);
    expect(await whileTimeFlies(async () => pay(await openTable(moved), 0))).toBe(true);
    expect((await ledger()).charges).toHaveLength(count);
  });

  it('is said to have failed by nobody as long as its terminal may have printed it', async () => {
    const order = await accepted('trendyol');
    await change({ trouble: 'charges without an answer' });
    // The terminal has charged but then stops answering altogether, so nobody can tell whether it
    // printed. The result is still true, since calling it a failure would invite a second receipt.
    const goesSilent = () => setTimeout(() => void change({ trouble: 'deaf' }), 2_000);
    expect(await issue(order, goesSilent)).toBe(true);
    expect(bed.toasts).toEqual(['ORDERS_PAVO.AUTO_RECEIPT.IN_DOUBT']);
    await change({ trouble: 'none' });
    // Starts the open work again without waiting for it, which is why the message is awaited. The
    // terminal is asked what became of the receipt, and the count stays at one.
    TestBed.inject(AutoReceipts).backOnline();
    await vi.waitFor(() => expect(bed.toasts.at(-1)).toBe('ORDERS_PAVO.AUTO_RECEIPT.DONE'));
    expect(await receipts()).toHaveLength(1);
  });

  it('waits until the server knows of it, and its table is paid on no terminal meanwhile', async () => {
    const order = await accepted('trendyol', { method: 0 });
    await bed.control('faults', { method: 'POST', path: '/pavo/gmp_save_receipt', status: 500, times: 3 });
    expect(await issue(order)).toBe(true);
    expect(bed.toasts).toEqual(['ORDERS_PAVO.AUTO_RECEIPT.SAVE_DEFERRED']);
    const desk = (await TestBed.inject(TableService).getTable(order.deskId))!;
    // Asked about the same desk object both times, so the change of the answer comes from the
    // receipt that is still pending, not from reading the table again.
    const onTerminal = () => isTakenElsewhere(desk);
    expect(onTerminal()).toBe(true);
    TestBed.inject(AutoReceipts).backOnline();
    await vi.waitFor(() => expect(onTerminal()).toBe(false));
    expect(await receipts()).toEqual([{ 0: orderNetTotal(order) }]);
  });

  it.each([
    ['a reload came before the terminal had heard of it', { notFoundCount: 1 }, 'FAILED'],
    ['the server has refused it for hours', { payload: {} as never, passes: 720 }, 'SAVE_FAILED'],
  ])('is named when %s', async (_, fate, told) => {
    const { deskId } = await accepted('trendyol');
    const [terminal] = TestBed.inject(RestSettingsService).getPavoTerminals();
    // A receipt as an earlier run of the till would have left it. The row's fate is spread last:
    // one was not found at the terminal once, the other has its data but has failed to be saved
    // 720 times.
    const about = { id: 'a_1', deskId, label: 'T #1', payIndex: 26, amount: 10, ...fate };
    const duties = TestBed.inject(Duties).of('receipt', readAutoReceipt);
    duties.keep({ ...about, terminal: addressOf(terminal) });
    await bed.control('faults', { method: 'POST', path: '/pavo/gmp_save_receipt', status: 400 });
    TestBed.inject(AutoReceipts).backOnline();
    await vi.waitFor(() => expect(bed.toasts).toEqual([`ORDERS_PAVO.AUTO_RECEIPT.${told}`]));
    // Once people have been told, the receipt must be given up. If it stayed pending, the table
    // would go on being treated as taken by a terminal.
    expect(hasPendingReceipt(deskId)).toBe(false);
  });

  it('may be tried again when the server cannot say what to print', async () => {
    const order = await accepted('trendyol');
    await bed.control('faults', {
      method: 'POST',
      path: '/pavo/gmp_build_sale_data',
      status: 500,
      times: 2,
    });
    // Nothing has reached the terminal yet, so this is a plain failure and not a doubtful one. It
    // must leave nothing behind that would stop the second attempt.
    expect(await issue(order)).toBe(false);
    expect(bed.toasts).toEqual(['ORDERS_PAVO.AUTO_RECEIPT.FAILED']);
    expect(await issue(order)).toBe(true);
  });
});
