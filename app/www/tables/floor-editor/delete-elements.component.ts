/*
 * Takes what is selected off the plan, after asking. The targets are read once, when the window is
 * made, and titles and counts come from them; names and open checks are looked up in the drawing
 * by desk id. The choice ends in remove, which changes the draft, clears the selection and emits
 * closed.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { DeskStatus } from '../../checks/desk';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { WindowComponent } from '../../shell/window/window.component';
import { FLOOR_OBJECTS, isObjectType } from '../floor/floor-catalogue';
import { FloorPlanObject, FloorPlanTable } from '../floor/floor-plan';
import { isNewDesk, isTable, keyOf, without } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

/** Asks whether tables go from the plan only, or their desks from the room too. A desk with an open check stays. */
@Component({
  selector: 'app-delete-elements',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe, WindowComponent],
  templateUrl: './delete-elements.component.html',
})
export class DeleteElementsComponent {
  private readonly drawing = inject(FloorDrawing);
  private readonly translations = inject(Translations);

  readonly closed = output<void>();

  /** It stays what was asked about, whatever happens behind the window. */
  private readonly targets = this.drawing.selected();
  /**
   * Tables and objects count together: one table and one wall are already many.
   */
  protected readonly isMany = this.targets.length > 1;
  protected readonly tableCount = this.targets.filter(isTable).length;
  protected readonly objectCount = this.targets.length - this.tableCount;
  private readonly deskIds = this.targets.filter(isTable).map(({ desk_id }) => desk_id);
  /**
   * The length is tested first because every is true for an empty list, and a selection of walls
   * alone would pass as new desks.
   */
  protected readonly areNew = this.deskIds.length > 0 && this.deskIds.every(isNewDesk);
  /** Nothing goes that the server knows as a desk. */
  protected readonly isSafe = !this.tableCount || (this.areNew && !this.isMany);
  /**
   * A desk counts as open from the status ordered on, or with a total above 0 whatever its status.
   * One such desk is enough, and an id that the drawing does not know counts as not open.
   */
  protected readonly anyOpen = computed(() =>
    this.deskIds.some((id) => {
      const desk = this.drawing.desksById().get(id)?.now();
      return !!desk && (desk.status >= DeskStatus.ordered || desk.adisyon.total_price > 0);
    }),
  );

  protected readonly title = computed(() => {
    if (this.isMany)
      return this.translations.text('FLOOR_PLAN.DELETE.MULTI_TITLE', { count: this.targets.length });
    const [target] = this.targets;
    if (isTable(target))
      return this.translations.text('FLOOR_PLAN.DELETE.TABLE_TITLE', { name: this.nameOfTable(target) });
    return this.translations.text('FLOOR_PLAN.DELETE.OBJECT_TITLE', { name: this.nameOfObject(target) });
  });

  /**
   * Taking tables off the plan only is possible with open checks too. When desks are to go as
   * well, a single open one stops the whole removal, also for the other targets, and the window
   * closes all the same.
   */
  protected remove(deletesDesks: boolean): void {
    // Somebody may have sat down meanwhile.
    if (!deletesDesks || !this.anyOpen()) {
      // Keys, not the objects themselves: a change to an element makes a new object, so the ones
      // kept here may no longer be those in the draft.
      const keys = this.targets.map(keyOf);
      this.drawing.mutate((draft) => without(draft, keys, deletesDesks));
      this.drawing.select([]);
    }
    this.closed.emit();
  }

  private nameOfTable({ desk_id }: FloorPlanTable): string {
    return this.drawing.desksById().get(desk_id)?.now().name ?? '?';
  }

  /**
   * A type that the catalogue does not know is shown as it is written.
   */
  private nameOfObject({ type }: FloorPlanObject): string {
    return isObjectType(type) ? this.translations.text(FLOOR_OBJECTS[type].label) : type;
  }
}
