/*
 * Shows a translated group title beside a button that hands the group to
 * ThemeStudioService.randomize. The component holds no values of the theme; both inputs come from
 * the parent, and the service does the drawing.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { ThemeVarGroup } from '../random-theme';
import { StudioIconComponent } from './studio-icon.component';
import { ThemeStudioService } from './theme-studio.service';

/** The title of a group of variables, and the dice that draw the group anew. */
@Component({
  selector: 'app-group-head',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [StudioIconComponent, TranslatePipe],
  template: `
    <h2>{{ titleKey() | translate }}</h2>
    <button
      type="button"
      [attr.aria-label]="'THEME_EDITOR.RANDOM_GROUP' | translate: { name: titleKey() | translate }"
      (click)="studio.randomize(group())"
    >
      <app-studio-icon name="dice" class="size-5" />{{ 'THEME_EDITOR.RANDOM' | translate }}
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }

    h2 {
      font-weight: 700;
    }

    button {
      display: flex;
      align-items: center;
      gap: 0.375rem;
      min-height: 2.75rem;
      margin-inline-end: -0.5rem;
      padding: 0 0.5rem;
      border-radius: calc(var(--radius-field) * 0.75);
      color: var(--color-muted);
      font-size: 0.875rem;
      font-weight: 600;
    }

    button:active {
      background: var(--color-base-300);
    }
  `,
})
export class GroupHeadComponent {
  protected readonly studio = inject(ThemeStudioService);
  /**
   * A translation key, not a finished text. It is translated twice, for the heading and for the
   * button's label, so that a screen reader can tell the dice of several groups apart.
   */
  readonly titleKey = input.required<string>();
  /**
   * Typed by the keys of THEME_VAR_GROUPS, so a template cannot name a group that has no
   * variables.
   */
  readonly group = input.required<ThemeVarGroup>();
}
