import { sameRecord } from '../../core/records/same-record';
import { FloorPlan } from './floor-plan';
import type { FloorPlanSave } from './floor-plan.service';

/** How the id of a desk begins that is made when its plan is saved. */
export const NEW_DESK_ID_PREFIX = 'new:';

/** Whether the server has exactly this plan. Its new desks have got other ids. */
export function hasArrived({ plan }: FloorPlanSave, now: FloorPlan | null): now is FloorPlan {
  const drawing = ({ width, height, grid, tables, objects }: FloorPlanSave['plan']) => ({
    size: [width, height, grid],
    tables: tables.map(({ desk_id, ...table }, i) =>
      isNew(plan.tables[i]?.desk_id) ? table : { ...table, desk_id },
    ),
    objects,
  });
  return !!now && sameRecord(drawing(plan), drawing(now));
}

/** What is still to be saved when an earlier try has arrived after all, and the server's plan is its. */
export function continued(save: FloorPlanSave, earlier: FloorPlanSave, now: FloorPlan): FloorPlanSave {
  const made = new Map(
    earlier.plan.tables.flatMap(({ desk_id }, i) =>
      isNew(desk_id) ? [[desk_id, now.tables[i].desk_id]] : [],
    ),
  );
  const newDesks = save.newDesks ?? [];
  const givenUp = [...made].filter(([id]) => !newDesks.some(({ temp_id }) => temp_id === id));
  return {
    ...save,
    baseVersion: now.version,
    plan: {
      ...save.plan,
      tables: save.plan.tables.map((table) => ({
        ...table,
        desk_id: made.get(table.desk_id) ?? table.desk_id,
      })),
    },
    newDesks: newDesks.filter(({ temp_id }) => !made.has(temp_id)),
    deleteDesks: [
      ...(save.deleteDesks ?? []).filter((id) => !earlier.deleteDesks?.includes(id)),
      ...givenUp.map(([, id]) => id),
    ],
  };
}

const isNew = (deskId = ''): boolean => deskId.startsWith(NEW_DESK_ID_PREFIX);
