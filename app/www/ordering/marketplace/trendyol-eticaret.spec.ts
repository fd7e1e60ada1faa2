/*
 * Checks how a marketplace order is read from differently wrapped answers, then taps through the
 * desk panel against a test server. The server bed and the panel are set up anew before each test,
 * and the helpers work on whichever panel stands at that moment. The last test is one long walk
 * from refusals to a lost answer, so its steps count on the toasts told before them.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TrendyolEticaretDeskPanelComponent } from './trendyol-eticaret-desk-panel.component';
import { allowsAction, readTrendyolEticaretAnswer } from './trendyol-eticaret-order';

const order = { order_number: 7, status: 'Picking', kargo_takip_link: 'javascript:alert(1)' };

// The order may lie under siparis with the flag beside it, under order with the flag inside, or be
// the whole answer. Without a flag the reading gives null, not false.
it.each([
  [{ siparis: order, ayar: { sadece_izle: true } }, true],
  [{ order: { ...order, sadece_izle: false } }, false],
  [order, null],
])('finds the order in %o', (answer, watchOnly) => {
  const { order: read, sadece_izle } = readTrendyolEticaretAnswer(answer);
  expect(read).toMatchObject({ order_number: '7', kargo_takip_link: '' });
  expect(sadece_izle).toBe(watchOnly);
  expect(['picking', 'invoiced'].map((action) => allowsAction(read, action as 'picking'))).toEqual([
    false,
    true,
  ]);
});

let bed: ServerBed;
let panel: ComponentFixture<TrendyolEticaretDeskPanelComponent>;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms.at(-1)!._id}`);
  const desk = desks.find((each) => each['online_platform'] === 'trendyol_eticaret')!;
  panel = TestBed.createComponent(TrendyolEticaretDeskPanelComponent);
  panel.componentRef.setInput('deskId', desk._id);
  await vi.waitFor(() => expect(find('.actions')).not.toBeNull());
});

const find = <E extends HTMLElement>(selector: string) => panel.nativeElement.querySelector(selector) as E;
const told = () => bed.toasts.map((text) => text.replace('ORDERS_V2.MARKETPLACE.', ''));

async function type(selector: string, value: string): Promise<void> {
  const field = find<HTMLInputElement>(selector);
  field.value = value;
  // Setting a value from code fires no event, so both are sent by hand for the panel to notice.
  for (const event of ['input', 'change']) field.dispatchEvent(new Event(event));
  await panel.whenStable();
}

async function tap(selector: string): Promise<void> {
  find(selector).click();
  await panel.whenStable();
}

it('reports what cannot be sent once, though the answer gets lost', async () => {
  await tap('.actions .wide');
  await tap('form button');
  // The field cuts 7 down to 3. The tap before this was refused for want of lines, the next one
  // for want of a reason.
  await type('form input', '7');
  expect(find<HTMLInputElement>('form input').value).toBe('3');
  await tap('form button');
  expect(told()).toEqual(['LINES_REQUIRED', 'REASON_REQUIRED']);

  await type('form select', '500');
  await bed.control('faults', { method: 'POST', path: '/trendyol_eticaret/action', kind: 'lose-answer' });
  await whileTimeFlies(async () => {
    find('form button').click();
    TestBed.inject(ConfirmService).answer(true);
    // Two refusals were told before, so the third toast is the outcome.
    while (told().length < 3) await new Promise((done) => setTimeout(done, 100));
  });
  expect(told().at(-1)).toBe('UNSUPPLIED_DONE');
  const requests = await bed.control<{ path: string; body: object }[]>('requests');
  const actions = requests.filter(({ path }) => path.endsWith('/action'));
  const line_id: unknown = expect.any(Number);
  // The list must match in length too: a second send after the lost answer would fail here.
  expect(actions.map(({ body }) => body)).toMatchObject([
    { reason_id: 500, satirlar: [{ line_id, adet: 3 }] },
  ]);
});
