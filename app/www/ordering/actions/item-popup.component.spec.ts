/*
 * Mounts the basket panel on a test server and works the popup of a row by tapping buttons found
 * by their text. Each test starts with open(), which orders two teas and a water and fills
 * `panel`; press() waits on that panel, so it cannot come first. Results are mostly read back from
 * the server's check, as the page alone would not prove which line was changed.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketItem } from '../../basket/basket-item';
import { Desk } from '../../checks/desk';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { BasketPanelComponent } from '../panel/basket-panel.component';
import { LineActions } from './line-actions';

let bed: ServerBed;
let panel: ComponentFixture<BasketPanelComponent>;

const tea = (unique_id: string, more?: object) => ({
  _id: 'tea',
  unique_id,
  name: 'Çay',
  price: 30,
  count: 1,
  ...more,
});

beforeEach(async () => {
  Element.prototype.scrollIntoView = () => undefined;
  // The card makes a ResizeObserver as soon as it is shown. This one never calls back, so growth
  // of the card moves nothing here.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  bed = await serverBed();
});

async function open(merged: boolean): Promise<Desk> {
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id: desk_id } = desks.find(({ status }) => status === 0)!;
  // Both teas are the same product and share a row. Only 'b' is held back and a half portion, so
  // "×0,5" or its BEKLE badge picks it.
  const items = [tea('a'), tea('b', { bekle: true, count: 0.5 }), tea('c', { _id: 'water', name: 'Su' })];
  await bed.ask('/order/create', { desk_id, items, kuver: 1 });
  // Either way one row stands for two lines, but the popup finds them in different places: in the
  // check's own items when the server merged it, else in the basket.
  if (merged) await bed.ask('/order/merge_products', { desk_id });
  else bed.set({ sepet_ayni_urun_birlestir: true });
  const desk = await TestBed.inject(TableService).setSelectedTable(desk_id);
  panel = TestBed.createComponent(BasketPanelComponent);
  await panel.whenStable();
  return desk!;
}

/**
 * Takes the first button in the document that contains the text. `detail` is the browser's click
 * count, so 2 stands for the second tap of a double one.
 */
async function press(text: string, detail = 1): Promise<void> {
  const buttons = [...document.querySelectorAll<HTMLElement>('button')];
  const button = buttons.find(({ textContent }) => textContent.includes(text))!;
  button.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }));
  await panel.whenStable();
}

it.each([
  ['a merged check', true],
  ['a basket that shows like products as one', false],
])('asks which line is meant, in %s', async (_, merged) => {
  const { _id } = await open(merged);
  await press('Çay');
  expect(document.querySelector('app-item-popup')?.textContent).toContain('MERGED_PICKER_HINT');
  await press('×0,5');
  await press('ACTIONS.MARS');
  await vi.waitFor(async () => {
    const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${_id}`);
    expect(adisyon.items.map((item) => [item.unique_id, !!item['mars']])).toEqual([
      ['a', false],
      ['b', true],
      ['c', false],
    ]);
  });
});

it('offers nothing for the other line of a row once the picked one has left it', async () => {
  const { _id } = await open(true);
  const late = { method: 'POST', path: '*/ikram', kind: 'late-answer', delayMs: 100 };
  await bed.control('faults', late);
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue('Doğum günü' as never);
  await press('Çay');
  await press('BADGES.BEKLE');
  void press('ACTIONS.IKRAM');
  // The check shows it before the answer is there.
  const tables = TestBed.inject(TableService);
  // Item 1 is 'b'. The next tap has to fall between the change on the server and its answer.
  await vi.waitUntil(async () => (await tables.refreshSelectedTable())!.adisyon.items[1].ikram);
  await press('ACTIONS.IKRAM');
  await vi.waitFor(() => expect(bed.toasts).toContain('ORDERS_V2.ALERTS.ACTION_SUCCESS'));
  await panel.whenStable();
  // Its row is another guest's by now.
  await vi.waitFor(() => expect(document.querySelector('app-item-popup')).toBeNull());
  const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${_id}`);
  // 'a' stays paid for: the second tap must not pass to the tea that is left in the row.
  expect(adisyon.items.map((item) => !!item.ikram)).toEqual([false, true, false]);
});

it('stays open on a line while another one is still being changed', async () => {
  await open(true);
  await press('Çay');
  await press('BADGES.BEKLE');
  void press('ACTIONS.MARS');
  await press('Su');
  // In a merged check a line's cart_item_id is its unique_id, so 'b' is enough to ask for.
  const isChanging = () => TestBed.inject(LineActions).runningOn({ cart_item_id: 'b' } as BasketItem);
  await vi.waitFor(() => expect(isChanging()).toBeUndefined());
  await panel.whenStable();
  // When 'b' is done it is not among the lines of this row, yet the popup may not close, since the
  // row has changed meanwhile.
  expect(document.querySelector('app-item-popup h2')?.textContent).toBe('Su');
});

it('orders once more only once with a double tap', async () => {
  const { _id } = await open(true);
  await press('Su');
  await press('ACTIONS.REORDER');
  await press('ACTIONS.REORDER', 2);
  const { adisyon } = await bed.ask<Desk>(`/table/get?desk_id=${_id}`);
  expect(adisyon.items.filter(({ name }) => name === 'Su')).toHaveLength(2);
});
