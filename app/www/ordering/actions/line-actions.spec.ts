/*
 * Runs actions on basket lines against a test server and judges them by the check that another
 * till would read, by the basket shown here and by the papers that were printed. Before each test
 * a desk gets a menu with its drink and a tea, and one more line stays unsent. A test queues the
 * person's answers, may set a fault on the server, and calls run(), which finds the line by name
 * and hands it to LineActions. onCheck() then holds server and basket against each other. A table
 * of cases covers the common outcomes, and single tests cover payment, merged rows and waiting
 * tickets.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { Duties } from '../../core/duties/duties';
import { EventsApiService } from '../../core/events/events-api.service';
import { ServerRecord } from '../../core/records/server-record';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { ManagerApproval } from '../../discounts/manager-approval';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { buildDeskHistoryTimeline } from '../history/history-timeline';
import { LineAdding } from '../lines/line-adding';
import { ItemAction } from './item-actions';
import { LineActions } from './line-actions';

let bed: ServerBed;
let basket: BasketService;
let desk: Desk;
/** What the person answers, window by window. */
let answers: unknown[];

/**
 * The product's _id comes from the unique_id, so two lines are alike only when a test overrides
 * the unique_id afterwards: { ...line('tea'), unique_id: 'other tea' } is still 'tea product'.
 */
const line = (unique_id: string, more?: ServerRecord) =>
  ({
    _id: `${unique_id} product`,
    unique_id,
    name: unique_id,
    price: 100,
    count: 1,
    kdv: 10,
    printer: 'Mutfak',
    ...more,
  }) as const;

/**
 * The second free desk, where guests can be moved to.
 */
let free = '';

beforeEach(async () => {
  // The reload cases start the duties again and expect no key with 'ticket' to be left, so
  // OrderSending has to be registered under that name first.
  heirs['ticket'] = { load: async (injector) => injector.get(OrderSending) };
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  answers = [];
  // Each window takes the next answer from the front, and gets undefined once the list is empty.
  // The list is read when the window opens, so a test may replace it halfway.
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(async () => answers.shift() as never);
  basket = TestBed.inject(BasketService);
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const [{ _id }, next] = desks.filter(({ status }) => status === 0);
  free = next._id;
  const items = [
    line('menu'),
    line('drink', { parent: 'menu', is_children: true, printer: 'Bar' }),
    line('tea'),
  ];
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 2 });
  desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  // Goes into the basket only, not to the server. onCheck() counts on exactly this one unsent
  // line, so that no action on a saved line loses or sends it.
  basket.addToBasket(line('new'));
});

/**
 * Looks the line up at the time of the call, so a second run gets it as the first has left it. Of
 * several lines with one name it takes the first.
 */
const run = (action: ItemAction, name = 'menu', note?: string) =>
  TestBed.inject(LineActions).runItemAction(
    action,
    basket.basketItems().find((item) => item.name === name)!,
    note,
  );

const facts = ['name', 'price', 'mars', 'bekle', 'is_ikram', 'note'] as const;
/**
 * Anything falsy becomes an empty text, so a missing flag equals a false one and a price of 0 is
 * blank. An untouched menu reads "menu,100,,,,", one that was given away "menu,,,,true,".
 */
const look = (lines: readonly ServerRecord[]) =>
  lines.map((item) => facts.map((fact) => item[fact] || '').join());

/** What another till reads; and what this one shows has to be the same, and what was not sent has to be there. */
async function onCheck(): Promise<string[]> {
  // Asks the server directly instead of the table service, so the basket is compared with
  // something it did not supply itself. Cancelled lines stay in the check and are left out here.
  // The order of the lines counts too.
  const { adisyon } = await bed.ask<{ adisyon: { items: ServerRecord[] } }>(`/table/get?desk_id=${desk._id}`);
  const saved = look(adisyon.items.filter((item) => !item['canceled']));
  const shown = basket.basketItems();
  expect(look(shown.filter((item) => !item.new))).toEqual(saved);
  expect(shown.filter((item) => item.new).map(({ name }) => name)).toEqual(['new']);
  return saved;
}

const others = ['drink,100,,,,', 'tea,100,,,,'];
/**
 * What each action leaves behind when it succeeds. The line is the menu unless `name` says
 * otherwise, and `check` lists the saved lines in their order.
 */
