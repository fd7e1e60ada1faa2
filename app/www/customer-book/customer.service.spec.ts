import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { whileTimeFlies } from '../core/testing/fast-time';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { ConfirmService } from '../shell/window/confirm.service';
import { Customer, customerName, readCustomer } from './customer';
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

async function remove(customer: Customer | null, isSure = true, text?: string): Promise<boolean> {
  const isGone = book.deleteCustomer(customer!);
  const confirm = TestBed.inject(ConfirmService);
  await vi.waitFor(() => expect(confirm.question()).toMatchObject({ text }));
  confirm.answer(isSure);
  return isGone;
}

const can = { ad: 'Can', soyad: 'Su', name: 'Can Su', tel: '5325550199' };

it('adds, changes and deletes a customer, and says so', async () => {
  const added = await book.newCustomer(can, true);
  const { _id } = added!;
  await bed.control('faults', { method: 'POST', path: '/customer/update', kind: 'lose-answer' });
  await Promise.all([
    book.updateCustomer(_id, (newest) => ({ ...newest, soyad: 'Deniz' })),
    book.updateCustomer(_id, (newest) => ({ ...newest, note: 'VIP' })),
  ]);
  expect(await book.fetchSingleCustomer(_id)).toMatchObject({
    ...can,
    soyad: 'Deniz',
    note: 'VIP',
    customerType: 'cariUser',
  });
  expect(await remove(added)).toBe(true);
  expect((await book.findCustomers({ search: 'can' }, 0)).rows).toEqual([]);
  await vi.waitUntil(() => book.total());
  expect(bed.toasts).toEqual(
    ['NEW', 'UPDATE', 'UPDATE', 'DELETE'].map((what) => `CUSTOMERS.TOAST.${what}_SUCCESS`),
  );
});

const write = { method: 'POST', path: '/customer/new' };

it.each<[string, object[], string[], number]>([
  ['the answer gets lost', [{ ...write, kind: 'lose-answer' }], ['NEW_SUCCESS'], 2],
  ['the server takes its time', [{ ...write, kind: 'late-answer', delayMs: 60_000 }], ['NEW_SUCCESS'], 2],
  ['the request does not arrive', [{ ...write, kind: 'refuse' }], ['SAVE_FAILED'], 1],
  [
    'nobody says what became of it',
    [
      { ...write, kind: 'lose-answer' },
      { path: '/customer/get_customers', after: 1, kind: 'refuse', times: 99 },
    ],
    ['SAVE_UNKNOWN'],
    2,
  ],
])('adds a namesake once, who is not the one of before: %s', async (_, faults, said, count) => {
  const { inserted_id: before } = await bed.ask('/customer/new', { customer: can, cari: true });
  for (const fault of faults) await bed.control('faults', fault);
  const added = await whileTimeFlies(() => book.newCustomer(can, true).catch(() => null), 95);
  await bed.control('faults', undefined, 'DELETE');
  const others = (await book.findCustomers({ search: 'can su' }, 0)).rows.filter(({ _id }) => _id !== before);
  expect(others).toHaveLength(count - 1);
  expect(added?._id).toBe(said[0] === 'NEW_SUCCESS' ? others[0]!._id : undefined);
  expect(bed.toasts).toEqual(said.map((what) => `CUSTOMERS.TOAST.${what}`));
});

it.each([
  ['one fits', 1],
  ['nobody does', 0],
  ['two do', 2],
])('looks for a new customer whose id the server keeps to itself: %s', async (_, count) => {
  await bed.ask('/customer/new', { customer: can, cari: true });
  const find = book.findCustomers.bind(book);
  vi.spyOn(book, 'findCustomers').mockImplementationOnce(async (...query) => {
    const before = await find(...query);
    for (let i = 0; i < count; i++) await bed.ask('/customer/new', { customer: can, cari: true });
    await bed.control('faults', { ...write, status: 200, body: { status: true } });
    return before;
  });
  const added = await book.newCustomer(can, true);
  expect(added).toEqual(count === 1 ? expect.objectContaining({ ...can, _id: expect.any(String) }) : null);
  expect(bed.toasts).toEqual(['CUSTOMERS.TOAST.NEW_SUCCESS']);
});

it('says why a customer stays, and takes one for deleted whom another till has deleted', async () => {
  const [kept, other] = (await book.findCustomers({ customer_type: 'cariUser' }, 0)).rows as [
    Customer,
    Customer,
  ];
  // Since the list was read, a check was closed on this account.
  await bed.ask('/customer/update', { customer: { _id: kept._id, total_debt: 150 }, cari: true });
  const owes = 'CUSTOMERS.DELETE_OWES';
  expect(await remove({ ...kept, total_debt: 0 }, false, owes)).toBe(false);
  const no = { status: false, message: 'Açık borcu var' };
  await bed.control('faults', { method: 'POST', path: '/customer/delete', status: 200, body: no });
  expect(await remove(kept, true, owes)).toBe(false);
  await bed.control('faults', { method: 'POST', path: '/customer/delete', status: 200 });
  expect(await remove(kept, true, owes)).toBe(false);
  await bed.ask('/customer/delete', { customer_id: other._id });
  expect(await remove(other)).toBe(true);
  expect(bed.toasts).toEqual([
    'Açık borcu var',
    ...['FAILED', 'SUCCESS'].map((end) => `CUSTOMERS.TOAST.DELETE_${end}`),
  ]);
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
