import { ChangeDetectionStrategy, Component, computed, effect, inject, viewChild } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { boundsOf, boxCenter, boxCorners } from '../floor/boxes';
import { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { FloorPress } from '../floor/floor-press';
import { tableOutline } from '../floor/table-outline';
import { CanvasPresses, HANDLE_PX } from './canvas-presses';
import { EditorWindows } from './editor-windows';
import { ElementFields } from './element-fields';
import { FloorAdding } from './floor-adding';
import { keyOf } from './floor-draft';
import { FloorDrawing } from './floor-drawing';
import { PaletteDrag } from './palette-drag';
import { PlanChecks } from './plan-checks';

/** The bar with what can be done to the selection, in pixels. */
const BAR = { width: 280, height: 52 };
const EDGE = 6;

/** The room to draw in: what is selected can be taken hold of, and says what can be done with it. */
@Component({
  selector: 'app-editor-canvas',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FloorCanvasComponent, LineIconComponent, TranslatePipe],
  templateUrl: './editor-canvas.component.html',
  styleUrl: './editor-canvas.component.css',
  // Else the middle button scrolls by itself.
  host: { '(mousedown)': '$event.button === 1 && $event.preventDefault()' },
})
export class EditorCanvasComponent {
  protected readonly drawing = inject(FloorDrawing);
  protected readonly adding = inject(FloorAdding);
  protected readonly fields = inject(ElementFields);
  protected readonly windows = inject(EditorWindows);
  protected readonly presses = inject(CanvasPresses);
  protected readonly crowded = inject(PlanChecks).crowded;
  protected readonly ghost = inject(PaletteDrag).ghost;
  private readonly canvas = viewChild.required(FloorCanvasComponent);

  private readonly isCoarse = matchMedia('(pointer: coarse)').matches;
  protected readonly press = (press: FloorPress) => this.presses.begin(press, this.canvas());
  protected readonly keyOf = keyOf;
  protected readonly outlineOf = tableOutline;

  /** A pixel, in units of the plan. */
  protected readonly px = computed(() => 1 / this.canvas().scale());
  protected readonly outlines = computed(() =>
    this.drawing.selected().map((element) => {
      const { x, y, w, h, rot } = element;
      const [middle, air] = [boxCenter(element), 4 * this.px()];
      return {
        key: keyOf(element),
        turn: `rotate(${rot} ${middle.x} ${middle.y})`,
        ...{ x: x - air, y: y - air, w: w + 2 * air, h: h + 2 * air },
      };
    }),
  );
  /** Of a single element: corners to pull at, and a knob to turn it. */
  protected readonly handles = computed(() => {
    const selected = this.drawing.selected();
    if (selected.length !== 1) return null;
    const [{ x, y, w, h }] = selected;
    // A finger could not tell the corners apart any more.
    const isTiny = Math.max(w, h) < (this.isCoarse ? 44 : 24) * this.px();
    const knob = { x: x + w / 2, y: y - (this.isCoarse ? 44 : 30) * this.px() };
    return {
      knob,
      corners: isTiny ? [] : boxCorners({ x, y, w, h, rot: 0 }),
      size: HANDLE_PX * this.px(),
      reach: (this.isCoarse ? 22 : 10) * this.px(),
    };
  });

  /** Below the selection, else above it; null while it moves or is out of sight. */
  protected readonly bar = computed(() => {
    const canvas = this.canvas();
    const isMoving = this.drawing.isDragging() || !!this.presses.marquee() || canvas.isMoving();
    const corners = this.drawing.selected().flatMap((element) => boxCorners(element));
    const bounds = boundsOf(corners.map((corner) => canvas.toFrame(corner)));
    const { width, height } = canvas.size();
    if (isMoving || !bounds || !width) return null;
    const [right, bottom] = [bounds.x + bounds.w, bounds.y + bounds.h];
    if (right < 0 || bottom < 0 || bounds.x > width || bounds.y > height) return null;
    const isTooLow = bottom + 10 + BAR.height > height - EDGE;
    const top = isTooLow ? bounds.y - BAR.height - (this.isCoarse ? 64 : 44) : bottom + 10;
    const within = (place: number, size: number, room: number) =>
      Math.max(EDGE, Math.min(place, room - size - EDGE));
    return {
      left: within(bounds.x + bounds.w / 2 - BAR.width / 2, BAR.width, width),
      top: within(top, BAR.height, height),
    };
  });

  constructor() {
    effect((onCleanup) => {
      this.drawing.canvas.set(this.canvas());
      onCleanup(() => this.drawing.canvas.set(null));
    });
  }
}
