import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { DeskStatus, readDesk } from '../../checks/desk';
import { DeskActionsService } from './desk-actions.service';
import { TableService } from './table.service';
import { LiveDesks } from '../saloons/live-desks';
import { settle, tablesBed } from '../testing/tables-bed';
import { DeskLeavingService } from './desk-leaving.service';

const tea = { items: [{ _id: 'tea', name: 'Çay', price: 25 }] };

let bed: ReturnType<typeof tablesBed>;
beforeEach(() => {
  bed = tablesBed();
  vi.spyOn(console, 'warn').mockReturnValue();
});

/** Opens a desk, leaves it, and tells what the server was asked to do; a read finds `now`. */
async function visit(fields: object, now = fields, isReachable = true): Promise<string[]> {
  const live = TestBed.inject(LiveDesks);
  const record = { _id: 'd', name: 'Masa 4', room_id: 'a', status: DeskStatus.free };
  const desk = readDesk({ ...record, ...fields })!;
  live.show([desk], live.ask());
  void TestBed.inject(DeskActionsService).open(desk);
  await bed.answer('/table/get', { ...record, ...fields });
  bed.server.match(() => true).forEach((lock) => lock.flush({ status: true }));
  await settle();

  const held = { ...record, status: DeskStatus.held, locked_by: 'Ayşe', ...now };
  const asked: string[] = [];
  const leaving = TestBed.inject(DeskLeavingService).leave(TestBed.inject(TableService).getSelectedTable()!);
  for (let quiet = 0; quiet < 3; quiet++) {
    await settle();
    for (const call of bed.server.match(() => true)) {
      quiet = 0;
      const { url, body } = call.request;
      asked.push(body?.table ? `status ${body.table.status}` : url.split('/').slice(-2).join('/'));
      if (!isReachable) call.error(new ProgressEvent('error'));
      else if (url.endsWith('saloon/get')) call.flush({ status: true, data: { _id: 'a', desks: [] } });
      else call.flush({ status: true, data: held });
    }
  }
  await leaving;
  expect(TestBed.inject(TableService).getSelectedTable()).toBeNull();
  return [...new Set(asked)];
}

it.each([
  ['with an order, it gets its status back', [{ status: 3, adisyon: tea }], ['status 3']],
  ['without one, it is emptied', [{}], ['table/get', 'table/clear', 'status 0']],
  ['another till has sent lines meanwhile', [{}, { adisyon: tea }], ['table/get', 'status 2']],
  ['an online order without lines', [{ notification_id: 'n' }], ['table/get', 'status 0']],
  ['made for the moment, it goes', [{ temp: true }], ['table/get', 'table/remove', 'saloon/get']],
  ['the server is gone', [{}, {}, false], ['table/get', 'status 0']],
] as [string, [object, object?, boolean?], string[]][])('a desk is left: %s', async (_, visited, asked) =>
  expect(await visit(...visited)).toEqual(asked),
);
