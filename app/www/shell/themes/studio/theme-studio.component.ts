import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { CustomThemesService } from '../custom-themes.service';
import { ThemeStudioPanelComponent } from './theme-studio-panel.component';

/** The place of the theme studio in the pages; what it consists of loads when it is first opened. */
@Component({
  selector: 'app-theme-studio',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ThemeStudioPanelComponent, TranslatePipe],
  template: `
    @defer (when themes.live()) {
      <app-theme-studio-panel />
    } @error {
      <div role="alert" class="failure">
        <p>{{ 'THEME_EDITOR.LOAD_FAILED' | translate }}</p>
        <button type="button" class="btn btn-primary" (click)="reload()">
          {{ 'COMMON.REFRESH' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    .failure {
      position: fixed;
      right: 1rem;
      bottom: 1rem;
      z-index: 900;
      display: grid;
      gap: 1rem;
      max-width: 20rem;
      padding: 1.25rem;
      border-radius: var(--radius-box);
      background: var(--color-base-100);
      box-shadow: var(--shadow-float);
    }
  `,
  host: { class: 'behind-windows' },
})
export class ThemeStudioComponent {
  protected readonly themes = inject(CustomThemesService);

  /** The sample floor goes with the page, and what could not be loaded may be there again. */
  protected reload(): void {
    location.reload();
  }
}
