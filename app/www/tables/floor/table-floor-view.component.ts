import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { KuverAnswer } from '../../checks/kuver-detail';
import { demoMode } from '../../core/demo/demo-mode';
import { TranslatePipe } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { serverNow } from '../../core/session/server-clock';
import { runningTime } from '../../core/time/running-time';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { Point } from '../../shell/gestures/long-press.directive';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { KuverModalComponent } from '../covers/kuver-modal.component';
import { DeskClosingService } from '../desk-menu/desk-closing.service';
import { DeskMenuComponent } from '../desk-menu/desk-menu.component';
import { DeskActionsService } from '../desks/desk-actions.service';
import { SaloonService } from '../saloons/saloon.service';
import { AddDeskComponent } from '../screen/add-desk.component';
import { DeskChipComponent } from './desk-chip.component';
import { FloorDesk } from './drawn-table';
import { FloorCanvasComponent } from './floor-canvas.component';
import { FloorLegendComponent } from './floor-legend.component';
import { FloorPlanService } from './floor-plan.service';
import { RoomView } from './room-view';

/** The guests' stay is shown in minutes. */
const CLOCK_MS = 30_000;

/** The selected room as it looks, to work in. What is not drawn on its plan stands in a row below. */
@Component({
  selector: 'app-table-floor-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddDeskComponent,
    DeskChipComponent,
    DeskMenuComponent,
    EmptyStateComponent,
    FloorCanvasComponent,
    FloorLegendComponent,
    KuverModalComponent,
    LineIconComponent,
    RouterLink,
    TranslatePipe,
  ],
  templateUrl: './table-floor-view.component.html',
  styleUrl: './table-floor-view.component.css',
})
export class TableFloorViewComponent {
  protected readonly actions = inject(DeskActionsService);
  private readonly closings = inject(DeskClosingService);
  private readonly floorPlans = inject(FloorPlanService);
  private readonly saloons = inject(SaloonService);
  protected readonly view = inject(RoomView);

  protected readonly saloonId = this.saloons.selectedSaloonId;
  protected readonly settings = computed(() => this.floorPlans.getSettings());
  protected readonly mayTurn = () => this.floorPlans.getRotatePortrait();
  protected readonly canEdit = inject(PermissionService).can$('kroki_duzenle');
  /** The theme studio shows sample tables, to which none can be added. */
  protected readonly isSampleFloor = demoMode.asReadonly();
  protected readonly isAddingDesk = signal(false);
  /** By the server's clock, which has written down when the guests came. */
  protected readonly now = runningTime(CLOCK_MS, { now: serverNow });

  /** Undefined until one knows; null where nobody has drawn the room. */
  protected readonly plan = computed(() =>
    this.saloons.saloonSelectionLoading() ? undefined : this.view.plan(),
  );
  protected readonly desks = computed(() => new Map(this.saloons.desks().map((desk) => [desk._id, desk])));
  protected readonly offPlanDesks = computed(() => {
    const drawn = new Set(this.plan()?.tables.map(({ desk_id }) => desk_id));
    return this.saloons.desks().filter(({ _id }) => !drawn.has(_id));
  });

  /** The windows of a desk close when another room is shown. */
  protected readonly menu = linkedSignal<string, { desk: FloorDesk; at: Point } | null>({
    source: this.saloonId,
    computation: () => null,
  });
  protected readonly asked = linkedSignal<string, FloorDesk | null>({
    source: this.saloonId,
    computation: () => null,
  });

  protected open(desk: FloorDesk): void {
    if (this.closings.phaseOf(desk._id) === 'closing') return;
    this.actions.handleTap(desk.now(), () => this.asked.set(desk));
  }

  /** Decides anew: another till may have taken the desk while the guests were counted. */
  protected openWith(desk: FloorDesk, covers: KuverAnswer): void {
    this.actions.handleTap(desk.now(), () => void this.actions.open(desk.now(), covers));
  }
}
