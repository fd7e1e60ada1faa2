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

const find = async (search = '', skip = 0) => {
  const { rows, hasMore } = await book.findCustomers({ search, customer_type: 'cariUser' }, skip);
  return { names: rows.map(customerName), hasMore };
};

it('finds customers page by page, and by what they are called', async () => {
  expect(await find()).toMatchObject({ names: { length: 10 }, hasMore: true });
  expect(await find('', 10)).toMatchObject({ names: { length: 4 }, hasMore: false });
  expect(await find(' yılmaz ')).toEqual({ names: ['Ayşe Yılmaz', 'Mehmet Yılmaz'], hasMore: false });
});

it('adds, changes and deletes a customer, and says so', async () => {
  const _id = await book.newCustomer({ ad: 'Can', soyad: 'Su', tel: '5325550199' }, false);
  await book.updateCustomer({ _id, soyad: 'Deniz' }, false);
  expect(await book.fetchSingleCustomer(_id)).toMatchObject({ ad: 'Can', soyad: 'Deniz', tel: '5325550199' });
  await book.deleteCustomer(_id);
  expect((await book.findCustomers({ search: 'can' }, 0)).rows).toEqual([]);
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
