/*
 * Follows a pointer from a palette button to the plan and shows a ghost where the item would land.
 * Pressing starts listeners on the window, moving updates the ghost, and letting go adds the item
 * at the centre of the ghost. A press without a drag ends in the click handler instead, which adds
 * the item without a place. Both ways share hasMoved, so that one gesture never adds twice.
 */
import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { FloorBox, FloorPoint, boxCenter, clampBoxToScene, snapValue } from '../floor/boxes';
import { FloorDrawing } from './floor-drawing';

/** Something that can be put on the plan. */
export interface PaletteItem {
  size: { w: number; h: number };
  isRound: boolean;
  label: string;
  /** Null for a free place in the middle. */
  add(at: FloorPoint | null): void;
}

/** Where it would land. */
export interface FloorGhost extends FloorBox {
  isRound: boolean;
  label: string;
}

/** A finger that goes no further has only pressed a button. */
const STEADY_PX = 6;

/** Something is pulled from the palette onto the plan. */
@Injectable()
export class PaletteDrag {
  private readonly drawing = inject(FloorDrawing);
  private readonly shown = signal<FloorGhost | null>(null);
  private running = new AbortController();
  /**
   * Stays set after the drag has ended, because the click comes after pointerup and still has to
   * know. The next press resets it.
   */
  private hasMoved = false;

  readonly ghost = this.shown.asReadonly();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.running.abort());
  }

  onPalettePointerDown(start: PointerEvent, item: PaletteItem): void {
    if (start.button === 2 || this.drawing.isHeld()) return;
    this.running.abort();
    this.running = new AbortController();
    this.hasMoved = false;
    this.shown.set(null);
    // One abort removes all three listeners. Inside this method the name hides Angular's signal.
    const { signal } = this.running;
    const listen = (
      type: 'pointermove' | 'pointerup' | 'pointercancel',
      act: (event: PointerEvent) => void,
    ) => addEventListener(type, (event) => event.pointerId === start.pointerId && act(event), { signal });

    listen('pointermove', ({ clientX, clientY }) => {
      // Once true it stays true, even if the finger returns to where it began. 3 across and 5 down
      // is 5.8 pixels and still steady; 4 and 5 is 6.4 and a drag.
      this.hasMoved ||= Math.hypot(clientX - start.clientX, clientY - start.clientY) >= STEADY_PX;
      if (this.hasMoved) this.shown.set(this.landing(item, clientX, clientY));
    });
    listen('pointerup', () => {
      // Read before end() clears it. Off the plan there is no ghost, and nothing is added.
      const ghost = this.shown();
      this.end();
      if (ghost) item.add(boxCenter(ghost));
    });
    listen('pointercancel', () => this.end());
  }

  /** The click that ends a drag adds nothing more. */
  onPaletteClick({ detail }: MouseEvent, item: PaletteItem): void {
    // A click from the keyboard has detail 0 and adds in any case, whatever the last drag left in
    // hasMoved.
    if (!detail || !this.hasMoved) item.add(null);
  }

  private end(): void {
    this.running.abort();
    this.shown.set(null);
  }

  private landing({ size, ...look }: PaletteItem, clientX: number, clientY: number): FloorGhost | null {
    const at = this.drawing.canvas()?.clientToScene(clientX, clientY);
    if (!at) return null;
    const draft = this.drawing.draft();
    const snapped = (value: number) => snapValue(value, draft.grid, this.drawing.snap());
    // The corner is snapped, not the centre, and the box is pushed back into the scene afterwards.
    const [x, y] = [snapped(at.x - size.w / 2), snapped(at.y - size.h / 2)];
    const { isRound, label } = look;
    return { ...clampBoxToScene({ x, y, ...size, rot: 0 }, draft), isRound, label };
  }
}
