/*
 * Checks what the screen may show of a desk when it is opened, left and read again while answers
 * are still on their way. Requests are answered by hand, so a test can let a late one overtake or
 * miss the others. A counter of openings and leavings decides what opens, and the moment when a
 * question left decides whose lines count.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { Desk, readDesk } from '../../checks/desk';
import { LiveDesks } from '../saloons/live-desks';
import { settle, tablesBed } from '../testing/tables-bed';
import { TableService } from './table.service';

let bed: ReturnType<typeof tablesBed>;
let live: LiveDesks;
let tables: TableService;
beforeEach(() => {
  bed = tablesBed();
  live = TestBed.inject(LiveDesks);
  tables = TestBed.inject(TableService);
});

/**
 * Each name becomes a line at 10, so a desk with two names has 20 left to pay.
 */
const desk = (_id: string, ...names: string[]) => ({
  _id,
  status: 1,
  adisyon: { items: names.map((name) => ({ name, unique_id: name, price: 10 })) },
});
const show = (...records: object[]) =>
  live.show(
    records.map((each) => readDesk(each) as Desk),
    live.ask(),
  );
const open = () => [tables.selectedTable()?._id, ...linesOf(tables.selectedTable())];
const linesOf = (of: Desk | null) => of?.adisyon.items.map(({ name }) => name) ?? [];

/**
 * Opening is not awaited, because it settles only after the answer that is given on the next line.
 */
async function openDesk(record: { _id: string }): Promise<void> {
  tables.setSelectedTable(record._id).catch(() => undefined);
  await bed.answer('/table/get', record);
}

it('never puts a slow answer about one desk on another', async () => {
  show(desk('four'));
  await openDesk(desk('four', 'Çay'));
  tables.refreshSelectedTable().catch(() => undefined);
  // The request is taken out here, before "nine" is asked for, so that it can be answered in
  // between.
  const [late] = bed.server.match(() => true);
  tables.clearSelectedTable();
  tables.setSelectedTable('nine').catch(() => undefined);
  late.flush({ status: true, data: desk('four', 'Çay', 'Ayran') });
  expect(open()).toEqual([undefined]);
  await bed.answer('/table/get', desk('nine', 'Su'));
  expect(open()).toEqual(['nine', 'Su']);
  // The late answer opened nothing, yet it was merged into the live desks: two lines at 10 make
  // 20.
  expect(live.find('four')?.adisyon.remaining_total).toBe(20);
});

it('opens nothing that was left before its answer came', async () => {
  tables.setSelectedTable('four').catch(() => undefined);
  tables.clearSelectedTable();
  await bed.answer('/table/get', desk('four'));
  expect(open()).toEqual([undefined]);
});

// Reading anew leaves the turn counter alone, so here only the time of asking keeps the older
// answer from winning.
it('shows the newest of several answers', async () => {
  await openDesk(desk('four'));
  tables.refreshSelectedTable().catch(() => undefined);
  tables.refreshSelectedTable().catch(() => undefined);
  const [older, newer] = bed.server.match(() => true);
  newer.flush({ status: true, data: desk('four', 'Çay', 'Ayran') });
  older.flush({ status: true, data: desk('four', 'Çay') });
  await settle();
  expect(open()).toEqual(['four', 'Çay', 'Ayran']);
});

it('keeps the lines of the open desk, whatever room is shown and however little it tells', async () => {
  show(desk('four', 'Çay'));
  await openDesk(desk('four', 'Çay'));
  show(desk('nine'));
  live.setStatus('four', 3, '');
  expect([...open(), tables.selectedTable()?.status]).toEqual(['four', 'Çay', 3]);
  show({ _id: 'four', status: 1, total_price: 55 });
  expect(open()).toEqual(['four', 'Çay']);
  expect(tables.selectedTable()?.adisyon.remaining_total).toBe(55);
});

it('keeps the guests who were counted here until they leave', async () => {
  await openDesk(desk('four'));
  const { kuver, visit } = { kuver: 4, visit: tables.visit() };
  tables.patchSelectedTableAdisyon({ kuver });
  tables.refreshSelectedTable().catch(() => undefined);
  await bed.answer('/table/get', desk('four', 'Çay'));
  expect([tables.selectedTable()?.adisyon.kuver, tables.visit()]).toEqual([4, visit]);

  // The next guests sit down at once.
  await openDesk(desk('four'));
  // Opening the same desk again raises the visit too, which empties the counted guests.
  expect(tables.selectedTable()?.adisyon.kuver).toBe(0);
  expect(tables.visit()).not.toBe(visit);
});
