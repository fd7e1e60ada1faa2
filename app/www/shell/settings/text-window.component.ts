/*
 * Opens a window with one input field and gives the typed text back to its parent. Submitting the
 * form trims the text, reports it if it differs from the given value, and then asks to be closed;
 * cancelling only asks to be closed. The window doesn't remove itself: the parent has to do so on
 * `closed`.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';

/** A number is typed in digits, a time as "HH:MM", an amount as `typedAmount` reads it: "15.000" may be fifteen thousand. */
export type LineType = 'text' | 'number' | 'amount' | 'time';

/** Asks for a text of one line. */
@Component({
  selector: 'app-text-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="27.5rem" [label]="title()" (closed)="closed.emit()">
      <app-window-header [title]="title()" [centered]="false" [divider]="false" />
      <form class="flex flex-col gap-4 p-4 pt-0" (submit)="confirm($event, field.value.trim())">
        <input
          #field
          class="input min-h-14"
          step="any"
          data-autofocus
          autocomplete="off"
          [type]="type() === 'amount' ? 'text' : type()"
          [attr.inputmode]="type() === 'amount' ? 'decimal' : null"
          [value]="value()"
          [placeholder]="placeholder()"
          [attr.maxlength]="maxLength()"
          [attr.aria-label]="title()"
        />
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button class="btn btn-large btn-primary">{{ 'COMMON.SAVE' | translate }}</button>
        </div>
      </form>
    </app-window>
  `,
})
export class TextWindowComponent {
  readonly title = input.required<string>();
  readonly value = input('');
  /**
   * An amount gets a plain text field with a decimal keypad, since a number field would take
   * "15.000" for fifteen.
   */
  readonly type = input<LineType>('text');
  readonly placeholder = input('');
  /**
   * Null leaves the attribute off. Browsers ignore it on number and time fields, so it limits only
   * texts and amounts.
   */
  readonly maxLength = input<number | null>(null);
  /** Trimmed, and another one than before. */
  readonly confirmed = output<string>();
  readonly closed = output<void>();

  protected confirm(submit: Event, text: string): void {
    // Otherwise the browser would send the form itself and load the page anew.
    submit.preventDefault();
    // With "Bar" given, " Bar " arrives trimmed and emits nothing, while an emptied field emits
    // the empty string.
    if (text !== this.value()) this.confirmed.emit(text);
    // Comes last, because a parent may destroy the window on this event.
    this.closed.emit();
  }
}
