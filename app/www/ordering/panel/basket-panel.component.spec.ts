/*
 * Drives the basket panel by keys and taps, then checks the counts of the unsent lines and the
 * text on screen. Before each test a server bed is set up, a desk of status 2 is selected and the
 * panel is rendered for it; the tests share these through variables that beforeEach fills anew.
 * Payments made straight on the server are followed by a refresh of the selected table before the
 * panel is looked at. Translated texts are matched by their keys.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { PaymentsTaken } from '../../basket/payments-taken';
import { Desk } from '../../checks/desk';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { BasketPanelComponent } from './basket-panel.component';

const tea = { _id: 'tea', name: 'Çay', price: 30 };

let bed: ServerBed;
let desk: Desk;
let basket: BasketService;
let panel: ComponentFixture<BasketPanelComponent>;

beforeEach(async () => {
  // The panel scrolls to a newly added line, so the call has to exist, but nothing needs to move
  // here.
  Element.prototype.scrollIntoView = () => undefined;
  bed = await serverBed();
  basket = TestBed.inject(BasketService);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  const [ordered] = desks.filter(({ status }) => status === 2);
  // Selected before the panel is created, so the first render already has a check to show.
  desk = (await TestBed.inject(TableService).setSelectedTable(ordered._id))!;
  panel = TestBed.createComponent(BasketPanelComponent);
  await panel.whenStable();
});

function change(settings: Record<string, unknown>): void {
  const storage = TestBed.inject(TokenStorageService);
  const rest = storage.getRest()!;
  // The old settings are spread first, so only the ones named by the test change.
  storage.setRest({ ...rest, settings: { ...rest.settings, ...settings } });
}

async function type(...keys: string[]): Promise<void> {
  for (const key of keys) {
    // Looked up anew for each key, since a key can move the focus or close a window. The event has
    // to bubble to reach the panel's listener on the document.
    const target = document.activeElement ?? document.body;
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    await panel.whenStable();
  }
}

async function tap(selector: string): Promise<void> {
  await panel.whenStable();
  document.querySelector<HTMLElement>(selector)!.click();
  await panel.whenStable();
}

const text = () => panel.nativeElement.textContent.replace(/\s+/g, ' ');
const counts = () => basket.unsentItems().map(({ count }) => count);

it.each([
  ['the newest line is counted', {}, ['+', '+', '-'], [1, 2]],
  ['the last one goes', {}, ['-'], [1]],
  ['half a portion before it goes', { sepet_eksi_yarim: true }, ['-'], [1, 0.5]],
  ['and whole again', { sepet_eksi_yarim: true }, ['-', '+'], [1, 1]],
  [
    'of lines in one row, the last is taken back first',
    { sepet_ayni_urun_birlestir: true },
    ['+', '-', '-'],
    [1],
  ],
  [
    'only the last one of a row is halved',
    { sepet_ayni_urun_birlestir: true, sepet_eksi_yarim: true },
    ['-', '-'],
    [0.5],
  ],
])('plus and minus on a keyboard: %s', async (_, settings, keys, left) => {
  change(settings);
  // Two lines of one tea each are the start: [1, 1]. With plus, plus, minus the newest goes from 1
  // to 2, 3 and back to 2, which leaves [1, 2].
  basket.addToBasket(tea);
  basket.addToBasket(tea);
  await type(...keys);
  expect(counts()).toEqual(left);
});

it('counts no gift up, and calls it free only as long as nothing is added', async () => {
  const { cart_item_id } = basket.addToBasket({ ...tea, price: 0.01, prize_id: 'p' });
  await type('+');
  expect(counts()).toEqual([1]);
  expect(text()).toContain('GIFT_PRICE');
  basket.patchItem(cart_item_id, { price: 20.01 });
  await panel.whenStable();
  expect(text()).toContain('20,01');
  expect(text()).not.toContain('GIFT_PRICE');
});

it('leaves plus and minus to a search that is being typed', async () => {
  basket.addToBasket(tea);
  const search = document.body.appendChild(document.createElement('input'));
  search.value = 'çay';
  search.focus();
  // Nothing is selected yet, so this plus belongs to the text. After select() the next one counts,
  // and of the two presses only that one does: 1 becomes 2.
  await type('+');
  search.select();
  await type('+');
  search.remove();
  expect(counts()).toEqual([2]);
});

it('takes a count that is typed, up to half a portion and 9999', async () => {
  basket.addToBasket(tea, 2);
  await tap('app-add-to-basket-button .count');
  // Enter before any digit must leave the window open, as the digits after it still have to
  // arrive. 5,55 ends as 5.5, and further down 99999,5 ends as 9999.
  await type('Enter', '5', ',', '5', '5', 'Enter');
  expect(counts()).toEqual([5.5]);
  await tap('app-add-to-basket-button .count');
  await type('9', '9', '9', '9', '9', ',', '5', 'Enter');
  expect(counts()).toEqual([9999]);
  expect(document.querySelector('.app-window:not(.window-leaving)')).toBeNull();
});

it('shows what was paid, and the table again as soon as something is added', async () => {
  const [line] = desk.adisyon.items;
  const pays = { 0: line.total_price };
  // The line's key is repeated once per portion in the request: a count of 2 sends it twice.
  await bed.ask('/table/pay_partial', {
    desk_id: desk._id,
    pays,
    selectedPartialPaymentItemKeys: Array(line.count).fill(line.unique_id),
  });
  await TestBed.inject(TableService).refreshSelectedTable();
  // The payments may arrive after the refresh has resolved, so the text is polled until they show.
  await vi.waitFor(() => expect(text()).toContain('PAID_VIEW.PAID (1)'));
  expect(text()).toContain('SUMMARY.REMAINING');
  await tap('app-basket-summary .paid');
  expect(text()).toContain(`PAYMENTS.METHODS.CASH₺${line.total_price}`);
  // One more pending line than before turns the view back to the desk, which takes the paid list
  // away.
  basket.addToBasket(tea);
  await panel.whenStable();
  expect(panel.nativeElement.querySelector('app-paid-list')).toBeNull();
});

it.each([
  ['one guest alone', undefined, false],
  ['guests who share it', { kind: 'equal', parts: 2 }, true],
])('speaks of a split check only when it is one: paid by phone by %s', async (_, plan, isSplit) => {
  await bed.control('guests/pay', { desk: desk.name, amount: 50, plan });
  await TestBed.inject(TableService).refreshSelectedTable();
  await TestBed.inject(PaymentsTaken).loadDeskPayments();
  await panel.whenStable();
  // The payment itself is announced in both cases; only the one with a plan brings the banner.
  expect([text().includes('ONLINE_PAID'), text().includes('EQUAL_SPLIT_BANNER')]).toEqual([true, isSplit]);
});
