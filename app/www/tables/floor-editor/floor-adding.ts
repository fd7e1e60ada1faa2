import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { FloorBox, FloorPoint, boxesOverlap, clampBoxToScene, snapValue } from '../floor/boxes';
import { FLOOR_OBJECTS, FloorObjectType, TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { FloorPlanObject, FloorPlanTable } from '../floor/floor-plan';
import { NEW_DESK_ID_PREFIX } from '../floor/lost-saves';
import { FloorElement, isTable, keyOf } from './floor-draft';
import { FloorDrawing } from './floor-drawing';
import { autoGridLayout } from './grid-layout';
import { nextTableName } from './table-names';

export interface BulkTables {
  shape: TableShape;
  count: number;
  seats: number;
  /** How their names begin. */
  prefix: string;
}

/** So often a new table looks for a free place, on a spiral around the middle of what one sees. */
const TRIES = 11;

/** Puts new things on the plan, where somebody has dropped them or where there is room. */
@Injectable()
export class FloorAdding {
  private readonly drawing = inject(FloorDrawing);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(Toasts);
  private count = 0;

  /** A table with a desk of its own, which is made when the plan is saved. */
  addTable(shape: TableShape, at: FloorPoint | null = null): void {
    const desk_id = this.newDeskId();
    const name = this.freshName(shape);
    this.add(this.newTable(shape, desk_id), at, { [desk_id]: name });
  }

  addObject(type: FloorObjectType, at: FloorPoint | null = null): void {
    const { w, h, text = null } = FLOOR_OBJECTS[type];
    this.add({ id: this.newId('o'), type, x: 0, y: 0, w, h, rot: 0, text, color: null }, at);
  }

  /** Draws a desk that stands on no plan yet. */
  placeDesk(deskId: string, at: FloorPoint | null = null): void {
    this.add(this.newTable('square', deskId), at);
  }

  arrangeUnplaced(): void {
    const desks = this.drawing.unplacedDesks().map(({ _id }) => _id);
    const tables = this.rowsOf(desks, 'square');
    if (tables.length) this.addAll(tables);
    this.tellOfMissing(desks.length - tables.length);
  }

  /** False when there was no room for a single one. */
  bulkAdd({ shape, count, seats, prefix }: BulkTables): boolean {
    const ids = Array.from({ length: within(count, 60) }, () => this.newDeskId());
    const tables = this.rowsOf(ids, shape).map((table) => ({
      ...table,
      seats: shape === 'stool' ? 1 : within(seats, 20),
      chairs: shape !== 'stool',
    }));
    if (tables.length) {
      const names = this.allDeskNames();
      const start = prefix.trim() ? prefix : this.defaultNamePrefix(shape);
      const newDesks: Record<string, string> = {};
      for (const { desk_id } of tables) {
        newDesks[desk_id] = this.nextName(names, start);
        names.push(newDesks[desk_id]);
      }
      this.addAll(tables, newDesks);
    }
    this.tellOfMissing(ids.length - tables.length);
    return tables.length > 0;
  }

  /** Copies what is selected, a little aside. A table's copy gets a desk and the next number. */
  duplicateSelected(): void {
    const draft = this.drawing.draft();
    const aside = Math.max(20, 3 * draft.grid);
    const names = this.allDeskNames();
    const newDesks: Record<string, string> = {};
    const copies = this.drawing.selected().map((element) => {
      const id = this.newId(isTable(element) ? 't' : 'o');
      const copy = clampBoxToScene({ ...element, id, x: element.x + aside, y: element.y + aside }, draft);
      if (!isTable(copy)) return copy;
      const desk_id = this.newDeskId();
      newDesks[desk_id] = this.nextName(names, this.prefixLike(copy));
      names.push(newDesks[desk_id]);
      // What was written on one table would name two.
      return { ...copy, desk_id, label: null };
    });
    if (!copies.length) return;
    this.addAll(copies, newDesks);
    this.drawing.select(copies.map(keyOf));
  }

  /** How the names of such tables begin. */
  defaultNamePrefix(shape: string): string {
    const kind = shape === 'stool' ? 'STOOL' : 'TABLE';
    return `${this.translations.text(`FLOOR_PLAN.DEFAULT_NAME_PREFIX.${kind}`).trim()} `;
  }

  freshName(shape: string): string {
    return this.nextName(this.allDeskNames(), this.defaultNamePrefix(shape));
  }

  newId(prefix = ''): string {
    return prefix + Date.now().toString(36) + (++this.count).toString(36);
  }

  private newTable(shape: TableShape, desk_id: string): FloorPlanTable {
    const { w, h, seats } = TABLE_SHAPES[shape];
    const box = { x: 0, y: 0, w, h, rot: 0 };
    const chairs = shape !== 'stool';
    return { id: this.newId('t'), desk_id, shape, ...box, seats, chairs, label: null, color: null };
  }

  private add(element: FloorElement, at: FloorPoint | null, newDesks = {}): void {
    this.addAll([{ ...element, ...this.freeSpot(element, at) }], newDesks);
    this.drawing.select([keyOf(element)]);
  }

  private addAll(elements: readonly FloorElement[], newDesks: Readonly<Record<string, string>> = {}): void {
    const objects = elements.filter((element): element is FloorPlanObject => !isTable(element));
    this.drawing.mutate((draft) => ({
      ...draft,
      tables: [...draft.tables, ...elements.filter(isTable)],
      objects: [...draft.objects, ...objects],
      newDesks: { ...draft.newDesks, ...newDesks },
    }));
    // On phones the tools stand far below the plan.
    this.drawing.canvas()?.comeIntoSight();
  }

  /**
   * Around the point where it was dropped; else in the middle of what one sees, beside the tables there. Things may lie
   * over one another, but not so that one hides the other.
   */
  private freeSpot({ w, h }: FloorElement, at: FloorPoint | null): FloorBox {
    const draft = this.drawing.draft();
    const { width, height, grid, tables, objects } = draft;
    const middle = at ?? this.drawing.canvas()?.visibleCenter() ?? { x: width / 2, y: height / 2 };
    const spot = (dx: number, dy: number) => {
      const snapped = (value: number) => snapValue(value, grid, this.drawing.snap());
      const [x, y] = [snapped(middle.x - w / 2 + dx), snapped(middle.y - h / 2 + dy)];
      return clampBoxToScene({ x, y, w, h, rot: 0 }, draft);
    };
    const hides = (box: FloorBox) => [...tables, ...objects].some(({ x, y }) => x === box.x && y === box.y);
    const isTaken = (box: FloorBox) => hides(box) || tables.some((table) => boxesOverlap(box, table));
    let box = spot(0, 0);
    const step = Math.max(30, 3 * grid);
    for (let i = 1; !at && i <= 9 * TRIES && (i > TRIES ? hides(box) : isTaken(box)); i++)
      box = spot(Math.cos(2.4 * i) * step * i, Math.sin(2.4 * i) * step * i);
    return box;
  }

  private rowsOf(deskIds: readonly string[], shape: TableShape): FloorPlanTable[] {
    const draft = this.drawing.draft();
    // Tables stand on areas, but neither in walls nor in the kitchen.
    const solid = draft.objects.filter(({ type }) => type !== 'zone' && type !== 'text');
    return autoGridLayout(deskIds, [...draft.tables, ...solid], draft, () => this.newId('t'), shape);
  }

  private tellOfMissing(count: number): void {
    if (count > 0)
      this.toasts.warning(this.translations.text('FLOOR_PLAN.EDITOR.ARRANGE_NO_ROOM', { count }));
  }

  private newDeskId(): string {
    return NEW_DESK_ID_PREFIX + this.newId();
  }

  private nextName(names: readonly string[], prefix: string): string {
    return nextTableName(names, prefix, this.drawing.namesElsewhere());
  }

  /** Also of desks that are on no plan: the server gives a name to one only. */
  private allDeskNames(): string[] {
    const forTheMoment = this.drawing.roomDesks().filter(({ temp }) => temp);
    const desks = [...this.drawing.desksById().values()].map(({ now }) => now());
    return [...desks, ...forTheMoment].map(({ name }) => name);
  }

  private prefixLike({ desk_id, shape }: FloorPlanTable): string {
    const stool = this.defaultNamePrefix('stool');
    const name = this.drawing.desksById().get(desk_id)?.now().name ?? '';
    return name.startsWith(stool) ? stool : this.defaultNamePrefix(shape);
  }
}

/** What was typed, as a whole number from 1; nothing typed is 1. */
const within = (typed: number, most: number): number => Math.min(most, Math.max(1, Math.round(typed) || 1));
