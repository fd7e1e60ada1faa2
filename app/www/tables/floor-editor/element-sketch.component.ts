/*
 * Draws a table shape or a room object as a small SVG, with the same outline functions that work
 * on elements of the plan. From kind alone it makes up an element centred on the origin, which is
 * the middle of the view box. Tables use their catalogue size and are scaled down as a group;
 * objects use the small sizes listed here and are not scaled.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { FloorObjectType, TABLE_SHAPES, TableShape, isTableShape } from '../floor/floor-catalogue';
import { objectOutlines } from '../floor/object-outlines';
import { benchesOutline, seatsOutline, tableOutline } from '../floor/table-outline';

/** Things differ too much in size to be shown side by side as they are. */
const objectSizes: Readonly<Record<FloorObjectType, readonly [w: number, h: number]>> = {
  wall: [56, 6],
  bar: [56, 16],
  door: [28, 4],
  window: [56, 8],
  column: [16, 16],
  plant: [26, 26],
  kitchen: [44, 28],
  wc: [32, 28],
  stairs: [22, 34],
  zone: [54, 34],
  text: [0, 0],
};

/** A small picture of something that can be put on the plan. */
@Component({
  selector: 'app-element-sketch',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="-34 -20 68 40" aria-hidden="true">
      <g [attr.transform]="place()">
        @for (part of parts(); track $index) {
          <path [attr.class]="part[0]" [attr.d]="part[1]" />
        }
      </g>
      @if (text(); as text) {
        <text dy="0.36em" [class.large]="kind() === 'text'">{{ text }}</text>
      }
    </svg>
  `,
  styleUrls: ['../floor/floor-object.component.css', './element-sketch.component.css'],
})
export class ElementSketchComponent {
  readonly kind = input.required<TableShape | FloorObjectType>();

  /**
   * Other kinds find no entry, and the template then draws no text.
   */
  protected readonly text = computed(() => ({ wc: 'WC', text: 'Aa' })[this.kind() as string]);
  /**
   * At 0.32 the view of 68 by 40 has room for a table of about 212 by 125. The door, 4 high, moves
   * to between 11 and 15, which leaves 31 above it for a leaf of 28.
   */
  protected readonly place = computed(() => {
    if (isTableShape(this.kind())) return 'scale(0.32)';
    // Its leaf opens upwards.
    return this.kind() === 'door' ? 'translate(0 13)' : null;
  });
  /**
   * Later paths are painted over earlier ones, so the table top has to come last to cover the
   * inner parts of seats and benches.
   */
  protected readonly parts = computed<readonly (readonly [string, string])[]>(() => {
    const kind = this.kind();
    // A wall of 56 by 6 starts at x -28 and y -3.
    const middle = (w: number, h: number) => ({ id: '', x: -w / 2, y: -h / 2, w, h, rot: 0, color: null });
    if (!isTableShape(kind))
      return objectOutlines({ ...middle(...objectSizes[kind]), type: kind, text: null });
    const { w, h, seats } = TABLE_SHAPES[kind];
    const chairs = kind === 'round';
    const table = { ...middle(w, h), shape: kind, desk_id: '', seats, chairs, label: null };
    return [
      ['seats', seatsOutline(table)],
      ['benches', benchesOutline(table)],
      ['top', tableOutline(table, kind)],
    ];
  });
}
