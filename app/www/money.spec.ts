import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fiscalTroubles } from '../../local-server/devices/fiscal-device';
import { PavoCloud } from '../../local-server/devices/pavo-cloud';
import { PavoTerminal } from '../../local-server/devices/pavo-terminal';
import { idOf } from '../../local-server/ids';
import { BasketService } from './basket/basket.service';
import { CheckDiscount } from './basket/check-discount.service';
import { CheckTotals } from './basket/check-totals.service';
import { KampoDialog } from './checkout/campus/kampo-dialog';
import { KampoIndirimModalComponent } from './checkout/campus/kampo-indirim-modal.component';
import { KampoOperations } from './checkout/campus/kampo-operations.service';
import { KampoBalance } from './checkout/campus/kampo-records';
import { Checkout } from './checkout/checkout.service';
import { DeviceToasts } from './checkout/device-sales/device-toast';
import { PendingDeviceSales } from './checkout/device-sales/pending-device-sales.service';
import { honestCashier } from './checkout/ingenico/testing/honest-cashier';
import { Payment } from './checkout/payment';
import { PaymentDraft } from './checkout/payment-modal/payment-draft';
import { PaymentModalComponent } from './checkout/payment-modal/payment-modal.component';
import { QuickCloseService } from './checkout/quick-close.service';
import { isActive } from './checks/adisyon-item';
import { Desk, readDesk } from './checks/desk';
import { DiscountIntent } from './checks/discount';
import { getPartialPayableUnitItems, partialDiscountPayload } from './checks/payable-units';
import { PAYMENT_METHODS } from './checks/payment-methods';
import { PrimarySocketService } from './core/channels/primary-socket.service';
import { PermissionService } from './core/permissions/permission.service';
import { RestSettings } from './core/session/session-records';
import { TokenStorageService } from './core/session/token-storage.service';
import { whileTimeFlies } from './core/testing/fast-time';
import { ServerBed, serverBed } from './core/testing/server-bed';
import { CashDrawerService } from './devices/drawer/cash-drawer.service';
import { ManagerApproval } from './discounts/manager-approval.service';
import { OrderSending } from './sending/order-sending.service';
import { serverEvents } from './server-events';
import { CardReaderService } from './shell/scanner/card-reader.service';
import { ConfirmService } from './shell/window/confirm.service';
import { Dialogs } from './shell/window/dialogs.service';
import { TableService } from './tables/desks/table.service';

/*
 * Every way to take money, cut at every request. What must hold at the end of each run: charged once and booked once, or
 * the person was told plainly what is open.
 */

let bed: ServerBed;
let tables: TableService;
let desk: Desk;
/** What the person answers who is asked how many guests stay. */
let whoStays: () => Promise<object | null>;

beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  whoStays = async () => ({ kuver: 1, kuver_detay: { kadin: 0, erkek: 0, cocuk: 0 } });
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(() => whoStays() as Promise<never>);
  tables = TestBed.inject(TableService);
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = [
    { ...line, unique_id: 'a', count: 3 },
    { ...line, unique_id: 'b', price: 0.05 },
  ];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 2 });
  desk = (await tables.setSelectedTable(_id))!;
});

const line = { name: 'Pide', price: 33.35, kdv: 10, count: 1, _id: 'pide' };

interface Road {
  /** Another desk than the one with a check of 100.10. */
  desk?(): Promise<string>;
  payment(now: Desk): Payment;
  /** What the books say then; the sum of the payment, unless somebody else has taken a part. */
  booked?: number;
  /** Where it can be cut. */
  requests: string[];
  /** What is left to pay when it has gone well. */
  rest: number;
}

