/*
 * Checks which payments go through without a paired terminal, and that each payment method comes
 * back from the terminal as itself. The first test pays through the whole checkout on a shared
 * paying table, while the second calls `PavoLocalCheck` directly, without storing or booking a
 * sale.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { RestSettings } from '../../core/session/session-records';
import { all, bed, booked, desk, openPayingTable, pay } from '../testing/paying-table';
import { PavoLocalCheck } from './pavo-local-check';

beforeEach(openPayingTable);

const pavo_terminals = [{ sicil_name: 'Kasa', sicil_no: '1' }];
const replaced = { pavo_terminals };
const isPaired = (isIt: boolean) => ({ data: [{ sicil_no: '1', isPaired: isIt }], status: true });

// Each case gives the settings, the faked pairing reply, the amounts by method index, and the
// refusal expected, or null where the payment should pass.
it.each<[string, RestSettings, object, Record<string, number>, string | null]>([
  ['takes cash where no terminal was added yet', {}, {}, { 0: 100.1 }, null],
  ['takes cash where none is paired', replaced, { body: isPaired(false) }, { 0: 100.1 }, null],
  [
    'takes no cash beside a terminal while nobody answers',
    replaced,
    { status: 500 },
    { 0: 100.1 },
    'UNREACHED',
  ],
  [
    'takes no card where none is paired',
    replaced,
    { body: isPaired(false) },
    { 0: 50, 1: 50.1 },
    'NOT_PAIRED',
  ],
])('%s', async (_, settings, answer, pays, refusal) => {
  bed.set({ pavo: true, ...settings });
  // `answer` is spread last, so its status of 500 replaces the 200 given before it.
  await bed.control('faults', { path: '/pavo/pairing_status', status: 200, times: 9, ...answer });
  expect(await pay({ ...all, pays, sum: 100.1 })).toBe(!refusal);
  expect(await booked()).toEqual(refusal ? [] : [100.1]);
  // A payment that passes must show no toast; a refused one shows exactly one, compared by the
  // last part of its key.
  expect(bed.toasts.map((text) => text.split('.').at(-1))).toEqual(refusal ? [refusal] : []);
});

it('books each method as what it is, and asks for a credit card for no other', async () => {
  const { settings } = await bed.control<{ settings: RestSettings }>('devices/pavo-terminal', {
    on: true,
    guest: 'pays',
  });
  const check = TestBed.inject(PavoLocalCheck);
  const [terminal] = settings['pavo_terminals'] as object[];
  // Collects labels instead of failing at once, so one run names each method that went wrong.
  const wrong: string[] = [];
  for (const { index, label } of PAYMENT_METHODS) {
    const pays = { [index]: 100.1 };
    const body = { desk_id: desk._id, pays, pay_amount: 100.1, selected_unique_ids: null };
    const data = await check.prepare({ ...body, cari_user_id: null, invoice: null });
    const sale = { orderNo: label, payAmount: 100.1, originalPays: pays, terminal, details: {} };
    const answer = await check.sell(sale as never, data, new AbortController().signal);
    const word = check.wordOf(answer, sale as never);
    const isCard = data.PaymentInformations!.some(({ Mediator }) => Mediator === 2);
    // False if the sale was not taken. It then has no keys, the joined text is empty, and the
    // method is counted as wrong.
    const booked = word.is === 'taken' && word.confirmPayload.pays;
    if (isCard !== (index === 1) || Object.keys(booked).join() !== String(index)) wrong.push(label);
  }
  expect(wrong).toEqual([]);
});
