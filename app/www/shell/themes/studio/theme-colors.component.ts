/*
 * Draws the swatches of the theme that the studio shows and reports the key of the one tapped,
 * without changing a colour itself. The base colours are written out in the template, because
 * three backgrounds share one content colour; the other groups come from a table and are drawn as
 * pairs of a colour and its content colour. Every swatch reads its value from the studio service,
 * so a newly selected or edited theme shows here with no state of its own to refresh.
 */
import { ChangeDetectionStrategy, Component, inject, output } from '@angular/core';
import { Translations } from '../../../core/languages/translations';
import { ThemeVarGroup } from '../random-theme';
import { colorLabel } from './color-labels';
import { GroupHeadComponent } from './group-head.component';
import { ThemeStudioService } from './theme-studio.service';

/**
 * Each key is completed to a variable by the studio: "primary" reads "--color-primary". The
 * template also draws a letter button for key + "-content", so a colour added here needs that
 * second variable too, unless the template leaves it out as it does for "logo-plate". Group names
 * and the keys within a group serve as track keys and must not repeat.
 */
const GROUPS: { group: ThemeVarGroup; titleKey: string; colors: string[] }[] = [
  {
    group: 'brand',
    titleKey: 'THEME_EDITOR.GROUP_BRAND',
    colors: ['primary', 'secondary', 'accent', 'neutral'],
  },
  {
    group: 'status',
    titleKey: 'THEME_EDITOR.GROUP_STATUS',
    colors: ['info', 'success', 'warning', 'error'],
  },
  {
    group: 'desk',
    titleKey: 'THEME_EDITOR.GROUP_DESK',
    colors: ['desk-empty', 'desk-open', 'desk-bill', 'desk-locked', 'lock'],
  },
  { group: 'app', titleKey: 'THEME_EDITOR.APP_COLORS', colors: ['online', 'logo-plate'] },
];

/** The colours of the current theme; a tap asks to change one. */
@Component({
  selector: 'app-theme-colors',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [GroupHeadComponent],
  template: `
    <section>
      <app-group-head titleKey="THEME_EDITOR.COLOR.base" group="base" />
      <div class="steps">
        @for (step of ['100', '200', '300']; track step) {
          <button
            type="button"
            class="swatch"
            [attr.aria-label]="label('base-' + step)"
            [style.background]="studio.colorVar('base-' + step)"
            [style.color]="studio.colorVar('base-content')"
            (click)="pick.emit('base-' + step)"
          >
            {{ step }}
          </button>
        }
        <button
          type="button"
          class="swatch letter"
          [attr.aria-label]="label('base-content')"
          [style.background]="studio.colorVar('base-200')"
          [style.color]="studio.colorVar('base-content')"
          (click)="pick.emit('base-content')"
        >
          A
        </button>
      </div>
    </section>

    @for (each of groups; track each.group) {
      <section>
        <app-group-head [titleKey]="each.titleKey" [group]="each.group" />
        <div class="pairs">
          @for (key of each.colors; track key) {
            <div class="pair">
              <button
                type="button"
                class="swatch"
                [attr.aria-label]="label(key)"
                [style.background]="studio.colorVar(key)"
                (click)="pick.emit(key)"
              ></button>
              @if (key !== 'logo-plate') {
                <button
                  type="button"
                  class="swatch letter"
                  [attr.aria-label]="key + '-content'"
                  [style.background]="studio.colorVar(key)"
                  [style.color]="studio.colorVar(key + '-content')"
                  (click)="pick.emit(key + '-content')"
                >
                  A
                </button>
              }
              <span>{{ label(key) }}</span>
            </div>
          }
        </div>
      </section>
    }
  `,
  styleUrl: './theme-colors.component.css',
})
export class ThemeColorsComponent {
  private readonly translations = inject(Translations);
  /**
   * The template calls colorVar while it renders, which reads the signal of the current theme;
   * that is what redraws this OnPush view after an edit.
   */
  protected readonly studio = inject(ThemeStudioService);
  /** The key of a colour, such as "primary" or "primary-content". */
  readonly pick = output<string>();

  protected readonly groups = GROUPS;

  /**
   * Takes the short key without "--color-", as in "base-200", and serves both as the spoken name
   * of a swatch and as the text beside a pair.
   */
  protected label(key: string): string {
    return colorLabel(this.translations, key);
  }
}
