/*
 * Pays one check through a campus service, a card terminal and the books of the restaurant, and
 * compares what each of them says in the end. The dialogs are not shown: `openPage` has them
 * operated by functions that do what the people at the till would do. The tests break single
 * requests, refuse cards or reload the page in the middle, and mostly finish with `endsWell`,
 * which taps on until the table is free and checks that the sums agree. Devices, faults and
 * requests are controlled and read through `bed`.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { KampoDialog } from './checkout/campus/kampo-dialog';
import { KampoIndirimModalComponent } from './checkout/campus/kampo-indirim-modal.component';
import { KampoOperations } from './checkout/campus/kampo-operations';
import { KampoBalance } from './checkout/campus/kampo-records';
import { Payment } from './checkout/payment';
import { PaymentDraft } from './checkout/payment-modal/payment-draft';
import { PaymentModalComponent } from './checkout/payment-modal/payment-modal.component';
import {
  all,
  bed,
  booked,
  desk,
  DeviceState,
  faults,
  line,
  openDesk,
  openPayingTable,
  pay,
  startSession,
  tables,
} from './checkout/testing/paying-table';
import { isActive } from './checks/adisyon-item';
import { PAYMENT_METHODS } from './checks/payment-methods';
import { whileTimeFlies } from './core/testing/fast-time';
import { CardReaderService } from './shell/scanner/card-reader.service';
import { ConfirmService } from './shell/window/confirm.service';
import { Dialogs } from './shell/window/dialogs';

beforeEach(openPayingTable);

/*
 * A colleague lends a meal right to the check, a student pays what is on the balance, and a card the rest. Three ledgers
 * know a part of it each.
 */
