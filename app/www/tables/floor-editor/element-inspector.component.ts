/*
 * Prepares the selection for the fields of the inspector and passes on what is typed there. A
 * single element reaches the template either as table or as object, and the other is null; with
 * none or several selected both are null, and count tells these cases apart. Edits go through
 * ElementFields, after which the field is filled again from the drawing.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { FLOOR_OBJECTS, TABLE_SHAPES, TableShape, isObjectType } from '../floor/floor-catalogue';
import { DEFAULT_FLOOR_COLOR } from '../floor/floor-colors';
import { ColorPickerComponent, colorLabelKey } from './color-picker.component';
import { EditorWindows } from './editor-windows';
import { ElementFields } from './element-fields';
import { ElementSketchComponent } from './element-sketch.component';
import { FloorAdding } from './floor-adding';
import { isNewDesk, isTable } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

/** What is selected: the fields of a single thing, or what can be done with many. */
@Component({
  selector: 'app-element-inspector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ColorPickerComponent, ElementSketchComponent, NgTemplateOutlet, TranslatePipe],
  templateUrl: './element-inspector.component.html',
  styleUrl: './element-inspector.component.css',
})
export class ElementInspectorComponent {
  protected readonly drawing = inject(FloorDrawing);
  protected readonly adding = inject(FloorAdding);
  protected readonly fields = inject(ElementFields);
  protected readonly windows = inject(EditorWindows);

  protected readonly count = computed(() => this.drawing.selected().length);
  /**
   * Both table and object build on this, so they never describe one element out of several.
   */
  private readonly element = computed(() => {
    const selected = this.drawing.selected();
    return selected.length === 1 ? selected[0] : null;
  });
  /**
   * A copy of the table with what the template needs besides: the name comes from its desk, as the
   * table holds only the desk's id.
   */
  protected readonly table = computed(() => {
    const element = this.element();
    if (!element || !isTable(element)) return null;
    const { shape, desk_id } = element;
    return {
      ...element,
      isNamedHere: isNewDesk(desk_id),
      deskName: this.drawing.desksById().get(desk_id)?.now().name ?? '?',
      hasChairs: shape !== 'stool' && shape !== 'booth',
    };
  });
  protected readonly object = computed(() => {
    const element = this.element();
    if (!element || isTable(element)) return null;
    const { type, color } = element;
    // An unknown type serves as its own label. Only a zone gets a shown colour, the default one if
    // none was chosen, so null here means that there is no colour to show.
    return {
      ...element,
      label: isObjectType(type) ? FLOOR_OBJECTS[type].label : type,
      hasText: type === 'zone' || type === 'text',
      shownColor: type === 'zone' ? (color ?? DEFAULT_FLOOR_COLOR) : null,
    };
  });

  protected readonly shapes = Object.entries(TABLE_SHAPES).map(([shape, { label }]) => ({
    shape: shape as TableShape,
    label,
  }));
  protected readonly colorLabel = colorLabelKey;

  /** The field then says what became of what was typed. */
  protected apply(field: HTMLInputElement, name: 'w' | 'h' | 'rot' | 'seats'): void {
    // Setting comes first, then reading: the element is asked again only after the change.
    if (name === 'rot') this.fields.setRotation(field.value);
    else if (name === 'seats') this.fields.setSeats(field.value);
    else this.fields.setSize(name, field.value);
    const now: Partial<Record<typeof name, number>> = { ...this.element() };
    // Written straight into the field because the element may not have changed at all. With 20
    // seats and 25 typed, the limit leaves 20, and the field could otherwise go on showing 25.
    field.value = String(now[name]);
  }

  protected rename(field: HTMLInputElement): void {
    // The table is read before and after. A name of spaces only is refused, and the field then
    // returns to the name the desk had.
    const table = this.table();
    if (!table) return;
    this.fields.setNewDeskName(table.desk_id, field.value);
    field.value = this.table()?.deskName ?? '';
  }
}
