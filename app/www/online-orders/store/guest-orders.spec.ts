/*
 * Tests how order records are read and how `GuestOrders` keeps its list while orders are seen,
 * paid or moved. Each test starts with two loaded orders, a guest's at Masa 2 and a waiter's at
 * Masa 1, and then acts on the server through `bed`. `OrderActions` is replaced, so a test decides
 * whether a table opens. The last block follows the warnings of `DiscountWarnings`, which start
 * from the list's effect and so need a tick.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { DiscountEntry } from '../../discounts/entry/discount-entry';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { UnprintedOrders } from '../automations/unprinted-orders';
import { OrderActions } from '../order-actions';
import { readGuestOrder } from './guest-order';
import { GuestOrders } from './guest-orders';

let bed: ServerBed;
let orders: GuestOrders;
const openDesk = vi.fn<OrderActions['openDesk']>();

beforeEach(async () => {
  // Clears earlier calls and one-time answers too, so each test begins with tables that open.
  openDesk.mockReset().mockResolvedValue(true);
  TestBed.configureTestingModule({ providers: [{ provide: OrderActions, useValue: { openDesk } }] });
  bed = await serverBed();
  orders = TestBed.inject(GuestOrders);
  // The sequence matters: the list has the newest first, so the waiter's order is `orders()[0]`
  // and the guest's `orders()[1]`, and tests pick them by index.
  await bed.control('guests/order', { desk: 'Masa 2', order: [[2, 'Ayran']], guest: 'Ece' });
  await bed.control('guests/order', { desk: 'Masa 1', order: [[1, 'Çay']], waiter: 'Can' });
  await orders.load();
});

const shown = () => orders.orders().map(({ desk, by, isWaiters }) => [desk, by, isWaiters]);
const ofWaiter = ['Masa 1', 'Can', true];
const ofGuest = ['Masa 2', 'Ece', false];

// In the first case the lines give 2 × 20 + 15.5 = 55.5, less 5 is 50.5. Only the fields named
// here are compared, but `items` must have the same length, so the empty line has to appear, as
// '-'.
it.each<[string, object, object]>([
  [
    'the sum of its lines, less what was taken off',
    {
      discount: 5,
      adisyon: {
        items: [
          { quantity: 2, price: 20 },
          { god_price: 15.5, count: 3 },
        ],
      },
    },
    { total: 50.5, discount: 5, items: [{ count: 2 }, { count: 3 }] },
  ],
  [
    'names in two languages',
    { adisyon: { items: [{ name: { en: 'Tea', tr: 'Çay' } }, { productName: 'Pide' }, {}] } },
    { items: [{ name: 'Çay' }, { name: 'Pide' }, { name: '-' }] },
  ],
  [
    'who has ordered',
    { tablino: { desk_name: 'Masa 1' }, user: { name: 'Can' } },
    { by: 'Can', desk: 'Masa 1' },
  ],
])('reads %s', (_, record, order) => expect(readGuestOrder({ _id: '1', ...record })).toMatchObject(order));

it('lists what was ordered by phone until somebody has seen it at the table', async () => {
  expect(shown()).toEqual([ofWaiter, ofGuest]);
  // For the first opening only; the second gets the usual true. An order whose table didn't open
  // must stay listed. The reload afterwards shows that the server doesn't send the seen one again.
  openDesk.mockResolvedValueOnce(false);
  const [order] = orders.orders();
  await orders.openDesk(order);
  expect(shown()).toHaveLength(2);
  await orders.openDesk(order);
  await orders.load();
  expect(shown()).toEqual([ofGuest]);
});

// `end` is what happens 80 seconds after opening; when it is empty, nothing does. The warning must
// not come before that, and must be there at 100 seconds.
it.each([
  ['says that nobody has printed what somebody opens on a tablet', ''],
  ['says nothing once a till has printed it', 'printed'],
  ['says nothing of a dish that was voided meanwhile', 'voided'],
])('%s', async (_, end) => {
  vi.spyOn(TestBed.inject(UnprintedOrders), 'isForOthers').mockReturnValue(true);
  const [order] = orders.orders();
  await whileTimeFlies(async () => {
    await orders.openDesk(order);
    await new Promise((done) => setTimeout(done, 80_000));
    expect(bed.toasts).toEqual([]);
    if (end === 'printed') await bed.ask('/qr_menu/mark_printed', { notification_id: order.id });
    if (end === 'voided') {
      // The order carries no id for its lines, so the one to void is found by name on the table's
      // check.
      const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${order.deskId}`);
      const { unique_id } = adisyon.items.find(({ name }) => name === order.items[0].name)!;
      const path = `/order/desks/${order.deskId}/items/${unique_id}`;
      await bed.ask(path, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');
    }
    await new Promise((done) => setTimeout(done, 20_000));
  }, 120);
  expect(bed.lastingToasts()).toEqual(end ? [] : ['ORDERS_V2.ALERTS.NOBODY_PRINTED']);
});

// A refused load must leave the list as it was. `markSeen` takes the order off before it asks the
// server, so there the refusal has to bring it back.
it.each([
  ['/tablino/notifications', 'GET'],
  ['/tablino/notifications/mark_done', 'POST'],
])('loses no order when %s gets no answer', async (path, method) => {
  await bed.control('faults', { method, path, kind: 'refuse' });
  if (method === 'GET') await orders.load();
  else await orders.markSeen(orders.orders()[0]);
  expect(shown()).toEqual([ofWaiter, ofGuest]);
});

it('forgets what was ordered at a table once that is paid', async () => {
  const [{ deskId }] = orders.orders();
  // A change alone removes nothing: the table still has active items. After the payment it has
  // none, and the order goes.
  await orders.deskChanged(deskId);
  expect(shown()).toHaveLength(2);
  await bed.ask('/table/pay_all', { desk_id: deskId, pays: { 0: 45 } });
  await orders.deskChanged(deskId);
  await orders.load();
  expect(shown()).toEqual([ofGuest]);
});

it('shows at its new table what was ordered by guests who have moved', async () => {
  const { deskId } = orders.orders()[1];
  const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${deskId}`);
  const target = (await TestBed.inject(TableService).everyDesk()).find(({ name }) => name === 'Masa 5')!;
  await bed.moveGuests({ _id: deskId, adisyon }, target._id);
  // The old table is empty now, as if paid. The order survives because `deskChanged` reloads the
  // list before it removes anything, and by then the order bears the new desk's id.
  await orders.deskChanged(deskId);
  expect(shown()).toEqual([ofWaiter, ['Masa 5', 'Ece', false]]);
});

describe('ordered by phone after an amount off', () => {
  const TITLE = 'ORDERS_V2.ORDERED_SINCE.TITLE';
  let deskId: string;
  // Takes 40 off; `t` is what is left to pay, so callers pass what is owed less 40.
  const giveOff = (t: number) =>
    bed.ask('/order/iskonto_yap', { desk_id: deskId, discount_type: 'amount', discount: 40, t });
  const orderMore = async () => {
    await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Künefe']], guest: 'Ece' });
    await orders.load();
    // Runs the effect that compares the list with the known orders and has the desk of a new one
    // looked at.
    TestBed.tick();
  };
  const owed = async () => (await bed.ask<Desk>(`/table/get?desk_id=${deskId}`)).adisyon.total_price;

  beforeEach(async () => {
    ({ deskId } = orders.orders()[1]);
    // The discount has to come first: only what is ordered after it is warned of.
    await giveOff((await owed()) - 40);
    await orderMore();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([TITLE]));
  });

  it('says so and leads to the table, until the discount is gone', async () => {
    // Tapping leaves the toast standing. It goes only when the table is read again without a
    // discount.
    bed.tapToast();
    expect(openDesk).toHaveBeenCalledWith(deskId);
    await bed.ask(`/order/iskonto_yap?desk_id=${deskId}`, {}, 'DELETE');
    await orders.deskChanged(deskId);
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
  });

  describe('while its discount window is open', () => {
    const tables = () => TestBed.inject(TableService);
    let isOver: Promise<void>;
    const open = async () => {
      await tables().setSelectedTable(deskId);
      // Kept rather than awaited, since it settles once the window closes; waiting here would
      // block the test. `close` waits for it.
      isOver = TestBed.inject(DiscountEntry).openDiscountModal();
      TestBed.tick();
    };
    /** As when the screen goes, or the person closes it. */
    const close = async () => {
      TestBed.inject(Dialogs).closeAll();
      await isOver;
      TestBed.tick();
    };
    // For proving that nothing is said: there is no event to wait for, so some time has to pass.
    const pause = () => new Promise((done) => setTimeout(done, 100));

    it('says nothing, also of what comes meanwhile, and says it afterwards', async () => {
      await open();
      expect(bed.lastingToasts()).toEqual([]);
      await orderMore();
      await pause();
      expect(bed.lastingToasts()).toEqual([]);
      // Reading the table fails on closing, so the warning has to come from the desk remembered
      // before.
      await bed.control('faults', { path: '/table/get', kind: 'refuse' });
      await close();
      await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([TITLE]));
    });

    it('says nothing afterwards that somebody has put right, or aside', async () => {
      const told = bed.toasts.length;
      await open();
      await bed.ask(`/order/iskonto_yap?desk_id=${deskId}`, {}, 'DELETE');
      await close();
      await pause();
      await giveOff((await owed()) - 40);
      await orderMore();
      await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([TITLE]));
      // Closing the toast by hand puts the warning aside for this check, so opening and closing
      // the window must not repeat it. That leaves one toast more than `told`, the one for the
      // second discount.
      bed.closeToast();
      await open();
      await close();
      await pause();
      expect(bed.toasts).toHaveLength(told + 1);
    });

    it('believes no reading from before', async () => {
      const late = Promise.withResolvers<void>();
      const read = tables().getTable.bind(tables());
      // Holds back one reading made while the discount still stood. `DiscountWarnings` asks first
      // within `deskChanged`, so it gets this one; the list's own reading isn't held, and awaiting
      // `deskChanged` doesn't hang.
      vi.spyOn(tables(), 'getTable').mockImplementationOnce(async (...asked) => {
        const desk = await read(...asked);
        await late.promise;
        return desk;
      });
      await orders.deskChanged(deskId);
      await open();
      await bed.ask(`/order/iskonto_yap?desk_id=${deskId}`, {}, 'DELETE');
      await close();
      await pause();
      const told = bed.toasts.length;
      // The old reading arrives after the window has opened and closed. `look` notices that the
      // window's state has changed and reads again instead of warning.
      late.resolve();
      await pause();
      expect(bed.toasts).toHaveLength(told);
    });
  });

  it('says so no more once other guests sit there', async () => {
    await bed.ask('/table/pay_all', { desk_id: deskId, pays: { 0: await owed() } });
    // No `deskChanged` is called here; the new order in the list makes the till look, and it finds
    // another check without the discount.
    await orderMore();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
  });
});