const cases: Record<
  string,
  {
    action: ItemAction;
    name?: string;
    /**
     * The HTTP method the action uses, POST when left out. The faults are aimed by it, so with a
     * wrong one they would miss the request.
     */
    method?: string;
    answers?: unknown[];
    check: string[];
    /**
     * Printer and key word of each paper, in sorted order, as printed() sorts what it finds. Empty
     * where the kitchen has nothing to learn, as with a price.
     */
    papers: string[];
  }
> = {
  fired: { action: 'mars', check: ['menu,100,true,,,', ...others], papers: ['Mutfak: MARSLA'] },
  'held back': { action: 'bekle', check: ['menu,100,,true,,', ...others], papers: ['Mutfak: BEKLET'] },
  'ordered once more': {
    action: 'reorder',
    name: 'tea',
    check: ['menu,100,,,,', ...others, 'tea,100,,,,'],
    papers: ['Mutfak: Yeni'],
  },
  'given away': {
    action: 'ikram',
    answers: ['Doğum günü'],
    check: ['menu,,,,true,', ...others],
    papers: [],
  },
  noted: {
    action: 'note_add',
    method: 'PATCH',
    answers: ['tuzsuz'],
    check: ['menu,100,,,,tuzsuz', ...others],
    papers: ['Mutfak: DEGISIKLIK'],
  },
  'priced anew': {
    action: 'price_change',
    method: 'PATCH',
    answers: [{ price: 80, menuPrice: null }],
    check: ['menu,80,,,,', ...others],
    papers: [],
  },
  'chosen anew': {
    action: 'extras_edit',
    method: 'PATCH',
    answers: [
      { ...line('menu'), price: 130, note: 'Porsiyon: Duble', alternate: { name: 'Duble' }, ilaveler: [] },
    ],
    check: ['menu,130,,,,Porsiyon: Duble', ...others],
    papers: ['Mutfak: DEGISIKLIK'],
  },
  'deleted with what came with it': {
    action: 'sil',
    method: 'DELETE',
    answers: ['Vazgeçti'],
    check: ['tea,100,,,,'],
    papers: ['Bar: IPTAL', 'Mutfak: IPTAL'],
  },
};

describe.each(Object.entries(cases))(
  'a line is %s',
  (_, { action, name, method = 'POST', answers: given = [], check, papers }) => {
    // Reduces a paper to its printer and the first key word in its text. Sorting makes the order
    // in which the printers finish irrelevant: a deletion gives the Bar's paper before the
    // Mutfak's.
    const printed = async () =>
      (await bed.papers())
        .map(({ printer, text }) => `${printer}: ${/MARSLA|BEKLET|IPTAL|DEGISIKLIK|Yeni/.exec(text)?.[0]}`)
        .sort();

    it('on the server, at every till and in the kitchen', async () => {
      answers = [...given];
      await run(action, name);
      expect(await onCheck()).toEqual(check);
      // Papers may come out after the action has ended, hence the waiting; the check has to be
      // right at once.
      await vi.waitFor(async () => expect(await printed()).toEqual(papers));
    });

    // The last value says whether the change took place on the server. A lost answer looks like a
    // failure from here although the line was changed, so the kitchen must still hear of it, and
    // once only.
    it.each([
      ['once, when the answer is lost', { kind: 'lose-answer' }, true],
      ['not at all, when the request is lost', { kind: 'refuse' }, false],
      [
        'not at all, when the server refuses',
        { kind: 'answer', status: 200, body: { status: false } },
        false,
      ],
    ])('%s', async (__, fault, hasHappened) => {
      answers = [...given];
      await bed.control('faults', { method, path: '/order/desks/*', ...fault });
      await whileTimeFlies(() => run(action, name));
      expect(await onCheck()).toEqual(hasHappened ? check : ['menu,100,,,,', ...others]);
      await vi.waitFor(async () => expect(await printed()).toEqual(hasHappened ? papers : []));
      // When nothing has happened the person has to be told. With a lost answer no toast is
      // demanded, as the change went through.
      if (!hasHappened) expect(bed.toasts.length).toBeGreaterThan(0);
    });

    // With 'late-answer' the server makes the change before the page is gone, so the papers are
    // still owed. With 'delay' the request dies with the page, and a paper would tell of something
    // that did not happen.
    const reloads: [string, string, string[]][] = [
      ['once', 'late-answer', papers],
      ['not at all, when the request is lost', 'delay', []],
    ];
    // Actions without papers get no reload test: both outcomes would print nothing and could not
    // be told apart.
    it.each(papers.length ? reloads : [])(
      'in the kitchen %s, when the page is reloaded before the answer',
      async (__, kind, wanted) => {
        answers = [...given];
        await bed.control('faults', { method, path: '/order/desks/*', kind });
        void run(action, name);
        const asked = () => bed.control<{ method: string; path: string }[]>('requests');
        const isLine = (one: { method: string; path: string }) =>
          one.method === method && one.path.startsWith('/order/desks/');
        // Reloading earlier could cut the action off before it had asked the server anything, and
        // the case would prove nothing.
        await vi.waitUntil(async () => (await asked()).some(isLine));
        bed.reload();
        await whileTimeFlies(async () => {
          // The new page takes up what the old one wrote down only once a session has started. The
          // 70 seconds are on the hastened clock and leave it time to find out what became of the
          // request.
          TestBed.inject(Duties).sessionStarted();
          await new Promise((done) => setTimeout(done, 70_000));
        });
        expect(await printed()).toEqual(wanted);
        // A ticket left in storage could be printed again after the next reload.
        expect(Object.keys(localStorage).filter((key) => key.includes('ticket'))).toEqual([]);
      },
    );
  },
);

