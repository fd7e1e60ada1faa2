/*
 * Runs both payment services against a server bed. For platform orders, one helper places the
 * order, adds a line if asked, selects its desk and reads the closing from one service and the
 * offered methods from the other, so the tests can hold the two to the same answer. The last two
 * tests need no order: they compare labels with the local server and switch settings.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { paymentName } from '../../../../local-server/payment-names';
import { Desk } from '../../checks/desk';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { TableService } from '../../tables/desks/table.service';
import { OnlinePaymentOptionsService } from './online-payment-options.service';
import { PaymentMethodsService } from './payment-methods.service';

let bed: ServerBed;
beforeEach(async () => {
  bed = await serverBed();
});

const CARDS = [36, 43, 45, 48];
const AT_THE_DOOR = [0, 1, 2];

/** Opens the desk of an order, and tells what can be paid with and how it is closed. */
async function openOrder(order: object, added = 0) {
  const { _id } = await bed.control<Desk>('platforms/order', order);
  const items = [{ _id: 'tea', name: 'Çay', price: added, count: 1, unique_id: 'tea' }];
  if (added) await bed.ask('/order/items', { desk_id: _id, items });
  const desk = (await TestBed.inject(TableService).setSelectedTable(_id))!;
  // `closingOf` only asks whether this part is zero, so the price of the added line can stand for
  // it.
  const closing = TestBed.inject(OnlinePaymentOptionsService).closingOf(desk, added)!;
  const methods = TestBed.inject(PaymentMethodsService).enabledPaymentMethods();
  return { closing, offered: methods.map(({ index }) => index) };
}

// Both services filter `PAYMENT_METHODS`, so the lists must match in order too; migrosyemek is
// written out because 37 falls between 36 and 43.
it.each([
  ['deliveryhero', 11, [11, 17, ...CARDS]],
  ['trendyol', 26, [26, ...CARDS, 57]],
  ['getir', 22, [22, ...CARDS]],
  ['fuudy', 28, [28, ...CARDS]],
  ['migrosyemek', 37, [36, 37, 43, 45, 48]],
  ['reztoran', 14, [14, ...CARDS]],
])('closes an order that was paid at %s with its own payments', async (platform, own, allowed) => {
  const { closing, offered } = await openOrder({ platform });
  expect([closing.isPaidOnline, closing.primary.index, offered]).toEqual([true, own, allowed]);
  expect(closing.options.map(({ index }) => index)).toEqual(allowed);
});

it.each<[string, object, number, number]>([
  ['as the guest wants to pay at the door', { method: 3 }, 0, 3],
  ['in cash, when something was added to what was paid there', {}, 25, 0],
])('closes an order %s', async (_, order, added, primary) => {
  const { closing, offered } = await openOrder(order, added);
  // With 25 added, the order no longer counts as paid online and the primary falls to cash, 0;
  // method 3 goes through `doorIndex` and stays 3.
  expect([closing.isPaidOnline, closing.primary.index]).toEqual([false, primary]);
  expect(offered.slice(0, 3)).toEqual(AT_THE_DOOR);
  // Neither what the platforms take nor what nobody pays.
  expect(offered.filter((index) => [7, 11, 26].includes(index))).toEqual([]);
});

it('has the names under which the local server reports payments', () =>
  expect(
    PAYMENT_METHODS.map(({ index }) => paymentName(index)),
    'A new method also has its label in local-server/payment-names.ts, in the same place.',
  ).toEqual(PAYMENT_METHODS.map(({ label }) => label)));

it('offers what the business takes, and no meal cards for lipsticks', () => {
  const methods = TestBed.inject(PaymentMethodsService);
  const keys = () => methods.enabledPaymentMethods().map(({ key }) => key);
  // No desk is open, so settings alone decide: null and unset keys fall back to on, while '0' and
  // the text 'true' must not switch a method on.
  bed.set({ nakit: 1, kredi: '0', hopi: 'true', sodexo: null });
  expect(keys().slice(0, 3)).toEqual(['nakit', 'edendred', 'sodexo']);
  expect(keys()).not.toContain('hopi');
  bed.set({ ui_business_sector: 'cosmetics_store' });
  expect(keys().slice(0, 3)).toEqual(['nakit', 'grupanya', 'morlent_odenmez']);
});
