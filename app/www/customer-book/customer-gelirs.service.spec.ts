import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { idOf } from '../../../local-server/ids';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { whileTimeFlies } from '../core/testing/fast-time';
import { CustomerGelir } from './customer-gelir';
import { CustomerGelirs } from './customer-gelirs.service';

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

const owed = async () =>
  (await bed.ask<{ total_debt: number }>(`/customer/get?customer_id=${customer}`)).total_debt;

it('shows a customer what was written on the account', async () => {
  expect(await gelirs.fetchCustomerGelirs(customer, { cari_only: true })).toHaveLength(1);
  expect(debt).toMatchObject({ desk_name: 'Masa 2', total_price: 150, is_cari_order: true, is_paid: false });
  expect(await gelirs.fetchCustomerGelirs(customer, { date_to: '2020-01-01' })).toEqual([]);
});

it.each([['lose-answer'], ['refuse'], ['none']])('collects a debt once: %s', async (kind) => {
  vi.spyOn(console, 'error').mockReturnValue();
  if (kind !== 'none') await bed.control('faults', { method: 'POST', path: '/customer/pay_gelir', kind });
  const collect = () =>
    whileTimeFlies(() => gelirs.payGelir(customer, debt, [{ method_index: 0, amount: 150 }]));
  // Whoever reads that it was not booked takes the money again.
  expect((await collect()) ?? (await collect())).toBeTruthy();
  expect(await owed()).toBe(0);
  expect(await collect()).toBeNull();
  expect(bed.toasts.at(-1)).toBe('gelir already paid');
});
