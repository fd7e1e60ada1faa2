import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { LinkRowComponent } from './link-row.component';
import { SettingsRow } from './settings-row.component';
import { LineType, TextWindowComponent } from './text-window.component';

/** A text of one line: the row shows it, and a window changes it. */
@Component({
  selector: 'app-text-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LinkRowComponent, TextWindowComponent],
  template: `
    <app-link-row [icon]="icon()" [title]="title()" [text]="text()" (pressed)="isOpen.set(true)">
      {{ shown() || value() || missing() }}
    </app-link-row>
    @if (isOpen()) {
      <app-text-window
        [title]="title()"
        [type]="type()"
        [value]="value()"
        [placeholder]="placeholder()"
        [maxLength]="maxLength()"
        (confirmed)="valueChange.emit($event)"
        (closed)="isOpen.set(false)"
      />
    }
  `,
  host: { class: 'block' },
})
export class TextRowComponent extends SettingsRow {
  readonly value = input.required<string>();
  readonly type = input<LineType>('text');
  /** The value as people read it. */
  readonly shown = input('');
  /** Stands where there is no text yet, such as "Enter". */
  readonly missing = input('');
  readonly placeholder = input('');
  readonly maxLength = input<number | null>(null);
  /** Trimmed, and another one than before. */
  readonly valueChange = output<string>();

  protected readonly isOpen = signal(false);
}
