/*
 * Tests what a till makes of its own payment when the table, the log or the books change under it.
 * Most cases follow one path: a fault or a slow guest holds the payment, pay runs without being
 * awaited while time flies, bed.ask plays the other till, and the result is then compared with the
 * toasts, the bookings and what the table still owes. The helpers share the imported desk, which
 * openDesk reads anew, so a helper acts on whichever table was opened last. Order matters: faults
 * are set before pay, the interference waits until the till is in doubt or the terminal asks, and
 * held requests are let go last.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { idOf } from '../../local-server/ids';
import { OrderToasts } from './basket/order-toasts';
import { GuestsMeanwhile } from './checkout/books/guests-meanwhile';
import { PendingPayments } from './checkout/stored-payments/pending-payments';
import { honestCashier } from './checkout/ingenico/testing/honest-cashier';
import { Payment } from './checkout/payment';
import { followNews, openDevicePage } from './checkout/testing/device-page';
import {
  DeviceState,
  all,
  bed,
  booked,
  bookings,
  desk,
  inCash,
  line,
  openDesk,
  openPayingTable,
  pay,
  startSession,
  tables,
} from './checkout/testing/paying-table';
import { Desk } from './checks/desk';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { pauseFor } from './core/requests/pause-for';
import { whileTimeFlies } from './core/testing/fast-time';
import { heirs } from './core/testing/server-bed';
import { PageBack } from './ordering/screen/page-back';
import { DeskLeavingService } from './tables/desks/desk-leaving.service';
import { serverEvents } from './server-events';
import './checkout/pavo/pavo-link-news';

/*
 * Other tills, guests' phones and yesterday's guests leave their traces where a till looks for its own payment. None of them
 * may pass for it, and nobody gives or takes money because of them.
 */

beforeEach(openPayingTable);

/**
 * Status 0 marks a table without guests. The answer is looked up at each call, so the same table
 * comes back until somebody sits there: two different free tables need an order or a move in
 * between. If the room has none left, the result is undefined despite the type, and the caller
 * fails on its _id.
 */
const free = async (): Promise<Desk> => {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  return desks.findLast(({ status, _id }) => status === 0 && _id !== desk._id)!;
};
/**
 * Builds the same sum as the paying table: three portions at 33.35 are 100.05, and 0.05 more makes
 * 100.10. The desk's id is part of each key, so the lines of two checks stay distinct when their
 * guests are brought together. After this call the keys are no longer plain a and b.
 */
const orderAt = async (desk_id: string) => {
  const items = [
    { ...line, unique_id: `a-${desk_id}`, count: 3 },
    { ...line, unique_id: `b-${desk_id}`, price: 0.05 },
  ];
  await bed.ask('/order/create', { desk_id, items, kuver: 2 });
};
/** What another till writes into the log with its payment. */
const told = (about: Desk, action: string, data: object, user = 'Can') =>
  bed.ask('/events', {
    action: `desk.${action}`,
    user,
    desk_id: about._id,
    adisyon_number: about.adisyon['number'],
    data,
  });
/**
 * The fault is tied to the rest_id of the open desk, which the bodies handed to bed.ask here don't
 * carry. That is how this till's payment fails while another till's request to the same path still
 * gets through. With 99 times, repeated tries fail as well, until a test deletes the faults.
 */
const lost = (path: string, kind = 'refuse') =>
  bed.control('faults', {
    method: 'POST',
    path,
    kind,
    having: { rest_id: desk['rest_id'] },
    times: 99,
  });
/**
 * Removes whole lines, whatever their count: taking off a drops all three portions, and a check of
 * 100.10 then owes 0.05. It writes nothing to the log, so a test that needs the entry adds it with
 * told.
 */
const takeOff = async (...keys: string[]) => {
  for (const key of keys)
    await bed.ask(`/order/desks/${desk._id}/items/${key}`, { reason: 'Yanlış' }, 'DELETE');
};
/**
 * Moves the check of the desk that was opened last. The variable desk itself doesn't follow the
 * guests, so afterwards desk._id still means the table they have left.
 */
const moveTo = ({ _id }: Desk) => bed.moveGuests(desk, _id);
/** Once the till does not know what became of its payment. */
const inDoubt = () => vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
const lastToast = () => bed.toasts.at(-1);

describe('a check that has the number of one of yesterday', () => {
  // Builds two checks with one number. The first check is paid and its day ended, the second is
  // paid 30 by phone and 70.10 in cash and its day ended too, and the third is opened today. Since
  // the number is given again after the end of a day, log and books hold a payment of 100.10 under
  // the number of today's check.
  beforeEach(async () => {
    const now = Date.now();
    // Only Date is replaced, so timers go on running and the requests can finish. The clock is set
    // 20 hours back for yesterday's entries and put right again before today's order.
    vi.useFakeTimers({ toFake: ['Date'], now: now - 20 * 3_600_000 });
    await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100.1 } });
    await bed.ask('/rest/end_day', {});
    await orderAt(desk._id);
    // Read while the check is still open, because the log entry below needs its number, and paying
    // would free the table.
    const before = (await tables().getTable(desk._id))!;
    await bed.control('guests/pay', { desk: desk._id, amount: 30 });
    await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 70.1 } });
    await told(before, 'pay_all', { pays: { 0: 70.1 } });
    await bed.ask('/rest/end_day', {});
    vi.useRealTimers();
    await orderAt(desk._id);
    await openDesk(desk._id);
    // Guards the premise: if the numbers differed, the tests of this group would pass without
    // testing anything.
    expect(desk.adisyon['number']).toBe(before.adisyon['number']);
  });

  it('is paid by this till, not by whoever has closed the other one', async () => {
    // The payment reaches the server and only its answer is lost, so the till has to find out by
    // itself that it has paid. The entry of yesterday bears the same number and must not be taken
    // for the reason why the table is free.
    await lost('/table/pay_all', 'lose-answer');
    expect(await whileTimeFlies(() => pay(inCash))).toBe(true);
    expect((await tables().getTable(desk._id))?.status).toBe(0);
  });

  it('is not paid by what stands in the books of yesterday', async () => {
    await lost('/table/pay_all');
    // The split is the one that yesterday's books hold, 70.10 and 30, so a search by number and
    // sums alone would find it. Here the request is refused each time and nothing of today is
    // booked.
    const isPaid = whileTimeFlies(() => pay({ ...all, pays: { 0: 70.1, 1: 30 }, sum: 100.1 }), 150);
    await inDoubt();
    // The keys come from the check itself because orderAt has given it others than a and b. Once
    // all lines are gone the check ends without any payment, and the till has to say just that.
    await takeOff(...desk.adisyon.items.map(({ unique_id }) => unique_id));
    expect([await isPaid, lastToast()]).toEqual([false, 'PAY_TOAST.ENDED_WITHOUT']);
  });

  it('was paid by phone once', async () => {
    await bed.control('guests/pay', { desk: desk._id, amount: 30 });
    await openDesk(desk._id);
    expect(await pay({ ...all, pays: { 0: 70.1 }, sum: 70.1 })).toBe(true);
    // Waits in real time, so that a message which comes shortly after the payment would still be
    // in the list. Yesterday's 30 by phone must not be counted on top of today's 30.
    await new Promise((done) => setTimeout(done, 300));
    expect(bed.toasts).toEqual([]);
  });
});

