/*
 * Pays a table of 100.1 through simulated payment devices while requests are cut, pages reload,
 * sessions end or storage is full, and checks that the device's charges and the server's bookings
 * agree in the end. The first part runs one set of tests for each entry of `devices`: a test
 * brings the device into a state with `change`, pays with `payWithPatience`, and lets `endsWell`
 * or `isSettled` repair everything and compare the books. The second part starts from the other
 * side, with payments that a terminal reports without any till having asked. Tests that reload
 * must call `openPage` again, since it connects the new page with the server's news.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fiscalTroubles } from '../../local-server/devices/fiscal-device';
import { PavoCloud } from '../../local-server/devices/pavo-cloud';
import { PavoTerminal } from '../../local-server/devices/pavo-terminal';
import { BasketService } from './basket/basket.service';
import { PendingPayments } from './checkout/stored-payments/pending-payments';
import { honestCashier } from './checkout/ingenico/testing/honest-cashier';
import { Payment } from './checkout/payment';
import { CollectedShares } from './checkout/payment-modal/collected-shares';
import { PaymentDraft } from './checkout/payment-modal/payment-draft';
import {
  TestedDevice,
  cutsOf,
  followNews,
  openDevicePage,
  stopWaiting,
  withPatience,
} from './checkout/testing/device-page';
import {
  all,
  bed,
  booked,
  bookings,
  desk,
  DeviceState,
  endSession,
  faults,
  inCash,
  line,
  openDesk,
  openPayingTable,
  order,
  pay,
  startSession,
  tables,
} from './checkout/testing/paying-table';
import { isActive } from './checks/adisyon-item';
import { Desk } from './checks/desk';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { Duties } from './core/duties/duties';
import { TokenStorageService } from './core/session/token-storage.service';
import { whileTimeFlies } from './core/testing/fast-time';
import { heirs } from './core/testing/server-bed';
import { CashDrawerService } from './devices/drawer/cash-drawer.service';
import { duties } from './duties';
import { LineActions } from './ordering/actions/line-actions';
import { OrderSending } from './sending/order-sending';
import { serverEvents } from './server-events';
import { Dialogs } from './shell/window/dialogs';
// What the pages fetch with the first news of a payment would come too late where minutes pass in a moment.
import './checkout/pavo/pavo-link-news';
import './checkout/tsm/tsm-payments';

/*
 * Payment devices keep books of their own. Whatever breaks, and wherever: in the end both say the same, and until then a
 * stored sale and a message name the difference.
 */

beforeEach(openPayingTable);

/**
 * Each request is listed with the state that makes the device's course reach it; `{}` needs
 * nothing special. The last entry of each device must stay the one that closes or books the sale,
 * because several tests take it with `at(-1)` and refuse it to get a card that is charged but not
 * booked.
 */
