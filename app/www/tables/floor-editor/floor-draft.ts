import { FloorBox, FloorPoint, FloorSize, boxCenter } from '../floor/boxes';
import { DEFAULT_SCENE, FloorPlan, FloorPlanObject, FloorPlanTable } from '../floor/floor-plan';
import { NEW_DESK_ID_PREFIX } from '../floor/lost-saves';

/** A plan under the hands of whoever draws it. Its version is the saved one that it goes on from. */
export interface FloorDraft extends Pick<
  FloorPlan,
  'version' | 'width' | 'height' | 'grid' | 'tables' | 'objects'
> {
  /** The names of the desks that are made when it is saved, by the ids under which its tables stand for them. */
  newDesks: Readonly<Record<string, string>>;
  /** The desks that are deleted then. */
  deletedDesks: readonly string[];
}

export type FloorElement = FloorPlanTable | FloorPlanObject;

export const isTable = (element: FloorElement): element is FloorPlanTable => 'desk_id' in element;
export const isNewDesk = (deskId: string): boolean => deskId.startsWith(NEW_DESK_ID_PREFIX);

/** Under which an element is selected. */
export const keyOf = (element: FloorElement): string => `${isTable(element) ? 't' : 'o'}:${element.id}`;

/** An empty room for a saloon without a plan. */
export const draftOf = (plan: FloorPlan | null): FloorDraft => ({
  version: plan?.version ?? 0,
  width: plan?.width ?? DEFAULT_SCENE.width,
  height: plan?.height ?? DEFAULT_SCENE.height,
  grid: plan?.grid || DEFAULT_SCENE.grid,
  tables: plan?.tables ?? [],
  objects: plan?.objects ?? [],
  newDesks: {},
  deletedDesks: [],
});

export const elementsOf = ({ objects, tables }: FloorDraft): FloorElement[] => [...objects, ...tables];

/** Changes those elements; the others stay the same records, and are not drawn anew. */
export function withChanged(
  draft: FloorDraft,
  keys: Iterable<string>,
  change: <Element extends FloorElement>(element: Element) => Element,
): FloorDraft {
  const chosen = new Set(keys);
  const changeIn = <Element extends FloorElement>(elements: readonly Element[]) =>
    elements.some((element) => chosen.has(keyOf(element)))
      ? elements.map((element) => (chosen.has(keyOf(element)) ? change(element) : element))
      : elements;
  return { ...draft, tables: changeIn(draft.tables), objects: changeIn(draft.objects) };
}

/** Takes elements off the plan. A desk that was never saved goes with its table, the others only when they shall. */
export function without(draft: FloorDraft, keys: readonly string[], deletesDesks: boolean): FloorDraft {
  const isGone = (element: FloorElement) => keys.includes(keyOf(element));
  const desks = draft.tables.filter(isGone).map(({ desk_id }) => desk_id);
  const saved = deletesDesks ? desks.filter((id) => !isNewDesk(id)) : [];
  return {
    ...withTables(
      draft,
      draft.tables.filter((table) => !isGone(table)),
    ),
    objects: draft.objects.filter((object) => !isGone(object)),
    deletedDesks: [...draft.deletedDesks, ...saved],
  };
}

/** With these tables in place of all others. Desks are only made for tables that stand there. */
export function withTables(draft: FloorDraft, tables: readonly FloorPlanTable[]): FloorDraft {
  const drawn = new Set(tables.map(({ desk_id }) => desk_id));
  const newDesks = Object.entries(draft.newDesks).filter(([id]) => drawn.has(id));
  return { ...draft, tables, newDesks: Object.fromEntries(newDesks) };
}

/** As much of a step as elements can take together until the middle of one comes to a wall. */
export function stepWithin(boxes: readonly FloorBox[], step: FloorPoint, room: FloorSize): FloorPoint {
  const middles = boxes.map(boxCenter);
  const limited = (by: number, places: number[], end: number) =>
    Math.trunc(Math.min(end - Math.max(...places), Math.max(-Math.min(...places), by)));
  return {
    x: limited(
      step.x,
      middles.map(({ x }) => x),
      room.width,
    ),
    y: limited(
      step.y,
      middles.map(({ y }) => y),
      room.height,
    ),
  };
}

/** In another size, about the same middle. */
export function resized<Box extends FloorBox>(box: Box, w: number, h: number): Box {
  const { x, y } = boxCenter(box);
  return { ...box, x: Math.round(x - w / 2), y: Math.round(y - h / 2), w, h };
}
