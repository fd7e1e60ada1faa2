/*
 * Tests ordering through the till's routes: how lines are kept, how discounts and tax exemptions
 * change the total, how like lines merge and how guests order by phone. The tests work mostly on
 * the table "Masa 2", whose id is fetched before each of them. The line helper makes an order line
 * with 18 % VAT included in its price, order sends such lines, and check reads the resulting check
 * back.
 */
import { beforeEach, expect, it } from 'vitest';
import { idOf } from '../ids.ts';
import type { Desk, Fields, Line } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk, check } = startTill();

let desk_id: string;
beforeEach(async () => {
  desk_id = (await desk('Masa 2'))._id;
});

const line = (unique_id: string, price: number, fields: Fields = {}) => ({
  _id: 'p',
  unique_id,
  name: unique_id,
  price,
  count: 1,
  kdv: 18,
  ...fields,
});
const order = (...items: object[]) => ask<Desk>('POST /order/items', { desk_id, items });

it('keeps every line as often as it comes, without what the till keeps for itself', async () => {
  const first = { desk_id, kuver: 2, items: [line('a', 45, { new: true, cart_item_id: 'x' })] };
  await ask('POST /order/create', first);
  // The same request twice is two orders, so the line appears twice and 45 becomes 90. The covers
  // stay at 2, as they are set and not added up.
  await ask('POST /order/create', first);
  const { items, total_price, kuver } = await check('Masa 2');
  expect([items.map(({ unique_id }) => unique_id), total_price, kuver]).toEqual([['a', 'a'], 90, 2]);
  expect(items[0]).not.toHaveProperty('new');
  // A table with something on its check can't simply be cleared.
  expect(await ask('POST /table/clear', { desk_id })).toMatchObject({ status: false });
});

it('lets a guest wait again who orders more after the first part was ready', async () => {
  await order(line('soup', 90));
  await ask(`PATCH /order/desks/${desk_id}/siparis_ekrani`, { hazirlandi: true });
  expect(await desk('Masa 2')).toMatchObject({ siparis_ekrani: { hazirlandi: true } });
  await order(line('tea', 45));
  // The whole mark has to disappear, since the new tea isn't ready yet.
  expect(await desk('Masa 2')).not.toHaveProperty('siparis_ekrani');
});

it('shows that the printed check lacks what was ordered since', async () => {
  await order(line('soup', 90));
  const { name, room_id: saloon_id } = await desk('Masa 2');
  // Status 3 is saved by hand here; the next order has to bring it back to 2.
  await ask('POST /table/save', { saloon_id, table: { _id: desk_id, name, status: 3 } });
  await order(line('tea', 45));
  expect((await desk('Masa 2')).status).toBe(2);
});

it('says what became of gifts that cannot be given, once', async () => {
  const lines = [line('tea', 45), line('cake', 0, { prize_id: 'g' })];
  // The reason set here holds for one order. The first refuses the whole order and the second
  // leaves out just the cake, so a single tea is on the check afterwards; the third order goes
  // through without a reason.
  await ask('POST /__local/prizes', { reason: 'PRIZE_NOT_AVAILABLE' });
  expect(await order(...lines)).toMatchObject({ status: false, reason: 'PRIZE_NOT_AVAILABLE' });
  await ask('POST /__local/prizes', { reason: 'PRIZE_SKIPPED' });
  expect(await order(...lines)).toMatchObject({ status: true, reason: 'PRIZE_SKIPPED' });
  expect((await check('Masa 2')).items).toMatchObject([{ unique_id: 'tea' }]);
  expect(await order(...lines)).not.toHaveProperty('reason');
});

const percent = { discount_type: 'percent', discount: 10, neden: 'Esnaf' };
/**
 * Without a reason, t is a total that stays: 236 becomes 200 and remains 200 when a dish is added.
 * The gift below has a reason, so its 36 is a fixed amount off and 354 becomes 318.
 */
const newTotal = { discount_type: 'amount', discount: 36, t: 200 };
const gift = { discount_type: 'amount', discount: 36, t: 200, neden: 'Hoşgeldin' };

