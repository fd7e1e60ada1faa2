/*
 * Draws the current draft in a frame with the measures of the chosen device, and shrinks that
 * frame until it fits the stage. A ResizeObserver feeds the size of the stage into a signal, from
 * which the scale and the percentage in the bar are computed. The inner box keeps the full size
 * and is scaled by CSS, which leaves its layout size unchanged; the outer box therefore takes the
 * scaled measures, so that the stage reserves the right room.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { FloorSize } from '../floor/boxes';
import { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { FloorDrawing } from './floor-drawing';
import { PlanChecks } from './plan-checks';
import { PREVIEW_DEVICE_FRAMES } from './preview-devices';

/**
 * On each side of the device. The template adds both sides as 12, so the two have to change
 * together.
 */
const BORDER = 6;
/**
 * Left free in the stage, in total for each direction.
 */
const AROUND = 16;

/** The plan as the tables screen of another device shows it, in its own size or smaller. */
@Component({
  selector: 'app-plan-preview',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FloorCanvasComponent, LineIconComponent, TranslatePipe],
  template: `
    <div class="bar">
      <app-line-icon name="eye" class="size-5" />
      <p>
        {{
          'FLOOR_PLAN.EDITOR.PREVIEW_BAR' | translate: { place: place() | translate, w: width(), h: height() }
        }}
        @if (previewFit() < 1) {
          · {{ 'FLOOR_PLAN.EDITOR.PREVIEW_SCALE' | translate: { pct: previewPercent() } }}
        }
      </p>
      <button type="button" class="btn" (click)="checks.previewDevice.set('none')">
        {{ 'FLOOR_PLAN.EDITOR.PREVIEW_CLOSE' | translate }}
      </button>
    </div>
    <div #stage class="stage">
      <div
        class="place"
        [style.width.px]="(width() + 12) * previewFit()"
        [style.height.px]="(height() + 12) * previewFit()"
      >
        <div
          class="device"
          [style.width.px]="width() + 12"
          [style.height.px]="height() + 12"
          [style.scale]="previewFit()"
        >
          <app-floor-canvas
            [plan]="drawing.draft()"
            [desks]="drawing.desksById()"
            [settings]="checks.liveSettings"
            [allowRotate]="checks.rotatePortrait"
          />
        </div>
      </div>
    </div>
  `,
  styleUrl: './plan-preview.component.css',
})
export class PlanPreviewComponent {
  protected readonly drawing = inject(FloorDrawing);
  protected readonly checks = inject(PlanChecks);
  private readonly stage = viewChild.required<ElementRef<HTMLElement>>('stage');

  /**
   * There is no frame for 'none'; width and height are then 0.
   */
  private readonly frame = computed(() => PREVIEW_DEVICE_FRAMES[this.checks.previewDevice()]);
  protected readonly width = computed(() => this.frame()?.width ?? 0);
  protected readonly height = computed(() => this.frame()?.height ?? 0);
  protected readonly place = computed(
    () => `FLOOR_PLAN.EDITOR.DEVICE_PLACES.${this.checks.previewDevice().toUpperCase()}`,
  );

  /**
   * Zero until the observer has reported for the first time; the preview stands at full size until
   * then.
   */
  private readonly previewStageSize = signal<FloorSize>({ width: 0, height: 0 });
  /** Never larger than life. */
  protected readonly previewFit = computed(() => {
    const { width, height } = this.previewStageSize();
    if (!width || !height) return 1;
    // A stage of 800 by 600 and a device of 1000 by 700 give 784 / 1012 = 0.77 and 584 / 712 =
    // 0.82. The smaller one counts, so both directions fit. It never falls below 0.1.
    const [across, down] = [this.width(), this.height()].map((side) => side + 2 * BORDER);
    return Math.max(0.1, Math.min(1, (width - AROUND) / across, (height - AROUND) / down));
  });
  protected readonly previewPercent = computed(() => Math.round(this.previewFit() * 100));

  constructor() {
    // Injected here, because the callback below runs outside the injection context.
    const destroyed = inject(DestroyRef);
    // The stage element exists only after the first render.
    afterNextRender(() => {
      const stage = this.stage().nativeElement;
      const observer = new ResizeObserver(() =>
        this.previewStageSize.set({ width: stage.clientWidth, height: stage.clientHeight }),
      );
      observer.observe(stage);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }
}
