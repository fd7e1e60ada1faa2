/*
 * Checks saveDesk against a fake server: a blank name is never sent, and a refusal is told in the
 * server's own words.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { tablesBed } from '../testing/tables-bed';
import { SaloonChangesService } from './saloon-changes.service';

it('makes a table for the moment, and says why when it cannot', async () => {
  const bed = tablesBed();
  const changes = TestBed.inject(SaloonChangesService);
  await expect(changes.saveDesk({ name: ' ', saloon_id: 'a', temp: true })).rejects.toThrow(
    'Desk payload invalid',
  );
  // The name is empty once trimmed, so saveDesk throws before it posts.
  bed.server.verify();

  const saved = changes.saveDesk({ name: ' Masa 7 ', saloon_id: 'a', temp: true });
  const [request] = bed.server.match(() => true);
  // The saloon goes out twice, as saloon_id and as the table's room_id.
  expect(request.request.body).toEqual({
    rest_id: 'r1',
    saloon_id: 'a',
    table: { name: 'Masa 7', rest: 'r1', rest_id: 'r1', room_id: 'a', temp: true },
  });
  request.flush({ status: false, message: 'Masa bu gece kapalı' }, { status: 500, statusText: 'Trouble' });
  await expect(saved).rejects.toThrow('Masa bu gece kapalı');
  // One toast only, with the server's message as its description.
  expect(bed.told).toEqual(['SETTINGS.TABLE_SALOON.TOAST.TABLE_SAVE_FAILED: Masa bu gece kapalı']);
});
