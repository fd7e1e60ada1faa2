/*
 * Proves that a message about unrecorded money lasts while the check is unpaid and goes once it is
 * paid. Most tests let a payment fail through failToPay, then pay here or elsewhere or move the
 * guests, and compare the whole list of lasting toasts, so a doubled message fails them too. A
 * payment at this till takes effect at once; for others the clock must run, because UnpaidNotices
 * looks for them in a loop with pauses.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk, readDesk } from '../../checks/desk';
import { getPartialPayableUnitItems } from '../../checks/payable-units';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { LiveDesks } from '../../tables/saloons/live-desks';
import {
  all,
  bed,
  desk,
  inCash,
  line,
  openPayingTable,
  pay,
  startSession,
  tables,
} from '../testing/paying-table';

beforeEach(openPayingTable);

const lost = { method: 'POST', path: '/table/pay_*', kind: 'refuse' };
const desks = () =>
  bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`).then((room) => room.desks);
const free = async () => (await desks()).find(({ status }) => status === 0)!;
const minutes = (count: number) => whileTimeFlies(() => pauseFor(count * 60_000), count * 60 + 30);
/**
 * Asks the server directly, past this till's own payment code, so the message can only go through
 * the search in UnpaidNotices. The sum is the whole check: 33.35 and 66.75 in the test with
 * portions add up to 100.10.
 */
const paidElsewhere = (desk_id = desk._id) => bed.ask('/table/pay_all', { desk_id, pays: { 0: 100.1 } });

/** It is told in the first minutes that the money was not recorded. */
async function failToPay(payment = inCash): Promise<void> {
  await bed.control('faults', lost);
  expect(await whileTimeFlies(() => pay(payment), 150)).toBe(false);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  // Without this the next payment here would fail as well.
  await bed.control('faults', undefined, 'DELETE');
}

it('says that money can be taken again until it is taken here', async () => {
  await failToPay();
  expect(await pay(inCash)).toBe(true);
  expect(bed.lastingToasts()).toEqual([]);
});

it.each<[string, () => Promise<unknown>]>([
  ['is taken at another till, as only the books show', () => paidElsewhere()],
  [
    'is taken there, at the table to which the guests have moved',
    async () => {
      const { _id } = await free();
      await bed.moveGuests(desk, _id);
      await paidElsewhere(_id);
    },
  ],
  [
    'is taken there, together with that of others whom they had just joined',
    async () => {
      const { _id } = await free();
      // Ordered before the move, so that the guests join a table that has a check already.
      await orderAt(_id);
      await bed.moveGuests(desk, _id);
      await paidElsewhere(_id);
      const about = { desk_id: _id, adisyon_number: 99, user: 'Can' };
      await bed.ask('/events', { action: 'desk.pay_all', ...about });
    },
  ],
])('says so until it %s', async (_, work) => {
  await failToPay();
  await work();
  // Pauses between looks at a closed check double from 10 seconds: 10, 20 and 40 are over after
  // 70, so two minutes hold several looks.
  await minutes(2);
  expect(bed.lastingToasts()).toEqual([]);
});

/**
 * The callbacks above read this constant only when the tests run, after it is set. The separate
 * unique_id keeps the line apart from the first one when both checks become one.
 */
const orderAt = (desk_id: string) =>
  bed.ask('/order/create', { desk_id, items: [{ ...line, unique_id: 'next' }] });

it.each([
  ['have changed tables', false],
  ['have joined others', true],
])('goes on, and names the table, when the guests %s', async (_, hasOthers) => {
  const error = vi.spyOn(TestBed.inject(OrderToasts).always, 'error');
  const text = vi.spyOn(TestBed.inject(Translations), 'text');
  await failToPay();
  const { _id, name } = await free();
  if (hasOthers) await orderAt(_id);
  await bed.moveGuests(desk, _id);
  // The next guests sit down.
  await orderAt(desk._id);
  await minutes(2);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  // The third argument holds the toast's options. A check found at another table has its message
  // shown again under the same id, so the list above still has one entry.
  expect(error.mock.lastCall?.[2]?.description).toBe('PAY_TOAST.GUESTS_NOW_AT');
  expect(text).toHaveBeenCalledWith('PAY_TOAST.GUESTS_NOW_AT', { desk: name });
  await paidElsewhere(_id);
  await minutes(2);
  expect(bed.lastingToasts()).toEqual([]);
});

