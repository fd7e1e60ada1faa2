import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Payment, PaymentOutcome } from './checkout/payment';
import { PAYMENT_ROADS } from './checkout/payment-roads';
import { QuickCloseService } from './checkout/quick-close.service';
import { SaleGuard } from './checkout/sale-guard.service';
import { Desk } from './checks/desk';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { whileTimeFlies } from './core/testing/fast-time';
import { ServerBed, serverBed } from './core/testing/server-bed';
import { TableService } from './tables/desks/table.service';

/*
 * Every way to take money, cut at every request. What must hold at the end of each run: charged once and booked once, or
 * the person was told plainly what is open.
 */

let bed: ServerBed;
let tables: TableService;
let desk: Desk;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  const line = { name: 'Pide', price: 33.35, kdv: 10, count: 1, _id: 'pide' };
  const items = [
    { ...line, unique_id: 'a', count: 3 },
    { ...line, unique_id: 'b', price: 0.05 },
  ];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 2 });
  desk = (await tables.setSelectedTable(_id))!;
});

interface Road {
  payment(now: Desk): Payment;
  /** Where it can be cut. */
  requests: string[];
  /** What is left to pay when it has gone well. */
  rest: number;
}

const all = { from: 'quick', part: null, accountId: '' } as const;
const roads: Record<string, Road> = {
  cash: {
    payment: () => ({ ...all, pays: { 0: 100.1 }, sum: 100.1 }),
    requests: ['POST /table/pay_all', 'GET /table/get'],
    rest: 0,
  },
  'cash and card': {
    payment: () => ({ ...all, pays: { 0: 33.37, 1: 66.73 }, sum: 100.1 }),
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'one portion': {
    payment: ({ adisyon }) => {
      const [unit] = getPartialPayableUnitItems(adisyon);
      const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
      return { ...all, pays: { 0: unit.amount }, sum: unit.amount, part };
    },
    requests: ['POST /table/pay_partial', 'GET /table/payments'],
    rest: 66.75,
  },
};

const faults: Record<string, object> = {
  'the answer is lost': { kind: 'lose-answer' },
  'the request is lost': { kind: 'refuse' },
  'the server fails': { kind: 'answer', status: 500 },
  'the server refuses': { kind: 'answer', status: 200, body: { status: false, message: 'no' } },
  'a proxy answers': { kind: 'answer', status: 200, body: 'please sign in' },
  'the answer comes after everybody gave up': { kind: 'late-answer', delayMs: 400 },
  'the request is long on its way': { kind: 'delay', delayMs: 100 },
};

function pay(payment: Payment): Promise<PaymentOutcome | null> {
  const road = TestBed.inject(PAYMENT_ROADS).find((each) => each.takes(payment, desk))!;
  return TestBed.inject(SaleGuard).run(desk._id, (sale) => road.pay(payment, sale, desk));
}

interface Ledger {
  bookings: { desk_id: string; total_price: number }[];
}

async function booked(): Promise<number[]> {
  const { bookings } = await bed.control<Ledger>('ledger');
  return bookings.filter(({ desk_id }) => desk_id === desk._id).map(({ total_price }) => total_price);
}

async function owed(): Promise<number> {
  return (await tables.getTable(desk._id))?.adisyon.remaining_total ?? 0;
}

/** Takes the payment, and once more when the till says that it was not booked, as a cashier does. */
async function payAsPeopleDo(road: Road): Promise<void> {
  const payment = road.payment(desk);
  const outcome = await whileTimeFlies(() => pay(payment), 150);
  if (outcome === 'kept') {
    expect(bed.toasts.length).toBeGreaterThan(0);
    expect(await booked()).toEqual([]);
    expect(await whileTimeFlies(() => pay(payment), 150)).not.toBe('kept');
  }
  expect(await booked()).toEqual([payment.sum]);
  expect(await owed()).toBe(road.rest);
}

it('closes a table from its tile for what a guest has left to pay', async () => {
  const quickClose = TestBed.inject(QuickCloseService);
  expect(quickClose.plan(desk).amount).toBe(100.1);
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  expect(await quickClose.close(desk, 0)).toMatchObject({ ok: false });
  const now = (await tables.getTable(desk._id))!;
  expect(await quickClose.close(now, 0)).toMatchObject({ ok: true });
  expect(await booked()).toEqual([30, 70.1]);
  await vi.waitFor(async () => expect((await tables.getTable(desk._id))?.status).toBe(0));
});

for (const [name, road] of Object.entries(roads))
  describe(name, () => {
    it('is booked once', () => payAsPeopleDo(road));

    const cuts = road.requests.flatMap((request) => Object.keys(faults).map((fault) => [request, fault]));
    it.each(cuts)('%s: %s', async (request, fault) => {
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await payAsPeopleDo(road);
    });

    it('takes no second payment for a second tap', async () => {
      const payment = road.payment(desk);
      const outcomes = await Promise.all([pay(payment), pay(payment)]);
      expect(outcomes.filter((outcome) => outcome !== null)).toHaveLength(1);
      expect(await booked()).toEqual([payment.sum]);
    });

    it('takes nothing when a guest has paid by phone meanwhile', async () => {
      await bed.control('guests/pay', { desk: desk._id, amount: 30 });
      if (road.rest) return;
      expect(await pay(road.payment(desk))).toBe('kept');
      expect(await booked()).toEqual([30]);
      expect(bed.toasts).toEqual(['PAY_TOAST.SUM_CHANGED']);
    });

    it('says who was faster at another till', async () => {
      const path = road.requests[0].split(' ')[1];
      await bed.control('faults', { method: 'POST', path, kind: 'refuse', having: { kuver: 2 } });
      const outcome = whileTimeFlies(() => pay(road.payment(desk)), 150);
      await vi.waitUntil(async () => {
        const requests = await bed.control<{ path: string }[]>('requests');
        return requests.some((request) => request.path === path);
      });
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: 100.1 } });
      await bed.ask('/events', {
        action: 'desk.pay_all',
        user: 'Can',
        desk_id: desk._id,
        adisyon_number: desk.adisyon['number'],
      });
      expect(await outcome).toBe('kept');
      expect(await booked()).toEqual([100.1]);
      expect(bed.toasts.at(-1)).toBe('PAY_TOAST.ENDED_BY');
    });
  });
