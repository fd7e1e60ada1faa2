/*
 * Shows the navigation bar as a frame inside a card of fixed height, with a button in its content
 * that opens the theme studio.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { NavbarComponent } from '../frames/navigation/navbar.component';
import { ThemeStudioService } from '../themes/studio/theme-studio.service';

@Component({
  selector: 'app-frame-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, NavbarComponent],
  template: `
    <div class="card flex h-160 flex-col overflow-hidden">
      <app-navbar>
        <div class="grid flex-1 place-items-center">
          <button type="button" class="btn" (click)="studio.open()">
            {{ 'THEME_EDITOR.OPEN' | translate }}
          </button>
        </div>
      </app-navbar>
    </div>
  `,
})
export class FrameSamples {
  /**
   * Called straight from the template, so it cannot be private.
   */
  protected readonly studio = inject(ThemeStudioService);
}
