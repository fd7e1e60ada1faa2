/*
 * Asks what to do when a save was refused because the server holds another version of the plan.
 * The three buttons lead straight to PlanSaving: go on drawing, drop the drawing and load the
 * saved plan, or save over it. The component keeps no state and does not close itself; the answer
 * clears the conflict in PlanSaving.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { WindowComponent } from '../../shell/window/window.component';
import { PlanSaving } from './plan-saving';

/** Somebody else has saved the plan first. Only one of the two can stay, and a person says which. */
@Component({
  selector: 'app-plan-conflict',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, WindowComponent],
  template: `
    @let title = 'FLOOR_PLAN.CONFLICT.TITLE' | translate;
    <app-window persistent width="34rem" [label]="title">
      <div class="flex flex-col gap-3 p-6">
        <h2 class="text-xl font-bold">{{ title }}</h2>
        <p>{{ 'FLOOR_PLAN.CONFLICT.DESC' | translate: { version: version() } }}</p>
        <div class="mt-3 flex flex-wrap justify-end gap-2 *:flex-auto">
          <button type="button" class="btn" (click)="saving.keepDrawing()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button type="button" class="btn btn-tint" (click)="saving.loadTheirs()">
            {{ 'FLOOR_PLAN.CONFLICT.LOAD_THEIRS' | translate }}
          </button>
          <button
            type="button"
            class="btn bg-warning text-warning-content border-transparent"
            (click)="saving.overwriteTheirs()"
          >
            {{ 'FLOOR_PLAN.CONFLICT.OVERWRITE' | translate }}
          </button>
        </div>
      </div>
    </app-window>
  `,
})
export class PlanConflictComponent {
  protected readonly saving = inject(PlanSaving);

  /**
   * Only put into the text. Overwriting does not rely on it, since PlanSaving reads the plan again
   * and saves on the version it finds then.
   */
  readonly version = input.required<number>();
}
