import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { FloorMotion } from './floor-motion';

/**
 * Looks closer at a plan, or further away. While the whole room is in sight, it covers no more of it than it must. It is
 * drawn anew at every step of a zoom, and the plan is not.
 */
@Component({
  selector: 'app-zoom-control',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppPercentPipe, IconButtonComponent, TranslatePipe],
  template: `
    @if (!motion().isWhole()) {
      @if (!isNarrow()) {
        <span class="caption">{{ 'FLOOR_PLAN.ZOOM.CAPTION' | translate }}</span>
      }
      <app-icon-button
        icon="minus"
        [label]="'FLOOR_PLAN.ZOOM.OUT' | translate"
        (pressed)="zoomedOut.emit()"
      />
      <span class="figures percent">{{ motion().percent() | appPercent }}</span>
    }
    <app-icon-button
      icon="plus"
      [label]="'FLOOR_PLAN.ZOOM.IN' | translate"
      [disabled]="motion().isClosest()"
      (pressed)="zoomedIn.emit()"
    />
    @if (!motion().isWhole()) {
      <button
        type="button"
        class="btn btn-quiet"
        [title]="'FLOOR_PLAN.ZOOM.FIT_HINT' | translate"
        (click)="fitted.emit()"
      >
        {{ 'FLOOR_PLAN.ZOOM.FIT' | translate }}
      </button>
    }
  `,
  styleUrl: './zoom-control.component.css',
  host: { '[class.folded]': '(isNarrow() || isCovering()) && motion().isWhole()' },
})
export class ZoomControlComponent {
  readonly motion = input.required<FloorMotion>();
  readonly isNarrow = input(false);
  /** A table lies below it. */
  readonly isCovering = input(false);
  readonly zoomedIn = output<void>();
  readonly zoomedOut = output<void>();
  readonly fitted = output<void>();
}
