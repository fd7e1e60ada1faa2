/*
 * These tests read the text of the papers that `GuestBills` prints while a test server stands
 * behind it. The first two hand it a made-up order, so the sums are those the phone has sent. The
 * last group orders and pays at a table first, and there the table's own sums have to win wherever
 * it can be read.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { Desk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { GuestBills } from './guest-bills';

let bed: ServerBed;
let bills: GuestBills;

beforeEach(async () => {
  bed = await serverBed();
  bills = TestBed.inject(GuestBills);
});

/**
 * Pide makes 100 and the tea on the house 30; the cancelled Kola counts nowhere. A waiter's check
 * adds up to 130 and takes 30 off, a guest's starts at 100. The VAT is the 10 percent contained in
 * 100, which is 9.09.
 */
const eaten = {
  notification_id: 'b1',
  desk_name: 'Masa 2',
  total_price: 100,
  items: [
    { name: 'Pide', count: 2, price: 50, kdv: 10 },
    { name: 'Çay', count: 1, price: 30, ikram: true },
    { name: 'Kola', count: 1, price: 60, canceled: true },
  ],
};

it('prints the check for a waiter, with what was on the house as a discount', async () => {
  await bills.printCheck({ ...eaten, user: 'Can', tablino_number: 12 });
  // The same id again: no second paper may come of it.
  await bills.printCheck({ ...eaten, user: 'Can', tablino_number: 12 });
  const [{ text }, ...others] = await bed.papers();
  expect(others).toEqual([]);
  expect(text).toMatch(/ARA TOPLAM +130\.00[^]*ISKONTO +-30\.00[^]*KDV +9\.09[^]*TOPLAM +100\.00/);
});

it('prints the bill that a guest asks for as often as bills are printed here, and none without a dish', async () => {
  bed.set({ how_many_bill: 2 });
  // A line with `cizgi` is no dish, so nothing is left to bill.
  await bills.printBill({ ...eaten, notification_id: 'b0', items: [{ name: 'Tatlılar', cizgi: true }] });
  await bills.printBill({ ...eaten, plan_note: 'Kartla\nve nakit' });
  expect((await bed.papers()).map(({ printer }) => printer)).toEqual(['Adisyon', 'Adisyon']);
  expect((await bed.papers())[0].text).toMatch(/QR HESAP ISTEGI[^]*Kartla \| ve nakit/);
  expect((await bed.papers())[0].text).not.toMatch(/130\.00/);
});

describe('the bill of guests who have paid by phone', () => {
  const DUE = /TOPLAM +150\.00[^]*ONLINE +-150\.00[^]*KALAN +0\.00/;

  beforeEach(async () => {
    await bed.control('guests/order', { desk: 'Masa 2', order: [[2, 'Ayran']] });
    await bed.control('guests/pay', { desk: 'Masa 2', guest: 'Ece' });
  });

  it.each<[string, { waiter?: string; fault?: string; twins?: boolean }, RegExp]>([
    ['says that nothing is left', {}, DUE],
    ['says so to a waiter too', { waiter: 'Can' }, DUE],
    ['asks for nothing while no table can be read', { fault: '/table/get' }, /TOPLAM +0\.00/],
    ['is that of the right table, where two have one name', { twins: true }, DUE],
  ])('%s', async (_, { waiter, fault, twins }, owed) => {
    if (twins) {
      const [{ _id: saloon_id }] = (await bed.ask<Desk[]>('/saloon/get_saloons')).slice(-1);
      const twin = await bed.ask<Desk>('/table/save', { saloon_id, table: { name: 'Masa 2' } });
      await bed.control('guests/order', { desk: twin._id });
    }
    const event = waiter ? 'tablino_print_adisyon' : 'qr_bill_print';
    // Listens before the phone asks, or the event could pass unheard.
    const job = firstValueFrom(TestBed.inject(PrimarySocketService).fromEvent(event));
    await bed.control('guests/print', { desk: 'Masa 2', waiter, note: 'Kartla' });
    if (fault) await bed.control('faults', { path: fault, kind: 'late-answer', times: 9 });
    const print = async () => bills[waiter ? 'printCheck' : 'printBill'](await job);
    // The service waits up to four seconds for the table before it falls back on the phone's sums.
    await (fault ? whileTimeFlies(print) : print());
    const [{ text }] = await bed.papers();
    expect(text).toMatch(owed);
    // The name or note comes from the phone, whichever sums are printed.
    expect(text).toMatch(waiter ?? 'Kartla');
  });
});
