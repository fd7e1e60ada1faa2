/*
 * Checks how open checks become tickets, which desks are left out, and how ready times hold still
 * from one reading to the next. The desk cases start from raw records that readSaloonWithDesks
 * reads first. The board cases pass their own now, which makes every age exact.
 */
import { expect, it } from 'vitest';
import { readSaloonWithDesks } from '../../tables/saloons/saloon';
import { deskTickets, readTickets, readyMoments, splitTickets } from './tickets';

const items = [{ _id: 'p', name: 'Çay' }];
/**
 * The fields of the case come last, so that an empty name can replace 'Masa 8'.
 */
const room = (desk: object, type = '') =>
  readSaloonWithDesks({ _id: 's', type, desks: [{ _id: 'd', name: 'Masa 8', status: 2, ...desk }] })!;

// Number 0 is a label too: ?? passes over null and undefined alone, and the text '0' is truthy.
it.each([
  ['an order code', { adisyon: { items, order_code: ' A12 ', number: 7 } }, 'A12'],
  ['the number of the check', { adisyon: { items, number: 0 } }, '0'],
  ['its table', { adisyon: { items } }, 'Masa 8'],
  ['nothing', { name: '', adisyon: { items } }, '-'],
])('a guest finds her order by %s', (_, desk, label) =>
  expect(deskTickets([room(desk)])).toEqual([{ id: 'd', label, ready: false, readyAt: null }]),
);

it.each([
  ['an empty check', { adisyon: { items: [] } }, 0],
  ['a check of which everything was cancelled', { adisyon: { items: [{ ...items[0], canceled: true }] } }, 0],
  ['the order of a platform', { is_getir: true, adisyon: { items } }, 0],
  ['one that has a mark of its own', { is_yemeksepeti: true, adisyon: { items } }, 0],
  ['a check whose lines the room does not tell', { adisyon: { total_price: 45 } }, 1],
])('%s is called: %i', (_, desk, tickets) => expect(deskTickets([room(desk)])).toHaveLength(tickets));

it('leaves the rooms of platforms out', () =>
  expect(deskTickets([room({ adisyon: { items } }, 'trendyol')])).toEqual([]));

it('shows the latest first, and lets it glow for fifteen seconds', () => {
  const now = Date.now();
  const tickets = readTickets(
    [
      { id: 1, label: 'A', ready: true, ready_age_seconds: 15 },
      { id: 2, label: ' ', ready: false },
      { id: 3, label: 'C', ready: true, ready_age_seconds: 14 },
    ],
    now,
  );
  // An age of 15 seconds is 15,000 ms, which is not below the limit, so A no longer glows; C with
  // 14,000 does, and comes first as the younger.
  expect(splitTickets(tickets, readyMoments(tickets, undefined, now), now)).toEqual({
    preparing: [{ id: '2', label: '-' }],
    ready: [
      { id: '3', label: 'C', pulse: true },
      { id: '1', label: 'A', pulse: false },
    ],
  });
});

it('keeps the order of two that were ready in one moment, however the server rounds their ages', () => {
  const read = (now: number, ...ages: (number | null)[]) =>
    readTickets(
      ages.map((age, id) => ({ id, label: id, ready: true, ready_age_seconds: age })),
      now,
    );
  const first = readyMoments(read(0, 10, 10, null), undefined, 0);
  // At 10,000 an age of 21 seconds means -11,000, only 1,000 away from the known -10,000, so the
  // known moment stays. The order without an age keeps the 0 of its first sighting.
  const next = readyMoments(read(10_000, 21, 20, null), first, 10_000);
  expect([...next]).toEqual([...first]);
  // Put back and made again: that is news.
  expect(readyMoments(read(20_000, 1), next, 20_000).get('0')).toBe(19_000);
});
