/*
 * Follows the paper of platform orders from acceptance to cancellation: which till prints, on
 * which printer, and what people are told when nothing comes out. Tills agree through a claim at
 * the server, which the tests also take and give back in the name of another till. Orders are
 * shown to a played service, a tick lets the tickets see them, and the papers and toasts of the
 * test bed are compared. The waits in fast time mark off when a till may step in for another.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { AutoReceipts } from '../../checkout/pavo/auto-receipts';
import { Duties } from '../../core/duties/duties';
import { storedDuties } from '../../core/duties/duty-shelf';
import { environment } from '../../core/requests/environment';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { Toasts } from '../../core/toasts/toasts';
import { PlayedOrders, sampleItem, sampleOrder } from '../testing/sample-orders';
import { CancelledTickets } from './cancelled-tickets';
import { OrderTickets } from './order-tickets';
import { UnprintedOrders } from './unprinted-orders';

let bed: ServerBed;
let orders: PlayedOrders;

beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  orders = new PlayedOrders();
  TestBed.configureTestingModule({ providers: [orders.provider] });
  bed = await serverBed();
  // Printing is switched on for the platform of the sample order; a test with another platform
  // sets its own switch.
  bed.set({ deliveryhero_print: true });
  // Created up front, so that it watches the orders before the first one is shown.
  TestBed.inject(OrderTickets);
});

const accepted = { status: OnlineOrderStatus.accepted, acceptedAt: new Date().toISOString() };
/**
 * Runs the effects that watch the orders. It is needed after each change that has to be noticed:
 * two changes without a tick between them would be seen as one, and the earlier state would be
 * missed.
 */
const seen = () => TestBed.tick();
const seconds = (count: number) => new Promise((done) => setTimeout(done, count * 1000));
/**
 * Asking also takes: the answer is claimed true if the order was free, and from then on it belongs
 * to the other till.
 */
const claimElsewhere = () => bed.ask('/deliveryhero/print/claim', { notification_id: 'n1' });
const onItsWay = { status: OnlineOrderStatus.dispatched };
/** This till has seen the order wait. */
const acceptElsewhere = () => {
  orders.show(sampleOrder());
  seen();
};
/**
 * Sorted, because the order in which printers finish does not matter.
 */
const printers = async () => (await bed.papers()).map(({ printer }) => printer).sort();

/**
 * Accepts the first order shown. The ticks let the tickets see it waiting, then while the request
 * is under way, and at last accepted, which is how this till knows the order for its own.
 */
async function acceptHere(): Promise<void> {
  seen();
  const isAccepted = orders.accept(orders.orders()[0]);
  seen();
  await isAccepted;
  seen();
}

it('prints what this till accepts at once, on the printer of each line', async () => {
  const items = [
    sampleItem({ printer: 'Bar', name: 'Ayran', options: [{ name: 'Buzsuz', count: 1, price: 0 }] }),
    sampleItem({ printer: 'Mutfak' }),
    sampleItem({ printer: 'Fırın', name: 'Lahmacun' }),
  ];
  orders.show(sampleOrder({ items }));
  await acceptHere();
  // Three lines make three papers, but none on the printer of the Lahmacun: its line comes out on
  // Adisyon instead.
  await vi.waitFor(async () => expect(await printers()).toEqual(['Adisyon', 'Bar', 'Mutfak']));
  const [{ text }] = (await bed.papers()).filter(({ printer }) => printer === 'Bar');
  // The pattern [^]* also runs across line ends, so this checks the order of the parts from top to
  // bottom.
  expect(text).toMatch(/YS-17[^]*YEMEKSEPETI SIPARISI[^]*Deniz Kaya[^]*Ayran[^]*Buzsuz/i);
  expect(orders.asked).toContain('desk n1');
  // The claim is kept after printing, or another till would print the order again.
  expect(await claimElsewhere()).toEqual({ claimed: false });
});