// The Ayran costs 75 and leaves the check in one of three ways before the till pays. What remains
// is 100.10 again, which is what inCash pays, so neither the order nor its departure may lead to a
// message.
it.each<[string, (key: string) => Promise<unknown>]>([
  [
    'paid as a portion',
    (key) =>
      bed.ask('/table/pay_partial', {
        desk_id: desk._id,
        selectedPartialPaymentItemKeys: [key],
        pays: { 0: 75 },
      }),
  ],
  ['taken off', (key) => takeOff(key)],
  [
    'moved away',
    async (key) => {
      const items = [{ unique_id: key }];
      // This line is moved by another till, and the entry says all: false, so the log shows that
      // one dish went and the guests stayed.
      await bed.ask('/table/move', { source_desk: desk._id, target_desk: (await free())._id, items: [key] });
      await told(desk, 'move', { all: false, items });
    },
  ],
])('asks nobody for what was ordered by phone and %s before the table paid', async (_, leave) => {
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  // The table is opened twice: first to learn the key that the phone's order was given, then,
  // after the dish has left, so that the till pays what the check has become.
  await openDesk(desk._id);
  await leave(desk.adisyon.items.at(-1)!.unique_id);
  await openDesk(desk._id);
  // The five seconds after the payment belong to the test, since a demand for a late dish may come
  // only once the payment has ended.
  const isPaid = whileTimeFlies(async () => {
    const end = await pay(inCash);
    await pauseFor(5_000);
    return end;
  });
  expect([await isPaid, bed.toasts]).toEqual([true, []]);
});

describe('one portion, while another till takes one at the same price', () => {
  // A line with a count yields several units with the same sourceKey, and find takes the first of
  // them. For a that is one portion of three, 33.35, and its selectionKey tells it from the other
  // two. The desk has to be opened anew before a second portion is built, as the units are read
  // from desk.adisyon.
  const portionOf = (key: string): Payment => {
    const unit = getPartialPayableUnitItems(desk.adisyon).find(({ sourceKey }) => sourceKey === key)!;
    const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
    return { ...all, pays: { 0: unit.amount }, sum: unit.amount, part };
  };
  // Books at once but leaves the log entry to the caller, who gets a function for it. So a test
  // can have a booking with or without its entry. The entry carries the gelir_id of the booking,
  // which ties the two together.
  const otherTill = async (key: string, name = 'Deniz') => {
    const pays = { 0: 33.35 };
    const keys = { selectedPartialPaymentItemKeys: [key], personnel: { name } };
    const { gelir_id } = await bed.ask<{ gelir_id: string }>('/table/pay_partial', {
      desk_id: desk._id,
      pays,
      ...keys,
    });
    return () => told(desk, 'pay_some', { pays, gelir_id, ...keys }, name);
  };

  // A third line at the price of a portion of a: 33.35 for c can't be told from 33.35 for a by the
  // amount alone. The check now comes to 133.45.
  beforeEach(async () => {
    await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, unique_id: 'c' }] });
    await openDesk(desk._id);
  });

  // In all three rows the other till books 33.35 while this till's own request is refused. Another
  // dish, or an entry in the log, shows that the money is not this till's. Where the dish is the
  // same, nothing is written down and the name is Can, the two can't be told apart, so the till
  // only says that it looks alike and still doesn't count it as its own.
  it.each<[string, string, string, string, boolean]>([
    ['of another dish', 'c', 'Deniz', 'NOT_ARRIVED', false],
    ['of the same dish, with the same PIN', 'a', 'Deniz', 'NOT_ARRIVED', true],
    ['of the same dish, which nobody has written down', 'a', 'Can', 'LOOKS_ALIKE', false],
  ])('is not booked by that: %s', async (_, key, staff, toast, isWritten) => {
    await lost('/table/pay_partial');
    const isPaid = whileTimeFlies(() => pay(portionOf('a')), 150);
    await inDoubt();
    const write = await otherTill(key, staff);
    if (isWritten) await write();
    expect([await isPaid, await booked()]).toEqual([false, [33.35]]);
    expect(lastToast()).toBe(`PAY_TOAST.${toast}`);
    // The refusals would also hit the second try, so they have to go first. After it the books
    // hold 33.35 twice: one portion from each till.
    await bed.control('faults', undefined, 'DELETE');
    await openDesk(desk._id);
    expect(await pay(portionOf('a'))).toBe(true);
    expect(await booked()).toEqual([33.35, 33.35]);
  });

  it.each<[string, () => Promise<unknown>]>([
    [
      'ended the check',
      async () => {
        // The check stood at 133.45 with the third line. The portion of 33.35 is already booked
        // when this runs, so 100.10 is what closes it.
        const pays = { 0: 100.1 };
        await bed.ask('/table/pay_all', { desk_id: desk._id, pays });
        await told(desk, 'pay_all', { pays });
      },
    ],
    ['moved the guests to a free table', async () => moveTo(await free())],
    [
      'brought them together with others',
      async () => {
        const others = await free();
        await orderAt(others._id);
        await moveTo(others);
      },
    ],
  ])('is booked with an answer that got lost, also when that till has %s since', async (_, since) => {
    await lost('/table/pay_partial', 'late-answer');
    const isPaid = whileTimeFlies(() => pay(portionOf('a')), 150);
    // The booking has to be there before the other till goes on, otherwise that till would change
    // a check that still owes the portion. The answer of the server is still under way at this
    // moment.
    await vi.waitUntil(async () => (await booked()).length, { interval: 1 });
    await since();
    expect([await isPaid, (await booked())[0]]).toEqual([true, 33.35]);
  });
});

/** They sit down with others, and all go on to a free table; the next guests take both that were left. */
const joinAndMoveOn = async (): Promise<Desk> => {
  // Both tables are kept before anything moves, since they get new guests at the end. The second
  // call of free comes after others have been seated and therefore finds a third table. New checks
  // of 100.10 at both old tables make sure that following the table instead of the guests leads to
  // the wrong people.
  const [from, others] = [desk, await free()];
  await orderAt(others._id);
  await pauseFor(1_000);
  await moveTo(others);
  await pauseFor(1_000);
  const to = await free();
  await bed.moveGuests((await tables().getTable(others._id))!, to._id);
  await pauseFor(1_000);
  for (const { _id } of [from, others]) await orderAt(_id);
  return to;
};

it.each<[string, () => Promise<Desk>]>([
  [
    'moved with their check',
    async () => {
      const to = await free();
      await moveTo(to);
      return to;
    },
  ],
  ['joined others and moved on with them', joinAndMoveOn],
])('says where cash has to be recorded whose guests have %s before it arrived', async (_, leave) => {
  // Set before the payment starts, because the test also compares the words given to the toast,
  // and the list of toasts shows only their keys.
  const error = vi.spyOn(TestBed.inject(OrderToasts).always, 'error');
  await lost('/table/pay_all');
  const isPaid = whileTimeFlies(() => pay(inCash), 150);
  await inDoubt();
  // The name is that of the table where the guests are in the end. After joinAndMoveOn this is the
  // third table, not the one in between, so the till has to follow two moves.
  const { name: target } = await leave();
  // The money was taken, but the request was refused throughout, so no booking exists at the first
  // table. The till answers false and names both tables, that somebody can record the cash where
  // the guests sit.
  expect([await isPaid, lastToast(), await booked()]).toEqual([false, 'PAY_TOAST.UNRECORDED_MOVED', []]);
  expect(error.mock.lastCall?.[1]).toEqual({ desk: desk.name, target });
});

