/*
 * Turns typed texts and picked values into allowed ones and writes them to the selected element
 * through the drawing. Most setters go through updateSelected, which acts only on a selection of
 * exactly one; updateTable narrows that to tables. Turning works on the whole selection, and the
 * name of a new desk is kept in the draft's newDesks, not on its table.
 */
import { Injectable, inject } from '@angular/core';
import { normalizeAngle } from '../floor/boxes';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { ALL_FLOOR_COLORS, FloorColor } from '../floor/floor-colors';
import { FloorPlanTable } from '../floor/floor-plan';
import { isSquare } from './element-boxes';
import { FloorElement, isTable, resized } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

const MOST_SIDE = 2000;
const MOST_SEATS = 20;
const MOST_LETTERS = 40;

/** Changes what the inspector shows of the one thing that is selected. Texts come as they were typed. */
@Injectable()
export class ElementFields {
  private readonly drawing = inject(FloorDrawing);

  setSize(axis: 'w' | 'h', typed: string): void {
    // An emptied field counts as 0 and so ends at the least size; text that is no number changes
    // nothing.
    const side = Math.round(Number(typed));
    if (!Number.isFinite(side)) return;
    this.updateSelected((element) => {
      // A table given 12.6 is rounded to 13 and becomes 30 wide, while an object becomes 13.
      const size = Math.min(MOST_SIDE, Math.max(isTable(element) ? 30 : 4, side));
      // A square shape takes the new size on both sides, whichever was typed; other shapes keep
      // the other side.
      const takes = (side: 'w' | 'h') => (side === axis || isSquare(element) ? size : element[side]);
      return resized(element, takes('w'), takes('h'));
    });
  }

  setRotation(typed: string): void {
    const degrees = Number(typed);
    if (Number.isFinite(degrees))
      this.updateSelected((element) => ({ ...element, rot: normalizeAngle(degrees) }));
  }

  /** Each about its own middle. */
  rotateSelection(degrees: number): void {
    this.drawing.updateSelection((element) => ({ ...element, rot: normalizeAngle(element.rot + degrees) }));
  }

  setSeats(typed: string): void {
    const seats = Math.round(Number(typed));
    // Typing 0 gives 1 seat, and 25 gives 20.
    if (Number.isFinite(seats)) this.updateTable({ seats: Math.min(MOST_SEATS, Math.max(1, seats)) });
  }

  /** In its usual size, where it stands. */
  setShape(shape: TableShape): void {
    const { w, h } = TABLE_SHAPES[shape];
    const isStool = shape === 'stool';
    this.updateSelected((element) => {
      // Picking the shape it already has leaves the table alone, so a size set by hand is not
      // lost.
      if (!isTable(element) || element.shape === shape) return element;
      const { seats, chairs } = element;
      // A stool has one seat and no chairs. Changing it back to another shape does not restore
      // them: it keeps 1 seat and stays without chairs.
      const changed = { ...element, shape, seats: isStool ? 1 : seats, chairs: chairs && !isStool };
      return resized(changed, w, h);
    });
  }

  setChairs(chairs: boolean): void {
    this.updateTable({ chairs });
  }

  /** Whatever is no colour takes the colour away. */
  setColor(token: string): void {
    const color = ALL_FLOOR_COLORS.find((each) => each === token) ?? (null as FloorColor | null);
    this.updateSelected((element) => ({ ...element, color }));
  }

  setText(text: string): void {
    // Tables are passed over. An emptied text is stored as null.
    this.updateSelected((element) =>
      isTable(element) ? element : { ...element, text: text.slice(0, MOST_LETTERS) || null },
    );
  }

  /** Only a desk that was never saved is named here. */
  setNewDeskName(deskId: string, typed: string): void {
    // Trimmed before it is cut, so spaces in front do not use up the 40 letters. If nothing is
    // left, the old name stays.
    const name = typed.trim().slice(0, MOST_LETTERS);
    if (!name || !(deskId in this.drawing.draft().newDesks)) return;
    this.drawing.mutate((draft) => ({ ...draft, newDesks: { ...draft.newDesks, [deskId]: name } }));
  }

  private updateTable(fields: Partial<FloorPlanTable>): void {
    this.updateSelected((element) => (isTable(element) ? { ...element, ...fields } : element));
  }

  private updateSelected(change: <Element extends FloorElement>(element: Element) => Element): void {
    if (this.drawing.selected().length === 1) this.drawing.updateSelection(change);
  }
}