it('tells the kitchen what the guest chose, once, also where only the platform says it', async () => {
  const chosen = (name: string) => [{ name, count: 1, price: 0 }];
  // The note splits into "Ozellikler", "Acı" and "Acılı". The option "Acılı" is therefore said
  // already and is not printed a second time, while "Fıstıksız" stands in no note and has to be
  // added from the platform's lines.
  const told = sampleItem({ note: 'Ozellikler: Acı (Acılı)' });
  orders.show(sampleOrder({ items: [told, sampleItem({ name: 'Baklava' })] }));
  vi.spyOn(orders, 'linesAsSold').mockReturnValue([
    sampleItem({ options: chosen('Acılı') }),
    sampleItem({ name: 'Baklava', options: chosen('Fıstıksız') }),
  ]);
  await acceptHere();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  const [{ text }] = await bed.papers();
  expect(text).toMatch(/Baklava[^]*Fistiksiz/);
  // The paper has plain letters in place of the Turkish ones, so "Acılı" is looked for as "Acili".
  expect(text.match(/Acili/g)).toHaveLength(1);
});

it('adds the receipt for the guest where orders are accepted without anybody', async () => {
  bed.set({ deliveryhero_otomatik_onay: true });
  // The guest owes 120 - 20 = 100, of which 40 are still to be collected at the door. The receipt
  // has to show both sums.
  const payment = { label: 'Nakit', methodIndex: null, isPaidOnline: false, toCollect: 40 };
  orders.show(sampleOrder({ total: 120, discount: 20, payment }));
  await acceptHere();
  // One ticket for the kitchen and one receipt, which comes last.
  await vi.waitFor(async () => expect(await printers()).toHaveLength(2));
  expect((await bed.papers()).at(-1)!.text).toMatch(
    /Deniz Kaya[^]*TOPLAM +100\.00[^]*KALAN +40\.00[^]*TAHSIL EDILECEK/,
  );
});

// Each row gives a title, what differs from an accepted order, what happens before this till sees
// it, and the number of papers. An old acceptance alone rules printing out, unless the order is
// wanted only later, here in an hour.
it.each<[string, Partial<OnlineOrder>, () => unknown, number]>([
  ['prints what another till has accepted and not printed', {}, () => undefined, 1],
  ['leaves it to a till that prints', {}, claimElsewhere, 0],
  ['prints also what was on its way a moment later', onItsWay, () => acceptElsewhere(), 1],
  ['leaves alone what was on its way before', onItsWay, () => undefined, 0],
  ['leaves an old order alone', { acceptedAt: '2026-01-01T10:00:00Z' }, () => undefined, 0],
  [
    'prints a pre-order that was accepted long ago',
    { acceptedAt: '2026-01-01T10:00:00Z', scheduledAt: new Date(Date.now() + 3_600_000).toISOString() },
    () => undefined,
    1,
  ],
])('%s', async (_, order, before, count) => {
  // Has to come before the order is shown as accepted: the claim must already be taken, or the
  // waiting order already seen, when the till decides.
  await before();
  orders.show(sampleOrder({ ...accepted, ...order }));
  await whileTimeFlies(async () => {
    seen();
    await seconds(8);
    // The till that accepted goes first. This one holds back for at least 8 s and has stepped in
    // by 13 s.
    expect(await printers()).toEqual([]);
    await seconds(5);
  });
  await vi.waitFor(async () => expect(await printers()).toHaveLength(count));
});

it('prints what a till has claimed that fell asleep over it', async () => {
  orders.show(sampleOrder({ ...accepted }));
  await whileTimeFlies(async () => {
    // Another till takes the claim but no paper follows. Its claim is respected for 50 s at least,
    // and by 65 s this till prints in its place.
    await claimElsewhere();
    seen();
    await seconds(50);
    expect(await printers()).toEqual([]);
    await seconds(15);
  });
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
});