it('names whoever has closed the check that its guests had joined, not who has moved them there', async () => {
  const error = vi.spyOn(TestBed.inject(OrderToasts).always, 'error');
  await lost('/table/pay_all');
  const isPaid = whileTimeFlies(() => pay(inCash), 150);
  await inDoubt();
  const joint = await joinAndMoveOn();
  // Has to be read before the payment: the log entry needs the number of the joint check, which
  // the table no longer shows once it is closed.
  const now = (await tables().getTable(joint._id))!;
  // Two checks of 100.10 have been joined, hence 200.20. The request gets through although pay_all
  // is refused for the till in doubt.
  await bed.ask('/table/pay_all', { desk_id: joint._id, pays: { 0: 200.2 } });
  await told(now, 'pay_all', {}, 'Deniz');
  expect(await isPaid).toBe(false);
  expect(error.mock.lastCall?.slice(0, 2)).toEqual([
    'PAY_TOAST.ENDED_BY',
    { desk: desk.name, name: 'Deniz' },
  ]);
});

it('books nothing for a payment in doubt whose check another till empties', async () => {
  // Others had paid as much in the same way.
  await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, unique_id: 'c', price: 200 }] });
  const pays = { 0: 200 };
  await bed.ask('/table/pay_partial', {
    desk_id: desk._id,
    pays,
    selectedPartialPaymentItemKeys: ['c'],
  });
  await told(desk, 'pay_some', { pays });
  await openDesk(desk._id);
  await lost('/table/pay_all');
  const isPaid = whileTimeFlies(() => pay(inCash), 150);
  await inDoubt();
  // The books don't answer at once: until then nobody is told anything.
  await bed.control('faults', { path: '/reports/receipts', status: 404, body: {}, times: 3 });
  // Nothing is left to pay after these two lines, as c was paid before. The check ends, and the
  // earlier cash of 200 in its books must not pass for the payment in doubt.
  await takeOff('a', 'b');
  expect([await isPaid, lastToast()]).toEqual([false, 'PAY_TOAST.ENDED_WITHOUT']);
});

it('finds its cash in the books after somebody has corrected it to a card there', async () => {
  await lost('/table/pay_all', 'late-answer');
  const isPaid = whileTimeFlies(() => pay(inCash), 150);
  // There has to be a receipt before it can be corrected. It is booked at once, while the answer
  // to the till stays away.
  await vi.waitUntil(async () => (await booked()).length, { interval: 1 });
  const [{ _id }] = (await bookings()) as unknown as { _id: string }[];
  await bed.ask(`/reports/receipts/${_id}/pays`, { pays: { 1: 100.1 } }, 'PATCH');
  // The notice of doubt is left out of the comparison, since it tells nothing about the outcome.
  // What counts is that the till recognises its receipt although the 100.10 now stand under 1, the
  // card, instead of 0, the cash.
  expect([await isPaid, bed.toasts.filter((key) => !key.endsWith('IN_DOUBT'))]).toEqual([true, []]);
});

it.each<[string, () => Promise<unknown>]>([
  [
    'has corrected an earlier part of it to a card',
    async () => {
      const [{ _id }] = (await bookings()) as unknown as { _id: string }[];
      await bed.ask(`/reports/receipts/${_id}/pays`, { pays: { 1: 33.35 } }, 'PATCH');
    },
  ],
  ['has ended the day after an earlier part of it', () => bed.ask('/rest/end_day', {})],
])('finds its cash in the books of a check where somebody %s', async (_, meanwhile) => {
  // One portion of 33.35 is paid first, which leaves 66.75 of 100.10. The receipt for it is then
  // corrected, or moved out of the current day, before the till pays the rest. An earlier part
  // that looks different from its log entry must not hide the later one.
  const part = { pays: { 0: 33.35 }, selectedPartialPaymentItemKeys: ['a'] };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
  await told(desk, 'pay_some', part);
  await meanwhile();
  await openDesk(desk._id);
  await lost('/table/pay_all', 'late-answer');
  const isPaid = whileTimeFlies(() => pay({ ...all, pays: { 0: 66.75 }, sum: 66.75 }), 150);
  expect([await isPaid, bed.toasts.filter((key) => !key.endsWith('IN_DOUBT'))]).toEqual([true, []]);
});

// The server books at once but answers after 20 seconds, and the books show an empty list four
// times meanwhile. The till therefore first concludes that the check ended without its payment,
// and has to correct itself when the answer names the check.
it('takes back that a payment was not recorded once the server names the check that it has paid', async () => {
  bed.set({ print_close: true });
  await bed.control('faults', {
    method: 'POST',
    path: '/table/pay_all',
    kind: 'late-answer',
    delayMs: 20_000,
  });
  // They are slower than the table.
  const books = { path: '/reports/receipts', status: 200, body: { status: true, data: {} }, times: 4 };
  await bed.control('faults', books);
  const leave = vi.spyOn(TestBed.inject(DeskLeavingService), 'leave');
  await whileTimeFlies(async () => {
    expect(await pay(inCash)).toBe(false);
    // Looked at before the late answer is in: the till has said that nothing was recorded, and it
    // hasn't left the table.
    expect([lastToast(), leave.mock.calls]).toEqual(['PAY_TOAST.ENDED_WITHOUT', []]);
    await pauseFor(30_000);
  });
  // Of the messages only the first is still there, so the wrong one was withdrawn. Leaving the
  // table and printing the closing paper are made up for, and both happen exactly once.
  expect([bed.toasts.slice(1), await booked()]).toEqual([[], [100.1]]);
  expect(leave).toHaveBeenCalledExactlyOnceWith(expect.anything(), 'paid');
  expect((await bed.papers()).filter(({ printer }) => printer === 'Adisyon')).toHaveLength(1);
});

it('asks nobody for what was ordered and taken off again while nobody knew of the money', async () => {
  // The request is held, not refused. Deleting the faults later lets the payment through, so the
  // dish comes and goes while the server knows nothing of the money.
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
  const isPaid = whileTimeFlies(async () => {
    const end = await pay(inCash);
    await pauseFor(5_000);
    return end;
  }, 150);
  await inDoubt();
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  // The phone's order is the last line. It is read from the server because the open desk was
  // loaded before the order, and it is kept whole for the log entry.
  const item = (await tables().getTable(desk._id))!.adisyon.items.at(-1)!;
  await takeOff(item.unique_id);
  await told(desk, 'delete_item', { item });
  await bed.control('faults', undefined, 'DELETE');
  expect([await isPaid, bed.toasts]).toEqual([true, ['PAY_TOAST.IN_DOUBT']]);
});

// Each row gives what was taken, what is owed in the end and the difference. Ten percent off
// 100.10 leaves 90.09, so 10.01 is too much. With cash for a portion the takings rise instead:
// 100.10 and 33.35 make 133.45 against 100.10. Without the three portions of a only 0.05 is owed,
// which makes 100.05 too much.
it.each<[string, string, () => Promise<unknown>, object]>([
  [
    'a discount',
    'set_discount',
    () =>
      bed.ask('/order/iskonto_yap', {
        desk_id: desk._id,
        discount_type: 'percent',
        discount: 10,
        neden: 'x',
      }),
    { taken: '₺100,10', owed: '₺90,09', amount: '₺10,01' },
  ],
  [
    'cash for a portion',
    'pay_some',
    () =>
      bed.ask('/table/pay_partial', {
        desk_id: desk._id,
        pays: { 0: 33.35 },
        selectedPartialPaymentItemKeys: ['a'],
      }),
    { taken: '₺133,45', owed: '₺100,10', amount: '₺33,35' },
  ],
  ['a dish', 'delete_item', () => takeOff('a'), { taken: '₺100,10', owed: '₺0,05', amount: '₺100,05' }],
  [
    'a dish to another table',
    'move',
    async () =>
      bed.ask('/table/move', { source_desk: desk._id, target_desk: (await free())._id, items: ['a'] }),
    { taken: '₺100,10', owed: '₺0,05', amount: '₺100,05' },
  ],
])(
  'names what was paid too much when another till takes %s off while cash is in doubt',
  async (_, action, work, words) => {
    const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
    await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
    const isPaid = whileTimeFlies(async () => {
      const end = await pay(inCash);
      await pauseFor(5_000);
      return end;
    }, 150);
    await inDoubt();
    await work();
    // The entry follows the work and precedes the release of the payment. For the move, all: false
    // says that only a dish went and the guests are still here.
    await told(desk, action, { all: false });
    await bed.control('faults', undefined, 'DELETE');
    expect(await isPaid).toBe(true);
    // Compares the whole list, so a second warning about the same money would fail the test too.
    expect(warning.mock.calls.map(([key, said]) => [key, said])).toEqual([
      ['PAY_TOAST.PAID_TOO_MUCH', { desk: desk.name, ...words }],
    ]);
  },
);

