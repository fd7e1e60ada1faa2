import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { DeskActionsService } from '../desks/desk-actions.service';
import { SaloonService } from '../saloons/saloon.service';
import { TableButtonComponent } from './table-button.component';

const MOST_SKELETONS = 24;
const USUAL_SKELETONS = 8;

/** The desks of the selected room, in the order in which the business keeps them. */
@Component({
  selector: 'app-table-grid-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, TableButtonComponent, TranslatePipe],
  template: `
    @if (saloons.saloonSelectionLoading()) {
      @for (skeleton of skeletons(); track $index) {
        <div class="skeleton"></div>
      }
    } @else {
      @for (desk of saloons.desks(); track desk._id) {
        <app-table-button [desk]="desk" />
      } @empty {
        <app-empty-state
          kind="search"
          class="whole"
          [title]="'TABLES.NO_RESULTS' | translate"
          [text]="'TABLES.EMPTY_ROOM' | translate"
        />
      }
    }
  `,
  styleUrl: './table-grid-list.component.css',
  host: { '[attr.aria-busy]': 'saloons.saloonSelectionLoading()', '[class.opening]': '!!actions.opening()' },
})
export class TableGridListComponent {
  protected readonly saloons = inject(SaloonService);
  protected readonly actions = inject(DeskActionsService);

  protected readonly skeletons = computed(() => {
    const desks = this.saloons.selectedSaloon()?.desk_count || USUAL_SKELETONS;
    return Array.from({ length: Math.min(desks, MOST_SKELETONS) });
  });
}