it('asks again when the connection is back, and prints without an answer only what it has accepted', async () => {
  const path = '/deliveryhero/print/claim';
  // The first two requests for a claim fail without an answer.
  await bed.control('faults', { method: 'POST', path, kind: 'refuse', times: 2 });
  orders.show(sampleOrder({ ...accepted }));
  await whileTimeFlies(async () => {
    seen();
    await seconds(12);
  });
  // This order was accepted elsewhere. Without an answer nobody knows whether it has been printed,
  // so a paper now could be the second one.
  expect(await printers()).toEqual([]);
  orders.show(orders.orders()[0], sampleOrder({ notificationId: 'n2' }));
  seen();
  await vi.waitFor(() => expect(orders.orders()).toHaveLength(2));
  // The second order is accepted on this till, which therefore prints it even though the server
  // does not answer.
  const isAccepted = orders.accept(orders.orders()[1]);
  seen();
  await isAccepted;
  seen();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  // Being connected again makes the till ask once more for the first order, and now its paper
  // comes too.
  TestBed.inject(OrderTickets).connected();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(2));
});

it('names the printers that failed, leaves the order to others, and prints on demand', async () => {
  const print = vi.spyOn(window.desktopApi!.printer, 'print');
  // Only the first print fails; later calls reach the printer of the test bed again.
  print.mockResolvedValueOnce({ ok: false, message: 'paper' });
  orders.show(sampleOrder());
  await acceptHere();
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  // After a failure the claim is given back, so another till can take it.
  await vi.waitFor(async () => expect(await claimElsewhere()).toEqual({ claimed: true }));
  // The check above has taken the claim itself. It has to be free again before the toast is
  // tapped, since the order would otherwise belong to the other till.
  await bed.ask('/deliveryhero/print/release', { notification_id: 'n1' });
  bed.tapToast();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
});

it('prints on demand also while the server has not answered that the order is free again', async () => {
  const print = vi.spyOn(window.desktopApi!.printer, 'print');
  print.mockResolvedValueOnce({ ok: false, message: 'paper' });
  // The claim is given back, but the answer to that is late. A tap on the toast must not be held
  // up by it.
  await bed.control('faults', { method: 'POST', path: '/deliveryhero/print/release', kind: 'late-answer' });
  orders.show(sampleOrder());
  await acceptHere();
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  bed.tapToast();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  await bed.control('faults', undefined, 'DELETE');
});

it('prints on demand elsewhere when the printer that failed is gone', async () => {
  const known = TestBed.inject(RestSettingsService).getOrderReceiptPrinters();
  const print = vi.spyOn(window.desktopApi!.printer, 'print');
  print.mockResolvedValueOnce({ ok: false, message: 'paper' });
  orders.show(sampleOrder({ items: ['Bar', 'Mutfak'].map((printer) => sampleItem({ printer })) }));
  await acceptHere();
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  // The print for Bar failed, the one for Mutfak came out.
  expect(await printers()).toEqual(['Mutfak']);
  bed.set({ order_receipt_printers: known.filter(({ name }) => name !== 'Bar') });
  bed.tapToast();
  // On demand the whole order is printed again, so Mutfak has two papers. The line for Bar goes to
  // Adisyon, as its own printer is no longer in the settings.
  await vi.waitFor(async () => expect(await printers()).toEqual(['Adisyon', 'Mutfak', 'Mutfak']));
});

