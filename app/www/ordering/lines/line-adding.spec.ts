/*
 * Runs `LineAdding` together with the real basket and table services against a server bed, from
 * the tap on a product to the unsent lines, the questions and the toasts. Before each test the bed
 * is set up anew and the products and desks are read from it. A test then opens a desk by its
 * status, acts, and compares what the basket holds or which toasts came, in their order. Faults
 * set through `bed.control` play a server that refuses or whose answer gets lost.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { Desk } from '../../checks/desk';
import { MenuProduct } from '../../core/menus/menu';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TableService } from '../../tables/desks/table.service';
import { LineAdding } from './line-adding';

let bed: ServerBed;
let tables: TableService;
let basket: BasketService;
let adding: LineAdding;
let desks: Desk[];
/**
 * Empty objects only give the variables their type; `beforeEach` puts the products in before a
 * test reads them.
 */
let [soup, pizza] = [{}, {}] as MenuProduct[];

beforeEach(async () => {
  // Comes before the first `inject`, after which TestBed takes no more providers.
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  basket = TestBed.inject(BasketService);
  adding = TestBed.inject(LineAdding);
  const menus = await bed.ask<{ sub_categories: { products: MenuProduct[] }[] }[]>('/menu/get');
  const products = menus.flatMap((menu) => menu.sub_categories.flatMap((category) => category.products));
  // The order of the names decides which product lands in which variable.
  [soup, pizza] = ['Mercimek Çorbası', 'Karışık Pizza'].map((dish) =>
    products.find(({ name }) => name === dish)!,
  );
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  ({ desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`));
});

/**
 * Takes the first desk of the first room with this status; without one the test breaks here.
 */
const open = (status: number) => tables.setSelectedTable(desks.find((desk) => desk.status === status)!._id);
const unsent = () => basket.unsentItems().map(({ name }) => name);

const takeOff20 = () =>
  TestBed.inject(CheckDiscount).applyDiscountIntent({
    category: 'normal',
    type: 'amount',
    value: 20,
    amount: 20,
    reason: null,
  });

/**
 * Fails when no question is open. It does not wait, so the call before it must have asked before
 * giving up control.
 */
function answer(yes: boolean): void {
  expect(TestBed.inject(ConfirmService).question()).not.toBeNull();
  TestBed.inject(ConfirmService).answer(yes);
}

/**
 * Waits for the first button whose text contains `name`, as dialogs appear with a delay. The timer
 * after the click lets its consequences run before the next press.
 */
async function press(name: string): Promise<void> {
  const button = await vi.waitFor(() => {
    const found = [...document.querySelectorAll('button')].find((each) => each.textContent.includes(name));
    expect(found, name).toBeDefined();
    return found!;
  });
  button.click();
  await new Promise((done) => setTimeout(done));
}

it('orders a plain product at once, and others once their options are chosen', async () => {
  await open(0);
  // Not awaited on purpose: a product without options has to be in the basket at once.
  void adding.addToBasket(soup);
  expect(unsent()).toEqual([soup.name]);

  // One press of the back button must settle both calls, so the second tap may not leave a dialog
  // of its own.
  const doubleTap = Promise.all([adding.addToBasket(pizza), adding.addToBasket(pizza)]);
  await press('COMMON.BACK');
  await doubleTap;
  const ordered = adding.addToBasket(pizza);
  for (const choice of ['Büyük', 'Soğan', 'Füme kaburga', 'Parmesan']) await press(choice);
  await press('ADD_TO_BASKET'); // Two questions are open.
  // The first try is turned down with an alert, and the dialog stays open for the remaining
  // choices.
  expect(document.querySelector('[role=alert]')?.textContent).toContain('REQUIRED_SINGLE');
  for (const choice of ['Klasik', 'Kutuda', 'ADD_TO_BASKET']) await press(choice);
  await ordered;
  // The soup comes first and is skipped. Of the 520.5 in all, 48 are for the Parmesan, while the
  // other extra costs nothing here; what is left out of the pizza is told in the note.
  expect(basket.unsentItems().slice(1)).toMatchObject([
    {
      name: pizza.name,
      price: 465 + 48 + 7.5,
      _price: 385,
      eklenenler: {
        'Ekstra malzeme': [
          { name: 'Füme kaburga', price: 0 },
          { name: 'Parmesan', price: 48 },
        ],
      },
      note: expect.stringContaining('Cikarilacaklar: Soğan'),
    },
  ]);
});

it('asks once a visit before more is ordered for a total that a discount keeps', async () => {
  const desk = (await open(2))!;
  await takeOff20();
  const refused = adding.addToBasket(soup);
  answer(false);
  await refused;
  expect(unsent()).toEqual([]);
  const wanted = adding.addToBasket(soup);
  answer(true);
  await wanted;
  // Nobody answers here, so this call comes through only if the earlier yes still holds.
  await adding.addToBasket(soup);
  expect(unsent()).toHaveLength(2);

  // Selecting the same desk again begins a new visit, and the question has to come back.
  await tables.setSelectedTable(desk._id);
  void adding.addToBasket(soup);
  answer(false);
});

it('asks so too before the first order, as a shop has it with every sale', async () => {
  await open(0);
  // Added before there is a discount, so no question stands in its way.
  await adding.addToBasket(soup);
  await takeOff20();
  void adding.addToBasket(soup);
  answer(false);
});

it('adds nothing to what a platform delivers, unless the business wants it and brings it itself', async () => {
  const desk = (await open(0))!;
  const platform = { ...desk, online_platform: 'trendyol' };
  // Only the answer of `getSelectedTable` is replaced; the desk that is open stays the ordinary
  // one.
  const ofPlatform = vi.spyOn(tables, 'getSelectedTable').mockReturnValue(platform);
  await adding.addToBasket(soup);
  const storage = TestBed.inject(TokenStorageService);
  const rest = storage.getRest()!;
  // With the setting on, the delivery type alone is left as a reason to refuse.
  storage.setRest({ ...rest, settings: { ...rest.settings, online_siparise_urun_ekle: true } });
  ofPlatform.mockReturnValue({ ...platform, trendyol: { deliveryType: 'GO' } });
  await adding.addToBasket(soup);
  expect(bed.toasts).toEqual([
    'ORDERS_V2.ONLINE_CLOSE.NO_ADD_SETTING',
    'ORDERS_V2.ONLINE_CLOSE.NO_ADD_PLATFORM_COURIER',
  ]);
  // The setting stays on and the delivery type is gone, so this is the one call of three that adds
  // a line.
  ofPlatform.mockReturnValue(platform);
  await adding.addToBasket(soup);
  expect(unsent()).toEqual([soup.name]);
});

it('divides the courses, and takes back what was not sent', async () => {
  await open(0);
  await adding.addToBasket(soup);
  adding.drawLineInBasket();
  // Must add nothing below a divider; the last comparison of this test would find a second one.
  adding.drawLineInBasket(); // Tapped twice.
  const [line, divider] = basket.unsentItems();
  // The divider takes its printer from the soup, and `ara_toplam` is the price of that single
  // soup.
  expect(divider).toMatchObject({
    cizgi: true,
    price: 0,
    printer: soup['printer'],
    ara_toplam: soup['price'],
  });
  // Without `urun_silme` the line has to stay, which the later removal of the same line relies on.
  TestBed.inject(TokenStorageService).setPersonnel({ email: 'Ece', permissions: { urun_silme: false } });
  await adding.requestRemoveFromBasket(line);
  expect(bed.toasts).toEqual(['COMMON.NO_PERMISSION']);
  TestBed.inject(TokenStorageService).setPersonnel({ email: 'Ece', permissions: { urun_silme: true } });
  await adding.requestRemoveFromBasket(line);
  expect(basket.unsentItems()).toEqual([divider]);
});

it('draws a line below a merged check, where it keeps nobody from splitting it', async () => {
  const { _id: desk_id } = (await open(2))!;
  const divider = { _id: 'line-1', name: '-', cizgi: true, unique_id: 'line', count: 1 };
  // This divider is already sent, unlike the one drawn below, which is only in the basket.
  await bed.ask('/order/items', { desk_id, items: [divider] });
  await adding.mergeProduct();
  adding.drawLineInBasket();
  expect(basket.unsentItems()).toHaveLength(1);
  // An unsent product holds up merging and splitting, as a later test shows; an unsent divider
  // must not.
  await adding.mergeProduct();
  expect(bed.toasts.at(-1)).toBe('ORDERS_V2.ALERTS.ITEMS_SPLIT');
});

it('keeps the notes of lines that the server merges without them', async () => {
  const { _id: desk_id } = (await open(2))!;
  await bed.ask('/order/items', {
    desk_id,
    items: [{ ...soup, unique_id: 'soup', count: 1, note: 'tuzsuz' }],
  });
  const { adisyon, ...desk } = (await tables.getTable(desk_id))!;
  // Prepares the answer of a server that has merged the check and dropped the notes, so "tuzsuz"
  // can only come from what was known before the merge.
  const items = adisyon.items.map((item) => ({ ...item, note: '' }));
  const data = { ...desk, adisyon: { ...adisyon, items, merged: true } };
  const body = { status: true, data };
  await bed.control('faults', { path: '/table/get', kind: 'answer', status: 200, body });
  await adding.mergeProduct();
  expect(basket.basketItems().map((line) => line['note'])).toContain('tuzsuz');
});

it('merges like lines of a check, and looks whether it happened when the answer got lost', async () => {
  // Keeps the errors that are provoked here out of the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  await open(2);
  await adding.addToBasket(soup);
  // The soup is not sent yet, which gives the first of the four toasts.
  await adding.mergeProduct();
  basket.removeFromBasket(basket.unsentItems()[0].cart_item_id);
  // The merge is carried out but its answer never arrives, so the result has to be looked up from
  // the table.
  await bed.control('faults', { method: 'POST', path: '/order/merge_products', kind: 'lose-answer' });
  // Two calls at once must lead to one merge and one toast; a second run would split the check
  // again.
  await Promise.all([adding.mergeProduct(), adding.mergeProduct()]);
  expect(tables.getSelectedTable()?.adisyon.merged).toBe(true);
  await bed.control('faults', { method: 'POST', path: '/order/split_products', kind: 'refuse' });
  await adding.mergeProduct();
  await bed.control('faults', { path: '/table/get', kind: 'refuse' });
  await adding.mergeProduct();
  // One toast for each outcome, in order: held up by the unsent soup, merged in spite of the lost
  // answer, split refused, table not read again.
  expect(bed.toasts.map((key) => key.split('.').at(-1))).toEqual([
    'COMPLETE_ORDER_BEFORE_MERGE_SPLIT',
    'ITEMS_MERGED',
    'MERGE_SPLIT_FAILED',
    'TABLE_REFRESH_FAILED',
  ]);
});
