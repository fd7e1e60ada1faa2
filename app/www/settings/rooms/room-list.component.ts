/*
 * Shows the rooms as buttons that can be narrowed by a search, marks the chosen one, and offers a
 * switch for the rooms of platforms. The parent hands in the rooms and hears through an output
 * that a new one is wanted. The choice takes another path: a press goes straight to SaloonService,
 * and its selected id is read back for the pressed state and the check mark, so whoever reads that
 * service follows at once.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  model,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { RoomEditing } from './room-editing';
import { isOnline, named } from './room-rules';

/** The rooms, to choose one: beside it where there is room, else in a line above it. */
@Component({
  selector: 'app-room-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    EmptyStateComponent,
    IconButtonComponent,
    LineIconComponent,
    SearchFieldComponent,
    SwitchRowComponent,
    TranslatePipe,
  ],
  template: `
    <div class="flex items-center justify-between gap-2">
      <h2 class="text-xl leading-tight font-bold">
        {{ 'SETTINGS.TABLE_SALOON.SALOON_LIST_TITLE' | translate }}
      </h2>
      <app-icon-button
        icon="plus"
        [label]="'SETTINGS.TABLE_SALOON.ACTIONS.NEW_SALOON' | translate"
        [disabled]="editing.isSavingSaloon()"
        (pressed)="adding.emit()"
      />
    </div>
    <app-search-field [(term)]="search" [label]="'SETTINGS.TABLE_SALOON.SEARCH.SALOON' | translate" />
    @if (isLoading() && !saloons.saloons().length) {
      <p class="text-muted flex min-h-14 items-center gap-3 px-3.5">
        <span class="spinner"></span>{{ 'SETTINGS.TABLE_SALOON.LOADING' | translate }}
      </p>
    } @else {
      <div class="till:max-h-[50dvh] till:flex-col -mx-1 flex gap-1 overflow-auto p-1">
        @for (saloon of found(); track saloon._id) {
          <button
            type="button"
            class="aria-pressed:bg-primary-tint aria-pressed:text-primary active:bg-base-300 rounded-field flex min-h-11 shrink-0 items-center gap-2 px-3.5 py-2 text-left leading-snug font-medium aria-pressed:font-semibold"
            [attr.aria-pressed]="saloon._id === saloons.selectedSaloonId()"
            (click)="saloons.selectSaloon(saloon)"
          >
            <span class="min-w-0 flex-1 wrap-anywhere">
              {{ saloon.name || '-' }}
              @if (isOnline(saloon)) {
                · {{ 'SETTINGS.TABLE_SALOON.ONLINE' | translate }}
              }
            </span>
            @if (saloon._id === saloons.selectedSaloonId()) {
              <app-line-icon name="check" class="size-5" />
            }
          </button>
        }
      </div>
      @if (!found().length) {
        <app-empty-state kind="table" size="sm" [title]="'SETTINGS.TABLE_SALOON.EMPTY_SALOON' | translate" />
      }
    }
    @if (onlineCount(); as count) {
      <app-switch-row
        class="card overflow-hidden"
        [title]="'SETTINGS.TABLE_SALOON.SHOW_ONLINE' | translate"
        [text]="'SETTINGS.TABLE_SALOON.SHOW_ONLINE_DESC' | translate: { count }"
        [(value)]="showOnline"
      />
    }
  `,
  host: { class: 'flex flex-col gap-3' },
})
export class RoomListComponent {
  protected readonly saloons = inject(SaloonService);
  /**
   * RoomEditing is injectable without a root scope, so a component above must provide it. The
   * settings page does, and both then see the same busy signals: the plus button is disabled here
   * while a room is being saved or deleted there.
   */
  protected readonly editing = inject(RoomEditing);

  /**
   * The spinner needs this to be true and the service to hold no rooms yet. Rooms that are known
   * already stay on the screen while they are read again.
   */
  readonly isLoading = input.required<boolean>();
  /** Rooms, and the platforms that stand beside them when they are wanted. */
  readonly listed = input.required<readonly Saloon[]>();
  /**
   * The switch row writes this, and the parent works out `listed` from it. Nothing is filtered by
   * it here.
   */
  readonly showOnline = model.required<boolean>();
  readonly adding = output<void>();

  /**
   * A template reaches members of its class, not imports, so the function is held in a field.
   */
  protected readonly isOnline = isOnline;
  protected readonly search = signal('');
  /**
   * Searches in what is listed, so a platform's room is not found while the switch is off. The
   * term may stand anywhere in a name: "alo" finds "Salon".
   */
  protected readonly found = computed(() => named(this.listed(), this.search()));
  /**
   * Counted over all rooms of the service, not over `listed`. With three rooms and two platforms,
   * `listed` has no platform while the switch is off; a count from there would be 0, which hides
   * the switch, and nobody could turn it on.
   */
  protected readonly onlineCount = computed(() => this.saloons.saloons().filter(isOnline).length);
}