it('tells the kitchen that the platform has cancelled what it cooks', async () => {
  // Another till has claimed n1, so the kitchen may be cooking it. Nobody has accepted n2, and its
  // cancellation needs no paper.
  await claimElsewhere();
  orders.show(sampleOrder({ ...accepted }), sampleOrder({ notificationId: 'n2' }));
  seen();
  const cancelled = { status: OnlineOrderStatus.cancelled, cancelReason: 'Kurye yok' };
  orders.show(sampleOrder(cancelled), sampleOrder({ ...cancelled, notificationId: 'n2' }));
  seen();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  expect((await bed.papers())[0].text).toMatch(
    /IPTAL[^]*Pide[^]*Kurye yok[^]*Yemeksepeti siparisi iptal edildi/,
  );
  // An older answer brings it back for a moment.
  const other = { notificationId: 'n3', items: [sampleItem({ name: 'Ayran' })] };
  // The accepted state returns and is cancelled once more. For n1 the kitchen has been told and
  // must not hear it twice; n3 is new, so just one paper is added.
  for (const state of [accepted, cancelled]) {
    orders.show(sampleOrder(state), sampleOrder({ ...state, ...other }));
    seen();
  }
  await vi.waitFor(async () => expect((await bed.papers()).at(-1)!.text).toContain('Ayran'));
  expect(await printers()).toHaveLength(2);
});

it("keeps the note of a whole order apart from its last dish's, and off its cancellation", async () => {
  orders.show(sampleOrder({ note: 'Fıstık alerjisi' }));
  await acceptHere();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  orders.show(sampleOrder({ note: 'Fıstık alerjisi', ...cancelled }));
  seen();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(2));
  // Takes the first note of each paper, without the padding before the frame. The ticket carries
  // the note of the order; the cancellation carries the reason in its place.
  const notes = (await bed.papers()).map(({ text }) => /│ *(GENEL NOT|NOT): .*?(?= *│)/.exec(text)?.[0]);
  expect(notes).toEqual(['│GENEL NOT: Fistik alerjisi', '│   NOT: Kurye yok']);
});

/**
 * Also used by the test above, which works because tests run only after the whole module has been
 * evaluated.
 */
const cancelled = { status: OnlineOrderStatus.cancelled, cancelReason: 'Kurye yok' };
/**
 * Every print fails until the spy is restored.
 */
const noPaper = () =>
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValue({ ok: false, message: 'paper' });
const failed = 'ORDERS_V2.ALERTS.TICKETS_FAILED';

it('says that an order is cancelled which the kitchen cooks, also after a reload, until that is printed', async () => {
  // Names who takes over stored duties of this kind after a reload. Without it nobody would speak
  // of the cancellation again.
  heirs['cancelled'] = { load: async (injector) => injector.get(CancelledTickets) };
  const said = vi.spyOn(TestBed.inject(Toasts), 'error');
  orders.show(sampleOrder());
  await acceptHere();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  // The printer fails only now, after the ticket for the kitchen has come out, so that it is the
  // cancellation which goes unheard.
  const printer = noPaper();
  orders.show(sampleOrder(cancelled));
  seen();
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([failed]));
  expect(said.mock.lastCall![1]!.description).toBe('ORDERS_V2.ALERTS.CANCEL_UNHEARD');

  bed.reload();
  // Takes up the duties that were stored before the reload. The toast then appears a second time,
  // hence two in the list below.
  TestBed.inject(Duties).sessionStarted();
  await vi.waitFor(() => expect(bed.toasts).toEqual([failed, failed]));
  printer.mockRestore();
  bed.tapToast();
  await vi.waitFor(async () => expect((await bed.papers()).at(-1)!.text).toMatch(/IPTAL[^]*Pide/));
  // The duty is dropped only once the paper is out, or the notice would return after the next
  // reload.
  await vi.waitFor(() => expect(storedDuties('cancelled')).toEqual([]));
});

