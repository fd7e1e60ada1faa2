import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderSearch, orderSearch } from './order-search';
import { PrepOrder, readPrepOrder } from './prep-order';

const orders = signal<readonly PrepOrder[] | null>(null);
let search: OrderSearch;

const pass = (seconds: number) => {
  TestBed.tick();
  vi.advanceTimersByTime(seconds * 1000);
  TestBed.tick();
};
const list = (...ids: string[]) => orders.set(ids.map((_id) => readPrepOrder({ _id })!));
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
  list('b');
  pass(30);
  expect(search.query()).toBe('Bahçe');
  list('b', 'c');
  pass(0.1);
  expect(search.query()).toBe('');

  type('Salon');
  list('b', 'c', 'd');
  pass(6);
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
  search.query.set('');
  pass(0);
  type('Salon');
  pass(60);
  expect(search.query()).toBe('Salon');
});
