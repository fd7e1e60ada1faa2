/*
 * Checks that the favourites category appears at the head of the menu once the setting is on, and
 * not before.
 */
import { expect, it } from 'vitest';
import type { Menu } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk } = startTill();

it('puts what guests order most before everything else, where the business wants it', async () => {
  const first = async () => (await ask<Menu[]>('GET /menu/get')).data[0]!.sub_categories[0]!;
  const { _id: desk_id } = await desk('Masa 2');
  // A count of 99 is meant to outdo whatever the till already has on its checks and receipts, so
  // tea must come first. The 8 expected below is the limit on favourites.
  const line = { _id: 'p', unique_id: 'tea', name: 'Çay', kdv: 10, count: 99, price: 45 };
  await ask('POST /order/create', { desk_id, items: [line] });
  expect((await first()).name).not.toBe('Favoriler');
  await ask('POST /rest/update_settings', { settings: { favori_urunler_hep_gozuksun: true } });
  const { name, products } = await first();
  expect([name, products[0]!.name, products.length]).toEqual(['Favoriler', 'Çay', 8]);
});
