/*
 * Draws each theme as a small, still board inside a button, with sample tickets in place of real
 * orders. The window keeps no choice of its own: a tap emits `valueChange`, and the tick and the
 * pressed state move only once the parent passes the new theme back through `value`. Closing is a
 * separate event, so several themes can be tried one after another. The groups and their order
 * come from `BoardThemes`, and the note on contrast follows the last group.
 */
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { OrderScreenBoardComponent } from '../board/order-screen-board.component';
import { BoardThemes } from './board-themes';
import { samplePreparing, sampleReady } from './sample-tickets';

/** Shows the board in every theme. A tap chooses, and the window stays to compare. */
@Component({
  selector: 'app-theme-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    OrderScreenBoardComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let title = 'SETTINGS.ORDER_SCREEN.THEME_TITLE' | translate;
    <app-window width="47.5rem" [label]="title" (closed)="closed.emit()">
      <app-window-header class="sticky top-0 z-1" [title]="title" [centered]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex flex-col gap-6 p-4">
        @for (group of themes.groups(); track group.title) {
          <section class="flex flex-col gap-3">
            <h3 class="text-lg font-semibold">{{ 'SETTINGS.ORDER_SCREEN.' + group.title | translate }}</h3>
            <div class="tablet:grid-cols-2 grid gap-3">
              @for (theme of group.themes; track theme.value) {
                @let isChosen = theme.value === value();
                <button
                  type="button"
                  class="rounded-box border-line aria-pressed:border-primary aria-pressed:bg-primary-tint active:bg-base-200 flex flex-col gap-2 border-2 p-2 text-left"
                  [attr.aria-pressed]="isChosen"
                  (click)="valueChange.emit(theme.value)"
                >
                  <span class="rounded-field aspect-video w-full overflow-hidden" aria-hidden="true">
                    <app-order-screen-board
                      still
                      [theme]="theme.value"
                      [preparing]="preparing"
                      [ready]="ready"
                      [restName]="restName()"
                    />
                  </span>
                  <span class="flex w-full items-center justify-between gap-2 px-2 pb-1">
                    <span class="min-w-0">
                      <span class="block truncate font-semibold">{{ theme.name }}</span>
                      @if (!theme.value) {
                        <span class="text-muted block text-sm">
                          {{ 'SETTINGS.ORDER_SCREEN.THEME_APP_DESC' | translate }}
                        </span>
                      }
                    </span>
                    @if (isChosen) {
                      <app-line-icon name="check" class="text-primary" />
                    }
                  </span>
                </button>
              }
            </div>
            @if ($last) {
              <p class="text-muted text-sm">{{ 'SETTINGS.ORDER_SCREEN.THEME_CONTRAST_NOTE' | translate }}</p>
            }
          </section>
        }
      </div>
      <div class="bg-base-100 border-line sticky bottom-0 flex justify-end border-t p-3">
        <button type="button" class="btn btn-large btn-primary min-w-40" (click)="closed.emit()">
          {{ 'COMMON.OK' | translate }}
        </button>
      </div>
    </app-window>
  `,
})
export class ThemeWindowComponent {
  protected readonly themes = inject(BoardThemes);

  /**
   * Compared with `===` to each `theme.value`, so a value that matches no theme leaves the window
   * without a mark.
   */
  readonly value = input.required<string>();
  readonly restName = input('');
  /**
   * Pairs with `value` by name, so a parent may bind both at once as a two-way binding. It fires
   * on a tap on the chosen theme too.
   */
  readonly valueChange = output<string>();
  /**
   * Emitted by the window, the close button and the OK button alike. None of them takes a choice
   * back, as it was already handed over at the tap.
   */
  readonly closed = output<void>();

  /**
   * Four of the five samples, A4, 12, 7 and B2, so 15 is left out here. `slice` makes a new array,
   * and the shared one stays whole for the settings page.
   */
  protected readonly preparing = samplePreparing.slice(0, 4);
  protected readonly ready = sampleReady;
}
