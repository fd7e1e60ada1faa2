import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { LiveDesks } from '../saloons/live-desks';
import { settle, tablesBed } from '../testing/tables-bed';
import { Desk, DeskStatus, readDesk } from '../../checks/desk';
import { DeskActionsService } from './desk-actions.service';
import { TableService } from './table.service';

const BUSY = 'TABLE_SKETCH.TOAST_TABLE_BUSY';

it.each([
  ['leaves when the server names Can', 'Can', 0, [BUSY, 'go /orders/table'], undefined],
  ['stays when the server names Ayşe', 'Ayşe', 0, [], 'd'],
  ['is only told when it has been at work for long', 'Can', 60_000, [BUSY], 'd'],
])('of two tills on one desk, the one of Ayşe %s', async (_, locked_by, workedMs, told, open) => {
  const bed = tablesBed();
  const live = TestBed.inject(LiveDesks);
  const desk = { _id: 'd', name: 'Masa 4', room_id: 'a' };
  live.show([readDesk(desk) as Desk], live.ask());
  void TestBed.inject(DeskActionsService).open(readDesk(desk) as Desk);
  await bed.answer('/table/get', desk);
  await bed.answer('/table/save', {});
  bed.told.length = 0;

  const now = performance.now();
  vi.spyOn(performance, 'now').mockImplementation(() => now + workedMs);
  live.setStatus('d', DeskStatus.held, 'Can');
  TestBed.tick();
  const answer = { status: true, data: { ...desk, status: DeskStatus.held, locked_by } };
  for (let calls; (calls = bed.server.match(() => true)).length; await settle())
    for (const call of calls) call.flush(answer);
  vi.mocked(performance.now).mockRestore();
  expect(bed.told).toEqual(told);
  expect(TestBed.inject(TableService).selectedTable()?._id).toBe(open);
});
