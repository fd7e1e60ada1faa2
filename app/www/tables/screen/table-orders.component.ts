/*
 * Loads the saloons when the screen is created, reads them again when it comes back, and works out
 * which message explains missing desks. The saloons and their loading state live in the saloon
 * service and the look in the settings; the screen itself only keeps whether the window for a new
 * desk is open.
 */
import {
  ChangeDetectionStrategy,
  Component,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { demoMode } from '../../core/demo/demo-mode';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { afterPaint } from '../../core/loading/after-paint';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ComesBack } from '../../shell/frames/kept-screens';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { RoomView } from '../floor/room-view';
import { SaloonService } from '../saloons/saloon.service';
import { AddDeskComponent } from './add-desk.component';
import { backgroundPattern } from './background-pattern';
import { KeepPlaceDirective } from './keep-place.directive';
import { SaloonSliderComponent } from './saloon-slider.component';
import { KeptViewComponent } from './kept-view.component';

/** The till's home: the rooms, and the desks of one of them as they are this second. */
@Component({
  selector: 'app-table-orders',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddDeskComponent,
    EmptyStateComponent,
    KeepPlaceDirective,
    LineIconComponent,
    SaloonSliderComponent,
    KeptViewComponent,
    TranslatePipe,
  ],
  templateUrl: './table-orders.component.html',
  styleUrl: './table-orders.component.css',
  host: { '[style.--pattern]': 'pattern()' },
})
export class TableOrdersComponent implements ComesBack {
  protected readonly saloons = inject(SaloonService);
  protected readonly view = inject(RoomView);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly injector = inject(Injector);
  /**
   * A required query throws when the directive isn't there, so it is read only inside the render
   * callback of comesBack.
   */
  private readonly place = viewChild.required(KeepPlaceDirective);

  protected readonly pattern = computed(() => backgroundPattern(this.settings.getBackgroundPattern()));
  /**
   * Handed on without being called: a value read here would stay as it was when the screen was
   * created.
   */
  protected readonly occupancyStyle = this.settings.getSaloonOccupancyStyle;
  protected readonly onlineWindow = this.settings.getSaloonOnlineWindow;
  protected readonly isAddingDesk = signal(false);
  /** The theme studio shows sample tables, to which none can be added. */
  protected readonly isSampleFloor = demoMode.asReadonly();

  /** The key of what keeps the desks away. */
  protected readonly trouble = computed(() => {
    // Failures come first, so a list that couldn't be read doesn't pass for a business without
    // rooms. While the saloons are loading there is no trouble yet.
    const hasRoom = !!this.saloons.selectedSaloonId();
    if (this.saloons.saloonSelectionFailed())
      return hasRoom ? 'SALOON.FETCH_DETAIL_FAILED' : 'SALOON.FETCH_LIST_FAILED';
    return hasRoom || this.saloons.saloonSelectionLoading() ? '' : 'TABLES.NO_ROOMS';
  });

  constructor() {
    void this.saloons.refreshTables();
    // Signals that load reads before its first await make the effect run it again when they
    // change.
    effect(() => void this.view.load());
  }

  /**
   * Runs outside an injection context, where afterNextRender would throw without the injector
   * passed to it.
   */
  comesBack(): void {
    // The heading has taken the focus by then.
    afterNextRender(() => this.place().restore(), { injector: this.injector });
    afterPaint(() => void this.saloons.refreshTables());
  }

  protected retry(): void {
    // Asks whether the saloon's record is there, not just its id, because selectSaloon needs the
    // record. Without one the whole list is read again.
    const saloon = this.saloons.selectedSaloon();
    if (saloon) this.saloons.selectSaloon(saloon);
    else void this.saloons.refreshTables();
  }

  protected openAddDeskDialog(): void {
    // A new desk needs a room to stand in, so without a selected one a message appears instead of
    // the window.
    if (this.saloons.selectedSaloonId()) this.isAddingDesk.set(true);
    else this.toasts.error(this.translations.text('TABLE_ORDERS_PAGE.SELECT_SALOON_FIRST'));
  }
}