it('proves nothing by a check that nobody finds, nor by portions that were paid of it', async () => {
  const part = { pays: { 0: 33.35 }, selectedPartialPaymentItemKeys: ['a'] };
  await bed.ask('/table/pay_partial', { desk_id: desk._id, ...part });
  await tables().refreshSelectedTable();
  await failToPay({ ...all, pays: { 0: 66.75 }, sum: 66.75 });
  // Nobody has written down that they moved, and this till has never shown where they are.
  await bed.ask('/table/move', { source_desk: desk._id, target_desk: (await free())._id, allitems: true });
  const live = TestBed.inject(LiveDesks);
  live.show(
    (await desks()).map((one) => readDesk(one)!),
    live.ask(),
  );
  // A check that is not found keeps the loop going, and books with fewer units than were ordered
  // do not count as payment.
  await minutes(10);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
});

it('says nothing of an earlier try while a later one is in doubt: that may be recorded', async () => {
  await failToPay();
  await bed.control('faults', lost);
  const seen = await whileTimeFlies(async () => {
    // Not awaited yet, so that the toasts can be read six seconds later, while the outcome is
    // still open.
    const isPaid = pay(inCash);
    await pauseFor(6_000);
    const inDoubt = bed.lastingToasts();
    await isPaid;
    return [inDoubt, bed.lastingToasts()];
  }, 150);
  expect(seen).toEqual([['PAY_TOAST.IN_DOUBT'], ['PAY_TOAST.NOT_ARRIVED']]);
});

it('stays beside the word that a later payment could not begin, which is said once', async () => {
  await failToPay();
  bed.goSilent();
  // The second tap replaces the message of the first; sayNotBegun takes back only those with
  // hasNotBegun, so NOT_ARRIVED stays.
  for (let tap = 0; tap < 2; tap++) expect(await whileTimeFlies(() => pay(inCash))).toBe(false);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED', 'PAY_TOAST.UNREACHED']);
  bed.comeBack();
  expect(await pay(inCash)).toBe(true);
  expect(bed.lastingToasts()).toEqual([]);
});

it('stays for one guest when another one pays for a portion', async () => {
  const portion = (key: string, sum: number) => ({
    ...all,
    ...{ pays: { 0: sum }, sum, from: 'dialog' as const },
    part: { selectionKeys: [key], remaining: null, discount: null },
  });
  const [first, ...others] = getPartialPayableUnitItems(desk.adisyon);
  // It must have another key than the first unit: with the same one, paying it would empty the
  // notice's lines and end the message.
  const last = others.at(-1)!;
  await failToPay(portion(first.selectionKey, first.amount));
  expect(await pay(portion(last.selectionKey, last.amount))).toBe(true);
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  await tables().refreshSelectedTable();
  expect(await pay(portion(first.selectionKey, first.amount))).toBe(true);
  expect(bed.lastingToasts()).toEqual([]);
});

it('takes that back also where another page has found it out', async () => {
  await bed.control('faults', lost);
  // The race gives up after three seconds, so the page goes before the payment has an outcome.
  // Notices live in a Map in memory, so the message seen later is told by the new page.
  await whileTimeFlies(() => Promise.race([pay(inCash), pauseFor(3_000)]));
  bed.reload();
  await whileTimeFlies(async () => {
    startSession();
    await pauseFor(70_000);
  });
  expect(bed.lastingToasts()).toEqual(['PAY_TOAST.NOT_ARRIVED']);
  await paidElsewhere();
  await minutes(2);
  expect(bed.lastingToasts()).toEqual([]);
});
