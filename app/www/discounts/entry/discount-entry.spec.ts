/*
 * Drives the discount window as a person would, through buttons and keys in the page, and compares
 * what the window promises with what the server then keeps. Before each test a free desk gets two
 * portions of 118, so the figures of an ordinary table start from 236. A usual round is `open`,
 * `tap` and `closes`, after which `onCheck` asks the server for the result. Translated texts
 * appear as their keys, so buttons are found by names such as `APPLY_PERCENT`, and reasons by
 * their own words. The tests share `desk`, which is replaced where a platform's order takes its
 * place.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CheckDiscount } from '../../basket/check-discount';
import { CheckTotals } from '../../basket/check-totals';
import { Desk } from '../../checks/desk';
import { getPartialPayableUnitItems } from '../../checks/payable-units';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { DiscountEntry } from './discount-entry';
import { ReztoranService } from './reztoran.service';

let bed: ServerBed;
let tables: TableService;
let desk: Desk;
let entry: DiscountEntry;

/**
 * An exemption alone: with a value of 0 nothing but the VAT goes, so the two portions cost 200
 * instead of 236.
 */
const noVat = { category: 'diplomatik', type: 'percentage', value: 0, amount: 0, reason: null } as const;
/**
 * The price includes its VAT: 118 is 100 plus 18 percent. Two portions therefore hold 36 of VAT,
 * which explains the totals under an exemption.
 */
const food = { _id: 'food', name: 'Pide', price: 118, kdv: 18, count: 1 };

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  bed = await serverBed();
  bed.set({ reztoran_entegrasyon: true });
  tables = TestBed.inject(TableService);
  entry = TestBed.inject(DiscountEntry);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  // The order is created anew, so the desk must have status 0. If none has it, the destructuring
  // throws and the test ends here.
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = [
    { ...food, unique_id: 'a' },
    { ...food, unique_id: 'b' },
  ];
  await bed.ask('/order/create', { desk_id: _id, items });
  // The desk is selected only once its order exists, because the window reads the selected desk.
  desk = (await tables.setSelectedTable(_id))!;
});

/**
 * A window that is on its way out still stands in the page for a moment. Counting it would let a
 * test go on tapping in the wrong one.
 */
const windows = () => [...document.querySelectorAll('.app-window:not(.window-leaving)')];
/**
 * The last window is the one on top. Runs of white space become one blank, so that texts can be
 * compared across elements, and without a window the text is empty.
 */
const shown = () => windows().at(-1)?.textContent.replace(/\s+/g, ' ') ?? '';
/**
 * Gives the figure as it is printed, such as 188,80 with a comma, or undefined while no new total
 * is in sight.
 */
const newTotal = () => /NEW_TOTAL ?₺([\d.,]+)/.exec(shown())?.[1];

async function open(): Promise<void> {
  await vi.waitFor(() => expect(windows()).toEqual([]));
  // Not awaited, because the promise settles only when the window closes, and the test still has
  // to work in it.
  void entry.openDiscountModal();
  // The reasons of the business are there as soon as the window is.
  await vi.waitFor(() => expect(shown()).toContain('Memnuniyetsizlik'));
}

