/*
 * Shows a list of choices as radio buttons in a window and tells the parent which one was tapped.
 * The component keeps no state of its own: `value` marks the current choice, which also gets the
 * check icon and the autofocus mark. A tap emits `confirmed` and then `closed`, while the close
 * button and the window emit `closed` alone. Taking the new value and removing the window is up to
 * the parent.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { Choice } from '../widgets/choice-field.component';
import { CloseButtonComponent } from '../widgets/close-button.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';

/** With `group`, the key of a heading, which stands above the first of its choices. */
export interface ListedChoice<T> extends Choice<T> {
  /**
   * Compared only with the choice just before it, so choices of one group must stand next to each
   * other: groups A, A, B give two headings, but A, B, A give three.
   */
  group?: string;
}

/** A list to choose one value from; a tap chooses and closes. */
@Component({
  selector: 'app-choice-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="27.5rem" [label]="title()" (closed)="closed.emit()">
      <app-window-header class="sticky top-0 z-1" [title]="title()" [centered]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex flex-col p-2" role="radiogroup" [attr.aria-label]="title()">
        @for (choice of choices(); track choice.value) {
          @if (choice.group && choice.group !== choices()[$index - 1]?.group) {
            <h3 class="text-muted px-4 pt-4 pb-1 text-sm font-semibold">{{ choice.group | translate }}</h3>
          }
          <button
            type="button"
            role="radio"
            class="active:bg-base-200 aria-checked:bg-primary-tint aria-checked:text-primary flex min-h-14 items-center gap-4 rounded-[calc(var(--radius-box)-0.25rem)] px-4 py-2 text-left font-semibold"
            [attr.aria-checked]="choice.value === value()"
            [attr.data-autofocus]="choice.value === value() || null"
            (click)="confirmed.emit(choice.value); closed.emit()"
          >
            <span class="min-w-0 flex-1 wrap-anywhere">{{ choice.text | translate }}</span>
            @if (choice.value === value()) {
              <app-line-icon name="check" />
            }
          </button>
        }
      </div>
    </app-window>
  `,
})
export class ChoiceWindowComponent<T> {
  readonly title = input.required<string>();
  readonly choices = input.required<readonly ListedChoice<T>[]>();
  /**
   * Compared with `===`, so an object must be the same instance as in `choices`. When nothing
   * matches, no button is checked or marked for focus.
   */
  readonly value = input.required<T>();
  /**
   * Also emitted when the tapped choice is the current one.
   */
  readonly confirmed = output<T>();
  readonly closed = output<void>();
}
