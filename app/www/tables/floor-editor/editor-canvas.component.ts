import { ChangeDetectionStrategy, Component, computed, effect, inject, viewChild } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { FloorBox, boundsOf, boxCenter, boxCorners } from '../floor/boxes';
import { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { FloorPress } from '../floor/floor-press';
import { tableOutline } from '../floor/table-outline';
import { barPlace } from './bar-place';
import { CanvasPresses, HANDLE_PX } from './canvas-presses';
import { EditorWindows } from './editor-windows';
import { ElementFields } from './element-fields';
import { FloorAdding } from './floor-adding';
import { elementsOf, keyOf } from './floor-draft';
import { FloorDrawing } from './floor-drawing';
import { PaletteDrag } from './palette-drag';
import { PlanChecks } from './plan-checks';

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
  /** How far above a thing the knob stands that turns it. */
  private readonly knobPx = this.isCoarse ? 44 : 30;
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
    const knob = { x: x + w / 2, y: y - this.knobPx * this.px() };
    return {
      knob,
      corners: isTiny ? [] : boxCorners({ x, y, w, h, rot: 0 }),
      size: HANDLE_PX * this.px(),
      reach: (this.isCoarse ? 22 : 10) * this.px(),
    };
  });

  /** What can be done to the selection; null while it moves or is out of sight. */
  protected readonly bar = computed(() => {
    const canvas = this.canvas();
    const isMoving = this.drawing.isDragging() || !!this.presses.marquee() || canvas.isMoving();
    const size = canvas.size();
    if (isMoving || !size.width) return null;
    const areaOf = (...boxes: FloorBox[]) =>
      boundsOf(boxes.flatMap((box) => boxCorners(box)).map((corner) => canvas.toFrame(corner)));
    const selected = this.drawing.selected();
    const selection = areaOf(...selected);
    if (!selection || selection.x + selection.w < 0 || selection.y + selection.h < 0) return null;
    if (selection.x > size.width || selection.y > size.height) return null;
    const draft = this.drawing.draft();
    const others = elementsOf(draft).filter((element) => !selected.includes(element));
    return barPlace(selection, {
      others: [...others.map((element) => areaOf(element)!), canvas.zoomCorner()],
      room: areaOf({ x: 0, y: 0, w: draft.width, h: draft.height, rot: 0 })!,
      sight: canvas.sight(),
      knob: this.knobPx,
    });
  });

  constructor() {
    effect((onCleanup) => {
      this.drawing.canvas.set(this.canvas());
      onCleanup(() => this.drawing.canvas.set(null));
    });
  }
}
