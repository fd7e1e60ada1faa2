import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { customerName, readCustomer } from './customer';
import { CustomerService } from './customer.service';

let bed: ServerBed;
let book: CustomerService;
beforeEach(async () => {
  bed = await serverBed();
  book = TestBed.inject(CustomerService);
});

const names = () => book.customers().map(customerName);
const onAccount = { customer_type: 'cariUser', limit: 10 } as const;

it('shows the customers page by page, each once, also when somebody was added meanwhile', async () => {
  await book.getCustomers(onAccount);
  expect([names().length, book.hasMore()]).toEqual([10, true]);
  await bed.ask('/customer/new', { cari: true, customer: { name: 'Yeni Müşteri' } });
  await book.fetchMore();
  expect(new Set(names()).size).toBe(14);
  expect([names().length, book.hasMore()]).toEqual([14, false]);
});

it('shows what was typed last, also when an older list is still on its way', async () => {
  await bed.control('faults', { path: '/customer/get_customers', kind: 'late-answer', delayMs: 60 });
  const everybody = book.getCustomers(onAccount);
  await book.getCustomers({ ...onAccount, search: 'yılmaz' });
  await everybody;
  expect(names()).toEqual(['Ayşe Yılmaz', 'Mehmet Yılmaz']);
});

it('can be asked again after nobody has answered', async () => {
  await bed.control('faults', { path: '/customer/get_customers', kind: 'refuse' });
  await expect(book.getCustomers(onAccount)).rejects.toThrow();
  expect(book.isLoading()).toBe(false);
  await book.fetchMore();
  expect(names()).toHaveLength(10);
});

it('adds, changes and deletes a customer, and says so', async () => {
  const _id = await book.newCustomer({ ad: 'Can', soyad: 'Su', tel: '5325550199' }, false);
  await book.getCustomers({ search: 'can su' });
  await book.updateCustomer({ _id, soyad: 'Deniz' }, false);
  expect(book.customers()[0]).toMatchObject({ ad: 'Can', soyad: 'Deniz', tel: '5325550199' });
  expect(await book.fetchSingleCustomer(_id)).toMatchObject({ soyad: 'Deniz' });
  await book.deleteCustomer(_id);
  expect(names()).toEqual([]);
  await vi.waitUntil(() => book.total() > 0);
  expect(bed.toasts).toEqual(['NEW', 'UPDATE', 'DELETE'].map((what) => `CUSTOMERS.TOAST.${what}_SUCCESS`));
});

it.each([
  ['a company', { musteri_tipi: 'tuzel', sirket: 'Kule A.Ş.', ad: 'Ali' }, 'Kule A.Ş.'],
  [
    'a person at a company',
    { musteri_tipi: 'gercek', sirket: 'Kule A.Ş.', ad: 'Ali', soyad: 'Can' },
    'Ali Can',
  ],
  ['an older record', { name: 'Ali Can' }, 'Ali Can'],
  ['a caller', { name: '-', phone: 5325550101 }, '5325550101'],
  ['nobody knows who', {}, '-'],
])('names %s', (_, fields, name) => expect(customerName(readCustomer({ _id: '1', ...fields })!)).toBe(name));
