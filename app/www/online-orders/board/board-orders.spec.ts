/*
 * Checks what the board makes of a list of orders: which lane each one falls into and in what
 * sequence, which step comes next for it, and which orders a search or filter leaves. Platform
 * orders and orders from guests' phones go through the same filter, so ids() reads the key of
 * either kind.
 */
import { expect, it } from 'vitest';
import { OnlineOrder, stepOf } from '../../checks/platforms/online-order';
import { nextStepOf } from '../next-step';
import { sampleItem, sampleOrder } from '../testing/sample-orders';
import { readGuestOrder } from '../store/guest-order';
import { BoardOrder, filterOrders, isGuestOrder, lanesOf } from './board-orders';

/**
 * The text has no zone, so the time is local and becomes UTC afterwards. The day boundary at five
 * is thus tested by the clock of the place.
 */
const at = (day: number, time: string) =>
  new Date(`2026-03-${String(day).padStart(2, '0')}T${time}`).toISOString();
const order = (notificationId: string, createdAt: string, more: Partial<OnlineOrder> = {}) =>
  sampleOrder({ notificationId, createdAt, ...more });

const ids = (orders: readonly BoardOrder[]) =>
  orders.map((order) => (isGuestOrder(order) ? order.id : order.notificationId));

// At 04:59 on the 12th the business day is still the one that began on the 11th at 05:00:
// "morning" is just inside, "before" a minute too early. One minute later both are gone.
it.each([
  ['04:59', ['late', 'morning']],
  ['05:00', []],
])('at %s the finished orders of the business day are on the board, the last one first', (time, done) => {
  const orders = [
    order('morning', at(11, '05:00'), { status: 3 }),
    order('before', at(11, '04:59'), { status: 3 }),
    order('late', at(12, '02:00'), { status: -1 }),
    order('second', at(10, '12:00'), { status: 2 }),
    order('first', at(9, '12:00'), { status: 1, isReady: true }),
  ];
  const lanes = lanesOf(orders, Date.parse(at(12, time)));
  expect(ids(lanes.done)).toEqual(done);
  // Orders on the road stay whatever their day, the oldest first, though the input has them the
  // other way round. Status 1 with isReady belongs here as well as status 2.
  expect(ids(lanes.road)).toEqual(['first', 'second']);
});

it.each([
  ['an unaccepted order', {}, true, 'accept'],
  ['one whose time has run out', { expiresAt: at(1, '12:00') }, true, null],
  ['one in the kitchen', { status: 1 }, true, 'prepare'],
  ['one in the kitchen, where the platform knows no "ready"', { status: 1 }, false, 'dispatch'],
  [
    'one that the platform’s courier fetches',
    { status: 1, isReady: true, isPlatformCourier: true },
    true,
    null,
  ],
  ['one on its way', { status: 2 }, true, 'deliver'],
] as const)('%s', (_, patch, canPrepare, next) => {
  // The patch goes over a sample order that is unaccepted by itself. With canPrepare false, status
  // 1 skips "prepare" and leads straight to "dispatch".
  const one = sampleOrder(patch);
  expect(nextStepOf(one, stepOf(one), canPrepare)).toBe(next);
});

it('finds orders as people type them', () => {
  const orders = [
    order('a', at(1, '12:00'), { customer: { id: '', name: 'Işıl Öz', phone: '' }, restName: 'Moda' }),
    order('b', at(1, '12:00'), {
      platform: 'fuudy',
      items: [sampleItem({ name: 'Künefe' })],
      restName: 'Merkez',
    }),
  ];
  const phone = {
    _id: 'c',
    tablino: { desk_name: 'Masa 4', room_name: 'Teras' },
    adisyon: { items: [{ name: 'Künefe' }] },
  };
  const all = [...orders, readGuestOrder(phone)!];
  // An empty string leaves its filter open, so a call names just what it narrows. Filters add up:
  // "künefe" fits b and c, but neither comes from deliveryhero.
  const find = (filter: object) => ids(filterOrders(all, { search: '', source: '', branch: '', ...filter }));
  // The space in front, capitals and Turkish letters do not count: "isil OZ" finds "Işıl Öz".
  expect(find({ search: ' isil OZ' })).toEqual(['a']);
  expect(find({ search: 'KUNEFE' })).toEqual(['b', 'c']);
  expect(find({ search: 'künefe', source: 'deliveryhero' })).toEqual([]);
  expect(find({ source: 'phones' })).toEqual(['c']);
  expect(find({ search: 'teras' })).toEqual(['c']);
  expect(find({ branch: 'Moda' })).toEqual(['a']);
});
