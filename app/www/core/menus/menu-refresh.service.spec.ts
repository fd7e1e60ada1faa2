/*
 * Drives the refresh service together with the real menu service, while the server's `get`, the
 * toasts, the basket count and the clock are under the test's control. Each test starts with a
 * session, the menu 'old' already loaded and 'new' as the next answer, so `shown()` tells whether
 * a refresh has happened. `readings` counts requests for menus, not those for the version.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { NoAnswer, ServerCalls } from '../requests/server-calls';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { Menu } from './menu';
import { MenuRefreshService } from './menu-refresh.service';
import { MenuService } from './menu.service';
import { OPEN_BASKET_LINES } from './open-basket-lines';

const menu = (name: string): Menu => ({ _id: name, name, sub_categories: [] });
const basketLines = signal(0);
const [success, error, warning] = [vi.fn(), vi.fn(), vi.fn()];
/** What the server answers next; after that the last answer again. */
let answers: (readonly Menu[] | Error)[];
let readings: number;
let serverVersion: string;
let menus: MenuService;
let refresh: MenuRefreshService;

beforeEach(async () => {
  // The clock is replaced before the services exist, so that the pauses they start run on the fake
  // one.
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  basketLines.set(0);
  TestBed.configureTestingModule({
    providers: [
      { provide: OPEN_BASKET_LINES, useValue: basketLines },
      { provide: Toasts, useValue: { success, error, warning } },
    ],
  });
  const user = { email: 'o@demo.test', access_token: 't', rest: { _id: 'r1' } };
  TestBed.inject(TokenStorageService).beginSession(user);
  // The reader that callers pass to `get` is not run here, so the answers must already have the
  // shape of `Menu`.
  vi.spyOn(TestBed.inject(ServerCalls), 'get').mockImplementation(async (url) => {
    if (url === environment.menu_version_url) return serverVersion as never;
    readings++;
    // The last answer is never shifted out: a single `lost` fails every attempt until the test
    // sets other answers.
    const answer = answers.length > 1 ? answers.shift()! : answers[0];
    if (answer instanceof Error) throw answer;
    return answer as never;
  });
  menus = TestBed.inject(MenuService);
  answers = [[menu('old')]];
  await menus.fetchMenus();
  answers = [[menu('new')]];
  // The load of 'old' went through the same mock, so counting begins only after it.
  readings = 0;
  refresh = TestBed.inject(MenuRefreshService);
  // Runs the effect on the basket once. Nothing is wanted yet, so it asks for nothing.
  TestBed.tick();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // These mocks are shared by all tests, and calls left from one would count in the next.
  for (const toast of [success, error, warning]) toast.mockClear();
});

const lost = new NoAnswer({}, new Error('lost'));
const shown = () => menus.getMenusValue().map(({ name }) => name);

it('waits for the last change, and for the basket to be empty', async () => {
  basketLines.set(2);
  refresh.menuUpdated({ version: 42 });
  await vi.advanceTimersByTimeAsync(3000);
  refresh.menuUpdated({ version: 43 });
  // Notices without a version neither replace the waiting 43 nor start the 4 seconds again.
  refresh.menuUpdated({});
  refresh.menuUpdated(null);
  // The wait for 43 ends 4 seconds after its notice, but two basket lines are open: the version
  // stays wanted, without a timer.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shown()).toEqual(['old']);

  basketLines.set(0);
  TestBed.tick();
  // The success toast waits for a frame and then a timeout, which 20 ms of the fake clock cover.
  await vi.advanceTimersByTimeAsync(20);
  expect(shown()).toEqual(['new']);
  expect(localStorage.getItem('menu_version')).toBe('43');
  expect(readings).toBe(1);
  expect(success).toHaveBeenCalledOnce();
});

it('goes on selling from the old menus until the new ones arrive', async () => {
  answers = [lost, [menu('new')]];
  refresh.menuUpdated({ version: '42' });
  await vi.advanceTimersByTimeAsync(4000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['old'], null]);
  expect(success).not.toHaveBeenCalled();
  // The retry comes 3 seconds after the failure, well within these 15. The version is noted only
  // once its menus have arrived, so a failed attempt leaves none stored.
  await vi.advanceTimersByTimeAsync(15_000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['new'], '42']);
});

it('keeps its menus when the server suddenly has none', async () => {
  answers = [[]];
  refresh.menuUpdated({ version: '42' });
  await vi.advanceTimersByTimeAsync(4000);
  expect([shown(), localStorage.getItem('menu_version')]).toEqual([['old'], null]);
  // A refresh in the background passes `ownToast` when menus are there, which keeps the warning
  // about an empty answer quiet.
  expect([success, warning].flatMap(({ mock }) => mock.calls)).toEqual([]);
  // Whoever asked by hand reads what became of it.
  await expect(menus.fetchMenus()).rejects.toThrow();
  expect([shown(), warning.mock.calls.length]).toEqual([['old'], 1]);
});

it('asks for the first menus until they are there, also at an open table, and complains once', async () => {
  refresh.sessionEnded();
  expect([shown(), menus.state()]).toEqual([[], 'awaited']);
  answers = [lost];
  // An open basket holds back a refresh only while there are menus to sell from, and
  // `sessionEnded` has just emptied them.
  basketLines.set(1);
  refresh.sessionStarted();
  const readingsAfter = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return readings;
  };
  // Seconds before each attempt: the first comes at once, then the pause doubles from 3 to 48, and
  // 96 is cut to 60.
  const pauses = [0, 3, 6, 12, 24, 48, 60, 60];
  for (const [i, pause] of pauses.entries()) expect(await readingsAfter(pause)).toBe(i + 1);
  // The first attempt leaves the complaint to the menu service. Later ones find the pause above
  // its starting value and pass `ownToast`.
  expect([menus.state(), error.mock.calls.length]).toEqual(['missing', 1]);
  answers = [[menu('new')]];
  await readingsAfter(60);
  expect([shown(), menus.state()]).toEqual([['new'], 'known']);
  expect(await readingsAfter(300)).toBe(pauses.length + 1);
});

// The columns are the version stored on the device, the server's answer, the version stored
// afterwards and the number of menu loads.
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
  expect(readings).toBe(reloads);
});

it('brings the favourites into the menus, or takes them out, when any till has decided so', async () => {
  const decide = (isWanted: unknown) => {
    const settings = { favori_urunler_hep_gozuksun: isWanted };
    TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });
    refresh.accountChanged();
  };
  // The first call only notes how things stand, the second finds no difference, and the third asks
  // for the menus at once, without a version and so without a toast.
  for (const isWanted of [undefined, false, true]) decide(isWanted);
  await vi.advanceTimersByTimeAsync(0);
  expect([shown(), readings]).toEqual([['new'], 1]);
  expect(success).not.toHaveBeenCalled();
});

it('fetches what it has missed, also when another window of the till has fetched that for itself', async () => {
  localStorage.setItem('menu_version', (serverVersion = '6'));
  await refresh.connected();
  // The device already notes 7, but this window still holds the menus of 6. Comparing the server
  // with the stored value would find no difference and leave 'old' on the screen.
  localStorage.setItem('menu_version', (serverVersion = '7'));
  await refresh.connected();
  await vi.advanceTimersByTimeAsync(4000);
  expect(shown()).toEqual(['new']);
});
