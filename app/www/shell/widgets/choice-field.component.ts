/*
 * Draws a row of buttons from a list and keeps the value of the pressed one in a two-way model.
 */
import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';

/**
 * Values are compared with === and also serve as the loop's track key, so they must be distinct,
 * and an object counts as chosen only if it is the very same one.
 */
export interface Choice<T> {
  value: T;
  /** The key of its text. */
  text: string;
}

/** A labelled choice among a few, all of them in sight. */
@Component({
  selector: 'app-choice-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <span class="field-label">{{ label() }}</span>
    <div class="segments">
      @for (choice of choices(); track choice.value) {
        <button
          type="button"
          class="flex-1"
          [attr.aria-pressed]="choice.value === value()"
          (click)="value.set(choice.value)"
        >
          {{ choice.text | translate }}
        </button>
      }
    </div>
    @if (hint()) {
      <span class="field-hint">{{ hint() }}</span>
    }
  `,
  host: { class: 'field', role: 'group', '[attr.aria-label]': 'label()' },
})
export class ChoiceFieldComponent<T> {
  /**
   * Seen above the buttons and also read out as the name of the group.
   */
  readonly label = input.required<string>();
  readonly choices = input.required<readonly Choice<T>[]>();
  readonly value = model.required<T>();
  readonly hint = input('');
}
