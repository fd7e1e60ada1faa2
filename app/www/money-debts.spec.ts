/*
 * Collects a customer's debt of 100.1 through the page's own services, against a test server whose
 * requests can be cut, delayed or refused. Each test first writes the debt with `owe`, then runs
 * `collect` and compares three accounts: the answer of `collect`, what the server still has open,
 * and, with a device, what the device has charged. The first group pays at the till without a
 * device, the second runs the same checks for each entry of `devices`. Long waits run inside
 * `whileTimeFlies`, so that retries which take minutes end within a test.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { idOf } from '../../local-server/ids';
import { PavoCloud } from '../../local-server/devices/pavo-cloud';
import { PavoTerminal } from '../../local-server/devices/pavo-terminal';
import { DebtCollection } from './checkout/debts/debt-collection';
import { PendingPayments } from './checkout/stored-payments/pending-payments';
import {
  TestedDevice,
  cutsOf,
  followNews,
  openDevicePage,
  withPatience,
} from './checkout/testing/device-page';
import {
  DeviceState,
  bed,
  desk,
  faults,
  openPayingTable,
  startSession,
} from './checkout/testing/paying-table';
import { TokenStorageService } from './core/session/token-storage.service';
import { whileTimeFlies } from './core/testing/fast-time';
import { Customer } from './customer-book/customer';
import { CustomerGelir } from './customer-book/customer-gelir';
import { CustomerGelirs } from './customer-book/customer-gelirs';
import { CustomerService } from './customer-book/customer.service';
import { serverEvents } from './server-events';
// What the pages fetch with the first news of a payment would come too late where minutes pass in a moment.
import './checkout/pavo/pavo-link-news';

/*
 * What a customer owes from before, collected in every way and cut at every request: paid once and booked once, or the
 * person was told what is open.
 */

const id = idOf('customer', 10);
/**
 * Both are filled by `owe` and not renewed afterwards. `collect` therefore goes on with the debt
 * as it was first read, like a page that has not heard of a later payment.
 */
let customer: Customer;
let debt: CustomerGelir;

beforeEach(openPayingTable);

/** Writes the table's check on the customer's account; `extras` say which terminal has printed it. */
async function owe(extras?: object): Promise<void> {
  // With `extras` the debt comes from the confirmation of a printed sale, without them from a
  // plain booking. The two reads below must follow the request, since `collect` needs the customer
  // and the debt that it creates.
  const path = extras ? '/pavo/gmp_confirm' : '/table/pay_cari';
  await bed.ask(path, { desk_id: desk._id, cari_user_id: id, pays: { 99: 100.1 }, ...extras });
  customer = (await TestBed.inject(CustomerService).fetchSingleCustomer(id))!;
  debt = await readDebt();
}

/**
 * Takes the first entry, so the customer must have no other debt in front of it. It reads through
 * the page's `CustomerGelirs`, which is also how a test lets the page learn what another till has
 * done.
 */
const readDebt = async () => (await TestBed.inject(CustomerGelirs).fetchCustomerGelirs(id))[0];
/**
 * Asks the server directly, past the page's services, so a wrong belief of the page can't hide
 * here.
 */
const owed = async () => (await bed.ask<Customer>(`/customer/get?customer_id=${id}`)).total_debt;
/**
 * 40.1 and 60 make up the whole 100.1, in two methods. It resolves to whether the debt is paid,
 * not to whether this call took the money.
 */
const collect = () => TestBed.inject(DebtCollection).collect(customer, debt, { 0: 40.1, 1: 60 });

