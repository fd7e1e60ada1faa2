/*
 * Drives `GuestPrinting` through `orderArrived`, `connected` and `sessionStarted` against a server
 * bed, then reads the papers that came out, the toasts and the server's list of pending prints. An
 * order gets there in one of two ways: as a hand-made job given straight to `orderArrived`, or
 * through `guests/order` on the bed, from where the service has to fetch it as pending.
 * `connected` and `sessionStarted` return before anything is printed, so the specs poll with
 * `vi.waitFor` or let time run fast. Changes to tables, clock and faults have to be in place
 * before the look at the server that shall meet them.
 */
import { TestBed } from '@angular/core/testing';
import english from '../../assets/i18n/en.json';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { Desk, DeskStatus } from '../../checks/desk';
import { AuthRefreshService } from '../../core/session/auth-refresh.service';
import { clockIsSet } from '../../core/session/server-clock';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { Toasts } from '../../core/toasts/toasts';
import { setReceiptLanguage } from '../../devices/printing';
import { kitchenLine } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { TableService } from '../../tables/desks/table.service';
import { GuestPrinting } from './guest-printing';
import { UnprintedOrders } from './unprinted-orders';

let bed: ServerBed;
let printing: GuestPrinting;

beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  printing = TestBed.inject(GuestPrinting);
});

/**
 * Names no printer by default, so `printersOf` falls back to the business's fallback printer or
 * the one at the till.
 */
const line = (fields: object) => ({ _id: 'p1', unique_id: 'l1', name: 'Pide', count: 1, ...fields });
const job = (fields: object = {}) => ({
  notification_id: 'n1',
  desk_name: 'Masa 2',
  order_no: 'A-7',
  items: [line({})],
  ...fields,
});
/**
 * Keeps duplicates, so that a ticket too many shows; sorted, because the order in which printers
 * finish does not matter here.
 */
const printers = async () => (await bed.papers()).map(({ printer }) => printer).sort();
/**
 * Claims the order of `job()` as another till would, hence the same `n1`. The answer is `claimed:
 * false` if somebody has it already.
 */
const claimElsewhere = () =>
  bed.ask<{ claimed: boolean }>('/qr_menu/mark_printed', { notification_id: 'n1' });

it('prints an order once, on each printer of its lines', async () => {
  bed.set({ receipt_cek_no_size: 'cok_buyuk' });
  const choices = 'Porsiyon: Büyük Eklenecekler: Kaşar | az pişmiş | lütfen';
  // The first line goes to two printers and the second to one of these again. `Yok` is no printer
  // of the business, so `printersOf` replaces it: that is where `Adisyon` comes from.
  const items = [
    line({ printer: 'Mutfak, Bar', note: choices }),
    line({ printer: 'Mutfak' }),
    line({ unique_id: 'l2', name: 'Ayran', printer: 'Yok' }),
  ];
  // The same order arrives twice at once and then once more. All three go through the claim for
  // `n1`, so three printers give three papers, not nine.
  await Promise.all([printing.orderArrived(job({ items })), printing.orderArrived(job({ items }))]);
  await printing.orderArrived(job({ items }));
  expect(await printers()).toEqual(['Adisyon', 'Bar', 'Mutfak']);
  const { text } = (await bed.papers()).find(({ printer }) => printer === 'Bar')!;
  // Paper carries plain letters: `Büyük` comes out as `Buyuk` and `Kaşar` as `Kasar`.
  expect(text).toMatch(/A-7[^]*QR SIPARISI[^]*Masa 2[^]*Pide[^]*Porsiyon: Buyuk[^]*Eklenecekler: Kasar/i);
  expect(text).toMatch(/az pismis \| lutfen/i);
  expect(text).not.toContain('No:-');
  // The claim outlives the printing, or another till would print the order again.
  expect(await claimElsewhere()).toEqual({ claimed: false });
});