/**
 * Does both halves of what another till does: the change itself and its entry in the log. The
 * helpers below that call told do the same, while amountOff further down leaves the entry out.
 */
const tenPercentOff = async () => {
  await bed.ask('/order/iskonto_yap', {
    desk_id: desk._id,
    discount_type: 'percent',
    discount: 10,
    neden: 'x',
  });
  await told(desk, 'set_discount', { discount: { type: 'percent', amount: 10 } });
};
/**
 * Expects a check of 100.10 and turns the wanted total into an amount off: for 80 that is 20.10.
 * Unlike a percentage, this amount doesn't grow when a dish is added, so a late dish is owed at
 * its full price.
 */
const newTotal = async (t: number) => {
  const amount = 100.1 - t;
  await bed.ask('/order/iskonto_yap', { desk_id: desk._id, discount_type: 'amount', discount: amount, t });
  await told(desk, 'set_discount', { discount: { type: 'amount', amount } });
};
const byPhone = (amount: number) => bed.control('guests/pay', { desk: desk._id, amount });
const orderDish = (dish: object) =>
  bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, unique_id: 'c', ...dish }] });
const lateDish = async () => {
  await orderDish({});
  await told(desk, 'add_item', { items: [{ ...line, unique_id: 'c' }] });
};
/**
 * One key stands for one portion. For a, with its count of three, a single key pays a third of the
 * line and leaves two portions open.
 */
const payDish = async (key: string, sum: number) => {
  const part = { pays: { 0: sum }, selectedPartialPaymentItemKeys: [key] };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
  await told(desk, 'pay_some', part);
};
const setPrice = async (key: string, price: number) => {
  await bed.ask(`/order/desks/${desk._id}/items/${key}/price`, { price }, 'PATCH');
  await told(desk, 'set_item_price', { item: { unique_id: key }, new_price: price });
};
/** All of it in cash, and what people read in the minutes after it. */
const payAllOfIt = async (meanwhile?: () => Promise<unknown>) => {
  await openDesk(desk._id);
  // Taken from the freshly opened check, so the till pays exactly what was owed at that moment. It
  // can be 0, as after 33.35 in cash and 66.75 by phone.
  const sum = desk.adisyon.remaining_total;
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  if (meanwhile) await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
  const isPaid = whileTimeFlies(async () => {
    const end = await pay({ ...inCash, pays: { 0: sum }, sum });
    await pauseFor(5_000);
    return end;
  }, 150);
  if (meanwhile) {
    await inDoubt();
    await meanwhile();
    await bed.control('faults', undefined, 'DELETE');
  }
  // Awaited after the faults are gone, as the held payment can't end before. The warnings are read
  // only then, with five seconds for those that come later.
  expect(await isPaid).toBe(true);
  return warning.mock.calls.map(([key, words]) => [key.split('.')[1], words?.['amount']]);
};

// The changes here all come before the table is opened, so the sum paid is right. They are still
// fresh in the log, and the till must not mistake them for something that happened during its
// payment.
it.each<[string, () => Promise<unknown>]>([
  ['a discount that spares a dish', () => orderDish({ price: 400, not_discount: true }).then(tenPercentOff)],
  [
    'a discount for the others, once somebody had paid for a dish',
    async () => {
      await orderDish({ price: 400 });
      await payDish('c', 400);
      await tenPercentOff();
    },
  ],
  ['a dish with another price', () => orderDish({ price: 75 }).then(() => setPrice('c', 250))],
  ['cash for one dish, and by phone all the rest', () => payDish('a', 33.35).then(() => byPhone(66.75))],
  ['a dish less', () => takeOff('b').then(() => told(desk, 'delete_item', { item: { unique_id: 'b' } }))],
])('gives nothing back after a right payment of a check that has got %s just before', async (_, change) => {
  await change();
  expect(await payAllOfIt()).toEqual([]);
});

// The work in the third place happens while cash is in doubt. An Ayran at 75 less ten percent is
// 67.50. If a portion of a is paid and its price then falls to 10, the excess is 33.35 for that
// portion and 23.35 for each of the other two, together 80.05. Where paid dishes and a discount
// can't be set against each other, as with 30.02 and 30.01 for a portion of 30.015, the message
// names no sum.
it.each<[string, () => Promise<unknown>, () => Promise<unknown>, unknown[]]>([
  [
    'what a late dish costs with the discount of its check',
    tenPercentOff,
    () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] }),
    [['ORDERED_MEANWHILE', '₺67,50']],
  ],
  [
    'no late dish whose guest has paid for it by phone',
    () => bed.control('guests/start-paying', { desk: desk._id, amount: 75 }),
    async () => {
      await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
      await bed.control('guests/pay', { desk: desk._id, amount: 75 });
    },
    [],
  ],
  [
    'what a discount takes off the dishes that have any',
    () => orderDish({ price: 400, not_discount: true }),
    tenPercentOff,
    [['PAID_TOO_MUCH', '₺10,01']],
  ],
  [
    'a lower price, though the menu has a higher one',
    () => orderDish({ price: 75 }),
    () => setPrice('c', 50),
    [['PAID_TOO_MUCH', '₺25,00']],
  ],
  [
    'no late dish that has become a treat',
    async () => undefined,
    async () => {
      await lateDish();
      await bed.ask(`/order/desks/${desk._id}/items/c/ikram`, {});
      await told(desk, 'ikram_item', { item: { unique_id: 'c', new_price: 0 } });
    },
    [],
  ],
  [
    'no late dish whose guest has paid for it at another till',
    async () => undefined,
    () => lateDish().then(() => payDish('c', 33.35)),
    [],
  ],
  [
    'none either where that till has not written it down',
    async () => undefined,
    async () => {
      // The same booking as payDish makes, but without the entry. The till must find in the check
      // itself that the dish is paid.
      await lateDish();
      const part = { pays: { 0: 33.35 }, selectedPartialPaymentItemKeys: ['c'] };
      await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
    },
    [],
  ],
  [
    'a lower price for those of a dish that nobody had paid for',
    async () => undefined,
    () => payDish('a', 33.35).then(() => setPrice('a', 10)),
    [['PAID_TOO_MUCH', '₺80,05']],
  ],
  [
    'only what a guest has paid by phone beyond a discount that has gone',
    () => tenPercentOff().then(() => bed.control('guests/start-paying', { desk: desk._id, amount: 30 })),
    async () => {
      // The till has taken 90.09, the total with ten percent off. With 30 by phone 120.09 have
      // been paid, and without the discount 100.10 is owed, so 19.99 is too much. Naming the whole
      // 30 would give back money that pays for the discount that has gone.
      await byPhone(30);
      await bed.ask(`/order/iskonto_yap?desk_id=${desk._id}`, {}, 'DELETE');
      await told(desk, 'remove_discount', {});
    },
    [['PAID_MEANWHILE', '₺19,99']],
  ],
  [
    'cash for a dish that had been paid by phone, with all others',
    () => byPhone(100.1),
    () => payDish('a', 33.35),
    [['PAID_TOO_MUCH', '₺33,35']],
  ],
  [
    'no sum where a discount came after somebody had paid for a dish without it',
    async () => undefined,
    () => payDish('a', 33.35).then(tenPercentOff),
    [['CHANGED_MEANWHILE', undefined]],
  ],
  [
    'no sum for others who have joined with what they owe',
    async () => undefined,
    async () => {
      const { _id } = await free();
      await orderAt(_id);
      await bed.moveGuests((await tables().getTable(_id))!, desk._id);
      // The entry says all: true with source and target, which means that a whole check has come
      // to this table and not a single dish.
      await told(desk, 'move', { all: true, source: { _id }, target: { _id: desk._id } });
    },
    [['CHANGED_MEANWHILE', undefined]],
  ],
  [
    'no sum where earlier guests had paid who knows how much less',
    () => tenPercentOff().then(() => payDish('a', 30.02)),
    () => payDish('a', 30.01),
    [['CHANGED_MEANWHILE', undefined]],
  ],
])('names, while cash is in doubt, %s', async (_, before, meanwhile, said) => {
  // Runs before the till opens the check, so it is part of the sum that the till takes. Only what
  // meanwhile does may be named afterwards.
  await before();
  expect(await payAllOfIt(meanwhile)).toEqual(said);
});

