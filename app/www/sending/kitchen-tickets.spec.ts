/*
 * Runs the kitchen's tickets against a test server and checks the papers that the printer gives
 * out, the dishes that still wait at each desk and the toasts that stay. The setup leaves soup and
 * rice unpaid at one desk, so a test begins with two waiting dishes and no paper. From there a
 * dish or a change is written down first, which gives the id, and that id is then reported as
 * arrived or changed; a release, a decision, a tapped toast or a new session brings out what is
 * left. Dead printers are imitated by replacing the print function of window.desktopApi, and ended
 * pages by putting a ticket into localStorage before the session starts again.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import english from '../assets/i18n/en.json';
import { checkIdentity } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { Duties } from '../core/duties/duties';
import { pauseFor } from '../core/requests/pause-for';
import { WordlessRefusals } from '../core/requests/wordless-refusals';
import { AuthRefreshService } from '../core/session/auth-refresh.service';
import { clockIsSet } from '../core/session/server-clock';
import { ServerBed, heirs, serverBed } from '../core/testing/server-bed';
import { whileTimeFlies } from '../core/testing/fast-time';
import { setReceiptLanguage } from '../devices/printing';
import { Toasts } from '../core/toasts/toasts';
import { Dialogs } from '../shell/window/dialogs';
import { TableService } from '../tables/desks/table.service';
import { WaitingDishesQuestion } from './waiting-dishes-question';
import { WaitingTable } from './waiting-tables.component';
import { KitchenTickets } from './kitchen-tickets';
import { OrderSending } from './order-sending';
import { collectPrintableOrderItems } from './printable-item';
import { ChangeNews, KitchenTicket, readTicket } from './kitchen-ticket';

/**
 * What the replaced dialog needs of its inputs: the tables that are asked about, and the callback
 * that takes the answer for one table at a time.
 */
interface InputsOf {
  tables: WaitingTable[];
  decide(table: WaitingTable, shallStart: boolean): void;
}

let bed: ServerBed;
let tickets: KitchenTickets;
/**
 * Ids of the first two desks with status 0 in the first room, set anew before each test. The
 * dishes of the setup are ordered at the first, and nothing at the second, so a test can move
 * guests there or open another check.
 */
let [here, there] = ['', ''];
/**
 * The name is also the id, so a test can name a dish in a request path and find it again on paper.
 * At 10 apiece, soup and rice make the 20 that the tests pay for the first desk.
 */
const line = (name: string) => ({ _id: name, unique_id: name, name, price: 10, count: 1, printer: 'Mutfak' });
const read = async (deskId: string) => (await TestBed.inject(TableService).getTable(deskId))!;
/**
 * Gives one name for each paper, the first that follows an "x ". A paper with soup and rice
 * therefore counts as 'soup' alone, and the length of the list is the number of papers, not of
 * dishes.
 */
const printed = async () => (await bed.papers()).map(({ text }) => /x (\w+)/.exec(text)?.[1]);

/** Soup and rice wait for a card payment at the first desk, which was refused. */
beforeEach(async () => {
  bed = await serverBed();
  tickets = TestBed.inject(KitchenTickets);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  // Takes the first two that match, so the first room needs at least two desks with status 0.
  [here, there] = desks.filter(({ status }) => status === 0).map(({ _id }) => _id);
  const items = [line('soup'), line('rice')];
  // The server has to have the order before the desk is read, because the ticket is written down
  // with the desk as it stands with these dishes on its check.
  await bed.ask('/order/create', { desk_id: here, items });
  const desk = await read(here);
  await tickets.arrived(tickets.writeDown(desk, items, { untilPaid: true }), desk);
});

it("takes over what an earlier version has held back, where its guests are still this business's", async () => {
  await bed.ask('/order/create', { desk_id: there, items: [line('tea')] });
  const at = Date.now();
  // An entry is as old as its second argument says, and counts as written just now without one.
  const entry = (item: string, since = at) => ({ items: [line(item)], at: since });
  const gone = { elsewhere: entry('tea') };
  // Three entries that must fare differently: tea stands on the check of its desk, beer does not
  // stand on the check of the first desk, and the last entry is a day old, 86,400,000
  // milliseconds.
  const old = { [there]: entry('tea'), [here]: entry('beer'), yesterday: entry('tea', at - 86_400_000) };
  localStorage.setItem('kavro_deferred_payment_tickets', JSON.stringify({ ...old, ...gone }));
  // The second start must find nothing more to take over. If it took the tea again, the second
  // desk would show 2 waiting dishes instead of 1.
  for (let start = 0; start < 2; start++) TestBed.inject(OrderSending).sessionStarted();
  await vi.waitFor(() =>
    expect(JSON.parse(localStorage.getItem('kavro_deferred_payment_tickets')!)).toEqual(gone),
  );
  // The first desk still has only soup and rice. Had the beer been taken over for it, there would
  // be 3.
  expect(Object.fromEntries(tickets.waitingByDesk())).toEqual({ [here]: 2, [there]: 1 });
  await tickets.release(await read(there));
  expect(await printed()).toEqual(['tea']);
});

