import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { SaloonService } from '../saloons/saloon.service';
import { AddDeskComponent } from './add-desk.component';
import { backgroundPattern } from './background-pattern';
import { SaloonSliderComponent } from './saloon-slider.component';
import { TableGridListComponent } from './table-grid-list.component';

/** Unlocking the till asks for the rooms. When they stay away this long, the screen finds out why. */
const PATIENCE_MS = 2000;

/** Whoever comes back from an order finds the desks where they were. */
let left = { saloonId: '', scrollTop: 0 };

/** The till's home: the rooms, and the desks of one of them as they are this second. */
@Component({
  selector: 'app-table-orders',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddDeskComponent,
    EmptyStateComponent,
    LineIconComponent,
    SaloonSliderComponent,
    TableGridListComponent,
    TranslatePipe,
  ],
  templateUrl: './table-orders.component.html',
  styleUrl: './table-orders.component.css',
  host: { '[style.--pattern]': 'pattern' },
})
export class TableOrdersComponent {
  private readonly saloons = inject(SaloonService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  protected readonly pattern = backgroundPattern(this.settings.getBackgroundPattern());
  protected readonly occupancyStyle = this.settings.getSaloonOccupancyStyle();
  protected readonly onlineWindow = this.settings.getSaloonOnlineWindow();
  protected readonly isAddingDesk = signal(false);

  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');
  private readonly whyNoRooms = signal('');
  /** The key of what keeps the desks away. */
  protected readonly trouble = computed(() => {
    if (this.saloons.saloonSelectionFailed()) return 'SALOON.FETCH_DETAIL_FAILED';
    return this.saloons.selectedSaloonId() ? '' : this.whyNoRooms();
  });

  constructor() {
    void this.saloons.refreshTables();
    const timer = setTimeout(() => void this.refreshTables(), PATIENCE_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
    afterNextRender(() => {
      const room = this.room().nativeElement;
      // The browser's own listener: scrolling draws nothing anew.
      room.addEventListener('scroll', () => {
        left = { saloonId: this.saloons.selectedSaloonId(), scrollTop: room.scrollTop };
      });
    });
    afterRenderEffect(() => {
      const isBack = this.saloons.selectedSaloonId() === left.saloonId;
      this.room().nativeElement.scrollTop = isBack ? left.scrollTop : 0;
    });
  }

  protected async refreshTables(): Promise<void> {
    if (this.saloons.saloonSelectionFailed()) await this.saloons.refreshTables();
    if (this.saloons.selectedSaloonId()) return;
    this.whyNoRooms.set('');
    const rooms = await this.saloons.fetchSaloons({ silent: true }).catch(() => null);
    this.whyNoRooms.set(rooms ? 'TABLES.NO_ROOMS' : 'SALOON.FETCH_LIST_FAILED');
  }

  protected openAddDeskDialog(): void {
    if (this.saloons.selectedSaloonId()) this.isAddingDesk.set(true);
    else this.toasts.error(this.translations.text('TABLE_ORDERS_PAGE.SELECT_SALOON_FIRST'));
  }
}
