/*
 * Tests OrderActions against fakes for the toasts, the question window, the printer and the
 * tables, so each case can be read from what was told and which table is open. The fakes read a
 * few variables of the module whenever they are called, which lets a test change the outcome after
 * the providers are set up. Every test starts from the same values, restored before it runs.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { PageBack } from '../ordering/screen/page-back';
import { ConfirmService } from '../shell/window/confirm.service';
import { DeskActionsService } from '../tables/desks/desk-actions.service';
import { TableService } from '../tables/desks/table.service';
import { OrderTickets } from './automations/order-tickets';
import { DeliveryResult, PlatformDesks } from './desks/platform-desks';
import { OrderActions } from './order-actions';
import { PlayedOrders, sampleOrder } from './testing/sample-orders';

/**
 * The id of the table that is open in the fake table service, null when none is; pageBack clears
 * it and open sets it.
 */
let openDesk: string | null;
let mayLeave: boolean;
let isSure: boolean;
let told: string[];
let delivered: DeliveryResult;
const orders = new PlayedOrders();
/**
 * Reads delivered at the moment of the call, so a test may set the result after beforeEach.
 */
const deliver = vi.fn(async () => delivered);

beforeEach(() => {
  [openDesk, mayLeave, isSure, told, delivered] = [null, true, true, [], { ok: true }];
  // The played orders and the deliver mock live as long as the module, so what one test left in
  // them has to be cleared for the next.
  orders.refused = '';
  deliver.mockClear();
  // Writes each toast as "kind: text" into one list, which lets a test check kind, wording and
  // order together. Further arguments, such as the duration of a warning, are dropped.
  const tell = (kind: string) => (text: string) => void told.push(`${kind}: ${text}`);
  const providers: [unknown, object][] = [
    [
      Toasts,
      { error: tell('error'), info: tell('info'), success: tell('success'), warning: tell('warning') },
    ],
    [ConfirmService, { ask: async () => isSure }],
    [OrderTickets, { printReceipt: async () => false }],
    [
      PlatformDesks,
      {
        changedTable: async () => null,
        deliverAndClose: deliver,
        methodLabel: () => 'Nakit',
        suggestedMethodIndex: () => 0,
      },
    ],
    [TableService, { getSelectedTable: () => openDesk && { _id: openDesk } }],
    [PageBack, { pageBack: async () => void (openDesk = mayLeave ? null : openDesk) }],
    [DeskActionsService, { open: async ({ _id }: { _id: string }) => void (openDesk = _id) }],
  ];
  TestBed.configureTestingModule({
    providers: [orders.provider, ...providers.map(([provide, useValue]) => ({ provide, useValue }))],
  });
  // openDesk() goes nowhere without personnel, so somebody is signed in by default. This has to
  // follow configureTestingModule, which cannot be called once something has been injected.
  TestBed.inject(TokenStorageService).setPersonnel({ email: 'ece' });
});

it.each([
  ['the table closes', { ok: true }, 'success: NOTIFICATIONS_WIDGET.TOAST_DELIVERED_CLOSED', null],
  [
    'something was ordered on top',
    { ok: false, message: 'Pay it there', deskId: 'd7' },
    'warning: Pay it there',
    'd7',
  ],
  ['the platform refuses', { ok: false, message: 'No' }, 'error: No', null],
] as const)('delivering: %s', async (_, result, message, desk) => {
  delivered = result;
  const actions = TestBed.inject(OrderActions);
  const order = sampleOrder({ status: 2 });
  // A double tap pays once.
  const taps = await Promise.all([actions.deliver(order), actions.deliver(order)]);
  // The first call puts the order's id into atWork before it waits for anything, so the second
  // finds it there and answers false without reaching deliver.
  expect(taps).toEqual([result.ok, false]);
  expect(deliver).toHaveBeenCalledOnce();
  expect(told).toEqual([message]);
  expect(openDesk).toBe(desk);
});

it('closes no table as the next step of an order while the person is not sure', async () => {
  const order = sampleOrder({ status: 2 });
  // The question comes before the order is marked as at work, so a "no" leaves it free and the
  // same order can be advanced again below.
  isSure = false;
  expect(await TestBed.inject(OrderActions).advance(order)).toBe(false);
  expect(deliver).not.toHaveBeenCalled();
  isSure = true;
  expect(await TestBed.inject(OrderActions).advance(order)).toBe(true);
});

it.each([
  ['leaves the open table first', true, true, 'd2'],
  ['stays where something unfinished keeps the person', false, false, 'd1'],
])('going to a table %s', async (_, leaves, isThere, desk) => {
  // From d1 with leave to go, pageBack clears the table and d2 opens. Without it d1 is still
  // selected afterwards, and openDesk gives up before opening anything.
  [openDesk, mayLeave] = ['d1', leaves];
  expect(await TestBed.inject(OrderActions).openDesk('d2')).toBe(isThere);
  expect(openDesk).toBe(desk);
});

it('asks for the PIN before it goes to a table', async () => {
  TestBed.inject(TokenStorageService).clearPersonnel();
  expect(await TestBed.inject(OrderActions).openDesk('d2')).toBe(false);
  expect([openDesk, told]).toEqual([null, ['info: AUTH.PIN_EMPTY']]);
});

it('says why nothing is accepted or printed', async () => {
  const actions = TestBed.inject(OrderActions);
  // An expiry at the epoch has long passed, so accept stops before it asks the platform.
  await actions.accept(sampleOrder({ expiresAt: new Date(0).toISOString() }));
  await actions.print(sampleOrder());
  // Status 1 gets past the check for pending orders and reaches the fake printer, which answers
  // false.
  await actions.print(sampleOrder({ status: 1 }));
  expect(told).toEqual(
    ['EXPIRED', 'APPROVE_FIRST', 'PRINT_FAILED'].map((key) => `error: NOTIFICATIONS_WIDGET.TOAST_${key}`),
  );
});