describe('a campus', () => {
  const campus = 'campus';
  const terminal = 'pavo-terminal';
  // The whole check: 35 by the right, 40 by the balance and 25.1 by card make 100.1.
  const toCampus = { ...all, pays: { 58: 100.1 }, sum: 100.1 };
  // With an empty `how` it changes nothing and just tells the state of the device.
  const change = (name: string, how: object) => bed.control<DeviceState>(`devices/${name}`, how);
  /** Whether the person at the till gives a balance back whose check was not paid. */
  let givesBack: boolean;

  beforeEach(async () => {
    givesBack = true;
    for (const name of [campus, terminal])
      bed.set((await change(name, { on: true, guest: 'pays' })).settings);
    openPage();
  });

  // The spies sit on the services of the current page, so this has to be called again after each
  // `bed.reload()`.
  function openPage(): void {
    vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(
      async (component: unknown, inputs: object) => {
        if (component === KampoIndirimModalComponent)
          await atCampus((inputs as { dialog: KampoDialog }).dialog);
        if (component === PaymentModalComponent) await atPaymentWindow(inputs as PaymentInputs);
        return null as never;
      },
    );
    vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async ({ title }) => {
      // Questions are kept among the toasts, so that tests can count them or find them absent.
      bed.toasts.push(title);
      if (title.includes('BAKIYE_IADE_SORU')) return givesBack;
      // Any other question gets a yes only while the terminal asks nothing and has charged
      // nothing.
      const { asks, charges } = await change(terminal, {});
      return !asks && !charges.length;
    });
  }

  /** The colleague shows the code first, then the student. */
  async function atCampus(dialog: KampoDialog): Promise<void> {
    const reader = vi.spyOn(TestBed.inject(CardReaderService), 'scanQr');
    // Decided at each scan and not by counting: if the first scan came to nothing, the same code
    // is shown again.
    reader.mockImplementation(async () => {
      const hasRight = !!dialog.summary()?.rights.length || !!dialog.candidates().length;
      return hasRight ? 'KAMPO-3' : 'KAMPO-1';
    });
    await dialog.open();
    // What is taken but not written comes first, then taking, then the next scan. Six steps are
    // the limit, so a step that keeps failing can't hold the test forever.
    for (let tap = 0; tap < 6 && dialog.isOpen(); tap++) {
      if (dialog.hasUnwritten()) await dialog.writeAgain();
      else if (dialog.canTakeAll()) await dialog.takeAll();
      else if (dialog.canScan()) await dialog.scan();
      else break;
    }
    if (dialog.banner()) bed.toasts.push(dialog.banner()!.message);
    if (dialog.canPayRest()) dialog.payRest();
    else await dialog.close();
  }

  type PaymentInputs = { pay: (payment: Payment) => Promise<boolean>; balance?: KampoBalance };

  /** What the balance has left is paid by card. */
  async function atPaymentWindow({ pay, balance }: PaymentInputs): Promise<void> {
    const draft = TestBed.runInInjectionContext(() => new PaymentDraft());
    if (balance) draft.beginWith(balance);
    // The share is added after the method is chosen, so that it is one of this method.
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
    // Rounded to hundredths, since sums such as 0.1 + 0.2 don't come out exactly.
    const total = (amounts: number[]) => Math.round(amounts.reduce((sum, one) => sum + one, 0) * 100) / 100;
    // Charges of the terminal carry no `isBalance`. Leaving the argument out compares with
    // undefined and so finds just those.
    const taken = (device: string, isBalance?: boolean) =>
      total(
        charges
          .filter((one) => one.device === device && one.isBalance === isBalance)
          .map(({ amount }) => amount),
      );
    // Bookings of other tables don't count.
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
      startSession();
      await new Promise((done) => setTimeout(done, 65_000));
    });
  // Undefined if the table is not found, which counts as not open.
  const isOpen = async () => (await tables().getTable(desk._id))?.adisyon.items.some(isActive);

  /** Whoever stands at the till taps Kampo until the table is free. */
  async function endsWell(): Promise<void> {
    // The first two taps meet whatever the test has broken. After the second one the faults are
    // deleted and the devices work again, so the remaining taps must be able to finish.
    for (let tap = 0; tap < 5 && (await isOpen()); tap++) {
      await tapKampo();
      if (tap) await bed.control('faults', undefined, 'DELETE');
      if (tap) for (const name of [campus, terminal]) await change(name, { trouble: 'none' });
    }
    await minutesLater();
    const { right, balance, terminal: atTerminal, inBooks } = await ledgers();
    // Whatever went wrong before, the books hold the balance that the campus has really taken, and
    // the card has the rest: 100.1 - 35 - 40 = 25.1. Had the balance been given back, the card
    // would have to show 65.1.
    expect(inBooks).toEqual({ balance, card: Math.round((100.1 - right - balance) * 100) / 100 });
    // The terminal prints the receipt of the whole sum.
    expect(atTerminal).toBe(Math.round((balance + inBooks.card) * 100) / 100);
    // The right is taken once, however many taps it took, and no operation is left to be settled.
    expect(right).toBe(35);
    expect(TestBed.inject(KampoOperations).all()).toEqual([]);
  }

  it('pays one check with a right, a balance and a card', async () => {
    await endsWell();
    expect(await ledgers()).toMatchObject({ right: 35, balance: 40, inBooks: { balance: 40, card: 25.1 } });
  });

  // Compares the ledgers itself, because `endsWell` expects the terminal to have the balance and
  // the card's part together.
  it('has settled the balance when the rest is paid without a terminal', async () => {
    bed.set({ pavo: false });
    await tapKampo();
    expect(await ledgers()).toMatchObject({ balance: 40, inBooks: { balance: 40, card: 25.1 } });
    expect(TestBed.inject(KampoOperations).all()).toEqual([]);
  });

  it.each([
    ['gives a balance back for which nobody has answered, once the table is paid', ['pay', 'abandon'], 0],
    ['books a balance of which the service has told only when it was given up', ['pay'], 40],
  ])('%s', async (_, silent, balance) => {
    const lost = { method: 'POST', kind: 'lose-answer', times: 99 };
    for (const what of silent) {
      // The right and the balance are paid at the same path. This condition has only the balance
      // lose its answer.
      const having = what === 'pay' ? { kismi_bakiye: true } : {};
      await bed.control('faults', { ...lost, path: `/campus/api/kampo_meal_${what}/`, having });
    }
    await tapKampo();
    // The terminal has 65.1 in both cases, the sum after the right. They differ in whether 40 of
    // it is booked as balance.
    expect(await ledgers()).toMatchObject({ right: 35, balance, terminal: 65.1, inBooks: { balance } });
  });

  it('takes nothing while a guest pays by phone and somebody would rather wait', async () => {
    await bed.control('guests/start-paying', { desk: desk._id });
    // Takes the place of the answers from `openPage`: each question now gets a no.
    vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
    await tapKampo();
    expect(await ledgers()).toMatchObject({ right: 0, balance: 0, terminal: 0 });
  });

  it('takes no cash for what a balance has paid already', async () => {
    // The refused card leaves the 40 of the balance taken and not given back. The attempt to pay
    // 65.1 in cash follows, and `endsWell` would find the books wrong if it had gone through.
    givesBack = false;
    await change(terminal, { guest: 'refused' });
    await tapKampo();
    await change(terminal, { guest: 'pays' });
    await whileTimeFlies(() => pay({ ...all, pays: { 0: 65.1 }, sum: 65.1 }), 600);
    await endsWell();
  });

  const refund = 'ORDERS_PAVO.KAMPO_YENI.BAKIYE_IADE_SORU';

  it('asks nobody to give a balance back while a terminal may have the rest', async () => {
    // The answer to the sale is lost and asking for its result is refused, so nobody can tell
    // whether the card was charged. Giving the balance back now could leave the check short.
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
    // With the faults gone, the table has to become free without a tap.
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
    // Where the payment is booked but its answer is late, the test goes on as soon as the booking
    // is there, as if the page were closed before the answer.
    await whileTimeFlies(() =>
      isBooked ? Promise.race([pay(toCampus), vi.waitUntil(isPaid)]) : pay(toCampus),
    );
    if (!isBooked) {
      expect(bed.toasts).toContain(refund);
      await bed.control('faults', undefined, 'DELETE');
      // Sent past the page, like a payment from another till: the check is closed with 65.1 that
      // doesn't include the balance.
      await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 65.1 } });
      const about = { desk_id: desk._id, adisyon_number: desk.adisyon['number'] };
      await bed.ask('/events', { action: 'desk.pay_all', user: 'Can', ...about });
    }
    bed.reload();
    openPage();
    givesBack = true;
    // A new check at the same table, so that the old balance must not be taken for a part of it.
    await bed.ask('/order/create', { desk_id: desk._id, items: [{ ...line, unique_id: 'c' }], kuver: 2 });
    await openDesk(desk._id);
    await whileTimeFlies(() => pay({ ...toCampus, sum: 33.35 }), 600);
    // The unused balance is asked about before the reload, where the answer is no, and again after
    // it, where it is yes. The booked one is never asked about.
    expect(bed.toasts.filter((one) => one === refund)).toHaveLength(isBooked ? 0 : 2);
    expect(await ledgers()).toMatchObject({ balance, inBooks: { balance } });
  });

  it('gives a balance back whose check was emptied while nobody knew of its payment', async () => {
    bed.set({ pavo: false });
    const having = { rest_id: desk['rest_id'] };
    await bed.control('faults', {
      method: 'POST',
      path: '/table/pay_all',
      kind: 'refuse',
      times: 99,
      having,
    });
    // Not awaited yet, because the items must be deleted while the payment is still being tried.
    const isOver = whileTimeFlies(() => pay(toCampus), 600);
    await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
    for (const key of ['a', 'b'])
      await bed.ask(`/order/desks/${desk._id}/items/${key}`, { reason: 'Yanlış' }, 'DELETE');
    await isOver;
    await vi.waitUntil(() => bed.toasts.includes(refund));
    await vi.waitFor(async () =>
      expect(await ledgers()).toMatchObject({ balance: 0, inBooks: { balance: 0 } }),
    );
    expect(TestBed.inject(KampoOperations).all()).toEqual([]);
  });

  const ofBalance = { having: { kismi_bakiye: true } };
  // The requests of a payment, each with the state of the devices that makes it happen. Some come
  // only after trouble: a balance goes back only when the card is refused.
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
  // Nine requests with four faults each make 36 tests.
  const cuts = Object.keys(requests).flatMap((name) => [
    [name, 'the answer is lost'],
    [name, 'the request is lost'],
    [name, 'the server fails'],
    [name, 'the answer comes after everybody gave up'],
  ]);

  // Gives back the path, so that the caller can see whether that request was made at all.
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
    // Some requests need a refused card to come about. From here on the card must work, or the
    // check could never be paid.
    await change(terminal, { guest: 'pays' });
    await endsWell();
    const asked = await bed.control<{ path: string }[]>('requests');
    // Without this a test would pass although its fault was never met.
    expect(asked.map((one) => one.path)).toContain(path);
  });

  it.each(Object.keys(requests))('goes on where the page was closed: %s', async (name) => {
    const path = await cut(name, { kind: 'late-answer' });
    // Begins to watch before the payment starts. The page is then reloaded once the request has
    // reached the server, while its answer is still on the way.
    const isAsked = vi.waitUntil(async () => {
      const asked = await bed.control<{ path: string; body: object }[]>('requests');
      // Two of the requests share a path, and only the field in the body tells the balance from
      // the right.
      return asked.some((one) => one.path === path && (!requests[name].having || 'kismi_bakiye' in one.body));
    }, 20_000);
    await whileTimeFlies(() => Promise.race([pay(toCampus), isAsked]), 600);
    bed.reload();
    // The new page meets no faults: it has to finish with what the old one left behind.
    await bed.control('faults', undefined, 'DELETE');
    await change(terminal, { guest: 'pays' });
    await change(campus, { trouble: 'none' });
    openPage();
    await openDesk(desk._id);
    await endsWell();
  });
});