it.each([
  ['10 % off', percent, null, 212.4, 318.6],
  ['a new total', newTotal, null, 200, 200],
  ['a gift', gift, null, 200, 318],
  ['diplomats', null, 'diplomatik', 200, 300],
  ['diplomats with 10 % off', percent, 'diplomatik', 180, 270],
  ['tax withheld', null, 'tevkifat', 218, 327],
])('%s: what is owed, and again with one more dish', async (_, discount, exemption, owed, later) => {
  // Until there is a check, the desk keeps the discount.
  if (discount) await ask('POST /order/iskonto_yap', { desk_id, ...discount });
  // Two at 118 make 236 and a third makes 354. Ten percent off leaves 212.4 and 318.6. Diplomats
  // pay without the 18 % VAT, 200 and 300, or 180 and 270 with the discount. With tax withheld,
  // half of the VAT of 36 is still owed, hence 218, and later 327.
  await order(line('food', 118, { count: 2 }));
  if (exemption) await ask('POST /order/tevkifat_diplomatik', { desk_id, discount_type: exemption });
  expect((await check('Masa 2')).total_price).toBe(owed);
  await order(line('more', 118));
  expect((await check('Masa 2')).total_price).toBe(later);

  await ask(`DELETE /order/iskonto_yap?desk_id=${desk_id}`);
  await ask(`DELETE /order/tevkifat_diplomatik?desk_id=${desk_id}`);
  const { items, total_price } = await check('Masa 2');
  // Taking both off must restore the full 354 and the line prices, so neither may change the lines
  // for good.
  expect([total_price, items.map(({ price }) => price)]).toEqual([354, [118, 118]]);
});

it('taxes the alcohol of diplomats', async () => {
  await order(line('raki', 118, { _id: idOf('product', 'Rakı & Şarap', 'Rakı Tek') }), line('food', 118));
  await ask('POST /order/tevkifat_diplomatik', { desk_id, discount_type: 'diplomatik' });
  // The food loses its VAT and costs 100, while the raki keeps its 118. The id is what marks it as
  // alcohol.
  expect((await check('Masa 2')).total_price).toBe(218);
});

it('shows like lines as one, and names them', async () => {
  await order(line('a', 45), line('b', 45), line('c', 50));
  // Lines d and e take the name of a at the same price, so those three merge; b differs in name
  // and c in name and price.
  const { data } = await order({ ...line('d', 45), name: 'a' }, { ...line('e', 45), name: 'a' });
  // Merging happens on request: the list is empty until merge_products is called, and the five
  // lines stay as they were.
  expect(data.adisyon?.merged_items).toEqual([]);
  const merged = await ask<Desk>('POST /order/merge_products', { desk_id });
  const ids = (lines?: Line[]) => lines?.map((one) => one['unique_ids']);
  expect(ids(merged.data.adisyon?.merged_items)).toEqual([['a', 'd', 'e'], ['b'], ['c']]);
  expect(merged.data.adisyon?.items).toHaveLength(5);
});

it('gives some rooms with the totals of their checks only', async () => {
  const { data: rooms } = await ask<{ _id: string; name: string }[]>('GET /saloon/get_saloons');
  const garden = rooms.find(({ name }) => name === 'Bahçe');
  const { data } = await ask<{ desks: Desk[] }>(`GET /saloon/get?saloon_id=${garden?._id}`);
  const open = data.desks.find(({ name }) => name === 'Bahçe 2')?.adisyon;
  // The list of desks leaves out the items, but its total must agree with that of the full check.
  expect([open?.total_price, open?.items]).toEqual([(await check('Bahçe 2')).total_price, undefined]);
});

it('lets guests order by phone', async () => {
  await ask('POST /__local/guests/order', {
    desk: 'Masa 2',
    order: [
      [2, 'Ayran'],
      [1, 'Öğle Menüsü'],
    ],
  });
  const { status, adisyon } = await desk('Masa 2');
  expect([status, adisyon?.total_price]).toEqual([2, 600]);
  // The set menu is the second line, and the three lines after it name its unique_id as their
  // parent, which ties its parts to it.
  const mother = adisyon?.items[1]?.unique_id;
  expect(adisyon?.items.slice(2)).toMatchObject([{ parent: mother }, { parent: mother }, { parent: mother }]);
});
