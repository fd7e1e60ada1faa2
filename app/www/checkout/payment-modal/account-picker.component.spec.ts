/*
 * Runs the account picker against the test server and checks when a search alone puts a customer
 * on the payment draft. One account is closed first; the searches then differ in how many
 * customers they find and whether the account is open.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Customer, customerName } from '../../customer-book/customer';
import { serverBed } from '../../core/testing/server-bed';
import { AccountPickerComponent } from './account-picker.component';
import { PaymentDraft } from './payment-draft';

it('charges nobody whose account is closed, or who only stands first', async () => {
  const draft = { customer: signal<Customer | null>(null) };
  const providers = [{ provide: PaymentDraft, useValue: draft }];
  // Providers on the component itself are found before those further up, so the picker writes to
  // this draft.
  TestBed.overrideComponent(AccountPickerComponent, { add: { providers } });
  const bed = await serverBed();
  const { customers } = await bed.ask<{ customers: Customer[] }>(
    '/customer/get_customers?search=mehmet yılmaz',
  );
  await bed.ask('/customer/update', { customer: { _id: customers[0]._id, is_active: false }, cari: true });
  const picker = TestBed.createComponent(AccountPickerComponent);
  document.body.append(picker.nativeElement);
  const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('.list > button')];
  const search = async (text: string, count: number) => {
    await picker.componentInstance['find'](text);
    // The list renders after the search, so the draft is read only once the expected number of
    // buttons is there.
    await vi.waitFor(() => expect(buttons()).toHaveLength(count));
    return draft.customer() && customerName(draft.customer()!);
  };
  expect(await search('yılmaz', 2)).toBeNull();
  // The closed account stays in the list but cannot be clicked.
  expect(buttons().map(({ disabled }) => disabled)).toEqual([false, true]);
  // Being the only match is not enough when the account is closed.
  expect(await search('mehmet yılmaz', 1)).toBeNull();
  // A single match with an open account is taken without a click.
  expect(await search('ayşe yılmaz', 1)).toBe('Ayşe Yılmaz');
});