const devices: TestedDevice[] = [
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

/** Somebody else has taken all the room that was left. */
function fillStorage(): void {
  // Halves the size from 4,000,000 down to 1 and fills up at each step, so that in the end not
  // even one more character fits.
  for (let size = 4_000_000; size >= 1; size = Math.floor(size / 2))
    try {
      // Ends when `setItem` throws for lack of room. The key contains the number of entries, which
      // grows with each write, so no entry replaces an earlier one.
      for (;;) localStorage.setItem(`else-${localStorage.length}`, 'x'.repeat(size));
    } catch {
      // The rest is smaller.
    }
}

for (const { name, troubles, requests } of devices)
  describe(name, () => {
    const card = { ...all, pays: { 1: 100.1 }, sum: 100.1 };
    // The device takes what is paid in cash too, unless it is paid from the tables' screen.
    const cash = { ...card, pays: { 0: 100.1 }, from: 'tile' } as const;
    const change = (how: object) => bed.control<DeviceState>(`devices/${name}`, how);
    // Set anew by `openPage`, as a reload leaves the old instance behind.
    let sales: PendingPayments;

    beforeEach(async () => {
      bed.set((await change({ on: true, guest: 'pays' })).settings);
      openPage();
    });

    function openPage(): void {
      followNews(serverEvents, ['pavo_payment_confirmed', 'pavo_payment_failed']);
      sales = TestBed.inject(PendingPayments);
      openDevicePage(change);
      if (name === 'ingenico') honestCashier(bed, {}, bed.toasts);
    }

    // By default `goesOn` never resolves, so the payment alone decides. A test that passes its own
    // promise can stop waiting earlier; the payment itself is not cancelled by that and runs on.
    const payWithPatience = (payment: Payment, goesOn = new Promise<false>(() => undefined)) =>
      withPatience(() => Promise.race([pay(payment), goesOn]));

    /** What left the guests' cards, by the device's books and by the server's. */
    async function ofCards(): Promise<[charged: number[], booked: number[]]> {
      const { charges } = await change({});
      // Looks at method 1, the one that `card` pays with. Bookings without it drop out, so a table
      // paid in cash gives an empty list, just like a device without charges.
      const inBooks = (await bookings()).map(({ pays }) => pays[1]).filter((amount) => amount);
      return [charges.map(({ amount }) => amount), inBooks];
    }

    /** The till says what it knows, a hasty cashier takes cash instead, and everything works again a little later. */
    async function endsWell(): Promise<void> {
      // The card comes first, and cash from the tables' screen if that did not work. The second
      // attempt begins with the trouble still there, as nothing is repaired before `isSettled`.
      for (const payment of [card, cash]) {
        bed.toasts.length = 0;
        const isPaid = await payWithPatience(payment);
        const [charged, inBooks] = await ofCards();
        // Compared as text, because two arrays are never identical: `[100.1]` against `[]` becomes
        // "100.1" against "". As long as they differ, exactly one stored sale must stand for it.
        if (String(charged) !== String(inBooks)) expect(sales.unsettled(desk._id)).toHaveLength(1);
        if (isPaid) break;
        expect(bed.toasts).not.toEqual([]);
      }
      await isSettled();
    }

    async function everythingWorks(): Promise<void> {
      await bed.control('faults', undefined, 'DELETE');
      const minutes = async () => {
        // The till's waits that begin with the news of it have to fly as well.
        await change({ trouble: 'none', guest: 'pays' });
        // A new session makes the till take up its stored sales, and the two minutes after it
        // leave room for the retries.
        startSession();
        await new Promise((done) => setTimeout(done, 120_000));
      };
      await whileTimeFlies(minutes, 150);
    }

    async function isSettled(): Promise<void> {
      await everythingWorks();
      const now = await tables().getTable(desk._id);
      // Pays just if something on the table is still open. If the till had lost sight of an
      // earlier charge, this payment would be the second one and the lists below would show it.
      if (now?.adisyon.items.some(isActive)) expect(await payWithPatience(card)).toBe(true);
      const [charged, inBooks] = await ofCards();
      expect(charged).toEqual(inBooks);
      // One booking of the full amount, however it was paid: two bookings fail here, and so does
      // none.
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

    // `stopWaiting` is wrapped in a function so that it is read when the test runs; at the time
    // this list is built there is nothing to stop yet.
    it.each<[string, () => void]>([
      ['somebody cancels just as the guest pays', () => stopWaiting?.()],
      ['somebody signs out while the guest pays', signOutAndIn],
    ])('charges and books once: %s', async (_, happen) => {
      await change({ guest: 'thinks' });
      const payMeanwhile = async () => {
        const isPaid = pay(card);
        // Waits until the device really asks the guest, and looks each millisecond because time is
        // flying. The disturbance has to fall between that moment and the guest's payment.
        await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
        happen();
        await change({ guest: 'pays' });
        return isPaid;
      };
      // The answer of the payment is not checked, as either may be right after such a disturbance.
      // What counts is the books in `isSettled`.
      await whileTimeFlies(payMeanwhile, 400);
      await isSettled();
    });

    function signOutAndIn(): void {
      const storage = TestBed.inject(TokenStorageService);
      // Everything has to be read before `clear`, which would leave nothing to sign in with again.
      const [user, rest, staff] = [storage.getUser()!, storage.getRest()!, storage.getPersonnel()];
      const access_token = storage.getAccessToken()!;
      storage.clear();
      endSession();
      storage.beginSession({ ...user, access_token });
      storage.setRest(rest);
      storage.setPersonnel(staff);
    }

    // The last value says whether the page stayed as it was. Just then can the test expect the
    // table to be left and the closing bill to be printed.
    it.each<[string, () => Promise<unknown>, boolean]>([
      [
        'reloads the page',
        async () => {
          bed.reload();
          openPage();
        },
        false,
      ],
      ['signs out and in', async () => signOutAndIn(), false],
      ['waits no longer', async () => undefined, true],
    ])(
      'asks for nothing that guests have given together and that it books, when somebody %s',
      async (_, happen, isHere) => {
        bed.set({ kuver_sor: false, print_close: true });
        heirs['shares'] = { load: async (injector) => injector.get(CollectedShares) };
        const [request, how] = Object.entries(requests).at(-1)!;
        await change(how);
        const [method, path] = request.split(' ');
        // The guest is charged, but the booking is refused for as long as the fault stands, so the
        // payment below ends as false with a stored sale.
        await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
        // Made with `new` and not by the injector, so it has to be given an injection context.
        const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
        draft.setWhat('split');
        // Two shares that together pay the whole check, the second with method 1. The server gets
        // them as one payment.
        draft.addShare();
        draft.pickMethod(draft.methods().find(({ index }) => index === 1)!);
        draft.addShare();
        expect(await payWithPatience(draft.payment())).toBe(false);
        // Nothing may hold the person at the table, although the payment has just answered false:
        // the stored sale already takes care of these shares.
        expect(await TestBed.inject(CollectedShares).mayLeave(desk._id)).toBe(true);
        await happen();
        // Forgets the messages of the failed attempt, so that those counted below stem from the
        // time after the disturbance.
        bed.toasts.length = 0;
        await everythingWorks();
        expect([await booked(), bed.toasts.filter((text) => text.includes('COLLECTED'))]).toEqual([
          [100.1],
          [],
        ]);
        expect(TestBed.inject(CollectedShares).of(desk)).toBeUndefined();
        if (!isHere) return;
        const bills = (await bed.papers()).filter(({ printer }) => printer === 'Adisyon');
        expect([tables().getSelectedTable(), bills]).toEqual([null, [expect.anything()]]);
      },
    );

    it('prints its closing bill once when only a second tap finds out that the guest has paid', async () => {
      bed.set({ print_close: true });
      const [request, how] = Object.entries(requests).at(-1)!;
      await change(how);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
      expect(await payWithPatience(card)).toBe(false);
      await bed.control('faults', undefined, 'DELETE');
      await change({ trouble: 'none' });
      expect(await payWithPatience(card)).toBe(true);
      // Lets the till's own settling run as well before bills are counted. The second tap and the
      // stored sale could each print one.
      await everythingWorks();
      const bills = (await bed.papers()).filter(({ printer }) => printer === 'Adisyon');
      expect([await booked(), bills]).toEqual([[100.1], [expect.anything()]]);
    });

    it.each(Object.keys(requests))(
      'settles what was under way when the page was closed: %s',
      async (request) => {
        await change(requests[request]);
        const [method, path] = request.split(' ');
        await bed.control('faults', { method, path, kind: 'late-answer' });
        // Starts to watch before the payment does, so that the request can't slip by. Its answer
        // is held back, which leaves the page in the middle of it.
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
        // The new page has to fetch the table again before it can go on with it.
        await openDesk(desk._id);
        await isSettled();
      },
    );

    it('prints, charges and books the same where the last portions have a discount of their own', async () => {
      bed.set({ print_close: true });
      await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, unique_id: 't', ikram: true }] });
      await openDesk(desk._id);
      // 100.1 less 10.1 leaves the 90 that the card pays. The line added above is a treat and must
      // not change that sum on the device, on the server or on paper.
      const off = { category: 'normal', type: 'amount', value: 10.1, amount: 10.1, reason: 'Esnaf' } as const;
      expect(await payWithPatience({ ...all, pays: { 1: 90 }, sum: 90, discount: off })).toBe(true);
      expect([await ofCards(), (await tables().getTable(desk._id))?.status]).toEqual([[[90], [90]], 0]);
      await vi.waitFor(async () =>
        expect((await bed.papers()).map(({ text }) => text).join()).toMatch(/TOPLAM +90\.00 TL/),
      );
    });

    // What a cloud sells is the whole check.
    it.skipIf(name === 'pavo-cloud')(
      'sells a portion for less when it has a discount of its own',
      async () => {
        bed.set({ kuver_sor: false });
        const [{ selectionKey }] = getPartialPayableUnitItems(desk.adisyon);
        const off = {
          category: 'normal',
          type: 'amount',
          value: 3.35,
          amount: 3.35,
          reason: 'Esnaf',
        } as const;
        const part = { selectionKeys: [selectionKey], remaining: null, discount: off };
        // The booking has to show 30 both as price and as due: the 3.35 belongs to this portion
        // and may not stay open as a remainder.
        expect(await payWithPatience({ ...all, pays: { 1: 30 }, sum: 30, part })).toBe(true);
        expect(await bookings()).toMatchObject([{ total_price: 30, due: 30 }]);
      },
    );

    it('books what was charged although somebody wants to take its lines off meanwhile', async () => {
      const [request, how] = Object.entries(requests).at(-1)!;
      await change(how);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
      expect(await payWithPatience(card)).toBe(false);
      // Answers the question for a reason, which would otherwise wait for a person. Whether the
      // lines may go is left open here; the charged 100.1 must be booked in either case.
      vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue('Yanlış' as never);
      for (const line of TestBed.inject(BasketService).basketItems())
        await TestBed.inject(LineActions).runItemAction('sil', line);
      await isSettled();
    });

    // The numbers are the expected charges. With the reserve left the sale can still be stored, so
    // the card may be charged. Without it the payment has to stop before the device. A browser
    // that allows no storage at all is told apart from a full one: its length is 0 and each write
    // throws.
    it.each<[string, () => unknown, number[]]>([
      ['has only its reserve left', fillStorage, [100.1]],
      [
        'is full',
        () => {
          localStorage.removeItem('kavro_reserve');
          fillStorage();
        },
        [],
      ],
      [
        'is allowed by no browser',
        () => {
          vi.spyOn(Storage.prototype, 'length', 'get').mockReturnValue(0);
          vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
            throw new Error('not here');
          });
        },
        [100.1],
      ],
    ])('charges no card that a reload would forget, where storage %s', async (_, fill, charges) => {
      fill();
      const [request, how] = Object.entries(requests).at(-1)!;
      await change(how);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, kind: 'refuse', times: 99 });
      expect(await payWithPatience(card)).toBe(false);
      // The message about missing room appears exactly when no card was charged.
      expect([(await ofCards())[0], bed.toasts.includes('PAY_TOAST.NO_ROOM')]).toEqual([
        charges,
        !charges.length,
      ]);
      bed.reload();
      openPage();
      await everythingWorks();
      // After the reload the server must have booked just what was charged: 100.1, or nothing
      // where the payment was stopped.
      expect(await booked()).toEqual(charges);
    });

    it('says what another guest has paid by phone meanwhile', async () => {
      await change({ guest: 'thinks' });
      // The phone payment begins before the till's sale and is finished while the device waits for
      // the card, so the till can't have counted it when it started.
      await bed.control('guests/start-paying', { desk: desk._id, amount: 30 });
      const payTwice = async () => {
        const isPaid = pay(card);
        await vi.waitUntil(async () => (await change({})).asks, { interval: 1 });
        await bed.control('guests/pay', { desk: desk._id });
        await change({ guest: 'pays' });
        return isPaid;
      };
      expect(await whileTimeFlies(payTwice, 150)).toBe(true);
      await vi.waitFor(() => expect(bed.toasts).toContain('PAY_TOAST.PAID_MEANWHILE'), 5_000);
    });

    it('books what a guest has paid whose till was signed out meanwhile', async () => {
      await change({ guest: 'thinks' });
      const storage = TestBed.inject(TokenStorageService);
      const [user, access_token] = [storage.getUser()!, storage.getAccessToken()!];
      const signOut = async () => {
        const isPaid = pay(card);
        await vi.waitUntil(async () => (await change({})).asks);
        storage.clear();
        endSession();
        await change({ guest: 'pays' });
        return isPaid;
      };
      // The till answers false because its session is gone, but the device goes on and charges.
      // The next line waits for that charge, so the new session finds it already made.
      expect(await whileTimeFlies(signOut, 150)).toBe(false);
      await vi.waitUntil(async () => (await change({})).charges.length);
      storage.beginSession({ ...user, access_token });
      bed.toasts.length = 0;
      await isSettled();
      // This one message is all that may appear: the sale is completed without an alarm and
      // without a second charge.
      expect(bed.toasts).toEqual(['ORDERS_PAVO.PENDING_SALE_SERVICE.SAVED_AND_CLOSED']);
    });

    it.each(cutsOf(requests))('%s: %s', async (request, fault) => {
      await change(requests[request]);
      const [method, path] = request.split(' ');
      await bed.control('faults', { method, path, ...faults[fault] });
      await endsWell();
      const asked = await bed.control<{ method: string; path: string }[]>('requests');
      // Guards against cases that pass because the request was never made and its fault met
      // nothing.
      expect(asked.map((one) => `${one.method} ${one.path}`)).toContain(request);
    });
  });