it.each([
  ['while the server is asked who prints', true],
  ['while this till slept over what another one has accepted', false],
])('tells the kitchen nothing but that of an order that is cancelled %s', async (_, isAcceptedHere) => {
  // Lets the cancellation arrive in the middle of things: while the claim is still unanswered, or
  // at the moment when the till looks at the orders afresh before it prints.
  const cancel = async () => {
    orders.show(sampleOrder(cancelled));
    seen();
  };
  const path = '/deliveryhero/print/claim';
  if (isAcceptedHere) await bed.control('faults', { method: 'POST', path, kind: 'late-answer' });
  else vi.spyOn(orders, 'refreshNow').mockImplementation(cancel);
  orders.show(sampleOrder(isAcceptedHere ? {} : accepted));
  await whileTimeFlies(async () => {
    if (isAcceptedHere) await acceptHere();
    if (isAcceptedHere) await cancel();
    seen();
    // Longer than the 13 s after which a till has stepped in for another, so a ticket for the
    // dishes would have come out by now.
    await seconds(15);
  });
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
  expect((await bed.papers())[0].text).toMatch(/IPTAL/);
});

describe('an order that did not print', () => {
  // Leaves each test with an order accepted here, a lasting toast about its failed ticket, and a
  // printer that works again.
  beforeEach(async () => {
    const printer = noPaper();
    orders.show(sampleOrder());
    await acceptHere();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([failed]));
    printer.mockRestore();
  });

  it('is spoken of no more once it is cancelled, and then tells the kitchen only that', async () => {
    orders.show(sampleOrder(cancelled));
    seen();
    // The list must hold a single paper, and that one has to be the cancellation.
    await vi.waitFor(async () =>
      expect((await bed.papers()).map(({ text }) => /IPTAL/.test(text))).toEqual([true]),
    );
    expect(bed.lastingToasts()).toEqual([]);
  });

  it('is not cooked when somebody prints it again whose till has not heard that it was cancelled', async () => {
    // The till still believes the order accepted when the toast is tapped, and learns of the
    // cancellation only by looking again.
    vi.spyOn(orders, 'refreshNow').mockImplementation(async () => orders.show(sampleOrder(cancelled)));
    bed.tapToast();
    await vi.waitFor(() => expect(bed.toasts.at(-1)).toMatch('ORDER_CANCELLED_CODE'));
    await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
    expect((await bed.papers())[0].text).toMatch(/IPTAL/);
  });

  it('is not cooked either when its platform tells no more of it, and the server says that it was cancelled', async () => {
    const items = [{ id: 'n1', kind: 'order', state: 'cancelled' }];
    const body = { status: true, data: { items } };
    await bed.control('faults', { path: '/online-orders/notifications', status: 200, body, times: 9 });
    // The platform's list is empty now, so only the server's notifications can tell what became of
    // the order.
    orders.show();
    bed.tapToast();
    await vi.waitFor(() => expect(bed.toasts.at(-1)).toMatch('ORDER_CANCELLED_CODE'));
    // Here not even the cancellation is printed, unlike in the test before, where the order itself
    // was shown as cancelled.
    expect(await printers()).toEqual([]);
  });

  it('is spoken of no more once another till has printed it', async () => {
    await whileTimeFlies(async () => {
      await seconds(60);
      expect(bed.lastingToasts()).toEqual([failed]);
      // The order is free, because the till that failed has given it back. Within the next 25 s
      // that till notices the claim and takes its toast away.
      expect(await claimElsewhere()).toEqual({ claimed: true });
      await seconds(25);
    }, 120);
    expect(bed.lastingToasts()).toEqual([]);
  });
});

/** A tablet's browser reaches no printer. */
function beTablet(): void {
  Reflect.deleteProperty(window, 'desktopApi');
  const { production } = environment;
  Object.assign(environment, { production: true });
  // The environment is one object shared by all tests, so the flag is put back when this one ends.
  onTestFinished(() => void Object.assign(environment, { production }));
}