const addedToPlatform = 'what was added to an order that was paid at a platform';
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
  'on account': {
    payment: () => ({ ...all, pays: {}, sum: 100.1, accountId: idOf('customer', 0) }),
    requests: ['POST /table/pay_cari'],
    rest: 0,
  },
  [addedToPlatform]: {
    desk: async () => {
      const order = [[1, 'Ayran']];
      const { _id } = await bed.control<Desk>('platforms/order', { platform: 'deliveryhero', order });
      await bed.ask('/order/items', { desk_id: _id, items: [{ ...line, unique_id: 'a' }] });
      return _id;
    },
    payment: () => ({ ...all, pays: { 0: 33.35 }, sum: 33.35 }),
    booked: 108.35,
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'every portion': {
    payment: ({ adisyon }) => {
      const selectionKeys = getPartialPayableUnitItems(adisyon).map((unit) => unit.selectionKey);
      const part = { selectionKeys, remaining: null, discount: null };
      return { ...all, pays: { 0: 100.1 }, sum: 100.1, part };
    },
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
  'a check with a discount': {
    desk: async () => {
      await give({ type: 'percentage', value: 10 });
      return desk._id;
    },
    payment: () => ({ ...all, pays: { 0: 90.09 }, sum: 90.09 }),
    requests: ['POST /table/pay_all'],
    rest: 0,
  },
  'one portion with a discount of its own': {
    payment: ({ adisyon }) => {
      const [{ selectionKey, originalAmount }] = getPartialPayableUnitItems(adisyon);
      const discount = partialDiscountPayload(off({ value: 3.35 }), originalAmount, 'Mert');
      const part = { selectionKeys: [selectionKey], remaining: null, discount };
      return { ...all, pays: { 0: 30 }, sum: 30, part };
    },
    requests: ['POST /table/pay_partial'],
    rest: 66.75,
  },
};

/** As the discount window hands them over. */
const off = (discount: Partial<DiscountIntent>): DiscountIntent => ({
  category: 'normal',
  type: 'amount',
  value: 0,
  amount: discount.value ?? 0,
  reason: 'Esnaf',
  ...discount,
});
const give = (discount: Partial<DiscountIntent>) =>
  TestBed.inject(CheckDiscount).applyDiscountIntent(off(discount));

const faults: Record<string, object> = {
  'the answer is lost': { kind: 'lose-answer' },
  'the request is lost': { kind: 'refuse' },
  'the server fails': { kind: 'answer', status: 500 },
  'the server refuses': { kind: 'answer', status: 200, body: { status: false, message: 'no' } },
  'a proxy answers': { kind: 'answer', status: 200, body: 'please sign in' },
  'the answer comes after everybody gave up': { kind: 'late-answer', delayMs: 400 },
  'the request is long on its way': { kind: 'delay', delayMs: 100 },
};

const pay = (payment: Payment): Promise<boolean> => TestBed.inject(Checkout).pay(desk, payment);

interface Ledger {
  bookings: { desk_id: string; total_price: number; pays: Record<string, number> }[];
}

async function booked(): Promise<number[]> {
  const { bookings } = await bed.control<Ledger>('ledger');
  return bookings.filter(({ desk_id }) => desk_id === desk._id).map(({ total_price }) => total_price);
}

/** Takes the payment, and once more when the till says that it was not booked, as a cashier does. */
async function payAsPeopleDo(road: Road): Promise<void> {
  const payment = road.payment(desk);
  if (!(await whileTimeFlies(() => pay(payment), 150))) {
    expect(bed.toasts.length).toBeGreaterThan(0);
    expect(await booked()).toEqual([]);
    expect(await whileTimeFlies(() => pay(payment), 150)).toBe(true);
  }
  expect(await booked()).toEqual([road.booked ?? payment.sum]);
  // A desk for one order alone is gone by then.
  const check = (await tables.getTable(desk._id))?.adisyon;
  expect([check?.remaining_total ?? 0, check?.kuver ?? 0]).toEqual([road.rest, road.rest && 1]);
}

const order = async () => void TestBed.inject(BasketService).addToBasket(tea);
const send = () => TestBed.inject(OrderSending).send(desk);
const payByPhone = async () => {
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  await tables.refreshSelectedTable();
};
const payOne = async () => {
  const part = { selectedPartialPaymentItemKeys: ['a'], pays: { 0: 33.35 } };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
  await tables.refreshSelectedTable();
};
const sitDown = async () => {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  desk = (await tables.setSelectedTable(desks.findLast(({ status }) => status === 0)!._id))!;
};
const tea = { _id: 'cay', name: 'Çay', price: 20.45, kdv: 10 };

it.each<[string, (() => Promise<unknown>)[], number]>([
  [
    'a percentage, given before the order',
    [order, () => give({ type: 'percentage', value: 10 }), send],
    108.5,
  ],
  [
    'the same at a table that was free',
    [sitDown, order, () => give({ type: 'percentage', value: 10 }), send],
    18.41,
  ],
  ['the same once a portion was paid', [payOne, () => give({ type: 'percentage', value: 10 })], 60.08],
  ['an amount, given after it', [order, send, () => give({ value: 20.55 })], 100],
  ['a new total, and more is ordered', [() => give({ value: 20.1, fixedTotal: 80 }), order, send], 80],
  ['no VAT', [order, () => give({ category: 'diplomatik' }), send], 109.59],
  [
    'half of the VAT, and a percentage',
    [order, send, () => give({ category: 'tevkifat', type: 'percentage', value: 50, amount: 57.53 })],
    57.54,
  ],
  [
    'a discount after a guest has paid by phone',
    [payByPhone, order, send, () => give({ type: 'percentage', value: 10 })],
    78.5,
  ],
])('costs the same on every screen, on paper and in the books: %s', async (_, steps, total) => {
  bed.set({ print_close: true });
  for (const step of steps) await step();
  expect(TestBed.inject(CheckTotals).remainingTotal()).toBe(total);
  const { desks } = await bed.ask<{ desks: unknown[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  const tile = desks.map((one) => readDesk(one)).find((one) => one?._id === desk._id);
  expect(tile?.adisyon.remaining_total).toBe(total);
  await tables.refreshSelectedTable();
  const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
  expect(draft.amount()).toBe(total);
  expect(await pay({ ...draft.payment(), pays: { 0: total } })).toBe(true);
  expect((await booked()).at(-1)).toBe(total);
  const bill = new RegExp(`(TOPLAM|KALAN) +${total.toFixed(2)} TL`);
  await vi.waitFor(async () => expect((await bed.papers()).map(({ text }) => text).join('\n')).toMatch(bill));
});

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

it.each([
  ['its tile', async (now: Desk) => (await TestBed.inject(QuickCloseService).close(now, 0)).ok],
  ['the order screen', (now: Desk) => pay({ ...all, pays: { 0: 0 }, sum: now.adisyon.remaining_total })],
])('frees a table from %s whose guests have paid all by phone', async (_, close) => {
  await bed.control('guests/pay', { desk: desk._id });
  expect(await close((await tables.getTable(desk._id))!)).toBe(true);
  expect(await booked()).toEqual([100.1, 0]);
  await vi.waitFor(async () => expect((await tables.getTable(desk._id))?.status).toBe(0));
});

it('closes a table from its tile also where the room brings no lines', async () => {
  const [, garden] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: unknown[] }>(`/saloon/get?saloon_id=${garden._id}`);
  desk = desks.map((one) => readDesk(one)).find((one) => one?.adisyon.is_summary && one.status === 2)!;
  const owed = (await tables.getTable(desk._id))!.adisyon.remaining_total;
  expect(await TestBed.inject(QuickCloseService).close(desk, 0)).toMatchObject({ ok: true });
  expect(await booked()).toEqual([owed]);
});

it('sends what is new before the money, then prints the bill and opens the drawer', async () => {
  bed.set({ print_close: true });
  TestBed.inject(CashDrawerService).saveConfig({ enabled: true, printer: 'Bar' });
  // The kitchen's printer was out of paper: it gets the ticket again once the table has paid.
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValueOnce({ ok: false, message: 'paper' });
  TestBed.inject(BasketService).addToBasket({ _id: 'cay', name: 'Çay', price: 20.45, printer: 'Mutfak' });
  await TestBed.inject(Checkout).payDeskWithPavoCheck(0);
  expect(await booked()).toEqual([120.55]);
  const papers = () =>
    bed.papers().then((all) => all.map(({ printer, text }) => `${printer}: ${text}`).sort());
  await vi.waitFor(async () => expect(await papers()).toHaveLength(3));
  const [bill, kick, ticket] = await papers();
  expect(bill).toMatch(/^Adisyon: [^]*TOPLAM +120\.55 TL/);
  expect(kick).toMatch(/^Bar: .*the drawer opens/);
  expect(ticket).toMatch(/^Mutfak: [^]*Cay/);
});

it('does not take a server that shows no table for one that has booked the money', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  const no = { status: false, message: 'busy' };
  await bed.control('faults', { path: '/table/get', after: 1, status: 200, body: no });
  await payAsPeopleDo(roads['cash']);
});

it('lets no guest pay twice who pays by phone while the till still asks for something', async () => {
  bed.set({ print_close: true });
  const slow = { path: '/table/payments', kind: 'late-answer', delayMs: 150, times: 9 };
  await bed.control('faults', slow);
  const asked = async () =>
    (await bed.control<{ path: string }[]>('requests')).filter(({ path }) => path === slow.path).length;
  const before = await asked();
  const isPaid = pay(roads['cash'].payment(desk));
  await vi.waitUntil(async () => (await asked()) > before);
  await bed.control('guests/pay', { desk: desk._id, amount: 30 });
  expect(await isPaid).toBe(false);
  expect(await booked()).toEqual([30]);
});

it('gives no discount that another till has taken off meanwhile', async () => {
  await give({ type: 'percentage', value: 10 });
  await tables.refreshSelectedTable();
  await bed.ask(`/order/iskonto_yap?desk_id=${desk._id}`, {}, 'DELETE');
  expect(await pay({ ...all, pays: { 0: 90.09 }, sum: 90.09 })).toBe(false);
  expect([await booked(), bed.toasts]).toEqual([[], ['PAY_TOAST.SUM_CHANGED']]);
});

it('takes money beside a guest who is paying by phone only when somebody wants it so', async () => {
  await bed.control('guests/start-paying', { desk: desk._id });
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  expect(await pay(roads['cash'].payment(desk))).toBe(false);
  expect(await booked()).toEqual([]);
  confirm.mockResolvedValue(true);
  expect(await pay(roads['cash'].payment(desk))).toBe(true);
  expect(await booked()).toEqual([100.1]);
});

it('takes no money from somebody who may not close tables', async () => {
  vi.spyOn(TestBed.inject(PermissionService), 'can').mockImplementation((right) => right !== 'masa_kapama');
  expect(await pay(roads['cash'].payment(desk))).toBe(false);
  expect([await booked(), bed.toasts]).toEqual([[], ['COMMON.NO_PERMISSION']]);
});

it('pays an order that a platform was paid for neither in parts nor on account', async () => {
  desk = (await tables.setSelectedTable(await roads[addedToPlatform].desk!()))!;
  const [{ selectionKey }] = getPartialPayableUnitItems(desk.adisyon);
  const part = { selectionKeys: [selectionKey], remaining: null, discount: null };
  const ofAll = roads[addedToPlatform].payment(desk);
  expect(await pay({ ...ofAll, part })).toBe(false);
  expect(await pay({ ...ofAll, pays: {}, accountId: idOf('customer', 0) })).toBe(false);
  expect(await booked()).toEqual([]);
});

it('charges an account once a manager has said yes', async () => {
  bed.set({ cari_send_notice: true });
  const onAccount = roads['on account'].payment(desk);
  const approval = vi.spyOn(TestBed.inject(ManagerApproval), 'ask').mockResolvedValue(false);
  expect(await pay(onAccount)).toBe(false);
  approval.mockResolvedValue(true);
  expect(await pay(onAccount)).toBe(true);
  expect(approval.mock.lastCall).toMatchObject([{ items: [{ name: 'Pide', count: 3 }, { count: 1 }] }]);
  expect(await booked()).toEqual([100.1]);
});

it('knows its own payment after the guests have come from another table with their check', async () => {
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const [from, to] = [desk, desks.findLast(({ status }) => status === 0)!];
  await bed.ask('/table/move', { source_desk: from._id, target_desk: to._id, allitems: true, kuver: 2 });
  const data = { all: true, source: { _id: from._id }, target: { _id: to._id } };
  const number = from.adisyon['number'];
  await bed.ask('/events', { action: 'desk.move', user: 'Can', adisyon_number: number, data });
  desk = (await tables.setSelectedTable(to._id))!;
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'lose-answer' });
  expect(await whileTimeFlies(() => pay(roads['cash'].payment(desk)), 150)).toBe(true);
  expect(await booked()).toEqual([100.1]);
});

