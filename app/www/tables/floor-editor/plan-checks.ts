import { Injectable, computed, inject, signal } from '@angular/core';
import { crowdedTableIds } from '../floor/boxes';
import { FloorPlanService } from '../floor/floor-plan.service';
import { MIN_TAP_PX, fillScreenPlan, fitView, shouldRotatePlan, viewScale } from '../floor/floor-view';
import { FloorDrawing } from './floor-drawing';
import { PREVIEW_DEVICE_FRAMES, PreviewDevice } from './preview-devices';

/** What would be awkward to work with: tables that stand too close, or are too small for a finger. */
@Injectable()
export class PlanChecks {
  private readonly drawing = inject(FloorDrawing);
  private readonly plans = inject(FloorPlanService);

  readonly previewDevice = signal<PreviewDevice>('none');
  readonly liveSettings = this.plans.getSettings();
  readonly rotatePortrait = this.plans.getRotatePortrait();

  private readonly tables = computed(() => this.drawing.draft().tables);
  readonly crowded = computed(() => crowdedTableIds(this.tables()));
  readonly smallTableCount = computed(() => {
    const scale = this.previewScale() ?? this.drawing.canvas()?.scale() ?? 1;
    return this.tables().filter(({ shape, w, h }) => shape !== 'stool' && Math.min(w, h) * scale < MIN_TAP_PX)
      .length;
  });

  /** Pixels for one unit of the plan, as the chosen device shows it whole; null for this one. */
  private readonly previewScale = computed(() => {
    const frame = PREVIEW_DEVICE_FRAMES[this.previewDevice()];
    if (!frame) return null;
    const draft = this.drawing.draft();
    const isTurned = shouldRotatePlan(draft, frame, this.rotatePortrait);
    const room = this.liveSettings.fill_screen ? fillScreenPlan(draft, frame, isTurned) : draft;
    return viewScale(fitView(room, frame, isTurned), frame.width);
  });
}