it('cooks for the guests who pay, not for those who sat there before', async () => {
  await bed.ask('/table/pay_all', { desk_id: here, pays: { 0: 20 } });
  await bed.ask('/order/create', { desk_id: here, items: [line('tea')] });
  const next = await read(here);
  // Here the dishes are counted for the check that is on the desk now, which has only the tea. The
  // count by desk further down still finds the 2 of the guests before, since it goes by the desk's
  // id.
  expect(tickets.waitingOn(next)).toBe(0);
  await tickets.release(next);
  expect(await printed()).toEqual([]);
  // Somebody is still asked whether the others ever got their food.
  expect([...tickets.waitingByDesk()]).toEqual([[here, 2]]);
});

it('cooks for each check what stands on it when another till has moved a dish', async () => {
  const move = { source_desk: here, target_desk: there, items: ['rice'], kuver: 0 };
  await bed.ask('/table/move', move);
  await tickets.release(await read(here));
  expect(await printed()).toEqual(['soup']);
  // The rice was written down for the first desk, and no ticket was touched by hand since. It has
  // to be found by way of the check that it stands on now.
  expect(tickets.waitingOn(await read(there))).toBe(1);
  await tickets.release(await read(there));
  // The papers add up over the test, so the soup from the first release is still in the list.
  expect(await printed()).toEqual(['soup', 'rice']);
  expect(tickets.waitingByDesk().size).toBe(0);
});

it('cooks for a check that its payment has already taken off the desk', async () => {
  // Has to be taken before the payment. Afterwards the desk that is read no longer carries this
  // check, and the release could not tell whose dishes are meant.
  const check = checkIdentity(await read(here));
  await bed.ask('/table/pay_all', { desk_id: here, pays: { 0: 20 } });
  await tickets.release(await read(here), check);
  expect(await printed()).toEqual(['soup']);
});

it('cooks nothing a day later', async () => {
  const desk = await read(here);
  // The server's clock is known here to the second.
  const day = 24 * 3_600_000 + 5_000;
  const [date, time] = [Date.now(), performance.now()];
  // Only the wall clock jumps here, while performance.now() runs on as before. A jump of that kind
  // must not make a dish a day old, so both dishes still wait.
  vi.spyOn(Date, 'now').mockReturnValue(date + day);
  // The clock alone has moved: it was a day late, and somebody has put it right.
  expect(tickets.waitingOn(desk)).toBe(2);
  tickets.dropYesterdays();
  // Now the clock that nobody can set has moved by the same 24 hours and 5 seconds, and the count
  // falls from 2 to 0. It is read inside a computed because Angular throws there when a signal is
  // written.
  vi.spyOn(performance, 'now').mockReturnValue(time + day);
  // The order screen shows it, and may not change anything by that.
  expect(computed(() => tickets.waitingOn(desk))()).toBe(0);
  expect(tickets.waitingByDesk().size).toBe(0);
  await tickets.release(desk);
  expect(await printed()).toEqual([]);
});

it('asks what the kitchen shall still cook, until somebody has answered', async () => {
  // A desk whose id the server does not know. Its tea must be asked about all the same, under the
  // name that was written down with it.
  const gone = { ...(await read(there)), _id: 'gone', name: 'Bar 7' };
  await tickets.arrived(tickets.writeDown(gone, [line('tea')], { untilPaid: true }), gone);
  const asked: string[][] = [];
  // As long as this is null the dialog closes without a decision for any table, like a person who
  // puts the question aside.
  let answer: ((table: WaitingTable) => boolean) | null = null;
  const open = vi.spyOn(TestBed.inject(Dialogs), 'open');
  open.mockImplementation((async (_: unknown, { tables, decide }: InputsOf) => {
    asked.push(tables.map(({ dishes }) => dishes));
    for (const table of tables) if (answer) decide(table, answer(table));
    return null;
  }) as never);
  const ask = () => TestBed.inject(WaitingDishesQuestion).ask(() => false);
  await ask();
  // Whoever puts it aside, or has not read it, is left alone for a while.
  await ask();
  expect(asked).toEqual([['soup, rice', 'tea']]);

  // The time is read before the spy is in place, since the replacement would otherwise call
  // itself. From here on the clock stands still, two minutes later.
  const now = performance.now();
  vi.spyOn(performance, 'now').mockImplementation(() => now + 120_000);
  // Whoever has a table open reads of the others there.
  await TestBed.inject(TableService).setSelectedTable(there);
  await ask();
  // Two minutes would be enough to ask again, as the next question shows, but a table is open. The
  // list keeps its one entry until the selection is cleared.
  expect(asked).toHaveLength(1);
  expect([...tickets.waitingBeside(await read(there)).values()]).toContain('Bar 7');
  TestBed.inject(TableService).clearSelectedTable();
  // Says yes to the first desk and no to the one that is gone. Both answers must end the waiting:
  // one paper with soup and rice comes out, none with tea, and the count is 0.
  answer = ({ id }) => id === here;
  await ask();
  await vi.waitFor(async () => expect((await bed.papers()).at(0)?.text).toMatch(/soup[^]*rice/));
  expect([(await bed.papers()).length, tickets.waitingByDesk().size]).toEqual([1, 0]);
});