it('keeps what a guest may not eat apart from their own words, in the language of the kitchen', async () => {
  setReceiptLanguage(english.RECEIPT, 'en-US');
  // The receipt language outlives a spec, so it has to be set back for those that follow.
  onTestFinished(() => setReceiptLanguage());
  // Choices end at the first ` | `. What follows is the guest's own text, even where it looks like
  // a choice, as `Porsiyon: x` does. The second note does not start with a label, so all of it
  // stays as it was written.
  const notes = ['Porsiyon: Duble Cikarilacaklar: Onion | Porsiyon: x', 'no Porsiyon: x'];
  const items = notes.map((note, i) => line({ unique_id: `${i}`, note }));
  await printing.orderArrived(job({ items }));
  // Cuts the right border and the padding before it off each row, so that the pattern can tell
  // where a text ends. What has to be left out is expected before the portion, though the note has
  // it the other way round.
  expect((await bed.papers())[0].text.replace(/ +│.*/g, '')).toMatch(
    /WITHOUT: Onion\n│ {3}PORTION: Duble\n│ {3}NOTE: Porsiyon: x\n[^]*\n│ {3}no Porsiyon: x\n/,
  );
});

// The number is how many tickets come out. Without an answer to the claim the order prints all the
// same, as `once` asks for `unanswered: 'work'`: a ticket too many is better than none.
it.each<[string, RestSettings, object, number]>([
  ['an order that another till prints', {}, { isTaken: true }, 0],
  ['an order while nothing is printed here', { noprint: true }, {}, 0],
  ['an order that no printer can take', { order_receipt_printers: [] }, {}, 0],
  ['an order whose claim gets no answer', {}, { fault: 'lost' }, 1],
])(
  'prints %s or leaves it',
  async (_, settings, { isTaken, fault }: { isTaken?: true; fault?: string }, count) => {
    bed.set(settings);
    if (isTaken) await claimElsewhere();
    if (fault)
      await bed.control('faults', { method: 'POST', path: '/qr_menu/mark_printed', kind: 'lose-answer' });
    // A claim may wait up to `CLAIM_WAIT_MS`, 5 seconds, for its answer.
    await whileTimeFlies(() => printing.orderArrived(job()));
    expect(await printers()).toHaveLength(count);
  },
);

it('prints what another till has given back, or nobody was awake for', async () => {
  await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Ayran']], waiter: 'Can' });
  printing.connected();
  await vi.waitFor(async () => expect((await bed.papers())[0]?.text).toMatch(/GARSON SIPARISI/));
  // An order that was printed has left the list from which all tills fetch.
  expect(await bed.ask('/qr_menu/pending_prints')).toEqual({ orders: [] });
});

it('gives an order back that no kitchen got, says so until somebody has seen it, and prints it on demand', async () => {
  const said = vi.spyOn(TestBed.inject(Toasts), 'error');
  // Fails for one call only, so the tap on the toast below reaches a printer that works. The job
  // has a single printer, so this one failure means that no kitchen got the order and
  // `orderArrived` answers false.
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValueOnce({ ok: false, message: 'paper' });
  expect(await printing.orderArrived(job())).toBe(false);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.TICKETS_FAILED']);
  expect(said.mock.calls[0][1]).toMatchObject({ description: 'A-7 · Masa 2', duration: Infinity });
  bed.tapToast();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
});

