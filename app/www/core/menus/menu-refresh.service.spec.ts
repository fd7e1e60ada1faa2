import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { Menu } from './menu';
import { MenuRefreshService } from './menu-refresh.service';
import { MenuService } from './menu.service';
import { OPEN_BASKET_LINES } from './open-basket-lines';

const menu = (name: string): Menu => ({ _id: name, name, sub_categories: [] });
const basketLines = signal(0);
const success = vi.fn();
let served: Menu[];
let serverVersion: string;
let menus: MenuService;
let refresh: MenuRefreshService;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.setItem('access_token', 't');
  basketLines.set(0);
  served = [menu('new')];
  TestBed.configureTestingModule({
    providers: [
      { provide: OPEN_BASKET_LINES, useValue: basketLines },
      { provide: Toasts, useValue: { success } },
    ],
  });
  menus = TestBed.inject(MenuService);
  menus.updateMenus([menu('old')]);
  vi.spyOn(menus, 'fetchMenuVersion').mockImplementation(async () => serverVersion);
  vi.spyOn(menus, 'fetchMenus').mockImplementation(async () => {
    menus.updateMenus(served);
    return served;
  });
  refresh = TestBed.inject(MenuRefreshService);
  TestBed.tick();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  success.mockClear();
});

const shown = () => menus.getMenusValue().map(({ name }) => name);

it('waits for the last change, and for the basket to be empty', async () => {
  basketLines.set(2);
  refresh.menuUpdated({ version: 42 });
  await vi.advanceTimersByTimeAsync(3000);
  refresh.menuUpdated({ version: 43 });
  refresh.menuUpdated({});
  refresh.menuUpdated(null);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shown()).toEqual(['old']);

  basketLines.set(0);
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(['new']);
  expect(localStorage.getItem('menu_version')).toBe('43');
  expect(menus.fetchMenus).toHaveBeenCalledOnce();
  expect(success).toHaveBeenCalledOnce();
});

it('goes on selling from the old menus until the new ones arrive', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.mocked(menus.fetchMenus).mockRejectedValueOnce(new Error('lost'));
  refresh.menuUpdated({ version: '42' });
  await vi.advanceTimersByTimeAsync(4000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['old'], null]);
  expect(success).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(15_000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['new'], '42']);
});

it('keeps its menus when the server suddenly has none', async () => {
  served = [];
  refresh.menuUpdated({ version: '42' });
  await vi.advanceTimersByTimeAsync(4000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['old'], null]);
  expect(success).not.toHaveBeenCalled();
});

it.each([
  ['a till that has never heard of versions keeps the menus just loaded', null, '7', '7', 0],
  ['a change missed while offline is fetched', '6', '7', '7', 1],
  ['nothing changed', '7', '7', '7', 0],
  ['a server that gives no version changes nothing', '7', '', '7', 0],
])('after a connection: %s', async (_, known, current, stored, reloads) => {
  if (known) localStorage.setItem('menu_version', known);
  serverVersion = current;
  await refresh.connected();
  await vi.advanceTimersByTimeAsync(4000);
  expect(localStorage.getItem('menu_version')).toBe(stored);
  expect(menus.fetchMenus).toHaveBeenCalledTimes(reloads);
});

it('brings the favourites into the menus, or takes them out, when any till has decided so', async () => {
  const decide = (isWanted: unknown) => {
    const settings = { favori_urunler_hep_gozuksun: isWanted };
    TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });
    refresh.accountChanged();
  };
  for (const isWanted of [undefined, false, true]) decide(isWanted);
  await vi.advanceTimersByTimeAsync(0);
  expect([shown(), vi.mocked(menus.fetchMenus).mock.calls.length]).toEqual([['new'], 1]);
  expect(success).not.toHaveBeenCalled();
});

it('fetches what it has missed, also when another window of the till has fetched that for itself', async () => {
  localStorage.setItem('menu_version', (serverVersion = '6'));
  await refresh.connected();
  localStorage.setItem('menu_version', (serverVersion = '7'));
  await refresh.connected();
  await vi.advanceTimersByTimeAsync(4000);
  expect(shown()).toEqual(['new']);
});