it('tells the owner what was done, and for how much', async () => {
  // Answers are used in the order of the windows: reordering the tea opens none, so the reason
  // goes to the treat, the price to the menu and 'Soğuk' to the deletion.
  answers = ['Doğum günü', { price: 80, menuPrice: null }, 'Soğuk'];
  await run('reorder', 'tea');
  await run('ikram', 'tea');
  await run('price_change', 'menu');
  await run('sil', 'menu');
  const helpers = { paymentLabel: String, list: (texts: readonly string[]) => texts.join() };
  await vi.waitFor(async () => {
    const { items } = await TestBed.inject(EventsApiService).fetchByDesk(desk._id);
    const visits = buildDeskHistoryTimeline(items, helpers).days.flatMap((day) => day.visits);
    const told = visits
      .flatMap(({ entries }) => entries)
      .map(({ kind, summary, amount }) => [kind, summary, amount].join(' '));
    // The menu is deleted for 80, not 100, because its price was changed just before. Other
    // entries, such as those of the first order, may stand beside these.
    const wanted = ['add tea ×1 100', 'ikram tea ×1 100', 'price menu 80', 'delete menu ×1, Soğuk 80'];
    expect(told).toEqual(expect.arrayContaining(wanted));
  });
});

// The tea belongs to the printer 'Mutfak'. In the first case only 'Bar' is set up, so the
// cancellation reaches nobody, and this one message takes the place of the success. With printing
// off or no printers at all, no paper is missed.
it.each([
  ['its printer is gone', {}, ['TICKETS_FAILED']],
  ['the printers are off', { noprint: true }, ['ACTION_SUCCESS']],
  ['there are none', { order_receipt_printers: [] }, ['ACTION_SUCCESS']],
])('says after a deletion what matters most, when %s', async (_, settings, told) => {
  bed.set({ order_receipt_printers: [{ name: 'Bar', ip: '127.0.0.32' }], ...settings });
  answers = ['Vazgeçti'];
  await run('sil', 'tea');
  expect(bed.toasts).toEqual(told.map((key) => `ORDERS_V2.ALERTS.${key}`));
});

it('changes no other line when this one was deleted at another till', async () => {
  // The other tea is the same product at the same price and differs in its unique_id alone. A
  // change that went by the product would hit it, and onCheck() would show a treat instead of
  // "tea,100,,,,".
  await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line('tea'), unique_id: 'other tea' }] });
  await bed.ask(`/order/desks/${desk._id}/items/tea`, { reason: 'Yanlış' }, 'DELETE');
  answers = ['Doğum günü'];
  await run('ikram', 'tea');
  expect(await onCheck()).toEqual(['menu,100,,,,', ...others]);
  expect(bed.toasts).toEqual(['ORDERS_V2.CREATE_PAGE_HC.ACTION_NOT_COMPLETED']);
});