describe('at the till', () => {
  beforeEach(() => owe());

  // Two requests times the kinds of fault. The empty pair put in front of them below is the run
  // without any fault.
  const cuts = ['POST /customer/pay_gelir', 'GET /customer/gelirs'].flatMap((request) =>
    Object.keys(faults).map((fault) => [request, fault]),
  );
  it.each([['', ''], ...cuts])('%s: %s', async (request, fault) => {
    const [method, path] = request.split(' ');
    if (request) await bed.control('faults', { method, path, ...faults[fault] });
    // A failed collection is allowed if the person was told and the whole debt is still open. The
    // second attempt has to succeed although nobody lifts the fault in between.
    if (!(await whileTimeFlies(collect, 150))) {
      expect(bed.toasts).not.toEqual([]);
      expect(await owed()).toBe(100.1);
      expect(await whileTimeFlies(collect, 150)).toBe(true);
    }
    expect([await owed(), (await readDebt()).is_paid]).toEqual([0, true]);
    expect(TestBed.inject(CustomerGelirs).collected().has(debt._id)).toBe(true);
  });

  it('takes no second payment while nobody knows of the first', async () => {
    await bed.control('faults', { method: 'POST', path: '/customer/pay_gelir', kind: 'refuse' });
    const both = async () => {
      // Not awaited: the second attempt has to start while the first is still in doubt, which its
      // first toast shows. The second is awaited before the first, so a wait for the first one's
      // end must not block it.
      const first = collect();
      await vi.waitUntil(() => bed.toasts.length > 0);
      return [await collect(), await first];
    };
    expect(await whileTimeFlies(both)).toEqual([false, false]);
    // Two attempts, but one message that the money has not arrived, since only one request was
    // ever in question.
    expect(bed.toasts).toEqual(['PAY_TOAST.IN_DOUBT', 'PAY_TOAST.IN_DOUBT', 'PAY_TOAST.NOT_ARRIVED']);
  });

  it.each([
    ['here', collect],
    [
      'at another till',
      async () => {
        const payments = [{ method_index: 0, amount: 100.1 }];
        // Booked past the page, which hears of it through the `readDebt` that follows. Without
        // that read nothing here would tell the page to take its message away.
        await bed.ask('/customer/pay_gelir', { gelir_id: debt._id, payments });
        await readDebt();
      },
    ],
  ])('says that money was not recorded until the debt is paid %s', async (_, pay) => {
    await bed.control('faults', { method: 'POST', path: '/customer/pay_gelir', kind: 'refuse' });
    expect(await whileTimeFlies(collect, 150)).toBe(false);
    expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
    await pay();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
  });

  it('takes no money for a second tap, nor for what another till has collected meanwhile', async () => {
    // Sorting puts false before true, so it doesn't matter which of the two taps wins, as long as
    // exactly one does.
    expect((await Promise.all([collect(), collect()])).sort()).toEqual([false, true]);
    // Emptied in place, because `bed.toasts` is the list that the next expectation reads. The
    // third `collect` then answers true without taking money, as the debt is paid.
    bed.toasts.length = 0;
    expect(await collect()).toBe(true);
    expect(bed.toasts).toEqual(['CUSTOMER_DETAIL.CARI_PAY_MODAL.PAID_BEFORE']);
  });

  it('says that it is paid, and not that it failed, when the server refuses the second of two requests', async () => {
    const payments = [{ method_index: 0, amount: 100.1 }];
    const gelirs = TestBed.inject(CustomerGelirs);
    // Has to be bound before the spy replaces the method, or `send` would call the spy again
    // without end.
    const send = gelirs.payGelir.bind(gelirs);
    vi.spyOn(gelirs, 'payGelir').mockImplementation(async (...request) => {
      // Books the debt just before the page's own request leaves, so that one comes second and
      // meets a debt that is already paid.
      await bed.ask('/customer/pay_gelir', { gelir_id: debt._id, payments });
      return send(...request);
    });
    expect(await whileTimeFlies(collect, 150)).toBe(true);
    expect(bed.toasts).toEqual(['CUSTOMER_DETAIL.CARI_PAY_MODAL.PAID_BEFORE']);
  });
});