/* Guests pay at these terminals without any till, so no till may lose sight of a payment, nor take it for another one. */
describe('a payment that comes by itself', () => {
  beforeEach(async () => {
    const { settings } = await bed.control<DeviceState>('devices/tsm', { on: true });
    // Printing at closing is switched on so that the number of bills also shows how often a
    // payment was completed.
    bed.set({ ...settings, print_close: true });
    openPage();
  });

  function openPage(): void {
    // The duties of the real application are needed here, because no test calls a payment function
    // for these receipts: the news from the server alone has to set the booking off.
    Object.assign(heirs, duties);
    followNews(serverEvents, ['tsm_payment_created']);
  }
  // Hides the imported function of the same name within this group and starts the session through
  // `Duties`.
  const startSession = async () => TestBed.inject(Duties).sessionStarted();

  // Reports a payment at the shown table. The fields of `receipt` are laid over it, so a test can
  // give its own list of payments.
  const guestPays = (receipt: object = {}) =>
    bed.control('devices/tsm/act', { desk_id: desk._id, ...receipt });
  const owedNow = async () => (await tables().getTable(desk._id))?.adisyon.remaining_total;
  // Does something and lets 100 seconds fly by, enough for the till's retries. Without an argument
  // it is the guest who pays.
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
    expect(tables().getSelectedTable()).toBeNull();
    // A fault that was overcome must not leave the message that the payment could not be booked.
    expect(bed.toasts).not.toContain('PAY_TOAST.TERMINAL_NOT_BOOKED');
  });

  // Leaves out `GET /table/payments`. The other three are refused until the reload, so that
  // nothing can be booked before it, as the first expectation checks.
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
      // Starts a session in place of another payment. The guest paid before the reload, so the new
      // page has to find that payment without being told again.
      await minutesLater(startSession);
      expect([await booked(), await owedNow()]).toEqual([[100.1], 0]);
    },
  );

  it('goes on when somebody signs out and in again meanwhile', async () => {
    await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'refuse', times: 99 });
    const storage = TestBed.inject(TokenStorageService);
    const signInAnew = async () => {
      await guestPays();
      await new Promise((done) => setTimeout(done, 8_000));
      TestBed.inject(Duties).sessionEnded();
      storage.beginSession({ ...storage.getUser()!, access_token: storage.getAccessToken()! });
      // Lifted after the old session has ended and before the new one starts, so the booking falls
      // to the new one.
      await bed.control('faults', undefined, 'DELETE');
      await startSession();
    };
    await minutesLater(signInAnew);
    expect([await booked(), await owedNow()]).toEqual([[100.1], 0]);
  });

  it('leaves it to another till that is faster', async () => {
    const pays = { 1: 100.1 };
    // Slows down the requests that carry this `rest_id`. The other till's request below has none,
    // so it passes at once and wins by up to three seconds.
    await bed.control('faults', {
      method: 'POST',
      path: '/table/pay_all',
      having: { rest_id: desk['rest_id'] },
      kind: 'delay',
      delayMs: 3_000,
    });
    await minutesLater(async () => {
      const tsm = await guestPays();
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays, tsm, confirm_online_pending: true });
    });
    // Whoever books prints: this till shows no bill of its own, says that the terminal was paid
    // and leaves the table.
    expect([await booked(), await bills(), bed.toasts]).toEqual([[100.1], [], ['PAY_TOAST.TERMINAL_PAID']]);
    expect(tables().getSelectedTable()).toBeNull();
  });

  it('is named when somebody else took the money first, of which the log says nothing', async () => {
    // For 15 seconds the till can't read the receipt, and meanwhile the table is paid in cash.
    // That booking carries no `tsm`, so nothing connects it with the terminal's payment, which
    // must be reported and not booked on top.
    const slow = { method: 'GET', path: '/tsm_payment/get', kind: 'delay', delayMs: 15_000 };
    await bed.control('faults', slow);
    await minutesLater(async () => {
      await guestPays();
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100.1 } });
    });
    expect([await booked(), bed.toasts]).toEqual([[100.1], ['PAY_TOAST.TERMINAL_NOT_BOOKED']]);
  });

  it('waits for the sale of that table, and names what was charged twice', async () => {
    const slow = { method: 'POST', path: '/table/pay_all', kind: 'delay', delayMs: 15_000 };
    await bed.control('faults', slow);
    await minutesLater(async () => {
      // The cash sale starts first and its booking takes 15 seconds, so the receipt arrives in the
      // middle of it. The till has to wait for the outcome before it judges that the receipt was
      // charged in addition.
      const isPaid = pay(inCash);
      await guestPays();
      expect(await isPaid).toBe(true);
    });
    expect(await booked()).toEqual([100.1]);
    expect(bed.toasts).toContain('PAY_TOAST.TERMINAL_NOT_BOOKED');
  });

  it('names what was charged twice also at a table that this till does not show', async () => {
    tables().clearSelectedTable();
    await minutesLater(async () => {
      await guestPays();
      // Amounts on a receipt are hundredths: 10_010 is 100.1, the full check once more. The first
      // payment is booked, the second is left over and has to be named.
      await guestPays({ PaymentList: [{ PaymentType: 1, PaymentAmount: 10_010 }] });
    });
    expect([await booked(), bed.toasts]).toEqual([[100.1], ['PAY_TOAST.TERMINAL_NOT_BOOKED']]);
  });

  it('names what was ordered before the server had heard of it', async () => {
    await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
    // Not awaited, because the order has to be sent while the booking is still in doubt. The toast
    // awaited next marks that moment.
    const isOver = minutesLater();
    await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
    await order();
    expect(await TestBed.inject(OrderSending).send(desk)).toBe('sent');
    await bed.control('faults', undefined, 'DELETE');
    await isOver;
    expect(await booked()).toEqual([100.1]);
    expect(bed.toasts).toContain('PAY_TOAST.ORDERED_MEANWHILE');
  });

  // The values say whether this till shows the table, whether the guests have already paid at the
  // new one, and which messages are expected.
  it.each([
    ['is booked there', true, false, []],
    ['is booked there, also when nobody here has seen them', false, false, []],
    ['is named when they have paid there already', false, true, ['PAY_TOAST.TERMINAL_NOT_BOOKED']],
  ])('of guests who have moved meanwhile %s', async (_, isShown, hasPaid, told) => {
    if (!isShown) tables().clearSelectedTable();
    const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
    const { _id } = desks.find(({ status }) => status === 0)!;
    await minutesLater(async () => {
      await bed.moveGuests(desk, _id);
      if (hasPaid) await bed.ask('/table/pay_all', { desk_id: _id, pays: { 0: 100.1 } });
      // The receipt still names the old table, since `guestPays` uses `desk._id`. The booking has
      // to follow the guests to the new one, where the last check looks for it.
      await guestPays({ PaymentList: [{ PaymentType: 4, PaymentAmount: 10_010 }] });
    });
    expect([await booked(_id), bed.toasts]).toEqual([[100.1], told]);
  });

  // In the first case the receipt belongs to the guests who have moved. In the second, new guests
  // have ordered at the old table, so the earlier move must not lead the till to the wrong place.
  it.each([
    ['at the table to which the guests have moved', true],
    ['at a table that others had left for another one before', false],
  ])('leaves guests whom nobody here has seen to another till that is faster %s', async (_, hasMoved) => {
    tables().clearSelectedTable();
    const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
    const { _id } = desks.find(({ status }) => status === 0)!;
    await bed.moveGuests(desk, _id);
    const items = [{ ...line, unique_id: 'next' }];
    if (!hasMoved) await bed.ask('/order/create', { desk_id: desk._id, items });
    // The table where the payment belongs: the new one if its guests have moved there, otherwise
    // the old one with its new order.
    const at = hasMoved ? _id : desk._id;
    const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${at}`);
    const about = { desk_id: at, adisyon_number: adisyon['number'], user: 'Can' };
    if (!hasMoved) await bed.ask('/events', { ...about, action: 'desk.create' });
    await minutesLater(async () => {
      const tsm = await guestPays({ PaymentList: [{ PaymentType: 4, PaymentAmount: 10_010 }] });
      await bed.ask('/table/pay_all', { desk_id: at, pays: { 1: 100.1 }, tsm });
      // Writes the payment with its receipt into the log, where this till can find that another
      // one has already dealt with it. It is then to stay silent.
      if (hasMoved) await bed.ask('/events', { ...about, action: 'desk.pay_all', data: tsm });
    });
    expect([await booked(at), bed.toasts]).toEqual([[100.1], []]);
  });

  it('says so when the guests had paid all of it by phone already', async () => {
    await minutesLater(async () => {
      await bed.control('guests/pay', { desk: desk._id, amount: 100.1 });
      await guestPays({ PaymentList: [{ PaymentType: 1, PaymentAmount: 10_010 }] });
    });
    // Both amounts were really paid, so both are booked, 200.2 for a check of 100.1, and the
    // message tells that there was a payment in between.
    expect(await booked()).toEqual([100.1, 100.1]);
    expect(bed.toasts).toContain('PAY_TOAST.PAID_MEANWHILE');
  });

  it('leaves the table open for what nobody has sent yet, and says when the receipt is smaller', async () => {
    // Adds a line that is never sent, so the server's check stays at 100.1 while the basket holds
    // more.
    order();
    // Nobody stands there.
    const drawer = vi.spyOn(TestBed.inject(CashDrawerService), 'openIfCash');
    await minutesLater(() =>
      guestPays({
        PaymentList: [
          { PaymentType: 4, PaymentAmount: 6000 },
          { PaymentType: 1, PaymentAmount: 3000 },
        ],
      }),
    );
    // The receipt says 60 and 30, together 90, but 100.1 is due. The shares are kept and scaled
    // up: 30 / 90 of 100.1 is 33.37 and 60 / 90 is 66.73, which adds up to 100.1 again. The
    // message about the difference must come with it.
    expect((await bookings()).at(-1)!.pays).toEqual({ 0: 33.37, 1: 66.73 });
    expect(bed.toasts).toContain('PAY_TOAST.TERMINAL_DIFFERS');
    expect(drawer).not.toHaveBeenCalled();
    expect(TestBed.inject(BasketService).unsentItems()).toHaveLength(1);
    // A table with unsent lines stays selected after its payment; closing it would take the new
    // order out of sight.
    expect(tables().getSelectedTable()?._id).toBe(desk._id);
  });
});