describe('after a start', () => {
  // Puts a ticket on the device as a window that is gone would have left it. The ticket of the
  // setup is the pattern, and `more` comes last, so it can replace any field. The minutes are also
  // the id: two tickets of the same age would overwrite each other.
  const minutesAgo = (minutes: number, more: object) => {
    const { own } = TestBed.inject(Duties).of('ticket', readTicket);
    // As the version before has written them down.
    const order = {
      ...own()[0],
      ...{ stage: undefined, word: undefined, then: undefined, ordered_at: undefined },
      id: String(minutes),
      left: Date.now() - minutes * 60_000,
      window: 'gone',
      ...more,
    };
    // JSON.stringify leaves out fields that are undefined, so the four that were blanked above are
    // missing from the stored ticket altogether.
    localStorage.setItem(`kavro_duty_ticket_${minutes}`, JSON.stringify(order));
  };
  // The heir has to be named before the session starts, so that whoever takes over the stored
  // tickets can be loaded by then.
  const start = () => {
    heirs['ticket'] = { load: async (injector) => injector.get(OrderSending) };
    TestBed.inject(Duties).sessionStarted();
  };

  it('prints what is fresh, and leaves to people whether an older order is still wanted', async () => {
    const waits = { waits: 'printer', until_paid: false };
    minutesAgo(1, { ...waits, items: collectPrintableOrderItems([line('soup')]) });
    minutesAgo(11, { ...waits, items: collectPrintableOrderItems([line('rice')]) });
    // One minute more than a day, which has 1,440.
    minutesAgo(1_441, { ...waits, items: collectPrintableOrderItems([line('rice')]) });
    start();
    await vi.waitFor(async () => expect(await printed()).toEqual(['soup']));
    // Soup and rice of the setup and the rice of eleven minutes ago make 3. The soup of a minute
    // ago has been printed, and the rice of yesterday is not asked about.
    await vi.waitFor(() => expect(tickets.waitingByDesk().get(here)).toBe(3));
  });

  it('learns what time it is before it drops a dish of yesterday', async () => {
    const items = collectPrintableOrderItems([line('rice')]);
    const late = { waits: 'printer', until_paid: false, items };
    minutesAgo(1_441, late);
    // It was written down by a clock that was a day late.
    minutesAgo(1_442, { ...late, ordered_at: Date.now() - 60_000 });
    vi.setSystemTime(Date.now() + 120_000);
    // Learning the time is replaced by setting the clock from the access token on the device, so
    // the test decides when the right time is known.
    const learn = vi.spyOn(TestBed.inject(AuthRefreshService), 'learnTime');
    learn.mockImplementation(async () => clockIsSet(localStorage.getItem('access_token')!));
    start();
    await vi.waitFor(async () => expect(await printed()).toEqual(['rice']));
    // This ticket has no ordered_at, and by its `left` it is older than a day, so it goes without
    // a paper. The other looks a minute older still, but its dish was ordered a minute ago, and
    // that is the one rice that was printed.
    expect(localStorage.getItem('kavro_duty_ticket_1441')).toBeNull();
  });

  it('tells the kitchen of a cancelled dish though the server has restarted meanwhile', async () => {
    vi.spyOn(WordlessRefusals.prototype, 'meansNone').mockReturnValue(true);
    const items = collectPrintableOrderItems([line('soup')]);
    minutesAgo(2, { change: 'cancel', waits: 'server', until_paid: false, items });
    await tickets.release(await read(here));
    await bed.ask(`/order/desks/${here}/items/soup`, { reason: 'Soğuk', user: { name: 'Can' } }, 'DELETE');
    // The first two reads of the table fail with a 404 and the later ones succeed. The
    // cancellation must outlast these answers instead of being given up as one that was never
    // made.
    await bed.control('faults', { path: '/table/get', times: 2, status: 404, body: 'not found' });
    await whileTimeFlies(async () => {
      start();
      await pauseFor(20_000);
    });
    expect((await bed.papers()).at(-1)?.text).toContain('IPTAL');
  });

  it('still says what the kitchen has not heard of a change, until it prints', async () => {
    minutesAgo(30, {
      change: 'cancel',
      waits: 'person',
      items: collectPrintableOrderItems([line('soup')]),
      printers: ['Mutfak'],
    });
    start();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(['ORDERS_V2.ALERTS.TICKETS_FAILED']));
    // The cancellation of the soup does not add to the waiting dishes. Only soup and rice of the
    // setup count.
    expect(tickets.waitingByDesk().get(here)).toBe(2);
    bed.tapToast();
    await vi.waitFor(async () => expect((await bed.papers()).at(0)?.text).toContain('IPTAL'));
    expect(bed.lastingToasts()).toEqual([]);
  });
});

