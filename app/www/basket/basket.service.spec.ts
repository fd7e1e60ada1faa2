/*
 * Leads the basket through successive readings of one desk and checks which lines survive, under
 * which ids, and what can still be changed. Before each test desk `d` is opened with an empty
 * check; `read` asks for it again and answers with the given lines. Requests are started without
 * waiting and answered by hand, so a step of the basket can fall between question and answer.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { OPEN_BASKET_LINES } from '../core/menus/open-basket-lines';
import { TableService } from '../tables/desks/table.service';
import { tablesBed } from '../tables/testing/tables-bed';
import { BasketService } from './basket.service';

const tea = { _id: 'tea', name: 'Çay', price: 10, kdv: 10 };

let bed: ReturnType<typeof tablesBed>;
let tables: TableService;
let basket: BasketService;
beforeEach(async () => {
  bed = tablesBed();
  tables = TestBed.inject(TableService);
  basket = TestBed.inject(BasketService);
  // Not awaited: the promise hangs on the answer that the next line gives, so waiting here would
  // block the hook.
  tables.setSelectedTable('d').catch(() => undefined);
  await answer();
});

const answer = (...items: object[]) => bed.answer('/table/get', { _id: 'd', status: 1, adisyon: { items } });

/** The desk is read again, and has these lines. */
async function read(...items: object[]): Promise<void> {
  tables.refreshSelectedTable().catch(() => undefined);
  await answer(...items);
}

/**
 * The server's ids; `cartIds` gives the till's own, which must outlast a reading.
 */
const ids = () => basket.basketItems().map((item) => item.unique_id);
const cartIds = () => basket.basketItems().map((item) => item.cart_item_id);

it('orders a product as a line of its own that waits to be sent', async () => {
  await read({ ...tea, unique_id: 'a' });
  const product = { ...tea, _id: { $oid: 'tea' }, unique_id: 'of the product', total_price: 30, count: 3 };
  // A quantity of 0 becomes 1; the count of 3 and the total of 30 that the product brings are not
  // taken over.
  const item = basket.addToBasket(product, 0);
  expect(item).toMatchObject({ ...tea, count: 1, user: { name: 'Ayşe' }, is_new: true });
  expect(item.unique_id).not.toBe('of the product');
  expect(basket.unsentItems()).toEqual([item]);
  expect(basket.calculateTotalAmount()).toBe(20);
  // The number of open lines is set in an effect, which has to run before it can be read.
  TestBed.tick();
  expect(TestBed.inject(OPEN_BASKET_LINES)()).toBe(1);
});

it('loses no line and shows none twice, however the readings come', async () => {
  const [soup, bread] = [basket.addToBasket(tea), basket.addToBasket(tea)];
  const saved = { ...tea, unique_id: soup.unique_id };
  await read();
  expect(ids()).toEqual([soup.unique_id, bread.unique_id]);

  // Its answer left before the server had the soup.
  tables.refreshSelectedTable().catch(() => undefined);
  // Marked after the question was asked, so `sent_at` is later than this reading, and its silence
  // about the soup proves nothing.
  basket.markItemsAsPersisted([soup.unique_id]);
  await answer();
  expect(ids()).toEqual([soup.unique_id, bread.unique_id]);
  expect(basket.unsentItems()).toHaveLength(1);

  // The answer about the bread got lost, and a merged check shows both lines as one.
  const merged = { ...saved, unique_ids: [soup.unique_id, bread.unique_id], count: 2 };
  // `unique_ids` names the bread too, so its line gives way although it is still `new` here.
  await read(merged);
  expect(ids()).toEqual([soup.unique_id]);
  expect(cartIds()).toEqual([soup.cart_item_id]);

  // Another till has deleted it since.
  await read({ ...saved, deleted: true });
  expect(ids()).toEqual([]);
});

it('drops a sent line that a later reading does not show: it went to another table', async () => {
  const soup = basket.addToBasket(tea);
  basket.markItemsAsPersisted([soup.unique_id]);
  // Asked for after the line was marked, so this time its absence counts.
  await read();
  expect(ids()).toEqual([]);
});

it('begins each visit with an empty basket', async () => {
  basket.addToBasket(tea);
  // The same desk, but a new visit: the lines of the last one are not carried over.
  tables.setSelectedTable('d').catch(() => undefined);
  await answer();
  expect(ids()).toEqual([]);
  basket.addToBasket(tea);
  tables.clearSelectedTable();
  expect(ids()).toEqual([]);
});

it('changes only what the check does not have, and nothing that is on its way', async () => {
  await read({ ...tea, unique_id: 'a' });
  const menu = basket.addToBasket(tea);
  basket.addToBasket({ ...tea, parent: menu.unique_id });
  basket.addToBasket(tea);
  const [saved] = cartIds();
  expect([basket.updateQuantity(saved, 2), basket.removeFromBasket(saved)]).toEqual([false, false]);
  // The line stays `new`, yet `findOwn` passes over it as long as the flag is set.
  basket.setUnderWay([menu.unique_id], true);
  expect([basket.updateQuantity(menu.cart_item_id, 2), basket.removeFromBasket(menu.cart_item_id)]).toEqual([
    false,
    false,
  ]);
  basket.setUnderWay([menu.unique_id], false);
  expect(basket.updateQuantity(menu.cart_item_id, 2.5)).toBe(true);
  // 10 saved, 2.5 × 10 for the menu, 10 for what came with it and 10 for the last tea.
  expect(basket.calculateTotalAmount()).toBe(55);
  // What came with a line goes with it.
  expect(basket.updateQuantity(menu.cart_item_id, 0)).toBe(true);
  expect(ids()).toHaveLength(2);
});

it('recognises every line when the desk is read again', async () => {
  const nameless = { ...tea, unique_id: null };
  await read({ ...tea, unique_id: 'a' }, { ...tea, unique_id: 'b' }, nameless, { ...nameless, price: 12 });
  const [a, b, first, second] = cartIds();
  const before = basket.basketItems();
  await read({ ...tea, unique_id: 'a' }, { ...tea, unique_id: 'b' }, nameless, { ...nameless, price: 12 });
  // The very same array, not just an equal one, so that signals built on it see no change.
  expect(basket.basketItems()).toBe(before);

  // Another till cancelled the first line and sent one that looks the same.
  await read({ ...tea, unique_id: 'b' }, nameless, { ...nameless, price: 12 }, { ...tea, unique_id: 'c' });
  // Both lines without an id have moved up one place and are still recognised.
  expect(cartIds().slice(0, 3)).toEqual([b, first, second]);
  expect(cartIds()[3]).not.toBe(a);
});

it('drops lines that are gone, and the older of two with one id', async () => {
  await read(
    { unique_id: 'a', name: 'old' },
    { unique_id: 'b', deleted: '1' },
    { unique_id: 'a', name: 'new' },
  );
  // A `deleted` of `'1'` counts like true, and of the two lines with id `a` the later in the list
  // wins.
  expect(basket.basketItems().map(({ name }) => name)).toEqual(['new']);
});