describe('an order that waited for its printer', () => {
  interface Line {
    unique_id: string;
    name: string;
  }
  const [nuts, tea] = ['NO NUTS', 'Ayran'];
  let desk: { _id: string; adisyon: { items: Line[]; [field: string]: unknown } };
  const lineOf = (dish: string) => {
    const item = desk.adisyon.items.find(({ name }) => name === dish)!;
    return { item, path: `/order/desks/${desk._id}/items/${item.unique_id}` };
  };

  // Leaves an order that failed on paper, with its toast still up, and a table that has changed
  // since: one dish has a new note, the other is voided. The changes have to follow the failure,
  // or the order would have been read with them from the start.
  beforeEach(async () => {
    const paper = vi.spyOn(window.desktopApi!.printer, 'print');
    paper.mockResolvedValue({ ok: false, message: 'paper' });
    const order = [
      [1, 'Künefe'],
      [1, tea],
    ];
    desk = await bed.control('guests/order', { desk: 'Masa 2', order, guest: 'Ece' });
    printing.connected();
    await vi.waitFor(() => expect(bed.lastingToasts()).toHaveLength(1));
    paper.mockRestore();
    await bed.ask(`${lineOf('Künefe').path}/note`, { note: nuts }, 'PATCH');
    await bed.ask(lineOf(tea).path, { reason: 'Yanlış' }, 'DELETE');
  });

  it('prints as its table says by now, and before what was changed about it', async () => {
    const { item } = lineOf('Künefe');
    const change = kitchenLine({ ...item, _id: 'k', count: 1, printer: 'Mutfak', note: nuts });
    const head = { desk: null, deskName: 'Masa 2', user: 'Can' };
    // Nobody taps the toast here. The order waits in `OutsideOrders` with its retry, and a ticket
    // for the same kitchen brings it out first; otherwise the cook would read a change to a dish
    // not yet known.
    await TestBed.inject(TicketPrinting).print('change', [change], head);
    const texts = (await bed.papers()).map(({ text }) => text);
    expect(texts).toHaveLength(2);
    expect(texts[0]).toMatch(/QR SIPARISI[^]*Siparis saati[^]*Kunefe[^]*NO NUTS/);
    expect(texts[0]).not.toContain(tea);
    expect(texts[1]).toMatch(/DEGISIKLIK/);
    expect(bed.lastingToasts()).toEqual([]);
  });

  it('names the table where its guests sit by now', async () => {
    const all = await TestBed.inject(TableService).everyDesk();
    await bed.moveGuests(desk, all.find(({ name }) => name === 'Masa 5')!._id);
    bed.tapToast();
    // `vi.waitFor` gives up after one second by default, while `asItIsNow` may wait
    // `NEWS_WAIT_MS`, 4 seconds, for the table.
    await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1), 8_000);
    expect((await bed.papers())[0].text).toMatch(/Masa 5[^]*NO NUTS/);
  });

  // With every line voided `printTickets` has no printers left. Zero failures do not count as "no
  // kitchen got it", so the order is done with and its toast goes.
  it('is not cooked when all of it was voided and its table is free', async () => {
    await bed.ask(lineOf('Künefe').path, { reason: 'Yanlış' }, 'DELETE');
    const { _id, name, room_id: saloon_id } = (await TestBed.inject(TableService).getTable(desk._id))!;
    await bed.ask('/table/save', { saloon_id, table: { _id, name, status: 0, locked_by: null } });
    // Makes sure that the table itself tells nothing any more: that the dishes were voided has to
    // be found out elsewhere.
    expect((await TestBed.inject(TableService).getTable(_id))!.adisyon.items).toEqual([]);
    bed.tapToast();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]), 8_000);
    expect(await bed.papers()).toEqual([]);
  });

  it('prints as it was sent while nobody can read its table', async () => {
    // The table's answer comes too late for `NEWS_WAIT_MS`, so `asItIsNow` gives the lines back as
    // they were sent. That includes the voided drink: a dish too many is preferred to one that is
    // missing.
    await bed.control('faults', { path: '/table/get', kind: 'late-answer', times: 9 });
    bed.tapToast();
    await whileTimeFlies(() => new Promise((done) => setTimeout(done, 8_000)));
    const texts = (await bed.papers()).map(({ text }) => text).join();
    expect(texts).toMatch(/Kunefe/);
    expect(texts).toContain(tea);
    await bed.control('faults', undefined, 'DELETE');
  });
});

