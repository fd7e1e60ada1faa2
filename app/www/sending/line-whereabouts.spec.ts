/*
 * Puts soup on a check of a test server, has it moved, paid, voided or cleared away, and compares
 * what LineWhereabouts concludes with what was done. The identity of the first check is kept
 * before anything happens, so it can still be asked about once its table is empty or taken. A
 * helper writes moves into the log as another till would; cases that go past it make the search do
 * without that entry. The second group makes the books endless, to show that reading stops once an
 * answer is there or time is up.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CheckIdentity, checkIdentity } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { pauseFor } from '../core/requests/pause-for';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { TableService } from '../tables/desks/table.service';
import { LineWhereabouts } from './line-whereabouts';
import { collectPrintableOrderItems } from './printable-item';

let bed: ServerBed;
let desks: string[];
let check: CheckIdentity;
/**
 * One word serves as id, unique_id and name, because tables are searched by unique_id while the
 * books are compared by name.
 */
const line = (name: string) => ({ _id: name, unique_id: name, name, price: 10, count: 1 });
/**
 * The soup alone is asked about. The tea is there so that the first check can go on standing when
 * the soup leaves it.
 */
const items = collectPrintableOrderItems([line('soup')]);
const read = async (desk: number) => (await TestBed.inject(TableService).getTable(desks[desk]))!;
const order = (desk: number, ...names: string[]) =>
  bed.ask('/order/create', { desk_id: desks[desk], items: names.map(line) });
const pay = (desk: number) => bed.ask('/table/pay_all', { desk_id: desks[desk], pays: { 0: 10 } });
const voidSoup = () =>
  bed.ask(`/order/desks/${desks[0]}/items/soup`, { reason: 'Yanlış', user: { name: 'Can' } }, 'DELETE');

/** Another till moves some dishes, or all, and writes that into the logs of both checks. */
async function move(from: number, to: number, names?: string[]): Promise<void> {
  // Has to be read before the move: afterwards this desk may have no check left to take the number
  // from.
  const before = checkIdentity(await read(from))!.number;
  const all = !names;
  const kuver = 1;
  const tables = { source_desk: desks[from], target_desk: desks[to] };
  await bed.ask('/table/move', { ...tables, kuver, allitems: all, items: names });
  const after = checkIdentity(await read(to))!.number;
  const data = { all, items: names?.map(line), source: { _id: desks[from] }, target: { _id: desks[to] } };
  const tell = (desk: number, adisyon_number: number) =>
    bed.ask('/events', { action: 'desk.move', user: 'Can', desk_id: desks[desk], adisyon_number, data });
  await tell(from, before);
  // Where both numbers are equal, one entry serves both sides. Otherwise the dishes have joined
  // another check, whose log needs its own entry.
  if (after !== before) await tell(to, after);
}

/** Soup and tea are ordered at the first table. */
beforeEach(async () => {
  bed = await serverBed();
  const [room] = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const all = (await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${room._id}`)).desks;
  desks = all.filter(({ status }) => status === 0).map(({ _id }) => _id);
  await order(0, 'soup', 'tea');
  check = checkIdentity(await read(0))!;
});

describe('a dish whose ticket is late', () => {
  it.each<[string, string, () => Promise<unknown>]>([
    [
      'paid by guests whom it has joined alone',
      'paid',
      async () => {
        await order(1, 'cake');
        await move(0, 1, ['soup']);
        await pay(1);
        await pay(0);
      },
    ],
    [
      'paid after several moves, at a table that others have by now',
      'paid',
      async () => {
        // Soup and tea go to the second desk, the soup alone to the third, then to the fourth,
        // where it is paid with the cake. The beer then opens a new check there, so the desk
        // itself can no longer tell.
        await order(3, 'cake');
        await move(0, 1);
        await move(1, 2, ['soup']);
        await move(2, 3);
        await pay(3);
        await order(3, 'beer');
      },
    ],
    [
      'gone with a move that nobody can follow',
      'unknown',
      async () => {
        await order(1, 'cake');
        // Goes past move(), so the test adds no desk.move entry of its own.
        await bed.moveGuests(await read(0), desks[1]);
        await pay(1);
      },
    ],
    [
      'voided, and nothing was left on its table',
      'voided',
      async () => {
        await move(0, 1, ['tea']);
        await voidSoup();
        await bed.ask('/table/clear', { desk_id: desks[0] });
      },
    ],
  ])('is %s', async (_, end, happen) => {
    await happen();
    const whereabouts = TestBed.inject(LineWhereabouts);
    const found = await whereabouts.of(check, items);
    expect(typeof found === 'function' && found(items[0])).toBe(end);
    const about = { desk_id: desks[0], check, items, word: 'cancel' } as const;
    // `isMade` agrees to any desk, so a false from look() also proves that none was found. Paid
    // gives [false, false], voided [true, false], unknown [false, true].
    const search = whereabouts.search(about, () => true);
    expect([await search.look(), search.isUnclear]).toEqual([end === 'voided', end === 'unknown']);
  });

  it('is not voided where it was moved off a check that still stands, and paid', async () => {
    await order(1, 'cake');
    await move(0, 1, ['soup']);
    await pay(1);
    const about = { desk_id: desks[0], check, items, word: 'cancel' } as const;
    const search = TestBed.inject(LineWhereabouts).search(about, () => true);
    expect([await search.look(), search.isUnclear]).toEqual([false, false]);
  });
});

describe('in a house with thousands of checks', () => {
  const pagesRead = async () =>
    (await bed.control<{ path: string }[]>('requests')).filter(({ path }) => path === '/reports/receipts')
      .length;

  beforeEach(async () => {
    const body = { status: true, data: { items: [], has_more: true } };
    await bed.control('faults', {
      path: '/reports/receipts',
      kind: 'answer',
      times: 9_999,
      status: 200,
      body,
    });
  });

  it('the log names the table of guests who have moved before any book is opened', async () => {
    await move(0, 1);
    expect(await TestBed.inject(LineWhereabouts).of(check, items)).toMatchObject({ _id: desks[1] });
    expect(await pagesRead()).toBe(0);
  });

  it.each([
    [
      'a table shows it',
      () =>
        bed.ask('/table/move', { source_desk: desks[0], target_desk: desks[1], allitems: true, kuver: 1 }),
      'object',
    ],
    ['nobody waits any more', () => pay(0), 'function'],
  ])('no more books are read once %s', async (_, happen, kind) => {
    await happen();
    const found = await TestBed.inject(LineWhereabouts).of(check, items, { longestMs: 400 });
    expect(typeof found).toBe(kind);
    const before = await pagesRead();
    // Proves that the books were opened at all; without it the next comparison could pass on zero
    // pages. One further page is allowed, as it may have been on its way already.
    await vi.waitFor(async () => expect(await pagesRead()).toBeGreaterThan(0));
    await pauseFor(200);
    expect((await pagesRead()) - before).toBeLessThan(2);
  });
});
