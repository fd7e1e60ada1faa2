/*
 * Runs the programme against a server bed that logs requests and can be told to fail them, so the
 * tests check what was sent and what guests are offered as well as the programme's own state. Each
 * test starts with a loaded programme without gifts and an empty log. The last test is about the
 * choice lists alone and brings its own menus.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Menu } from '../../core/menus/menu';
import { MenuService } from '../../core/menus/menu.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { LoyaltyApiService } from '../../discounts/loyalty/loyalty-api.service';
import { findChoices, itemChoices } from './item-choices';
import { LoyaltyProgramme } from './loyalty-programme';

let bed: ServerBed;
let programme: LoyaltyProgramme;

/**
 * A function, so that each check reads the settings of that moment and not those from before a
 * change.
 */
const card = () => programme.settings()!.punch;
/**
 * Changes only, in the order they were logged: the path after '/loyalty' and the count in the
 * body, which is undefined where none was sent.
 */
const sent = async () =>
  (await bed.control<{ method: string; path: string; body: Record<string, unknown> }[]>('requests'))
    .filter(({ method }) => method === 'POST')
    .map(({ path, body }) => [path.split('/loyalty')[1], body['count']]);

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  bed = await serverBed();
  programme = TestBed.runInInjectionContext(() => new LoyaltyProgramme());
  await programme.load();
  for (const { _id } of card().campaigns) await programme.removeCampaign(_id);
  // Comes last, or the removals above would count as requests of the test.
  await bed.control('requests', undefined, 'DELETE');
});

afterEach(() => vi.useRealTimers());

it('gives guests the programme that was set up', async () => {
  await TestBed.inject(MenuService).fetchMenus();
  const { category } = itemChoices(TestBed.inject(MenuService).menus());
  const { item } = itemChoices(TestBed.inject(MenuService).menus());
  const id = await programme.addCampaign();
  await programme.addGifts(id, { source: 'item', id: item[0].id });
  const offer = () => TestBed.inject(LoyaltyApiService).getSettings();
  // The gift exists by now, but the card hasn't been switched on in this test, and guests see
  // nothing of it.
  expect((await offer()).gifts).toEqual([]);
  programme.setStamp(card().campaigns[0], 3);
  programme.setCardSize(6);
  // Neither setter is awaited, so this polls until both numbers have arrived, for 3 seconds at
  // most.
  await vi.waitFor(() => expect([card().count, card().campaigns[0].count]).toEqual([6, 3]), 3000);
  await programme.switchCard(true);
  await programme.switchWelcome(true);
  expect(await programme.saveWelcome(40, 'price')).toBe(true);
  expect(await offer()).toEqual({
    stamps: 6,
    gifts: [item[0].label],
    welcome: { isPercent: false, amount: 40 },
  });
  await programme.addItems({ source: 'category', id: category[0].id });
  const { length } = card().items;
  // The same category once more: its products are on the card, so the length stays and the toast
  // says so.
  await programme.addItems({ source: 'category', id: category[0].id });
  expect([card().items.length, bed.toasts.at(-1)]).toEqual([length, 'SETTINGS.LOYALTY.TOASTS.NOTHING_ADDED']);
});

it('saves the stamps of two gifts that were changed one right after the other, each once', async () => {
  const ids = [await programme.addCampaign(), await programme.addCampaign()];
  await bed.control('requests', undefined, 'DELETE');
  const [first, second] = ids.map((id) => card().campaigns.find(({ _id }) => _id === id)!);
  programme.setStamp(first, 3);
  programme.setStamp(first, 4);
  programme.leaveGift(first._id);
  programme.setStamp(second, 2);
  // The gift with 2 stamps is listed first, while the requests below keep the order of the
  // changes, 4 before 2.
  await vi.waitFor(() => expect(card().campaigns.map(({ count }) => count)).toEqual([2, 4]), 3000);
  // The 3 was overtaken by the 4 before it was sent, and going on to the second gift didn't lose
  // the first one's change.
  expect(await sent()).toEqual([
    ['/campaign/count', 4],
    ['/campaign/count', 2],
  ]);
  // The second gift has 2 already, so this is reported as a duplicate.
  programme.setStamp(first, 2);
  expect(programme.wrongStampOf(first)).toBe('SETTINGS.LOYALTY.ERRORS.DUPLICATE_CAMPAIGN_COUNT');
  programme.setCardSize(1);
  // The 1 comes out as 4, the stamps last saved for the first gift, not the 2 that was just found
  // wrong.
  expect(programme.cardSize()).toBe(4);
});

// Too little, too much, a fraction and no number at all; the empty list of requests shows that
// they are turned down before anything is sent.
it.each([
  [0, 'percent'],
  [101, 'percent'],
  [100_001, 'price'],
  [12.5, 'price'],
  [NaN, 'percent'],
] as const)('does not save a discount of %d %s', async (amount, type) => {
  expect(await programme.saveWelcome(amount, type)).toBe(false);
  expect([await sent(), bed.toasts.at(-1)]).toEqual([[], 'SETTINGS.LOYALTY.ERRORS.INVALID_WELCOME_AMOUNT']);
});

// In both cases the programme gets no proper answer. What decides is whether the server took the
// change: then the switch has moved and the toast says saved, otherwise it stays and the toast
// tells of the network.
it.each([
  ['when only the answer got lost', 'lose-answer', true],
  ['never when the request did, though the server lists the products in another order', 'refuse', false],
])('says that a change is saved %s', async (_, kind, isSaved) => {
  await TestBed.inject(MenuService).fetchMenus();
  const { category } = itemChoices(TestBed.inject(MenuService).menus());
  await programme.addItems({ source: 'category', id: category[0].id });
  // Read instead of assumed, since the setup removes gifts but doesn't touch this switch.
  const before = card().active;
  await bed.control('faults', { method: 'POST', path: '/loyalty/punch/active', kind });
  await programme.switchCard(!before);
  expect([card().active !== before, bed.toasts.at(-1)]).toEqual([
    isSaved,
    isSaved ? 'SETTINGS.LOYALTY.TOASTS.SAVED' : 'ERRORS.NETWORK',
  ]);
});

it('finds products once, and whole menus only when the server knows them', () => {
  // 24 hex digits pass for an id the server has stored; 'new' below does not.
  const id = 'a'.repeat(24);
  const category = (_id: string, ...names: string[]) => ({
    _id,
    name: 'Sıcak',
    products: names.map((name) => ({ _id: name.toLowerCase(), name })),
  });
  // 'Çay' and 'ÇAY' get the same id, so the first name stands for both. 'Su' is found although its
  // menu isn't stored, but that menu and its category are not offered.
  const menus = [
    { _id: id, name: 'İçecek', sub_categories: [category('b'.repeat(24), 'Çay', 'ÇAY', 'Ihlamur')] },
    { _id: 'new', name: 'Yeni', sub_categories: [category('c'.repeat(24), 'Su')] },
  ] as Menu[];
  const lists = itemChoices(menus);
  const labels = (list: keyof typeof lists, term: string, excluded: string[] = []) =>
    findChoices(lists[list], term, new Set(excluded)).map(({ label }) => label);
  expect(labels('item', '')).toEqual(['Çay', 'Ihlamur', 'Su']);
  expect(labels('item', ' ıHLA ')).toEqual(['Ihlamur']);
  expect(labels('item', '', ['su'])).toEqual(['Çay', 'Ihlamur']);
  expect([labels('category', 'içecek'), labels('menu', '')]).toEqual([['İçecek / Sıcak'], ['İçecek']]);
});
