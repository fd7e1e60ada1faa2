/*
 * Follows a guest at a table from the chip and its dialog through the real services to a test
 * server, where faults can be ordered for a single path. Before each test a table gets an order
 * and is selected, and the chip is put on the page. The tests then act through the service, the
 * buttons or straight on the server, and check the page, the totals and the toasts. Much of the
 * page changes only after a request, hence the many waits.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { CheckTotals } from '../../basket/check-totals';
import { Desk } from '../../checks/desk';
import { MenuService } from '../../core/menus/menu.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { OrderSending } from '../../sending/order-sending';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { DeskLoyalty } from './desk-loyalty';
import { LoyaltyChipComponent } from './loyalty-chip.component';
import { LoyaltyCustomer, shortName } from './loyalty-customer';
import { LoyaltyCustomerModalComponent } from './loyalty-customer-modal.component';

let bed: ServerBed;
let tables: TableService;
let loyalty: DeskLoyalty;
let desk: Desk;
let chip: ComponentFixture<LoyaltyChipComponent>;

/**
 * The server has a guest for this number, with a name, a stamp count of 1/8 and a gift.
 */
const known = '5325550132';

// The steps build on each other: the programme is switched on before the services are created, and
// the order exists before its table is selected, so the selected desk already carries it.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  bed.set({ loyalty: true });
  tables = TestBed.inject(TableService);
  loyalty = TestBed.inject(DeskLoyalty);
  await TestBed.inject(MenuService).fetchMenus();
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  // One item of 100, the sum against which the totals in the tests are measured.
  await bed.ask('/order/create', {
    desk_id: _id,
    items: [{ _id: 'x', name: 'Pide', price: 100, unique_id: 'a', count: 1 }],
  });
  desk = (await tables.setSelectedTable(_id))!;
  chip = TestBed.createComponent(LoyaltyChipComponent);
  // The tests search the whole document, so the chip has to be in it.
  document.body.append(chip.nativeElement);
  // The chip only reports that it was pressed; the test plays the parent and opens the dialog.
  chip.componentInstance.pressed.subscribe(
    () => void TestBed.inject(Dialogs).open(LoyaltyCustomerModalComponent, { desk }),
  );
});

/**
 * Runs of white space become one blank, or the line breaks of a template would spoil the
 * comparison.
 */
const shown = () => document.body.textContent.replace(/\s+/g, ' ');
/**
 * Goes past the service, as another device would, so the page learns of it only when the table is
 * refreshed.
 */
const elsewhere = (tel: string, fields = {}) =>
  bed.ask('/loyalty/desk/customer', { desk_id: desk._id, tel, ...fields });

/**
 * Takes the first enabled button that contains the text, in document order. If there is none the
 * test fails here, so wait for a dialog's words before tapping in it.
 */
async function tap(name: string): Promise<void> {
  await chip.whenStable();
  const buttons = [...document.querySelectorAll<HTMLElement>('button:enabled')];
  buttons.find(({ textContent }) => textContent.includes(name))!.click();
}

// The gift travels as a basket item with its prize's id and a price of 0.01. It counts as taken
// while in the basket, and after sending the server offers it no more.
it('greets a guest by telephone, and puts her gift on the table once', async () => {
  expect(await loyalty.attach(desk, known)).toBe(true);
  await vi.waitFor(() => expect(shown()).toContain('Ece K.· 1/8'));
  await tap('Ece K.');
  await vi.waitFor(() => expect(shown()).toContain('Türk Kahvesi'));
  await tap('Türk Kahvesi');
  const [gift] = TestBed.inject(BasketService).unsentItems();
  expect(gift).toMatchObject({ name: 'Türk Kahvesi', price: 0.01, prize_id: 'prize-ece' });
  expect([...loyalty.prizesInBasket()]).toEqual(['prize-ece']);
  expect(await TestBed.inject(OrderSending).send(desk)).toBe('sent');
  expect(await loyalty.getPrizes(desk)).toEqual([]);
});

// Looks for the first digits anywhere on the page, not just in the dialog's field.
it('keeps no number that a guest has typed where the staff does not see it', async () => {
  await elsewhere('5321112233', { hide_tel: true });
  await tables.refreshSelectedTable();
  await vi.waitFor(() => expect(loyalty.customer()).toMatchObject({ tel: '', tel_hidden: true }));
  await tap('LOYALTY.TITLE');
  await vi.waitFor(() => expect(shown()).toContain('HIDDEN_TEL'));
  expect([shown().includes('532'), loyalty.hasTel()]).toEqual([false, false]);
});

