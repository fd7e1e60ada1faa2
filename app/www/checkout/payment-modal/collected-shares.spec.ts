/*
 * Checks what becomes of money that guests have given before their check is paid in full: it must
 * outlast reloads, closed windows and moved guests, be told of in a lasting toast, and end with
 * the booking or with whoever gives it back. takeHalf collects 50.05 of 100.10. The cases then
 * change the check on the test server or let the window go, and read the toasts, the stored shares
 * and what a new draft finds.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { heirs } from '../../core/testing/server-bed';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { pauseFor } from '../../core/requests/pause-for';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { Checkout } from '../checkout';
import { PendingPayments } from '../stored-payments/pending-payments';
import { openDevicePage } from '../testing/device-page';
import {
  DeviceState,
  all,
  bed,
  booked,
  desk,
  openDesk,
  openPayingTable,
  pay,
  startSession,
  tables,
} from '../testing/paying-table';
import { Payment } from '../payment';
import { CollectedShares } from './collected-shares';
import { PaymentDraft } from './payment-draft';

beforeEach(openPayingTable);

const collected = () => TestBed.inject(CollectedShares);
/**
 * Each call builds a new draft, as a window opened again would, so what it shows can only come
 * from what was kept.
 */
const openDraft = () => TestBed.runInInjectionContext(() => new PaymentDraft());
const paidElsewhere = (pays: object) => bed.ask('/table/pay_all', { desk_id: desk._id, pays });

/**
 * Relies on a free table in the same room; without one the callers fail on reading its _id.
 */
const freeTable = async (): Promise<Desk> => {
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  return desks.find(({ status }) => status === 0)!;
};

/**
 * The sum of 10 matters: half of it is 5, which tells the next guests' money from the 50.05 of
 * those before.
 */
const orderAt = (desk_id: string) =>
  bed.ask('/order/create', {
    desk_id,
    items: [{ name: 'Pide', price: 10, count: 1, _id: 'p', unique_id: 'next' }],
  });

/** One of two guests has given cash. */
function takeHalf(): PaymentDraft {
  const draft = openDraft();
  draft.setWhat('split');
  // Takes one of two equal parts. A second addShare on the same draft takes the other and leaves
  // nothing to pay.
  draft.addShare();
  return draft;
}

function reload(): void {
  bed.reload();
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue(null);
  // load looks up CollectedShares only when called, so it gives the one that exists after the
  // reload. It has to be in place before the session starts.
  heirs['shares'] = { load: async () => collected() };
  startSession();
}

it('goes on after a reload with what guests have given, until somebody leaves it', async () => {
  takeHalf();
  reload();
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(['PAY_TOAST.COLLECTED']));
  await openDesk(desk._id);
  expect(TestBed.inject(Checkout).hasCollected()).toBe(true);
  // Dismisses the toast, hence the empty list in the expectation below.
  collected().windowOpened(desk._id);
  const draft = openDraft();
  expect([draft.what(), draft.added(), draft.left(), bed.lastingToasts()]).toEqual([
    'split',
    50.05,
    50.05,
    [],
  ]);
  const question = TestBed.inject(ConfirmService);
  // The no comes first, as it must keep the money; after the yes nothing is left to ask about.
  for (const isSure of [false, true]) {
    // Not awaited yet: it waits for the answer given on the next line.
    const mayLeave = collected().mayLeave(desk._id);
    question.answer(isSure);
    expect(await mayLeave).toBe(isSure);
    expect(TestBed.inject(Checkout).hasCollected()).toBe(!isSure);
  }
});

function giveToOtherWindow(): void {
  const key = `kavro_duty_shares_${desk._id}`;
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage.getItem(key)!), window: 'other' }));
  // A browser sends storage events only to the other windows, so this one has to be told by hand.
  dispatchEvent(new StorageEvent('storage', { key }));
}

it('says nothing more once another window goes on with them', async () => {
  takeHalf();
  collected().windowClosed(desk._id);
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(['PAY_TOAST.COLLECTED']));
  // Lets the effect in CollectedShares note the money as its own. Only then can the next tick see
  // it gone and dismiss the toast.
  TestBed.tick();
  giveToOtherWindow();
  TestBed.tick();
  expect(bed.lastingToasts()).toEqual([]);
});

