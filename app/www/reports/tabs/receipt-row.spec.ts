/*
 * Renders a real row for three kinds of check and looks at two marks in it: the struck-through
 * price and the link to the customer. Each case is a raw record that goes through
 * `readReportReceipt` first, so reading and drawing are tested together.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { readReportReceipt } from '../report-receipt';
import { ReceiptRowComponent } from './receipt-row.component';

const cash = { index: 0, label: 'Nakit' };
const owed = { index: 99, label: 'Cari', amount: 40 };
const elif = { cari_user_id: 'c1', cari_user_name: 'Elif' };

// `god_price` is 100 in each case, so a price is struck through only where the total is 90. In the
// last case 50 in cash and 40 on account make up that 90.
it.each([
  ['a discount', { total_price: 90, pays: [{ ...cash, amount: 90 }] }, ['100'], []],
  ['a part on account', { ...elif, total_price: 100, pays: [{ ...cash, amount: 60 }, owed] }, [], ['Elif']],
  ['both', { ...elif, total_price: 90, pays: [{ ...cash, amount: 50 }, owed] }, ['100'], ['Elif']],
])('tells %s from the others', async (_, check, struckThrough, customers) => {
  // The row uses `RouterLink`, which needs a router even without routes.
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const receipt = readReportReceipt({ gelir_id: 'g1', god_price: 100, ...check })!;
  const bindings = [inputBinding('receipt', () => receipt), inputBinding('position', () => 1)];
  const row = TestBed.createComponent(ReceiptRowComponent, { bindings });
  await row.whenStable();
  const texts = (what: string) =>
    [...(row.nativeElement as HTMLElement).querySelectorAll(what)].map((one) => one.textContent);
  const having = (words: string[]) => words.map((word) => expect.stringContaining(word));
  // The lists must match in length too, so an empty one demands that no such element is drawn.
  expect([texts('s'), texts('a.customer')]).toEqual([having(struckThrough), having(customers)]);
});
