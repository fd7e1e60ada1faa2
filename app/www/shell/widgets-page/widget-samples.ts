import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { emptyDrawings } from '../widgets/empty-state-drawings';
import { EmptyStateComponent } from '../widgets/empty-state.component';
import { IconButtonComponent } from '../widgets/icon-button.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';

/** The window header and the empty state, for the page of the shared widgets. */
@Component({
  selector: 'app-widget-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    EmptyStateComponent,
    IconButtonComponent,
    TranslatePipe,
    WindowHeaderComponent,
  ],
  template: `
    <div class="grid items-start gap-4 tablet:grid-cols-2">
      @for (centered of [true, false]; track centered) {
        <div class="card overflow-hidden">
          @for (title of titles; track title) {
            <app-window-header [title]="title | translate" [centered]="centered">
              <app-icon-button start icon="back" label="back" />
              <app-close-button end />
            </app-window-header>
          }
        </div>
      }
    </div>
    <div class="mt-4 grid gap-4 tablet:grid-cols-3 till:grid-cols-4">
      @for (kind of kinds; track kind) {
        <app-empty-state
          class="card"
          [kind]="kind"
          [size]="$odd ? 'sm' : 'md'"
          [title]="'ERRORS.PAGE_NOT_FOUND_TITLE' | translate"
          [text]="'ERRORS.PAGE_NOT_FOUND_DESC' | translate"
        >
          @if ($first) {
            <button type="button" class="btn">{{ 'ERRORS.BACK_HOME' | translate }}</button>
          }
        </app-empty-state>
      }
    </div>
  `,
})
export class WidgetSamples {
  protected readonly titles = ['COMMON.SAVE', 'ERRORS.PAGE_NOT_FOUND_DESC'];
  protected readonly kinds = [...Object.keys(emptyDrawings), 'cards'];
}