it.each<[string, () => Promise<unknown>, string, object]>([
  [
    'has closed the check',
    async () => {
      await paidElsewhere({ 1: 100.1 });
      const about = { desk_id: desk._id, adisyon_number: desk.adisyon['number'], user: 'Can' };
      // This event brings the name into the message. The next row pays without it and expects the
      // message that names nobody.
      await bed.ask('/events', { action: 'desk.pay_all', ...about });
    },
    'CLOSED_BY',
    { name: 'Can' },
  ],
  ['has closed it unheard', () => paidElsewhere({ 1: 100.1 }), 'CLOSED', {}],
  [
    'has moved its guests to others',
    async () => {
      const { _id } = await freeTable();
      // Gives the target guests of its own, so that those who move there join another check
      // instead of taking theirs along.
      await orderAt(_id);
      await bed.moveGuests(desk, _id);
    },
    'JOINED',
    {},
  ],
  [
    'has moved them on, together with others whom they had joined',
    async () => {
      const { _id } = await freeTable();
      await orderAt(_id);
      // Keeps the order and the two moves apart in time, so that their sequence can be told from
      // their times.
      await pauseFor(1_000);
      await bed.moveGuests(desk, _id);
      await pauseFor(1_000);
      await bed.moveGuests((await tables().getTable(_id))!, (await freeTable())._id);
    },
    'JOINED',
    {},
  ],
])('says where the money may be when another till %s', async (_, work, key, words) => {
  // The list of toasts holds only keys; the amount and the names are seen in the call.
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  takeHalf();
  await whileTimeFlies(async () => {
    collected().windowClosed(desk._id);
    await pauseFor(5_000);
    expect(bed.lastingToasts()).toEqual(['PAY_TOAST.COLLECTED']);
    await work();
    await tables().getTable(desk._id);
    await pauseFor(15_000);
  }, 100);
  // One message, not two: both carry the toast id of this table, so the later takes the place of
  // the earlier.
  expect(bed.lastingToasts()).toEqual([`PAY_TOAST.COLLECTED_${key}`]);
  expect(warning.mock.lastCall?.[1]).toMatchObject({ amount: '₺50,05', ...words });
  // The old money is still stored here, but it belongs to another check, so the draft of the new
  // guests must start empty.
  await orderAt(desk._id);
  await openDesk(desk._id);
  expect(openDraft().shares()).toEqual([]);
  // Tapping runs the action that ends the money; until then it stays in the storage.
  bed.tapToast();
  expect(Object.keys(localStorage).filter((key) => key.includes('duty_shares'))).toEqual([]);
});

it('goes on at the table to which another till has moved the guests', async () => {
  const warning = vi.spyOn(TestBed.inject(OrderToasts).always, 'warning');
  takeHalf();
  const target = await freeTable();
  await bed.moveGuests(desk, target._id);
  await whileTimeFlies(async () => {
    collected().windowClosed(desk._id);
    await new Promise((done) => setTimeout(done, 5_000));
  }, 100);
  expect(warning.mock.lastCall?.[1]).toMatchObject({ desk: target.name });
  await openDesk(target._id);
  const draft = openDraft();
  // windowOpened is not called here. The tick runs the effect that dismisses the toast of an entry
  // no longer held under the old table.
  TestBed.tick();
  expect([draft.added(), bed.lastingToasts()]).toEqual([50.05, []]);
});

it('is kept once where another window had begun to collect it before the guests moved', async () => {
  takeHalf();
  giveToOtherWindow();
  const target = await freeTable();
  await bed.moveGuests(desk, target._id);
  await openDesk(target._id);
  openDraft().addShare();
  // Found by its check, not by its table. Had a second entry stayed behind under another id, the
  // end below would remove just one and the last line would find the other.
  expect(collected().of(desk)?.shares).toHaveLength(2);
  collected().end(desk._id);
  expect(collected().of(desk)).toBeUndefined();
});

it('is not forgotten for what the next guests of that table give', async () => {
  takeHalf();
  const [{ _id: from }, { _id: to }] = [desk, await freeTable()];
  await bed.moveGuests(desk, to);
  await orderAt(from);
  await openDesk(from);
  collected().windowOpened(from);
  // The same table now has another check, so the 50.05 is set aside under an id of its own instead
  // of being overwritten. That id is not the open window's, so its toast appears although this
  // table is open.
  expect(takeHalf().added()).toBe(5);
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(['PAY_TOAST.COLLECTED']));
  await openDesk(to);
  expect(openDraft().added()).toBe(50.05);
  TestBed.tick();
  expect(bed.lastingToasts()).toEqual([]);
  await openDesk(from);
  expect(openDraft().added()).toBe(5);
});

