/*
 * Reads, saves, clears and removes single tables. Saving does several jobs in one call: it creates
 * or renames a table, sets its holder and status, and empties it if it ends up free. An open check
 * guards the table throughout: it is neither cleared nor removed until `hasOpenCheck` says no.
 */
import { deskOf, freeDesk, freeTable, saloonOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { DeskStatus, type Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { hasOpenCheck, sameName } from './saloon.ts';

export const table: Routes<BusinessCall> = {
  'GET /table/get': ({ business, query }) => deskOf(business, query['desk_id']),

  /** Makes or renames a table, or sets who holds it and its status; the till that does this tells the others. */
  'POST /table/save': ({ business, body, announce }) => {
    const room = saloonOf(business, body['saloon_id']);
    const { _id, name, temp, status, locked_by } = body['table'] as Fields;
    const wanted = String(name ?? '').trim();
    if (!wanted) throw new Refusal("Masa adı, salonu ve restoran id'si zorunludur.");
    // Names need to be unique within the room only; another room may use the same one.
    if (room.desks.some((other) => other._id !== _id && sameName(other.name, wanted)))
      throw new Refusal(`${wanted} adında bir masa zaten mevcut`);
    // A new desk starts with an empty name, so it counts as changed below and is announced like a
    // renamed one.
    const desk = _id ? deskOf(business, _id) : freeDesk(newId(), '', business.rest._id, room._id);
    if (!_id) room.desks.push(desk);
    const changed = desk.name !== wanted;
    desk.name = wanted;
    if (typeof temp === 'boolean') desk.temp = temp;
    // Tested by type and not by truth, so that a status of 0 is taken too.
    if (typeof status === 'number') desk.status = status;
    // Left out, the holder stays; null or an empty value releases the table.
    if (locked_by !== undefined) desk.locked_by = (locked_by as string | null) || null;
    // Comes after the new status is set, since it depends on it. A table set to free that still
    // has an open check is not emptied.
    if (desk.status === DeskStatus.free && !hasOpenCheck(desk)) freeTable(business, desk);
    // Changes of status or holder alone are not announced from here.
    if (changed) announce('desk_update', { desk_id: desk._id, saloon_id: room._id });
    return desk;
  },

  /** A till leaves the table without an order. */
  'POST /table/clear': ({ business, body, announce }) => {
    const desk = deskOf(business, body['desk_id']);
    if (hasOpenCheck(desk))
      throw new Refusal('something went wrong while clearing table: it has an open check');
    freeTable(business, desk);
    announce('desk_update', { desk_id: desk._id });
    return desk;
  },

  'POST /table/remove': ({ business, body, announce }) => {
    const room = saloonOf(business, body['saloon_id']);
    const position = room.desks.findIndex((desk) => desk._id === body['desk_id']);
    const desk = room.desks[position];
    // An unknown id ends here, before its position of -1 could reach `splice` and take out the
    // last table.
    if (!desk) throw new Refusal('Silinecek masa bulunamadı veya zaten silinmiş.');
    if (hasOpenCheck(desk)) throw new Refusal('Bu masanın hesabı henüz kapanmadığı için silinemez.');
    room.desks.splice(position, 1);
    announce('desk_update', { desk_id: desk._id, saloon_id: room._id });
    return {};
  },
};
