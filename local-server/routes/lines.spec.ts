/*
 * Tests the calls on single lines and the moving of checks through a running till, from the
 * request to the sums on the desk. Before each test Masa 2 gets the same check: two kebabs at 118,
 * a menu at 90 and a soup at 0 that belongs to the menu, 326 in all for three guests. The expected
 * numbers below follow from that.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { Desk, Fields } from '../records.ts';
import { startTill } from '../testing.ts';

const { ask, desk, check } = startTill();

let path: string;
beforeEach(async () => {
  const { _id } = await desk('Masa 2');
  path = `/order/desks/${_id}/items`;
  // At 18 percent VAT a price of 118 is 100 without it, which keeps the sums under an exemption
  // round.
  const line = (unique_id: string, price: number, fields?: Fields) =>
    ({ _id: 'p', unique_id, name: unique_id, price, count: 1, kdv: 18, ...fields }) as const;
  // The soup costs nothing itself; its parent is the menu's unique_id, which is how deleting the
  // menu reaches it.
  const items = [line('kebab', 118, { count: 2 }), line('menu', 90), line('soup', 0, { parent: 'menu' })];
  await ask('POST /order/create', { desk_id: _id, kuver: 3, items });
});

// A number is the check's total afterwards, a string the refusal expected. Two kebabs at 100 and
// the menu make 290; the same kebabs again make 326 + 236 = 562; extras at 130 make 260 + 90 =
// 350. The place idx:1 counts from zero and so means the menu, which leaves 236.
it.each([
  ['another price', 'PATCH', 'kebab/price', { price: 100 }, 290],
  ['a price that the person may not change', 'PATCH', 'kebab/price', price(false), 'siparis_price_change'],
  ['on the house', 'POST', 'kebab/ikram', {}, 90],
  ['the same again', 'POST', 'kebab/reorder', {}, 562],
  ['extras', 'PATCH', 'kebab/extras', { price: 130 }, 350],
  ['a line by its place', 'POST', 'idx:1/ikram', {}, 236],
  ['a line that is not there', 'POST', 'pizza/mars', {}, 'NO_ITEM'],
  ['a menu with what belongs to it', 'DELETE', 'menu', { reason: 'Vazgeçti' }, 236],
  ['no reason', 'DELETE', 'menu', {}, 'DELETE_REASON_REQUIRED'],
])('%s', async (_, method, action, body, outcome) => {
  const answer = await ask(`${method} ${path}/${action}`, body);
  if (typeof outcome === 'string') expect(answer).toMatchObject({ status: false, message: outcome });
  else expect((await check('Masa 2')).total_price).toBe(outcome);
});

/**
 * The price of 1 is valid in itself, so a refusal can come only from the permission.
 */
function price(allowed: boolean) {
  return { price: 1, permissions: { siparis_price_change: allowed } };
}

// The new price of 59 includes VAT: two kebabs make 118, or 100 while the check is exempt. The
// menu is on the house and adds nothing, so lifting the exemption must bring back exactly 118.
it('changes prices under an exemption, and puts the VAT back with the new one', async () => {
  const { _id: desk_id } = await desk('Masa 2');
  await ask('POST /order/tevkifat_diplomatik', { desk_id, discount_type: 'diplomatik' });
  await ask(`PATCH ${path}/kebab/price`, { price: 59 });
  await ask(`POST ${path}/menu/ikram`, {});
  expect((await check('Masa 2')).total_price).toBe(100);
  await ask(`DELETE /order/tevkifat_diplomatik?desk_id=${desk_id}`);
  expect((await check('Masa 2')).total_price).toBe(118);
});

