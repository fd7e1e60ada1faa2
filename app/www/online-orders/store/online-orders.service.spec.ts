/*
 * Plays a till that sells on delivery platforms, with the server of the test bed standing in for
 * them. A platform is switched on with `sellAt`, `order` places an order there and reads it into
 * the store, and `now` looks it up again after each change. Most of the cases turn on answers that
 * are lost, late or refused: the store shows a step at once, then reads the platform to decide
 * whether the step stands. Tests of the regular readings call `sessionStarted`, let time run fast
 * and end the session afterwards, since its timers would go on otherwise.
 */
import { WritableSignal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { OnlineOrder, stepOf } from '../../checks/platforms/online-order';
import { ORDER_PLATFORMS, OrderPlatform } from '../../checks/platforms/platforms';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { OnlineOrdersService } from './online-orders.service';

let bed: ServerBed;
let store: OnlineOrdersService;
beforeEach(async () => {
  bed = await serverBed();
  store = TestBed.inject(OnlineOrdersService);
});

async function sellAt(...platforms: OrderPlatform[]): Promise<void> {
  for (const platform of platforms) bed.set(await bed.control(`platforms/${platform}`, { on: true }));
}
/**
 * The reading has to end before the lookup, or the store would not know the new order yet.
 */
const order = async (platform: OrderPlatform, wishes: object = {}): Promise<OnlineOrder> => {
  const { id } = await bed.control<{ id: string }>(`platforms/${platform}/order`, wishes);
  await store.refreshNow();
  return now(id);
};
/**
 * Orders are replaced by changed copies, so one kept from earlier goes on showing its old step.
 * The `!` hides that an unknown id gives undefined.
 */
const now = (id: string) => store.orders().find(({ notificationId }) => notificationId === id)!;
const wishes = { order: [[2, 'Ayran']], guest: 'Ayşe Demir', note: 'Zili çalmayın', discount: 10 };

/** The words in which a platform hears of each step. The others go by the address alone. */
const words: Partial<Record<OrderPlatform, string[]>> = {
  deliveryhero: ['order_accepted', 'prepared', 'picked_up', 'delivered'],
  trendyol: ['Picking', 'Invoiced', 'Shipped', 'Delivered'],
  migrosyemek: ['Approved', 'Prepared', 'Delivery', 'Completed'],
};

it.each(ORDER_PLATFORMS)('takes an order of %s from the first bell to the door', async (platform) => {
  await sellAt(platform);
  const placed = await order(platform, wishes);
  expect(placed).toMatchObject({
    platform,
    note: 'Zili çalmayın',
    customer: { name: 'Ayşe Demir', phone: expect.stringMatching('5321112233') },
    total: 150,
    payment: { isPaidOnline: true },
  });
  // Summed up, so that one line of two and two lines of one both pass.
  expect(placed.items.reduce((sum, { count }) => sum + count, 0)).toBe(2);
  expect(placed.items[0]!.printer).not.toBe('');
  const { notificationId: id } = placed;

  const steps = [stepOf(placed)];
  for (const step of ['accept', 'prepare', 'dispatch', 'complete'] as const) {
    // Without a step for ready, `prepare` would answer `ok: false` and send nothing.
    if (step === 'prepare' && !store.canPrepare(platform)) continue;
    expect(await store[step](now(id))).toEqual({ ok: true, message: '' });
    // The till's own mark still lies over what is read here, as it stays for at least 90 s. What
    // the platform was really told is checked below, by the requests sent.
    await store.refreshNow();
    steps.push(stepOf(now(id)));
  }
  const ready = store.canPrepare(platform) ? ['ready'] : [];
  expect(steps).toEqual(['new', 'preparing', ...ready, 'onTheWay', 'done']);
  const sent = (await bed.control<{ method: string; body: Record<string, string> }[]>('requests'))
    .filter(({ method }) => method === 'PUT')
    .map(({ body }) => body);
  if (words[platform]) expect(sent.map(({ status }) => status)).toEqual(words[platform]);
  const [number] = placed.code.split(' ');
  // Some bodies name the order by `orderToken` instead of `order_id`; the default lets one check
  // serve both.
  for (const { orderToken, order_id = orderToken } of sent) expect(String(order_id)).toContain(number);

  const desk = await store.openDesk(now(id));
  expect(desk).toBeTruthy();
  // The first call has written the desk into the order, and a second one must lead to the same
  // desk rather than open another.
  expect([await store.openDesk(now(id)), now(id).deskId]).toEqual([desk, desk]);
});

describe('an accepted order', () => {
  beforeEach(() => sellAt('trendyol'));
  const accepting = { method: 'PUT', path: '/trendyol/order/accept' };

  it.each([
    ['whose answer got lost', { kind: 'lose-answer' }, true],
    ['that another till had accepted', null, true],
    ['that never arrived', { kind: 'refuse' }, false],
    [
      'that the platform refuses',
      { kind: 'answer', status: 200, body: { status: false, message: 'Kapalı' } },
      false,
    ],
  ])('%s', async (_, fault, ok) => {
    const placed = await order('trendyol');
    if (fault) await bed.control('faults', { ...accepting, ...fault });
    else await bed.control(`platform-orders/${placed.notificationId}`, { step: 'accept' });
    const result = store.accept(placed);
    // Holds before anything is awaited: with no earlier step under way, `accept` sets its mark in
    // the same turn. Only the answer, or the reading after a failure, decides whether the mark
    // stays.
    expect([store.isPending(placed.notificationId), stepOf(now(placed.notificationId))]).toEqual([
      true,
      'preparing',
    ]);
    expect((await result).ok).toBe(ok);
    expect(store.isPending(placed.notificationId)).toBe(false);
    expect(stepOf(now(placed.notificationId))).toBe(ok ? 'preparing' : 'new');
  });

  it('is accepted once by two taps, and stays so while the platform still tells otherwise', async () => {
    const placed = await order('trendyol');
    const late = { path: '/trendyol/orders', kind: 'late-answer', delayMs: 300 };
    await bed.control('faults', late);
    const before = store.refreshNow();
    // The first request came from `order`, the second is the reading just begun. The taps must
    // come after it has reached the server, so that its late answer still shows the order as not
    // accepted.
    await vi.waitFor(async () => {
      const asked = await bed.control<{ path: string }[]>('requests');
      expect(asked.filter(({ path }) => path === late.path)).toHaveLength(2);
    });
    // The second tap finds the same step under way and gets the promise of the first, so both end
    // alike.
    const taps = await Promise.all([store.accept(placed), store.accept(placed)]);
    await before;
    expect([...taps.map(({ ok }) => ok), stepOf(now(placed.notificationId))]).toEqual([
      true,
      true,
      'preparing',
    ]);
  });
});

it('keeps an accepted order so until the platform, asked later, tells otherwise', async () => {
  await sellAt('trendyol');
  const { notificationId: id } = await order('trendyol');
  const path = '/trendyol/orders';
  const before = await bed.ask(path);
  await whileTimeFlies(async () => {
    await store.accept(now(id));
    // Readings fail from here on. The mark is due for a look after 90 s, but as the platform could
    // not be asked since, it is kept and looked at again every 5 s. So it still holds at 100 s.
    await bed.control('faults', { path, times: 100 });
    await new Promise((done) => setTimeout(done, 100_000));
    expect(stepOf(now(id))).toBe('preparing');
    await bed.control('faults', undefined, 'DELETE');
    await bed.control('faults', { path, kind: 'answer', status: 200, body: { status: true, data: before } });
    // This reading is asked after the 90 s are over, so its answer counts. The next look, at most
    // 5 s away, removes the mark, and the 6 s below leave room for it.
    await store.refreshNow();
    await new Promise((done) => setTimeout(done, 6_000));
    expect(stepOf(now(id))).toBe('new');
  }, 120);
});

it('shows as cancelled what was rejected, though the answer got lost and the platform lists it no more', async () => {
  await sellAt('trendyol');
  const placed = await order('trendyol');
  await bed.control('faults', { method: 'PUT', path: '/trendyol/order/reject', kind: 'lose-answer' });
  const none = { kind: 'answer', status: 200, body: { status: true, data: [] } };
  // The platform lists nothing in the readings that follow. An order that was known and is now
  // gone counts as rejected, unless the platform said no in words, and the mark keeps it visible
  // as cancelled.
  await bed.control('faults', { path: '/trendyol/orders', ...none, times: 9 });
  expect((await store.reject(placed, { id: '621', text: 'Ürün yok' })).ok).toBe(true);
  expect([store.isPending(placed.notificationId), stepOf(now(placed.notificationId))]).toEqual([
    false,
    'cancelled',
  ]);
});

describe('reading', () => {
  it('keeps what is known of a platform that does not answer, and says so', async () => {
    await sellAt('trendyol', 'fuudy');
    await Promise.all([order('trendyol'), order('fuudy')]);
    await bed.control('faults', { path: '/trendyol/orders' });
    // Placing this order reads the other platform too, and that reading meets the fault. The order
    // known from there stays, beside two of fuudy.
    await order('fuudy');
    const seen = () => store.orders().map(({ platform }) => platform);
    expect(seen()).toEqual(['trendyol', 'fuudy', 'fuudy']);
    expect(store.degradedPlatforms()).toMatchObject([{ platform: 'trendyol', ok: false }]);
    await store.refreshNow();
    expect(store.degradedPlatforms()).toEqual([]);
  });

  const asked = async () =>
    (await bed.control<{ path: string }[]>('requests')).filter(({ path }) => path === '/trendyol/orders')
      .length;

  it('keeps the open orders of a platform that is switched off, until they are finished', async () => {
    await sellAt('trendyol');
    const { notificationId: id } = await order('trendyol');
    // Thirteen hours old: where the platform is switched off, the list below must leave this one
    // out.
    await order('trendyol', { createdAt: new Date(Date.now() - 13 * 3_600_000).toISOString() });
    bed.set({ trendyol: false });
    bed.reload();
    // The reload starts the app afresh, so the store from before it must not be used any longer.
    store = TestBed.inject(OnlineOrdersService);
    const read = await whileTimeFlies(async () => {
      store.sessionStarted();
      await vi.waitFor(() => expect(store.orders()).toMatchObject([{ notificationId: id }]));
      expect([store.isPlatformActive('trendyol'), store.rests()]).toEqual([false, []]);
      await bed.control('faults', { path: '/trendyol/orders' });
      await store.refreshNow();
      // A platform that is switched off is not reported as troubled, even when its reading has
      // just failed.
      expect(store.degradedPlatforms()).toEqual([]);
      for (const step of ['accept', 'complete'] as const)
        expect(await store[step](now(id))).toMatchObject({ ok: true });
      // Lets the check that follows a step by 2 s pass first, so that it is not counted. In the
      // five minutes after that, with nothing left open, no further reading may come.
      await new Promise((done) => setTimeout(done, 10_000));
      const before = await asked();
      await new Promise((done) => setTimeout(done, 300_000));
      return (await asked()) - before;
    }, 400);
    expect([read, stepOf(now(id))]).toEqual([0, 'done']);
    store.sessionEnded();
  });

  it('asks a platform that is switched off once for what it has left open', async () => {
    await sellAt('trendyol');
    bed.set({ trendyol: false });
    await whileTimeFlies(async () => {
      store.sessionStarted();
      await new Promise((done) => setTimeout(done, 300_000));
    }, 400);
    store.sessionEnded();
    // Nothing was open there, so the single reading at the start has to do for the whole five
    // minutes.
    expect(await asked()).toBe(1);
  });

  it('drops an answer that a newer one has overtaken', async () => {
    await sellAt('trendyol');
    await order('trendyol');
    await bed.control('faults', { path: '/trendyol/orders', kind: 'late-answer', delayMs: 200 });
    const early = store.refreshNow();
    // Gives the first reading time to leave. Its answer takes 200 ms and so comes after that of
    // the reading within `order`, which already knows both orders.
    await new Promise((done) => setTimeout(done, 50));
    await order('trendyol');
    await early;
    expect(store.orders()).toHaveLength(2);
  });

  it.each([
    ['within 20 s while the server can tell nothing', false, 20],
    ['within two minutes when the server has not told', true, 120],
  ])('finds a new order %s', async (_, isConnected, seconds) => {
    const { connected } = TestBed.inject(PrimarySocketService);
    (connected as WritableSignal<boolean>).set(isConnected);
    await sellAt('trendyol');
    const taken = await whileTimeFlies(async () => {
      store.sessionStarted();
      // The first reading must be over, or it could pick up the new order itself and the time
      // measured would mean nothing.
      await vi.waitUntil(() => !store.syncing());
      await bed.control('platforms/trendyol/order', {});
      const start = Date.now();
      while (!store.orders().length) await new Promise((done) => setTimeout(done, 1000));
      return (Date.now() - start) / 1000;
    }, 200);
    store.sessionEnded();
    // Leaves room for the coarse steps of fast time: 20 s passes between 5 and 35 s, two minutes
    // between 105 and 135 s.
    expect(Math.abs(taken - seconds)).toBeLessThan(15);
    expect(store.orders()).toEqual([]);
  });
});

it('closes a branch, also when the answer gets lost, and tells when the platform leaves it open', async () => {
  await sellAt('deliveryhero');
  // Called without a platform, this reads the branches as well; there would be no branch to set
  // otherwise.
  store.refresh();
  await vi.waitFor(() => expect(store.rests()).toMatchObject([{ isOpen: true }]));
  const setting = { method: 'PUT', path: '/deliveryhero/rest/status/set' };
  const set = (state: string) => store.setRestStatus(store.rests()[0]!, state);
  await bed.control('faults', { ...setting, kind: 'lose-answer' });
  // No answer came, but the branch is read afterwards and found closed, which counts as done.
  expect([(await set('CLOSED')).ok, store.rests()[0]!.isOpen]).toEqual([true, false]);
  // The platform answers without an error and yet reports the branch as closed, so the store has
  // to judge by the state and not by the status 200.
  await bed.control('faults', { ...setting, status: 200, body: { data: { availabilityState: 'CLOSED' } } });
  expect(await set('OPEN')).toMatchObject({ ok: false, message: expect.stringContaining('REST_NOT_OPENED') });
});

it('follows how a branch is while a screen shows it', async () => {
  await sellAt('deliveryhero');
  const rests = () => store.rests().map(({ isOpen }) => isOpen);
  await whileTimeFlies(async () => {
    store.sessionStarted();
    store.retain();
    await vi.waitFor(() => expect(rests()).toEqual([true]));
    // Closes the branch on the server without the store, which can learn of it just by reading
    // again. While a screen is retained, that has to happen within 40 s.
    await bed.ask(
      '/deliveryhero/rest/status/set',
      { remote_id: 'ys-galata', availabilityState: 'CLOSED' },
      'PUT',
    );
    const start = Date.now();
    while (rests()[0]) await new Promise((done) => setTimeout(done, 1000));
    expect(Date.now() - start).toBeLessThan(40_000);
  });
  store.sessionEnded();
});

it('waits 25 s for a platform, and then looks itself', async () => {
  await sellAt('fuudy');
  const placed = await order('fuudy');
  await bed.control('faults', { method: 'PUT', path: '/fuudy/order/accept', kind: 'late-answer' });
  // The store stops waiting, reads the order and finds it accepted, so the step counts as done
  // although its answer never came in time.
  expect(await whileTimeFlies(() => store.accept(placed))).toEqual({ ok: true, message: '' });
  await bed.control('faults', undefined, 'DELETE');
});
