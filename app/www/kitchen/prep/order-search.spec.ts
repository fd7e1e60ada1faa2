/*
 * Tests when a forgotten search clears itself, with fake timers instead of real waiting. One
 * signal of orders feeds a new orderSearch before each test. Its effects run only when TestBed
 * ticks, so the tests move on through pass.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderSearch, orderSearch } from './order-search';
import { PrepOrder, readPrepOrder } from './prep-order';

const orders = signal<readonly PrepOrder[] | null>(null);
let search: OrderSearch;

/**
 * The first tick lets the effects see new orders and set their timers before the time moves; the
 * second lets them follow what the timers changed.
 */
const pass = (seconds: number) => {
  TestBed.tick();
  vi.advanceTimersByTime(seconds * 1000);
  TestBed.tick();
};
const list = (...ids: string[]) => orders.set(ids.map((_id) => order({ items: [{ name: 'Çay' }] }, _id)));
const order = (record: object, _id = 'a') => readPrepOrder({ _id, ...record })!;
const type = (text: string) => {
  search.touched();
  search.query.set(text);
};

beforeEach(() => {
  vi.useFakeTimers();
  orders.set(null);
  search = TestBed.runInInjectionContext(() => orderSearch(orders));
});

it('ends with the next order once it is forgotten, and not under the hands of somebody', () => {
  type('Bahçe');
  list('a', 'b');
  pass(30);
  // An order that goes away brings no new dish, so the search outlives another thirty seconds.
  list('b');
  pass(30);
  expect(search.query()).toBe('Bahçe');
  list('b', 'c');
  pass(0.1);
  expect(search.query()).toBe('');

  type('Salon');
  list('b', 'c', 'd');
  pass(6);
  // This touch at 6 seconds moves the end from 10 to 16: at 15 the search is still there, at 17 it
  // is gone.
  search.touched();
  pass(9);
  expect(search.query()).toBe('Salon');
  pass(2);
  expect(search.query()).toBe('');
});

it('stays when it began after the last order had come', () => {
  list('a');
  type('Bahçe');
  pass(0);
  list('a', 'b');
  pass(1);
  // Emptying the field sets isNewsHere back to false, so the news of order b does not count
  // against the search for 'Salon'.
  search.query.set('');
  pass(0);
  type('Salon');
  pass(60);
  expect(search.query()).toBe('Salon');
});

const tea = { name: 'Çay', count: 2, iid: '1' };
const soup = { name: 'Çorba', iid: '2' };
const oneTea = (iid: string) => ({ ...tea, count: 1, iid });
// A search ends when a dish of an order counts higher than before. Going from 2 teas to 3 does
// that; 2 teas split into 1 and 1 still add up to 2. A ready order counts as 0, so its teas are
// new once it is to be made again.
it.each<[string, boolean, object, object]>([
  ['orders more', true, { items: [tea] }, { items: [tea, soup] }],
  ['orders the same again', true, { items: [tea] }, { items: [tea, { ...tea, iid: '3' }] }],
  ['orders more of a dish', true, { items: [tea] }, { items: [{ ...tea, count: 3 }] }],
  ['orders something else instead', true, { items: [tea] }, { items: [soup] }],
  ['orders the same after that was ready', true, { items: [tea], ready: true }, { items: [tea] }],
  ['pays for one of two', false, { items: [tea] }, { items: [oneTea('1'), oneTea('3')] }],
  ['voids a dish', false, { items: [tea, soup] }, { items: [soup] }],
  ['gets what was ordered', false, { items: [tea] }, { items: [tea], ready: true }],
])('a table that the kitchen knows %s: a forgotten search ends: %s', (_, isOver, before, after) => {
  orders.set([order(before)]);
  type('Bahçe');
  // Lets the effect note the first orders as known, and takes the last touch well past the ten
  // seconds.
  pass(30);
  orders.set([order(after)]);
  pass(30);
  expect(search.query()).toBe(isOver ? '' : 'Bahçe');
});