// A debt is no sum in somebody's hand: the server puts on the account whatever is open when the
// request arrives. The check grows from 100.10 to 175.10 with the Ayran, the guest pays 100 by
// phone, and 75.10 go to the account. So there is nothing to ask for or to give back.
it('asks for no late dish, and gives nothing back, where the account owes what is left by then', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_cari', kind: 'delay' });
  await bed.control('guests/start-paying', { desk: desk._id, amount: 100 });
  const onAccount = { ...all, pays: {}, sum: 100.1, accountId: idOf('customer', 0) };
  const isPaid = whileTimeFlies(async () => {
    const end = await pay(onAccount);
    await pauseFor(5_000);
    return end;
  }, 150);
  await inDoubt();
  await bed.control('guests/pay', { desk: desk._id, amount: 100 });
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  await bed.control('faults', undefined, 'DELETE');
  expect([await isPaid, await booked(), bed.toasts.slice(1)]).toEqual([
    true,
    [100, 75.1],
    ['TABLE.TABLE_SERVICE.CARI_PAYMENT_COMPLETED'],
  ]);
});

it('asks for a late dish also where the page ends before the server tells of it', async () => {
  // Registers the service for the session that starts after the reload. It is the one that has to
  // take over the question about the late dish, as the first page can't ask any more.
  heirs['meanwhile'] = { load: async (injector) => injector.get(GuestsMeanwhile) };
  await bed.control('faults', { path: '/events/adisyons/*', kind: 'refuse', times: 99 });
  // The payment takes 300 ms and the order comes after 100, so the dish falls between the two. The
  // log is refused at the same time, so the page ends without having learnt of it.
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 300 });
  const isPaid = pay(inCash);
  await pauseFor(100);
  await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
  expect(await isPaid).toBe(true);
  bed.reload();
  await bed.control('faults', undefined, 'DELETE');
  // Spied on after the reload and before the session starts, so that the warnings of the new page
  // are caught from the first one on.
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  await whileTimeFlies(async () => {
    startSession();
    await pauseFor(10_000);
  });
  const [text, words] = warning.mock.lastCall!;
  expect([text, words?.['amount']]).toEqual(['PAY_TOAST.ORDERED_MEANWHILE', '₺75,00']);
});

/**
 * Another till closes the check in full and writes it down. It works on the desk that is open at
 * the time of the call.
 */
const takeCash = async () => {
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100.1 } });
  await told(desk, 'pay_all', { pays: { 0: 100.1 } });
};

it.each<[string, Payment]>([
  ['cash', inCash],
  ['a debt', { ...all, pays: {}, sum: 100.1, accountId: idOf('customer', 0) }],
])('says so when %s that was long on its way closes the check of the next guests', async (_, payment) => {
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  // The pattern holds back both ways of paying, the cash and the debt, which go to different
  // paths.
  await lost('/table/pay_*', 'delay');
  const isPaid = whileTimeFlies(() => pay(payment), 150);
  await inDoubt();
  // The guests leave with their check and others order for the same 100.10 at the old table. The
  // held request still names that table, so when it arrives it closes the check of the wrong
  // people, and the till has to say so.
  await moveTo(await free());
  await orderAt(desk._id);
  expect(await isPaid).toBe(false);
  await bed.control('faults', undefined, 'DELETE');
  // The payment has already ended with false at this point, so the warning comes later and on its
  // own. It has to be waited for after the faults are gone.
  await vi.waitFor(() => expect(lastToast()).toBe('PAY_TOAST.ARRIVED_FOR_OTHERS'));
  expect(warning.mock.lastCall?.[1]).toEqual({ desk: desk.name, amount: '₺100,10' });
});

