/*
 * Runs the order screen with its services against a test server, and checks when it lets the
 * waiter go and what it starts on arrival. The shared variables are filled before each test;
 * open() must come before tap(), as it creates the screen. Results are read from the services, the
 * document and the server's records, with polling where work goes on in the background.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { MenuService } from '../../core/menus/menu.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { OrderSending } from '../../sending/order-sending';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TableService } from '../../tables/desks/table.service';
import { OrdersCreateV2Component } from './orders-create-v2.component';

const tea = { _id: 'tea', name: 'Çay', price: 30, printer: 'Bar' };

let bed: ServerBed;
let desks: Desk[];
let tables: TableService;
let basket: BasketService;
let screen: ComponentFixture<OrdersCreateV2Component>;

beforeEach(async () => {
  Element.prototype.scrollIntoView = () => undefined;
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  basket = TestBed.inject(BasketService);
  await TestBed.inject(MenuService).fetchMenus();
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  // The parentheses make this an assignment to the outer variable; a bare brace would open a
  // block.
  ({ desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`));
});

/** Opens the first desk with this status on the order screen. */
async function open(status: number): Promise<Desk> {
  // Selected before the component is created, because its constructor navigates away when it finds
  // no desk.
  const desk = await tables.setSelectedTable(desks.find((one) => one.status === status)!._id);
  screen = TestBed.createComponent(OrdersCreateV2Component);
  await screen.whenStable();
  return desk!;
}

async function tap(button: string): Promise<void> {
  await screen.whenStable();
  // A window lies on top of what offers the same below it.
  const place = document.querySelector('.app-window') ?? document;
  [...place.querySelectorAll('button')].find((one) => one.textContent.includes(button))!.click();
}

it('takes the waiter on once everything is sent, and says who had the table open', async () => {
  const desk = await open(0);
  basket.addToBasket(tea);
  // The 200 ms leave time to ask for the way out and to add a second tea while the first is being
  // sent.
  await bed.control('faults', { method: 'POST', path: '/order/create', kind: 'delay', delayMs: 200 });
  await tap('SUBMIT_ORDER');
  // The way back waits for the answer.
  await vi.waitFor(() => expect(TestBed.inject(OrderSending).isSending()).toBe(true));
  expect(await screen.componentInstance.mayLeave()).toBe(false);
  basket.addToBasket(tea);
  await vi.waitFor(() => expect(basket.unsentItems()).toHaveLength(1));
  // The second tea is still unsent, and that keeps the desk open.
  expect(tables.getSelectedTable()?._id).toBe(desk._id);

  await tap('SUBMIT_ORDER');
  await vi.waitFor(() => expect(tables.getSelectedTable()).toBeNull());
  // By now at the latest desk.leave is recorded: trackEnteredDesk follows null on destruction.
  screen.destroy();
  // They travel side by side, and any may arrive first.
  const written = async () =>
    (await bed.control<{ path: string; body: { action: string; adisyon_number?: number } }[]>('requests'))
      .filter(({ path }) => path === '/events')
      .map(({ body }) => body)
      .sort((a, b) => a.action.localeCompare(b.action));
  await vi.waitFor(async () =>
    expect((await written()).map(({ action }) => action)).toEqual([
      'desk.add_item',
      'desk.add_item',
      'desk.enter',
      'desk.leave',
    ]),
  );
  const events = await written();
  // Sorted by action, index 3 is desk.leave.
  expect(events[3].adisyon_number).toBeGreaterThan(0);
});

it.each([
  ['STAY', false],
  ['LEAVE', true],
])('asks before products are lost that nobody has ordered: %s', async (_, leaves) => {
  await open(2);
  basket.addToBasket(tea);
  // Not awaited, since it settles only with the answer given below.
  const left = screen.componentInstance.mayLeave();
  const question = TestBed.inject(ConfirmService);
  expect(question.question()?.title).toBe('ORDERS_V2.ALERTS.UNSENT_LEAVE');
  question.answer(leaves);
  expect(await left).toBe(leaves);
  basket.removeFromBasket(basket.unsentItems()[0].cart_item_id);
  expect(await screen.componentInstance.mayLeave()).toBe(true);
});

it.each([
  ['HELD_PRINT', true, 1],
  ['HELD_DROP', true, 0],
  ['Escape', false, 0],
])('asks whether the kitchen shall start what it has no ticket for: %s', async (answer, leaves, papers) => {
  const desk = await open(0);
  const { printer } = window.desktopApi!;
  // A printer that fails leaves the ticket waiting; the working one is put back before the
  // question is answered, so that HELD_PRINT yields its paper.
  Object.assign(window, { desktopApi: { printer: { print: async () => ({ ok: false }) } } });
  vi.spyOn(console, 'warn').mockReturnValue();
  basket.addToBasket(tea);
  expect(await TestBed.inject(OrderSending).send(desk)).toBe('sent');
  await vi.waitFor(() => expect(TestBed.inject(KitchenTickets).waitingByDesk().size).toBe(1));
  Object.assign(window, { desktopApi: { printer } });

  const left = screen.componentInstance.mayLeave();
  // Asking again while the question is open gives the very same promise, so one answer serves
  // both.
  expect(screen.componentInstance.mayLeave()).toBe(left);
  await vi.waitFor(() => expect(document.querySelector('.app-window')).not.toBeNull());
  if (answer === 'Escape')
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: answer, bubbles: true }));
  else await tap(answer);
  expect(await left).toBe(leaves);
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(papers));
  // Escape keeps both the screen and the waiting ticket; printing and dropping each clear it.
  expect(TestBed.inject(KitchenTickets).waitingByDesk().size).toBe(leaves ? 0 : 1);
});

it.each([
  ['payment', 2, 0],
  ['print', 3, 1],
])('goes on to what the table was opened for: %s', async (entryAction, status, papers) => {
  // Must be set before open(), as the screen's constructor reads it.
  history.replaceState({ entryAction }, '');
  // The history outlives a test: a leftover entryAction would start again on the next screen.
  onTestFinished(() => history.replaceState(null, ''));
  const { _id } = await open(2);
  const money = '[role=dialog][aria-label="ORDERS_V2.PAYMENT_MODAL.TITLE"]';
  await vi.waitFor(async () => {
    expect(await bed.ask(`/table/get?desk_id=${_id}`)).toMatchObject({ status });
    expect(await bed.papers()).toHaveLength(papers);
    // Payment expects no paper and 1 - 0 = 1 dialog, print one paper and 1 - 1 = 0 dialogs.
    expect(document.querySelectorAll(money)).toHaveLength(1 - papers);
  });
});