describe('a till that was closed while guests ordered by phone', () => {
  const MINUTE = 60_000;
  // Moves what `Date` says and fires no timers. The order was placed in `beforeEach`, so the
  // minutes become its age.
  const later = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);
  const deskNamed = async (name: string) =>
    (await TestBed.inject(TableService).everyDesk()).find((desk) => desk.name === name)!;
  const texts = async () => (await bed.papers()).map(({ text }) => text);
  let desk: Desk;

  beforeEach(async () => {
    const order = [
      [1, 'Künefe'],
      [1, 'Ayran'],
    ];
    desk = await bed.control('guests/order', { desk: 'Masa 2', order });
  });

  it('prints what was paid meanwhile: guests may pay before they eat', async () => {
    later(5);
    // A paid table no longer shows the dishes. That must not read as voided, so `tableOf` looks
    // for their check in the log of the desk.
    await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: desk.adisyon.total_price } });
    printing.connected();
    await vi.waitFor(async () => expect((await texts())[0]).toMatch(/Masa 2[^]*Kunefe/), 5_000);
  });

  it('names the table to which its dishes were moved', async () => {
    const target = await deskNamed('Masa 5');
    // Others sit at the first table by now, where somebody has looked at the order.
    const [{ _id: notification_id }] = await bed.ask<Desk[]>('/tablino/notifications');
    await bed.ask('/tablino/notifications/mark_done', { notification_id });
    await bed.moveGuests(desk, target._id);
    // The first table now holds another check. An order that trusted its desk alone would be
    // printed for the wrong guests; `showsAny` compares line ids instead.
    await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Çay']] });
    printing.connected();
    await vi.waitFor(async () => expect(await texts()).toHaveLength(2), 8_000);
    expect((await texts()).find((text) => text.includes('Kunefe'))).toMatch(/Masa 5/);
  });

  it.each([
    ['as it is by now', false],
    ['unless it was voided there', true],
  ])('names for a dish that has changed tables alone the new one, %s', async (_, isVoided) => {
    const there = await deskNamed('Masa 5');
    const { unique_id } = desk.adisyon.items.find(({ name }) => name === 'Ayran')!;
    // Moves the drink alone, so one order stands on two tables. `asItIsNow` splits it into lines
    // that are here and lines that are gone, and gives the latter their own heads in `elsewhere`.
    // Two heads make two papers; with the drink voided, one is left.
    await bed.moveGuests(desk, there._id, [unique_id]);
    const path = `/order/desks/${there._id}/items/${unique_id}`;
    if (isVoided) await bed.ask(path, { reason: 'Yanlış' }, 'DELETE');
    printing.connected();
    const pending = async () => (await bed.ask<{ orders: object[] }>('/qr_menu/pending_prints')).orders;
    await vi.waitFor(async () => expect(await pending()).toEqual([]), 8_000);
    await vi.waitFor(async () => expect(await texts()).toHaveLength(isVoided ? 1 : 2));
    const of = async (dish: string) => (await texts()).filter((text) => text.includes(dish));
    expect(await of('Kunefe')).toEqual([expect.stringMatching(/Masa 2/)]);
    expect(await of('Ayran')).toEqual(isVoided ? [] : [expect.stringMatching(/Masa 5/)]);
  });

  it('prints each of these once at a printer that fails, though another one works', async () => {
    const { orders } = await bed.ask<{ orders: { items: object[] }[] }>('/qr_menu/pending_prints');
    const [dessert, drink] = orders[0].items;
    const items = [
      { ...dessert, printer: 'Mutfak,Bar' },
      { ...drink, printer: 'Mutfak' },
    ];
    const body = { status: true, data: { orders: [{ ...orders[0], items }] } };
    // Answers with the same order, but with printers on its lines: `Mutfak` gets both dishes and
    // `Bar` the dessert only.
    await bed.control('faults', { path: '/qr_menu/pending_prints', status: 200, body });
    const [, { unique_id }] = desk.adisyon.items.slice(-2);
    await bed.moveGuests(desk, (await deskNamed('Masa 5'))._id, [unique_id]);
    // Taken before the spy replaces it, so that the mock can pass on what it does not refuse.
    const { print } = window.desktopApi!.printer;
    const paper = vi.spyOn(window.desktopApi!.printer, 'print');
    let hasFailed = false;
    paper.mockImplementation(async (request) => {
      // Refuses the first paper that names `Masa 5`. By then `Mutfak` may have the paper for `Masa
      // 2`, so a retry that repeated everything would show `Kunefe` twice below.
      const isLast = !hasFailed && atob(request.dataBase64).includes('Masa 5');
      hasFailed ||= isLast;
      return isLast ? { ok: false, message: 'paper' } : print(request);
    });
    printing.connected();
    await vi.waitFor(() => expect(bed.lastingToasts()).toHaveLength(1), 8_000);
    bed.tapToast();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]), 8_000);
    // `Bar` gets the dessert too, so its paper would spoil the count.
    const atKitchen = (await bed.papers()).filter(({ printer }) => printer === 'Mutfak');
    const text = atKitchen.map(({ text }) => text).join();
    expect(text.match(/Masa \d|Kunefe|Ayran/g)).toEqual(['Masa 2', 'Kunefe', 'Masa 5', 'Ayran']);
  });

  it('prints also what its table does not show yet', async () => {
    const { orders } = await bed.ask<{ orders: { items: object[] }[] }>('/qr_menu/pending_prints');
    // The added dish is on no table and in no log. `asItIsNow` drops just what is known as
    // `voided`, so a line of which nothing is known gets printed.
    const items = [...orders[0].items, line({})];
    const body = { status: true, data: { orders: [{ ...orders[0], items }] } };
    await bed.control('faults', { path: '/qr_menu/pending_prints', status: 200, body });
    printing.connected();
    await vi.waitFor(async () => expect((await texts()).join()).toMatch(/Pide/), 8_000);
  });

  it('asks people about what is two hours old, until somebody has answered at any till', async () => {
    later(120);
    printing.connected();
    const notice = ['ORDERS_V2.ALERTS.NOBODY_PRINTED'];
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(notice));
    expect(await texts()).toEqual([]);
    const pending = async () => (await bed.ask<{ orders: object[] }>('/qr_menu/pending_prints')).orders;
    // Asking claims nothing: the order stays pending, and other tills can ask as well. Closing the
    // toast is an answer too, and takes it off the list for all of them.
    expect(await pending()).toHaveLength(1);
    bed.closeToast();
    await vi.waitFor(async () => expect(await pending()).toEqual([]));
  });

  describe('says nothing of what is over three hours old and stands on no table', () => {
    const pending = async () => (await bed.ask<{ orders: object[] }>('/qr_menu/pending_prints')).orders;
    const pay = () => bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: desk.adisyon.total_price } });

    beforeEach(() => {
      // `isGone` gives an order up only when `isTimeKnown` holds after `learnTime`. The mock sets
      // the clock from the stored token.
      const learn = vi.spyOn(TestBed.inject(AuthRefreshService), 'learnTime');
      learn.mockImplementation(async () => clockIsSet(localStorage.getItem('access_token')!));
    });

    it('and no till asks again', async () => {
      await pay();
      // 200 minutes are past `GONE_MS`, which is 180. The order is then claimed with work that
      // prints nothing, which is how it leaves the list without a paper or a toast.
      later(200);
      printing.connected();
      await vi.waitFor(async () => expect(await pending()).toEqual([]));
      expect([bed.toasts, await texts()]).toEqual([[], []]);
    });

    // In each case one condition of `isGone` fails: the dishes are found on a table, the search
    // ends in an error, which gives `undefined` and not `null`, or the time is not known. Doubt
    // leads to a question, not to silence.
    it.each<[string, () => unknown]>([
      ['its dishes were moved', async () => bed.moveGuests(desk, (await deskNamed('Masa 5'))._id)],
      [
        'a room can not be read',
        async () => {
          // Paid first, so that the dishes stand on no table and the unread room is the one reason
          // left to ask.
          await pay();
          await bed.control('faults', { path: '/saloon/get', kind: 'refuse', times: 99 });
        },
      ],
      [
        'only the clock here says how old it is',
        async () => {
          await pay();
          vi.spyOn(TestBed.inject(AuthRefreshService), 'learnTime').mockRejectedValue(new Error());
        },
      ],
    ])('but asks people where %s', async (_, happen) => {
      await happen();
      later(200);
      printing.connected();
      await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.NOBODY_PRINTED']), 9_000);
      expect(await pending()).toHaveLength(1);
    });

    it('and keeps no new order waiting while the rooms do not answer', async () => {
      await bed.control('guests/order', { desk: 'Masa 5', order: [[1, 'Çay']] });
      later(200);
      await bed.control('guests/order', { desk: 'Masa 1', order: [[1, 'Ayran']] });
      await bed.control('faults', { path: '/saloon/get', kind: 'late-answer', times: 99 });
      printing.connected();
      // Jobs are handled one after another, so old ones hold up the new one. The search for each
      // of the two old orders is cut off after 4 seconds, 8 together, and `lookedFor` keeps later
      // looks from repeating it.
      await whileTimeFlies(() => new Promise((done) => setTimeout(done, 15_000)));
      expect(await texts()).toEqual([expect.stringMatching(/Masa 1/)]);
      await bed.control('faults', undefined, 'DELETE');
    });

    it('nor goes on asking once it is that old', async () => {
      later(120);
      printing.connected();
      await vi.waitFor(() => expect(bed.lastingToasts()).toHaveLength(1));
      await pay();
      // 120 and 80 minutes make 200. `askPeople` checks `isGone` before `settled`, so an order
      // that people were asked about can still be given up.
      later(80);
      printing.connected();
      await vi.waitFor(async () => expect(await pending()).toEqual([]));
      // The look that gives the order up still had it in its list. The next one finds it missing,
      // and then `forgetSettled` takes the notice away.
      printing.connected();
      await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
    });
  });

  it('prints it when somebody wants it all the same', async () => {
    later(120);
    printing.connected();
    await vi.waitFor(() => expect(bed.lastingToasts()).toHaveLength(1));
    bed.tapToast();
    await vi.waitFor(async () => expect((await texts())[0]).toMatch(/Kunefe/));
  });

  it('prints a pre-order, however long ago that was sent', async () => {
    const { orders } = await bed.ask<{ orders: object[] }>('/qr_menu/pending_prints');
    // `isPreOrder` is checked before the age, so two hours raise no question here.
    const body = { status: true, data: { orders: [{ ...orders[0], pre_order: true }] } };
    await bed.control('faults', { path: '/qr_menu/pending_prints', status: 200, body });
    later(120);
    printing.connected();
    await vi.waitFor(async () => expect((await texts())[0]).toMatch(/Kunefe/));
  });

  it('shows that a check which was printed before lacks the order', async () => {
    const { _id, name, room_id: saloon_id } = desk;
    // Sets the table as if its check had been printed. Printing the order then has to put it back
    // to `ordered`, or the guests would pay by a check that lacks these dishes.
    await bed.ask('/table/save', { saloon_id, table: { _id, name, status: DeskStatus.printed } });
    printing.connected();
    await vi.waitFor(async () => expect((await deskNamed(name)).status).toBe(DeskStatus.ordered));
  });
});

