/*
 * Checks where the till goes once a desk is left, and what remains of the visit. Each case stores
 * the settings, opens desk 'd' on a simulated server, starts leave without waiting for its
 * promise, lets time pass and compares the address, the visit, the selected desk and the
 * personnel. The last test has the cashier walk away while the desk is being read for the next
 * customer.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { DeskServer } from '../testing/desk-server';
import { Leaving } from './desk-farewell';
import { DeskLeavingService } from './desk-leaving.service';
import { TableService } from './table.service';

const [TABLES, LOCKED, SAME_DESK] = ['/orders/table', '/login/personel', '/orders/create2'];

it.each<[string, object, Leaving, object, string]>([
  ['to the tables', {}, 'ordered', {}, TABLES],
  [
    'to the lock screen, where each order asks for a PIN',
    { siparis_sonrasi_kilitle: true },
    'printed',
    {},
    LOCKED,
  ],
  ['to the tables, where nothing was ordered', { siparis_sonrasi_kilitle: true }, 'back', {}, TABLES],
  ['to the next customer of a market', { market: true }, 'paid', {}, SAME_DESK],
  ['to the tables of a market, from a desk for the moment', { market: true }, 'paid', { temp: true }, TABLES],
  ['to the tables, when the desk does not open anew', { market: true }, 'paid', { isGone: true }, TABLES],
])('goes on %s', async (_, settings, how, fields, next) => {
  // The desk has to exist while it is opened, so isGone starts as false and takes the value of the
  // case only afterwards. Then reading it anew fails, and the market goes to the tables.
  const server = new DeskServer({ ...fields, isGone: false });
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: { ...settings } });
  await server.open();
  Object.assign(server.record, fields);
  const tables = TestBed.inject(TableService);
  const visit = tables.visit();
  void TestBed.inject(DeskLeavingService).leave(tables.getSelectedTable()!, how);
  await server.wait();
  expect(server.till.router.url).toBe(next);
  // The visit changes even where the same desk stays selected for the next customer.
  expect(tables.visit()).not.toBe(visit);
  expect(tables.getSelectedTable()?._id).toBe(next === SAME_DESK ? 'd' : undefined);
  expect(TestBed.inject(AuthService).currentPersonnel() === null).toBe(next === LOCKED);
});

it('frees the table when the cashier goes away before it has opened for the next customer', async () => {
  const server = new DeskServer();
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: { market: true } });
  await server.open();
  const tables = TestBed.inject(TableService);
  // Reading the desk anew takes 2 s. The address changes meanwhile, so isHere is false when the
  // answer comes: openAnew gives up, and end releases the desk as paid.
  server.spoil(['table/get', { slowMs: 2000 }]);
  void TestBed.inject(DeskLeavingService).leave(tables.getSelectedTable()!, 'paid');
  await server.wait();
  server.till.router.url = TABLES;
  await server.wait(2);
  expect([server.record['status'], tables.getSelectedTable()]).toEqual([0, null]);
});
