import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { idOf } from '../../../local-server/ids';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { CustomerGelir } from './customer-gelir';
import { CustomerGelirs } from './customer-gelirs';

const customer = idOf('customer', 10);
let bed: ServerBed;
let gelirs: CustomerGelirs;
let debt: CustomerGelir;

beforeEach(async () => {
  bed = await serverBed();
  gelirs = TestBed.inject(CustomerGelirs);
  for (const guest of [customer, idOf('customer', 11)]) {
    const { _id } = await bed.control<{ _id: string }>('guests/order', {
      desk: 'Masa 2',
      order: [[2, 'Ayran']],
    });
    await bed.ask('/table/pay_cari', { desk_id: _id, cari_user_id: guest });
  }
  [debt] = await gelirs.fetchCustomerGelirs(customer);
});

it('shows a customer what was written on the account', async () => {
  expect(await gelirs.fetchCustomerGelirs(customer, { cari_only: true })).toHaveLength(1);
  expect(debt).toMatchObject({ desk_name: 'Masa 2', total_price: 150, is_cari_order: true, is_paid: false });
  expect(await gelirs.fetchCustomerGelirs(customer, { date_to: '2020-01-01' })).toEqual([]);
});

it('knows of a debt that another till has collected', async () => {
  const isOwed = () => gelirs.isOwed(customer, debt._id, debt.closed_at);
  expect([await isOwed(), gelirs.collected().size]).toEqual([true, 0]);
  const payments = [{ method_index: 0, amount: 150 }];
  await bed.ask('/customer/pay_gelir', { gelir_id: debt._id, payments });
  expect([await isOwed(), gelirs.collected().has(debt._id)]).toEqual([false, true]);
});

it('finds a debt behind a page of what a firm has eaten that day', async () => {
  const others = Array.from({ length: 50 }, (_, i) => ({ ...debt, _id: `other ${i}` }));
  const ask = vi.spyOn(gelirs, 'fetchCustomerGelirs');
  ask.mockResolvedValueOnce(others).mockResolvedValueOnce([{ ...debt, is_paid: true }]);
  expect(await gelirs.isOwed(customer, debt._id, debt.closed_at)).toBe(false);
});