it('asks who stays before some have paid, and drops the payment of whoever does not say', async () => {
  const payment = roads['one portion'].payment(desk);
  whoStays = async () => null;
  expect(await pay(payment)).toBe(false);
  whoStays = async () => {
    await bed.control('guests/pay', { desk: desk._id, amount: 90 });
    return { kuver: 1 };
  };
  expect(await pay(payment)).toBe(false);
  expect(await booked()).toEqual([90]);
});

it('takes no second payment while nobody knows of the first, and leaves both to their session', async () => {
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse' });
  const payment = roads['cash'].payment(desk);
  const storage = TestBed.inject(TokenStorageService);
  const both = async () => {
    const first = pay(payment);
    await vi.waitUntil(() => bed.toasts.length > 0);
    const second = await pay(payment);
    storage.beginSession(storage.getUser()!);
    return [await first, second];
  };
  expect(await whileTimeFlies(both)).toEqual([false, false]);
  expect(bed.toasts).toEqual(['PAY_TOAST.IN_DOUBT', 'PAY_TOAST.IN_DOUBT']);
  expect(await booked()).toEqual([]);
});

for (const [name, road] of Object.entries(roads))
  describe(name, () => {
    beforeEach(async () => {
      if (road.desk) desk = (await tables.setSelectedTable(await road.desk()))!;
    });

    it('is booked once', () => payAsPeopleDo(road));

    const cuts = road.requests.flatMap((request) => Object.keys(faults).map((fault) => [request, fault]));
    it.each(cuts)('%s: %s', async (request, fault) => {
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await payAsPeopleDo(road);
    });

    it('takes no second payment for a second tap', async () => {
      const payment = road.payment(desk);
      expect((await Promise.all([pay(payment), pay(payment)])).sort()).toEqual([false, true]);
      expect(await booked()).toEqual([road.booked ?? payment.sum]);
    });

    it('takes no more than what is left when a guest has paid by phone meanwhile', async () => {
      await bed.control('guests/pay', { desk: desk._id, amount: 90 });
      expect(await pay(road.payment(desk))).toBe(false);
      expect(await booked()).toEqual([90]);
      expect(bed.toasts).toEqual(['PAY_TOAST.SUM_CHANGED']);
    });

    it('says who was faster at another till', async () => {
      const path = road.requests[0].split(' ')[1];
      const having = { rest_id: TestBed.inject(TokenStorageService).getRestId() };
      await bed.control('faults', { method: 'POST', path, kind: 'refuse', having });
      const isPaid = whileTimeFlies(() => pay(road.payment(desk)), 150);
      // Ten seconds are over in a moment.
      const isAsked = async () => {
        const requests = await bed.control<{ path: string }[]>('requests');
        return requests.some((request) => request.path === path);
      };
      await vi.waitUntil(isAsked, { interval: 1 });
      const { total_price } = desk.adisyon;
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 1: total_price } });
      await bed.ask('/events', {
        action: 'desk.pay_all',
        user: 'Can',
        desk_id: desk._id,
        adisyon_number: desk.adisyon['number'],
      });
      expect(await isPaid).toBe(false);
      expect(await booked()).toEqual([total_price]);
      expect(bed.toasts.at(-1)).toBe('PAY_TOAST.ENDED_BY');
    });
  });

