/*
 * Drives ArmedInvoice through its real windows against a test server: opens a window without
 * awaiting it, types and taps in the document, then awaits the promise and checks what was armed.
 * The desks and services are made anew before each test. The cases cover a Pavo terminal on the
 * spot, one behind the cloud, and an Ingenico device.
 */
import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { RestSettings } from '../../core/session/session-records';
import { setTabletDisabled } from '../../core/settings/payment-terminals';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { ArmedInvoice } from './armed-invoice';
import { rememberAddress } from './recent-addresses';

let bed: ServerBed;
let tables: TableService;
let invoices: ArmedInvoice;
let desks: Desk[];

beforeEach(async () => {
  bed = await serverBed();
  tables = TestBed.inject(TableService);
  invoices = TestBed.inject(ArmedInvoice);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  desks = (await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`)).desks;
  // A table must be selected first: openInvoiceModal returns at once without one, and clear
  // compares against it.
  await tables.setSelectedTable(desks[0]._id);
});

/**
 * Switches a simulated device and passes the settings that come back on to the app, so both agree
 * on which terminals exist.
 */
const device = async (name: string, how: object) =>
  bed.set((await bed.control<{ settings: RestSettings }>(`devices/${name}`, how)).settings);
/**
 * Runs of white space are folded, so a text is found however the template breaks its lines.
 */
const shown = () => document.querySelector('.app-window')?.textContent.replace(/\s+/g, ' ') ?? '';
const values = () => [...document.querySelectorAll('input')].map(({ value }) => value);
const sees = (text: string) => vi.waitFor(() => expect(shown()).toContain(text));

/**
 * Waits until the app is stable, because only enabled buttons are looked at and one may become
 * enabled by the typing before.
 */
async function tap(name: string): Promise<void> {
  await TestBed.inject(ApplicationRef).whenStable();
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('.app-window button:enabled')];
  buttons.find(({ textContent }) => textContent.includes(name))!.click();
}

/**
 * Finds a field by its aria label or its visible label, and returns it so that a test can see what
 * the field made of the text.
 */
async function type(label: string, text: string): Promise<HTMLInputElement> {
  await TestBed.inject(ApplicationRef).whenStable();
  const field = [...document.querySelectorAll<HTMLInputElement>('.app-window input')].find((input) =>
    [input.ariaLabel, input.getAttribute('aria-label'), input.labels?.[0]?.textContent].some((name) =>
      name?.includes(label),
    ),
  )!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
  await TestBed.inject(ApplicationRef).whenStable();
  return field;
}

it('invoices whom the tax office knows, and forgets it with the visit', async () => {
  await device('pavo-terminal', { on: true });
  const isAsked = invoices.openInvoiceModal();
  // Spaces and the letter go, and the eleventh character is not a digit, so ten digits remain: a
  // company's number.
  expect((await type('NUMBER', '123 456 78 90x')).value).toBe('1234567890');
  await sees('Lale Gıda Ltd. Şti.');
  await type('CITY', 'istanbul');
  await type('DISTRICT', ' Şişli ');
  await tap('INVOICE_MODAL.ADD');
  await isAsked;
  expect(invoices.pendingInvoice()).toEqual({
    unvan: 'Lale Gıda Ltd. Şti.',
    vergi_dairesi: 'Beyoğlu',
    vergi_dairesi_kodu: '034251',
    il: 'İstanbul',
    ilce: 'Şişli',
    is_efatura_merchant: true,
    vkNo: '1234567890',
  });
  // 20,000 would need an invoice, but one is armed already, so no window opens.
  expect(await invoices.ensureInvoiceForFaturaLimit(20_000)).toBe(true);
  // A sale that ends late belongs to another table.
  invoices.clear(desks[1]);
  // desks[1] is not the selected table, so clear has returned without touching anything.
  expect(invoices.buyer()).toBe('Lale Gıda Ltd. Şti.');
  const isChanged = invoices.openInvoiceModal();
  await sees('123 456 78 90');
  // Somebody else lives elsewhere.
  await type('NUMBER', '10000000146');
  // The address came with the invoice being changed, so another number takes it away.
  expect(values()).not.toContain('Şişli');
  await tap('REMOVE');
  await isChanged;
  expect(invoices.buyer()).toBeNull();
});

it('says who is out of business or unknown, and hears no late answer about another number', async () => {
  await device('pavo-terminal', { on: true });
  void invoices.openInvoiceModal();
  await type('NUMBER', '9876543210');
  await sees('INACTIVE_ROW');
  // Only the next answer is held back, for 100 ms; the number typed after it is answered sooner.
  await bed.control('faults', { path: '/GetTurmobInfo', kind: 'late-answer', delayMs: 100, times: 1 });
  await type('NUMBER', '10000000146');
  await type('NUMBER', '10000000147');
  await sees('NOT_FOUND_TITLE');
  // 150 ms outlasts the delay, so the late answer has had its chance to overwrite the newer one.
  await new Promise((done) => setTimeout(done, 150));
  expect(shown()).toContain('NOT_FOUND_TITLE');
  await device('pavo-terminal', { trouble: 'deaf' });
  await type('NUMBER', '10000000146');
  await sees('UNREACHABLE_TITLE');
  await device('pavo-terminal', { trouble: 'none' });
  await tap('RETRY');
  await sees('Ayşe Yılmaz');
});

it('asks from the limit on, and starts no payment without an answer', async () => {
  await device('pavo-cloud', { on: true });
  // A negative limit is not used as it stands: the sums below show 12,000 in force.
  bed.set({ fatura_limit: -5 });
  expect(await invoices.ensureInvoiceForFaturaLimit(11_999.99)).toBe(true);
  expect(await invoices.ensureInvoiceForFaturaLimit(20_000, { accountId: 'c1' })).toBe(true);
  // Rounds to 12,000.00 and so reaches the limit, while 11,999.99 stays below it.
  const first = invoices.ensureInvoiceForFaturaLimit(11_999.996);
  await sees('LIMIT_NOTE');
  await tap('COMMON.CANCEL');
  expect(await first).toBe(false);
  expect(bed.toasts).toEqual([
    'ORDERS_V2.INVOICE_MODAL.LIMIT_REQUIRED',
    'ORDERS_V2.INVOICE_MODAL.LIMIT_CANCELLED',
  ]);

  // A terminal behind the cloud cannot be asked: people type.
  rememberAddress('1000000014', { il: 'Bolu', ilce: 'Gerede' });
  const second = invoices.ensureInvoiceForFaturaLimit(12_000);
  await type('NUMBER', '1000000014');
  await vi.waitFor(() => expect(values()).toContain('Gerede'));
  await type('NUMBER', '10000000146');
  // Gerede was filled in from memory for the former number, and nobody has typed over it.
  expect(values()).not.toContain('Gerede');
  await type('NAME_SURNAME', 'Ayşe');
  await type('CITY', 'van');
  await type('DISTRICT', 'Erciş');
  await tap('SAVE_AND_PAY');
  // A person needs a first name and a surname; one word is refused.
  await sees('ERR_NAME_SURNAME');
  await type('NAME_SURNAME', 'Ayşe  Yılmaz');
  await tap('SAVE_AND_PAY');
  expect(await second).toBe(true);
  // The double space has become one, and the province is written as its proper name.
  expect(invoices.pendingInvoice()).toMatchObject({ unvan: 'Ayşe Yılmaz', il: 'Van', tckNo: '10000000146' });
  await tables.setSelectedTable(desks[1]._id);
  // The pending invoice lasts for one visit, so choosing another table empties it.
  expect(invoices.pendingInvoice()).toBeNull();
});

it('names an invoice on the slip of an Ingenico device', async () => {
  await device('ingenico', { on: true });
  const isAsked = invoices.openInvoiceModal();
  await type('NUMBER', '10000000146');
  const no = await type('INGENICO_INVOICE.NO', 'fsd 12_a');
  // The number is put into capitals without spaces, but the underscore stays and makes it invalid.
  expect([no.value, no.ariaInvalid ?? no.getAttribute('aria-invalid')]).toEqual(['FSD12_A', 'true']);
  await type('INGENICO_INVOICE.NO', 'fsd 12/a');
  await tap('INVOICE_MODAL.ADD');
  await isAsked;
  expect(invoices.pendingIngenicoInvoice()).toEqual({
    source: 2,
    no: 'FSD12/A',
    date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
    irsaliye: false,
    tckNo: '10000000146',
  });
  // No name was typed, so the grouped tax number stands in for it.
  expect(invoices.buyer()).toBe('100 000 001 46');
  expect(await invoices.ensureIngenicoInvoiceForLimit(12_000)).toBe(true);
  // isOffered is called right after each switch, which shows that it reads the setting anew and
  // does not hold on to an earlier result.
  const offers = [true, false].map((isOff) => setTabletDisabled(isOff) && invoices.isOffered());
  expect(offers, 'as this device takes part or not').toEqual([false, true]);
});
