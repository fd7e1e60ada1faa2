/*
 * Plays the automations for platform orders through time that runs fast, against a test server and
 * a played order service. Most tests set the business's settings, show an order, let a session run
 * for some seconds and compare what was asked of the order service. Branch opening is called
 * directly with a chosen time, and the polls are read from the server's list of requests.
 * Everything is built anew before each test, so nothing asked in one test counts in the next.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OnlineOrder, OnlineOrderStatus, PlatformRestaurant } from '../../checks/platforms/online-order';
import { RestSettings } from '../../core/session/session-records';
import { SERVER_CLOCK } from '../../core/session/server-clock';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { PlatformDesks } from '../desks/platform-desks';
import { PlayedOrders, sampleOrder } from '../testing/sample-orders';
import { AutoOpen } from './auto-open';
import { OrderAutomations } from './order-automations';

let bed: ServerBed;
let orders: PlayedOrders;

beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  orders = new PlayedOrders();
  TestBed.configureTestingModule({ providers: [orders.provider] });
  bed = await serverBed();
});

/**
 * Negative minutes lie ahead: minutesAgo(-14) is a moment 14 minutes from now.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
/**
 * One short session. The tick flushes the effect that follows the orders, and ending the session
 * stops the repeated tasks before the test goes on to compare.
 */
const run = (seconds: number) =>
  whileTimeFlies(async () => {
    TestBed.inject(OrderAutomations).sessionStarted();
    TestBed.tick();
    await new Promise((done) => setTimeout(done, seconds * 1000));
    TestBed.inject(OrderAutomations).sessionEnded();
  });

/**
 * The minutes come as text, so the automation has to read '15' as a number.
 */
const isReadyAfter15 = { deliveryhero_otomatik_hazir: true, deliveryhero_otomatik_hazir_dakika: '15' };
const accepted = (minutes: number): Partial<OnlineOrder> => ({
  status: OnlineOrderStatus.accepted,
  acceptedAt: minutesAgo(minutes),
  deskId: 'd',
});

// Each row holds a title, what differs from the sample order, the settings and the expected asks.
// The pre-orders stand on either side of the 15 minutes: wanted in 14 they are called ready,
// wanted in 16 they are not, though the latter was accepted 30 minutes ago.
it.each<[string, Partial<OnlineOrder>, RestSettings, string[]]>([
  ['accepts where the business takes every order', {}, { deliveryhero_otomatik_onay: true }, ['accept n1']],
  ['leaves it to people where the switch is no plain yes', {}, { deliveryhero_otomatik_onay: '1' }, []],
  ['accepts nothing too late', { expiresAt: minutesAgo(1) }, { deliveryhero_otomatik_onay: true }, []],
  ['calls an order ready after its time', accepted(15), isReadyAfter15, ['prepare n1']],
  ['and neither before nor long after it', accepted(130), isReadyAfter15, []],
  ['nor while nobody knows when it was accepted', { ...accepted(15), acceptedAt: '' }, isReadyAfter15, []],
  [
    'calls a pre-order ready shortly before it is wanted',
    { ...accepted(600), scheduledAt: minutesAgo(-14) },
    isReadyAfter15,
    ['prepare n1'],
  ],
  [
    'and not hours before',
    { ...accepted(30), createdAt: minutesAgo(600), scheduledAt: minutesAgo(-16) },
    isReadyAfter15,
    [],
  ],
])('%s', async (_, order, settings, asked) => {
  bed.set(settings);
  orders.show(sampleOrder(order));
  await run(4);
  // Asks for a desk are left out, since these rows are only about accepting and preparing.
  expect(orders.asked.filter((one) => !one.startsWith('desk'))).toEqual(asked);
});

// Both orders were accepted 780 minutes, or 13 hours, ago. What differs is when they were wanted:
// 10 minutes ago the table is fresh, 780 minutes ago it has stood all that time.
it.each([
  ['closes the table of a pre-order that was accepted 13 hours before its delivery', 10, 1],
  ['leaves a table to people that has stood for 13 hours', 780, 0],
])('%s', async (_, wantedBefore, times) => {
  const close = vi.spyOn(TestBed.inject(PlatformDesks), 'closeByItself').mockResolvedValue(true);
  const isDelivered = { status: OnlineOrderStatus.completed, isPlatformCourier: true };
  orders.show(sampleOrder({ ...accepted(780), ...isDelivered, scheduledAt: minutesAgo(wantedBefore) }));
  await run(4);
  expect(close).toHaveBeenCalledTimes(times);
});