describe.each(['pavo-cloud', 'pavo-terminal', 'ingenico'])('a card in the %s', (name) => {
  // Changes the simulated device and returns its state. An empty object changes nothing and serves
  // to read what it asks, what it has charged or which settings it needs.
  const change = (how: object) => bed.control<DeviceState>(`devices/${name}`, how);
  /** While the guest looks for the card, another till is at work on the table. */
  const payMeanwhile = (payment: Payment, work: () => Promise<unknown>, patience = 12_000) =>
    whileTimeFlies(async () => {
      await change({ guest: 'thinks' });
      const isPaid = pay(payment);
      await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
      await work();
      await pauseFor(patience);
      await change({ guest: 'pays' });
      const end = await isPaid;
      TestBed.inject(PendingPayments).backOnline();
      await pauseFor(5_000);
      return end;
    }, 300);

  beforeEach(async () => {
    // The device has to be switched on first, as its answer contains the settings that the till
    // needs to use it. openPage is declared further down, which works because this hook runs only
    // after the whole block has been read.
    bed.set({ ...(await change({ on: true, guest: 'pays' })).settings, kuver_sor: false });
    openPage();
  });
  // Stands for what a page sets up when it opens. It has to be called again after each reload,
  // otherwise nobody follows the device's news. Only the ingenico also needs a cashier who answers
  // its questions.
  const openPage = () => {
    followNews(serverEvents, ['pavo_payment_confirmed', 'pavo_payment_failed']);
    openDevicePage(change);
    if (name === 'ingenico') honestCashier(bed, {}, bed.toasts);
  };

  it.each<[string, () => Promise<unknown>, number]>([
    [
      'has given a discount',
      () =>
        bed.ask('/order/iskonto_yap', {
          desk_id: desk._id,
          discount_type: 'percent',
          discount: 10,
          neden: 'Esnaf',
        }),
      100.1,
    ],
    [
      'has taken cash for a portion',
      () =>
        bed.ask('/table/pay_partial', {
          desk_id: desk._id,
          pays: { 0: 33.35 },
          selectedPartialPaymentItemKeys: ['a'],
        }),
      133.45,
    ],
  ])('names the difference when another till %s meanwhile', async (_, work, total) => {
    expect(await payMeanwhile({ ...all, pays: { 1: 100.1 }, sum: 100.1 }, work)).toBe(true);
    // The device charges the 100.10 it was asked for, whatever happens to the check. With a
    // portion of 33.35 in cash the books therefore hold 133.45. The parts are added as
    // floating-point numbers, hence the comparison with a tolerance.
    expect((await booked()).reduce((sum, one) => sum + one, 0)).toBeCloseTo(total);
    expect(bed.toasts.filter((one) => one === 'PAY_TOAST.TERMINAL_DIFFERS')).toHaveLength(1);
  });

  const card = { ...all, pays: { 1: 100.1 }, sum: 100.1 };
  /** The page ends while the terminal waits for the card. */
  async function reloadWhileAsked(): Promise<void> {
    await change({ guest: 'thinks' });
    await whileTimeFlies(async () => {
      // The promise is dropped on purpose: the page ends before the payment does, so nobody could
      // wait for its result.
      void pay(card);
      await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
    });
    bed.reload();
    openPage();
  }

  it.each<[string, () => Promise<unknown>]>([
    ['whose new total was typed', () => newTotal(80)],
    ['with a discount, and a part paid by phone', () => byPhone(30).then(tenPercentOff)],
  ])('leaves a late dish to be paid at its price, and names no difference: a check %s', async (_, before) => {
    // With a new total the till asks for 80. With 30 by phone and then ten percent off it asks for
    // 60.09, that is 90.09 less 30.
    await before();
    await openDesk(desk._id);
    const sum = desk.adisyon.remaining_total;
    const order = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
    expect(await payMeanwhile({ ...card, pays: { 1: sum }, sum }, order)).toBe(true);
    // The cloud takes along what stands at the table.
    const isClosed = name === 'pavo-cloud';
    expect([bed.toasts, (await booked()).at(-1)]).toEqual([
      isClosed ? ['PAY_TOAST.ORDERED_MEANWHILE'] : [],
      sum,
    ]);
    // A percentage also applies to the late dish: 75 less 7.50 leaves 67.50. After an amount off
    // it is owed in full. Behind the cloud nothing remains, since the table is closed together
    // with the dish, and so the till has to ask for the money.
    const off = desk.adisyon.discount?.type === 'percent' ? 7.5 : 0;
    expect((await tables().getTable(desk._id))?.adisyon.remaining_total).toBe(isClosed ? 0 : 75 - off);
  });

  if (name !== 'pavo-cloud')
    it.each<[string, number, number]>([
      ['its cashier takes the money at once', 0, 75],
      ['guests have paid a part of it by phone', 30, 45],
    ])('asks for no late dish that stays on the table, where %s', async (_, phone, left) => {
      // The guest begins to pay by phone before the card is asked for, but the money arrives only
      // after the order. The card covers 100.10 of 175.10, and the 30 by phone reduce the
      // remaining 75 to 45.
      if (phone) await bed.control('guests/start-paying', { desk: desk._id, amount: phone });
      await payMeanwhile(
        card,
        async () => {
          await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
          if (phone) await byPhone(phone);
          // Until the cashier has been there, the log says nothing.
          await bed.control('faults', { path: '/events/adisyons/*', kind: 'refuse', times: 99 });
        },
        0,
      );
      expect((await tables().getTable(desk._id))?.adisyon.remaining_total).toBe(left);
      // What is left is paid while the log is still refused. When the log can be read again, the
      // till sees the late dish for the first time, and by then nobody owes anything for it.
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: left } });
      await bed.control('faults', undefined, 'DELETE');
      await whileTimeFlies(() => pauseFor(20_000));
      expect(bed.toasts.filter((text) => text.endsWith('_MEANWHILE'))).toEqual([]);
    });

  if (name !== 'pavo-cloud')
    it('no longer asks for a late dish by a message once its table asks for it', async () => {
      await newTotal(80);
      await openDesk(desk._id);
      const book = name === 'ingenico' ? '/ingenico/confirm' : '/pavo/gmp_confirm';
      const order = async () => {
        // The dish comes after the amount off, and then both the change of the discount and the
        // booking of the card are refused. So the till asks for the dish by a message first.
        await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
        for (const path of ['/order/iskonto_yap', book])
          await bed.control('faults', { method: 'POST', path, kind: 'refuse' });
      };
      await payMeanwhile({ ...card, pays: { 1: 80 }, sum: 80 }, order);
      expect(bed.toasts).toContain('PAY_TOAST.ORDERED_MEANWHILE');
      await whileTimeFlies(async () => {
        await pauseFor(70_000);
        TestBed.inject(PendingPayments).backOnline();
        await pauseFor(10_000);
      }, 300);
      // The message has to go once the check itself shows the 75 as open. Otherwise the guest
      // could be asked twice for one dish.
      expect(bed.lastingToasts()).toEqual([]);
      expect((await tables().getTable(desk._id))?.adisyon.remaining_total).toBe(75);
    });

  if (name !== 'pavo-cloud')
    it('leaves a late dish at its price also where a portion was paid of a check with a new total', async () => {
      await newTotal(80);
      await openDesk(desk._id);
      const [{ selectionKey, amount }] = getPartialPayableUnitItems(desk.adisyon);
      const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
      const order = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
      await payMeanwhile({ ...card, pays: { 1: amount }, sum: amount, part }, order);
      const left = (await tables().getTable(desk._id))?.adisyon.remaining_total;
      // The portion was 26.66 of the 80 that were agreed. What stays is 53.34 of the old check and
      // the Ayran at 75, together 128.34.
      expect([bed.toasts, await booked(), left]).toEqual([[], [26.66], 128.34]);
    });

  if (name !== 'pavo-cloud')
    it('gives nothing back of an amount off that has come meanwhile, and goes on with what was ordered later', async () => {
      const discountAndOrder = async () => {
        await newTotal(80);
        await bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
      };
      // The total falls to 80 after the card was asked for 100.10, then the Ayran makes it 155.
      // The whole charge is booked and 54.90 remain, so what was paid beyond 80 goes towards the
      // late dish and no message is needed.
      expect(await payMeanwhile(card, discountAndOrder)).toBe(true);
      const left = (await tables().getTable(desk._id))?.adisyon.remaining_total;
      expect([bed.toasts, await booked(), left]).toEqual([[], [100.1], 54.9]);
    });

  // Takes the total as an argument because the price of a may have changed before. It writes no
  // log entry, unlike newTotal.
  const amountOff = (given: number, total: number) => {
    const sums = { discount: given, given, t: total - given };
    return bed.ask('/order/iskonto_yap', { desk_id: desk._id, discount_type: 'amount', ...sums });
  };
  // Ten less for each of three portions: the check falls from 100.10 to 70.10. This is why both
  // then passes 70.1 as the total.
  const getsCheaper = () => setPrice('a', 23.35);
  const both = () => getsCheaper().then(() => amountOff(10.1, 70.1));

  if (name !== 'pavo-cloud')
    it.each<[string, number, () => Promise<unknown>, string[], number]>([
      ['it gets cheaper after an amount off', 10.1, getsCheaper, ['₺19,99'], 40.01],
      ['an amount comes off', 0, () => amountOff(10.1, 100.1), [], 56.65],
      ['it gets cheaper, and an amount comes off', 0, both, [], 26.65],
    ])(
      'gives back what a portion cost too much, or leaves it to the others: %s',
      async (_, off, work, owed, left) => {
        if (off) await amountOff(off, 100.1);
        await openDesk(desk._id);
        const [{ selectionKey, amount }] = getPartialPayableUnitItems(desk.adisyon);
        const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
        const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
        await payMeanwhile({ ...card, pays: { 1: amount }, sum: amount, part }, work);
        // In the first row 10.10 were off before the card was asked. The cheaper dish brings the
        // check from 90 to 60, the portion is booked at 19.99 and 40.01 stay open. In the other
        // two rows the full 33.35 are booked and the others owe less: 90 less 33.35 is 56.65, and
        // 60 less 33.35 is 26.65.
        expect(warning.mock.calls.map(([, words]) => words?.['booked'])).toEqual(owed);
        expect((await tables().getTable(desk._id))?.adisyon.remaining_total).toBe(left);
      },
    );

  it('asks nobody for a dish that was sent with the cash of another guest just before', async () => {
    // The order, its payment and both log entries come shortly before the card. The check is back
    // at 100.10 when it is opened, so the late dish is already settled and must not be asked for.
    await lateDish();
    await payDish('c', 33.35);
    await openDesk(desk._id);
    const payTheRest = async () => {
      const isPaid = await pay(card);
      await pauseFor(5_000);
      return isPaid;
    };
    expect([await whileTimeFlies(payTheRest, 150), bed.toasts]).toEqual([true, []]);
  });

  // Shows what the device has really taken from the card, which is compared with the books
  // separately: money may be charged and not booked, or the other way round.
  const charged = async () => (await change({})).charges.map(({ amount }) => amount);

  it('is booked, or named, where the guests sit who have moved with their check meanwhile', async () => {
    const to = await free();
    const from = desk._id;
    const isPaid = await payMeanwhile(card, async () => {
      await moveTo(to);
      // New guests with the same total at the old table make a wrong booking visible: it would
      // show in that table's books and clear its 100.10.
      await orderAt(from);
    });
    // The cloud closes whatever stands at the table: it has to stop asking.
    if (name === 'pavo-cloud')
      expect([isPaid, await charged(), bed.toasts]).toEqual([false, [], ['PAY_TOAST.MOVED_MEANWHILE']]);
    else expect([await charged(), await booked(to._id)]).toEqual([[100.1], [100.1]]);
    expect([await booked(from), (await tables().getTable(from))?.adisyon.remaining_total]).toEqual([
      [],
      100.1,
    ]);
    expect(TestBed.inject(PendingPayments).list()).toEqual([]);
  });

  it('is booked, or named, where the guests sit who have joined others and moved on with them', async () => {
    // The table is known only once the work has run, so the variable is filled from inside the
    // callback. Starting with desk merely satisfies the type.
    let to = desk;
    const isPaid = await payMeanwhile(card, async () => void (to = await joinAndMoveOn()));
    const left = (await tables().getTable(to._id))?.adisyon.remaining_total;
    // The joint check owes 200.20. The cloud was stopped, so that sum stays whole, while the other
    // devices book their 100.10 there and leave the other half.
    if (name === 'pavo-cloud')
      expect([isPaid, await charged(), bed.toasts, left]).toEqual([
        false,
        [],
        ['PAY_TOAST.MOVED_MEANWHILE'],
        200.2,
      ]);
    else expect([isPaid, await booked(to._id), bed.toasts, left]).toEqual([true, [100.1], [], 100.1]);
  });

  it.each([
    ['just moved', 0],
    ['moved, as this till has noticed', 40_000],
  ])('is waited for at the table to which its guests have %s', async (_, since) => {
    const to = await free();
    let isPaidInCash: boolean | undefined;
    await payMeanwhile(card, async () => {
      TestBed.inject(PendingPayments).start();
      await moveTo(to);
      await pauseFor(since);
      await openDesk(to._id);
      // Cash is tried at the new table while the card may still be charged for the same check. It
      // succeeds only if the cloud has already been stopped, which needs the 40 seconds. In the
      // other cases the till refuses, as the guests could pay twice.
      isPaidInCash = await pay({ ...inCash, from: 'tile' });
    });
    // The cloud is told to stop as soon as somebody has noticed.
    const isStopped = name === 'pavo-cloud';
    expect([isPaidInCash, await charged()]).toEqual([isStopped && since > 0, isStopped ? [] : [100.1]]);
  });

  it('keeps nobody at the table for longer than half a minute, and asks nothing over another one', async () => {
    const back = TestBed.inject(PageBack);
    const at = desk;
    const other = await free();
    const end = whileTimeFlies(async () => {
      await change({ guest: 'thinks', trouble: 'out of paper' });
      const isPaid = pay(card);
      await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
      // Asked right after the terminal has begun and again after 32 seconds: the page holds the
      // waiter at first and then lets him go, though the payment is still open.
      expect(await back.mayLeave()).toBe(false);
      await pauseFor(32_000);
      expect(await back.mayLeave()).toBe(true);
      await back.leave(at);
      await tables().setSelectedTable(other._id);
      // Status 1 means that the check is still open after the waiter has left: going away neither
      // pays nor closes it.
      expect((await bed.ask<Desk>(`/table/get?desk_id=${at._id}`)).status).toBe(1);
      await change({ guest: 'pays' });
      await pauseFor(10_000);
      if (name === 'ingenico') {
        expect(bed.toasts).toEqual([
          'ORDERS_V2.CREATE_PAGE_HC.PAYMENT_RESULT_WAITING',
          'PAY_TOAST.HAS_QUESTION',
        ]);
        bed.tapToast();
      } else await change({ trouble: 'none' });
      return isPaid;
    }, 300);
    // The payment is finished for the table it was made at, while the table chosen since stays
    // selected. A result that switched the selection back would disturb the order being taken
    // there.
    expect([await end, await booked(at._id), tables().getSelectedTable()?._id]).toEqual([
      true,
      [100.1],
      other._id,
    ]);
  });

  it('does not pay the check of the next guests after another till has taken cash', async () => {
    // The next guests owe the same 100.10 at the same table, so neither the table nor the sum
    // tells the two checks apart. Their check has to stay open, and the books keep just the cash.
    await payMeanwhile(card, async () => {
      await takeCash();
      await orderAt(desk._id);
      await tables().getTable(desk._id);
    });
    const isTold = (key: string) => bed.toasts.includes(`ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`);
    expect([await booked(), (await tables().getTable(desk._id))?.adisyon.remaining_total]).toEqual([
      [100.1],
      100.1,
    ]);
    const isStopped = name === 'pavo-cloud';
    // The cloud can be stopped in time and charges nothing. The others can't: the till first says
    // that the card is still being asked for and then that the check has changed, since the charge
    // is now money too much.
    expect([(await charged()).length, isTold('STILL_ASKED'), isTold('ADISYON_CHANGED')]).toEqual(
      isStopped ? [0, false, false] : [1, true, true],
    );
  });

  it('is told of when its page has ended, and another till has taken cash', async () => {
    await change({ guest: 'thinks' });
    const at = desk;
    await whileTimeFlies(async () => {
      void pay(card);
      await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
    });
    bed.reload();
    openPage();
    await bed.ask('/table/pay_all', { desk_id: at._id, pays: { 0: 100.1 } });
    await told(at, 'pay_all', { pays: { 0: 100.1 } });
    await orderAt(at._id);
    await whileTimeFlies(async () => {
      startSession();
      // The new session gets 20 seconds before the card is paid. That is enough for the cloud to
      // be stopped, while on the other devices the guest still pays and the till has to have
      // warned before.
      await pauseFor(20_000);
      await change({ guest: 'pays' });
      await pauseFor(40_000);
    });
    const isStopped = name === 'pavo-cloud';
    expect([(await charged()).length, bed.toasts[0]]).toEqual(
      isStopped ? [0, undefined] : [1, 'ORDERS_PAVO.PENDING_SALE_SERVICE.STILL_ASKED'],
    );
    expect([await booked(at._id), (await tables().getTable(at._id))?.adisyon.remaining_total]).toEqual([
      [100.1],
      100.1,
    ]);
  });

  if (name === 'pavo-cloud')
    describe.each<[string, () => Promise<unknown>, string[], string, number[]]>([
      ['taken cash', takeCash, ['STILL_ASKED'], 'PAID_FOR_OTHERS', [100.1]],
      ['moved the guests', async () => moveTo(await free()), [], 'PAID_BEFORE_MOVE', []],
    ])('when another till has %s', (_, work, before, why, inBooks) => {
      const text = (key: string) => `ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`;
      const workUnstopped = async (times: number) => {
        // The cancel request is what stops the cloud. Refused 99 times it never succeeds within
        // the test, refused once it succeeds on the next try, and with 0 there is no fault and
        // only the guest's speed matters.
        const path = '/pavo/cancel_link_request';
        if (times) await bed.control('faults', { method: 'POST', path, kind: 'refuse', times });
        const at = desk._id;
        await work();
        await orderAt(at);
      };

      it.each([
        ['nobody could stop it', 99, 12_000, [...before, why]],
        ['the guest was faster than the news of it', 0, 0, [why]],
      ])('says whose check it has closed: %s', async (_, times, patience, said) => {
        expect(await payMeanwhile(card, () => workUnstopped(times), patience)).toBe(false);
        // The cloud closes what stands at the table, which is the check of the new guests, so its
        // 100.10 appear in the books of this table. After cash from the other till they come
        // second, after a move they stand alone.
        expect([bed.toasts, await booked()]).toEqual([said.map(text), [...inBooks, 100.1]]);
      });

      it('tries again to stop it', async () => {
        await payMeanwhile(
          card,
          async () => {
            TestBed.inject(PendingPayments).start();
            await workUnstopped(1);
          },
          45_000,
        );
        // The list of charges is empty, so the second cancel request came before the card was
        // paid. The 45 seconds of patience leave time for it.
        expect([await charged(), await booked()]).toEqual([[], inBooks]);
      });
    });

  if (name === 'pavo-cloud')
    it('does not pass for the money of guests who have left an empty table just before', async () => {
      const to = await free();
      // No next guests sit down here, so the sale falls on an empty table. The money belongs to
      // those who have moved, but their new table must not be shown as paid: its books stay empty
      // and the till only reports what happened.
      expect(await payMeanwhile(card, () => moveTo(to), 0)).toBe(false);
      expect([bed.toasts, await booked(to._id)]).toEqual([
        ['ORDERS_PAVO.PENDING_SALE_SERVICE.PAID_BEFORE_MOVE'],
        [],
      ]);
    });

  if (name === 'pavo-cloud')
    it('believes the server that it has booked what a guest has paid otherwise than somebody had typed', async () => {
      await reloadWhileAsked();
      await change({ guest: 'pays', trouble: 'charges without an answer' });
      // The server has booked the card without this till getting an answer. The receipt is needed
      // for the correction from card to cash, which must not make the new session doubt the
      // payment.
      await vi.waitUntil(async () => (await booked()).length);
      const [{ _id }] = (await bookings()) as unknown as { _id: string }[];
      await bed.ask(`/reports/receipts/${_id}/pays`, { pays: { 0: 100.1 } }, 'PATCH');
      await whileTimeFlies(async () => {
        startSession();
        await pauseFor(40_000);
      });
      expect(bed.toasts).toEqual(['ORDERS_PAVO.PENDING_SALE_SERVICE.SAVED_AND_CLOSED']);
    });

  if (name === 'pavo-cloud')
    it('leaves the table open for what was ordered since, where the server has not closed it', async () => {
      await change({ trouble: 'leaves the table open' });
      const order = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
      expect(await payMeanwhile(card, order)).toBe(false);
      expect(bed.toasts).toEqual(['ORDERS_PAVO.PENDING_SALE_SERVICE.TAKEN_NOT_CLOSED']);
      // Three lines are the two from the start and the Ayran. The card is taken, but closing the
      // table now would drop a dish that nobody has paid for.
      expect((await tables().getTable(desk._id))?.adisyon.items.length).toBe(3);
    });

  if (name === 'pavo-cloud')
    it('lets a late dish be paid there at its price, and then the table be closed, after an amount off', async () => {
      await change({ trouble: 'leaves the table open' });
      await newTotal(80);
      await openDesk(desk._id);
      const order = () => bed.control('guests/order', { desk: desk._id, order: [[1, 'Ayran']] });
      await payMeanwhile({ ...card, pays: { 1: 80 }, sum: 80 }, order);
      const { adisyon } = (await tables().getTable(desk._id))!;
      const { sourceKey, amount } = getPartialPayableUnitItems(adisyon).at(-1)!;
      // The late dish is the last unit and costs its full 75. The amount off belongs to the 80
      // already taken and must not lower this price as well.
      expect(amount).toBe(75);
      await payDish(sourceKey, amount);
      await whileTimeFlies(async () => {
        // The tap answers the message that the money was taken but the table not closed. It comes
        // after the dish has been paid, so the table can now be closed without leaving a debt.
        bed.tapToast();
        await pauseFor(20_000);
      });
      expect((await tables().getTable(desk._id))?.status).toBe(0);
      expect(bed.toasts).not.toContain('PAY_TOAST.TERMINAL_DIFFERS');
    });

  if (name === 'pavo-terminal')
    it('stands in the log of those whom its guests have joined in the last moment', async () => {
      const to = await free();
      await orderAt(to._id);
      expect(await payMeanwhile(card, () => moveTo(to), 0)).toBe(true);
      // The log is read at the table the guests have joined. With a patience of 0 the move and the
      // payment almost coincide, and an entry at the old table would be missing from the check
      // that was paid.
      const log = await bed.ask<{ items: { action: string }[] }>(`/events/desks/${to._id}`);
      expect(log.items.map(({ action }) => action)).toContain('desk.pay_all');
    });

  if (name === 'ingenico')
    it('is in doubt where the guests sit by now', async () => {
      await reloadWhileAsked();
      await whileTimeFlies(async () => {
        startSession();
        await pauseFor(5_000);
        // The first message has come for the old table by now. After the move the question has to
        // be put again where the guests sit, hence two equal messages and not one.
        await moveTo(await free());
        await pauseFor(60_000);
      });
      // Once for each table.
      expect(bed.toasts).toEqual(['ORDERS_V2.INGENICO.IN_DOUBT', 'ORDERS_V2.INGENICO.IN_DOUBT']);
    });

  // Behind the cloud nobody pays a part.
  if (name !== 'pavo-cloud')
    it('is named once when another till has taken cash for its lines', async () => {
      // Takes all three portions of a, together 100.05, so nothing of what the card pays for is
      // left once the other till has taken the cash. The 0.05 of b keep the check open.
      const units = getPartialPayableUnitItems(desk.adisyon).filter(({ sourceKey }) => sourceKey === 'a');
      const part = { selectionKeys: units.map((unit) => unit.selectionKey), remaining: null, discount: null };
      const payment = { ...all, pays: { 1: 100.05 }, sum: 100.05, part };
      // Hides the helper of the same name above, which closes the whole check and logs it. This
      // one pays three portions, one key for each, and writes nothing down.
      const takeCash = () =>
        bed.ask('/table/pay_partial', {
          desk_id: desk._id,
          pays: { 0: 100.05 },
          selectedPartialPaymentItemKeys: ['a', 'a', 'a'],
        });
      expect(await payMeanwhile(payment, takeCash)).toBe(false);
      expect(bed.toasts.filter((one) => one.includes('PENDING_SALE'))).toEqual([
        'ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED',
      ]);
      bed.tapToast();
      // The cash stands in the books once and the charge of the card not at all. After the tap the
      // stored payment is gone too, so the till doesn't bring it up again.
      expect([await booked(), TestBed.inject(PendingPayments).list()]).toEqual([[100.05], []]);
    });
});