it.each<ItemAction>(['ikram', 'sil'])(
  'leaves the line alone when the manager says no: %s',
  async (action) => {
    const ask = vi.spyOn(TestBed.inject(ManagerApproval), 'ask').mockResolvedValue(false);
    answers = ['Doğum günü'];
    await run(action);
    // The reason is asked for before the manager, who gets to see it together with the line.
    expect(ask.mock.lastCall).toMatchObject([{ items: [{ name: 'menu', count: 1 }], reason: 'Doğum günü' }]);
    expect(await onCheck()).toEqual(['menu,100,,,,', ...others]);
  },
);

// The first reorder meets a null, a window closed without a reason, and adds nothing, so three
// lines remain. The second gets 'Yine' and adds another treat. In the end mayAdd() refuses, and
// the count stays at four.
it('asks about one more treat as about the first, and whether the order takes one more at all', async () => {
  answers = ['Doğum günü', null, 'Yine'];
  await run('ikram', 'tea');
  await run('reorder', 'tea');
  expect(await onCheck()).toHaveLength(3);
  await run('reorder', 'tea');
  expect(await onCheck()).toEqual(['menu,100,,,,', 'drink,100,,,,', 'tea,,,,true,', 'tea,,,,true,']);
  vi.spyOn(TestBed.inject(LineAdding), 'mayAdd').mockResolvedValue(false);
  await run('reorder');
  expect(await onCheck()).toHaveLength(4);
});

it('frees the table when its last line goes after everybody has turned away', async () => {
  // With the tea gone, deleting the menu also takes its drink and empties the check.
  await bed.ask(`/order/desks/${desk._id}/items/tea`, { reason: 'Yanlış' }, 'DELETE');
  const slow = { method: 'DELETE', path: '/order/desks/*', kind: 'delay', delayMs: 50 };
  await bed.control('faults', slow);
  answers = ['Vazgeçti'];
  const deletion = run('sil');
  // The request is held up for 50 ms, so the table is let go while the deletion is under way.
  // Freeing it can therefore not rest on the selected table.
  TestBed.inject(TableService).clearSelectedTable();
  await deletion;
  const now = () => bed.ask<Desk>(`/table/get?desk_id=${desk._id}`);
  await vi.waitFor(async () => expect(await now()).toMatchObject({ status: 0 }));
});

const dish = line('only');

// Each case names what happens to the table after the deletion, the papers expected and the
// message, if any. Where it cannot be made out whether the dish was voided or paid, no paper is
// printed and the person is told so.
it.each<[string, (table: { _id: string }) => Promise<unknown>, string[], string]>([
  ['the emptied table is free', ({ _id }) => bed.ask('/table/clear', { desk_id: _id }), ['IPTAL'], ''],
  [
    'nobody can read the books',
    async ({ _id }) => {
      // Fails 999 times, so that asking again does not help either.
      await bed.control('faults', { path: '/reports/receipts', times: 999 });
      await bed.ask('/table/clear', { desk_id: _id });
    },
    [],
    'VOID_UNKNOWN',
  ],
  [
    'the same dish was paid on its check',
    async ({ _id }) => {
      // The paid dish equals the voided one except for its unique_id, so finding such a dish among
      // the receipts settles nothing.
      await bed.ask('/order/items', { desk_id: _id, items: [{ ...dish, unique_id: 'paid' }] });
      await bed.ask('/table/pay_all', { desk_id: _id, pays: { 0: 10 } });
    },
    [],
    'VOID_UNKNOWN',
  ],
])('tells the kitchen of its only dish that is voided: %s', async (_, then, papers, told) => {
  // Once the person only leaves the table, once the whole page is reloaded. Both rounds share one
  // server, so each takes a fresh desk and counts the papers from `before` on.
  for (const reloads of [false, true]) {
    const tables = TestBed.inject(TableService);
    const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
    const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
    const { _id } = desks.find(({ status }) => status === 0)!;
    await bed.ask('/order/create', { desk_id: _id, items: [dish] });
    await tables.setSelectedTable(_id);
    const before = (await bed.papers()).length;
    answers = ['Vazgeçti'];
    await bed.control('faults', { method: 'DELETE', path: '/order/desks/*', kind: 'late-answer' });
    // True once the server has cancelled every line, though its answer is still outstanding. A
    // desk without a check does not count as that.
    const isGone = async () => {
      const now = await bed.ask<Desk>(`/table/get?desk_id=${_id}`);
      return !!now.adisyon?.items.every(({ canceled }) => canceled);
    };
    await whileTimeFlies(async () => {
      void TestBed.inject(LineActions).runItemAction(
        'sil',
        TestBed.inject(BasketService)
          .basketItems()
          .find(({ name }) => name === 'only')!,
      );
      // The order matters: the dish is voided, the person leaves, the table changes, and only then
      // does a new session look into it. It must find the table as `then` left it.
      await vi.waitUntil(isGone);
      if (reloads) bed.reload();
      else tables.clearSelectedTable();
      await then({ _id });
      if (reloads) TestBed.inject(Duties).sessionStarted();
      await new Promise((done) => setTimeout(done, 90_000));
    }, 120);
    const texts = (await bed.papers()).slice(before).map(({ text }) => text);
    expect(texts).toEqual(papers.map((word) => expect.stringContaining(word)));
    if (told) expect(bed.lastingToasts()).toContain(`ORDERS_V2.ALERTS.${told}`);
    else expect(bed.toasts).not.toContain('ORDERS_V2.ALERTS.ACTION_NOT_ARRIVED');
  }
});

