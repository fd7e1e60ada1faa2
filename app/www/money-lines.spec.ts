/*
 * Puts a table through chains of orders, discounts, voids, moves and payments, and compares the
 * sum that is left in several places. A row holds its steps as functions, and the test awaits them
 * one after another, since each builds on the state the last one left. They share the imported
 * `desk`, which stands for the table opened last, so a step that opens another table changes what
 * the later ones act on. Windows are answered in advance: a step queues its answer on the mocked
 * `Dialogs.open` and then starts the action. Some steps use the till's own services, while others
 * go straight to the server through `bed`, as a guest or another till would.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketItem } from './basket/basket-item';
import { BasketService } from './basket/basket.service';
import { CheckDiscount } from './basket/check-discount';
import { CheckTotals } from './basket/check-totals';
import { idOf } from '../../local-server/ids';
import { BillPrinting } from './checkout/bills/bill-printing';
import { bed, desk, openDesk, openPayingTable, pay, tables } from './checkout/testing/paying-table';
import { orderedAfterDiscount } from './checks/check-totals';
import { Desk } from './checks/desk';
import { ExemptionType } from './checks/discount';
import { getPartialPayableUnitItems } from './checks/payable-units';
import { LineRecord } from './checks/line-record';
import { CurrencyStateService } from './core/formats/currency-state.service';
import { Translations } from './core/languages/translations';
import { MenuProduct } from './core/menus/menu';
import { MenuService } from './core/menus/menu.service';
import { pauseFor } from './core/requests/pause-for';
import { whileTimeFlies } from './core/testing/fast-time';
import { DiscountDraft, ValueMode } from './discounts/entry/discount-draft';
import { DiscountEntry } from './discounts/entry/discount-entry';
import { DiscountModalComponent } from './discounts/entry/discount-modal.component';
import { DeskLoyalty } from './discounts/loyalty/desk-loyalty';
import { ItemAction } from './ordering/actions/item-actions';
import { LineActions } from './ordering/actions/line-actions';
import { LineAdding } from './ordering/lines/line-adding';
import { DeskMoving } from './ordering/move/desk-moving';
import {
  ComplexItem,
  openComplexItem,
  reGenerateItem,
  toggleAlternate,
  toggleIlave,
} from './ordering/options/complex-item';
import { LineCounting } from './ordering/panel/line-counting';
import { PageBack } from './ordering/screen/page-back';
import { OrderSending } from './sending/order-sending';
import { ConfirmService } from './shell/window/confirm.service';
import { Dialogs } from './shell/window/dialogs';
import { KeypadKey } from './shell/keypad/keypad-text';

/*
 * What a dish costs, whatever is done with it between order and payment. A row says what happens, step by step, and what is
 * owed afterwards: on the order screen, on the bill and at the server. The steps stand below the tables. Each is
 * done as people do it, at this till unless its name says otherwise.
 */

type Step = () => Promise<unknown>;

/** VAT is a tenth of what they cost without it. */
const menu = { Kebap: 600, Pide: 300, Çay: 100 };
/**
 * The rows are built while the file loads, before `beforeEach` has run, so names they use must be
 * declared above them. The steps can stand below because function declarations are hoisted. For
 * the same reason a step may touch the TestBed or `desk` only inside the function it returns.
 */
const [adana, lunch] = ['Adana Kebap', 'Öğle Menüsü'];

// Seats guests at a fresh table for ₺1,000, the sum from which most rows start. Questions are
// answered with yes unless a test says otherwise. The spy comes last, so calls made during the
// set-up are not counted.
beforeEach(async () => {
  await openPayingTable();
  await sitDown(Object.entries(menu).map(([name, price]) => dish(name, price)));
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
});