it('cooks a dish as it is by now at a printer that was dead, and sends no change there', async () => {
  const desk = await read(here);
  await tickets.release(desk);
  const print = vi.spyOn(window.desktopApi!.printer!, 'print');
  // Only the next print fails. Once that answer is used up, the spy passes on to the real printer,
  // so the later release gets its paper.
  print.mockResolvedValueOnce({ ok: false, message: '' });
  const double = { ...line('tea'), note: 'Porsiyon: Duble | az şekerli', alternates: [] };
  await bed.ask('/order/items', { desk_id: here, items: [double] });
  await tickets.arrived(tickets.writeDown(desk, [double]), await read(here));
  // Another till has made it a single one; its note was lost when two checks were merged.
  await bed.ask(`/order/desks/${here}/items/tea/note`, { note: '' }, 'PATCH');
  const now = collectPrintableOrderItems([{ ...double, note: 'az şekerli' }]);
  await tickets.changed(tickets.writeDownChange(desk, now, { word: 'change' }), desk, now);
  // The one paper is the first release. The tea has failed, and its change is not printed, because
  // the kitchen has never heard of the dish that it would change.
  expect(await bed.papers()).toHaveLength(1);
  await tickets.release(await read(here));
  const [, { text }] = await bed.papers();
  expect(text).toContain('az sekerli');
  expect(text).not.toContain('Duble');
});

it('cooks the portion of a line that has lost its note, but not the wish', async () => {
  const double = {
    ...line('tea'),
    note: 'Porsiyon: Duble | açık',
    customer_note: 'açık',
    alternate: 'Duble',
  };
  // The check on the server has lost the note, while the ticket is written down with it. The paper
  // must still name the portion, followed by the guest's word.
  await bed.ask('/order/items', { desk_id: here, items: [{ ...double, note: '' }] });
  const desk = await read(here);
  await tickets.arrived(tickets.writeDown(desk, [double], { untilPaid: true }), desk);
  await tickets.release(desk);
  expect((await bed.papers()).map(({ text }) => text).join()).toMatch(/Duble[^]*acik/i);
});

it.each([
  ['has: it lacks only the word to wait', true],
  ['has not heard of', false],
])(
  'asks whether to prepare a held dish only where the kitchen lacks it: one that it %s',
  async (_, isKnown) => {
    const desk = await read(here);
    if (isKnown) await tickets.release(desk);
    const printer = vi.spyOn(window.desktopApi!.printer!, 'print');
    // Unlike an answer for one call, this one holds for every print until it is restored further
    // down, so nothing gets through before the counts are compared.
    printer.mockResolvedValue({ ok: false, message: 'paper' });
    const items = collectPrintableOrderItems([{ ...line('soup'), bekle: true }]);
    const news = { word: 'serve' } as const;
    await tickets.changed(tickets.writeDownChange(desk, items, news), desk, items);
    // Where the kitchen has the soup, nothing waits for a decision and a toast stays for the
    // missing word. Where it does not, soup and rice still wait, and no second question is raised
    // by a toast.
    expect(tickets.waitingOn(desk)).toBe(isKnown ? 0 : 2);
    expect(bed.lastingToasts()).toHaveLength(isKnown ? 1 : 0);
    printer.mockRestore();
    bed.tapToast();
    await vi.waitFor(async () => expect((await bed.papers()).at(-1)?.text).toMatch(/BEKLET[^]*soup/));
    expect(bed.lastingToasts()).toEqual([]);
  },
);

it('calls a dish no new order that the kitchen has, where it reads English', async () => {
  setReceiptLanguage(english.RECEIPT, 'en-US');
  // Runs also when the test fails, so that the papers of later tests are not written in English.
  onTestFinished(() => setReceiptLanguage());
  const desk = await read(here);
  await tickets.release(desk);
  const items = collectPrintableOrderItems([{ ...line('soup'), mars: true }]);
  const news = { word: 'serve' } as const;
  await tickets.changed(tickets.writeDownChange(desk, items, news), desk, items);
  const isNew = (await bed.papers()).map(({ text }) => text.includes('New order'));
  expect(isNew).toEqual([true, false]);
});