// The request never takes effect, and meanwhile the check is paid, moved or emptied, so the tea is
// missing from its desk for another reason. That must not be taken for a success.
it.each<[ItemAction, string, string, (now: Desk) => Promise<unknown>]>([
  ['sil', 'DELETE', 'paid', ({ _id }) => bed.ask('/table/pay_all', { desk_id: _id, pays: { 0: 300 } })],
  ['sil', 'DELETE', 'moved', (now) => bed.moveGuests(now as never, free)],
  [
    'mars',
    'POST',
    'emptied',
    async ({ _id }) => {
      const reason = { reason: 'Vazgeçti', user: { name: 'Can' } };
      // The drink needs no request of its own, as it goes with the menu.
      for (const name of ['menu', 'tea'])
        await bed.ask(`/order/desks/${_id}/items/${name}`, reason, 'DELETE');
      await bed.ask('/table/clear', { desk_id: _id });
    },
  ],
])('tells no kitchen of a lost request: %s (%s), and the check is %s', async (action, method, _, then) => {
  answers = ['Vazgeçti'];
  await bed.control('faults', { method, path: '/order/desks/*', kind: 'refuse' });
  const isAsked = async () =>
    (await bed.control<{ method: string; path: string }[]>('requests')).some(
      (one) => one.method === method && one.path.includes('/items/tea'),
    );
  await whileTimeFlies(async () => {
    const change = run(action, 'tea');
    // A refused request is still listed by the server. Waiting for it makes sure that the check
    // changes after the first attempt and before the action has given up.
    await vi.waitUntil(isAsked);
    await then(desk);
    await change;
  }, 120);
  expect(await bed.papers()).toEqual([]);
  expect(bed.toasts).toContain('ORDERS_V2.ALERTS.ACTION_NOT_ARRIVED');
});

it('deletes with the code that the server wants', async () => {
  await bed.control('delete-approvals', { channels: ['sms'] });
  const storage = TestBed.inject(TokenStorageService);
  storage.setRest({ ...storage.getRest()!, telephone: ', 5321234567' });
  // The first attempt gives a reason but closes the window for the code, so nothing is deleted.
  // The second gives both.
  answers = ['Vazgeçti', null, 'Vazgeçti', '123456'];
  await run('sil', 'tea');
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.DELETE_CODE_MISSING']);
  await run('sil', 'tea');
  expect(await onCheck()).toEqual(['menu,100,,,,', 'drink,100,,,,']);
});

it('takes nothing that was just sent for a line that was ordered once more', async () => {
  // Two equal lines are sent together, so the check holds a fresh twin of the line that is
  // reordered. When the reorder is refused, that twin must not pass for its result; the single
  // paper is the one of the order.
  basket.addToBasket(line('new'));
  await TestBed.inject(OrderSending).send(desk);
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  await bed.control('faults', { method: 'POST', path: '*/reorder', kind: 'refuse' });
  await whileTimeFlies(() => run('reorder', 'new'));
  expect(bed.toasts).toContain('ORDERS_V2.ALERTS.ACTION_NOT_ARRIVED');
  expect(await bed.papers()).toHaveLength(1);
});