/*
 * Payment devices keep books of their own. Whatever breaks, and wherever: in the end both say the same, and until then a
 * stored sale and a message name the difference.
 */

interface Device {
  /** In the control's addresses. */
  name: string;
  troubles: readonly string[];
  /** Where its road can be cut, each with what makes the road go there. */
  requests: Record<string, object>;
}

const devices: Device[] = [
  {
    name: 'pavo-cloud',
    troubles: new PavoCloud(null as never).troubles,
    requests: {
      'GET /pavo/pairing_status': {},
      'GET /table/payments': {},
      'GET /table/get': {},
      'POST /pavo/payment_link_request': {},
      'GET /pavo/link_status': { trouble: 'charges without an answer' },
      'POST /pavo/cancel_link_request': { guest: 'leaves' },
      'POST /pavo/retry_link_close': { trouble: 'leaves the table open' },
    },
  },
  {
    name: 'pavo-terminal',
    troubles: new PavoTerminal(null as never).troubles,
    requests: {
      'POST /pavo/gmp_build_sale_data': {},
      'POST /CompleteSale': {},
      'POST /GetSaleResult': { trouble: 'charges without an answer' },
      'POST /AbortCurrentPayment': { guest: 'leaves' },
      'POST /Pairing': { trouble: 'not paired' },
      'POST /pavo/gmp_confirm': {},
    },
  },
  {
    name: 'ingenico',
    troubles: fiscalTroubles,
    requests: {
      'GET /has_handle': {},
      'POST /ingenico/build_sale': {},
      'POST /payment': {},
      'GET /void_all': { guest: 'leaves' },
      'POST /payment_resume': { trouble: 'restarts' },
      'POST /ingenico/confirm': {},
    },
  },
];

const cutsOfDevices = [
  'the answer is lost',
  'the request is lost',
  'the server fails',
  'the server refuses',
  'the answer comes after everybody gave up',
];

interface DeviceState {
  asks: object | null;
  charges: { amount: number }[];
  settings: RestSettings;
}

