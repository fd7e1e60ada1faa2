/*
 * Cuts the connection to the server at a chosen request while an order or a payment is on its way,
 * and then compares what was booked, what the card device charged and which messages still stand.
 * The table from `openPayingTable` owes ₺100.10 and `order` adds 20.45, which gives the 120.55,
 * 100.1 and 20.45 in the tests. Long waits run inside `whileTimeFlies`. After a failure the
 * payment is tried again, to show that it goes through once and clears its own message.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import {
  all,
  bed,
  booked,
  desk,
  DeviceState,
  openDesk,
  openPayingTable,
  order,
  pay,
  startSession,
  tables,
} from './checkout/testing/paying-table';
import { SaleGuard } from './checkout/sale/sale-guard';
import { Desk } from './checks/desk';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { pauseFor } from './core/requests/pause-for';
import { whileTimeFlies } from './core/testing/fast-time';
import { PageBack } from './ordering/screen/page-back';
import { OrderSending } from './sending/order-sending';
import { ConfirmService } from './shell/window/confirm.service';

/*
 * The server is silent for two minutes. People can go on to the next table soon, know what became of the money, and nothing
 * is booked or charged behind their backs.
 */

beforeEach(async () => {
  await openPayingTable();
  startSession();
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
});

const device = (how: object) => bed.control<DeviceState>('devices/pavo-cloud', how);
/**
 * An empty request changes nothing and just reads the device's state.
 */
const charged = async () => (await device({})).charges.map(({ amount }) => amount);

async function sitDown(): Promise<void> {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  await openDesk(desks.find(({ status }) => status === 0)!._id);
}

const methods = { cash: 0, card: 1 };
/**
 * Pays the whole sum by one method, whose number is the key in `pays`.
 */
const take = (method: number, sum: number) => pay({ ...all, pays: { [method]: sum }, sum });

type Task = keyof typeof methods | 'order';
const LOST = 'ORDERS_V2.ALERTS.ORDER_LOST';
const UNREACHED = 'PAY_TOAST.UNREACHED';
const NOT_ARRIVED = 'PAY_TOAST.NOT_ARRIVED';

/** When it becomes silent, by the first request that is lost, and what people read until they have dealt with it. */
it.each<[Task, string, string, string[]]>([
  ['order', 'with a check', 'the tap', [LOST]],
  ['order', 'without a check', 'the tap', []],
  ['order', 'without a check', '/order/create', [LOST]],
  ['cash', 'with a check', 'the tap', [UNREACHED, LOST]],
  ['cash', 'without a check', 'the tap', [UNREACHED]],
  ['cash', 'without a check', '/order/create', [UNREACHED, LOST]],
  ['cash', 'with a check', '/table/pay_all', [NOT_ARRIVED]],
  ['card', 'with a check', 'the tap', [UNREACHED]],
  ['card', 'without a check', 'the tap', [UNREACHED]],
  ['card', 'with a check', '/order/items', [UNREACHED, LOST]],
  ['card', 'without a check', '/order/create', [UNREACHED, LOST]],
])('%s at a table %s, lost from %s on', async (task, check, from, told) => {
  bed.set((await device({ on: task === 'card', guest: 'pays' })).settings);
  const hasCheck = check === 'with a check';
  // The table that is open at the start has a check, so the other case needs a free one.
  if (!hasCheck) await sitDown();
  await order();
  const method = task === 'order' ? methods.cash : methods[task];
  await whileTimeFlies(async () => {
    // Whoever has chosen for so long has the table read before the order leaves.
    await pauseFor(61_000);
    bed.goSilent(from === 'the tap' ? '' : from);
    // Not awaited, since the answer may not come before the server is back, and people have to be
    // able to leave in the meantime.
    void (task === 'order'
      ? TestBed.inject(OrderSending).send(desk)
      : take(method, hasCheck ? 120.55 : 20.45));
    await pauseFor(12_000);
    await TestBed.inject(PageBack).pageBack();
    // Twelve seconds after the tap the table can be left, though the server is still silent.
    expect(tables().getSelectedTable()).toBeNull();
    // Makes up the two minutes together with the 12 seconds above.
    await pauseFor(108_000);
    bed.comeBack();
    // Time enough for anything still waiting to go out late, which would then show up as booked or
    // charged.
    await pauseFor(180_000);
  }, 400);
  expect([await booked(), await charged(), bed.lastingToasts()]).toEqual([[], [], told]);

  // The next tap begins anew.
  await openDesk(desk._id);
  if (!hasCheck) await order();
  // The ₺20.45 are owed only if the order arrived. It did where just `/table/pay_all` was lost,
  // hence 120.55; otherwise the check still stands at 100.1. At a table without a check the order
  // was entered again.
  const owed = hasCheck && from !== '/table/pay_all' ? 100.1 : hasCheck ? 120.55 : 20.45;
  expect(await whileTimeFlies(() => take(method, owed))).toBe(true);
  // The payment clears its own message, but the one about the lost order stays, because paying
  // doesn't bring the dishes back.
  expect([await booked(), bed.lastingToasts()]).toEqual([[owed], told.filter((text) => text === LOST)]);
});

it('says that nothing was recorded until the guest has paid for whom nobody answered', async () => {
  // Needs at least two payable units, one for the guest nobody answered and one for another guest.
  const [first, ...others] = getPartialPayableUnitItems(desk.adisyon);
  const payFor = ({ selectionKey, amount: sum }: typeof first) => {
    const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
    return whileTimeFlies(() => pay({ ...all, pays: { 0: sum }, sum, part }));
  };
  bed.goSilent();
  expect([await payFor(first), bed.lastingToasts()]).toEqual([false, [UNREACHED]]);
  bed.comeBack();
  // Somebody else's payment succeeds, yet the message stays, as it concerns the first guest.
  expect([await payFor(others.at(-1)!), bed.lastingToasts()]).toEqual([true, [UNREACHED]]);
  await tables().refreshSelectedTable();
  expect([await payFor(first), bed.lastingToasts()]).toEqual([true, []]);
});

it.each([
  ['the order', () => bed.control('faults', { method: 'POST', path: '/order/items', kind: 'delay' })],
  [
    'a change of a line',
    async () => TestBed.inject(SaleGuard).waitFor(desk._id, new Promise(() => undefined)),
  ],
])(
  'says that it did not answer, not that it can’t be reached, when that is true of %s alone',
  async (_, hang) => {
    await order();
    // This is awaited, so it may only set up the hanging and must not wait for it.
    await hang();
    const isPaid = whileTimeFlies(() => take(methods.cash, 120.55));
    expect([await isPaid, bed.lastingToasts()]).toEqual([false, ['PAY_TOAST.UNANSWERED']]);
  },
);
