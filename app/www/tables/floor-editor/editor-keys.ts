/*
 * Turns key presses anywhere in the document into changes of the drawing. A press first has to
 * pass the checks in press; then actionOf picks what to do without doing it, and press runs it.
 * The space bar needs both events: its press begins a hold, and its release decides whether that
 * was a tap.
 */
import { DestroyRef, Injectable, inject } from '@angular/core';
import { topWindow } from '../../shell/window/window-stack';
import { FloorPoint } from '../floor/boxes';
import { TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { CanvasPresses } from './canvas-presses';
import { EditorWindows } from './editor-windows';
import { FloorAdding } from './floor-adding';
import { FloorDrawing } from './floor-drawing';
import { PlanSaving } from './plan-saving';

/**
 * Looked up with the key as the browser names it, not with the lower-case form that the other
 * shortcuts use.
 */
const ARROWS: Readonly<Record<string, FloorPoint>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};
/** They need their keys for themselves. */
const FIELDS = 'textarea, select, [contenteditable], input:not([type="radio"], [type="checkbox"])';

/** Draws by keyboard, wherever on the page the focus is. */
@Injectable()
export class EditorKeys {
  private readonly drawing = inject(FloorDrawing);
  private readonly adding = inject(FloorAdding);
  private readonly saving = inject(PlanSaving);
  private readonly presses = inject(CanvasPresses);
  private readonly windows = inject(EditorWindows);

  constructor() {
    // One abort takes both listeners off the document, which outlives the editor; otherwise they
    // would go on drawing after it is gone.
    const gone = new AbortController();
    const { signal } = gone;
    document.addEventListener('keydown', (event) => this.press(event), { signal });
    document.addEventListener('keyup', (event) => this.release(event), { signal });
    inject(DestroyRef).onDestroy(() => gone.abort());
  }

  private press(event: KeyboardEvent): void {
    const target = event.target as Element;
    // Left alone are keys that something else has handled, keys pressed while a window is open,
    // and typing in a field.
    const isOurs = !event.defaultPrevented && !topWindow() && !target.closest(FIELDS);
    if (!isOurs || !this.saving.isOpen() || this.drawing.isHeld()) return;
    // Null means that the key is not ours, and the browser then keeps its own use of it.
    const act = this.actionOf(event, target);
    if (!act) return;
    event.preventDefault();
    act();
  }

  /** A tap on the space bar selects what has the focus; held, it moves the plan. */
  private release(event: KeyboardEvent): void {
    // The checks of press are not made here, so a held space bar is let go even if a window has
    // opened or the focus has moved since.
    if (event.key === ' ' && this.presses.releaseSpace()) this.choose(event);
  }

  private actionOf(event: KeyboardEvent, target: Element): (() => void) | null {
    const { shiftKey, repeat } = event;
    // In Turkish, the small letter of I has no dot.
    const key = event.key.toLocaleLowerCase('tr');
    const { drawing, windows } = this;
    // Stands before the test for Ctrl because AltGr can report both, and the characters typed with
    // it are no shortcuts.
    if (event.altKey) return null;
    if (event.ctrlKey || event.metaKey) {
      if (key === 'z') return () => (shiftKey ? drawing.redo() : drawing.undo());
      if (key === 'y') return () => drawing.redo();
      if (key === 'a') return () => drawing.selectAll();
      return key === 'd' && !repeat ? () => this.adding.duplicateSelected() : null;
    }
    const hasSelection = drawing.selectedKeys().length > 0;
    // On a radio button the arrows move the choice within its group, as in the colour picker.
    const arrow = target.matches('[type="radio"]') ? undefined : ARROWS[event.key];
    if (arrow && hasSelection) {
      // With Shift, ArrowLeft gives x -10 and y 0; without it, x -1.
      const step = shiftKey ? 10 : 1;
      return () => drawing.nudge({ x: arrow.x * step, y: arrow.y * step }, repeat);
    }
    // A button or link outside the plan keeps the space bar for its own click.
    const isOnControl = !target.closest('[data-key]') && target.matches('button, a, input');
    if (key === ' ') return isOnControl ? null : () => this.presses.holdSpace();
    // Moving, undoing and redoing go on while a key is held and are dealt with above. What follows
    // happens once for each press, else a held letter would fill the plan with tables.
    if (repeat) return null;
    if (key === 'enter') return target.closest('[data-key]') ? () => this.choose(event) : null;
    if (key === '?') return () => windows.openShortcuts();
    if (hasSelection && (key === 'delete' || key === 'backspace')) return () => windows.openDelete();
    if (hasSelection && key === 'escape') return () => drawing.select([]);
    const shape = Object.entries(TABLE_SHAPES).find(([, { shortcut }]) => shortcut === key)?.[0];
    return shape ? () => this.adding.addTable(shape as TableShape) : null;
  }

  private choose({ target, shiftKey, ctrlKey, metaKey }: KeyboardEvent): void {
    const key = (target as Element).closest('[data-key]')?.getAttribute('data-key');
    if (!key) return;
    if (shiftKey || ctrlKey || metaKey) this.drawing.toggle(key);
    else this.drawing.select([key]);
  }
}
