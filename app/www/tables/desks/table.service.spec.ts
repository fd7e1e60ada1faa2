import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { BasketService } from '../../basket/basket.service';
import { LiveDesks } from '../saloons/live-desks';
import { settle, tablesBed } from '../testing/tables-bed';
import { Desk, readDesk } from '../../checks/desk';
import { TableService } from './table.service';

let bed: ReturnType<typeof tablesBed>;
let tables: TableService;
let basket: BasketService;
beforeEach(() => {
  bed = tablesBed();
  tables = TestBed.inject(TableService);
  basket = TestBed.inject(BasketService);
});

const desk = (_id: string, ...names: string[]) => ({
  _id,
  adisyon: { items: names.map((name) => ({ name, unique_id: name, price: 10 })) },
});
const open = () => [tables.selectedTable()?._id, ...basket.basketItems().map(({ name }) => name)];

it('never puts a slow answer about one desk on the check of another', async () => {
  const live = TestBed.inject(LiveDesks);
  live.show([readDesk(desk('four')) as Desk], live.ask());
  void tables.setSelectedTable('four');
  await bed.answer('/table/get', desk('four', 'Çay'));
  void tables.refreshSelectedTable('four');
  const [late] = bed.server.match(() => true);
  tables.clearSelectedTable();
  void tables.setSelectedTable('nine');
  late.flush({ status: true, data: desk('four', 'Çay', 'Ayran') });
  expect(open()).toEqual([undefined]);
  await bed.answer('/table/get', desk('nine', 'Su'));
  expect(open()).toEqual(['nine', 'Su']);
  expect(live.find('four')?.adisyon.remaining_total).toBe(20);
});

it('shows the newest of several answers', async () => {
  void tables.setSelectedTable('four');
  await bed.answer('/table/get', desk('four'));
  void tables.refreshSelectedTable('four');
  void tables.refreshSelectedTable('four');
  const [older, newer] = bed.server.match(() => true);
  newer.flush({ status: true, data: desk('four', 'Çay', 'Ayran') });
  older.flush({ status: true, data: desk('four', 'Çay') });
  await settle();
  expect(open()).toEqual(['four', 'Çay', 'Ayran']);
});

it('leaves what was not sent alone when only the desk is read', async () => {
  void tables.setSelectedTable('four');
  await bed.answer('/table/get', desk('four'));
  basket.addToBasket({ name: 'Çay', price: 10 });
  tables.patchSelectedTableAdisyon({ kuver: 4, note: 'Acelesi var', notes: [] });
  expect(tables.selectedTable()?.adisyon).toMatchObject({ kuver: 4, notes: [{ text: 'Acelesi var' }] });
  void tables.refreshSelectedTableMetaOnly('four');
  await bed.answer('/table/get', desk('four', 'Ayran'));
  expect(open()).toEqual(['four', 'Çay']);
  expect(tables.selectedTable()?.adisyon).toMatchObject({ kuver: 4, note: '' });
});