it('still waits for the rest of an order that never arrived when only some of it is sent again', async () => {
  const desk = await read(here);
  tickets.giveUp(tickets.writeDown(desk, [line('tea'), line('beer')]));
  // The tea is on its way again, so it no longer counts as lost. The beer was in the same order
  // and is not sent again, so it still does.
  tickets.writeDown(desk, [line('tea')]);
  expect([tickets.hasLost(['tea']), tickets.hasLost(['beer'])]).toEqual([false, true]);
});

describe('where a printer had no paper', () => {
  // Each call makes exactly one more print fail. It has to come right before the step that shall
  // fail, or an earlier print uses it up.
  const noPaper = () =>
    vi.spyOn(window.desktopApi!.printer!, 'print').mockResolvedValueOnce({ ok: false, message: '' });
  // Writes the change down and reports it as made at once, without asking the server. The check
  // there stays as it was, so a test in which it matters has to send the request itself.
  const change = async (news: ChangeNews, more: object = {}) => {
    const desk = await read(here);
    const items = collectPrintableOrderItems([{ ...line('soup'), ...more }]);
    await tickets.changed(tickets.writeDownChange(desk, items, news), desk, items);
  };
  const last = async () => (await bed.papers()).at(-1)?.text;

  it('a dish that was to wait is cancelled all the same', async () => {
    await tickets.release(await read(here));
    noPaper();
    await change({ word: 'serve' }, { bekle: true });
    await change({ word: 'cancel' });
    expect(await last()).toContain('IPTAL');
  });

  it('a dish is cancelled also when somebody has to sign in again before the printer says so', async () => {
    // A print whose answer the test holds back, so that the session can end while the order is
    // still at the printer.
    const paper = Promise.withResolvers<{ ok: boolean; message: string }>();
    vi.spyOn(window.desktopApi!.printer!, 'print').mockReturnValueOnce(paper.promise);
    // Neither this nor the cancellation may be awaited here. Both can end only after the paper is
    // resolved further down, and the test would stand still.
    const rice = tickets.release(await read(here));
    const cancelled = change({ word: 'cancel' });
    await vi.waitFor(() => expect(window.desktopApi!.printer!.print).toHaveBeenCalled());
    await pauseFor(50);
    TestBed.inject(Duties).sessionEnded();
    paper.resolve({ ok: true, message: '' });
    await Promise.all([rice, cancelled]);
    // The check loses the soup only now. After the new start it bears out the cancellation that
    // was written down before the session ended.
    await bed.ask(`/order/desks/${here}/items/soup`, { reason: 'Soğuk', user: { name: 'Can' } }, 'DELETE');
    heirs['ticket'] = { load: async (injector) => injector.get(OrderSending) };
    TestBed.inject(Duties).sessionStarted();
    await vi.waitFor(async () => expect(await last()).toContain('IPTAL'));
  });

  it('no older change comes out after a newer one', async () => {
    await tickets.release(await read(here));
    noPaper();
    await change({ word: 'change' }, { note: 'Porsiyon: Duble' });
    await change({ word: 'change' }, { note: 'Porsiyon: Tek' });
    expect(await last()).toContain('Tek');
    // The failed change to "Duble" must not stay behind a toast: a tap would bring it out after
    // "Tek", and the kitchen would cook the wrong portion.
    expect(bed.lastingToasts()).toEqual([]);
  });

  it.each<[string, ChangeNews, object, string, string]>([
    ['voids it', { word: 'serve' }, { mars: true }, '', ''],
    ['holds it back', { word: 'serve' }, { mars: true }, '/bekle', 'BEKLET'],
    ['writes more on it', { word: 'change' }, { note: 'acı' }, '/note', 'tuzsuz'],
    ['writes more behind a note', { word: 'note' }, { note: 'acı' }, '/note', 'tuzsuz'],
    ['voids it, and cancels it here', { word: 'cancel' }, {}, '', 'IPTAL'],
  ])('says of a dish what is true once another till %s', async (_, news, more, path, wanted) => {
    await tickets.release(await read(here));
    noPaper();
    await change(news, more);
    const body = { reason: 'Yanlış', user: { name: 'Can' }, mars: false, bekle: true, note: 'acı | tuzsuz' };
    // The path for the note is not in the map and so falls through to PATCH.
    const method = { '': 'DELETE', '/bekle': 'POST' }[path] ?? 'PATCH';
    await bed.ask(`/order/desks/${here}/items/soup${path}`, body, method);
    bed.tapToast();
    await vi.waitFor(() => expect(TestBed.inject(Duties).of('ticket', readTicket).own()).toEqual([]));
    // The first paper is the order itself, from before the printer failed.
    const papers = (await bed.papers()).slice(1);
    // Where a paper is wanted, the other fields are copied from the paper itself, so only the text
    // is compared. The length is checked with it: a second paper fails the test as well.
    expect(papers).toEqual(wanted ? [{ ...papers[0], text: expect.stringContaining(wanted) }] : []);
  });

  it('cooks a dish that was held here and fired by a phone, which prints nothing', async () => {
    noPaper();
    // The first failure is for the order, the second for the word to wait. By the time somebody
    // decides, the printer works again.
    noPaper();
    await tickets.release(await read(here));
    await change({ word: 'serve' }, { bekle: true });
    await bed.ask(`/order/desks/${here}/items/soup/mars`, {}, 'POST');
    tickets.decideOn(await read(here), true);
    await vi.waitFor(async () => expect(await printed()).toHaveLength(2));
    const soup = (await bed.papers()).find(({ text }) => text.includes('soup'));
    expect(soup?.text).toMatch(/MARSLA[^]*soup/);
  });

  it('cooks nothing of a check that was emptied since, and all of one that was paid', async () => {
    // Opens a check on the second desk whose ticket fails at the printer, and gives back the tap
    // that has it printed again.
    const order = async (...names: string[]) => {
      noPaper();
      const items = names.map(line);
      await bed.ask('/order/create', { desk_id: there, items });
      const desk = await read(there);
      await tickets.arrived(tickets.writeDown(desk, items), desk);
      return () => bed.tapToast();
    };
    const voidLine = (name: string) =>
      bed.ask(`/order/desks/${there}/items/${name}`, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');
    const printEmptied = await order('tea');
    await voidLine('tea');
    await bed.ask('/table/clear', { desk_id: there });
    printEmptied();
    const left = TestBed.inject(Duties).of('ticket', readTicket).own;
    // Waits until the ticket is settled. Without this the list of papers would be empty merely
    // because nothing had happened yet.
    await vi.waitFor(() => expect(left().some(({ desk_id }) => desk_id === there)).toBe(false), 5_000);
    expect(await printed()).toEqual([]);
    const printPaid = await order('cake', 'tea', 'beer');
    await voidLine('cake');
    await voidLine('beer');
    // Of three dishes at 10 each two were voided, so 10 pays for the tea that is left.
    await bed.ask('/table/pay_all', { desk_id: there, pays: { 0: 10 } });
    // It has left its table, and stands in the books a moment later.
    const body = { status: true, data: { items: [] } };
    await bed.control('faults', { path: '/reports/receipts', kind: 'answer', status: 200, body });
    printPaid();
    await vi.waitFor(async () => expect(await printed()).toEqual(['tea']), 5_000);
    // The list above shows only the first dish of a paper, so a beer printed below the tea would
    // go unnoticed there.
    expect(await last()).not.toContain('beer');
  });

  it('a cancellation waits at each printer only for its own dish', async () => {
    // The real function is kept before the spy takes its place, to be put back once the first
    // print is under way.
    const [printer, real] = [window.desktopApi!.printer!, window.desktopApi!.printer!.print];
    const paper = Promise.withResolvers<{ ok: boolean; message: string }>();
    const print = vi.spyOn(printer, 'print').mockReturnValueOnce(paper.promise);
    const cooked = tickets.release(await read(here));
    await vi.waitFor(() => expect(print).toHaveBeenCalled());
    print.mockImplementation(real);
    const desk = await read(here);
    const cancel = (name: string) => {
      const items = collectPrintableOrderItems([line(name)]);
      return tickets.changed(tickets.writeDownChange(desk, items, { word: 'cancel' }), desk, items);
    };
    // Left running on purpose: the soup is in the order that is still at the printer, so its
    // cancellation has to wait for that answer. The tea is not, and its cancellation can be
    // awaited right away.
    const soup = cancel('soup');
    await cancel('tea');
    expect(await printed()).toEqual(['tea']);
    paper.resolve({ ok: false, message: '' });
    await Promise.all([cooked, soup]);
    // The kitchen has never heard of it.
    expect(await printed()).toEqual(['tea']);
    bed.tapToast();
    // The order comes out again without the soup. The paper would begin with it otherwise, and the
    // list would show 'soup' in place of 'rice'.
    await vi.waitFor(async () => expect(await printed()).toEqual(['tea', 'rice']));
  });

  it('an order and its cancellation name the moment at which the dish was ordered', async () => {
    await tickets.release(await read(here));
    await change({ word: 'cancel' });
    const times = (await bed.papers()).map(({ text }) => /Siparis saati: *([\d:]+)/.exec(text)?.[1]);
    // The second time is compared with the first. The pattern is needed as well, because two
    // papers without any time would also be equal.
    expect(times).toEqual([expect.stringMatching(/^\d\d:\d\d:\d\d$/), times[0]]);
  });

  it('what is left of an order comes out for the table to which another till has moved its guests', async () => {
    const before = await read(here);
    noPaper();
    await tickets.release(await read(here));
    const user = { name: 'Can' };
    await bed.ask(`/order/desks/${here}/items/rice`, { reason: 'Yanlış', user }, 'DELETE');
    await bed.moveGuests(before, there);
    bed.tapToast();
    await vi.waitFor(async () => expect(await printed()).toEqual(['soup']));
    expect(await last()).toContain((await read(there)).name);
    expect(await last()).not.toContain('rice');
  });

  describe('and another till has moved a dish alone', () => {
    const left = () => TestBed.inject(Duties).of('ticket', readTicket).own();
    /** Each dish with the table that its ticket names. */
    const cooked = async () => {
      const names = [(await read(here)).name, (await read(there)).name];
      // Lists all dishes of a paper, where the helper at the top stops at the first. A soup and a
      // rice on one paper would read "soup,rice" here.
      const dishes = (text: string) => [...text.matchAll(/x (\w+)/g)].map(([, dish]) => dish).join();
      // 0 stands for the first desk, 1 for the second and -1 for a paper that names neither. If
      // one name were part of the other, the first match would win.
      return (await bed.papers()).map(({ text }) => [dishes(text), names.findIndex((n) => text.includes(n))]);
    };
    const moveRice = async () => bed.moveGuests(await read(here), there, ['rice']);
    const voidRice = () =>
      bed.ask(`/order/desks/${there}/items/rice`, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');

    it.each([
      [
        'each comes out for its own table',
        false,
        [
          ['soup', 0],
          ['rice', 1],
        ],
      ],
      ['it is not cooked once it was voided there', true, [['soup', 0]]],
    ])('%s', async (_, isVoided, wanted) => {
      noPaper();
      await tickets.release(await read(here));
      await moveRice();
      if (isVoided) await voidRice();
      bed.tapToast();
      await vi.waitFor(() => expect(left()).toEqual([]), 5_000);
      expect(await cooked()).toEqual(wanted);
    });

    it('no kitchen is told to begin with it once it was voided there', async () => {
      await tickets.release(await read(here));
      const desk = await read(here);
      const items = collectPrintableOrderItems(
        ['soup', 'rice'].map((name) => ({ ...line(name), mars: true })),
      );
      noPaper();
      await tickets.changed(tickets.writeDownChange(desk, items, { word: 'serve' }), desk, items);
      await moveRice();
      await voidRice();
      bed.tapToast();
      await vi.waitFor(() => expect(left()).toEqual([]), 5_000);
      // The first paper is the order with both dishes. What follows may speak of the soup alone.
      expect((await cooked()).slice(1)).toEqual([['soup', 0]]);
      expect(bed.lastingToasts()).toEqual([]);
    });

    describe('it comes out once', () => {
      /** The page has ended when a ticket was like this. */
      const startWith = async (ticket: KitchenTicket, patch: Partial<KitchenTicket>) => {
        const stored = { ...ticket, stage: 'printing', ...patch };
        localStorage.setItem(`kavro_duty_ticket_${ticket.id}`, JSON.stringify(stored));
        TestBed.inject(Duties).sessionEnded();
        heirs['ticket'] = { load: async (injector) => injector.get(OrderSending) };
        TestBed.inject(Duties).sessionStarted();
        // First the stored ticket has to be taken up, then settled. Waiting only for an empty list
        // could succeed before the new session has looked at the device.
        await vi.waitFor(() => expect(left()).not.toEqual([]));
        await vi.waitFor(() => expect(left()).toEqual([]), 5_000);
      };

      it('also where the page ended before the first ticket knew that it has one of its own', async () => {
        noPaper();
        await tickets.release(await read(here));
        await moveRice();
        // Kept as it is before the tap, when it does not yet know that the rice gets its own
        // ticket. Putting it back later imitates a page that ended at that point, and still
        // neither dish may be printed twice.
        const [before] = left();
        bed.tapToast();
        await vi.waitFor(() => expect(left()).toEqual([]), 5_000);
        await startWith(before, {});
        expect(await cooked()).toEqual([
          ['soup', 0],
          ['rice', 1],
        ]);
      });

      it('also where only the printer of the others still waited', async () => {
        bed.set({ fallback_printer: 'Bar' });
        await moveRice();
        const items = collectPrintableOrderItems([line('soup'), { ...line('rice'), printer: 'Bar' }]);
        // Only "Mutfak" is left to print, so the printer of the rice already has its part. The
        // rice must not come out again just because it has changed tables.
        await startWith(left()[0], { items, printers: ['Mutfak'] });
        expect(await cooked()).toEqual([['soup', 0]]);
      });
    });

    it('people are asked for each table, and read how much waits there', async () => {
      await moveRice();
      const asked: string[][] = [];
      const open = vi.spyOn(TestBed.inject(Dialogs), 'open');
      open.mockImplementation((async (_: unknown, { tables }: InputsOf) => {
        asked.push(...tables.map(({ id, dishes }) => [id, dishes]));
        return null;
      }) as never);
      await TestBed.inject(WaitingDishesQuestion).ask(() => false);
      expect(asked).toEqual([
        [here, 'soup'],
        [there, 'rice'],
      ]);
      expect(Object.fromEntries(tickets.waitingByDesk())).toEqual({ [here]: 1, [there]: 1 });
    });
  });
});

/**
 * Every print fails from here on, with a code that says why. The tests above let single prints
 * fail instead.
 */
const fail = (code: 'NOT_CHOSEN' | 'SILENT') =>
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValue({ ok: false, message: '', code });

it.each<[string, () => unknown, string?]>([
  [
    'why, where the printer was renamed',
    () => bed.set({ order_receipt_printers: [{ name: 'Bar', ip: '127.0.0.32' }] }),
    'PRINTERS_MISSING',
  ],
  ['why, where this computer has none for it', () => fail('NOT_CHOSEN'), 'PRINTERS_NOT_CHOSEN'],
  ['not why, where the printer is silent', () => fail('SILENT')],
  ['also on a phone, which reaches no printer', () => Reflect.deleteProperty(window, 'desktopApi')],
])('says that no kitchen has heard of a change: %s', async (_, goWrong, reason) => {
  // Both spies are set before anything goes wrong, so the one error that is counted is the one
  // raised by the cancellation.
  const toasts = TestBed.inject(Toasts);
  const [error, dismiss] = [vi.spyOn(toasts, 'error'), vi.spyOn(toasts, 'dismiss')];
  goWrong();
  const items = collectPrintableOrderItems([line('tea')]);
  const desk = await read(here);
  await tickets.changed(tickets.writeDownChange(desk, items, { word: 'cancel' }), desk, items);
  expect(error).toHaveBeenCalledOnce();
  // Without a third value in its row a case expects no reason. The template turns a missing
  // description into plain text, in which the pattern finds nothing, so both sides are undefined.
  expect(/PRINTERS_\w+/.exec(`${error.mock.lastCall![1]?.description}`)?.[0]).toBe(reason);
  // What has gone is that all is well.
  expect(dismiss.mock.calls).toEqual([['ORDERS_V2.ALERTS.ACTION_SUCCESS']]);
});

describe('words that are written on a line one after the other', () => {
  const write = async (note: string) => {
    const desk = await read(here);
    const items = collectPrintableOrderItems([{ ...line('soup'), note }]);
    const news = { word: 'note' } as const;
    await tickets.changed(tickets.writeDownChange(desk, items, news), desk, items);
  };
  const texts = async () => (await bed.papers()).map(({ text }) => text);

  // Runs after the setup at the top. The release gives the kitchen its soup and makes the one
  // paper; the two notes that follow add none while the line is being written on.
  beforeEach(async () => {
    await tickets.release(await read(here));
    tickets.noteLine('soup');
    await write('az tuzlu');
    await write('az tuzlu | bol limon');
    expect(await texts()).toHaveLength(1);
  });

  it('make one ticket when its window closes', async () => {
    tickets.noteLine('');
    await vi.waitFor(async () => expect(await texts()).toHaveLength(2));
    expect((await texts())[1]).toMatch(/az tuzlu[^]*bol limon/);
    // Nobody is writing on the line any more, so this note makes a ticket of its own, the third
    // paper.
    await write('az tuzlu | bol limon | acele');
    await vi.waitFor(async () => expect(await texts()).toHaveLength(3));
  });

  it('reach it after ten seconds also when the server says nothing to what was written next', () =>
    whileTimeFlies(async () => {
      await write('az tuzlu | bol limon | acele');
      const desk = await read(here);
      const more = collectPrintableOrderItems([{ ...line('soup'), note: 'sıcak' }]);
      // Written down but never reported as made, as if the server had not answered. The words from
      // before must not wait for it longer than ten seconds; the 12,000 milliseconds below leave a
      // little room.
      tickets.writeDownChange(desk, more, { word: 'note' });
      tickets.noteLine('');
      await vi.waitFor(async () => expect(await texts()).toHaveLength(2), { timeout: 12_000 });
    }));

  it('are nothing to the kitchen once the line is gone', async () => {
    const desk = await read(here);
    const gone = collectPrintableOrderItems([line('soup')]);
    await tickets.changed(tickets.writeDownChange(desk, gone, { word: 'cancel' }), desk, gone);
    tickets.noteLine('');
    // The order and the cancellation are the only papers. The words that were collected before go
    // with the line and must not follow as a third.
    expect(await texts()).toEqual([expect.anything(), expect.stringContaining('IPTAL')]);
  });
});
