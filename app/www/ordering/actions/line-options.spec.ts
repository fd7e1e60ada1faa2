/*
 * Runs the actions of a line through LineActions against the server that serverBed gives, and
 * checks the price, the note and the kitchen's papers that come out. Before each test a new order
 * with one kebab is created and its table selected, so the basket starts with that line. No window
 * is shown: the helpers replace Dialogs.open for one call, apply the wanted change to the opened
 * item and hand the result back as the person's choice. The replacement has to stand before the
 * action runs, and tests that write to the server directly refresh the table before they look.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { ProductSorgu } from '../../checks/options/option-records';
import { buildSorguNote } from '../../checks/options/sorgus';
import { readableNotesOf } from '../../checks/readable-note';
import { MenuService } from '../../core/menus/menu.service';
import { ServerRecord } from '../../core/records/server-record';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import {
  ComplexItem,
  customerNoteOf,
  openComplexItem,
  reGenerateItem,
  toggleAlternate,
  toggleIlave,
} from '../options/complex-item';
import { ItemAction } from './item-actions';
import { LineActions } from './line-actions';

let bed: ServerBed;
let menus: MenuService;
let desk_id: string;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  desk_id = desks.find(({ status }) => status === 0)!._id;
  menus = TestBed.inject(MenuService);
  const products = (await menus.fetchMenus())
    .flatMap((menu) => menu.sub_categories)
    .flatMap((one) => one.products);
  // 590, a double 1121, and with pepper 45 more.
  const kebab = products.find(({ name }) => name === 'Adana Kebap');
  // The id 'a' is what the tests later put into the item paths to write to this line as another
  // till would.
  await bed.ask('/order/create', { desk_id, items: [{ ...kebab, unique_id: 'a', count: 1 }], kuver: 1 });
  // Comes after the order is created, because line() reads the basket of the selected table.
  await TestBed.inject(TableService).setSelectedTable(desk_id);
});

/**
 * Read anew at each call: after an action the basket may hold another record for the same line.
 */
const line = (): BasketItem => TestBed.inject(BasketService).basketItems()[0];
const run = (action: ItemAction, which = line()) => TestBed.inject(LineActions).runItemAction(action, which);
const tickets = async () => (await bed.papers()).map(({ text }) => text);

/**
 * Both changes are toggles. Applied to a dish that already has pepper or is a double, they take it
 * off again.
 */
const withPepper = (item: ComplexItem) => toggleIlave(item, 0);
const toDouble = (item: ComplexItem) => toggleAlternate(item, item.alternates[1]);

/** Opens the window of a line as it stands there, changes something, and saves. */
async function edit(
  change: (item: ComplexItem) => ComplexItem | Promise<ComplexItem> = (item) => item,
  wish = customerNoteOf,
  which = line(),
): Promise<ComplexItem> {
  let opened!: ComplexItem;
  // Stands in for one opening only; each edit sets it anew just before it runs the action.
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementationOnce(async (_, inputs) => {
    const { product } = inputs as unknown as { product: ServerRecord };
    opened = openComplexItem(product, true);
    // The wish is taken from the product as it was handed to the window, so by default it stays as
    // it was. A test that passes its own function rewrites it, and an empty text removes it.
    return reGenerateItem(await change(opened), wish(product)) as never;
  });
  await run('extras_edit', which);
  // The item as it was opened, for tests that ask what the window would have shown.
  return opened;
}

/**
 * Gives back the inputs the price window was opened with. A menuPrice of null leaves the menu
 * alone.
 */
async function typePrice(price: number, menuPrice: number | null = null): Promise<ServerRecord> {
  const open = vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValueOnce({ price, menuPrice } as never);
  await run('price_change');
  return open.mock.lastCall![1] as unknown as ServerRecord;
}

it('keeps nothing of what was taken off a dish, and tells the kitchen', async () => {
  const dear = (item: ComplexItem) => withPepper(toDouble(item));
  await edit(dear, () => 'az pişmiş');
  expect([line().price, readableNotesOf(line())]).toEqual([
    1166,
    'Duble · +\u00a0Közlenmiş biber · az pişmiş',
  ]);
  // The same toggles now undo themselves: 1121 for the double and 45 for pepper made 1166, and
  // without both the dish is back at 590.
  await edit(dear, () => '');
  expect([line().price, readableNotesOf(line())]).toEqual([590, '']);
  await vi.waitFor(async () => expect(await tickets()).toHaveLength(2));
  // The kitchen has read of the extras before, so the second paper must say outright that there
  // are none. The pattern [^]* also runs across line breaks.
  expect((await tickets())[1]).toMatch(/ILAVE: YOK[^]*OZELLIK: YOK/);

  const opened = await edit();
  expect([!!opened.alternate, opened.ilaveler[0].checked, customerNoteOf(opened)]).toEqual([
    false,
    false,
    '',
  ]);
  // Saving without a change prints nothing: the count stays at the two papers from before.
  expect(await tickets()).toHaveLength(2);
});

