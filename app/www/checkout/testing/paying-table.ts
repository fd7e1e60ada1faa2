import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { RestSettings } from '../../core/session/session-records';
import { Duties } from '../../core/duties/duties';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { Checkout } from '../checkout';
import { readEarlierSale } from '../stored-payments/earlier-payments';
import { PendingPayments } from '../stored-payments/pending-payments';
import { Payment } from '../payment';

export let bed: ServerBed;
/** The table that the tests are about. */
export let desk: Desk;

/** What was ordered at it: three at 33.35 and one at 0.05, 100.10 in all. */
export const line = { name: 'Pide', price: 33.35, kdv: 10, count: 1, _id: 'pide' };
export const tea = { _id: 'cay', name: 'Çay', price: 20.45, kdv: 10 };

/** A till with that table open, whose two guests want to pay. */
export async function openPayingTable(): Promise<void> {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  // One of them stays when the other has paid.
  const whoStays = { kuver: 1, kuver_detay: { kadin: 0, erkek: 0, cocuk: 0 } };
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue(whoStays as never);
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = [
    { ...line, unique_id: 'a', count: 3 },
    { ...line, unique_id: 'b', price: 0.05 },
  ];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 2 });
  await openDesk(_id);
}

export async function openDesk(id: string): Promise<void> {
  desk = (await tables().setSelectedTable(id))!;
}

export const tables = () => TestBed.inject(TableService);
export const order = async () => void TestBed.inject(BasketService).addToBasket(tea);
export const pay = (payment: Payment): Promise<boolean> => TestBed.inject(Checkout).pay(desk, payment);

/** Everything is paid at once. */
export const all = { from: 'quick', part: null, accountId: '' } as const;
export const inCash: Payment = { ...all, pays: { 0: 100.1 }, sum: 100.1 };

interface Booking {
  desk_id: string;
  total_price: number;
  /** What it cost: whoever has paid less still owes something. */
  due: number;
  pays: Record<string, number>;
  closed_by: string;
}

/** What the server has booked for the table. */
export async function bookings(id = desk._id): Promise<Booking[]> {
  const ledger = await bed.control<{ bookings: Booking[] }>('ledger');
  return ledger.bookings.filter(({ desk_id }) => desk_id === id);
}

export const booked = async (id?: string) => (await bookings(id)).map(({ total_price }) => total_price);

/** What can become of a request. */
export const faults: Record<string, object> = {
  'the answer is lost': { kind: 'lose-answer' },
  'the request is lost': { kind: 'refuse' },
  'the server fails': { kind: 'answer', status: 500 },
  'the server refuses': { kind: 'answer', status: 200, body: { status: false, message: 'no' } },
  'a proxy answers': { kind: 'answer', status: 200, body: 'please sign in' },
  'the answer comes after everybody gave up': { kind: 'late-answer', delayMs: 60_000 },
  'the request is long on its way': { kind: 'delay', delayMs: 15_000 },
};

/** As a device's page under `/devices` shows and changes it. */
export interface DeviceState {
  asks: object | null;
  charges: { amount: number }[];
  settings: RestSettings;
}

/** The page, perhaps a new one, has a session, and with it what was left undone. */
export function startSession(): void {
  heirs['payment'] = {
    load: async (injector) => injector.get(PendingPayments),
    earlier: { prefix: 'kavro_device_sale_', read: readEarlierSale },
  };
  TestBed.inject(PendingPayments).sessionStarted();
  TestBed.inject(Duties).sessionStarted();
}

export function endSession(): void {
  TestBed.inject(PendingPayments).sessionEnded();
  TestBed.inject(Duties).sessionEnded();
}
