/*
 * Draws one object of the plan as SVG paths and, for some types, a text. The paths turn with the
 * object about its centre; the text lies outside their group and gets a transform of its own, so
 * it stays upright. All of it is computed from the inputs. Only while edited does the host act as
 * a focusable button with a name and a pressed state.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { boxCenter } from './boxes';
import { FLOOR_OBJECTS, isObjectType } from './floor-catalogue';
import { DEFAULT_FLOOR_COLOR, floorColorVar } from './floor-colors';
import { FloorPlanObject } from './floor-plan';
import { objectOutlines } from './object-outlines';

/** A wall, the bar, a plant: whatever stands in the room beside its tables. */
@Component({
  selector: '[appFloorObject]',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg:g [attr.transform]="turn()" [style.--color]="color()">
      @for (part of outlines(); track $index) {
        <svg:path [class]="part[0]" [attr.d]="part[1]" />
      }
    </svg:g>
    @if (label(); as label) {
      <svg:text [class]="'text ' + object().type" [attr.transform]="labelPlace()">{{ label }}</svg:text>
    }
  `,
  styleUrl: './floor-object.component.css',
  host: {
    '[class.edited]': 'isEdited()',
    '[attr.role]': "isEdited() ? 'button' : null",
    '[attr.tabindex]': 'isEdited() ? 0 : null',
    '[attr.aria-label]': 'isEdited() ? name() : null',
    '[attr.aria-pressed]': 'isEdited() ? isSelected() : null',
  },
})
export class FloorObjectComponent {
  private readonly translations = inject(Translations);

  readonly object = input.required<FloorPlanObject>();
  readonly scale = input.required<number>();
  readonly isTurned = input(false);
  readonly isEdited = input(false);
  readonly isSelected = input(false);

  protected readonly outlines = computed(() => objectOutlines(this.object()));
  protected readonly turn = computed(() => {
    const { x, y } = boxCenter(this.object());
    return `rotate(${this.object().rot} ${x} ${y})`;
  });
  protected readonly color = computed(() => floorColorVar(this.object().color ?? DEFAULT_FLOOR_COLOR));
  protected readonly label = computed(() => {
    const { type, text } = this.object();
    if (type === 'bar') return this.translations.text('FLOOR_CANVAS.LABEL_BAR');
    if (type === 'kitchen') return this.translations.text('FLOOR_CANVAS.LABEL_KITCHEN');
    if (type === 'wc') return 'WC';
    // Only a missing text falls back to the catalogue's; an empty one stays empty, and the
    // template then draws no label.
    return type === 'zone' || type === 'text' ? (text ?? FLOOR_OBJECTS[type].text) : null;
  });
  /** Upright, however the object is turned. Tables stand in the middle of an area, so its name stands at the top. */
  protected readonly labelPlace = computed(() => {
    const { x, y } = boxCenter(this.object());
    const { type, w, h } = this.object();
    // 16 pixels inside the upper edge, in units of the plan: a zone 300 high at scale 0.5 gives
    // 150 - 32 = 118 above its centre.
    const up = type === 'zone' ? (this.isTurned() ? w : h) / 2 - 16 / this.scale() : 0;
    // In a turned room the plan's left is the top of the screen, so the label moves along x, and
    // -90 undoes the quarter turn.
    const [place, turn] = this.isTurned() ? [`${x - up} ${y}`, -90] : [`${x} ${y - up}`, 0];
    return `translate(${place}) rotate(${turn}) scale(${1 / this.scale()})`;
  });
  protected readonly name = computed(() => {
    const { type } = this.object();
    // A type outside the catalogue has no key to translate, so it is named as it came.
    const kind = isObjectType(type) ? this.translations.text(FLOOR_OBJECTS[type].label) : type;
    return [kind, this.object().text].filter(Boolean).join(' ');
  });
}