it('makes a dish once more also when the answer is lost, its printer is off, and the first one is voided', async () => {
  await bed.control('faults', { method: 'POST', path: '*/reorder', kind: 'lose-answer' });
  // Only the first print fails, which is the paper of the reordered tea. It has to outlast the
  // voiding of the first tea and come out when the toast is tapped: one 'IPTAL' for the old, one
  // 'Yeni' for the new.
  vi.spyOn(window.desktopApi!.printer!, 'print').mockResolvedValueOnce({ ok: false, message: '' });
  await whileTimeFlies(() => run('reorder', 'tea'));
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.TICKETS_FAILED'));
  answers = ['Vazgeçti'];
  await run('sil', 'tea');
  bed.tapToast();
  const papers = async () => (await bed.papers()).map(({ text }) => /IPTAL|Yeni/.exec(text)?.[0]).sort();
  await vi.waitFor(async () => expect(await papers()).toEqual(['IPTAL', 'Yeni']));
});

it('cancels what came with a line, also when both were just sent', async () => {
  // The side is tied to the unsent line by its unique_id, and that tie has to hold after sending.
  // Two papers are due, as the two have different printers.
  const [{ unique_id }] = basket.unsentItems();
  basket.addToBasket(line('side', { parent: unique_id, printer: 'Bar' }));
  await TestBed.inject(OrderSending).send(desk);
  answers = ['Vazgeçti'];
  await run('sil', 'new');
  const cancelled = async () => (await bed.papers()).filter(({ text }) => text.includes('IPTAL'));
  await vi.waitFor(async () => expect(await cancelled()).toHaveLength(2));
});

it('cancels one of two menus in one row, and leaves the dishes of the other to the kitchen', async () => {
  const drink = line('drink', { parent: 'second', is_children: true, printer: 'Bar' });
  const items = [
    { ...line('menu'), unique_id: 'second' },
    { ...drink, unique_id: 'second drink' },
  ];
  // After merging, one row stands for both menus and one for both drinks.
  await bed.ask('/order/items', { desk_id: desk._id, items });
  await bed.ask('/order/merge_products', { desk_id: desk._id });
  await TestBed.inject(TableService).refreshSelectedTable();
  const actions = TestBed.inject(LineActions);
  const [menu, , tea] = basket.basketItems();
  // The row of menus, which have dishes of their own, offers no reorder; the plain tea does. The
  // skipped place is the row of the drinks.
  expect([menu, tea].map((one) => actions.offeredFor(one).includes('reorder'))).toEqual([false, true]);
  answers = ['Vazgeçti'];
  await run('sil');
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(2));
  // Each paper has to name one piece, although the row it came from stands for two.
  for (const { text } of await bed.papers()) expect(text).toMatch(/\b1 *x? *(menu|drink)/i);
});

it('cancels no more of a row of like lines than the server does', async () => {
  // The row stands for 1 + 3 = 4 teas, but the server deletes just the line that was meant, with
  // its count of 1, so the paper may not say 4.
  const more = { ...line('tea'), unique_id: 'more tea', count: 3 };
  await bed.ask('/order/items', { desk_id: desk._id, items: [more] });
  await bed.ask('/order/merge_products', { desk_id: desk._id });
  await TestBed.inject(TableService).refreshSelectedTable();
  answers = ['Vazgeçti'];
  await run('sil', 'tea');
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  expect((await bed.papers())[0].text).toContain('1x tea');
});

it.each([
  ['waits for the money', true],
  ["waits for the server's answer, which comes after the check has shown it", false],
])('tells no kitchen that something is cancelled of which it has not heard: it %s', async (_, untilPaid) => {
  const tickets = TestBed.inject(KitchenTickets);
  // Written down but not printed yet. In the first case it arrives and then waits for payment, in
  // the second the arrival is still to come when the tea is deleted.
  const id = tickets.writeDown(desk, [line('tea')], { untilPaid });
  if (untilPaid) await tickets.arrived(id, desk);
  answers = ['Vazgeçti'];
  await run('sil', 'tea');
  // Arriving now must find nothing left to print: neither the tea nor its cancellation, as the
  // kitchen knew of neither.
  await tickets.arrived(id, desk);
  expect(tickets.waitingByDesk().size).toBe(0);
  expect(await bed.papers()).toEqual([]);
});

