/*
 * Offers a setting with several values, either as buttons within the row or as a row that opens a
 * window with the choices. Both ways lead to the same method, which emits a new value and starts
 * the waiting state. The component doesn't change the value itself: it shows the old one until the
 * parent passes in another.
 */
import {
  ChangeDetectionStrategy,
  Component,
  booleanAttribute,
  computed,
  input,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';
import { ChoiceWindowComponent, ListedChoice } from './choice-window.component';
import { SettingsRow, SettingsRowComponent } from './settings-row.component';
import { waiting } from './waiting';

/** A choice in sight may have an icon, and a name for whoever does not see it. */
export interface RowChoice<T> extends ListedChoice<T> {
  /**
   * Drawn on the inline buttons only; the row that opens the window shows just the text of the
   * chosen one.
   */
  icon?: LineIconName;
  /**
   * Replaces the text for screen readers; without it the attribute is left out and the button is
   * named by its text.
   */
  label?: string;
}

/** One of several values: the row shows the one of now and opens the others; with `inline`, all are in sight. */
@Component({
  selector: 'app-choice-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceWindowComponent, LineIconComponent, SettingsRowComponent, TranslatePipe],
  template: `
    @if (inline()) {
      <app-settings-row [icon]="icon()" [title]="title()" [text]="text()" [waits]="waiting.isOn()">
        <span class="segments max-w-full" role="group" [attr.aria-label]="title()">
          @for (choice of choices(); track choice.value) {
            <button
              type="button"
              class="min-w-12"
              [attr.aria-label]="choice.label"
              [attr.aria-pressed]="choice.value === value()"
              (click)="choose(choice.value)"
            >
              @if (choice.icon; as icon) {
                <app-line-icon class="size-5" [name]="icon" />
              }
              {{ choice.text | translate }}
            </button>
          }
        </span>
      </app-settings-row>
    } @else {
      <button
        type="button"
        class="active:bg-base-200 block w-full"
        aria-haspopup="dialog"
        [disabled]="disabled()"
        (click)="isOpen.set(true)"
      >
        <app-settings-row [icon]="icon()" [title]="title()" [text]="text()" [waits]="waiting.isOn()">
          <span class="truncate font-semibold">{{ chosen() | translate }}</span>
          <app-line-icon name="chevron-down" class="text-muted size-5" />
        </app-settings-row>
      </button>
    }
    @if (isOpen()) {
      <app-choice-window
        [title]="title()"
        [choices]="choices()"
        [value]="value()"
        (confirmed)="choose($event)"
        (closed)="isOpen.set(false)"
      />
    }
  `,
  host: { class: 'block' },
})
export class ChoiceRowComponent<T> extends SettingsRow {
  readonly choices = input.required<readonly RowChoice<T>[]>();
  readonly value = input.required<T>();
  readonly inline = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Another value than that of now. */
  readonly valueChange = output<T>();

  /**
   * Goes back to false when the window emits closed; choosing alone doesn't reset it here.
   */
  protected readonly isOpen = signal(false);
  protected readonly waiting = waiting(this.value);
  /**
   * Values are compared by identity, so objects must be the same instances as in the choices. A
   * value that is not among them gives an empty text instead of an error.
   */
  protected readonly chosen = computed(
    () => this.choices().find(({ value }) => value === this.value())?.text ?? '',
  );

  protected choose(value: T): void {
    // With 5 as the value, pressing 5 ends here, as no change would follow that a waiting row
    // could wait for. Pressing 10 emits 10 and begins the waiting, while the value still reads 5
    // until the parent's binding is updated.
    if (value === this.value()) return;
    this.valueChange.emit(value);
    this.waiting.begin();
  }
}