it('accepts what is still in time on a till whose clock is an hour ahead', async () => {
  // The offset is in seconds. By the till's clock the order ran out 55 minutes ago, but that clock
  // is 60 minutes ahead, so 5 minutes are left.
  localStorage.setItem(SERVER_CLOCK, '-3600');
  bed.set({ deliveryhero_otomatik_onay: true });
  orders.show(sampleOrder({ expiresAt: minutesAgo(55) }));
  await run(4);
  expect(orders.asked).toContain('accept n1');
});

it('leaves an order to the till that accepts it, until that one fails', async () => {
  const claim = { notification_id: 'n1', action: 'accept' };
  // Claims the order as another till would, before this one looks at it.
  await bed.ask('/online-orders/action/claim', claim);
  bed.set({ deliveryhero_otomatik_onay: true });
  orders.show(sampleOrder());
  await whileTimeFlies(async () => {
    TestBed.inject(OrderAutomations).sessionStarted();
    // Longer than the 20 s between two rounds, so that at least one round falls into each wait.
    await new Promise((done) => setTimeout(done, 22_000));
    expect(orders.asked).toEqual([]);
    await bed.ask('/online-orders/action/release', claim);
    await new Promise((done) => setTimeout(done, 22_000));
    TestBed.inject(OrderAutomations).sessionEnded();
  });
  expect(orders.asked).toContain('accept n1');
});

it('does not press a platform that refuses', async () => {
  bed.set({ deliveryhero_otomatik_onay: true });
  orders.refused = 'accept';
  orders.show(sampleOrder());
  // Leaves room for the pass at the start and the round after 20 s. The exact list shows that it
  // was not pressed more often than twice.
  await run(30);
  expect(orders.asked).toEqual(['accept n1', 'accept n1']);
});

it('opens a closed branch once, in the first minutes of its day, and none that somebody has closed since', async () => {
  bed.set({ fuudy_otomatik_ac: true });
  const rest = { platform: 'fuudy', workingHours: { start: '9:00', end: '22:00' } } as PlatformRestaurant;
  const [closed, open] = [
    { ...rest, id: 'closed', isOpen: false },
    { ...rest, id: 'open', isOpen: true },
  ];
  // A time without a zone is read as local time, as the working hours are meant.
  const at = async (time: string) => TestBed.inject(AutoOpen).run(new Date(`2026-12-23T${time}`));
  orders.rests.set([closed, open]);
  // The opening fails, so the branch stays closed and would be asked for again at 09:09 if
  // attempts were not remembered.
  orders.refused = 'OPEN';
  await at('08:59');
  expect(orders.asked).toEqual([]);
  await at('09:00');
  orders.rests.set([closed, { ...open, isOpen: false }]);
  await at('09:09');
  expect(orders.asked).toEqual(['OPEN closed']);
  // A new day, but ten minutes after the start is too late to open anything.
  await TestBed.inject(AutoOpen).run(new Date('2026-12-24T09:10'));
  expect(orders.asked).toEqual(['OPEN closed']);
});

it('has the server look for orders, less often while that fails', async () => {
  // Only Fuudy may be polled: 'true' as text does not count as switched on, and Trendyol's poller
  // is off.
  bed.set({ fuudy: true, reztoran_entegrasyon: 'true', trendyol: true, trendyol_poller: false });
  const poll = { method: 'POST', path: '/fuudy/orders/poll' };
  await bed.control('faults', { ...poll, status: 200, body: { status: true, data: { created: 2 } } });
  // The first poll finds two orders, which explains the single refresh below, and the later ones
  // fail. At a steady 15 s there would be five polls within 66 s, at 5, 20, 35, 50 and 65; with
  // the longer pause there are three, at 5, 20 and 50.
  await bed.control('faults', { ...poll, status: 500, times: 9 });
  await run(66);
  const asked = await bed.control<{ path: string }[]>('requests');
  const polls = asked.map(({ path }) => path).filter((path) => path.endsWith('/poll'));
  // After 5 s, after 15 s more, and after twice as long.
  expect(polls).toEqual(Array(3).fill('/fuudy/orders/poll'));
  expect(orders.asked).toEqual(['refresh']);
});
