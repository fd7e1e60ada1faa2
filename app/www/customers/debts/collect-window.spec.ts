/*
 * Renders the window with a collection that always succeeds, and types into its first amount
 * field, to show that Enter sends the full sum and refuses a smaller one.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { DebtCollection } from '../../checkout/debts/debt-collection';
import { serverBed } from '../../core/testing/server-bed';
import { readCustomer } from '../../customer-book/customer';
import { readCustomerGelir } from '../../customer-book/customer-gelir';
import { CollectWindowComponent } from './collect-window.component';

it('collects with Enter what is owed, and no less', async () => {
  await serverBed();
  // Set on the very instance the component injects, so the calls are recorded and no payment is
  // sent.
  const collect = vi.spyOn(TestBed.inject(DebtCollection), 'collect').mockResolvedValue(true);
  const [customer, debt] = [readCustomer({ _id: 'c' }), readCustomerGelir({ _id: 'g', total_price: 100 })];
  const window = TestBed.createComponent(CollectWindowComponent, {
    bindings: [inputBinding('customer', () => customer), inputBinding('debt', () => debt)],
  });
  await window.whenStable();
  const field = document.querySelector<HTMLInputElement>('li input')!;
  for (const typed of ['60', '100']) {
    field.value = typed;
    // Setting a value from code raises no event, so the draft would not hear of it without this
    // one.
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  }
  // Exactly one call: 60 made none, and 100 went to the method with index 0.
  expect(collect.mock.calls).toEqual([[customer, debt, { 0: 100 }]]);
});
