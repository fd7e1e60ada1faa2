import { inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Toasts } from '../../core/toasts/toasts';
import { readCustomer } from '../../customer-book/customer';
import { CustomerSectionComponent, SaveChanges } from './customer-section.component';

it('asks an older account for what it lacks, and keeps what was typed until it is saved', async () => {
  const error = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: Toasts, useValue: { error } }] });
  // A sirket and a tax number but no musteri_tipi: start takes this for 'tuzel', and submit then
  // misses the tax office.
  const record = { _id: '1', customerType: 'cariUser', sirket: 'Kule', musteri_vkn: '0012' };
  const customer = signal(readCustomer(record)!);
  const save = vi.fn<SaveChanges>().mockResolvedValue(false);
  const section = TestBed.createComponent(CustomerSectionComponent, {
    bindings: [
      inputBinding('title', () => 'Account'),
      inputBinding('customer', customer),
      inputBinding('save', () => save),
      inputBinding('isAccount', () => true),
    ],
  });
  const { form } = section.componentInstance;
  // Waits before the click as well, since the button may only appear once the latest signals are
  // rendered.
  const press = async (selector: string) => {
    await section.whenStable();
    (section.nativeElement as HTMLElement).querySelector<HTMLElement>(selector)!.click();
    await section.whenStable();
  };
  await press('header button');
  expect(form()!.musteri_tipi).toBe('tuzel');
  await press('[type=submit]');
  expect(error).toHaveBeenCalledWith('CUSTOMERS.TOAST.REQUIRED_TAX_OFFICE');

  const fields = { vergi_dairesi: 'Beyoğlu', il: 'İstanbul', ilce: 'Şişli' };
  form.update((typed) => typed && { ...typed, ...fields });
  await press('[type=submit]');
  expect(form()).toMatchObject(fields);
  save.mockResolvedValue(true);
  await press('[type=submit]');
  // The form as opened has no type yet, so the 'tuzel' that start filled in reaches save as a
  // change.
  expect(save.mock.lastCall!.map(({ musteri_tipi }) => musteri_tipi)).toEqual(['', 'tuzel']);
  expect(form()).toBeNull();

  // A person's names are entered in another section, while this one stays open.
  await press('header button');
  form.update((typed) => typed && { ...typed, ...fields, musteri_tipi: 'gercek' });
  await press('[type=submit]');
  expect(error).toHaveBeenLastCalledWith('CUSTOMERS.TOAST.REQUIRED_NAME_SURNAME');
  // The form isn't touched: submit reads ad and soyad anew from the customer.
  customer.set(readCustomer({ ...record, ad: 'Ali', soyad: 'Can' })!);
  await press('[type=submit]');
  expect(form()).toBeNull();
});
