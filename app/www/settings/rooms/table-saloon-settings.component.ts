/*
 * Holds the state of the settings page for rooms: which of them are listed, which is chosen, and
 * which room or desk is open for editing. The chosen id lives in SaloonService; an effect moves it
 * to the first listed room whenever it points at none of them. Saving goes through RoomEditing,
 * which is provided here, so the page and its children share one instance with its busy signals.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { Desk } from '../../checks/desk';
import { TranslatePipe } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { FloorPlanService } from '../../tables/floor/floor-plan.service';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { DeskTableComponent } from './desk-table.component';
import { SavedTextWindowComponent } from '../../shell/settings/saved-text-window.component';
import { RoomEditing } from './room-editing';
import { RoomListComponent } from './room-list.component';
import { isOnline } from './room-rules';

/** The rooms of the business and their desks. The room that is chosen here is the one that the tables show next. */
@Component({
  selector: 'app-table-saloon-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    DeskTableComponent,
    IconButtonComponent,
    LineIconComponent,
    SavedTextWindowComponent,
    NgTemplateOutlet,
    RoomListComponent,
    RouterLink,
    SettingsPageComponent,
    TranslatePipe,
  ],
  providers: [RoomEditing],
  templateUrl: './table-saloon-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class TableSaloonSettingsComponent {
  private readonly saloons = inject(SaloonService);
  private readonly plans = inject(FloorPlanService);
  protected readonly editing = inject(RoomEditing);
  protected readonly layout = inject(LayoutService);
  protected readonly mayDraw = inject(PermissionService).can$('kroki_duzenle');

  protected readonly isOnline = isOnline;
  protected readonly isLoading = signal(true);
  protected readonly showOnline = signal(false);
  /**
   * Must be set while a name can be saved: 'new' and null both reach RoomEditing as null, which
   * makes a new room there.
   */
  protected readonly openSaloon = signal<Saloon | 'new' | null>(null);
  protected readonly openDesk = signal<Desk | 'new' | null>(null);

  protected readonly listed = computed(() =>
    this.saloons.saloons().filter((saloon) => this.showOnline() || !isOnline(saloon)),
  );
  /**
   * Looked up in `listed`, not in all rooms. When platforms are hidden while one of them is
   * chosen, this turns null and the effect below picks another.
   */
  protected readonly selected = computed(
    () => this.listed().find(({ _id }) => _id === this.saloons.selectedSaloonId()) ?? null,
  );
  /** Null while nobody knows whether the room has one. */
  protected readonly plan = computed(() => {
    const plans = this.plans.summary();
    if (!plans) return null;
    const plan = plans.find(({ room_id }) => room_id === this.selected()?._id);
    return plan
      ? { text: 'FLOOR_PLAN.SETTINGS.HAS_PLAN', params: { count: plan.table_count, version: plan.version } }
      : { text: 'FLOOR_PLAN.SETTINGS.NO_PLAN', params: {} };
  });

  constructor() {
    // A constructor cannot wait, so both loads run side by side. The plan stays null until its
    // summary is there, whichever comes first.
    void this.load();
    void this.plans.loadSummary();
    // Runs again when the list or the choice changes; an empty list leaves the choice as it is.
    // `untracked` keeps signals that `selectSaloon` may read from becoming reasons to run again.
    effect(() => {
      const [first] = this.listed();
      if (first && !this.selected()) untracked(() => this.saloons.selectSaloon(first));
    });
  }

  /**
   * An arrow function in a field keeps its `this` when it is handed on as a value.
   */
  protected readonly saveSaloon = (name: string): Promise<boolean> => {
    const open = this.openSaloon();
    return this.editing.saveSaloon(open === 'new' ? null : open, name);
  };

  protected readonly saveDesk = (name: string): Promise<boolean> => {
    const open = this.openDesk();
    const edited = open === 'new' ? null : open;
    // A desk that stands already is saved in its own room, even if another has been chosen since;
    // a new one goes to the chosen room.
    return this.editing.saveDesk(edited, edited?.room_id ?? this.saloons.selectedSaloonId(), name);
  };

  private async load(): Promise<void> {
    // Caught here so that the next line is reached after a failure too; otherwise the spinner
    // would stay for good where no rooms are known.
    await this.saloons.fetchSaloons().catch(() => undefined); // The person has been told.
    this.isLoading.set(false);
  }
}
