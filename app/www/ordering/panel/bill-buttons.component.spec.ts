/*
 * Runs the bill buttons against a test server, with a desk that already has an order of two Ayran
 * and is selected before each test. The tests tap the real buttons and then look at what came of
 * it: the desk's status on the server, the printed papers, the toasts and the requests made. Most
 * outcomes arrive after the tap has returned, so they are polled with waitFor.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { Desk } from '../../checks/desk';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { TableService } from '../../tables/desks/table.service';
import { BillButtonsComponent } from './bill-buttons.component';

let bed: ServerBed;
let desk: Desk;
let buttons: ComponentFixture<BillButtonsComponent>;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  // The order is made through the server's control route and the desk selected afterwards, so its
  // lines are not unsent basket lines of the till.
  const { _id } = await bed.control<Desk>('guests/order', { desk: 'Masa 2', order: [[2, 'Ayran']] });
  desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  buttons = TestBed.createComponent(BillButtonsComponent);
  await buttons.whenStable();
});

/**
 * Finds a button by part of its text. The non-null assertion makes the test fail with an error if
 * that button is not drawn.
 */
function tap(name: string): void {
  const all = [...(buttons.nativeElement as HTMLElement).querySelectorAll('button')];
  all.find(({ textContent }) => textContent.includes(name))!.click();
}

const status = async () => (await bed.ask<Desk>(`/table/get?desk_id=${desk._id}`)).status;
/**
 * Sorted, since papers may come out in any order: "Adisyon" then stands before "Mutfak", which the
 * destructuring below relies on.
 */
const papers = async () => (await bed.papers()).map(({ printer, text }) => `${printer}: ${text}`).sort();

it('brings the check to the table, with what was not sent yet', async () => {
  TestBed.inject(BasketService).addToBasket({ _id: 'cay', name: 'Çay', price: 20.45, printer: 'Mutfak' });
  await buttons.whenStable();
  tap('RECEIPT');
  await vi.waitFor(async () => expect(await status()).toBe(3));
  const [bill, ticket] = await papers();
  // The two Ayran come to 150, and the Çay that was still unsent adds 20.45, which makes 170.45.
  expect(bill).toMatch(/^Adisyon: [^]*TOPLAM +170\.45 TL/);
  expect(ticket).toMatch(/^Mutfak: [^]*Cay/);
});

it('says at a table that was left meanwhile that its check was printed, however slow the printer is', async () => {
  const { printer } = window.desktopApi!;
  // Held back by hand, so the table can be left while the printer is still at work.
  const paper = Promise.withResolvers<void>();
  const print = vi.spyOn(printer, 'print').mockImplementation(() => paper.promise.then(() => ({ ok: true })));
  tap('RECEIPT');
  await vi.waitFor(() => expect(print).toHaveBeenCalled());
  await TestBed.inject(DeskLeavingService).leave(desk);
  // Waits until the desk's lock work is done, so that the paper comes out only after the leaving
  // is over.
  await TestBed.inject(DeskLockService).idle(desk._id);
  paper.resolve();
  await vi.waitFor(async () => expect(await status()).toBe(3));
});

it('prints no check with nothing but a divider', async () => {
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  await TestBed.inject(TableService).setSelectedTable(desks.find((each) => each.status === 0)!._id);
  TestBed.inject(BasketService).addToBasket({ _id: 'line', name: '---', cizgi: true });
  await buttons.whenStable();
  tap('RECEIPT');
  // Can be asked right after the tap, because bringBill raises the flag before its first await.
  expect(buttons.componentInstance['bringing'].isPrinting()).toBe(false);
});

it('leaves the table open whose check did not print', async () => {
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValue({ ok: false, message: 'paper' });
  tap('RECEIPT');
  await vi.waitFor(() => expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.PRINT_ERROR']));
  expect(TestBed.inject(TableService).getSelectedTable()?._id).toBe(desk._id);
  expect(await status()).toBe(2);
});

it('calls an order once, and says when the board did not take it', async () => {
  const path = `/order/desks/${desk._id}/siparis_ekrani`;
  // Answers with status 200 but a body that refuses, so the failure has to be read from the body.
  await bed.control('faults', { method: '*', path, status: 200, body: { status: false } });
  tap('READY');
  await vi.waitFor(() => expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.MARK_READY_FAILED']));
  await buttons.whenStable();
  tap('READY');
  tap('READY');
  await vi.waitFor(() => expect(bed.toasts[1]).toBe('ORDERS_V2.ALERTS.MARKED_READY'));
  const requests = await bed.control<{ path: string }[]>('requests');
  // Three taps, two requests: the refused one, and one for the two quick taps after it.
  expect(requests.filter((request) => request.path === path)).toHaveLength(2);
});