// An amount that came off stays whole while dishes come and go: 1,000 − 50 − 300 = 650. A new
// total stays as typed as long as the dishes cost more, and a percentage follows them: 700 less a
// tenth is 630. Someone who pays for a part bears a share of the discount: Pide costs 300 − 15 =
// 285, and without Çay the check is 850, so 565 is left. If Pide is voided first, Çay bears
// 100/700 of the ₺50 and costs 92.86, and 950 − 92.86 = 857.14 is left.
it.each<[string, Step[], number]>([
  // ₺50 off ₺1,000.
  ['₺50 off, a dish voided', [off(50), voids('Pide')], 650],
  ['₺50 off, a dish on the house', [off(50), treats('Pide')], 650],
  ['₺50 off, a dish moved away', [off(50), moves('Pide')], 650],
  ['₺50 off, a lower price', [off(50), prices('Pide', 200)], 850],
  ['₺50 off, a dish taken back unsent', [adds('Künefe', 200), off(50), takesBack('Künefe')], 950],
  ['₺50 off, more ordered and voided again', [off(50), adds('Künefe', 200), sends, voids('Künefe')], 950],
  ['₺50 off, a dish voided and ordered again', [off(50), voids('Pide'), adds('Pide', 300), sends], 950],
  ['₺500 off, a dish voided', [off(500), voids('Pide')], 200],
  ['₺50 off, a part paid, a dish voided', [off(50), paysFor('Pide'), voids('Çay')], 565],
  [
    '₺50 off, a dish voided, a part paid, the dish ordered again',
    [off(50), voids('Pide'), paysFor('Çay'), adds('Pide', 300), sends],
    857.14,
  ],
  ['₺50 off, guests who join others, a dish voided', [off(50), joinOthers(200), voids('Pide')], 850],
  [
    '₺50 off, too much paid by phone, guests who join others',
    [off(50), paysByPhone, voids('Pide'), joinOthers(400)],
    100,
  ],
  [
    '₺50 off, which another till takes back while a dish is voided',
    [off(50), isTakenBack, voids('Pide')],
    700,
  ],
  ['₺50 off by an earlier version, a dish voided', [offWithoutGiven(50), voids('Pide')], 700],
  ['a new total, a dish voided', [newTotal(500), voids('Pide')], 500],
  ['10 % off, a dish voided', [percent(10), voids('Pide')], 630],

  // Without its VAT the check comes to ₺909.09.
  ['₺50 off, then no VAT', [off(50), exempts('diplomatik')], 859.09],
  ['no VAT, then ₺50 off', [exempts('diplomatik'), off(50)], 859.09],
  ['₺50 off, VAT that goes and comes back', [off(50), exempts('diplomatik'), exempts(null)], 950],
  [
    '₺50 off, VAT that comes back at the second try',
    [off(50), exempts('diplomatik'), taxesInVain, exempts(null)],
    950,
  ],
  ['no VAT, ₺50 off, VAT again', [exempts('diplomatik'), off(50), exempts(null)], 950],
  [
    '₺50 off, more ordered, then no VAT',
    [off(50), adds('Künefe', 200), sends, exempts('diplomatik')],
    859.09,
  ],
  ['₺50 off, half of the VAT, a dish voided', [off(50), exempts('tevkifat'), voids('Pide')], 618.18],
  ['a new total below what is left without VAT', [newTotal(900), exempts('diplomatik')], 900],
  ['the same, VAT again', [newTotal(900), exempts('diplomatik'), exempts(null)], 900],
  [
    'a new total, more ordered by phone, then no VAT',
    [newTotal(950), orders(lunch), exempts('diplomatik')],
    950,
  ],
  ['a new total above it', [newTotal(950), exempts('diplomatik')], 909.09],
  [
    'the same, VAT again, which costs its full price',
    [newTotal(950), exempts('diplomatik'), exempts(null)],
    1000,
  ],

  // The platform was paid ₺65 for its order.
  [
    '₺72 off a dish added to an order, which is voided',
    [ordersOnline, adds('Pide', 300), sends, off(72), voids('Pide')],
    65,
  ],
  [
    'the same once the dish is voided, and another added',
    [ordersOnline, adds('Pide', 300), sends, off(72), voids('Pide'), adds('Çay', 100), sends],
    28,
  ],
])('costs the same everywhere: %s', async (_, steps, owed) => {
  for (const step of steps) await step();
  await expectOwed(owed);
});

