import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import { LiveDesks } from '../saloons/live-desks';
import { quickTime, settle, tablesBed } from '../testing/tables-bed';
import { Desk, readDesk } from '../../checks/desk';
import { DeskActionsService } from './desk-actions.service';
import { TableService } from './table.service';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';

let bed: ReturnType<typeof tablesBed>;
let actions: DeskActionsService;
beforeEach(() => {
  bed = tablesBed();
  actions = TestBed.inject(DeskActionsService);
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
});

const desk = (fields: object) => readDesk({ _id: 'd', name: 'Masa 4', room_id: 'a', ...fields }) as Desk;
/** A desk that this till shows. */
function shown(fields: object): Desk {
  const live = TestBed.inject(LiveDesks);
  live.show([desk(fields)], live.ask());
  return desk(fields);
}
const set = (settings: RestSettings) => TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });

/** The statuses written for the desk; each write is taken by the server. */
async function written(): Promise<number[]> {
  await settle();
  const writes = bed.server.match(({ url }) => url.endsWith('/table/save'));
  if (!writes.length) return [];
  for (const write of writes) if (!write.cancelled) write.flush({ status: true });
  return [...writes.map(({ request }) => request.body.table.status), ...(await written())];
}

it.each([
  ['a free desk asks for the guests', { status: 0 }, true, 'asked', ''],
  ['a free desk where nobody counts guests', { status: 0 }, false, '', 'd'],
  ['a desk with sent lines', { status: 2 }, true, '', 'd'],
  [
    'a desk that is held, also by oneself',
    { status: 1, locked_by: 'Ayşe' },
    true,
    'TABLE_SKETCH.TOAST_TABLE_BUSY',
    '',
  ],
])('a tap: %s', (_, fields, kuver_sor, heard, opening) => {
  set({ kuver_sor });
  actions.handleTap(desk(fields), () => bed.told.push('asked'));
  expect(bed.told.join()).toBe(heard);
  expect(actions.opening()?.id ?? '').toBe(opening);
});

it('opens one desk at a time, with its guests', async () => {
  void actions.open(desk({ status: 0 }), { kuver: 3, kuver_detay: { kadin: 1, erkek: 1, cocuk: 1 } });
  void actions.open(desk({ _id: 'e' }));
  expect(actions.opening()).toEqual({ id: 'd', status: 0 });
  await bed.answer('/table/get', { _id: 'd', name: 'Masa 4', room_id: 'a' });
  expect(bed.told).toEqual(['go /orders/create2']);
  expect(actions.opening()).toBeNull();
  expect(TestBed.inject(TableService).selectedTable()?.adisyon.kuver).toBe(3);
  expect(await written()).toEqual([1]);
});

it.each([
  ['the server refuses', () => bed.answer('/table/get', null, false), []],
  ['the answer never comes', () => vi.advanceTimersByTimeAsync(10_000), []],
  [
    'the till is locked meanwhile',
    () => {
      Object.assign(TestBed.inject(Router), { url: '/login/personel' });
      return bed.answer('/table/get', { _id: 'd', name: 'Masa 4', room_id: 'a' });
    },
    [],
  ],
  [
    'the order screen does not open',
    () => {
      TestBed.inject(Router).navigateByUrl = async () => false;
      return bed.answer('/table/get', { _id: 'd', name: 'Masa 4', room_id: 'a', status: 3 });
    },
    [1, 3],
  ],
])('leaves the desk as it was when %s', async (_, fail, statuses) => {
  quickTime();
  void actions.open(shown({ status: 2 }));
  await fail();
  expect(actions.opening()).toBeNull();
  expect(TestBed.inject(TableService).selectedTable()).toBeNull();
  expect(await written()).toEqual(statuses);
});

it('takes no desk of which the server says that another till has it', async () => {
  void actions.open(desk({ status: 0 }));
  await bed.answer('/table/get', { _id: 'd', status: 1, locked_by: 'Can' });
  expect(bed.told).toEqual(['TABLE_SKETCH.TOAST_TABLE_BUSY']);
  expect(await written()).toEqual([]);
});

it.each([
  ['nothing on it', { temp: true }, true],
  ['only cancelled lines', { is_temp: 1, adisyon: { items: [{ canceled: true }, { deleted: '1' }] } }, true],
  ['a line', { temp: true, adisyon: { items: [{ is_paid: true }] } }, false],
  ['a place in the room', {}, false],
])('lets a desk be deleted that has %s: %j', (_, fields, can) =>
  expect(actions.canDeleteTemp(desk(fields))).toBe(can),
);
