/*
 * Drives the kitchen queue from outside, through the same calls a till makes: dishes are sold,
 * orders marked ready, checks paid, and the queue read back after each step. A hook switches the
 * order screen on before each test, with direct sale and a clearing time of five minutes, and the
 * expected lists rest on those settings. The helpers work on the till that `startTill` opened.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Fields } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk } = startTill();

interface Queue {
  orders: { _id: string; label: string; ready: boolean; paid: boolean; items: Fields[] }[];
}

/**
 * The dish name doubles as the line's `_id`, which is why the reorder call below can name Kahve in
 * its path. The table goes into `unique_id`, so the same dish at two tables gives two keys.
 */
const sell = async (table: string, ...dishes: string[]) => {
  const items = dishes.map((name) => ({
    _id: name,
    unique_id: `${table} ${name}`,
    name,
    count: 1,
    price: 45,
  }));
  return ask('POST /order/items', { desk_id: (await desk(table))._id, items });
};
const queue = async (what = '') => (await ask<Queue>(`GET /order/prep_orders?${what}`)).data.orders;
/**
 * Takes whichever order heads the queue at that moment, so the queue must not be empty.
 */
const ready = async (hazir: boolean) =>
  ask(`PATCH /order/prep_orders/${(await queue())[0]!._id}/ready`, { hazir });

beforeEach(() =>
  ask('POST /rest/update_settings', {
    settings: { siparis_ekrani: true, order_screen: { dogrudan_satis: true, auto_clear_min: 5 } },
  }),
);

it('queues one order a check, and what is ordered after it was ready comes next', async () => {
  await sell('Masa 2', 'Çay');
  await sell('Masa 2', 'Simit');
  await sell('Masa 3', 'Kahve');
  await ask('POST /__local/platforms/order', {});
  expect((await queue()).map(({ items }) => items.map(({ name }) => name))).toEqual([
    ['Çay', 'Simit'],
    ['Kahve'],
  ]);
  await ready(true);
  await sell('Masa 2', 'Su');
  // The list must match in length too: the ready order of Çay and Simit is gone, and Su did not
  // join it.
  expect(await queue()).toMatchObject([
    { items: [{ name: 'Kahve' }], ready: false },
    { items: [{ name: 'Su' }], ready: false },
  ]);
  // The same again.
  await ask(`POST /order/desks/${(await desk('Masa 3'))._id}/items/Kahve/reorder`, {});
  expect((await queue())[0]!.items).toMatchObject([{ name: 'Kahve' }, { name: 'Kahve' }]);
});

it('shows the kitchen everything, and the boards their rooms', async () => {
  await sell('Masa 2', 'Çay');
  // Settings merge one level deep, so this board replaces the whole `order_screen`, the clearing
  // time included.
  const board = { dogrudan_satis: true, saloon_ids: ['another'] };
  await ask('POST /rest/update_settings', { settings: { order_screen: board } });
  expect([await queue(), await queue('include_cleared=1')]).toMatchObject([[], [{ ready: false }]]);
});

it('keeps a sale that is paid, and clears it some minutes after it was ready', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await sell('Masa 2', 'Çay');
  await ask('POST /table/pay_all', { desk_id: (await desk('Masa 2'))._id, pays: { 0: 45 } });
  await ready(true);
  expect(await queue()).toMatchObject([{ ready: true, paid: true }]);
  // Lands exactly on the limit: 5 × 60,000 ms after the order was ready, it is already cleared and
  // 0 seconds are left.
  vi.setSystemTime(Date.now() + 5 * 60_000);
  expect(await queue()).toEqual([]);
  expect(await queue('include_cleared=1')).toMatchObject([{ auto_clear_in_seconds: 0 }]);
  vi.useRealTimers();
});
