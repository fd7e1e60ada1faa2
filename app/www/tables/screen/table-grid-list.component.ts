import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { DeskActionsService } from '../desks/desk-actions.service';
import { LiveDesk } from '../saloons/live-desks';
import { SaloonService } from '../saloons/saloon.service';
import { DeskPlace, placeDesks } from './desk-places';
import { TableButtonComponent } from './table-button.component';

/** In the size of the letters. */
const NARROW_REM = 10;
const MOST_SKELETONS = 24;
const USUAL_SKELETONS = 8;
const SLOW_MS = 100;

/** The desks of the selected room, in the order in which the business keeps them. */
@Component({
  selector: 'app-table-grid-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, TableButtonComponent, TranslatePipe],
  template: `
    @for (place of places(); track place.key) {
      <app-table-button [class.narrow]="isNarrow()" [desk]="place.desk" />
    }
    @if (saloons.saloonSelectionLoading()) {
      @for (skeleton of skeletons(); track $index) {
        <div class="skeleton"></div>
      }
    } @else if (!places().length) {
      <app-empty-state
        kind="search"
        class="whole"
        [title]="'TABLES.NO_RESULTS' | translate"
        [text]="'TABLES.EMPTY_ROOM' | translate"
      />
    }
  `,
  styleUrl: './table-grid-list.component.css',
  host: {
    '[attr.aria-busy]': 'saloons.saloonSelectionLoading()',
    '[class.loading]': 'saloons.saloonSelectionLoading()',
    '[class.slow]': 'isSlow()',
    '[class.opening]': '!!actions.openingSlowly()',
    '[style.--tile.px]': 'tileWidth()',
  },
})
export class TableGridListComponent {
  protected readonly saloons = inject(SaloonService);
  protected readonly actions = inject(DeskActionsService);

  /** By which the tiles measure their letters: container queries would cost forty layouts of their own. */
  protected readonly tileWidth = signal(180);
  /** The tiles have no room for a name beside the guests' calls. */
  protected readonly isNarrow = signal(false);
  /** How many desks the room has, as far as one knows before they come. */
  private readonly expected = computed(() => this.saloons.selectedSaloon()?.desk_count || USUAL_SKELETONS);
  protected readonly places = linkedSignal<readonly LiveDesk[] | null, readonly DeskPlace[]>({
    source: () => (this.saloons.saloonSelectionLoading() ? null : this.saloons.desks()),
    computation: (desks, before) => {
      const places = before?.value ?? [];
      return desks ? placeDesks(desks, places) : places.slice(0, untracked(this.expected));
    },
  });
  protected readonly skeletons = computed(() =>
    Array.from({ length: Math.max(0, Math.min(this.expected(), MOST_SKELETONS) - this.places().length) }),
  );

  /** A room that comes at once does not flicker. */
  protected readonly isSlow = signal(false);

  constructor() {
    effect((onCleanup) => {
      if (!this.saloons.saloonSelectionLoading()) return;
      const timer = setTimeout(() => this.isSlow.set(true), SLOW_MS);
      onCleanup(() => {
        clearTimeout(timer);
        this.isSlow.set(false);
      });
    });
    const grid = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const measure = new ResizeObserver(() => {
      const width = parseFloat(getComputedStyle(grid).gridTemplateColumns);
      if (!width) return;
      this.tileWidth.set(width);
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize);
      this.isNarrow.set(width < NARROW_REM * rem);
    });
    measure.observe(grid);
    inject(DestroyRef).onDestroy(() => measure.disconnect());
  }
}