// Each row says what happens 80 s after the acceptance and which notices stand at 100 s. The
// function claimElsewhere is passed as it is, without a wrapper, because the test compares it by
// identity to know whether the order is already taken.
it.each<[string, () => unknown, string[]]>([
  [
    'says so when nobody has printed what a tablet has accepted',
    () => undefined,
    ['ORDERS_V2.ALERTS.NOBODY_PRINTED'],
  ],
  ['says nothing when a till has', claimElsewhere, []],
  [
    'says nothing once it was cancelled, though the tablet has not heard of that',
    () => {
      const body = { status: true, data: { items: [{ id: 'n1', kind: 'order', state: 'cancelled' }] } };
      return bed.control('faults', { path: '/online-orders/notifications', status: 200, body, times: 9 });
    },
    [],
  ],
  [
    'says nothing while nobody answers',
    () => bed.control('faults', { method: 'POST', path: '/deliveryhero/print/claim', times: 9 }),
    [],
  ],
])('%s', async (_, meanwhile, told) => {
  beTablet();
  orders.show(sampleOrder());
  await whileTimeFlies(async () => {
    await acceptHere();
    await seconds(80);
    await meanwhile();
    // A till that can print still has time to do so, hence no word yet.
    expect(bed.toasts).toEqual([]);
    await seconds(20);
    expect(bed.lastingToasts()).toEqual(told);
    // Lifts the faults, so that the claim that follows gets a real answer in every row.
    await bed.control('faults', undefined, 'DELETE');
    // It is free for a till that wakes up, whose ticket ends the notice.
    expect(await claimElsewhere()).toEqual({ claimed: meanwhile !== claimElsewhere });
    await seconds(60);
    expect(bed.lastingToasts()).toEqual([]);
  }, 300);
});

it('says so also on a tablet that was loaded anew meanwhile', async () => {
  heirs['unprinted'] = { load: async (injector) => injector.get(UnprintedOrders) };
  beTablet();
  orders.show(sampleOrder());
  await whileTimeFlies(async () => {
    // The wait spans the reload: 30 + 40 = 70 s after the acceptance it is still quiet, and at 110
    // s the notice stands.
    await acceptHere();
    await seconds(30);
    bed.reload();
    TestBed.inject(Duties).sessionStarted();
    await seconds(40);
    expect(bed.toasts).toEqual([]);
    await seconds(40);
    expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.NOBODY_PRINTED']);
  }, 300);
});

it('prints all that Fuudy sends on the printer of the account, which names no branch', async () => {
  bed.set({ fuudy_print: true, fuudy_force_printer: true, fuudy_rests: [{ printer: 'Bar' }] });
  const order = sampleOrder({ platform: 'fuudy' });
  // The order names a branch, but the one entry in the settings has no id to match it. For Fuudy
  // the first entry counts for all branches, so its printer is used.
  orders.show({ ...order, ref: { ...order.ref, remoteId: 'f-9' } });
  await acceptHere();
  await vi.waitFor(async () => expect(await printers()).toEqual(['Bar']));
});

it.each([
  ['has a terminal print the receipt where no till has a printer', {}, 1],
  ['but none for an order that was cancelled meanwhile', { status: OnlineOrderStatus.cancelled }, 0],
])('%s', async (_, meanwhile, count) => {
  const receipts = TestBed.inject(AutoReceipts);
  // The terminal is replaced as well: it wants every receipt, and issuing one succeeds without a
  // device.
  vi.spyOn(receipts, 'wants').mockReturnValue(true);
  const issue = vi.spyOn(receipts, 'issue').mockResolvedValue(true);
  beTablet();
  orders.show(sampleOrder());
  await whileTimeFlies(async () => {
    await acceptHere();
    await seconds(80);
    // For 80 s the receipt is left to tills with a printer. The order then changes or not, and the
    // 15 s that follow decide whether the terminal is asked.
    expect(issue).not.toHaveBeenCalled();
    // Spreads the order as it stands now, to keep its accepted state where the row changes
    // nothing.
    orders.show({ ...orders.orders()[0], ...meanwhile });
    await seconds(15);
  }, 120);
  await vi.waitFor(() => expect(issue).toHaveBeenCalledTimes(count));
});
