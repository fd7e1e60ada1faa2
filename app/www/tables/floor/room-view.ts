import { Injectable, computed, inject, linkedSignal, signal } from '@angular/core';
import { isDemoId } from '../../core/demo/demo-mode';
import { PermissionService } from '../../core/permissions/permission.service';
import { sameRecord } from '../../core/records/same-record';
import { Retries } from '../../core/requests/retries';
import { SaloonService } from '../saloons/saloon.service';
import { FloorPlanService } from './floor-plan.service';
import { FloorViewMode } from './floor-settings';
import { planFitsScreen } from './floor-view';

/** What stands around a plan on the tables screen. */
const AROUND = { width: 32, height: 260 };

/** Whether the selected room shows as a grid or as its plan. */
@Injectable({ providedIn: 'root' })
export class RoomView {
  private readonly saloons = inject(SaloonService);
  private readonly floorPlans = inject(FloorPlanService);
  private readonly retries = inject(Retries);
  private readonly mayDraw = inject(PermissionService).can$('kroki_duzenle');

  private readonly settings = computed(() => this.floorPlans.getSettings());
  /** '' where no plan can be: online platforms are no rooms, nor are the samples of the theme studio. */
  private readonly roomId = computed(() => {
    const room = this.settings().enabled ? this.saloons.selectedSaloon() : null;
    return room && !room.type && !isDemoId(room._id) ? room._id : '';
  });
  /** Undefined until one knows; null where nobody has drawn the room. */
  readonly plan = computed(() => (this.roomId() ? this.floorPlans.plans().get(this.roomId()) : null));
  /** The way to the first plan of a room leads over its empty one, as long as nobody looks at another room. */
  private readonly isAtEmptyPlan = linkedSignal({ source: this.roomId, computation: () => false });

  /** As it was when the tables were opened: turning a tablet takes the plan from under nobody's fingers. */
  private readonly frame = signal(frameOfPlan(), { equal: sameRecord });

  /** A plan that comes late turns nothing round under somebody's fingers. */
  private readonly kept = linkedSignal<string, FloorViewMode | null>({
    source: this.roomId,
    computation: () => null,
  });
  private readonly failed = linkedSignal({ source: this.roomId, computation: () => false });
  readonly hasFailed = computed(() => this.failed() && this.plan() === undefined);

  /** Whoever may draw can also choose the plan that is still missing. */
  readonly hasChoice = linkedSignal<readonly [unknown, boolean], boolean>({
    source: () => [this.plan(), !!this.roomId() && this.mayDraw()],
    // While the next room loads, the choice neither goes nor comes.
    computation: ([plan, mayDraw], before) =>
      plan === undefined ? (before?.value ?? false) : !!plan || mayDraw,
  });

  readonly mode = computed<FloorViewMode>(() => {
    const plan = this.plan();
    if (plan === null) return this.isAtEmptyPlan() ? 'floor' : 'grid';
    const kept = this.kept();
    if (kept) return kept;
    const { default_view, fill_screen } = this.settings();
    const wanted = this.floorPlans.getDeviceViewPreference(this.roomId()) ?? default_view;
    if (wanted !== 'auto') return wanted;
    const options = { mayTurn: this.floorPlans.getRotatePortrait(), fillsScreen: fill_screen };
    return plan && planFitsScreen(plan, this.frame(), options) ? 'floor' : 'grid';
  });

  choose(mode: FloorViewMode): void {
    this.isAtEmptyPlan.set(mode === 'floor');
    this.kept.set(null);
    this.floorPlans.setDeviceViewPreference(this.roomId(), mode);
  }

  /** Reads the plan of the selected room, unless it is known. Who waits for it need not ask again. */
  async load(): Promise<void> {
    this.frame.set(frameOfPlan());
    const roomId = this.roomId();
    if (!roomId) return;
    this.failed.set(false);
    this.kept.set(null);
    const read = () => this.floorPlans.loadPlan(roomId);
    try {
      await read();
    } catch {
      if (roomId !== this.roomId()) return;
      this.failed.set(true);
      this.kept.set(this.mode());
      void this.retries.untilDone(read, () => roomId === this.roomId() && this.hasFailed());
    }
  }
}

const frameOfPlan = () => ({ width: innerWidth - AROUND.width, height: innerHeight - AROUND.height });
