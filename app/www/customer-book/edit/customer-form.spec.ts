/*
 * Checks the pure functions behind the customer form, without any component or server. The cases
 * follow a form's life: what is still missing, what a new record looks like, and how edits are
 * merged into a record that may have changed since the form was opened. Forms are built with
 * formOf and then overlaid with a few fields, so each case names just what matters to it.
 */
import { expect, it } from 'vitest';
import { ServerRecord } from '../../core/records/server-record';
import {
  CustomerForm,
  changedRecordOf,
  emptyAddress,
  formOf,
  newRecordOf,
  whatIsMissing,
} from './customer-form';

/**
 * Complete for an account except for the country, which the cases get from formOf.
 */
const person = { musteri_tipi: 'gercek', ad: 'Ayşe', soyad: 'Demir', il: 'İzmir', ilce: 'Konak' };
const company = {
  musteri_tipi: 'tuzel',
  sirket: 'Kule A.Ş.',
  musteri_vkn: '0012',
  vergi_dairesi: 'Beyoğlu',
  il: 'İzmir',
  ilce: 'Konak',
};

// Columns: title, end of the expected message key or null, customer type, and fields laid over an
// empty form. Null passes through the && below and so expects a complete form. Where several
// fields are blank, the case fixes the order: without vergi_dairesi and il the answer is
// TAX_OFFICE, as company fields are asked for before the place.
it.each<[string, string | null, CustomerForm['customerType'], Partial<CustomerForm>]>([
  ['a caller needs a name only', 'NAME', 'callerUser', { ad: ' ', tel: '5' }],
  ['a caller with a name', null, 'callerUser', { ad: 'Ali' }],
  ['the kind first', 'CUSTOMER_TYPE', 'cariUser', { ad: 'Ali' }],
  ['a person', null, 'cariUser', person],
  ['a person without last name', 'NAME_SURNAME', 'cariUser', { ...person, soyad: '' }],
  ['a company without names', null, 'cariUser', company],
  ['a company: its own fields first', 'TAX_OFFICE', 'cariUser', { ...company, vergi_dairesi: '', il: '' }],
  ['the place', 'CITY', 'cariUser', { ...company, il: ' ' }],
])('%s', (_, missing, customerType, fields) =>
  expect(whatIsMissing({ ...formOf({}, customerType, 'France'), ...fields })).toBe(
    missing && `CUSTOMERS.TOAST.REQUIRED_${missing}`,
  ),
);

it('writes a new customer without blanks and empty lines', () => {
  // The city of the account is set on a caller on purpose: newRecordOf must drop it.
  const caller = { ...formOf({}), ad: ' Ali ', tel: ' 532 ', il: 'İzmir' };
  // One line is blank and goes; the other has just a city and stays, but without a street it
  // leaves address empty.
  const addresses = [emptyAddress, { ...emptyAddress, city: ' İzmir ' }];
  const written = newRecordOf({ ...caller, addresses });
  expect(written).toMatchObject({ ad: 'Ali', name: 'Ali', tel: '532', phone: '532', address: '', mail: '' });
  expect(written['adresList']).toEqual([{ adres: '', tarif: '', bolge: '', city: 'İzmir' }]);
  expect(written).not.toHaveProperty('il');

  // The same addresses on an account come out as an empty list. The tax number must stay text, or
  // 0012 would lose its zeros.
  const account = {
    ...formOf({}, 'cariUser', 'France'),
    ...company,
    mails: [' a@b.c ', '', 'd@e.f'],
    addresses,
  };
  expect(newRecordOf(account)).toMatchObject({
    name: '',
    musteri_vkn: '0012',
    ulke: 'France',
    mail: 'a@b.c',
    mails: ['a@b.c', 'd@e.f'],
    adresList: [],
  });
});

const street = (adres: string) => ({ ...emptyAddress, adres });

