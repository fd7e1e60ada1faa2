/*
 * Checks the amounts in the sheet's header against a test server, with one order of 1000 and
 * varying discounts and payments.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { Desk } from '../../checks/desk';
import { serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { MobileBasketSheetComponent } from './mobile-basket-sheet.component';

// The columns are the case's name, the discount, the amount paid and the expected text. With a
// discount the full price stands before the rest: 1000 - 50 - 300 leaves 650. A payment alone
// shows just the rest, 700.
it.each([
  ['all of it', 0, 0, '₺1.000,00'],
  ['less a discount', 50, 0, '₺1.000,00 ₺950,00'],
  ['less what was paid by phone', 0, 300, '₺700,00'],
  ['less both', 50, 300, '₺1.000,00 ₺650,00'],
  ['nothing', 50, 950, '₺1.000,00 ₺0,00'],
])('shows in the header what is left to pay: %s', async (_, discount, amount, shown) => {
  const bed = await serverBed();
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  const { _id: desk_id } = desks.find(({ status }) => status === 0)!;
  const items = [{ _id: 'kebap', name: 'Kebap', unique_id: 'a', price: 1000, count: 1 }];
  await bed.ask('/order/create', { desk_id, items });
  // The server is sent the sum after the discount as well: 50 off gives a t of 950.
  const off = { discount_type: 'amount', discount, given: discount, t: 1000 - discount };
  if (discount) await bed.ask('/order/iskonto_yap', { desk_id, ...off });
  if (amount) await bed.control('guests/pay', { desk: desk_id, amount });
  // Selected last, so the till loads the desk with discount and payment already on it.
  await TestBed.inject(TableService).setSelectedTable(desk_id);
  const sheet = TestBed.createComponent(MobileBasketSheetComponent);
  await sheet.whenStable();
  const sums = [...sheet.nativeElement.querySelectorAll('.amounts > *')];
  expect(sums.map(({ textContent }) => textContent).join(' ')).toBe(shown);
});
