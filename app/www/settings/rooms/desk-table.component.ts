/*
 * Derives what the desk table shows from the chosen room, the desks of the saloon service and the
 * search text. All of it is computed from `rows`, so the list and the two counts follow the same
 * desks. The component changes no desk itself: it exposes the editing service to the template and
 * emits `opened`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { Desk } from '../../checks/desk';
import { TranslatePipe } from '../../core/languages/translations';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { RoomEditing } from './room-editing';
import { isOccupied, isOnline, named } from './room-rules';

/** The desks of the chosen room. Those of a platform come and go with its orders. */
@Component({
  selector: 'app-desk-table',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, IconButtonComponent, SearchFieldComponent, TranslatePipe],
  templateUrl: './desk-table.component.html',
  host: { class: 'flex flex-col gap-3' },
})
export class DeskTableComponent {
  private readonly saloons = inject(SaloonService);
  protected readonly editing = inject(RoomEditing);

  readonly saloon = input.required<Saloon | null>();
  readonly opened = output<Desk | 'new'>();

  protected readonly isLoading = this.saloons.saloonSelectionLoading;
  protected readonly search = signal('');
  /**
   * False both without a room and for a platform's room.
   */
  protected readonly mayEdit = computed(() => {
    const saloon = this.saloon();
    return !!saloon && !isOnline(saloon);
  });
  /**
   * Empty until a room is chosen. The name is repeated beside the desk because `named` searches
   * rows by it.
   */
  private readonly rows = computed(() => {
    const saloon = this.saloon();
    if (!saloon) return [];
    return this.saloons.desks().map(({ now }) => {
      const desk = now();
      return { name: desk.name, desk, isOccupied: isOccupied(desk, saloon) };
    });
  });
  protected readonly found = computed(() => named(this.rows(), this.search()));
  /**
   * Counted over all rows and not over `found`, so searching doesn't change the numbers. With 12
   * desks, 5 of them occupied, `empty` gives 7.
   */
  protected readonly occupied = computed(() => this.rows().filter((row) => row.isOccupied).length);
  protected readonly empty = computed(() => this.rows().length - this.occupied());
}
