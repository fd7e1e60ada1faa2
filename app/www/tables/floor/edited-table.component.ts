/*
 * Gives the shared table drawing what the editor needs: a name, a look, a warning ring and a label
 * with measurements. All are computed from the inputs, and the name feeds the label.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { sameRecord } from '../../core/records/same-record';
import { DrawnTable, FloorDesk } from './drawn-table';
import { MIN_TAP_PX } from './floor-view';
import { layLabel } from './table-label';

/** A table to be moved about: without colours, with its size and with what is wrong about it. */
@Component({
  selector: '[appEditedTable]',
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './floor-table.component.html',
  styleUrl: './floor-table.component.css',
  host: {
    role: 'button',
    tabindex: '0',
    '[attr.aria-pressed]': 'isSelected()',
  },
})
export class EditedTableComponent extends DrawnTable {
  /** Null when the desk is gone. */
  readonly desk = input.required<FloorDesk | null>();
  readonly isSelected = input(false);
  /** It stands too close to another one. */
  readonly isCrowded = input(false);

  /**
   * An empty label falls through to the desk's name, and a table with neither shows "?".
   */
  protected readonly name = computed(() => this.table().label || this.desk()?.now().name || '?');
  protected readonly look = computed(() => (this.desk() ? 'edited' : 'edited orphan'));
  /**
   * Crowding wins over smallness when both hold. The small warning depends on the zoom, and stools
   * never get it.
   */
  protected readonly ring = computed(() => {
    const { w, h, shape } = this.table();
    const isSmall = shape !== 'stool' && Math.min(w, h) * this.scale() < MIN_TAP_PX;
    return this.isCrowded() ? 'crowded' : isSmall ? 'small' : null;
  });
  /**
   * A round table of 80 by 80 with 4 seats reads "Ø80 · 4", an oval or uneven one "80×60 · 4".
   * Without sameRecord, a newly built label would count as changed even with equal contents.
   */
  protected readonly label = computed(
    () => {
      const { w, h, shape, seats } = this.table();
      const isRound = w === h && (shape === 'round' || shape === 'stool');
      const size = `${isRound ? `Ø${w}` : `${w}×${h}`} · ${seats}`;
      return layLabel({ name: this.name(), captions: this.tier() > 1 ? [size] : [] }, this.size());
    },
    { equal: sameRecord },
  );
}
