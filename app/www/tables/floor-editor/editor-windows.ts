import { Injectable, inject, signal } from '@angular/core';
import { FloorDrawing } from './floor-drawing';

/** The window that is open over the drawing. */
@Injectable()
export class EditorWindows {
  private readonly drawing = inject(FloorDrawing);
  private readonly shown = signal<'delete' | 'bulk' | 'shortcuts' | null>(null);
  readonly open = this.shown.asReadonly();

  /** Asks what shall become of the selection. */
  openDelete(): void {
    if (this.drawing.selected().length && !this.drawing.isHeld()) this.shown.set('delete');
  }

  openBulkAdd(): void {
    this.shown.set('bulk');
  }

  openShortcuts(): void {
    this.shown.set('shortcuts');
  }

  close(): void {
    this.shown.set(null);
  }
}