for (const { name, troubles, requests } of devices)
  describe(name, () => {
    const card = { ...all, pays: { 1: 100.1 }, sum: 100.1 };
    // The device takes what is paid in cash too, unless it is paid from the tables' screen.
    const cash = { ...card, pays: { 0: 100.1 }, from: 'tile' } as const;
    const change = (how: object) => bed.control<DeviceState>(`devices/${name}`, how);
    let sales: PendingDeviceSales;
    /** The button of the payment's toast. */
    let stopWaiting: (() => void) | undefined;

    beforeEach(async () => {
      bed.set((await change({ on: true, guest: 'pays' })).settings);
      openPage();
    });

    function openPage(): void {
      for (const event of ['pavo_payment_confirmed', 'pavo_payment_failed'])
        TestBed.inject(PrimarySocketService)
          .fromEvent(event)
          .subscribe((notice) => void serverEvents[event](notice, TestBed.inject(Injector)));
      sales = TestBed.inject(PendingDeviceSales);
      const toasts = TestBed.inject(DeviceToasts);
      const open = toasts.open.bind(toasts);
      vi.spyOn(toasts, 'open').mockImplementation((about) => ({
        ...open(about),
        show: (_, __, step) => void (stopWaiting = step?.action?.run),
        failed: (text) => void bed.toasts.push(text),
      }));
      if (name === 'ingenico') honestCashier(bed, {}, bed.toasts);
      // Whoever is asked looks at the device first.
      vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async () => {
        const { asks, charges } = await change({});
        bed.toasts.push('a question');
        return !asks && !charges.length;
      });
    }

    /** As a cashier does whose guest is nowhere to be seen. */
    const payWithPatience = (payment: Payment, goesOn = new Promise<false>(() => undefined)) =>
      whileTimeFlies(() => {
        const givesUp = setInterval(() => stopWaiting?.(), 40_000);
        return Promise.race([pay(payment), goesOn]).finally(() => clearInterval(givesUp));
      }, 400);

    /** What left the guests' cards, by the device's books and by the server's. */
    async function ofCards(): Promise<[charged: number[], booked: number[]]> {
      const { charges } = await change({});
      const { bookings } = await bed.control<Ledger>('ledger');
      const booked = bookings.filter(({ desk_id, pays }) => desk_id === desk._id && pays[1]);
      return [charges.map(({ amount }) => amount), booked.map(({ pays }) => pays[1])];
    }

    /** The till says what it knows, a hasty cashier takes cash instead, and everything works again a little later. */
    async function endsWell(): Promise<void> {
      for (const payment of [card, cash]) {
        bed.toasts.length = 0;
        const isPaid = await payWithPatience(payment);
        const [charged, inBooks] = await ofCards();
        if (String(charged) !== String(inBooks)) expect(sales.unsettled(desk._id)).toHaveLength(1);
        if (isPaid) break;
        expect(bed.toasts).not.toEqual([]);
      }
      await isSettled();
    }

    async function isSettled(): Promise<void> {
      await bed.control('faults', undefined, 'DELETE');
      await change({ trouble: 'none', guest: 'pays' });
      const minutes = async () => {
        sales.sessionStarted();
        await new Promise((done) => setTimeout(done, 120_000));
      };
      await whileTimeFlies(minutes, 150);
      const now = await tables.getTable(desk._id);
      if (now?.adisyon.items.some(isActive)) expect(await payWithPatience(card)).toBe(true);
      const [charged, inBooks] = await ofCards();
      expect(charged).toEqual(inBooks);
      expect(await booked()).toEqual([100.1]);
      expect(sales.unsettled(desk._id)).toEqual([]);
    }

    it.each(troubles)('charges and books once: %s', async (trouble) => {
      await change({ trouble });
      await endsWell();
    });

    it.each(['refused', 'leaves'])('charges and books once: the guest is %s', async (guest) => {
      await change({ guest });
      await endsWell();
    });

    it.each<[string, () => void]>([
      ['somebody cancels just as the guest pays', () => stopWaiting?.()],
      ['somebody signs out while the guest pays', signOutAndIn],
    ])('charges and books once: %s', async (_, happen) => {
      await change({ guest: 'thinks' });
      const payMeanwhile = async () => {
        const isPaid = pay(card);
        await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
        happen();
        await change({ guest: 'pays' });
        return isPaid;
      };
      await whileTimeFlies(payMeanwhile, 400);
      await isSettled();
    });

    function signOutAndIn(): void {
      const storage = TestBed.inject(TokenStorageService);
      const [user, rest, staff] = [storage.getUser()!, storage.getRest()!, storage.getPersonnel()];
      const access_token = storage.getAccessToken()!;
      storage.clear();
      sales.sessionEnded();
      storage.beginSession({ ...user, access_token });
      storage.setRest(rest);
      storage.setPersonnel(staff);
    }

    it.each(Object.keys(requests))(
      'settles what was under way when the page was closed: %s',
      async (request) => {
        await change(requests[request]);
        const [method, path] = request.split(' ');
        await bed.control('faults', { method, path, kind: 'late-answer' });
        const isAsked = vi.waitUntil(async () => {
          const asked = await bed.control<{ method: string; path: string }[]>('requests');
          return asked.some((one) => one.method === method && one.path === path);
        }, 20_000);
        await payWithPatience(
          card,
          isAsked.then(() => false),
        );
        bed.reload();
        openPage();
        tables = TestBed.inject(TableService);
        desk = (await tables.setSelectedTable(desk._id))!;
        await isSettled();
      },
    );

    it('books what a guest has paid whose till was signed out meanwhile', async () => {
      await change({ guest: 'thinks' });
      const storage = TestBed.inject(TokenStorageService);
      const [user, access_token] = [storage.getUser()!, storage.getAccessToken()!];
      const signOut = async () => {
        const isPaid = pay(card);
        await vi.waitUntil(async () => (await change({})).asks);
        storage.clear();
        sales.sessionEnded();
        await change({ guest: 'pays' });
        return isPaid;
      };
      expect(await whileTimeFlies(signOut, 150)).toBe(false);
      storage.beginSession({ ...user, access_token });
      bed.toasts.length = 0;
      await isSettled();
      expect(bed.toasts).toEqual(['ORDERS_PAVO.PENDING_SALE_SERVICE.SAVED_AND_CLOSED']);
    });

    const cuts = Object.keys(requests).flatMap((request) => cutsOfDevices.map((fault) => [request, fault]));
    it.each(cuts)('%s: %s', async (request, fault) => {
      await change(requests[request]);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await endsWell();
      const asked = await bed.control<{ method: string; path: string }[]>('requests');
      expect(asked.map((one) => `${one.method} ${one.path}`)).toContain(request);
    });
  });