/**
 * The keys are the requests that a collection makes, the values the state a device must be in for
 * the request to happen at all: `{}` means that the plain course gets there. The order matters, as
 * the last entry has to be the request that books the money; a test below picks it with `at(-1)`.
 * The devices made with null serve just to read their list of troubles.
 */
const devices: TestedDevice[] = [
  {
    name: 'pavo-terminal',
    troubles: new PavoTerminal(null as never).troubles,
    requests: {
      'GET /customer/gelirs': {},
      'POST /pavo/gmp_build_current_sale_data': {},
      'POST /CurrentSale': {},
      'POST /GetSaleResult': { trouble: 'charges without an answer' },
      'POST /AbortCurrentPayment': { guest: 'leaves' },
      'POST /pavo/gmp_confirm_cari': {},
    },
  },
  {
    name: 'pavo-cloud',
    troubles: new PavoCloud(null as never).troubles,
    requests: {
      'GET /customer/gelirs': {},
      'POST /pavo/current_sale_link_request': {},
      'GET /pavo/link_status': { trouble: 'charges without an answer' },
      'POST /pavo/cancel_link_request': { guest: 'leaves' },
      'POST /customer/pay_gelir': { trouble: 'leaves the table open' },
    },
  },
];

for (const { name, troubles, requests } of devices)
  describe(name, () => {
    // Answers with the device's state after the change, so `change({})` is the way to read it.
    const change = (how: object) => bed.control<DeviceState>(`devices/${name}`, how);
    // Looked up at each call and not kept, because some tests reload the page midway and must see
    // the sales of the new one.
    const pending = () => TestBed.inject(PendingPayments);

    beforeEach(async () => {
      // The device comes first, since its answer holds the settings that the page needs when it
      // opens. The debt comes last and is written as a printed sale.
      const { settings } = await change({ on: true, guest: 'pays' });
      bed.set({ ...settings, pavo_cari_yonlendir: true });
      openPage();
      await owe({ gmp_ip: '127.0.0.1', sicil_no: 'PAV1', order_no: 'a_1' });
    });

    function openPage(): void {
      followNews(serverEvents, ['pavo_payment_confirmed', 'pavo_payment_failed']);
      openDevicePage(change);
    }

    const charged = async () => {
      const { charges } = await change({});
      return charges.reduce((sum, { amount }) => sum + amount, 0);
    };

    /** The till says what it knows, a hasty cashier tries again, and everything works a little later. */
    async function endsWell(): Promise<void> {
      for (let tries = 0; tries < 2; tries++) {
        bed.toasts.length = 0;
        const isPaid = await withPatience(collect);
        // Charged 0 with 100.1 owed agrees, and so does charged 100.1 with 0 owed. Charged 100.1
        // with 100.1 still owed does not: then exactly one stored sale must name the difference.
        if ((await charged()) !== 100.1 - (await owed()))
          expect(pending().unsettled(debt._id)).toHaveLength(1);
        if (isPaid) break;
        expect(bed.toasts).not.toEqual([]);
      }
      await isSettled();
    }

    async function isSettled(): Promise<void> {
      // Repairs come first: faults lifted, device healthy, guest willing. Then a session starts
      // and two minutes pass, in which the till has to settle by itself what it has stored.
      await bed.control('faults', undefined, 'DELETE');
      await change({ trouble: 'none', guest: 'pays' });
      const minutes = async () => {
        startSession();
        await new Promise((done) => setTimeout(done, 120_000));
      };
      await whileTimeFlies(minutes, 150);
      // Collects again just where the debt is still open. A sale that was charged but forgotten
      // would show up here as a second charge, 200.2 instead of 100.1.
      if (await owed()) expect(await withPatience(collect)).toBe(true);
      expect([await charged(), await owed()]).toEqual([100.1, 0]);
      expect((await readDebt()).is_paid).toBe(true);
      expect(TestBed.inject(CustomerGelirs).collected().has(debt._id)).toBe(true);
      expect(pending().unsettled(debt._id)).toEqual([]);
    }

    it.each(troubles)('charges and books once: %s', async (trouble) => {
      await change({ trouble });
      await endsWell();
    });

    it.each(['refused', 'leaves'])('charges and books once: the guest is %s', async (guest) => {
      await change({ guest });
      await endsWell();
    });

    it.each(cutsOf(requests))('%s: %s', async (request, fault) => {
      await change(requests[request]);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await endsWell();
      const asked = await bed.control<{ method: string; path: string }[]>('requests');
      // Proves that the cut request was made at all. Otherwise a case could pass without its fault
      // ever having met anything.
      expect(asked.map((one) => `${one.method} ${one.path}`)).toContain(request);
    });

    const underWay = () => vi.waitUntil(async () => (await change({})).asks);

    it('settles what was under way when the page was closed, and asks for no table', async () => {
      await change({ guest: 'thinks' });
      await whileTimeFlies(async () => {
        // Left without an await, since the page is closed before the collection can end.
        void collect();
        await underWay();
      });
      bed.reload();
      openPage();
      await isSettled();
      // Stored sales are found by the debt's id where a table's id would stand. That id must not
      // reach the server as a table, so the whole log is searched as text.
      expect(JSON.stringify(await bed.control('requests'))).not.toContain(`"desk_id":"${debt._id}"`);
    });

    it('charges nobody twice in silence when another till collects what a closed page had sent', async () => {
      await change({ guest: 'thinks' });
      await whileTimeFlies(async () => {
        void collect();
        await underWay();
      });
      const payments = [{ method_index: 0, amount: 100.1 }];
      await bed.ask('/customer/pay_gelir', { gelir_id: debt._id, payments });
      bed.reload();
      openPage();
      // The terminal can't be told to stop.
      await bed.control('faults', { method: 'POST', path: '/pavo/cancel_link_request', times: 99 });
      // The guest pays after the first minute, when the debt is already paid at the other till,
      // and the second minute leaves time to notice it.
      const minutes = async () => {
        startSession();
        await new Promise((done) => setTimeout(done, 60_000));
        await change({ guest: 'pays' });
        await new Promise((done) => setTimeout(done, 60_000));
      };
      await whileTimeFlies(minutes, 150);
      const isTold = bed.toasts.includes('ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED');
      // Whether a charge still happens may differ between the devices. Either outcome is accepted,
      // but the message has to appear exactly when money was taken.
      expect(isTold).toBe((await charged()) > 0);
    });

    it('names whoever took the money, also when it is recorded at somebody else’s till', async () => {
      const [request, how] = Object.entries(requests).at(-1)!;
      const [method, path] = request.split(' ');
      await change(how);
      // Refused so often that the booking is still open when the staff changes.
      await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
      expect(await withPatience(collect)).toBe(false);
      TestBed.inject(TokenStorageService).setPersonnel({ email: 'Can' });
      await isSettled();
      const asked = await bed.control<{ path: string; body: object }[]>('requests');
      // The log holds the refused attempts too. The last one was sent after the change of staff
      // and must still carry the name from the time of the payment.
      expect(asked.findLast((one) => one.path === path)!.body).toMatchObject({
        closed_by: { name: 'Deniz' },
      });
    });

    it('says that the customer may have paid twice when another till was faster', async () => {
      await change({ guest: 'thinks' });
      const payments = [{ method_index: 0, amount: 100.1 }];
      const isPaid = withPatience(async () => {
        const end = collect();
        await underWay();
        await bed.ask('/customer/pay_gelir', { gelir_id: debt._id, payments });
        await change({ guest: 'pays' });
        return end;
      });
      // False although the debt is paid: this charge of 100.1 came on top of the other till's
      // booking, so it paid for nothing.
      expect(await isPaid).toBe(false);
      expect(await charged()).toBe(100.1);
      expect(bed.toasts.at(-1)).toBe('ORDERS_PAVO.PENDING_SALE_SERVICE.ADISYON_CHANGED');
    });
  });
