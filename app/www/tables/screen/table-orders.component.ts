import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { demoMode } from '../../core/demo/demo-mode';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { FloorPlanService } from '../floor/floor-plan.service';
import { FloorViewMode } from '../floor/floor-settings';
import { planFitsScreen } from '../floor/floor-view';
import { TableFloorViewComponent } from '../floor/table-floor-view.component';
import { SaloonService } from '../saloons/saloon.service';
import { AddDeskComponent } from './add-desk.component';
import { backgroundPattern } from './background-pattern';
import { KeepPlaceDirective } from './keep-place.directive';
import { SaloonSliderComponent } from './saloon-slider.component';
import { KeptGridComponent } from './kept-grid.component';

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
    KeptGridComponent,
    TableFloorViewComponent,
    TranslatePipe,
  ],
  templateUrl: './table-orders.component.html',
  styleUrl: './table-orders.component.css',
  host: { '[style.--pattern]': 'pattern' },
})
export class TableOrdersComponent {
  protected readonly saloons = inject(SaloonService);
  private readonly floorPlans = inject(FloorPlanService);
  private readonly mayDraw = inject(PermissionService).can$('kroki_duzenle');
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  protected readonly pattern = backgroundPattern(this.settings.getBackgroundPattern());
  protected readonly occupancyStyle = this.settings.getSaloonOccupancyStyle();
  protected readonly onlineWindow = this.settings.getSaloonOnlineWindow();
  protected readonly isAddingDesk = signal(false);
  /** The theme studio shows sample tables, to which none can be added. */
  protected readonly isSampleFloor = demoMode.asReadonly();

  private readonly saloonId = this.saloons.selectedSaloonId;
  private readonly plan = computed(() => this.floorPlans.plans().get(this.saloonId()));
  private readonly floorSettings = computed(() => this.floorPlans.getSettings());
  /** Whoever may draw the room finds the way there from its empty plan. */
  protected readonly hasViewChoice = computed(() => {
    const isRoom = !!this.saloonId() && !this.saloons.selectedSaloon()?.type;
    return (
      this.floorSettings().enabled && isRoom && (!!this.plan() || (this.plan() === null && this.mayDraw()))
    );
  });
  /** What was chosen here, until another room is shown. */
  private readonly chosen = linkedSignal<string, FloorViewMode | null>({
    source: this.saloonId,
    computation: () => null,
  });
  protected readonly viewMode = computed<FloorViewMode>(() => {
    if (!this.floorSettings().enabled || !this.saloonId()) return 'grid';
    const [plan, chosen] = [this.plan(), this.chosen()];
    if (plan === null) return this.hasViewChoice() ? (chosen ?? 'grid') : 'grid';
    const { default_view, fill_screen } = this.floorSettings();
    const wanted = chosen ?? this.floorPlans.getDeviceViewPreference(this.saloonId()) ?? default_view;
    if (wanted !== 'auto' || !plan) return wanted === 'floor' ? 'floor' : 'grid';
    const frame = { width: innerWidth - 32, height: innerHeight - 260 };
    const options = { mayTurn: this.floorPlans.getRotatePortrait(), fillsScreen: fill_screen };
    return planFitsScreen(plan, frame, options) ? 'floor' : 'grid';
  });

  /** The key of what keeps the desks away. */
  protected readonly trouble = computed(() => {
    const hasRoom = !!this.saloons.selectedSaloonId();
    if (this.saloons.saloonSelectionFailed())
      return hasRoom ? 'SALOON.FETCH_DETAIL_FAILED' : 'SALOON.FETCH_LIST_FAILED';
    return hasRoom || this.saloons.saloonSelectionLoading() ? '' : 'TABLES.NO_ROOMS';
  });

  constructor() {
    void this.saloons.refreshTables();
    effect(() => {
      const saloonId = this.saloonId();
      if (!this.floorSettings().enabled || !saloonId || this.saloons.selectedSaloon()?.type) return;
      untracked(() => this.floorPlans.loadPlan(saloonId)).catch(() => undefined); // The grid does without.
    });
  }

  protected setSelectedViewMode(mode: FloorViewMode): void {
    this.chosen.set(mode);
    this.floorPlans.setDeviceViewPreference(this.saloonId(), mode);
  }

  protected retry(): void {
    const saloon = this.saloons.selectedSaloon();
    if (saloon) this.saloons.selectSaloon(saloon);
    else void this.saloons.refreshTables();
  }

  protected openAddDeskDialog(): void {
    if (this.saloons.selectedSaloonId()) this.isAddingDesk.set(true);
    else this.toasts.error(this.translations.text('TABLE_ORDERS_PAGE.SELECT_SALOON_FIRST'));
  }
}