// With `isForOthers` true, `printPending` hands its jobs to `passOn`, which tells people and
// prints nothing.
describe('a tablet, while no till that prints is awake', () => {
  const fly = (seconds: number) =>
    whileTimeFlies(() => new Promise((done) => setTimeout(done, seconds * 1000)), seconds + 5);
  const notice = 'ORDERS_V2.ALERTS.NOBODY_PRINTED';

  beforeEach(async () => {
    vi.spyOn(TestBed.inject(UnprintedOrders), 'isForOthers').mockReturnValue(true);
    await bed.control('guests/order', { desk: 'Masa 2' });
  });

  it('says that the kitchen has no order, until somebody has read it', async () => {
    printing.sessionStarted();
    // Looks come 10 seconds after the start and then every 60. At 70 seconds the order is still
    // younger than `NOBODY_PRINTS_MS`; by 140 a look has found it older.
    await fly(70);
    expect(bed.toasts).toEqual([]);
    await fly(70);
    expect(bed.lastingToasts()).toEqual([notice]);
    bed.closeToast();
    // `toasts` also counts those that were closed, so the length has to stay the same, not fall to
    // zero.
    const { length } = bed.toasts;
    await fly(400);
    expect(bed.toasts).toHaveLength(length);
    expect(await bed.papers()).toEqual([]);
  });

  it('says so no more within a minute after a till has printed it, and again should that have failed', async () => {
    printing.sessionStarted();
    await fly(330);
    expect(bed.lastingToasts()).toEqual([notice]);
    const { orders } = await bed.ask<{ orders: object[] }>('/qr_menu/pending_prints');
    const [{ notification_id }] = orders as { notification_id: string }[];
    await bed.ask('/qr_menu/mark_printed', { notification_id });
    await fly(10);
    // That till is awake.
    await bed.ask('/qr_menu/pending_prints');
    // With the 10 seconds above this makes 65 since the claim, more than one period of 60, so a
    // look has come in between.
    await fly(55);
    expect(bed.lastingToasts()).toEqual([]);
    // Puts the order back on the list, as a till does whose printers all failed.
    await bed.ask('/qr_menu/release_printed', { notification_id });
    await fly(65);
    expect(bed.lastingToasts()).toEqual([notice]);
  });

  it('goes on saying so when a list lacks the order by mistake', async () => {
    printing.sessionStarted();
    await fly(140);
    const body = { status: true, data: { orders: [] } };
    await bed.control('faults', { path: '/qr_menu/pending_prints', status: 200, body, times: 9 });
    // Two periods pass with empty lists. Unlike in the spec above nobody has claimed the order, so
    // its absence alone does not take the notice away.
    await fly(130);
    expect(bed.lastingToasts()).toEqual([notice]);
  });

  it('says nothing of what is over an hour old', async () => {
    // 61 minutes are past `WANTED_MS`, where `passOn` stops. The 200 seconds below are longer than
    // a fresh order needs for its notice, so the silence is due to its age.
    vi.setSystemTime(Date.now() + 61 * 60_000);
    printing.sessionStarted();
    await fly(200);
    expect(bed.toasts).toEqual([]);
  });
});