// The order matters: a reference is asked for first, a wrong code must leave it unapproved, and
// only after the right code does the same deletion go through.
it('deletes a line only with the approval that it asks for', async () => {
  await ask('POST /__local/delete-approvals', { channels: ['sms'] });
  const { data } = await ask(`GET ${path}/kebab/delete-context`);
  expect(data['required_approvals']).toEqual(['sms']);
  const approval = await ask(`POST ${path}/kebab/delete-approvals`, { channel: 'sms', phone: '532' });
  const reference = approval.data['reference'] as string;
  // Kept as a function so that the identical request can be sent before and after the approval.
  const remove = () =>
    ask(`DELETE ${path}/kebab`, { reason: 'Vazgeçti', approval_references: { sms: reference } });
  const approve = (code: string) =>
    ask(`POST /order/delete-approvals/${reference}/approve`, { channel: 'sms', code });
  expect(await approve('1')).toMatchObject({ message: 'INVALID_APPROVAL_CODE' });
  expect(await remove()).toMatchObject({ message: 'APPROVAL_REQUIRED' });
  await approve('123456');
  expect(await remove()).toMatchObject({ status: true });
});

describe('moving', () => {
  const move = async (target: string, body: Fields) =>
    ask('POST /table/move', {
      source_desk: (await desk('Masa 2'))._id,
      target_desk: (await desk(target))._id,
      ...body,
    });
  // A desk without a check gives undefined for its sum and its guests, so a free one reads as 0,
  // undefined, undefined.
  const sums = (...desks: Desk[]) =>
    desks.map(({ status, adisyon }) => [status, adisyon?.total_price, adisyon?.kuver]);

  it('takes the whole check to a free table, with its number', async () => {
    const { number } = await check('Masa 2');
    await move('Masa 5', { allitems: true, kuver: 3 });
    expect(sums(await desk('Masa 2'), await desk('Masa 5'))).toEqual([
      [0, undefined, undefined],
      [2, 326, 3],
    ]);
    expect((await check('Masa 5')).number).toBe(number);
  });

  // The kebabs take 236 and one guest along: 326 - 236 = 90 and two guests stay behind.
  it('takes some lines to other guests', async () => {
    // Masa 1 has a check of its own, so its sum and guests are read before the move and the
    // expected values are built on them.
    const { total_price, kuver } = await check('Masa 1');
    await move('Masa 1', { allitems: false, kuver: 1, items: ['kebab'] });
    expect(sums(await desk('Masa 2'), await desk('Masa 1'))).toEqual([
      [2, 90, 2],
      [2, total_price + 236, kuver + 1],
    ]);
  });

  // Once the kebabs are paid, only the menu and the soup are open. Moving those two leaves nothing
  // unpaid behind, so the paid line must follow and Masa 2 becomes free.
  it('takes what was paid along with the last lines', async () => {
    const { _id: desk_id } = await desk('Masa 2');
    const pays = { 0: 236 };
    await ask('POST /table/pay_partial', { desk_id, pays, selectedPartialPaymentItemKeys: ['kebab'] });
    const open = (await check('Masa 2')).items.filter((line) => !line['is_paid']);
    await move('Masa 1', { allitems: false, kuver: 1, items: open.map(({ unique_id }) => unique_id) });
    expect((await desk('Masa 2')).status).toBe(0);
    expect((await check('Masa 1')).items).toContainEqual(expect.objectContaining({ is_paid: true }));
  });

  // When all guests move, the order, the call and the started payment must be found at the target;
  // when some stay, all three must still be at Masa 2.
  it.each([
    ['all guests move to a free table', 'Masa 5', true],
    ['all guests join others', 'Masa 1', true],
    ['some guests stay', 'Masa 1', false],
  ])('what they have asked for by phone goes along or not: %s', async (_, target, allitems) => {
    await ask('POST /__local/guests/order', { desk: 'Masa 2' });
    await ask('POST /__local/guests/ask', { desk: 'Masa 2' });
    await ask('POST /__local/guests/start-paying', { desk: 'Masa 2', amount: 40 });
    await move(target, { allitems, kuver: 1, items: ['kebab'] });
    const { _id: desk_id, name } = await desk(allitems ? target : 'Masa 2');
    const place = { desk_id, desk: name };
    expect((await ask<Fields[]>('GET /tablino/notifications')).data).toMatchObject([place]);
    const calls = (await ask<Fields[]>('GET /tablino/qr_requests')).data;
    // Only the latest call is compared, since the list can hold others.
    expect(calls.at(-1)).toMatchObject({ ...place, room: 'Salon' });
    const { data } = await ask(`GET /table/payments?desk_id=${desk_id}`);
    expect(data['online_pending']).toMatchObject({ amount: 40 });
  });
});