// Of the menu: Adana costs ₺590, a double one ₺1,121 and its pepper ₺45; a lunch costs ₺450.
it.each<[string, Step[], number]>([
  ['a gift whose options were looked at', [earns(adana), chooses(adana), sends], 0.01],
  ['a gift with pepper', [earns(adana), sends, chooses(adana, pepper)], 45.01],
  [
    'a gift with pepper, then a double one',
    [earns(adana), chooses(adana, pepper), sends, chooses(adana, double)],
    576.01,
  ],
  ['a gift that is counted up', [earns(adana), countsUp(adana), sends], 0.01],
  ['a wish after the menu got dearer', [orders(adana), costsNow(adana, 700), chooses(adana)], 590],
  ['pepper after it', [orders(adana), costsNow(adana, 700), chooses(adana, pepper)], 635],
  [
    'a double one with pepper after it',
    [orders(adana), costsNow(adana, 700), chooses(adana, pepper, double)],
    1375,
  ],
  ['one of two lunches in a row voided', [orders(lunch), orders(lunch), merges, voids(lunch)], 450],
])('charges what was chosen, at the price of its time: %s', async (_, steps, owed) => {
  // The menu has to be there before the steps run, since `productOf` searches it.
  await TestBed.inject(MenuService).fetchMenus();
  // A free table takes the place of the one with the ₺1,000, so that only what the steps order is
  // owed.
  await openDesk(await freeDesk());
  // What is chosen is charged on top of the ₺0.01 for a gift: pepper adds 45 and the double one
  // 1,121 − 590 = 531, together 576.01. Once Adana costs ₺700, a wish or pepper leaves the ordered
  // line at 590, but a double one is charged anew: 1,330, which is to 700 as 1,121 is to 590, and
  // 45 for pepper make 1,375.
  for (const step of steps) await step();
  await expectOwed(owed);
});