/*
 * A colleague lends a meal right to the check, a student pays what is on the balance, and a card the rest. Three ledgers
 * know a part of it each.
 */
describe('a campus', () => {
  const campus = 'campus';
  const terminal = 'pavo-terminal';
  const toCampus = { ...all, pays: { 58: 100.1 }, sum: 100.1 };
  const change = (name: string, how: object) => bed.control<DeviceState>(`devices/${name}`, how);
  /** Whether the person at the till gives a balance back whose check was not paid. */
  let givesBack: boolean;

  beforeEach(async () => {
    givesBack = true;
    for (const name of [campus, terminal])
      bed.set((await change(name, { on: true, guest: 'pays' })).settings);
    openPage();
  });

  function openPage(): void {
    tables = TestBed.inject(TableService);
    vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(
      async (component: unknown, inputs: object) => {
        if (component === KampoIndirimModalComponent)
          await atCampus((inputs as { dialog: KampoDialog }).dialog);
        if (component === PaymentModalComponent) await atPaymentWindow(inputs as PaymentInputs);
        return null as never;
      },
    );
    vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async ({ title }) => {
      bed.toasts.push(title);
      if (title.includes('BAKIYE_IADE_SORU')) return givesBack;
      const { asks, charges } = await change(terminal, {});
      return !asks && !charges.length;
    });
  }

  /** The colleague shows the code first, then the student. */
  async function atCampus(dialog: KampoDialog): Promise<void> {
    const reader = vi.spyOn(TestBed.inject(CardReaderService), 'scanQr');
    reader.mockImplementation(async () => {
      const hasRight = !!dialog.ozet()?.haklar.length || !!dialog.adaylar().length;
      return hasRight ? 'KAMPO-3' : 'KAMPO-1';
    });
    await dialog.ac();
    for (let tap = 0; tap < 6 && dialog.acik(); tap++) {
      if (dialog.yazmaHatasi()) await dialog.yenidenYaz();
      else if (dialog.onaylanabilir()) await dialog.onaylaHepsi();
      else if (dialog.okutulabilir()) await dialog.okut();
      else break;
    }
    if (dialog.hata()) bed.toasts.push(dialog.hata()!.mesaj);
    if (dialog.kalanVar()) dialog.kalaniOde();
    else await dialog.kapat();
  }

  type PaymentInputs = { pay: (payment: Payment) => Promise<boolean>; balance?: KampoBalance };

  /** What the balance has left is paid by card. */
  async function atPaymentWindow({ pay, balance }: PaymentInputs): Promise<void> {
    const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
    if (balance) draft.beginWith(balance);
    draft.method.set(PAYMENT_METHODS[1]);
    if (balance) draft.addShare();
    await pay(draft.payment());
  }

  interface Charges {
    charges: { device: string; amount: number; isBalance?: boolean }[];
    bookings: { desk_id: string; pays: Record<string, number> }[];
  }

  /** What each side has taken in the end, and what the books say. */
  async function ledgers() {
    const { charges, bookings } = await bed.control<Charges>('ledger');
    const total = (amounts: number[]) => Math.round(amounts.reduce((sum, one) => sum + one, 0) * 100) / 100;
    const taken = (device: string, isBalance?: boolean) =>
      total(
        charges
          .filter((one) => one.device === device && one.isBalance === isBalance)
          .map(({ amount }) => amount),
      );
    const pays = bookings.filter(({ desk_id }) => desk_id === desk._id).map((one) => one.pays);
    const inBooks = (index: number) => total(pays.map((each) => each[index] ?? 0));
    return {
      right: taken(campus, false),
      balance: taken(campus, true),
      terminal: taken(terminal),
      inBooks: { balance: inBooks(16), card: inBooks(1) },
    };
  }

  const tapKampo = () => whileTimeFlies(() => pay(toCampus), 600);
  /** What the background has to settle. */
  const minutesLater = () =>
    whileTimeFlies(async () => {
      TestBed.inject(PendingDeviceSales).sessionStarted();
      await new Promise((done) => setTimeout(done, 65_000));
    });
  const isOpen = async () => (await tables.getTable(desk._id))?.adisyon.items.some(isActive);

  /** Whoever stands at the till taps Kampo until the table is free. */
  async function endsWell(): Promise<void> {
    for (let tap = 0; tap < 5 && (await isOpen()); tap++) {
      await tapKampo();
      if (tap) await bed.control('faults', undefined, 'DELETE');
      if (tap) for (const name of [campus, terminal]) await change(name, { trouble: 'none' });
    }
    await minutesLater();
    const { right, balance, terminal: atTerminal, inBooks } = await ledgers();
    expect(inBooks).toEqual({ balance, card: Math.round((100.1 - right - balance) * 100) / 100 });
    // The terminal prints the receipt of the whole sum.
    expect(atTerminal).toBe(Math.round((balance + inBooks.card) * 100) / 100);
    expect(right).toBe(35);
    expect(TestBed.inject(KampoOperations).tumBekleyenler()).toEqual([]);
  }

  it('pays one check with a right, a balance and a card', async () => {
    await endsWell();
    expect(await ledgers()).toMatchObject({ right: 35, balance: 40, inBooks: { balance: 40, card: 25.1 } });
  });

  it('has settled the balance when the rest is paid without a terminal', async () => {
    bed.set({ pavo: false });
    await tapKampo();
    expect(await ledgers()).toMatchObject({ balance: 40, inBooks: { balance: 40, card: 25.1 } });
    expect(TestBed.inject(KampoOperations).tumBekleyenler()).toEqual([]);
  });

  it.each([
    ['gives a balance back for which nobody has answered, once the table is paid', ['pay', 'abandon'], 0],
    ['books a balance of which the service has told only when it was given up', ['pay'], 40],
  ])('%s', async (_, silent, balance) => {
    const lost = { method: 'POST', kind: 'lose-answer', times: 99 };
    for (const what of silent) {
      const having = what === 'pay' ? { kismi_bakiye: true } : {};
      await bed.control('faults', { ...lost, path: `/campus/api/kampo_meal_${what}/`, having });
    }
    await tapKampo();
    expect(await ledgers()).toMatchObject({ right: 35, balance, terminal: 65.1, inBooks: { balance } });
  });

  it('takes no cash for what a balance has paid already', async () => {
    givesBack = false;
    await change(terminal, { guest: 'refused' });
    await tapKampo();
    await change(terminal, { guest: 'pays' });
    await whileTimeFlies(() => pay({ ...all, pays: { 0: 65.1 }, sum: 65.1 }), 600);
    await endsWell();
  });

  const refund = 'ORDERS_PAVO.KAMPO_YENI.BAKIYE_IADE_SORU';

  it('asks nobody to give a balance back while a terminal may have the rest', async () => {
    await bed.control('faults', { method: 'POST', path: '/CompleteSale', kind: 'lose-answer' });
    await bed.control('faults', {
      method: 'POST',
      path: '/GetSaleResult',
      kind: 'refuse',
      after: 1,
      times: 99,
    });
    await tapKampo();
    expect(bed.toasts).not.toContain(refund);
    expect(await ledgers()).toMatchObject({ balance: 40, inBooks: { balance: 0 } });
    await bed.control('faults', undefined, 'DELETE');
    await minutesLater();
    expect(await isOpen()).toBeFalsy();
    await endsWell();
  });

  it.each([
    ['gives a balance back that no payment has used before the table was closed', false, 0],
    ['knows a payment of an earlier page that holds a balance', true, 40],
  ])('%s', async (_, isBooked, balance) => {
    givesBack = false;
    bed.set({ pavo: false });
    await bed.control('faults', {
      ...{ method: 'POST', path: '/table/pay_all', times: 2 },
      ...(isBooked ? { kind: 'late-answer' } : { status: 200, body: { status: false, message: 'no' } }),
    });
    const isPaid = async () => (await booked()).length > 0;
    await whileTimeFlies(() =>
      isBooked ? Promise.race([pay(toCampus), vi.waitUntil(isPaid)]) : pay(toCampus),
    );
    if (!isBooked) {
      expect(bed.toasts).toContain(refund);
      await bed.control('faults', undefined, 'DELETE');
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 65.1 } });
      const about = { desk_id: desk._id, adisyon_number: desk.adisyon['number'] };
      await bed.ask('/events', { action: 'desk.pay_all', user: 'Can', ...about });
    }
    bed.reload();
    openPage();
    givesBack = true;
    await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...line, unique_id: 'c' }], kuver: 2 });
    desk = (await tables.setSelectedTable(desk._id))!;
    await whileTimeFlies(() => pay({ ...toCampus, sum: 33.35 }), 600);
    expect(bed.toasts.filter((one) => one === refund)).toHaveLength(isBooked ? 0 : 2);
    expect(await ledgers()).toMatchObject({ balance, inBooks: { balance } });
  });

  const ofBalance = { having: { kismi_bakiye: true } };
  const requests: Record<
    string,
    { request: string; campus?: string; terminal?: string; guest?: string; having?: object }
  > = {
    'who is it': { request: 'POST /campus/api/kampo_identify/' },
    'the right is taken': { request: 'POST /campus/api/kampo_meal_pay/' },
    'the right is written': { request: 'POST /order/iskonto_yap' },
    'the balance is taken': { request: 'POST /campus/api/kampo_meal_pay/', ...ofBalance },
    'a payment is given up': { request: 'POST /campus/api/kampo_meal_abandon/', campus: 'busy' },
    'the balance goes back': { request: 'POST /campus/api/kampo_meal_cancel/', guest: 'refused' },
    'the sale is built': { request: 'POST /pavo/gmp_build_sale_data' },
    'the card is charged': { request: 'POST /CompleteSale' },
    'the money is booked': { request: 'POST /pavo/gmp_confirm' },
  };
  const cuts = Object.keys(requests).flatMap((name) =>
    cutsOfDevices.filter((fault) => fault !== 'the server refuses').map((fault) => [name, fault]),
  );

  async function cut(name: string, fault: object): Promise<string> {
    const { request, campus: trouble, guest, having } = requests[name];
    const [method, path] = request.split(' ');
    if (trouble) await change(campus, { trouble });
    if (guest) await change(terminal, { guest });
    await bed.control('faults', { method, path, having, ...fault });
    return path;
  }

  it.each(cuts)('%s: %s', async (name, fault) => {
    const path = await cut(name, faults[fault]);
    await tapKampo();
    await change(terminal, { guest: 'pays' });
    await endsWell();
    const asked = await bed.control<{ path: string }[]>('requests');
    expect(asked.map((one) => one.path)).toContain(path);
  });

  it.each(Object.keys(requests))('goes on where the page was closed: %s', async (name) => {
    const path = await cut(name, { kind: 'late-answer' });
    const isAsked = vi.waitUntil(async () => {
      const asked = await bed.control<{ path: string; body: object }[]>('requests');
      return asked.some((one) => one.path === path && (!requests[name].having || 'kismi_bakiye' in one.body));
    }, 20_000);
    await whileTimeFlies(() => Promise.race([pay(toCampus), isAsked]), 600);
    bed.reload();
    await bed.control('faults', undefined, 'DELETE');
    await change(terminal, { guest: 'pays' });
    await change(campus, { trouble: 'none' });
    openPage();
    desk = (await tables.setSelectedTable(desk._id))!;
    await endsWell();
  });
});

