/*
 * Shows two lines about the plan, one on tables that stand too close and one on tables too small
 * to tap, each with a warning or a check mark. The numbers come from PlanChecks, whose signals
 * follow the drawing and the chosen preview device, so the lines change while somebody draws.
 * Nothing here blocks saving.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlanChecks } from './plan-checks';

/** Says what would be awkward about the plan. Nobody has to mend it. */
@Component({
  selector: 'app-plan-checks',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <h2>{{ 'FLOOR_PLAN.EDITOR.QUALITY' | translate }}</h2>
    @for (line of lines(); track $index) {
      <p [class]="line.look">
        <app-line-icon class="size-5" [name]="line.look ? 'warning' : 'check'" />
        <span>{{ line.text }}</span>
      </p>
    }
    <p class="hint">{{ 'FLOOR_PLAN.EDITOR.QUALITY_HINT' | translate }}</p>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 0.5rem;
      font-size: 0.9375rem;
    }

    p {
      display: flex;
      gap: 0.5rem;
    }

    .crowded {
      color: var(--color-error-text);
    }

    /* Its text would be hard to read in the colour of a warning. */
    .small app-line-icon {
      border-radius: 50%;
      background: var(--color-warning);
      color: var(--color-warning-content);
    }

    .hint {
      color: var(--color-muted);
      font-size: 0.875rem;
    }
  `,
})
export class PlanChecksComponent {
  private readonly checks = inject(PlanChecks);
  private readonly translations = inject(Translations);

  /**
   * The look is both the CSS class of a line and the choice of its icon: an empty one means that
   * all is well and gives the check mark.
   */
  protected readonly lines = computed(() => {
    const [crowded, small] = [this.checks.crowded().size, this.checks.smallTableCount()];
    const device = this.checks.previewDevice().toUpperCase();
    // Also looked up for 'none', whose key ends in NONE; the small tables are then measured on the
    // canvas of the editor.
    const place = this.translations.text(`FLOOR_PLAN.EDITOR.DEVICE_PLACES.${device}`);
    const say = (what: string, count: number) =>
      this.translations.text(`FLOOR_PLAN.EDITOR.${what}`, { count, place });
    return [
      { look: crowded ? 'crowded' : '', text: say(crowded ? 'CROWDED' : 'NOT_CROWDED', crowded) },
      { look: small ? 'small' : '', text: say(small ? 'SMALL_TABLES' : 'NO_SMALL_TABLES', small) },
    ];
  });
}