it('opens a dish without the portion that was given up, also where the server has kept it', async () => {
  await edit((item) => withPepper(toDouble(item)));
  const { alternate } = line() as ServerRecord;
  // Writes one field past the till, refreshes, and tells whether the window then opens with a
  // portion. The edit inside also saves, so the price checked afterwards has been through a whole
  // save.
  const opensAsDouble = async (field: string, value: unknown) => {
    await bed.ask(`/order/desks/${desk_id}/items/a/${field}`, { [field]: value }, 'PATCH');
    await TestBed.inject(TableService).refreshSelectedTable();
    return !!(await edit()).alternate;
  };
  // Words alone say nothing of the portion.
  expect(await opensAsDouble('note', 'az pişmiş')).toBe(true);
  // Takes the double off and leaves the pepper: 590 + 45 = 635.
  await edit(toDouble);
  // The server is given the double back, but the price speaks against it: 635 less 45 is 590,
  // exactly the plain dish and 531 away from the double.
  expect([await opensAsDouble('alternate', alternate), line().price]).toEqual([false, 635]);
  await typePrice(900);
  // A typed price must neither bring the given-up portion back nor be lost when the line is saved
  // again.
  expect([await opensAsDouble('alternate', alternate), line().price]).toEqual([false, 900]);
});

it('cooks a dish that waits for the money without what was taken off it meanwhile', async () => {
  await edit(toDouble, () => 'az pişmiş');
  // The paper of the first edit has to be out before going on, so that index 1 below is a later
  // one.
  await vi.waitFor(async () => expect(await tickets()).toHaveLength(1));
  const [kitchen, tables] = [TestBed.inject(KitchenTickets), TestBed.inject(TableService)];
  const desk = tables.getSelectedTable()!;
  // Written down while the line is still a double with a wish, and held back until it is paid.
  await kitchen.arrived(kitchen.writeDown(desk, [line()], { untilPaid: true }), desk);
  await edit(toDouble, () => '');
  // Released with the desk as refreshed after the second edit, so the paper has to follow the line
  // of now and not the one written down.
  await kitchen.release((await tables.refreshSelectedTable())!);
  expect((await tickets())[1]).toContain('Adana');
  expect((await tickets())[1]).not.toMatch(/Duble|az pismis/i);
});

it('keeps what another till has written while the options were chosen here', async () => {
  // The change runs while the window counts as open, so the other till's note arrives after the
  // product was handed over and before the save. The wish was not rewritten here, so the newer one
  // has to win.
  await edit(async (item) => {
    await bed.ask(`/order/desks/${desk_id}/items/a/note`, { note: 'cevizsiz' }, 'PATCH');
    await TestBed.inject(TableService).refreshSelectedTable();
    return toDouble(item);
  });
  expect(readableNotesOf(line())).toBe('Duble · cevizsiz');
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementationOnce(async () => {
    await bed.ask(`/order/desks/${desk_id}/items/a/note`, { note: 'Porsiyon: Duble  | ılık' }, 'PATCH');
    await TestBed.inject(TableService).refreshSelectedTable();
    return 'tuzsuz' as never;
  });
  await run('note_add');
  expect(readableNotesOf(line())).toBe('Duble · ılık | tuzsuz');
});

it('writes no words of its neighbour on a line that has no id', async () => {
  const { _id, name, price } = line();
  // Two lines of the same product at the same price and without a unique_id: only the note tells
  // them apart.
  const items = ['cevizsiz', ''].map((note) => ({ _id, name, price, note, count: 1 }));
  await bed.ask('/order/items', { desk_id, items });
  await TestBed.inject(TableService).refreshSelectedTable();
  const lines = TestBed.inject(BasketService).basketItems;
  // The text is passed along directly, so no window is needed. A match by product alone could hit
  // the second line instead of the third.
  await TestBed.inject(LineActions).runItemAction('note_add', lines()[2], 'tuzsuz');
  expect(lines().map(readableNotesOf)).toEqual(['', 'cevizsiz', 'tuzsuz']);
});

it('keeps a price that somebody has typed, as long as the portion stays', async () => {
  await typePrice(500);
  await edit();
  expect(line().price).toBe(500);
  // Pepper adds its 45 to the typed price and to the one before it: 500 becomes 545 and 590
  // becomes 635.
  await edit(withPepper);
  expect(line()).toMatchObject({ price: 545, old_price: 635 });
  // Another portion makes the price anew, and the typed 500 is gone: 1121 + 45 = 1166.
  await edit(toDouble);
  expect(line().price).toBe(1166);

  // Also one that was typed before the line was sent.
  const basket = TestBed.inject(BasketService);
  basket.addToBasket(menus.findMenuProductById(line()._id)!);
  const added = () => basket.basketItems()[1];
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValueOnce({ price: 400, menuPrice: null } as never);
  // This line is still new, so its price changes in the basket alone and reaches the server when
  // the order is sent.
  await run('price_change', added());
  await TestBed.inject(OrderSending).send(TestBed.inject(TableService).getSelectedTable()!);
  await TestBed.inject(TableService).refreshSelectedTable();
  await edit(undefined, undefined, added());
  expect(added().price).toBe(400);
});