// The welcome discount brings 100 down to 90. The first tap on remove must only ask, so the total
// is still 90; the confirmation brings back 100.
it('gives a new guest her discount, and asks before it goes with her', async () => {
  await loyalty.attach(desk, '5320000000');
  const total = TestBed.inject(CheckTotals).remainingTotal;
  await vi.waitFor(() => expect(total()).toBe(90));
  expect(bed.toasts).toEqual(['ORDERS_V2.LOYALTY.ALERTS.NEW_CUSTOMER']);
  await tap('532 000 00 00');
  await vi.waitFor(() => expect(shown()).toContain('FIRST_NAME'));
  await tap('LOYALTY.REMOVE');
  await vi.waitFor(() => expect(shown()).toContain('REMOVE_WELCOME_CONFIRM'));
  expect(total()).toBe(90);
  await tap('REMOVE_CONFIRM');
  await vi.waitFor(() => expect([total(), loyalty.customer()]).toEqual([100, null]));
});

// Each row names the fault, what attaching returns and the one toast expected. A lost answer still
// counts as attached because the server has done its part; a lost request does not.
it.each([
  ['the answer is lost', { kind: 'lose-answer' }, true, 'ATTACHED'],
  ['the request is lost', { kind: 'refuse' }, false, 'FAILED'],
  [
    'the programme is off',
    { status: 400, body: { data: { code: 'LOYALTY_DISABLED' } } },
    false,
    'LOYALTY_DISABLED',
  ],
  ['the table is gone', { status: 404, body: { message: 'no desk' } }, false, 'DESK_NOT_FOUND'],
])('says what became of a guest when %s', async (_, fault, isThere, words) => {
  // Ordered only now, so that the setup runs undisturbed.
  await bed.control('faults', { method: 'POST', path: '/loyalty/desk/customer', ...fault });
  expect(await loyalty.attach(desk, known)).toBe(isThere);
  expect(bed.toasts).toEqual([`ORDERS_V2.LOYALTY.ALERTS.${words}`]);
});

it('knows the name that a guest was given although the answer got lost', async () => {
  await loyalty.attach(desk, known);
  await bed.control('faults', { method: 'POST', path: '/loyalty/desk/customer/name', kind: 'lose-answer' });
  await loyalty.rename(desk, 'Ece', 'Kaya');
  expect(loyalty.customer()).toMatchObject({ first_name: 'Ece', last_name: 'Kaya' });
  // Only the last toast matters, as attaching may have left one before.
  expect(bed.toasts.at(-1)).toBe('ORDERS_V2.LOYALTY.ALERTS.NAME_SAVED');
});

it('puts no guest on the table that was opened while the server took its time', async () => {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  const slow = { method: 'POST', path: '/loyalty/desk/customer', kind: 'late-answer', delayMs: 100 };
  await bed.control('faults', slow);
  // Not awaited yet: the other table has to be selected during the 100 ms that the answer is held
  // back. Attaching is still true for the first table, while the selected one shows no guest.
  const isAttached = loyalty.attach(desk, known);
  await tables.setSelectedTable(desks.find(({ status }) => status === 0)!._id);
  expect([await isAttached, loyalty.customer()]).toEqual([true, null]);
});

it('follows another till, and forgets the guest of a table that was left without an order', async () => {
  await elsewhere('5325550130');
  await tables.refreshSelectedTable();
  await vi.waitFor(() => expect(shown()).toContain('Nazlı Y.'));
  await elsewhere('5325550131');
  await tables.refreshSelectedTable();
  await vi.waitFor(() => expect(shown()).toContain('Barış K.'));
  // Takes the guest off on the server; the refresh then brings that to the page.
  await loyalty.forgetOnAbandon(desk);
  await tables.refreshSelectedTable();
  await vi.waitFor(() => expect(loyalty.customer()).toBeNull());
});

// A name goes before the number: first word, then the initial of the last, so a middle name drops
// out. The small i becomes İ, as in Turkish, where plain capitals would give I. Ten digits are
// grouped 3-3-2-2, and the longer foreign number stays as it is.
it.each([
  ['Ayşe Nur Yılmaz', '', 'Ayşe Y.'],
  ['veli inan', '', 'veli İ.'],
  ['Mehmet', '5321234567', 'Mehmet'],
  ['', '5321234567', '532 123 45 67'],
  ['', '447911123456', '447911123456'],
])('calls "%s" with the number "%s" %s', (name, tel, short) =>
  expect(shortName({ name, tel } as LoyaltyCustomer)).toBe(short),
);