it('cooks what waited for the money as it is by then, and what was fired before only once', async () => {
  const tickets = TestBed.inject(KitchenTickets);
  // Both dishes wait for payment. Firing the menu prints it at once and takes it off the waiting
  // ticket, while the note on the tea changes that ticket without a paper.
  await tickets.arrived(tickets.writeDown(desk, [line('tea'), line('menu')], { untilPaid: true }), desk);
  await run('mars', 'menu');
  await run('note_add', 'tea', 'şekersiz');
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1));
  // The release gets the desk read anew, so that the paper shows the tea with its note. The note
  // is matched as "sekersiz", since the paper has no "ş".
  await tickets.release((await TestBed.inject(TableService).refreshSelectedTable())!);
  const [, paper] = await bed.papers();
  expect(paper.text).toContain('tea');
  expect(paper.text).toMatch(/sekersiz/i);
  expect(paper.text).not.toContain('menu');
});

// The menu has had its price changed once and the drink is a treat by the time of the question, so
// each case picks the line whose state its setting is about.
it.each([
  ['a price', {}, 'tea', true],
  ['a price that was changed already', { urun_fiyat_bir_kere_degis: true }, 'menu', false],
  ['what a treat costs on the menu', { sepet_fiyat_kalici_kaydet: true }, 'drink', true],
  ['the menu, for a treat', {}, 'drink', false],
  ['no price at all', { siparis_fiyat_degistir: false, sepet_fiyat_kalici_kaydet: true }, 'drink', false],
])('lets staff change %s: %s', async (_, settings, name, isOffered) => {
  answers = [{ price: 80, menuPrice: null }, 'Doğum günü'];
  await run('price_change', 'menu');
  await run('ikram', 'drink');
  // Set only after both actions, so that these run under the same settings in every case.
  bed.set(settings);
  const item = basket.basketItems().find((each) => each.name === name)!;
  expect(TestBed.inject(LineActions).offeredFor(item).includes('price_change')).toBe(isOffered);
});

it('changes here what was not sent yet', async () => {
  answers = [
    { price: 80, menuPrice: null },
    { ...line('new'), price: 90, note: 'Porsiyon: Küçük' },
  ];
  // For an unsent line the result is looked up in the basket, where the old price of 100 is kept
  // beside the new 80.
  await run('onden', 'new');
  await run('price_change', 'new');
  expect(basket.unsentItems()).toMatchObject([
    { onden: true, price: 80, old_price: 100, changed_price: true },
  ]);
  // Kept for comparison: choosing anew replaces the price and the note, but the line stays the
  // same one, and its 'onden' must survive.
  const [before] = basket.unsentItems();
  answers = [{ ...before, price: 90, note: 'Porsiyon: Küçük', changed_price: false }];
  await run('extras_edit', 'new');
  await run('note_add', 'new', 'tuzsuz');
  // The note joins the chosen portion with the person's own words, while customer_note holds just
  // the latter.
  expect(basket.unsentItems()).toMatchObject([
    {
      ...before,
      price: 90,
      changed_price: false,
      note: 'Porsiyon: Küçük | tuzsuz',
      customer_note: 'tuzsuz',
    },
  ]);
  // No answers are left by now, so an unsent line has to go without any reason being given.
  await run('sil', 'new');
  expect(basket.unsentItems()).toEqual([]);
});

it('does nothing else with a line that waits for the server, also when its table is opened anew', async () => {
  // The server answers but does not make the change, so the first reorder keeps waiting for a line
  // that does not come.
  await bed.control('faults', { method: 'POST', path: '/order/desks/*', kind: 'answer' });
  const tables = TestBed.inject(TableService);
  await whileTimeFlies(async () => {
    const first = run('reorder');
    await vi.waitUntil(() => bed.toasts.length);
    tables.clearSelectedTable();
    // Opening the table again reads its lines anew. The second reorder must still be held off, so
    // the waiting has to be known by the line's id and not by the object.
    await tables.setSelectedTable(desk._id);
    await run('reorder');
    await first;
  });
  // The first would have taken the second's line for its own, and the kitchen would have made two.
  expect(await bed.papers()).toEqual([]);
});
