/*
 * Tests the payment switches against a test server, and the helpers that search, group and shorten
 * the list of methods. Every test begins with a new server bed and a new PaymentSwitches, so no
 * saving under way is carried over from the test before.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { Rest } from '../../core/session/session-records';
import { findMethods, grouped, namesInShort } from './method-list';
import { PaymentSwitches } from './payment-switches';

let bed: ServerBed;
let switches: PaymentSwitches;
/**
 * Gives the methods in the order of PAYMENT_METHODS, not in that of the keys, and silently drops a
 * key that doesn't exist.
 */
const methods = (...keys: string[]) => PAYMENT_METHODS.filter(({ key }) => keys.includes(key));
const onServer = async (key: string) => (await bed.ask<{ rest: Rest }>('/auth/me')).rest.settings![key];
const states = (...keys: string[]) => methods(...keys).map((method) => switches.isOn(method));

beforeEach(async () => {
  bed = await serverBed();
  // The class calls inject() in its field initialisers, which works only inside an injection
  // context.
  switches = TestBed.runInInjectionContext(() => new PaymentSwitches());
});

it('switches a group in one request, without those that are on already or on their way', async () => {
  bed.set({ sodexo: false, multinet: 0, setcard: 'true' });
  await bed.control('requests', undefined, 'DELETE');
  // Deliberately not awaited: the next line has to look while the request is still on its way,
  // when the method counts as saving but still shows as off.
  const first = switches.switch(methods('sodexo'), true);
  expect([switches.isSaving('sodexo'), states('sodexo')]).toEqual([true, [false]]);
  // Of these four, sodexo is still being saved and metropol is on already. Only multinet and
  // setcard are left for the second request; the text 'true' doesn't count as on for setcard.
  await Promise.all([first, switches.switch(methods('sodexo', 'multinet', 'setcard', 'metropol'), true)]);
  const sent = await bed.control<{ path: string; body: { method: object } }[]>('requests');
  expect(sent.map(({ body }) => body.method)).toEqual([{ sodexo: true }, { multinet: true, setcard: true }]);
  expect(states('sodexo', 'multinet', 'setcard')).toEqual([true, true, true]);
});

it.each([
  ['stays as it was when the server refuses', { status: 200, body: { status: false } }, true],
  ['is off although the answer got lost', { kind: 'lose-answer' }, false],
])('%s', async (_, fault, isOn) => {
  await bed.control('faults', { method: 'POST', path: '/payment/update_method', ...fault });
  await switches.switch(methods('havale'), false);
  // The method starts out on. A refusal leaves it on and shows a message; a lost answer ends with
  // it off and no message. Either way the mark for saving must be gone.
  expect([states('havale'), switches.isSaving('havale')]).toEqual([[isOn], false]);
  expect(bed.toasts).toEqual(isOn ? ['SETTINGS.PAYMENT.SAVE_FAILED'] : []);
});

it('gives a quick button another method', async () => {
  await switches.choose('secondary_payment_slot', methods('havale')[0]);
  expect(await onServer('secondary_payment_slot')).toBe('havale');
});

it('offers no meal cards where nobody eats', () => {
  expect(switches.listed).toEqual(PAYMENT_METHODS);
  bed.set({ ui_business_sector: 'cosmetics_store' });
  // The list is filtered only once, in the constructor, so a change of sector needs a new instance
  // to show.
  const { listed } = TestBed.runInInjectionContext(() => new PaymentSwitches());
  expect(listed).toEqual(PAYMENT_METHODS.filter(({ group }) => group !== 'meal'));
  expect(grouped(listed).map(({ group }) => group)).toEqual(['cash', 'card', 'bank', 'online', 'other']);
});

it.each([
  ['kart', ['kredi', 'oyak']],
  ['CASH', ['nakit']],
  ['ozel', ['ozel_odeme']],
])('finds by "%s" %o', (term, keys) => {
  // Renames just one method, which proves that the search goes by the names it is handed and not
  // only by the labels in the list.
  const found = findMethods(PAYMENT_METHODS, term, ({ key, label }) => (key === 'nakit' ? 'Cash' : label));
  expect(found.map(({ key }) => key)).toEqual(keys);
});

it('names three of many', () => {
  expect(namesInShort(['A', 'B', 'C', 'D'])).toBe('A, B, C…');
});
