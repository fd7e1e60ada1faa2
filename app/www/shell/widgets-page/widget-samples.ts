/*
 * Shows the small parts of windows and lists: headers, a search field, a hold button, typed units
 * and the pictures for empty lists. The headers come from two nested loops, centred or not and
 * short or long title, which makes four. The empty states come from the keys of the drawings
 * themselves, so a drawing added there appears here without a change.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { TypedUnitComponent } from '../keypad/typed-unit.component';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { emptyDrawings } from '../widgets/empty-state-drawings';
import { EmptyStateComponent } from '../widgets/empty-state.component';
import { HoldButtonComponent } from '../widgets/hold-button.component';
import { IconButtonComponent } from '../widgets/icon-button.component';
import { KeyboardDoneComponent } from '../widgets/keyboard-done.component';
import { NoAnswerComponent } from '../widgets/no-answer.component';
import { SearchFieldComponent } from '../widgets/search-field.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';

/** What windows and lists are made of, for the page of the shared widgets. */
@Component({
  selector: 'app-widget-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    EmptyStateComponent,
    HoldButtonComponent,
    IconButtonComponent,
    KeyboardDoneComponent,
    NoAnswerComponent,
    SearchFieldComponent,
    TranslatePipe,
    TypedUnitComponent,
    WindowHeaderComponent,
  ],
  template: `
    <div class="grid items-start gap-4 tablet:grid-cols-2">
      @for (centered of [true, false]; track centered) {
        <div class="card overflow-hidden">
          @for (title of titles; track title) {
            <app-window-header [title]="title | translate" [centered]="centered">
              <app-icon-button start icon="back" label="back" />
              <app-keyboard-done end />
              <app-close-button end />
            </app-window-header>
          }
        </div>
      }
    </div>
    <div class="mt-4 grid items-center gap-4 tablet:grid-cols-3">
      <app-search-field [label]="'NAV.TABLES' | translate" [(term)]="term" />
      <app-hold-button [label]="'COMMON.DELETE' | translate" />
      <div class="figures flex gap-4 text-xl font-bold">
        <span><app-typed-unit>12</app-typed-unit></span>
        <span><app-typed-unit percent>12</app-typed-unit></span>
      </div>
    </div>
    <div class="mt-4 grid gap-4 tablet:grid-cols-3 till:grid-cols-4">
      <app-no-answer class="card" />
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
  /**
   * Translation keys, one for a short title and one for a long sentence, to see how the header
   * copes with both between its buttons.
   */
  protected readonly titles = ['COMMON.SAVE', 'ERRORS.PAGE_NOT_FOUND_DESC'];
  /**
   * Bound both ways to the search field; nothing on this page is filtered by it.
   */
  protected readonly term = signal('');
  /**
   * Object.keys keeps the order in which the drawings are written, so search comes first, and
   * cards is added by hand because its drawing is exported apart from the record. The place in the
   * list decides the rest: search, at index 0, is of size md and the only one with a button, box,
   * at index 1, is sm, and so on in turn.
   */
  protected readonly kinds = [...Object.keys(emptyDrawings), 'cards'];
}
