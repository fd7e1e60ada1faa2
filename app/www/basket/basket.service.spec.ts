import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { OPEN_BASKET_LINES } from '../core/menus/open-basket-lines';
import { readAdisyon } from '../checks/adisyon';
import { BasketService } from './basket.service';

let basket: BasketService;
beforeEach(() => {
  localStorage.setItem('personnel', JSON.stringify({ email: 'Ayşe' }));
  basket = TestBed.inject(BasketService);
});

const tea = { _id: 'tea', name: 'Çay', price: 10, kdv: 10 };
const load = (...items: object[]) => basket.setBasketItems(readAdisyon({ items }).items);
const cartIds = () => basket.basketItems().map((item) => item.cart_item_id);

it('orders a product as a line of its own that waits to be sent', () => {
  load({ ...tea, unique_id: 'a' });
  const item = basket.addToBasket({ ...tea, unique_id: 'of the product', total_price: 30, count: 3 }, 0);
  expect(item).toMatchObject({
    name: 'Çay',
    count: 1,
    price: 10,
    user: { name: 'Ayşe' },
    new: true,
    is_new: true,
  });
  expect(item.unique_id).not.toBe('of the product');
  expect(basket.getDirtyNewItems()).toEqual([item]);
  expect(basket.calculateTotalAmount()).toBe(20);
  expect(basket.calculateTotalKdvAmount()).toBeCloseTo(20 - 20 / 1.1);
  expect(TestBed.inject(OPEN_BASKET_LINES)()).toBe(2);

  basket.markItemsAsPersisted([item.unique_id]);
  expect(basket.getDirtyNewItems()).toEqual([]);
  expect(basket.basketItems()[1]).toMatchObject({ is_new: false, alreadyset: true, local_unique_id: false });
});

it('recognises every line when the desk is read again', () => {
  const nameless = { ...tea, unique_id: null };
  load({ ...tea, unique_id: 'a' }, { ...tea, unique_id: 'b' }, nameless, { ...nameless, price: 12 });
  const [a, b, first, second] = cartIds();

  // Another till cancelled the first line and sent one that looks the same.
  load({ ...tea, unique_id: 'b' }, nameless, { ...nameless, price: 12 }, { ...tea, unique_id: 'c' });
  expect(cartIds().slice(0, 3)).toEqual([b, first, second]);
  expect(cartIds()[3]).not.toBe(a);
});

it('drops lines that are gone, and the older of two with one id', () => {
  load({ unique_id: 'a', name: 'old' }, { unique_id: 'b', deleted: '1' }, { unique_id: 'a', name: 'new' });
  expect(basket.basketItems().map(({ name }) => name)).toEqual(['new']);
});

it('removes what came with a line too', () => {
  const menu = basket.addToBasket(tea);
  basket.addToBasket({ ...tea, parent: menu.unique_id });
  basket.addToBasket(tea);
  expect(basket.updateQuantity(menu.cart_item_id, 0)).toBe(true);
  expect(basket.basketItems()).toHaveLength(1);
  expect(basket.updateQuantity(menu.cart_item_id, 1)).toBe(false);
});

it('keeps the totals of a saved line in step with its count', () => {
  load({ ...tea, unique_id: 'a', count: 2 }, { ...tea, unique_id: 'b', is_paid: true });
  basket.updateQuantity(cartIds()[0], 2.5);
  expect(basket.getDirtyUpdatedItems()).toMatchObject([{ count: 2.5, total_price: 25 }]);
  expect(basket.calculateTotalAmount()).toBe(25);
  expect(basket.calculateTotalPaidPrice()).toBe(10);
});