/** Taps what is named so; a text of digits is typed. */
async function tap(...names: string[]): Promise<void> {
  for (const name of names) {
    // Part of the text is enough, so `APPLY_` finds whichever apply button is there. The first
    // match in the page's order wins.
    const isNamed = ({ textContent }: HTMLButtonElement) => textContent.includes(name);
    // One that still works on the last tap takes no other.
    const free = 'button:enabled:not([aria-disabled=true])';
    // Looked up again on each attempt, since a render may replace the button or enable it later.
    const button = () => [...windows().at(-1)!.querySelectorAll<HTMLButtonElement>(free)].find(isNamed);
    // A text of digits goes key by key: 150 becomes 1, 5 and 0. A name such as %20 has a sign in
    // it and is therefore a button.
    if (/^\d+$/.test(name)) press(...name);
    else (await vi.waitFor(() => button() ?? expect.fail(`Nobody can tap ${name}`))).click();
    // Lets pending work run before the next tap, which may need a button that this one brings.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

/**
 * The keys go to the body and not to a field, so the window has to listen beyond its own inputs.
 * Named keys such as Backspace and Escape work as well.
 */
function press(...keys: string[]): void {
  for (const key of keys)
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
}

const closes = () => vi.waitFor(() => expect(windows()).toEqual([]));
/**
 * Asks the server afresh, so a result that exists only in the window or in the selected desk does
 * not pass.
 */
const onCheck = async () => (await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`)).adisyon;

it('shows the new total with every key, and takes none that would make no sense', async () => {
  await open();
  const totals = [];
  // 20 percent of 236 leaves 188,80. Then 5 leaves 224,20, 50 leaves 118, and 500 is refused, so
  // 118 stands. After the tab is tapped again, 10 counts as 10 and not as 5010.
  const keys = ['%20', '5', '0', '0', 'MODE_PERCENT', '10', 'MODE_AMOUNT', '36', '9', 'MODE_NEW_TOTAL', '1'];
  for (const key of [...keys, '50', '0']) {
    await tap(key);
    totals.push(newTotal());
  }
  // Whoever taps the chosen tab begins anew.
  const rate = ['188,80', '224,20', '118,00', '118,00', '118,00', '212,40'];
  // Taking off 36 leaves 200, and 369 would be more than the check, so the 9 is refused. As a new
  // total 1 grows to 150, while 1500 is refused for the same reason.
  const amount = ['236,00', '200,00', '200,00'];
  expect(totals).toEqual([...rate, ...amount, '236,00', '1,00', '150,00', '150,00']);
});

it('reopens with the total in force, and leaves it as it is when only the reason is corrected', async () => {
  await open();
  // The exemption takes 36 off 236, and a new total of 150 takes another 50 off the remaining 200.
  // That 50 is the amount expected on the check below.
  await tap('SPECIAL', 'DIPLOMATIK', 'ADD_RATE', 'MODE_NEW_TOTAL', '150', 'Esnaf indirimi', 'APPLY_AMOUNT');
  await closes();
  await vi.waitFor(() => expect(TestBed.inject(CheckTotals).remainingTotal()).toBe(150));
  await open();
  expect([newTotal(), shown().includes('₺150 ')]).toEqual(['150,00', true]);
  // Whoever types means another total, not more digits of this one.
  await tap('9');
  expect(newTotal()).toBe('9,00');
  press('Backspace');
  await tap('150');
  await tap('Memnuniyetsizlik', 'APPLY_AMOUNT');
  await closes();
  expect(await onCheck()).toMatchObject({
    total_price: 150,
    discount: { amount: 50, why: 'Memnuniyetsizlik' },
    diplomatik_discount: { type: 'diplomatik' },
  });

  // Without the exemption the guest still pays what she was told.
  await open();
  await tap('SPECIAL', 'DIPLOMATIK');
  expect(newTotal()).toBe('150,00');
  // A discount is still in the draft, so this removes the exemption alone. The next round has no
  // exemption to give up and removes the discount itself.
  await tap('DISCOUNT.REMOVE');
  await closes();
  expect(await onCheck()).toMatchObject({ total_price: 150, diplomatik_discount: null });
  await open();
  await tap('DISCOUNT.REMOVE');
  await closes();
  expect(await onCheck()).toMatchObject({ total_price: 236, discount: null });
});

it('makes the check what the window shows when the percentage goes and the exemption comes', async () => {
  await open();
  await tap('%10', 'Esnaf indirimi', 'APPLY_PERCENT');
  await closes();
  await open();
  // Two strokes delete the 1 and the 0 of the 10 percent in force, which leaves no discount beside
  // the exemption.
  press('Backspace', 'Backspace');
  await tap('SPECIAL', 'TEVKIFAT');
  // 18 of the 36 VAT go: 236 − 18 = 218. Had the 10 percent stayed, the total would be lower.
  expect(newTotal()).toBe('218,00');
  await tap('APPLY_TEVKIFAT');
  await closes();
  expect(await onCheck()).toMatchObject({ total_price: 218, discount: null });
});

it('stays with what was typed when a manager says no, or the server', async () => {
  bed.set({ cancel_send_notice: true });
  await bed.control('manager', { answer: 'nothing' });
  await open();
  await tap('%10', 'Esnaf indirimi', 'APPLY_PERCENT');
  // The second window is the one that asks the manager. It names what would be taken off, 10
  // percent of 236.
  await vi.waitFor(() => expect(windows()).toHaveLength(2));
  expect(shown()).toContain('−₺23,60');
  press('Escape');
  await vi.waitFor(() => expect(windows()).toHaveLength(1));
  expect(newTotal()).toBe('212,40');

  bed.set({ cancel_send_notice: false });
  const no = { status: false, message: 'Yetki yok' };
  // The refusal comes with HTTP status 200 and `status: false` in the body, so the app has to read
  // the body to notice it. The next attempt goes through.
  await bed.control('faults', { method: 'POST', path: '/order/iskonto_yap', status: 200, body: no });
  await tap('APPLY_PERCENT');
  await vi.waitFor(() => expect(bed.toasts).toContain('Yetki yok'));
  expect(newTotal()).toBe('212,40');
  await tap('APPLY_PERCENT');
  await closes();
  expect((await onCheck()).total_price).toBe(212.4);
});

it('waits for a guest’s card, asks for another code after a no, and tells of one that comes too late', async () => {
  const answer = (said: object) =>
    TestBed.inject(ReztoranService).hear({ desk_id: desk._id, type: 'discount', ...said });
  const send = async (code: string) => {
    const field = windows()[0].querySelector('input')!;
    field.value = code;
    field.dispatchEvent(new Event('input'));
    // The button is enabled only after the typed code has reached the draft, and a tap before that
    // would find nothing.
    await vi.waitFor(() => expect(windows()[0].querySelector('.btn-primary:disabled')).toBeNull());
    await tap('APPLY_REZTORAN');
  };
  // The platform takes the codes and leaves the word to this test.
  const silence = { method: 'POST', path: '/reztoran/apply_desk_loyalty', status: 200, times: 4 };
  await bed.control('faults', { ...silence, body: { status: true } });
  await open();
  await tap('SPECIAL', 'REZTORAN', 'Gold kart');
  await send('A1');
  expect(shown()).toContain('REZTORAN_WAITING_TITLE');
  answer({ durum: 'bekliyor' });
  // An answer for another desk becomes a toast and leaves this window waiting.
  answer({ desk_id: 'another', durum: 'uygulandi', bahane: 'Gold' });
  expect(bed.toasts).toContain('NOTIFICATIONS.GLOBAL_SOCKET.REZTORAN_DISCOUNT_APPLIED');
  answer({ durum: 'reddedildi', message: 'Süresi dolmuş' });
  await vi.waitFor(() => expect(shown()).toContain('“Süresi dolmuş”'));
  await tap('REZTORAN_RETRY');
  await whileTimeFlies(async () => {
    await send('A2');
    await vi.waitFor(() => expect(shown()).toContain('REZTORAN_TIMEOUT_TITLE'), 40_000);
  });
  // The window has already given up hope, yet a late yes still counts: 20 percent off 236 is
  // 188,80. The short interval catches this figure before the window closes by itself.
  answer({ durum: 'uygulandi', bahane: 'Gold', yuzde: 20 });
  await vi.waitFor(() => expect(newTotal()).toBe('188,80'), { interval: 5, timeout: 10_000 });
  await closes();

  await TestBed.inject(CheckDiscount).applyDiscountIntent(noVat);
  const late = { durum: 'reddedildi', message: 'Süresi dolmuş' };
  const told = ['Süresi dolmuş', 'NOTIFICATIONS.GLOBAL_SOCKET.REZTORAN_DISCOUNT_APPLIED'];
  for (const [i, said] of [late, { durum: 'uygulandi', bahane: 'Gold' }].entries()) {
    await open();
    await tap('SPECIAL', 'REZTORAN', 'Gold kart');
    expect(newTotal()).toBe('200,00');
    await send('A3');
    await tap('CLOSE');
    await closes();
    answer(said);
    // The first toast belongs to the other desk. The refusal seen inside the open window has added
    // none, so only the two late answers may follow.
    await vi.waitFor(() => expect(bed.toasts.slice(1)).toEqual(told.slice(0, i + 1)));
  }
});

it('takes something off only what was added to a platform’s order', async () => {
  const order = { platform: 'trendyol', order: [[1, 'Ayran']], discount: 10 };
  const { _id } = await bed.control<Desk>('platforms/order', order);
  await tables.setSelectedTable(_id);
  void entry.openDiscountModal();
  // While the order holds nothing but the platform's own lines, no window opens and a toast says
  // why.
  await vi.waitFor(() => expect(bed.toasts).toEqual(['ORDERS_V2.ONLINE_CLOSE.NO_DISCOUNT']));
  await bed.ask('/order/items', { desk_id: _id, items: [{ ...food, unique_id: 'c' }] });
  await tables.refreshSelectedTable();
  const left = () => TestBed.inject(CheckTotals).remainingTotal();
  expect(left()).toBe(118);
  await open();
  await tap('%50', 'Esnaf indirimi', 'APPLY_PERCENT');
  await closes();
  // Half of the added 118. Clearing it afterwards restores 118 and leaves the platform's own
  // discount of 10 on the check.
  expect(left()).toBe(59);
  expect(await TestBed.inject(CheckDiscount).clearDiscount()).toBe(true);
  desk = (await tables.getTable(_id))!;
  expect([left(), desk.adisyon.discount?.amount]).toEqual([118, 10]);
});

it.each([
  ['a table', 0],
  ['a table of a platform’s order', 10],
])('takes back on %s what was given before a treat, and gives nothing beside it', async (_, ofPlatform) => {
  if (ofPlatform) {
    const order = { platform: 'trendyol', order: [[1, 'Ayran']], discount: ofPlatform };
    const { _id } = await bed.control<Desk>('platforms/order', order);
    const items = ['a', 'b'].map((unique_id) => ({ ...food, unique_id }));
    await bed.ask('/order/items', { desk_id: _id, items });
    desk = (await tables.setSelectedTable(_id))!;
  }
  const discount = TestBed.inject(CheckDiscount);
  await open();
  await tap('%10', 'Esnaf indirimi', 'APPLY_PERCENT');
  await closes();
  bed.set({ adisyonda_ikram_urun_varsa_iskonto_engelle: true });
  // The treat comes after the discount, so the check now has both, which the setting forbids for
  // anything new.
  await bed.ask(`/order/desks/${desk._id}/items/b/ikram`, {});
  await tables.refreshSelectedTable();
  await open();
  await tap('9', 'APPLY_');
  await vi.waitFor(() => expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.DISCOUNT_BLOCKED_BY_IKRAM']));
  // The controls stay in sight for the sake of removal although nothing may be given. Once the old
  // discount is gone, they disappear too.
  expect([discount.canShowDiscountControls(), discount.canGive()]).toEqual([true, false]);
  await tap('DISCOUNT.REMOVE');
  await closes();
  // An ordinary check ends without a discount, which counts as 0, and a platform's order keeps its
  // 10.
  expect((await onCheck()).discount?.amount ?? 0).toBe(ofPlatform);
  expect([TestBed.inject(CheckTotals).remainingTotal(), discount.canShowDiscountControls()]).toEqual([
    118,
    false,
  ]);
});

it('gives one guest a discount that the others do not get', async () => {
  const [unit] = getPartialPayableUnitItems(desk.adisyon);
  const asked = entry.openPartialDiscountModal(desk.name, [unit], null);
  await vi.waitFor(() => expect(shown()).toContain('Memnuniyetsizlik'));
  await tap('%50', 'Memnuniyetsizlik', 'APPLY_PERCENT');
  const discount = await asked;
  expect(discount).toMatchObject({ type: 'percentage', value: 50, amount: 59, reason: 'Memnuniyetsizlik' });
  const again = entry.openPartialDiscountModal(desk.name, [unit], discount);
  await vi.waitFor(() => expect(newTotal()).toBe('59,00'));
  TestBed.inject(Dialogs).closeAll();
  // Closing without a change must give back the very same object, hence `toBe` and not a
  // comparison of contents.
  expect(await again).toBe(discount);
});
