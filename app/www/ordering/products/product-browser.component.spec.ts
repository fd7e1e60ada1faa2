/*
 * Runs the product browser inside a document, with the menus, the basket, the toasts and the
 * checkout replaced by small fakes. The search and the list of missed scans are the real ones, so
 * the tests cover the way from a key press to the codes in the toast. A test sets a signal or
 * sends an event through the helpers of drawn(), then awaits cards(), which reads the grid once it
 * has settled.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { OrderToasts } from '../../basket/order-toasts';
import { Checkout } from '../../checkout/checkout';
import { Menu, readMenu } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { pauseFor } from '../../core/requests/pause-for';
import { LineAdding } from '../lines/line-adding';
import { ProductBrowserComponent } from './product-browser.component';

const category = (_id: string, ...products: object[]) => ({ _id, name: _id, products });
const menuOf = (_id: string, ...sub_categories: object[]) => readMenu({ _id, name: _id, sub_categories });
const soup = { _id: 'soup', name: 'Çorba', price: 10, barkod: '8690504012344' };

async function drawn(...lists: Menu[]) {
  const menus = signal<Menu[]>(lists);
  const addToBasket = vi.fn(() => Promise.resolve(true));
  const isPaying = signal(false);
  // Gets the codes each time the toast is shown, and an empty text when it is dismissed.
  const missed = vi.fn();
  const always = { error: (_: string, { codes }: { codes: string }) => missed(codes) };
  TestBed.configureTestingModule({
    providers: [
      { provide: MenuService, useValue: { menus } },
      { provide: LineAdding, useValue: { addToBasket } },
      { provide: OrderToasts, useValue: { always, dismiss: () => missed('') } },
      { provide: Checkout, useValue: { isPaying } },
    ],
  });
  const browser = TestBed.createComponent(ProductBrowserComponent);
  // Only an element in the document can take the focus, and only from there do its key events
  // bubble up to the listener on document.
  document.body.append(browser.nativeElement);
  const all = (selector: string) => [
    ...(browser.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(selector),
  ];
  const cards = async () => {
    await browser.whenStable();
    return all('app-menu-product-card').map((card) => card.textContent);
  };
  // The whole text has to match, so 'Çorba' presses the category and not a card, whose text also
  // has the price.
  const press = (name: string) =>
    all('button')
      .find(({ textContent }) => textContent.trim() === name)!
      .click();
  const search = all('input')[0] as HTMLInputElement;
  const type = (text: string) => {
    search.value = text;
    search.dispatchEvent(new Event('input'));
  };
  const key = (key: string, target: EventTarget = document.body) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  await browser.whenStable();
  return { menus, addToBasket, isPaying, missed, cards, press, search, type, key };
}

it('shows new prices where one is, and the first category when this one is gone', async () => {
  const drinks = menuOf('İçecek', category('Sıcak', { _id: 'tea', name: 'Çay', price: 5 }));
  const { menus, cards, press } = await drawn(
    drinks,
    menuOf('Mutfak', category('Ana'), category('Çorba', soup)),
  );
  expect(await cards()).toEqual(['Çay₺5,00']);
  press('Mutfak');
  expect(await cards()).toEqual([]);
  press('Çorba');
  // The lists are new objects with the same ids, and by these the open menu and category are found
  // again.
  menus.set([drinks, menuOf('Mutfak', category('Ana'), category('Çorba', { ...soup, price: 12 }))]);
  expect(await cards()).toEqual(['Çorba₺12,00']);
  menus.set([drinks]);
  expect(await cards()).toEqual(['Çay₺5,00']);
});

it('takes typing for a search, and Enter for the first thing that it finds', async () => {
  const many = Array.from({ length: 70 }, (_, i) => ({ _id: `${i}`, name: `Tatlı ${i}` }));
  const { cards, press, search, type, key, addToBasket } = await drawn(
    menuOf('a', category('b', soup), category('c', ...many)),
  );
  key('ç');
  expect(document.activeElement).toBe(search);
  // One letter is below the minimum of two, so the grid still shows the open category with its one
  // soup, and Enter has no hit to order.
  type('t');
  expect(await cards()).toHaveLength(1);
  key('Enter', search);
  expect(addToBasket).not.toHaveBeenCalled();
  type('TATLI');
  // All 70 match; the grid begins with 20 and grows by 12, to 32.
  expect(await cards()).toHaveLength(20);
  press('ORDERS_V2.CREATE_PAGE_HC.SHOW_MORE');
  expect(await cards()).toHaveLength(32);
  // Matches number 6 and 60 to 69, eleven in all. Number 6 comes first, as its whole name is the
  // term.
  type('tatli 6');
  key('Enter', search);
  expect(addToBasket).toHaveBeenCalledWith(many[6], expect.anything());
  expect(await cards()).toHaveLength(11);
});

it('is ready for the next scan after an unknown code, and for the next customer once this one pays', async () => {
  const { cards, search, type, key, isPaying } = await drawn(menuOf('a', category('b', soup)));
  type('869001');
  expect(await cards()).toEqual([]);
  key('Enter', search);
  // The six digits that found nothing are selected, so the next scan overwrites them.
  expect([search.selectionStart, search.selectionEnd]).toEqual([0, 6]);
  isPaying.set(true);
  expect(await cards()).toHaveLength(1);
  // The next customer's goods are scanned while the till still books.
  type('çor');
  // The term is emptied when paying begins; its end keeps what was typed since.
  isPaying.set(false);
  await cards();
  expect(search.value).toBe('çor');
});

it('adds only what has the very code that was scanned, and names whatever it did not add', async () => {
  const { search, type, key, addToBasket, missed } = await drawn(menuOf('a', category('b', soup)));
  const scan = async (code: string) => {
    type(code);
    key('Enter', search);
    await pauseFor();
  };
  // These 11 digits are the end of the soup's code. A search would find the soup by them, but a
  // scanned code has to match as a whole.
  await scan('90504012344');
  expect(addToBasket).not.toHaveBeenCalled();
  // A payment takes no more goods.
  addToBasket.mockResolvedValue(false);
  await scan('8690504012344');
  await scan('8690504012344');
  expect(missed).toHaveBeenLastCalledWith('90504012344, 2× 8690504012344');
  addToBasket.mockResolvedValue(true);
  // Takes one of the two misses of this code off the list; the other stays.
  await scan('8690504012344');
  expect(missed).toHaveBeenLastCalledWith('90504012344, 8690504012344');
});