it('ends with the booking', async () => {
  const draft = takeHalf();
  draft.addShare();
  // Plays the payment window: it pays what the draft has collected and closes without a result.
  const complete = async (_: unknown, { pay }: { pay(payment: Payment): Promise<boolean> }) => {
    await pay(draft.payment());
    return null;
  };
  vi.mocked(TestBed.inject(Dialogs).open).mockImplementation(complete as unknown as Dialogs['open']);
  await TestBed.inject(Checkout).openPaymentModal();
  expect([collected().of(desk), bed.lastingToasts()]).toEqual([undefined, []]);
});

it.each([
  ['arrives later', { kind: 'delay', delayMs: 100 }, [], false],
  ['was lost', { kind: 'refuse' }, ['PAY_TOAST.COLLECTED'], true],
])('says nothing after a reload until it is known whether the payment %s', async (_, fault, told, isKept) => {
  const path = '/table/pay_all';
  await bed.control('faults', { method: 'POST', path, ...fault });
  const draft = takeHalf();
  draft.addShare();
  void pay(draft.payment());
  const requests = () => bed.control<{ path: string }[]>('requests');
  // The reload must come after the payment has reached the server, or there would be no doubt
  // about it to settle.
  await vi.waitUntil(async () => (await requests()).some((one) => one.path === path), { interval: 1 });
  bed.toasts.length = 0;
  await whileTimeFlies(async () => {
    reload();
    await pauseFor(4_000);
    // While the payment may still be booked, only that doubt is told, not the collected money.
    expect(bed.toasts).toEqual(['PAY_TOAST.IN_DOUBT']);
    await pauseFor(90_000);
  }, 100);
  expect(bed.toasts.filter((text) => text.includes('COLLECTED'))).toEqual(told);
  expect(!!collected().of(desk)).toBe(isKept);
});

it.each([
  ['a card that a device has yet to charge', true, 1, false],
  ['a card that was charged by hand', false, 1, true],
  ['a transfer, beside a device', true, 16, true],
])('asks whoever leaves whether %s goes back', async (_, on, method, isAsked) => {
  const { settings } = await bed.control<DeviceState>('devices/ingenico', { on });
  bed.set(settings);
  const draft = openDraft();
  draft.setWhat('split');
  draft.pickMethod(draft.methods().find(({ index }) => index === method)!);
  draft.addShare();
  // Not awaited, as only the question counts. It is put before the first wait, so the next line
  // can already see it.
  void collected().mayLeave(desk._id);
  expect(!!TestBed.inject(ConfirmService).question()).toBe(isAsked);
});

it('asks for what a guest has given in cash while a terminal still waits for the card of another', async () => {
  const terminal = (how: object) => bed.control<DeviceState>('devices/pavo-cloud', how);
  bed.set((await terminal({ on: true, guest: 'thinks' })).settings);
  openDevicePage(terminal);
  await whileTimeFlies(async () => {
    void pay({ ...all, pays: { 1: 100.1 }, sum: 100.1 });
    // The terminal must be waiting for the card before the cash is taken; that overlap is what is
    // tested.
    await vi.waitUntil(async () => (await terminal({})).asks, { interval: 1 });
    takeHalf();
    // Both ways of losing the window are tried in turn. The answer no keeps the money for the
    // second round.
    for (const isReloaded of [false, true]) {
      if (isReloaded) reload();
      else collected().windowClosed(desk._id);
      await pauseFor(5_000);
      expect(bed.lastingToasts()).toContain('PAY_TOAST.COLLECTED');
      const mayLeave = collected().mayLeave(desk._id);
      TestBed.inject(ConfirmService).answer(false);
      expect(await mayLeave).toBe(false);
    }
    // The card now pays the whole 100.10, so the cash is left over and the message changes to say
    // who closed the check.
    await terminal({ guest: 'pays' });
    TestBed.inject(PendingPayments).backOnline();
    await pauseFor(90_000);
  }, 200);
  // The card has paid for all of it.
  expect([await booked(), bed.lastingToasts()]).toEqual([[100.1], ['PAY_TOAST.COLLECTED_CLOSED_BY']]);
});
