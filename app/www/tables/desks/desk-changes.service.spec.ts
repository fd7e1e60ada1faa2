/*
 * Checks the calls for small desk changes at the level of requests: the address and body that go
 * out, and the toast that a refused move leaves behind.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { createAdisyonNote } from '../../checks/adisyon-note';
import { tablesBed } from '../testing/tables-bed';
import { DeskChangesService } from './desk-changes.service';

it('adds a note to the others, and says why a desk did not move', async () => {
  const bed = tablesBed();
  const changes = TestBed.inject(DeskChangesService);
  const [old, added] = ['Su', 'Acelesi var'].map((text) => createAdisyonNote({ text }));
  // The blanks and the slash are deliberate: the id must arrive trimmed and encoded, as `d%2F1`,
  // or the slash would split the address.
  void changes.addDeskAdisyonNote(' d/1 ', added, [old]);
  const [{ request }] = bed.server.match(({ url }) => url.endsWith('/order/desks/d%2F1/note'));
  expect(request.body).toEqual({ note: 'Acelesi var', notes: [old, added] });

  const moved = changes.moveDesk({ source_desk: 'd' });
  // The rejection is awaited together with the answer that causes it, so a handler is already
  // attached when it comes.
  await Promise.all([expect(moved).rejects.toThrow(), bed.answer('/table/move', null, false)]);
  expect(bed.told).toEqual(['TABLE.TABLE_SERVICE.MOVE_DESK_FAILED']);
});