/** The bill may write something onto the check, so the server comes last. */
async function expectOwed(owed: number): Promise<void> {
  // This is what the till worked out by itself during the steps. It has to be read before
  // `openDesk` replaces it with what the server holds.
  expect(TestBed.inject(CheckTotals).remainingTotal(), 'on the screen').toBe(owed);
  await openDesk(desk._id);
  expect(TestBed.inject(CheckTotals).remainingTotal(), 'after a reading').toBe(owed);
  await TestBed.inject(BillPrinting).printTest(desk);
  // The latest paper is the bill just printed. Runs of blanks become one, so the columns of the
  // print don't matter, and without any paper the empty text fails the match with its own message.
  const bill = (await bed.papers()).at(-1)?.text.replace(/\s+/g, ' ') ?? '';
  expect(bill, 'on the bill').toMatch(new RegExp(`(TOPLAM|KALAN) ${owed.toFixed(2)} TL`));
  // Asked directly and not through the till. `total_price` is compared with what is left, so part
  // payments have already gone from it, while the platform's part still has to be taken off here.
  // The subtraction can leave a tiny fraction, hence the tolerance.
  const { total_price } = (await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`)).adisyon;
  expect(total_price - TestBed.inject(CheckTotals).platformPaidPart(), 'at the server').toBeCloseTo(owed, 6);
}

// The question comes before the change, so a no must leave the basket as it was. A yes holds for
// the rest of the visit.
it.each<[string, Step[]]>([
  ['one more of it', [adds('Künefe', 200), countsUp('Künefe')]],
  ['a typed quantity', [adds('Künefe', 200), types4('Künefe')]],
  ['a higher price', [adds('Künefe', 200), prices('Künefe', 250)]],
  ['an extra', [adds('Künefe', 200), choosesExtra('Künefe', 230)]],
])(
  'says once in a visit that a total stays before an unsent line gets dearer: %s',
  async (_, [add, change]) => {
    await add();
    const { ask } = TestBed.inject(ConfirmService);
    // Refuses from here on. `ask` is the spy from `beforeEach`, as it was taken out after the spy
    // had been set.
    vi.mocked(ask).mockResolvedValue(false);
    await off(50)();
    const before = TestBed.inject(CheckTotals).basketTotal();
    await change();
    expect(TestBed.inject(CheckTotals).basketTotal()).toBe(before);
    vi.mocked(ask).mockResolvedValue(true);
    await change();
    // The same change once more, which must go through without another question.
    await change();
    expect(TestBed.inject(CheckTotals).basketTotal()).toBeGreaterThan(before);
    // One call for the refused change and one for the accepted one. The third change adds none.
    expect(ask).toHaveBeenCalledTimes(2);
  },
);

// A lunch costs ₺450. Nobody has agreed to give it away.
it.each<[string, Step[], number]>([
  ['a dish was unsent when an amount came off', [adds('Künefe', 200), off(50)], 450],
  ['a dish was unsent when a new total was typed', [adds('Künefe', 200), newTotal(900)], 450],
  ['more was added since', [adds('Künefe', 200), off(50), adds('Ayran', 75)], 450],
  ['one more of it', [adds('Künefe', 200), off(50), countsUp('Künefe')], 450],
  ['it got cheaper', [adds('Künefe', 200), off(50), prices('Künefe', 160)], 410],
  ['another amount took its place', [off(50), adds('Künefe', 200), off(70)], 450],
  [
    'the VAT came back to what was added since',
    [exempts('diplomatik'), off(50), adds('Künefe', 200), sends, exempts(null)],
    450,
  ],
  ['the VAT went', [adds('Künefe', 200), off(50), exempts('diplomatik')], 409.09],
  ['the VAT went after more was added', [off(50), adds('Künefe', 200), exempts('diplomatik')], 409.09],
  [
    'it was tapped during the order before',
    [off(50), adds('Ayran', 75), sendsWhile(adds('Künefe', 200))],
    450,
  ],
  [
    'a new total was typed during that order',
    [adds('Ayran', 75), sendsWhile(() => adds('Künefe', 200)().then(newTotal(900)))],
    450,
  ],
])(
  'asks about what guests have ordered by phone after a discount, and no more: %s',
  async (_, steps, ordered) => {
    // The steps fix what the discount already covers, and what follows comes on top of it. In the
    // row where Künefe falls from 200 to 160 after the discount, those 40 count against the lunch:
    // 450 − 40 = 410. Without VAT the lunch counts as 450 / 1.1 = 409.09.
    for (const step of steps) await step();
    await bed.control('guests/order', { desk: desk._id, order: [[1, lunch]] });
    // The order by phone went straight to the server, so the till reads the table before it sends
    // what is still in the basket.
    await tables().refreshSelectedTable();
    await sends();
    expect(orderedAfterDiscount(desk.adisyon)).toBe(ordered);
  },
);

// All has been paid by phone.
it.each<[string, Step[], object | null]>([
  ['nothing was changed', [closes], null],
  ['a dish was voided', [voids('Pide'), closes], { taken: 1000, owed: 700, amount: 300 }],
  ['a discount was given', [off(50), closes], { taken: 1000, owed: 950, amount: 50 }],
  ['it went onto an account', [voids('Pide'), closesOnAccount], { taken: 1000, owed: 700, amount: 300 }],
  [
    'a dish was voided during the payment',
    [closesLate(voidedElsewhere('Pide'))],
    { taken: 1000, owed: 700, amount: 300 },
  ],
  [
    'dishes were voided before and during it',
    [voids('Çay'), closesLate(voidedElsewhere('Pide'))],
    { taken: 1000, owed: 600, amount: 400 },
  ],
  [
    'all was voided, and people went back',
    [voids('Pide'), voids('Kebap'), voids('Çay'), goesBack],
    { taken: 1000, owed: 0, amount: 1000 },
  ],
  [
    'another till had taken the payment for a dish',
    [voids('Pide'), paysElsewhere('Çay'), closes],
    { taken: 900, owed: 600, amount: 300 },
  ],
  ['they had moved with their check', [voids('Pide'), joinOthers(400), closes], null],
])('names once what is due back when a check ends: %s', async (_, steps, sums) => {
  // All ₺1,000 are paid before the steps run, so whatever they take off the check is due back:
  // `amount` is `taken` less `owed`. Where the guests join others with ₺400, the check rises to
  // 1,100, the money is used up and nothing is named.
  await paysByPhone();
  // Set only now, so that texts from the set-up and the payment by phone are not among the calls.
  const text = vi.spyOn(TestBed.inject(Translations), 'text');
  await whileTimeFlies(async () => {
    // What comes shortly before a payment may be taken for a part of it.
    await pauseFor(10_000);
    for (const step of steps) await step();
    await pauseFor(5_000);
  });
  // Takes the values handed to the last matching text. If there was none this is undefined, which
  // the check below turns into null for the rows that expect no message.
  const about = text.mock.calls.filter(([key]) => /MONEY_DUE_BACK|PAID_TOO_MUCH/.test(key)).at(-1)?.[1];
  // The text gets its sums already formatted, so the expected numbers go through the same service
  // and don't depend on how a currency is written.
  const format = (sum: number) => TestBed.inject(CurrencyStateService).format(sum);
  const words = sums && Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, format(sum)]));
  expect(about ?? null).toEqual(words && { desk: desk.name, ...words });
  // The number of toasts proves the "once": the calls above are cut down to their last one and
  // would hide a repetition.
  expect(bed.lastingToasts()).toHaveLength(sums ? 1 : 0);
});

it('asks before dishes go for which those who stay have paid by phone', async () => {
  await bed.control('guests/pay', { desk: desk._id, amount: 800 });
  await openDesk(desk._id);
  const { ask } = TestBed.inject(ConfirmService);
  const text = vi.spyOn(TestBed.inject(Translations), 'text');
  // ₺900 stay on the check, which still covers the 800 that were paid.
  await moves('Çay')();
  expect(ask).not.toHaveBeenCalled();
  // Now only ₺600 stay, 200 less than was paid. The question is answered with yes, so the dish
  // goes all the same and the 200 show up as paid too much.
  await moves('Pide')();
  expect(text).toHaveBeenCalledWith('ORDERS_V2.MOVE.OVERPAID', { desk: desk.name, amount: '₺200,00' });
  expect(TestBed.inject(CheckTotals).paidTooMuch()).toBe(200);
});

/**
 * The name also serves as `unique_id`, by which `voidedElsewhere` and `paysElsewhere` address a
 * line at the server.
 */
function dish(name: string, price: number) {
  return { _id: name, unique_id: name, name, price, kdv: 10, count: 1 };
}

/**
 * Leaves out the current table, even if its status is 0, so that nobody is moved to where they
 * sit. It fails when no other table is free.
 */
async function freeDesk(): Promise<string> {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  return desks.findLast(({ status, _id }) => status === 0 && _id !== desk._id)!._id;
}

/**
 * The order goes directly to the server, so these dishes count as sent from the start and the
 * basket is empty of unsent lines.
 */
async function sitDown(items: object[]): Promise<void> {
  const desk_id = await freeDesk();
  await bed.ask('/order/create', { desk_id, items, kuver: 2 });
  await openDesk(desk_id);
}

/**
 * Puts an unsent line into the basket. The `unique_id` is cleared because `dish` would give the
 * name, and a Pide ordered again would then share it with the voided one.
 */
function adds(name: string, price: number): Step {
  return async () =>
    TestBed.inject(BasketService).addToBasket({ ...dish(name, price), unique_id: undefined });
}

async function sends(): Promise<void> {
  expect(await TestBed.inject(OrderSending).send(desk)).toBe('sent');
  // Reads the table again, so the next step finds the lines as the server has them.
  await openDesk(desk._id);
}

/**
 * Runs a step in the middle of an order. The delay holds for one request to `/order/items`, so the
 * table must already have a check.
 */
function sendsWhile(step: Step): Step {
  return async () => {
    const slowly = { kind: 'delay', delayMs: 200, times: 1 };
    await bed.control('faults', { method: 'POST', path: '/order/items', ...slowly });
    const sending = TestBed.inject(OrderSending);
    const sent = sending.send(desk);
    // The step may start only once the sending is under way, or its line would simply go out with
    // that order.
    await vi.waitUntil(() => sending.isSending(), { interval: 1 });
    await step();
    expect(await sent).toBe('sent');
  };
}

/**
 * Passes over voided and paid lines, so after a Pide was voided and ordered again this finds the
 * new one. It returns the first match and looks at the basket at the moment of the call. A missing
 * line comes back as undefined in spite of the type.
 */
function lineOf(name: string): BasketItem {
  const isOpen = (line: BasketItem) => line.name === name && !line.canceled && !line['is_paid'];
  return TestBed.inject(BasketService).basketItems().find(isOpen)!;
}

/** `answer` is what the person types into the action's window. */
function does(action: ItemAction, name: string, answer?: unknown): Step {
  return async () => {
    // Must be queued before the action starts. It serves the next window only, and an answer that
    // no window takes stays queued for the one after.
    vi.mocked(TestBed.inject(Dialogs).open).mockResolvedValueOnce(answer as never);
    await TestBed.inject(LineActions).runItemAction(action, lineOf(name));
  };
}

function voids(name: string): Step {
  return does('sil', name, 'Yanlış');
}

function treats(name: string): Step {
  return does('ikram', name, 'Doğum günü');
}

function prices(name: string, price: number): Step {
  return does('price_change', name, { price, menuPrice: null });
}

/**
 * The same action as in `voids`, but for an unsent line and without a reason.
 */
function takesBack(name: string): Step {
  return does('sil', name);
}

function choosesExtra(name: string, price: number): Step {
  // Wrapped in a function of its own because the answer is made from the line, which isn't there
  // yet when the row is built.
  return async () => does('extras_edit', name, { ...lineOf(name), price, ilaveler: [] })();
}

/** In the window for the options of a line, along with a wish. */
function chooses(name: string, ...changes: ((item: ComplexItem) => ComplexItem)[]): Step {
  return async () => {
    const { open } = TestBed.inject(Dialogs);
    vi.mocked(open).mockImplementationOnce((async (_: unknown, { product }: { product: LineRecord }) => {
      // The changes are applied from left to right, each to the result of the one before. Without
      // any, only the wish is added, which must not alter the price.
      const chosen = changes.reduce((item, change) => change(item), openComplexItem(product, true));
      return reGenerateItem(chosen, 'soğansız');
    }) as never);
    await TestBed.inject(LineActions).runItemAction('extras_edit', lineOf(name));
  };
}

function pepper(item: ComplexItem): ComplexItem {
  // By position: pepper is expected to be the first extra of the dish.
  return toggleIlave(item, 0);
}

function double(item: ComplexItem): ComplexItem {
  // The second alternative, so this too depends on the order in the menu.
  return toggleAlternate(item, item.alternates[1]);
}

/**
 * Goes through all menus and takes the first product of that name. It finds nothing until the menu
 * has been fetched.
 */
function productOf(name: string): MenuProduct {
  const categories = TestBed.inject(MenuService)
    .menus()
    .flatMap((one) => one.sub_categories);
  return categories.flatMap(({ products }) => products).find((product) => product.name === name)!;
}

/** With a full card. */
function earns(name: string): Step {
  return async () => {
    const gift = { item_id: productOf(name)._id, item_name: name };
    TestBed.inject(DeskLoyalty).addGift({ _id: 'prize', count: 10, gifts: [gift] }, gift);
  };
}

/** With all that comes with it. */
function orders(name: string): Step {
  return async () => {
    await bed.control('guests/order', { desk: desk._id, order: [[1, name]] });
    await openDesk(desk._id);
  };
}

function costsNow(name: string, price: number): Step {
  return async () => {
    // Changes the price at the server. The till learns of it by fetching the menu afterwards,
    // while lines already ordered keep what they cost.
    await bed.ask(`/order/menu-items/${productOf(name)._id}/price`, { price }, 'PATCH');
    await TestBed.inject(MenuService).fetchMenus();
  };
}

/** Like lines stand in one row. */
async function merges(): Promise<void> {
  await TestBed.inject(LineAdding).mergeProduct();
}

function countsUp(name: string): Step {
  return () => TestBed.inject(LineCounting).increaseCount(lineOf(name));
}

function types4(name: string): Step {
  return () => TestBed.inject(LineCounting).setCount(lineOf(name), 4);
}

/** To a free table. */
function moves(name: string): Step {
  return async () => {
    // Kept because the table is needed again after the move, when `desk` may stand for another
    // one.
    const source = desk;
    const target = (await tables().getTable(await freeDesk()))!;
    const plan = { source, target, password: '', all: false, items: [lineOf(name)], advances: [], kuver: 1 };
    expect(await TestBed.inject(DeskMoving).move(plan)).toBe(true);
    // Back to those who stay, since the sums in the rows are theirs.
    await openDesk(source._id);
  };
}

/** All guests sit down with others, who have ordered for so much. */
function joinOthers(price: number): Step {
  return async () => {
    const desk_id = await freeDesk();
    await bed.ask('/order/create', {
      desk_id,
      items: [{ ...dish('Kola', price), unique_id: 'k' }],
      kuver: 2,
    });
    await bed.moveGuests(desk, desk_id);
    // From here on `desk` is the table they joined, and the sums cover both parties: 1,000 + 200 −
    // 50 is 1,150, and 850 once Pide is voided.
    await openDesk(desk_id);
  };
}

function paysFor(name: string): Step {
  return async () => {
    await openDesk(desk._id);
    // The amount of the unit is what this guest has to pay, with the share of the discount already
    // taken off.
    const unit = getPartialPayableUnitItems(desk.adisyon).find(({ item }) => item['name'] === name)!;
    const part = { selectionKeys: [unit.selectionKey], remaining: null, discount: null };
    const { amount: sum } = unit;
    expect(await pay({ from: 'dialog', pays: { 0: sum }, sum, accountId: '', part })).toBe(true);
    await openDesk(desk._id);
  };
}

/** All that is owed. */
async function paysByPhone(): Promise<void> {
  await bed.control('guests/pay', { desk: desk._id });
  await openDesk(desk._id);
}

/** Whatever is left to pay by then. */
async function closes(): Promise<void> {
  // Read again first, because a step before may have changed what is left, and the payment must
  // name that very sum.
  await openDesk(desk._id);
  const sum = desk.adisyon.remaining_total;
  expect(await pay({ from: 'quick', pays: { 0: sum }, sum, accountId: '', part: null })).toBe(true);
}

async function closesOnAccount(): Promise<void> {
  // No money is handed over here: the payment names no method and a sum of 0, and the account
  // takes what is left.
  await openDesk(desk._id);
  const accountId = idOf('customer', 0);
  expect(await pay({ from: 'dialog', pays: {}, sum: 0, accountId, part: null })).toBe(true);
}

/** Somebody else is faster. */
function closesLate(meanwhile: Step): Step {
  return async () => {
    // This delay is given no length. The payment hangs until the faults are removed below.
    await bed.control('faults', { method: 'POST', path: '/table/pay_all', kind: 'delay' });
    const end = closes();
    // The till has given up waiting and says that the outcome is open. Only then does the other
    // till act, so its change falls between the tap and the answer.
    await vi.waitUntil(() => bed.toasts.includes('PAY_TOAST.IN_DOUBT'), { interval: 1 });
    await meanwhile();
    await bed.control('faults', undefined, 'DELETE');
    await end;
  };
}

function voidedElsewhere(name: string): Step {
  return async () => {
    // Works for the dishes from `sitDown`, whose `unique_id` is their name.
    await bed.ask(`/order/desks/${desk._id}/items/${name}`, { reason: 'Yanlış' }, 'DELETE');
    const about = { desk_id: desk._id, adisyon_number: desk.adisyon['number'] };
    const data = { item: { unique_id: name } };
    // Announces the voided line in the way other tills would hear of it, with the same table,
    // check and line as the request above.
    await bed.ask('/events', { action: 'desk.delete_item', user: 'Can', ...about, data });
  };
}

/** With what its guest has paid by phone. */
function paysElsewhere(name: string): Step {
  // No new money is taken, hence the 0. Both sums fall by the ₺100 for Çay, from 1,000 and 700 to
  // 900 and 600, and the ₺300 due back stay the same.
  const part = { selectedPartialPaymentItemKeys: [name], pays: { 0: 0 } };
  return () => bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
}

async function goesBack(): Promise<void> {
  await TestBed.inject(PageBack).pageBack();
}

/** In the discount window, which shows what is in force. */
function inWindow(change: (draft: DiscountDraft) => void): Step {
  return async () => {
    // Stands in for the window and gets the inputs it would get, so a draft is filled in and
    // confirmed without drawing anything.
    vi.mocked(TestBed.inject(Dialogs).open).mockImplementationOnce((async (
      _: unknown,
      { subject, apply, remove }: Pick<WindowInputs, 'subject' | 'apply' | 'remove'>,
    ) => {
      // Built from what is in force, which lets a step change one thing and leave the rest of the
      // discount alone.
      const draft = new DiscountDraft(subject, signal([]));
      draft.reason.set({ preset: '', note: 'Esnaf' });
      change(draft);
      // Confirming has to succeed here. A step in which the server refuses therefore can't use
      // this helper, which is why `taxesInVain` goes its own way.
      expect(await (draft.kind() === 'remove' ? remove('exemption') : apply(draft.intent()))).toBe(true);
    }) as never);
    await TestBed.inject(DiscountEntry).openDiscountModal();
    await tables().refreshSelectedTable();
  };
}

/**
 * Derived from the component, so a changed signature there stops this file from compiling. The
 * inputs are signals, and `ReturnType` gives the function one holds.
 */
interface WindowInputs {
  subject: ConstructorParameters<typeof DiscountDraft>[0];
  apply: ReturnType<DiscountModalComponent['apply']>;
  remove: ReturnType<DiscountModalComponent['remove']>;
}

function types(mode: ValueMode, value: number): Step {
  return inWindow((draft) => {
    draft.setMode(mode);
    // Typed digit by digit as on the keypad: 50 becomes 5 and then 0. The cast accepts any
    // character, so keep to whole numbers.
    for (const key of String(value)) draft.press(key as KeypadKey);
  });
}

function off(amount: number): Step {
  return types('amount', amount);
}

function newTotal(total: number): Step {
  return types('new_total', total);
}

function percent(value: number): Step {
  return types('percent', value);
}

/** Whoever chooses an exemption or takes it back leaves the discount as it stands there. */
function exempts(type: ExemptionType | null): Step {
  // The same call switches an exemption on and off. With null it names the one in force, which
  // takes it back, so there must be one.
  return inWindow((draft) => draft.toggleExemption(type ?? draft.exemption()!));
}

/** The server takes no discount meanwhile. */
async function taxesInVain(): Promise<void> {
  const no = { status: false, message: 'no' };
  await bed.control('faults', { method: 'POST', path: '/order/iskonto_yap', kind: 'answer', body: no });
  expect(await TestBed.inject(CheckDiscount).clearTevkifatDiplomatikDiscount()).toBe(false);
  // The fault would otherwise also hit the second try, which has to succeed.
  await bed.control('faults', undefined, 'DELETE');
  await openDesk(desk._id);
}

/**
 * The table is not read again here on purpose of the row: this till voids the dish while it still
 * shows the discount, and 1,000 − 300 = 700 must come out.
 */
async function isTakenBack(): Promise<void> {
  await bed.ask(`/order/iskonto_yap?desk_id=${desk._id}`, {}, 'DELETE');
}

/**
 * Posts only the amount and the total after it, 950 for 50 off 1,000. Such a discount does not
 * outlast a voided dish: 700 is owed, where one from the window leaves 650.
 */
function offWithoutGiven(discount: number): Step {
  return async () => {
    const total = TestBed.inject(CheckDiscount).totals().netTotal;
    const body = { desk_id: desk._id, discount_type: 'amount', discount, t: total - discount };
    await bed.ask('/order/iskonto_yap', body);
    await openDesk(desk._id);
  };
}

async function ordersOnline(): Promise<void> {
  const order = { platform: 'trendyol', order: [[1, 'Ayran']], discount: 10 };
  // Leaves the table from `beforeEach` for the one the platform's order was put on, so the ₺1,000
  // play no part in these rows.
  await openDesk((await bed.control<Desk>('platforms/order', order))._id);
}