it('sells what was ordered before for its price of then, and what is chosen since for that of today', async () => {
  // Changes the price in this till's menu only; the line was ordered at 590.
  menus.setPrice(line()._id, 700);
  await edit(undefined, () => 'soğansız');
  expect(line().price).toBe(590);
  // The plain dish keeps its 590 and gets 45 for pepper. That 635 differs from today's menu must
  // not make it count as a typed price.
  await edit(withPepper);
  expect(line()).toMatchObject({ price: 635, changed_price: false });
  // The double costs 1.9 times the plain dish (590 gives 1121), so from today's 700 it is 1330,
  // and 1375 with pepper.
  await edit(toDouble);
  expect(line().price).toBe(1375);
});

it('cooks and charges an answer that the menu no longer has', async () => {
  const mezze = menus
    .menus()
    .flatMap((menu) => menu.sub_categories)
    .flatMap((one) => one.products)
    .find(({ name }) => name === 'Paylaşma Tabağı')!;
  // Cloned, because ticking answers on the menu's own records would change the menu for the rest
  // of the test.
  const [question, bread] = structuredClone(mezze['sorgus']) as ProductSorgu[];
  const [haydari, humus, , , calamari] = question.types!;
  haydari.checked = calamari.checked = true;
  const sorgus = [question, { ...bread, value: bread.types![0] }];
  const note = buildSorguNote(sorgus);
  const items = [{ ...mezze, unique_id: 'm', count: 1, price: 800, sorgus, sorgu_note: note, note }];
  await bed.ask('/order/items', { desk_id, items });
  await TestBed.inject(TableService).refreshSelectedTable();
  // On the menu of today the calamari is no longer among the answers and the whole bread question
  // is missing, while the dish costs 100 more. The line must keep both answers and its 800.
  const now = { ...mezze, price: 900, sorgus: [{ ...question, types: [haydari, humus] }] };
  vi.spyOn(menus, 'findMenuProductById').mockReturnValue(now);
  const dish = () => TestBed.inject(BasketService).basketItems()[1];
  await edit(undefined, () => 'acele', dish());
  expect([dish().price, dish().note]).toEqual([800, `${note}  | acele`]);
});

it('charges for a gift what was chosen beyond the plain dish', async () => {
  const basket = TestBed.inject(BasketService);
  const gift = { ...menus.findMenuProductById(line()._id)!, ilaveler: [], price: 0.01, prize_id: 'g' };
  basket.addToBasket({ ...gift, price_orj: 0.01 });
  const price = () => basket.basketItems()[1].price;
  const editGift = (change?: typeof withPepper) => edit(change, undefined, basket.basketItems()[1]);
  await editGift();
  expect(price()).toBe(0.01);
  // The gift itself stays at 0.01; only the 45 for pepper is added.
  await editGift(withPepper);
  expect(price()).toBe(45.01);
  await TestBed.inject(OrderSending).send(TestBed.inject(TableService).getSelectedTable()!);
  await TestBed.inject(TableService).refreshSelectedTable();
  // The double is charged by its difference to the plain dish: 1121 - 590 = 531, with 45 and 0.01
  // that makes 576.01.
  await editGift(toDouble);
  expect(price()).toBe(576.01);
  await bed.ask(
    `/order/desks/${desk_id}/items/${basket.basketItems()[1].unique_id}/note`,
    { note: 'x' },
    'PATCH',
  );
  await TestBed.inject(TableService).refreshSelectedTable();
  // The note 'x' no longer names the portion, so the price must tell. With the plain dish added
  // back, 576.01 + 590 - 45 is 1121.01, next to the double's 1121, and the portion stays.
  await editGift();
  expect(price()).toBe(576.01);
});

it('sells for the new price from the menu at once', async () => {
  // Two different prices show which goes where: 650 is for the line, 640 for the menu.
  await typePrice(650, 640);
  expect(menus.findMenuProductById(line()._id)?.['price']).toBe(640);
});

it('speaks of prices with their VAT on a check without, and knows its changes again', async () => {
  await bed.ask('/order/tevkifat_diplomatik', { desk_id, discount_type: 'diplomatik' });
  await TestBed.inject(TableService).refreshSelectedTable();
  // The server takes the change but its answer is lost, so the till has to find out from the line
  // itself that it has happened.
  const lost = { method: 'PATCH', path: '/order/desks/*', kind: 'lose-answer' };
  await bed.control('faults', lost);
  const asked = await whileTimeFlies(() => typePrice(660));
  expect(asked).toMatchObject({ currentPrice: 590, menuPrice: 590 });
  // 660 was typed with VAT; at 10 % the exempt check keeps 600.
  expect(line().price).toBeCloseTo(600);
  await bed.control('faults', lost);
  await whileTimeFlies(() => edit(withPepper));
  // Pepper adds 45 to the price with VAT, 660 + 45 = 705, though the line is kept at about 640.91.
  expect(line().price * 1.1).toBeCloseTo(705);
  await vi.waitFor(async () => expect(await tickets()).toHaveLength(1));
  expect(bed.toasts).not.toContain('ORDERS_V2.ALERTS.ACTION_NOT_ARRIVED');
});