// Columns: title, the stored record, the edits made in the form, and the part of the result that
// counts. Other fields of the result are not compared.
it.each<[string, ServerRecord, Partial<CustomerForm>, ServerRecord]>([
  [
    'a note leaves a name that is known as a whole',
    { name: 'Ayşe Demir' },
    { note: 'x' },
    { note: 'x', name: 'Ayşe Demir' },
  ],
  [
    'a last name leaves the first',
    { name: 'Ayşe' },
    { soyad: 'Demir' },
    { ad: 'Ayşe', soyad: 'Demir', name: 'Ayşe Demir' },
  ],
  [
    'another address is added to those under their older name',
    { adres: [street('A 1')], address: 'A 1' },
    { addresses: [street('A 1'), street('B 2')] },
    { adresList: [street('A 1'), street('B 2')], adres: [street('A 1'), street('B 2')], address: 'A 1' },
  ],
  [
    'who moves has the new street everywhere',
    { adresList: [street('A 1')], address: 'A 1' },
    { addresses: [street('B 2')] },
    { adresList: [street('B 2')], address: 'B 2' },
  ],
  [
    'a new main e-mail address stands before the former one',
    { customerType: 'cariUser', mail: 'a@b.c', mails: ['a@b.c'] },
    { mails: ['d@e.f', 'a@b.c'] },
    { mail: 'd@e.f', mails: ['d@e.f', 'a@b.c'] },
  ],
  [
    'swapped addresses stay so',
    { adresList: [street('A 1'), street('B 2')], address: 'A 1' },
    { addresses: [street('B 2'), street('A 1')] },
    { adresList: [street('B 2'), street('A 1')], address: 'B 2' },
  ],
  [
    'an address that a platform gave stays',
    { address: 'Platform 5' },
    { addresses: [{ ...emptyAddress, city: 'İzmir' }] },
    { address: 'Platform 5' },
  ],
  [
    'the last e-mail address can be removed',
    { customerType: 'cariUser', mail: 'stranger@x.y', mails: ['stranger@x.y'] },
    { mails: [''] },
    { mail: '', mails: [] },
  ],
  [
    'one that stands in no list can be removed too',
    { customerType: 'cariUser', mail: 'stranger@x.y', mails: ['a@b.c'] },
    { mails: ['a@b.c'] },
    { mail: 'a@b.c', mails: ['a@b.c'] },
  ],
  [
    'an account without a country gets the one that showed',
    { customerType: 'cariUser', ulke: '' },
    { note: 'x' },
    { ulke: 'France' },
  ],
  ['a caller keeps an address without a field', { mail: 'a@b.c' }, { note: 'x' }, { mail: 'a@b.c' }],
])('%s', (_, record, edited, saved) => {
  // Without an _id, readCustomer gives null and formOf would take even a "cariUser" record for a
  // caller. The one record serves as both opened and newest, so these cases have no second till.
  const customer = { _id: '1', ...record };
  const opened = formOf(customer, undefined, 'France');
  expect(changedRecordOf(customer, opened, { ...opened, ...edited })).toMatchObject(saved);
});

// toEqual is needed here: toMatchObject would not notice a total_debt that was sent along.
it('lets two tills change one customer, and sends no figures back', () => {
  const opened = formOf({ _id: '1', ad: 'Ayşe', soyad: 'Demir', note: '' });
  // The other till changed the last name and the note. Only ad differs between opened and edited
  // form, so the new first name joins the newer last name to "Ayşen Kaya", and "VIP" is not
  // overwritten by the blank note.
  const newest = { _id: '1', ad: 'Ayşe', soyad: 'Kaya', name: 'Ayşe Kaya', note: 'VIP', total_debt: 1500 };
  expect(changedRecordOf(newest, opened, { ...opened, ad: 'Ayşen' })).toEqual({
    _id: '1',
    ad: 'Ayşen',
    soyad: 'Kaya',
    name: 'Ayşen Kaya',
    note: 'VIP',
  });
});

it('keeps the address that another till has added to the customer meanwhile', () => {
  const [a, b, c] = ['A 1', 'B 2', 'C 3'].map((adres) => ({ ...emptyAddress, adres }));
  const opened = formOf({ _id: '1', adresList: [a] });
  // Opened with A, edited to A and C, while the record has become A and B. Just the addition of C
  // is carried over, behind B, and address still follows the first line.
  const changed = changedRecordOf({ _id: '1', adresList: [a, b] }, opened, { ...opened, addresses: [a, c] });
  expect(changed).toMatchObject({ adresList: [a, b, c], address: 'A 1' });
});
