import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { checkIdentity } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { TableService } from '../tables/desks/table.service';
import { KitchenTickets } from './kitchen-tickets';
import { OrderSending } from './order-sending';

let bed: ServerBed;
let tickets: KitchenTickets;
let [here, there] = ['', ''];
const line = (name: string) => ({ _id: name, unique_id: name, name, price: 10, count: 1, printer: 'Mutfak' });
const read = async (deskId: string) => (await TestBed.inject(TableService).getTable(deskId))!;
const printed = async () => (await bed.papers()).map(({ text }) => /x (\w+)/.exec(text)?.[1]);

/** Soup and rice wait for a card payment at the first desk, which was refused. */
beforeEach(async () => {
  bed = await serverBed();
  tickets = TestBed.inject(KitchenTickets);
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`);
  [here, there] = desks.filter(({ status }) => status === 0).map(({ _id }) => _id);
  const items = [line('soup'), line('rice')];
  await bed.ask('/order/create', { desk_id: here, items });
  const desk = await read(here);
  await tickets.arrived(tickets.hold(desk, items, { untilPaid: true }), desk);
});

it("takes over what an earlier version has held back, where its guests are still this business's", async () => {
  await bed.ask('/order/create', { desk_id: there, items: [line('tea')] });
  const at = Date.now();
  const entry = (item: string, since = at) => ({ items: [line(item)], at: since });
  const gone = { elsewhere: entry('tea') };
  const old = { [there]: entry('tea'), [here]: entry('beer'), yesterday: entry('tea', at - 86_400_000) };
  localStorage.setItem('kavro_deferred_payment_tickets', JSON.stringify({ ...old, ...gone }));
  for (let start = 0; start < 2; start++) TestBed.inject(OrderSending).sessionStarted();
  await vi.waitFor(() =>
    expect(JSON.parse(localStorage.getItem('kavro_deferred_payment_tickets')!)).toEqual(gone),
  );
  expect(Object.fromEntries(tickets.heldLines())).toEqual({ [here]: 2, [there]: 1 });
  await tickets.release(await read(there));
  expect(await printed()).toEqual(['tea']);
});

it('cooks for the guests who pay, not for those who sat there before', async () => {
  await bed.ask('/table/pay_all', { desk_id: here, pays: { 0: 20 } });
  await bed.ask('/order/create', { desk_id: here, items: [line('tea')] });
  const next = await read(here);
  expect(tickets.heldOn(next)).toBe(0);
  await tickets.release(next);
  expect(await printed()).toEqual([]);
  // Somebody is still asked whether the others ever got their food.
  expect([...tickets.heldLines()]).toEqual([[here, 2]]);
});

it('cooks for each check what stands on it when another till has moved a dish', async () => {
  const move = { source_desk: here, target_desk: there, items: ['rice'], kuver: 0 };
  await bed.ask('/table/move', move);
  await tickets.release(await read(here));
  expect(await printed()).toEqual(['soup']);
  expect(tickets.heldOn(await read(there))).toBe(1);
  await tickets.release(await read(there));
  expect(await printed()).toEqual(['soup', 'rice']);
  expect(tickets.heldLines().size).toBe(0);
});

it('cooks for a check that its payment has already taken off the desk', async () => {
  const check = checkIdentity(await read(here));
  await bed.ask('/table/pay_all', { desk_id: here, pays: { 0: 20 } });
  await tickets.release(await read(here), check);
  expect(await printed()).toEqual(['soup']);
});

it('cooks nothing a day later', async () => {
  const desk = await read(here);
  const tomorrow = Date.now() + 24 * 3_600_000;
  vi.spyOn(Date, 'now').mockReturnValue(tomorrow);
  expect(tickets.heldLines().size).toBe(0);
  await tickets.release(desk);
  expect(await printed()).toEqual([]);
});
