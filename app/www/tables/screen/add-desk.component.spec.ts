import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { SaloonService } from '../saloons/saloon.service';
import { settle, tablesBed } from '../testing/tables-bed';
import { AddDeskComponent } from './add-desk.component';

it('closes when the table is there, also when its answer got lost or its second try was refused', async () => {
  const bed = tablesBed();
  TestBed.inject(SaloonService)
    .fetchSaloons()
    .catch(() => undefined);
  await bed.answer('/saloon/get_saloons', [{ _id: 'a' }]);
  const old = { _id: 'old', name: 'Masa 2' };
  await bed.answer('/saloon/get', { _id: 'a', desks: [old] });
  bed.told.length = 0;

  const window = TestBed.createComponent(AddDeskComponent);
  window.componentInstance.closed.subscribe(() => bed.told.push('closed'));
  await window.whenStable();
  const save = () => document.querySelector('form')!.dispatchEvent(new Event('submit'));
  for (const [fails, desks] of [
    [true, [old]],
    [false, [old, { _id: 'new', name: 'TABLES.DEFAULT_DESK_NAME' }]],
  ] as const) {
    save();
    await settle();
    const request = bed.server.expectOne(({ url }) => url.endsWith('/table/save'));
    if (fails) request.error(new ProgressEvent('error'));
    else request.flush({ status: false, message: 'exists' });
    await bed.answer('/saloon/get', { _id: 'a', desks });
  }
  expect(bed.told).toEqual([
    'SETTINGS.TABLE_SALOON.TOAST.TABLE_SAVE_FAILED: ERRORS.NETWORK',
    'SETTINGS.TABLE_SALOON.TOAST.TABLE_SAVE_SUCCESS',
    'closed',
  ]);
});
