/*
 * Tests the window that adds a desk, with server answers that the tests write by hand. Both tests
 * first load the list of saloons and one room, so that the component already finds a desk when it
 * is created. They then compare what the person is told, or the names proposed. Answers have to
 * follow the order in which the requests go out, so the steps cannot be swapped freely.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Translations } from '../../core/languages/translations';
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
  // Drops what loading has put there, as the list is compared as a whole at the end.
  bed.told.length = 0;

  const window = TestBed.createComponent(AddDeskComponent);
  window.componentInstance.closed.subscribe(() => bed.told.push('closed'));
  await window.whenStable();
  const save = () => document.querySelector('form')!.dispatchEvent(new Event('submit'));
  // The first try gets no answer and the room still holds just the old desk, so it counts as
  // failed. The second is refused, but the room now has an unknown id under the wanted name, so it
  // counts as saved.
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

it('proposes a name that no room has, and leaves one that somebody has typed', async () => {
  const bed = tablesBed();
  TestBed.inject(SaloonService)
    .fetchSaloons()
    .catch(() => undefined);
  await bed.answer('/saloon/get_saloons', [{ _id: 'a' }, { _id: 'b' }, { _id: 'c', type: 'getir' }]);
  await bed.answer('/saloon/get', { _id: 'a', desks: [{ _id: '1', name: 'Masa 2' }] });
  const words = vi.spyOn(TestBed.inject(Translations), 'text');
  words.mockImplementation((_, params) => `Masa ${String(params?.['n'])}`);
  const windows = [1, 2].map(() => TestBed.createComponent(AddDeskComponent));
  await Promise.all(windows.map((window) => window.whenStable()));
  expect(windows.map(({ componentInstance }) => componentInstance['name']())).toEqual(['Masa 3', 'Masa 3']);
  const typed = document.createElement('input');
  typed.value = 'Balkon';
  windows[1].componentInstance['type'](typed);
  const garden = { _id: 'b', desks: [{ _id: '2', name: 'Masa 7' }] };
  // Each request still open gets room b, whose 7 raises the proposal from 3 to 8, while the typed
  // name stays.
  for (const asked of bed.server.match(({ url }) => url.endsWith('/saloon/get')))
    asked.flush({ status: true, data: garden });
  await settle();
  expect(windows.map(({ componentInstance }) => componentInstance['name']())).toEqual(['Masa 8', 'Balkon']);
});