/* Guests pay at these terminals without any till, so no till may lose sight of a payment, nor take it for another one. */
describe('a payment that comes by itself', () => {
  beforeEach(async () => {
    const { settings } = await bed.control<DeviceState>('devices/tsm', { on: true });
    bed.set({ ...settings, print_close: true });
    openPage();
  });

  function openPage(): void {
    tables = TestBed.inject(TableService);
    TestBed.inject(PrimarySocketService)
      .fromEvent('tsm_payment_created')
      .subscribe((notice) => void heard('tsm_payment_created', notice));
  }

  const heard = (event: string, notice: unknown) => serverEvents[event](notice, TestBed.inject(Injector));
  const guestPays = (receipt: object = {}) =>
    bed.control('devices/tsm/act', { desk_id: desk._id, ...receipt });
  const owedNow = async () => (await tables.getTable(desk._id))?.adisyon.remaining_total;
  const minutesLater = (when: () => Promise<unknown> = guestPays) =>
    whileTimeFlies(async () => {
      await when();
      await new Promise((done) => setTimeout(done, 100_000));
    }, 200);
  const bills = async () => (await bed.papers()).filter(({ text }) => /TOPLAM +100\.10 TL/.test(text));

  const requests = ['GET /tsm_payment/get', 'GET /table/payments', 'GET /table/get', 'POST /table/pay_all'];
  const cuts = requests.flatMap((request) => Object.keys(faults).map((fault) => [request, fault]));
  it.each([['', ''], ...cuts])('is booked once: %s %s', async (request, fault) => {
    const [method, path] = request.split(' ');
    if (request) await bed.control('faults', { method, path, ...faults[fault] });
    await minutesLater();
    expect([await booked(), await owedNow()]).toEqual([[100.1], 0]);
    expect(await bills()).toHaveLength(1);
    expect(tables.getSelectedTable()).toBeNull();
    expect(bed.toasts).not.toContain('PAY_TOAST.TERMINAL_NOT_BOOKED');
  });

  it.each(requests.filter((one) => !one.endsWith('payments')))(
    'goes on after a reload: %s',
    async (request) => {
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
      await whileTimeFlies(async () => {
        await guestPays();
        await new Promise((done) => setTimeout(done, 8_000));
      });
      expect(await booked()).toEqual([]);
      bed.reload();
      openPage();
      await bed.control('faults', undefined, 'DELETE');
      await minutesLater(async () => heard('app_login_result', {}));
      expect([await booked(), await owedNow()]).toEqual([[100.1], 0]);
    },
  );

  it('goes on when somebody signs out and in again meanwhile', async () => {
    await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse', times: 99 });
    const storage = TestBed.inject(TokenStorageService);
    const signInAnew = async () => {
      await guestPays();
      await new Promise((done) => setTimeout(done, 8_000));
      storage.beginSession({ ...storage.getUser()!, access_token: storage.getAccessToken()! });
      await bed.control('faults', undefined, 'DELETE');
      await heard('app_login_result', {});
    };
    await minutesLater(signInAnew);
    expect([await booked(), await owedNow()]).toEqual([[100.1], 0]);
  });

  it('leaves it to another till that is faster', async () => {
    const pays = { 1: 100.1 };
    await bed.control('faults', {
      method: 'POST',
      path: '/table/pay_all',
      after: 1,
      kind: 'delay',
      delayMs: 100,
    });
    await minutesLater(async () => {
      const tsm = await guestPays();
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays, tsm, confirm_online_pending: true });
    });
    expect([await booked(), await bills(), bed.toasts]).toEqual([[100.1], [], []]);
    expect(tables.getSelectedTable()).toBeNull();
  });

  it('waits for the sale of that table, and names what was charged twice', async () => {
    const slow = { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 100 };
    await bed.control('faults', slow);
    await minutesLater(async () => {
      const isPaid = pay(roads['cash'].payment(desk));
      await guestPays();
      expect(await isPaid).toBe(true);
    });
    expect(await booked()).toEqual([100.1]);
    expect(bed.toasts).toContain('PAY_TOAST.TERMINAL_NOT_BOOKED');
  });

  it('leaves the table open for what nobody has sent yet, and says when the receipt is smaller', async () => {
    order();
    await minutesLater(() =>
      guestPays({
        PaymentList: [
          { PaymentType: 4, PaymentAmount: 6000 },
          { PaymentType: 1, PaymentAmount: 3000 },
        ],
      }),
    );
    const { bookings } = await bed.control<Ledger>('ledger');
    expect(bookings.at(-1)!.pays).toEqual({ 0: 33.37, 1: 66.73 });
    expect(bed.toasts).toContain('PAY_TOAST.TERMINAL_DIFFERS');
    expect(TestBed.inject(BasketService).unsentItems()).toHaveLength(1);
    expect(tables.getSelectedTable()?._id).toBe(desk._id);
  });
});
