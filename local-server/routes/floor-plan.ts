/*
 * Keeps one versioned drawing per room and changes the room's desks together with it. A save first
 * checks the version, the names, the open checks and the tables, and only then replaces the desks
 * and the plan and tells the tills.
 */
import { deskOf, freeDesk, saloonOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { hasOpenCheck, sameName } from './saloon.ts';

interface DrawnTable extends Fields {
  desk_id: string;
}

/** The drawings of the rooms. Whoever saves names the version that they drew on. */
export const floorPlan: Routes<BusinessCall> = {
  'GET /floor_plan/get': ({ business, query }) => business.floorPlans.get(query['saloon_id'] ?? '') ?? null,

  'GET /floor_plan/summary': ({ business }) =>
    [...business.floorPlans.values()].map((plan) => ({
      room_id: plan['room_id'],
      table_count: (plan['tables'] as DrawnTable[]).length,
      version: plan['version'],
    })),

  'POST /floor_plan/save': ({ business, body, announce }) => {
    const room = saloonOf(business, body['saloon_id']);
    const known = business.floorPlans.get(room._id);
    const version = Number(known?.['version'] ?? 0);
    // A room without a drawing has version 0, so its first save names 0 and stores 1. A second
    // save that still names 0 is refused with the current version, unless it is forced.
    if (version !== body['base_version'] && body['force'] !== true)
      throw new Refusal('FLOOR_PLAN_VERSION_CONFLICT', { current_version: version });

    const gone = ((body['delete_desks'] ?? []) as string[]).map((id) => deskOf(business, id));
    const kept = room.desks.filter((desk) => !gone.includes(desk));
    const newDesks = (body['new_desks'] ?? []) as { temp_id: string; name: string }[];
    // Compared with the desks that stay, so a new desk may take the name of one deleted in the
    // same save.
    const taken = newDesks.filter(({ name }) => kept.some((desk) => sameName(desk.name, name)));
    if (taken.length)
      throw new Refusal('FLOOR_PLAN_DESK_NAME_TAKEN', { names: taken.map(({ name }) => name) });
    const busy = gone.filter(hasOpenCheck);
    if (busy.length)
      throw new Refusal('FLOOR_PLAN_DESK_HAS_OPEN_CHECK', { desks: busy.map(({ name }) => name) });

    const drawn = body['plan'] as { tables: DrawnTable[] };
    // New desks have only a temporary id in the drawing. Tables and desks both take the real id
    // from this map, which keeps them matched.
    const ids = new Map(newDesks.map(({ temp_id }) => [temp_id, newId()]));
    const tables = drawn.tables.map((table) => ({
      ...table,
      desk_id: ids.get(table.desk_id) ?? table.desk_id,
    }));
    const desks = [
      ...kept,
      ...newDesks.map(({ temp_id, name }) => freeDesk(ids.get(temp_id)!, name, business.rest._id, room._id)),
    ];
    // The last check: nothing has been stored so far, so a refusal leaves the room and its drawing
    // as they were.
    if (tables.some((table) => !desks.some((desk) => desk._id === table.desk_id)))
      throw new Refusal('FLOOR_PLAN_DESK_NOT_IN_ROOM');

    // The drawing is spread first, so its own version, ids or tables cannot replace those set
    // here.
    const plan = {
      ...drawn,
      _id: known?.['_id'] ?? newId(),
      rest_id: business.rest._id,
      room_id: room._id,
      version: version + 1,
      tables,
      updated_at: new Date().toISOString(),
      updated_by: body['user'],
    };
    room.desks = desks;
    business.floorPlans.set(room._id, plan);
    const desks_changed = newDesks.length + gone.length > 0;
    announce('floor_plan_updated', { saloon_id: room._id, version: plan.version, desks_changed });
    return { plan, skipped_desks: [] };
  },

  'POST /floor_plan/remove': ({ business, body, announce }) => {
    // The room's desks stay; the next drawing starts again from version 0.
    business.floorPlans.delete(String(body['saloon_id']));
    announce('floor_plan_updated', { saloon_id: body['saloon_id'], version: 0 });
    return {};
  },
};
