/*
 * Checks who may let a file change the menu, and how the menu service tells a business without
 * products from a server in trouble. The guard runs against a session bed whose menu request is
 * replaced, so each case picks the member, the answer and the expected result: true, or the
 * address to go to instead.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { readMenu } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { environment } from '../../core/requests/environment';
import { NoAnswer, Refusal, ServerCalls } from '../../core/requests/server-calls';
import { owner, sessionBed } from '../../core/session/testing/session-bed';
import { menuImportGuard } from './menu-import-guard';

const soup = readMenu({ _id: 'm', sub_categories: [{ _id: 'c', products: [{ _id: 'soup' }] }] });
/**
 * It has a category but no product, so a menu that exists can still sell nothing.
 */
const emptyMenu = readMenu({ _id: 'm', sub_categories: [{ _id: 'c' }] });
const withRight = { email: 'Ayşe', menu_duzenle: true };

// Without a member, only a menu known to be empty lets the file in; a failed or refused question
// counts like a menu with products. A member is judged by the right to change the menu, even when
// the server gives no answer.
it.each([
  ['a new business, before anybody has a PIN', null, [emptyMenu], true],
  ['a locked till of a business that sells something', null, [soup], '/login/personel'],
  ['a locked till that does not know what is sold', null, new NoAnswer(), '/login/personel'],
  [
    'a locked till whose question is refused',
    null,
    new Refusal({ message: 'Too many requests' }),
    '/login/personel',
  ],
  ['somebody who may change the menu', withRight, new NoAnswer(), true],
  ['somebody who may not', { email: 'Can' }, [soup], '/orders/table'],
])('lets a file change the menu, or not: %s', async (_, member, menus, allowed) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { store } = sessionBed(owner);
  store.setPersonnel(member);
  vi.spyOn(TestBed.inject(ServerCalls), 'get').mockImplementation(async (url) => {
    expect(url).toBe(environment.get_menu_url);
    // Errors and menus share one column of the table; an error is thrown, as a failed request
    // would do.
    if (menus instanceof Error) throw menus;
    return menus as never;
  });
  const answer = TestBed.runInInjectionContext(() => menuImportGuard({} as never, {} as never));
  expect(await answer).toBe(allowed);
});

it('takes an empty answer for a server in trouble where products were known before', async () => {
  const { store } = sessionBed(owner);
  // Each fetch takes the next answer: a menu with soup, no menus at all, then a menu without
  // products.
  const [menus, answers] = [TestBed.inject(MenuService), [[soup], [], [emptyMenu]]];
  vi.spyOn(TestBed.inject(ServerCalls), 'get').mockImplementation(async () => answers.shift() as never);
  await menus.fetchMenus();
  // The next day, another member of the staff.
  menus.forget();
  await menus.fetchMenus();
  // Forgetting the menus doesn't forget that this business had products, so the empty list isn't
  // believed.
  expect(menus.sellsNothing()).toBe(false);
  store.setRest({ _id: 'another' });
  // The business changes in both places, the restaurant and the user's rest_id. What was known of
  // the first one no longer counts, and the empty menu is believed.
  store.setUser({ ...store.getUser()!, rest_id: 'another' });
  await menus.fetchMenus();
  expect(menus.sellsNothing()).toBe(true);
});
